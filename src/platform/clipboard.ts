/**
 * Answers whether the text was copied; an empty one isn't. Call it in the tap itself and let the text come later: a
 * browser copies only for a tap, and that is over once a request has been waited for.
 */
export async function writeClipboard(text: Promise<string>): Promise<boolean> {
  try {
    const content = text.then((value) => {
      if (!value) throw new Error('nothing to copy')
      return new Blob([value], { type: 'text/plain' })
    })
    content.catch(() => {}) // met below
    await navigator.clipboard.write([new ClipboardItem({ 'text/plain': content })])
    return true
  } catch {
    const content = await text
    return !!content && copySelected(content)
  }
}

/** Browsers without a clipboard, such as those that came over plain http */
function copySelected(text: string): boolean {
  const box = document.createElement('textarea')
  box.value = text
  box.style.position = 'fixed'
  document.body.append(box)
  box.select()
  const copied = document.execCommand('copy')
  box.remove()
  return copied
}

export async function readClipboard(): Promise<string> {
  try {
    return await navigator.clipboard.readText()
  } catch (cause) {
    throw new Error('', { cause })
  }
}
