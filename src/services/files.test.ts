import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bridge } from '@/platform/bridge.ts'
import { online } from '@/platform/network.ts'
import { feedbackHostState, hideHostToast, registerFeedbackHost, resolveHostModal } from './feedback.ts'
import {
  apiUpload,
  chooseAndUpload,
  downloadAndOpenFile,
  extractUploadUrl,
  openAttachment,
  openOwnFile,
  resolveAllowedExtensions,
} from './files.ts'
import { isBackendFileUrl } from './request.ts'
import { getToken, removeSession, sessionKeys, writeSession } from './session.ts'

const fetched = vi.fn<typeof fetch>()
/**
 * Builds a new response for each call, because a body can be read only once.
 */
const answer = (body: unknown, status = 200) =>
  fetched.mockImplementation(async () => Response.json(body, { status }))
const toast = () => feedbackHostState.toast?.message
/**
 * True means that the file was opened, so no toast about finding it in the system's files follows.
 */
const openFile = vi.fn(async () => true)
let chosen: File[] = []
let leave = () => {}

beforeEach(() => {
  vi.useFakeTimers()
  bridge.openFile = openFile
  // Stands in for the picker: it answers within the click, and an empty `chosen` counts as a
  // cancelled choice. It is a `function` because it needs the clicked input as `this`.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    Object.defineProperty(this, 'files', { value: chosen })
    this.dispatchEvent(new Event(chosen.length ? 'change' : 'cancel'))
  })
  vi.stubGlobal('fetch', fetched)
  // Toasts and the loading cover need a host. The id may be any but 0, which means that nobody
  // draws.
  leave = registerFeedbackHost(1)
  writeSession(sessionKeys.apiBase, 'https://b.example/')
  writeSession(sessionKeys.appid, 'A')
})
afterEach(async () => {
  // Pending timers belong to the fake clock and must run before the real one returns.
  vi.runAllTimers()
  await vi.advanceTimersByTimeAsync(0) // a lost call is followed by a sign of life
  vi.useRealTimers()
  vi.restoreAllMocks()
  delete bridge.openFile
  delete bridge.openUrl
  online.value = true
  vi.unstubAllGlobals()
  openFile.mockClear()
  fetched.mockReset()
  hideHostToast()
  leave()
  Object.values(sessionKeys).forEach(removeSession)
})

// The places are tried in a fixed order: `url`, `data`, `data.url`, `result`, `result.url`. A
// blank string counts as missing, and null or plain text gives an empty address instead of
// throwing.
it.each([
  [{ url: ' a ', data: 'b' }, 'a'],
  [{ url: ' ', data: 'b' }, 'b'],
  [{ data: { url: 'c' } }, 'c'],
  [{ data: { id: 1 }, result: { url: 'd' } }, 'd'],
  [{ result: null }, ''],
  ['text', ''],
  [null, ''],
])('finds the address in %j', (reply, url) => {
  expect(extractUploadUrl(reply)).toBe(url)
})

// `extensions` win over `mediaType` and lose their dot and capitals. An empty list allows any
// type, which here takes `any` with an `accept` that names images beside PDF.
it.each([
  [{}, ['pdf']],
  [{ extensions: ['.XLSX', 'csv'], mediaType: 'image' }, ['xlsx', 'csv']],
  [{ mediaType: 'image' }, ['png', 'jpg', 'jpeg', 'webp', 'gif']],
  [{ mediaType: 'any', accept: '.pdf,application/pdf' }, ['pdf']],
  [{ mediaType: 'any', accept: '.pdf,image/*' }, []],
] as const)('allows for %j', (options, extensions) => {
  expect(resolveAllowedExtensions(options as object)).toEqual(extensions)
})

