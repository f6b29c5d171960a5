import { splitCommaList } from './tables/texts.ts'

/**
 * A conference's main visuals, or its logos, are one text of addresses. Colleagues change them meanwhile: so a change
 * is laid over the text as it is now, and finds a picture by its address. What replaces a picture takes its place.
 */
export function mergeVisuals(
  now: unknown,
  { gone, added = [] }: { gone?: string; added?: string[] },
): string {
  const urls = splitCommaList(String(now ?? ''))
  const index = gone ? urls.indexOf(gone) : -1
  if (index < 0) urls.push(...added)
  else urls.splice(index, 1, ...added)
  return urls.join(',')
}
