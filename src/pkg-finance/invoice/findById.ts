/**
 * A record as it is now. No call answers one by its id, so it's searched for by what it is known by, then among all: it may
 * have nothing, or be called otherwise by now.
 */
export async function findById<One extends { id: string }>(
  id: string,
  texts: readonly string[],
  search: (text: string) => Promise<One[]>,
): Promise<One | undefined> {
  for (const text of new Set([...texts.filter(Boolean), ''])) {
    const found = (await search(text)).find((one) => one.id === id)
    if (found) return found
  }
}
