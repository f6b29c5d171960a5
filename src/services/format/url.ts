/** An absolute http(s) address, taken apart; nothing else is one. */
export function parseHttpUrl(text: string): URL | undefined {
  if (!/^\s*https?:\/\//i.test(text)) return undefined
  try {
    return new URL(text)
  } catch {
    return undefined
  }
}
