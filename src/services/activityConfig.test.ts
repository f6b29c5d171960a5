/*
 * Runs changeActivityConfig against a stubbed fetch and checks the path and body of the last call.
 * The stub reads `record` at each call, so setting it to null turns the same change from an update
 * into a save.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { changeActivityConfig } from './activityConfig.ts'

afterEach(() => void vi.unstubAllGlobals())

it('changes some settings of a conference, over those that are there now', async () => {
  let record: object | null = { id: 9, activityId: 7, invoiceItemName: '会议费', guestInvitation: 0 }
  const fetched = vi.fn(async (url: string, _call: RequestInit) =>
    Response.json({ code: 200, result: url.includes('createToken') ? 't1' : record }),
  )
  vi.stubGlobal('fetch', fetched)
  const lastSent = () => {
    const [url, { body }] = fetched.mock.lastCall!
    return [url.split('/').at(-1), JSON.parse(body as string)]
  }

  const sent = { activityId: '7', repeatToken: 't1', guestInvitation: 1 }
  await changeActivityConfig('7', { guestInvitation: 1 }, 'wx1')
  expect(lastSent()).toEqual(['update', { ...sent, id: '9', invoiceItemName: '会议费' }])
  record = null
  await changeActivityConfig('7', { guestInvitation: 1 }, 'wx1')
  expect(lastSent()).toEqual(['save', sent])

  // Clears the count, so that the single call expected below is the failed read: neither a token
  // nor a save follows it.
  fetched.mockClear()
  fetched.mockImplementation(async () => Response.json({ code: 500, msg: '服务繁忙' }))
  await expect(changeActivityConfig('7', {}, 'wx1')).rejects.toThrow('服务繁忙')
  expect(fetched).toHaveBeenCalledOnce()
})
