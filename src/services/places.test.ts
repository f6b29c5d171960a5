/*
 * Checks that changing one field of a hall reads the record first and sends it back whole, and
 * that an unreadable hall is never overwritten.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { changePlace } from './places.ts'

afterEach(() => void vi.unstubAllGlobals())

it('changes a part of a hall, and sends the rest as it is now', async () => {
  const hall = {
    id: 7,
    activityId: 1001,
    name: '主会场',
    isLive: 1,
    liveKey: 'k',
    pvCount: 9,
    virtualPvCount: 5,
  }
  // A request without a body is the read and gets the hall; the update gets only a code.
  const fetched = vi.fn(async (_url: string, { body }: RequestInit) =>
    Response.json({ code: 200, ...(!body && { placeActivity: hall }) }),
  )
  vi.stubGlobal('fetch', fetched)
  await changePlace('7', { signPopupEnabled: 0 }, 'wx1')
  // Both view counts are gone, and the numeric ids have become strings.
  expect(JSON.parse(fetched.mock.lastCall![1].body as string)).toEqual({
    id: '7',
    activityId: '1001',
    name: '主会场',
    isLive: 1,
    liveKey: 'k',
    signPopupEnabled: 0,
    clearVodStartTime: false,
    clearVodEndTime: false,
    virtualPvCountManual: false,
  })

  fetched.mockImplementation(async () => Response.json({ code: 200 }))
  await expect(changePlace('7', {}, 'wx1')).rejects.toThrow('未获取到有效会场详情数据')
  // Two calls came from the first change, so the failed one added just its read.
  expect(fetched).toHaveBeenCalledTimes(3)
})
