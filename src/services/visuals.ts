import { isSameFile } from './format/fileName.ts'
import { splitCommaList } from './tables/texts.ts'

/** One of the pictures that were on the screen */
export interface ShownVisual {
  urls: readonly string[]
  place: number
}

/**
 * A conference's main visuals, or its logos, are one text of addresses. Colleagues change them meanwhile: so a change
 * is laid over the text as it is now, and finds a picture by its address; of equal ones, the same of them. What replaces
 * a picture takes its place.
 */
export function mergeVisuals(
  now: unknown,
  { gone, added = [] }: { gone?: ShownVisual; added?: string[] },
): string {
  const urls = splitCommaList(String(now ?? ''))
  const index = gone ? placeOf(gone, urls) : -1
  if (index < 0) urls.push(...added)
  else urls.splice(index, 1, ...added)
  return urls.join(',')
}

function placeOf({ urls, place }: ShownVisual, now: string[]): number {
  const equalIn = (some: readonly string[]) =>
    some.flatMap((url, n) => (isSameFile(url, urls[place]!) ? n : []))
  const equal = equalIn(now)
  return equal[equalIn(urls).indexOf(place)] ?? -1
}