// What counts is where the address leads once it is parsed: capitals and the default port change
// nothing, `..` leaves /wx/, and the part before an @ is not the host.
it.each([
  ['/wx/a.xlsx', true],
  ['https://b.example/wx/a.xlsx?x=1', true],
  ['HTTPS://B.example:443/wx/a', true],
  [`${location.origin}/wx/a`, true],
  ['https://b.example/a', false],
  ['https://b.example/wx/../a', false],
  ['https://other.example/wx/a', false],
  ['https://b.example@other.example/wx/a', false],
  ['https://x.cos.example/wx/a', false],
  ['//b.example/wx/a', false],
  ['', false],
])('credentials to %s: %s', (url, own) => {
  expect(isBackendFileUrl(url)).toBe(own)
})

const form = () => Object.fromEntries(fetched.mock.lastCall![1]!.body as FormData)
/**
 * Only the reported size changes; the content stays three bytes, so a file of 51 MB costs no
 * memory.
 */
const file = (name: string, size = 3) => {
  const made = new File(['abc'], name)
  return Object.defineProperty(made, 'size', { value: size })
}

it('gives the library the tenant, unless the caller does', async () => {
  answer({ code: 200 })
  await apiUpload('/sys/oss/upload', file('a.pdf'))
  expect(form()).toMatchObject({ appid: 'A', file: expect.any(File) })
  await apiUpload('/sys/oss/upload', file('a.pdf'), 'file', { appid: 'B' })
  expect(form().appid).toBe('B')
  // Outside the library's address the tenant isn't added to the form.
  await apiUpload('/hotel/import', file('a.pdf'))
  expect(Object.keys(form())).toEqual(['file'])
})

it('says by itself that a file did not arrive', async () => {
  answer({ code: 500 }, 500)
  await expect(apiUpload('/x', file('a.pdf'))).rejects.toMatchObject({ reported: true })
  expect(toast()).toBe('上传失败 (HTTP 500)')
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  await expect(apiUpload('/x', file('a.pdf'))).rejects.toMatchObject({ kind: 'transport', reported: true })
  expect(toast()).toBe('文件上传失败')
  // One call for each of the two uploads: a lost one isn't sent again.
  expect(fetched).toHaveBeenCalledTimes(2)

  const gone = file('a.pdf')
  // A lost upload is followed by reading the file. If that fails too, the file is to blame and not
  // the line, and the message says so.
  gone.stream = () => new ReadableStream({ start: (reader) => reader.error(new TypeError('network error')) })
  await expect(apiUpload('/x', gone)).rejects.toThrow('无法读取所选文件，请重试')
})

it('leaves a large file the time that a weak line needs', async () => {
  const limit = vi.spyOn(AbortSignal, 'timeout')
  const seconds = () => limit.mock.lastCall![0] / 1000
  answer({ code: 200 })
  await apiUpload('/x', file('a.pdf', 47 * 1024 * 1024))
  // 47 MB are 49,283,072 bytes; a hundredth of that in milliseconds, plus a minute, gives about
  // 553 seconds against the 376 needed here. The small picture below gets 60 + 3 = 63.
  expect(seconds()).toBeGreaterThan(47 * 8) // 1 Mbit/s
  await apiUpload('/x', file('a.jpg', 300_000))
  expect(seconds()).toBeLessThan(65) // on a dead line nobody waits longer
  await downloadAndOpenFile('/wx/export')
  expect(seconds()).toBe(300)
})

it('sends only what may be chosen', async () => {
  // Without options only PDF is allowed. The picker's filter is not relied on, so the name and
  // size are checked again before anything is sent.
  chosen = [file('report.DOCX')]
  await expect(chooseAndUpload()).rejects.toThrow('请选择 .pdf 格式的文件')
  chosen = [file('big.pdf', 51 * 1024 * 1024)]
  await expect(chooseAndUpload()).rejects.toThrow('文件大小不能超过 50MB')
  chosen = []
  expect(await chooseAndUpload()).toBeUndefined()
  expect(fetched).not.toHaveBeenCalled()

  // A name without a dot has no extension to object to and passes. The reply names no address,
  // which is an error unless `allowNoUrl` is given.
  chosen = [file('名单')]
  answer({ code: 200 })
  await expect(chooseAndUpload()).rejects.toThrow('上传成功但未返回文件地址')
  expect(await chooseAndUpload({ allowNoUrl: true })).toMatchObject({
    url: '',
    fileName: '名单',
    fileSize: 3,
  })
})

