/*
 * Runs copyShortLink with the clipboard, the toasts and fetch replaced, so that the copied text
 * can be compared with the words shown for it. Both toast functions share one spy: whichever is
 * called, the case sees it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { copyShortLink } from './shortLinks.ts'

const copied = vi.hoisted(() => vi.fn<(text: string) => void>())
const said = vi.hoisted(() => vi.fn<(text: string) => void>())
// Awaits the promised text, so `copied` records what it settled to rather than the promise.
vi.mock('@/platform/clipboard.ts', () => ({
  writeClipboard: async (text: Promise<string>) => (copied(await text), true),
}))
vi.mock('./feedback.ts', () => ({ toastSuccess: said, showHostToast: said }))

const fetched = vi.fn<typeof fetch>()
beforeEach(() => void vi.stubGlobal('fetch', fetched))
afterEach(() => void vi.unstubAllGlobals())

const words = { short: '首页短链已复制', long: '首页链接已复制' }
const link = { baseUrl: 'https://a/', targetUrl: 'https://a/#/x', businessType: 'home', businessId: '1' }

it.each([
  ['the short one', 'wx1', { code: 200, shortUrl: ' https://s/1 ' }, 'https://s/1', '首页短链已复制'],
  ['the long one where none was made', 'wx1', { code: 200 }, link.targetUrl, '首页链接已复制'],
  ['the long one after a refusal', 'wx1', { code: 500, msg: '已停用' }, link.targetUrl, '首页链接已复制'],
  ['the long one without a tenant', '', undefined, link.targetUrl, '首页链接已复制'],
])('copies %s, and says which', async (_which, appid, reply, text, toast) => {
  fetched.mockImplementation(async () => Response.json(reply))
  await copyShortLink({ ...link, appid }, words)
  expect(copied).toHaveBeenLastCalledWith(text)
  expect(said.mock.calls).toEqual([[toast]])
  // The whole list of calls is compared, so a toast left over would fail the next case; `copied`
  // is asked only for its last call.
  said.mockReset()
})

it('copies nothing for whoever has left before it comes', async () => {
  // This reply never settles, so only `left` can end the race, with an empty text.
  fetched.mockImplementation(() => new Promise(() => {}))
  expect(await copyShortLink({ ...link, appid: 'wx1' }, words, Promise.resolve())).toBe('')
  expect([copied.mock.lastCall, said.mock.calls]).toEqual([[''], []])
})
