/**
 * Text by key, answered at once. What can't be written (storage full or forbidden) stays in memory for as long as
 * the app runs, and reads see it.
 */
const unwritten = new Map<string, string | null>()
const listeners = new Set<(key: string) => void>()

type Where = 'device' | 'window'
const area = (where: Where) => (where === 'window' ? sessionStorage : localStorage)
const slot = (key: string, where: Where) => `${where}:${key}`

export function readText(key: string, where: Where = 'device'): string {
  const kept = unwritten.get(slot(key, where))
  if (kept !== undefined) return kept ?? ''
  try {
    return area(where).getItem(key) ?? ''
  } catch {
    return ''
  }
}

/** Answers whether the text is stored; if not, it lives in memory only. */
export function writeText(key: string, text: string, where: Where = 'device'): boolean {
  try {
    area(where).setItem(key, text)
    unwritten.delete(slot(key, where))
    return true
  } catch {
    unwritten.set(slot(key, where), text)
    return false
  }
}

export function removeText(key: string, where: Where = 'device') {
  unwritten.delete(slot(key, where))
  try {
    area(where).removeItem(key)
  } catch {
    unwritten.set(slot(key, where), null)
  }
}

/** Another window changed this key. Answers with the function that ends the listening. */
export function onTextChanged(listener: (key: string) => void) {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

addEventListener('storage', ({ key, storageArea }) => {
  if (key === null || storageArea !== localStorage) return
  unwritten.delete(slot(key, 'device'))
  listeners.forEach((listener) => listener(key))
})

/** The text as JSON; null when it is absent or unreadable. */
export function readJson(key: string, where: Where = 'device'): unknown {
  try {
    return JSON.parse(readText(key, where) || 'null')
  } catch {
    return null
  }
}

export const writeJson = (key: string, value: unknown, where: Where = 'device') =>
  writeText(key, JSON.stringify(value), where)