it('opens an export under its name, and nothing that is none', async () => {
  const sent = () => fetched.mock.lastCall![1]!.headers
  fetched.mockImplementation(async () => new Response('PK'))
  await downloadAndOpenFile('/wx/export', 'secret', 'all', '年会/名单.xlsx')
  expect(fetched.mock.lastCall![0]).toBe('https://b.example/wx/export')
  expect(sent()).toEqual({ token: 'secret' })
  expect(openFile).toHaveBeenCalledWith(expect.any(Blob), '年会_名单.xlsx')
  // The token is handed in but not sent, because the address isn't the backend's.
  await downloadAndOpenFile('https://files.example/a.pdf', 'secret', 'A')
  expect(sent()).toEqual({})
  expect(openFile).toHaveBeenCalledTimes(2)

  // The refusal comes with HTTP status 200, so it is recognised by the `code` in the content.
  answer({ code: 500, msg: '导出人数过多' })
  await downloadAndOpenFile('/wx/export')
  expect(toast()).toBe('导出人数过多')
  fetched.mockImplementation(async () => new Response('<html>', { status: 502 }))
  await downloadAndOpenFile('/wx/export')
  expect(toast()).toBe('下载失败 (HTTP 502)')
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  await downloadAndOpenFile('/wx/export')
  expect(toast()).toBe('下载连接失败')
  // The cover goes away after a failure as well.
  expect(feedbackHostState.loading).toBeUndefined()

  writeSession(sessionKeys.token, 'secret')
  answer({ code: 401 })
  await downloadAndOpenFile('https://files.example/a.json', 'secret') // another site can't end the session
  expect(getToken()).toBe('secret')
  expect(openFile).toHaveBeenCalledTimes(3)
  // The same reply from the backend itself, to the token still in use, ends the session, and
  // nothing is opened.
  await downloadAndOpenFile('/wx/export', 'secret')
  expect(getToken()).toBe('')
  expect(openFile).toHaveBeenCalledTimes(3)
})

it("takes a Wi-Fi's login page for no reply; a stored file that can't be fetched opens in the browser", async () => {
  bridge.openUrl = vi.fn()
  const page = () => new Response('<html>', { headers: { 'content-type': 'text/html; charset=utf-8' } })
  fetched.mockImplementation(async () => page())
  await openOwnFile('/wx/export', '订单.csv', 'A')
  expect(toast()).toBe('下载连接失败')
  expect(openFile).not.toHaveBeenCalled()
  // The same page is accepted here, since the file's own name says that it is HTML.
  await openOwnFile('/wx/export', '通知.html', 'A')
  expect(openFile).toHaveBeenCalledOnce()

  hideHostToast()
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  const invoice = { url: 'https://files.example/a.pdf', name: '发票.pdf' }
  // The clock is moved on while the opening is awaited, as fake timers don't run by themselves.
  await Promise.all([openAttachment(invoice, 'A'), vi.advanceTimersByTimeAsync(300)])
  expect(bridge.openUrl).toHaveBeenCalledExactlyOnceWith(invoice.url)
  expect(toast()).toBeUndefined()
  await openOwnFile(invoice.url, invoice.name, 'A') // an export never does
  // Neither a file of the backend nor, below, a phone that is offline is passed to the browser, so
  // the count stays at one.
  await openAttachment({ ...invoice, url: '/wx/a.pdf' }, 'A')
  online.value = false
  await openAttachment(invoice, 'A')
  expect(bridge.openUrl).toHaveBeenCalledOnce()
  expect(toast()).toBe('下载连接失败')
})

