import type { PageResult } from './request.ts'

const AT_ONCE = 6 // a browser opens no more connections to one host

/**
 * Sends one request for each item, six at a time. Never rejects: `values` are the answers in the order of the items,
 * `failed` says for which items there is none, and why.
 */
export async function sixAtATime<Item, Value>(
  items: readonly Item[],
  send: (item: Item) => Promise<Value>,
): Promise<{ values: Value[]; failed: { item: Item; error: unknown }[] }> {
  const outcomes: PromiseSettledResult<Value>[] = []
  const waiting = items.entries()
  const trySend = async (item: Item) => send(item) // a path without its id throws at once
  const sendOn = async () => {
    for (const [n, item] of waiting) [outcomes[n]] = await Promise.allSettled([trySend(item)])
  }
  await Promise.all(Array.from({ length: AT_ONCE }, sendOn))
  return {
    values: outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : [])),
    failed: outcomes.flatMap((outcome, n) =>
      outcome.status === 'rejected' ? [{ item: items[n]!, error: outcome.reason }] : [],
    ),
  }
}

/** Reads a paged call to its last page, each row once. Fails when any page does: a part never passes for the whole. */
export async function readAll<Row>(
  load: (range: { page: number; limit: number }) => Promise<PageResult<Row> | undefined>,
  key: (row: Row) => string,
  limit = 100,
): Promise<Row[]> {
  const rows = new Map<string, Row>()
  /** Answers whether another page may follow. */
  const take = (result: PageResult<Row> | undefined) => {
    const before = rows.size
    for (const row of result?.list ?? []) if (!rows.has(key(row))) rows.set(key(row), row)
    return rows.size > before && result?.hasMore !== false
  }

  const first = await load({ page: 1, limit })
  const size = first?.list?.length ?? 0 // a server may give fewer a page than it was asked for
  if (!take(first)) return [...rows.values()]
  if (first?.totalCount) {
    const later = Array.from({ length: Math.ceil(first.totalCount / size) - 1 }, (_, n) => n + 2)
    const { values, failed } = await sixAtATime(later, (page) => load({ page, limit }))
    if (failed[0]) throw failed[0].error
    values.forEach(take)
  } else if (size >= limit) {
    for (let page = 2; take(await load({ page, limit })); page++);
  }
  return [...rows.values()]
}
