import { bridge } from './bridge.ts'

/** To be seen by everybody. Asked for any picture, iPhones hand over HEIC, which other phones can't show. */
export const PICTURES = '.png,.jpg,.jpeg,.webp,.gif'

/** The files that the user picks; none when it was cancelled. Must be called from a tap. */
export const chooseFiles = ({ accept = '', multiple = false } = {}): Promise<File[]> =>
  new Promise((resolve) => {
    const input = document.createElement('input')
    Object.assign(input, { type: 'file', accept, multiple, hidden: true })
    const answer = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', answer)
    input.addEventListener('cancel', answer)
    document.body.append(input) // outside the page, Safari may forget it while the user looks for the file
    input.click()
  })

/** Answers whether a viewer opened the file; a browser only stores it. */
export async function openFile(content: Blob, name: string): Promise<boolean> {
  if (bridge.openFile) return bridge.openFile(content, name)
  const url = URL.createObjectURL(content)
  const link = document.createElement('a')
  Object.assign(link, { href: url, download: name })
  link.click()
  setTimeout(() => URL.revokeObjectURL(url), 60_000)
  return false
}
