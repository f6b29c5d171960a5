/*
 * Checks how makesActivities recognises a conference when the reply has no id or never arrives.
 * Only fetch is replaced: it searches and pages through an in-memory list, while the request and
 * paging code runs as usual. Calling add between two steps plays a conference that turns up on the
 * backend in the meantime.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/services/request.ts'
import { extractCreatedActivityId, makesActivities } from './newActivity.ts'

let conferences: { id: number; name: string; code: string }[]
beforeEach(() => {
  // Both codes contain YS100, so a search for it returns them too, and only the exact comparison
  // afterwards rules them out.
  conferences = ['YS1001', 'YS10010'].map((code, n) => ({ id: n + 1, name: '年会', code }))
  vi.stubGlobal('fetch', async (url: string) => {
    const {
      name = '',
      code = '',
      page = '1',
      limit = '1',
    } = Object.fromEntries(new URL(url, location.href).searchParams)
    const found = conferences.filter((one) => one.name.includes(name) && one.code.includes(code))
    const from = (Number(page) - 1) * Number(limit)
    const list = found.slice(from, from + Number(limit))
    return Response.json({ code: 200, page: { list, totalCount: found.length } })
  })
})
afterEach(() => void vi.unstubAllGlobals())

/**
 * A transport error leaves open whether the conference was made, which is what lets make keep its
 * marks for findLost.
 */
const noReply = async () => {
  throw new ApiError('网络连接失败', { kind: 'transport' })
}
const add = (code: string, name = '年会') => void conferences.push({ id: 3, name, code })

it('knows the new one by exactly its code, where the reply has no id', async () => {
  const { make } = makesActivities()
  const marks = { appid: 'wxa', name: '年会', code: 'YS100' }
  const made = () => make(marks, {}, async () => ({ id: 0, activity: { id: null } }))
  expect(await made()).toEqual({ id: '', code: 'YS100', name: '年会' })
  // The same call now finds id 3: a lookup by code needs no list of ids known beforehand.
  add('YS100')
  expect(await made()).toMatchObject({ id: '3' })
  expect(extractCreatedActivityId({ id: 0, data: { activityId: 57 } })).toBe('57')
})

it.each([[''], ['YS100']])(
  'finds one whose reply was lost, and no other of its name (code "%s")',
  async (code) => {
    // Without a code, make first notes ids 1 and 2 as known, so that later only id 3 can match the
    // shared name.
    const { make, findLost } = makesActivities<string>()
    await expect(make({ appid: 'wxa', name: '年会', code }, 'typed', noReply)).rejects.toThrow()
    // Finding nothing must not clear what was remembered, or the second call below would fail.
    expect(await findLost('wxa')).toBeUndefined()
    add('YS100')
    expect(await findLost('wxa')).toEqual({ id: '3', code: 'YS100', name: '年会', form: 'typed' })
  },
)

it("takes no colleague's conference for its own, who was given the same code", async () => {
  const { make, findLost } = makesActivities()
  await expect(make({ appid: 'wxa', name: '年会', code: 'YS100' }, {}, noReply)).rejects.toThrow()
  add('YS100', '同事的会')
  expect(await findLost('wxa')).toBeUndefined()
})

it('looks for nothing after a refusal', async () => {
  const { make, findLost } = makesActivities()
  const refused = async () => {
    throw new ApiError('编号已被使用', { kind: 'server', code: 500 })
  }
  await expect(make({ appid: 'wxa', name: '年会' }, {}, refused)).rejects.toThrow()
  // This one would match by name, so the undefined below shows that a server refusal left nothing
  // to look for.
  add('YS100')
  expect(await findLost('wxa')).toBeUndefined()
})

it('is made by whoever may not see the others; one whose reply was lost is still looked for', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ code: 403, msg: '没有权限' }))
  const { make, findLost } = makesActivities()
  const marks = { appid: 'wxa', name: '年会' }
  expect(await make(marks, {}, async () => ({ id: 3 }))).toMatchObject({ id: '3' })
  await expect(make(marks, {}, noReply)).rejects.toThrow('网络连接失败')
  // The listing before sending may be denied without stopping make, but here the denial has to
  // surface, as undefined would read as "not made".
  await expect(findLost('wxa')).rejects.toThrow('没有权限')
})
