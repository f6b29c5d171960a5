/*
 * Puts paged lists, and once a single loaded value, through replies that come late, fail, overlap
 * or miscount, and checks the rows, totals and states a page would show. Where timing matters,
 * `makeList` gives a list whose replies are settled by hand, in the order the test picks; the
 * other loads answer at once by page number. Many steps start a load with `void` and look before
 * it settles, so the order of lines is part of the check.
 */
import { expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { online } from '@/platform/network.ts'
import type { PageResult } from '@/services/request.ts'
import { useLoad } from './useLoad.ts'
import { usePagedList } from './usePagedList.ts'

type Row = { id: string }
type Reply = { ok: (totalCount: number, ...ids: string[]) => Promise<void>; fail: () => Promise<void> }

function makeList() {
  // In the order of the calls to `load`, one entry a page: a reload of three pages adds three
  // entries.
  const replies: Reply[] = []
  // A timer fires after the promise callbacks already queued, so whoever awaits `ok` or `fail`
  // finds the reply taken in.
  const settled = () => new Promise<void>((resolve) => setTimeout(resolve))
  const load = vi.fn(
    () =>
      new Promise<PageResult<Row>>((resolve, reject) =>
        replies.push({
          ok: (totalCount, ...ids) => (resolve({ totalCount, list: ids.map((id) => ({ id })) }), settled()),
          fail: () => (reject(new Error('没有网络')), settled()),
        }),
      ),
  )
  // Read again by each reload, so `search` alone loads nothing.
  let keyword = ''
  const list = usePagedList({ load, key: (row) => row.id, question: () => ({ keyword }) })
  return {
    list,
    load,
    replies,
    ids: () => list.rows.map(({ id }) => id).join(''),
    search: (text: string) => (keyword = text),
  }
}

it('never lets a late reply win', async () => {
  const { list, replies, ids, search } = makeList()
  void list.reload()
  search('b')
  void list.reload()
  await replies[1]!.ok(1, 'b')
  await replies[0]!.ok(1, 'a')
  expect(ids()).toBe('b')
})

it('a reload that was overtaken answers what the newer one found, unless that was asked something else', async () => {
  const { list, replies, search } = makeList()
  const answers = [list.reload(), list.reload()]
  // Fails the overtaken reload, which then waits for the newer one under the same question and
  // passes on its true.
  await replies[0]!.fail()
  await replies[1]!.ok(1, 'a')
  expect(await Promise.all(answers)).toEqual([true, true])
  const old = list.reload()
  search('b')
  void list.reload()
  await replies[2]!.ok(1, 'a')
  await replies[3]!.ok(1, 'b')
  expect(await old).toBe(false)
})

it('tells failed, empty and filled apart', async () => {
  const { list, replies, search, ids } = makeList()
  void list.reload()
  expect(list.state).toBe('loading')
  await replies[0]!.fail()
  expect(list.state).toBe('failed')
  void list.reload()
  await replies[1]!.ok(0)
  expect(list.state).toBe('empty')
  void list.reload()
  await replies[2]!.ok(2, 'a')
  void list.reload()
  await replies[3]!.fail()
  expect([list.state, ids(), list.stale]).toEqual(['filled', 'a', true]) // an older answer to the same question
  search('b')
  void list.reload()
  expect([list.state, list.stale, list.count]).toEqual(['loading', false, undefined])
})

it('loads page after page, each row once', async () => {
  const { list, load, replies, ids } = makeList()
  void list.reload()
  // Nothing is counted yet, so 0 rows of 0 pass as ended and this returns without loading.
  void list.more() // the first page is still under way
  await replies[0]!.ok(4, 'a', 'b')
  void list.more()
  void list.more()
  expect(load).toHaveBeenCalledTimes(2)
  await replies[1]!.fail()
  expect(list.loadingMore).toBe(false)
  // The failure left the page number alone, so this asks for page 2 again.
  void list.more()
  expect(load).toHaveBeenLastCalledWith({ page: 2, limit: 20 }, { keyword: '' })
  await replies[2]!.ok(4, 'b', 'c') // a new row has moved b to the next page
  expect([ids(), list.ended]).toEqual(['abc', false])
  void list.more()
  await replies[3]!.ok(4) // one is missing still: all pages load again
  // The empty third page counts as unfolded, so the reload asks for pages 1 to 3 and takes replies
  // 4, 5 and 6.
  await replies[4]!.ok(4, 'new', 'a')
  await replies[5]!.ok(4, 'b', 'c')
  await replies[6]!.ok(4)
  expect([ids(), list.ended]).toEqual(['newabc', true])
  list.remove('b')
  expect([ids(), list.total]).toEqual(['newac', 3])
})

it('brings the next page, too, when it is wanted while the list reloads, or on its way as that begins', async () => {
  const { list, load, replies, ids } = makeList()
  void list.reload()
  await replies[0]!.ok(4, 'a')
  void list.reload({ quiet: true })
  void list.more()
  expect(list.loadingMore).toBe(true)
  // Reply 1 belongs to the quiet reload, which `more` has replaced by a load of pages 1 and 2.
  await replies[2]!.ok(4, 'a')
  await replies[3]!.ok(4, 'b')
  expect([ids(), list.loadingMore]).toEqual(['ab', false])
  void list.more()
  void list.reload({ quiet: true })
  // Two single first pages, pages 1 and 2 together, page 3, then pages 1 to 3 in its place: 1 + 1
  // + 2 + 1 + 3 = 8.
  expect([list.loadingMore, load.mock.calls.length]).toEqual([true, 8])
  for (const [n, id] of ['a', 'b', 'c'].entries()) await replies[5 + n]!.ok(4, id)
  expect([ids(), list.loadingMore]).toEqual(['abc', false])
})

it('loads again all that was unfolded, many pages at once, with the figures of the first', async () => {
  let offset = 0
  const load = vi.fn(async ({ page }: { page: number }) => {
    // Page 8 holds 17 and 18 at offset 0, and 18 and 19 at offset 1.
    const list = [1, 2].map((n) => ({ id: String(offset + page * 2 + n) }))
    return { list, totalCount: 300, stats: `${offset}:${page}` }
  })
  const list = usePagedList({ load, key: ({ id }: Row) => id, limit: 2 })
  await list.reload()
  for (let n = 0; n < 7; n++) await list.more()
  offset = 1
  load.mockClear()
  const again = list.reload()
  // Six go out before anything is awaited; the other two of the eight pages follow later.
  expect(load).toHaveBeenCalledTimes(6)
  await again
  expect([load.mock.calls.length, list.rows.length, list.rows.at(-1)?.id]).toEqual([8, 16, '19'])
  expect([list.stats, list.total]).toEqual(['1:1', 300])
})

it('goes on behind the rows that are left, since the later ones have moved up', async () => {
  const onServer = Array.from({ length: 13 }, (_, n) => ({ id: String(n) }))
  const load = async ({ page, limit }: { page: number; limit: number }) => ({
    list: onServer.slice((page - 1) * limit, page * limit),
    totalCount: onServer.length,
  })
  const list = usePagedList({ load, key: ({ id }: Row) => id, limit: 3 })
  const takeOut = (id: string) => {
    onServer.splice(
      onServer.findIndex((row) => row.id === id),
      1,
    )
    list.remove(id)
  }
  await list.reload()
  takeOut('1')
  // With one row gone, (1 * 3 - 1) / 3 rounds down to 0, so page 1 is read again and brings 3. The
  // same call then goes on to page 2 for 4, 5 and 6.
  await list.more()
  const next = list.more()
  // The page under way was already cut as 7, 8 and 9. This removal stays counted for the next
  // call, which reads page 3 again for 10 before page 4 brings 11 and 12.
  takeOut('2') // while a page is on its way
  await next
  await list.more()
  expect([list.rows.map(({ id }) => id).join(), list.ended]).toEqual(['0,3,4,5,6,7,8,9,10,11,12', true])
})

it('keeps a value while a newer one fails to come, but never under another question', async () => {
  let id = 1
  const load = vi.fn(async (asked: number) => asked * 10)
  const figures = useLoad(load, () => id)
  await figures.reload()
  load.mockRejectedValue(new Error('没有网络'))
  expect(await figures.reload()).toBe(false)
  expect([figures.value, figures.state, figures.stale]).toEqual([10, 'filled', true])
  id = 2
  await figures.reload()
  expect([figures.value, figures.state]).toEqual([undefined, 'failed'])

  load.mockResolvedValue(20)
  // Each value gets its own tick: set in one go, a Vue watcher would see only the last.
  for (const now of [false, true]) {
    online.value = now
    await nextTick()
  }
  await vi.waitFor(() => expect(figures.value).toBe(20))
})

it('ends where nothing more comes, whatever the server counted', async () => {
  const load = async ({ page }: { page: number }) => ({
    list: page === 1 ? [{ id: 'a' }] : [],
    totalCount: 3,
  })
  const list = usePagedList({ load, key: ({ id }: Row) => id })
  await list.reload()
  await list.more()
  // Page 2 was empty, so both pages were read again at once; still one row, and the counted 3
  // gives way to it.
  expect([list.ended, list.total]).toEqual([true, 1])
})

it('ends where the server says so, whatever it counted', async () => {
  const load = async () => ({ list: [{ id: 'a' }], totalCount: 3, hasMore: false })
  const list = usePagedList({ load, key: ({ id }: Row) => id })
  await list.reload()
  expect([list.ended, list.total]).toEqual([true, 1])
})

it('goes on as long as the server says that more follow, though it counts nothing', async () => {
  const pages = ['ab', 'cd', 'e']
  const load = async ({ page }: { page: number }) => ({
    list: [...(pages[page - 1] ?? '')].map((id) => ({ id })),
    ...(page < pages.length && { hasMore: true }),
  })
  const list = usePagedList({ load, key: ({ id }: Row) => id, limit: 2 })
  await list.reload()
  await list.more()
  expect([list.rows.length, list.ended, list.count]).toEqual([4, false, undefined])
  await list.more()
  await list.reload()
  expect([list.rows.length, list.ended, list.count]).toEqual([5, true, 5])

  // With no count to work the pages out from, each round doubles them: 1, 2, then 4. The fourth is
  // empty, which ends the list.
  const whole = usePagedList({ load, key: ({ id }: Row) => id, limit: 2, whole: () => true })
  await whole.reload()
  await vi.waitFor(() => expect([whole.rows.length, whole.ended]).toEqual([5, true]))
})

it('loads to its end, many pages at once, while all of it is wanted; after a failure when it is asked to', async () => {
  const day = ref('')
  let [counted, works] = [5, true]
  const load = vi.fn(async ({ page }: { page: number }) => {
    if (!works) throw new Error('没有网络')
    return { list: ['ab', 'cd', ''][page - 1]?.split('').map((id) => ({ id })), totalCount: counted }
  })
  const list = usePagedList({ load, key: ({ id }: Row) => id, limit: 2, whole: () => day.value })
  const settled = () => new Promise<void>((resolve) => setTimeout(resolve))
  await list.reload()
  expect([list.rows.length, list.rest]).toEqual([2, undefined])
  works = false
  day.value = '05-01'
  expect(list.rest).toBe('loading')
  await settled()
  // One call for the first page, then ceil(5 * 1 / 2) = 3. After a failure the watcher's condition
  // no longer holds, so it does not try again by itself.
  expect([load.mock.calls.length, list.rest, list.loadingMore]).toEqual([4, 'failed', false])
  works = true
  await list.more()
  expect([list.rows.length, list.rest, list.ended]).toEqual([4, undefined, true])
  counted = 9 // more than there are
  await list.reload()
  await settled()
  // The reload of 2 pages believes the 9, so the watcher asks for ceil(9 * 2 / 4) = 5 pages. Only
  // two have rows, and the total falls to 4.
  expect([list.rows.length, list.ended]).toEqual([4, true])
})
