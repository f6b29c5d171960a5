/*
 * Checks the limit on requests at once, the sorting into answers and failures, and the reading of
 * paged lists. `serve` plays a server whose page size and total can vary, so that each way of
 * finding a list's end is tried.
 */
import { expect, it } from 'vitest'
import { readAll, sixAtATime } from './manyCalls.ts'

const pause = () => new Promise((resolve) => setTimeout(resolve, 1))

it('sends six at a time and says which failed', async () => {
  let running = 0
  let most = 0
  const { values, failed } = await sixAtATime(
    Array.from({ length: 20 }, (_, n) => n),
    async (n) => {
      // Counted before the pause, while the other calls are still open, so `most` keeps the peak.
      most = Math.max(most, ++running)
      await pause()
      running--
      if (n === 3) throw new Error('已核验')
      return n * 10
    },
  )
  // Item 3 leaves no gap in `values`: 19 are left, and place 3 holds the answer for item 4, which
  // is 40.
  expect([most, values.length, values[3]]).toEqual([6, 19, 40])
  expect(failed).toEqual([{ item: 3, error: new Error('已核验') }])
  // Throws at once instead of returning a rejected promise; it must still land in `failed`.
  const refuse = () => {
    throw new Error('缺少编号')
  }
  expect((await sixAtATime([''], refuse)).failed).toHaveLength(1)
})

/** A list of `count` rows, as the server cuts it into pages. */
const serve =
  (count: number, { most = 100, totals = true } = {}) =>
  async ({ page, limit }: { page: number; limit: number }) => {
    // With 130 rows and `most` at 50, a request for 100 gets 50, so three pages are needed, not
    // two.
    const size = Math.min(limit, most)
    const list = Array.from({ length: count }, (_, n) => String(n)).slice((page - 1) * size, page * size)
    return { list, totalCount: totals ? count : undefined }
  }

it.each([
  ['none', serve(0), 0],
  ['one page', serve(100), 100],
  ['many pages', serve(1040), 1040],
  ['smaller pages than it was asked for', serve(130, { most: 50 }), 130],
  ['no total', serve(250, { totals: false }), 250],
  ['the same page each time', () => serve(100, { totals: false })({ page: 1, limit: 100 }), 100],
])('reads a list to its end: %s', async (_, load, count) => {
  expect(await readAll<string>(load, String)).toHaveLength(count)
})

it('reads a list whole or not at all', async () => {
  const load = async (range: { page: number; limit: number }) => {
    if (range.page === 3) throw new Error('没有网络')
    return serve(400)(range)
  }
  await expect(readAll<string>(load, String)).rejects.toThrow('没有网络')
})
