// @vitest-environment node
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeEach, expect, it } from 'vitest'
import { api, on, records, Refusal } from './core.ts'
import { keep } from './keep.ts'

/**
 * Records 2 and 3 differ only in their conference, so a filter by `activityId` shows in the
 * result.
 */
const hotels = records(() => [
  { id: 1, activityId: '7', name: '海岬国际酒店', stars: 5, address: '滨海路' },
  { id: 2, activityId: '7', name: '云杉宾馆', stars: 3, address: '' },
  { id: 3, activityId: '8', name: '云杉宾馆', stars: 3, address: '' },
])
/**
 * A text as id, to check that `keep` gives new records text ids where the first one has such.
 */
const notes = records(() => [{ id: 'a', text: '' }])

keep('/hotel', hotels, {
  one: 'hotel',
  show: (hotel) => ({ ...hotel, label: `${hotel.stars} 星` }),
  check(hotel) {
    if (!hotel.name) throw new Refusal('请填写名称')
    return { ...hotel, name: hotel.name.trim() }
  },
})
// The family's own delete replaces the standard one, so it removes nothing and answers its count.
keep('/note', notes, { one: 'note' }, { 'POST /delete': () => ({ count: 0 }) })

/**
 * Port 0 lets the system pick a free one, which `ask` reads from the server for each call.
 */
const server = createServer((req, res) => void api(req, res)).listen(0)
/**
 * Without a body `sent` is undefined and `fetch` does a GET; an empty object still makes a POST.
 */
const ask = async (path: string, body?: object) => {
  const url = `http://localhost:${(server.address() as AddressInfo).port}${path}`
  const sent = body && { method: 'POST', body: JSON.stringify(body) }
  return (await fetch(url, sent)).json()
}
// The tests change and delete records, so each starts from the initial ones.
beforeEach(() => ask('/sandbox/reset', {}))
afterAll(() => void server.close())

// `name` is searched by a part, but `label` is asked for whole: '5' isn't '5 星', hence no result.
// An empty `activityId` filters nothing.
it.each([
  ['activityId=7&page=1&limit=20', [1, 2]],
  ['activityId=7&page=2&limit=1', [2]],
  ['activityId=&name=云杉', [2, 3]],
  ['stars=5', [1]],
  ['label=5', []],
  ['keyword=滨海', [1]],
  ['activityId=8&key=海岬', []],
])('finds records by %s', async (query, ids) => {
  const { page } = await ask(`/wx/hotel/list?${query}`)
  expect(page.list.map(({ id }: { id: number }) => id)).toEqual(ids)
})

it('changes only the fields sent, whether ids are numbers or texts', async () => {
  // The id goes out as a text and has to come back as the number 2.
  await ask('/wx/hotel/update', { id: '2', stars: 4 })
  expect((await ask('/wx/hotel/info/2')).hotel).toEqual({
    id: 2,
    activityId: '7',
    name: '云杉宾馆',
    stars: 4,
    address: '',
    label: '4 星',
  })
  // The check sees the merged record before anything is assigned, so an emptied name is refused.
  expect(await ask('/wx/hotel/update', { id: 2, name: '' })).toMatchObject({ code: 500, msg: '请填写名称' })

  const { hotel } = await ask('/wx/hotel/save', { activityId: '7', name: ' 新馆 ' })
  expect(hotel).toMatchObject({ id: expect.any(Number), name: '新馆' })
  // Covers both forms of a delete body, the bare list with mixed ids and `{ ids }`; only record 2
  // is left.
  await ask('/wx/hotel/delete', [hotel.id, '1'])
  await ask('/wx/hotel/delete', { ids: [3] })
  expect((await ask('/wx/hotel/list')).page).toMatchObject({ list: [{ id: 2 }], totalCount: 1 })
  expect(await ask('/wx/hotel/update', { id: 1 })).toMatchObject({ msg: '记录不存在或已删除' })

  expect((await ask('/wx/note/save', {})).note.id).toEqual(expect.any(String))
  expect(await ask('/wx/note/delete', ['a'])).toMatchObject({ count: 0 })
})

it('refuses a call that another would answer before it', () => {
  expect(() => on('GET /hotel/info/all', () => {})).toThrow('"GET /hotel/info/:id" answers before it')
  // Passes because `keep` registered this path for GET alone.
  expect(() => on('POST /hotel/list', () => {})).not.toThrow()
})
