/** Where two texts differ: what stands before and after it in both, what went and what came. */
interface TextDiff {
  prefix: string
  removed: string
  added: string
  suffix: string
}

export function diffChangedText(before: string, after: string): TextDiff {
  const [old, now] = [[...before.trim()], [...after.trim()]] // by characters: an emoji is never cut in two
  const shorter = Math.min(old.length, now.length)
  let start = 0
  while (start < shorter && old[start] === now[start]) start++
  let end = 0
  while (end < shorter - start && old.at(-1 - end) === now.at(-1 - end)) end++
  const part = (text: string[], from: number, to?: number) => text.slice(from, to).join('')
  return {
    prefix: part(old, 0, start),
    removed: part(old, start, old.length - end),
    added: part(now, start, now.length - end),
    suffix: part(old, old.length - end),
  }
}
