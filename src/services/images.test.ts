/*
 * Covers the way of a picture from its address to the album: rewriting the address, choosing the
 * headers, downloading, saving, and where a preview begins. Nothing leaves the test, since `fetch`
 * is stubbed and the bridge's `savePicture` is a mock. A feedback host is registered before each
 * test, so that a dialog can open and be answered. Mocks, host and session keys are undone
 * afterwards, so no test depends on another.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bridge } from '@/platform/bridge.ts'
import { feedbackHostState, registerFeedbackHost, resolveHostModal } from './feedback.ts'
import { picturesOf } from './imagePreview.ts'
import { alternateOssUrl, buildImageDownloadHeaders, forceHttpsOss, saveImageToAlbum } from './images.ts'
import { removeSession, sessionKeys, writeSession } from './session.ts'
import { legacyOssHost as legacy, platformOssHost as platform } from './settings.ts'

const fetched = vi.fn<typeof fetch>()
const savePicture = vi.fn(async (_picture: Blob, _name: string) => {})
let leave = () => {}

// `mockReset()` returns the mock itself, so one line both forgets earlier calls and answers and
// puts the mock in place.
beforeEach(() => {
  vi.stubGlobal('fetch', fetched.mockReset())
  bridge.savePicture = savePicture.mockReset()
  leave = registerFeedbackHost(1)
})
afterEach(() => {
  leave()
  delete bridge.savePicture
  vi.unstubAllGlobals()
  for (const key of [sessionKeys.token, sessionKeys.appid, sessionKeys.currentActivity]) removeSession(key)
})

it.each([
  [` http://${legacy}/a.png?x=1 `, `https://${legacy}/a.png?x=1`, `https://${platform}/a.png?x=1`],
  [`HTTPS://${platform}/a.png`, `HTTPS://${platform}/a.png`, `https://${legacy}/a.png`],
  [`https://${platform}.evil.example/a.png`, `https://${platform}.evil.example/a.png`, ''],
  ['http://other.example/a.png', 'http://other.example/a.png', ''],
])('knows the storage\'s two hosts: "%s"', (source, secure, other) => {
  expect([forceHttpsOss(source), alternateOssUrl(source)]).toEqual([secure, other])
})

it("hands credentials to the backend alone, and the conference's tenant first", () => {
  writeSession(sessionKeys.token, 't')
  writeSession(sessionKeys.appid, 'selected')
  const own = `${location.origin}/wx/oss/1/a.png`
  expect(buildImageDownloadHeaders(own)).toMatchObject({ token: 't', 'X-Appid': 'selected' })
  // Both ids are now in the session, and the conference's wins over the selected account's.
  writeSession(sessionKeys.currentActivity, JSON.stringify({ id: '1', appid: 'ofConference' }))
  expect(buildImageDownloadHeaders(own)).toMatchObject({ 'X-Appid': 'ofConference' })
  expect(buildImageDownloadHeaders(`${own}?act=1`)).not.toHaveProperty('token')
  // The path looks like the backend's, but the host is the storage's, so no header is set at all.
  expect(buildImageDownloadHeaders(`https://${platform}/wx/a.png`)).toEqual({})
})

it('saves a picture from the other host when the first one fails', async () => {
  // The rejection serves one call only; the second call, to the other host, gets the picture.
  fetched
    .mockRejectedValueOnce(new TypeError())
    .mockResolvedValue(new Response('x', { headers: { 'content-type': 'image/png' } }))
  const saved = await saveImageToAlbum(`https://${platform}/a.png`, { title: '座位/图' })
  expect(saved).toEqual({ ok: true, mode: 'album', message: '图片已保存到相册' })
  expect(fetched.mock.calls.map(([url]) => url)).toEqual([
    `https://${platform}/a.png`,
    `https://${legacy}/a.png`,
  ])
  // The slash of the title can't stay in a file name, and the ending comes from the content type
  // "image/png", not from the address.
  expect(savePicture.mock.calls[0]![1]).toBe('座位_图.png')
})

// The rows end at different steps: the empty source before anything is loaded, both data URLs by
// their type, and the login page only after its download. That one did answer 200, hence the
// number in its message; its `text/html` gives it away.
it.each([
  ['', '图片地址为空'],
  ['data:image/svg+xml;base64,AA', 'SVG 格式无法直接写入相册，请升级为 PNG 格式'],
  ['data:text/html,x', '仅支持 PNG/JPG/GIF/WEBP 位图格式保存'],
  ['https://a.example/login', '图片下载失败 (HTTP 200)'],
])('refuses "%s"', async (source, message) => {
  fetched.mockResolvedValue(new Response('<html>', { headers: { 'content-type': 'text/html' } }))
  expect(await saveImageToAlbum(source)).toEqual({ ok: false, mode: 'failed', message })
  expect(savePicture).not.toHaveBeenCalled()
})

// The save must not be awaited before the dialog is answered, because it waits for that answer
// itself. "AUTH DENY" is recognised in any case of letters, and saying no to the settings still
// ends in the permission message.
it('leads to the settings when the album is closed to the app', async () => {
  fetched.mockResolvedValue(new Response('x', { headers: { 'content-type': 'image/png' } }))
  savePicture.mockRejectedValue(new Error('saveImage:fail AUTH DENY'))
  const saving = saveImageToAlbum('https://a.example/a.png', { isQr: true })
  await vi.waitFor(() => expect(feedbackHostState.modal?.title).toBe('需要相册权限'))
  resolveHostModal(false)
  expect((await saving).message).toBe('未授予相册权限')
})

const [a, b, c] = ['https://x.example/a.png', 'https://x.example/b.png', 'https://x.example/c.png']
const drawing = 'data:image/svg+xml;base64,AA'
// A numeric `current` counts in `urls` as given, blanks and drawings included: 3 in the second row
// is b. If it points at a drawing, the next picture is wanted; beyond the end, the last one; an
// empty address means the first.
it.each([
  { urls: [a, b, c], current: 1, start: b },
  { urls: ['', drawing, a, b], current: 3, start: b },
  { urls: ['', a, b], current: b, start: b },
  { urls: [a, drawing, c], current: 1, start: c },
  { urls: [a, b], current: 9, start: b },
  { urls: ['', a, b], current: '', start: a },
])('begins the preview with the wanted picture: %o', ({ start: wanted, ...options }) => {
  const { pictures, start } = picturesOf(options)
  expect(pictures[start]).toBe(wanted)
})