it('asks for a tap first in Safari, which opens no window without one', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.')
  bridge.openUrl = vi.fn(async () => {})
  fetched.mockRejectedValue(new TypeError('Failed to fetch'))
  for (const isWanted of [false, true]) {
    const opening = openAttachment({ url: 'https://files.example/a.pdf', name: '发票.pdf' }, 'A')
    // The question appears after the download has failed, and `opening` settles only once it is
    // answered, so it can't be awaited before.
    await vi.waitFor(() => expect(feedbackHostState.modal?.confirmText).toBe('在浏览器中打开'))
    expect(bridge.openUrl).not.toHaveBeenCalled()
    resolveHostModal(isWanted)
    await opening
  }
  // The refusal came first and opened nothing; it brought no error toast either.
  expect(bridge.openUrl).toHaveBeenCalledOnce()
  expect(toast()).toBeUndefined()
})

it('takes the token nowhere else, wherever the file lies', async () => {
  // A script can't construct the reply that `fetch` gives for a redirect it was told not to
  // follow, so the type is set by hand.
  const led = Object.defineProperty(new Response(), 'type', { value: 'opaqueredirect' })
  const asked = () => fetched.mock.calls.map(([, call]) => [call!.headers, call!.redirect])
  writeSession(sessionKeys.token, 'secret')
  fetched.mockResolvedValueOnce(led).mockResolvedValueOnce(new Response('PK'))
  await downloadAndOpenFile('/wx/export', 'secret')
  expect(openFile).toHaveBeenCalledOnce()
  expect(asked()).toEqual([
    [{ token: 'secret' }, 'manual'],
    [{}, 'follow'],
  ])
  // After a redirect the 401 is another server's, so it is reported as out of reach before the
  // session could be ended.
  fetched.mockResolvedValueOnce(led).mockResolvedValueOnce(Response.json({ code: 401 }))
  await downloadAndOpenFile('/wx/export', 'secret')
  expect([toast(), getToken()]).toEqual([
    '该文件存放在其他服务器，浏览器无法下载，请到电脑端后台导出',
    'secret',
  ])
})

it('lets no link or file from outside act or speak for the backend', async () => {
  const asked = () => fetched.mock.lastCall![1]!.headers
  const openOne = (url: string) => openAttachment({ url, name: '全文.pdf' }, '')
  writeSession(sessionKeys.token, 'secret')
  answer({ code: 401, msg: '请先登录' }, 401)
  await openOne('https://b.example/wx/activity/activityusersign/sign?activityUserId=5001')
  // This address lies on the backend, yet an attachment's link to it carries no token, and the
  // reply's own words are not shown.
  expect([asked(), toast()]).toEqual([{}, '下载失败 (HTTP 401)'])

  const written = (type: string) => new Response('{"code":401}', { headers: { 'content-type': type } })
  // An attachment that isn't typed as JSON is not read for a refusal, so it opens although it
  // holds a 401.
  fetched.mockResolvedValueOnce(written('application/pdf'))
  await openOne('/wx/oss/全文.pdf')
  expect([asked(), openFile.mock.calls.length]).toEqual([{ token: 'secret' }, 1])

  // Whoever uploads it may call it JSON: whether the session has ended, only a call of our own knows
  async function openWritten(context: object) {
    // The first reply is the file, the second answers the call that asks about the session.
    fetched.mockResolvedValueOnce(written('application/json')).mockResolvedValueOnce(Response.json(context))
    await openOne('/wx/oss/全文.pdf')
    // That call isn't awaited by the download, so it needs a moment before the token is read.
    await vi.advanceTimersByTimeAsync(1)
    return getToken()
  }
  // The order matters: the second run ends the session that the first one needs.
  expect([await openWritten({ code: 200 }), await openWritten({ code: 401 })]).toEqual(['secret', ''])
  expect(openFile).toHaveBeenCalledOnce()
})
