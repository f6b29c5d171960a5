/*
 * Runs the request layer against a mocked `fetch` and fake timers, and checks what is sent and
 * what becomes of the answer. Pure helpers such as `buildApiUrl` and `resolveScopedAppid` are
 * called directly; the rest goes through `apiGet` and `apiPost`, with a test setting the answer
 * first and then examining the `ApiError`. Session storage, the toast and the page on top are
 * shared by all tests, so the hooks register a toast host before a test and clear timers, mock,
 * toast and session after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { topPage } from '@/platform/pages.ts'
import { feedbackHostState, hideHostToast, registerFeedbackHost, showHostToast } from './feedback.ts'
import {
  apiGet,
  apiPost,
  ApiError,
  buildApiUrl,
  isMissing,
  isOutage,
  isPermissionDeniedError,
  isRefusal,
  isUnconfirmed,
  p,
  resolveScopedAppid,
  unlessDenied,
} from './request.ts'
import { getDeviceId, removeSession, sessionKeys, writeSession } from './session.ts'

const fetched = vi.fn<typeof fetch>()
/**
 * Builds a new Response for each call, since a body can be read just once and several calls may
 * share one answer.
 */
const answer = (body: unknown, status = 200) =>
  fetched.mockImplementation(async () => Response.json(body, { status }))
const noReply = () => fetched.mockRejectedValue(new TypeError('Failed to fetch'))
/**
 * Turns the expected rejection into a value. The failure for an answered call is thrown in the
 * first handler, which the second one of the same `then` doesn't catch, so it reaches the test.
 */
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable('it was answered'),
    (error: ApiError) => error,
  )
let leave = () => {}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', fetched)
  leave = registerFeedbackHost(1)
})
afterEach(async () => {
  // Must run before the real timers return: an ended session holds `expiryPending` until its
  // nested timers (400 ms, then 1500 ms) have run, and a 401 in the next test would be ignored.
  vi.runAllTimers()
  await vi.advanceTimersByTimeAsync(0) // a lost call is followed by a sign of life
  vi.useRealTimers()
  vi.unstubAllGlobals()
  fetched.mockReset()
  hideHostToast()
  leave()
  Object.values(sessionKeys).forEach(removeSession)
})

// Empty text, null and undefined are dropped, while 0 and false are sent. `/wxabc` still gets the
// prefix, because only `/wx/` with its closing slash counts as having it.
it.each([
  [
    '/activity/activity/list',
    { page: 1, limit: 20, keyword: '' },
    '/wx/activity/activity/list?page=1&limit=20',
  ],
  ['wx/abc', { a: 0, b: false, c: null, d: undefined }, '/wx/abc?a=0&b=false'],
  ['/wxabc', { ids: [1, 2], 名: 'a&b' }, '/wx/wxabc?ids=1%2C2&%E5%90%8D=a%26b'],
  ['/hotel/import?id=7', { full: true }, '/wx/hotel/import?id=7&full=true'],
])('builds the address of %s', (path, query, url) => {
  expect(buildApiUrl(path, query)).toBe(url)
  writeSession(sessionKeys.apiBase, ' https://b.example// ')
  expect(buildApiUrl(path, query)).toBe(`https://b.example${url}`)
})

it('encodes what stands in a path, and refuses what would change it', () => {
  expect(p`/sign/${'a/b?c'}/${7}`).toBe('/sign/a%2Fb%3Fc/7')
  // Encoding leaves dots as they are, and a URL parser would resolve `..` to the parent path, so
  // these are refused rather than encoded.
  for (const id of ['', ' ', '.', '..']) expect(() => p`/sign/${id}`).toThrow('缺少编号')
})

const sign = '/activity/activityusersign/scanSign'
const board = '/mobile/admin/dashboard'
// The order is the call's own tenant, the selected one, then the conference's, here B. `board` is
// on the list of account-level paths and `sign` isn't. An `activityId` of 0 names a conference; a
// blank one doesn't, nor does one inside an array.
it.each([
  ['the selected tenant', 'A', { url: board, storedAppid: 'A' }],
  ["all tenants: the conference's", 'B', { url: sign, storedAppid: 'all' }],
  ['all tenants, an account-level call', '', { url: `/wx${board}?x=1`, storedAppid: 'ALL' }],
  ['… that names a conference in its query', 'B', { url: board, params: { activityId: 0 } }],
  ['… in its body', 'B', { url: board, data: { activityId: '7' } }],
  ['… that names a blank one', '', { url: board, params: { activityId: ' ' }, data: [{ activityId: 7 }] }],
  ["the call's own tenant", 'C', { url: sign, storedAppid: 'A', appidOverride: ' C ' }],
  ["the call's own choice of none", '', { url: sign, storedAppid: 'A', appidOverride: 'ALL' }],
])('works in %s', (_, appid, call) => {
  expect(resolveScopedAppid({ currentActivityAppid: 'B', ...call })).toBe(appid)
})

it('says who calls', async () => {
  writeSession(sessionKeys.token, 'secret')
  writeSession(sessionKeys.appid, 'A')
  answer({ code: 200, data: 1, page: null })
  // Strict equality also fails on a key that holds undefined, so `page` has to be gone altogether.
  expect(await apiPost('/x', [1, 2], { a: 1 })).toStrictEqual({ code: 200, data: 1 })
  expect(fetched).toHaveBeenCalledWith(
    '/wx/x?a=1',
    expect.objectContaining({
      method: 'POST',
      body: '[1,2]',
      credentials: 'omit',
      headers: expect.objectContaining({ token: 'secret', 'X-Appid': 'A', 'X-Device-Id': getDeviceId() }),
    }),
  )
})

// A numeric code counts as the backend's own unless a status of 500 or more comes without words,
// or a gateway code is involved; without a code the failure is an outage. 401 is examined before
// success, so a body with code 200 can't hide it.
it.each([
  ['a refusal', 200, { code: 500, msg: '名额已满' }, 'server', 500, '名额已满', false],
  ['a refusal without words', 200, { code: 1 }, 'server', 1, '请求异常 (HTTP 200)', false],
  ['a code that is a text', 200, { code: '200' }, 'server', undefined, '请求异常 (HTTP 200)', true],
  ['a broken server', 500, { code: 500, msg: '' }, 'server', undefined, '请求异常 (HTTP 500)', true],
  ["a server's own no", 500, { code: 500, msg: '名额已满' }, 'server', 500, '名额已满', false],
  ["a gateway's page", 502, '<html>', 'server', undefined, '请求异常 (HTTP 502)', true],
  ['an ended session, whatever the code', 401, { code: 200 }, 'auth', 200, '未登录或会话已过期', false],
])('tells %s', async (_, status, body, kind, code, message, outage) => {
  answer(body, status)
  const error = await failureOf(apiGet('/x'))
  expect(error).toMatchObject({ kind, code, message, status, reported: true })
  expect(isOutage(error)).toBe(outage)
  // An answer, even a bad one, ends the call: a GET is repeated only when no reply came.
  expect(fetched).toHaveBeenCalledOnce()
})

const meanings = { isRefusal, isOutage, isUnconfirmed, isPermissionDeniedError, isMissing }
// The expected names follow the key order of `meanings`. A gateway code in the body weighs as much
// as one in the HTTP status: 200 with code 503 becomes status 503 without a code, so 权限 in its
// text isn't taken for a lack of rights. 429 is an outage but not unconfirmed, as the write was
// turned away.
it.each([
  [500, { code: 500, msg: '名额已满' }, ['isRefusal']],
  [200, { code: 500, msg: '系统繁忙' }, ['isRefusal']],
  [403, { code: 403, msg: '权限不足' }, ['isRefusal', 'isPermissionDeniedError']],
  [404, '<html>', ['isOutage', 'isUnconfirmed', 'isMissing']],
  [500, { code: 500 }, ['isOutage', 'isUnconfirmed']],
  [429, { code: 429, msg: '请求过于频繁，未授权' }, ['isOutage']],
  [200, { code: 429, msg: '请稍后再试' }, ['isOutage']],
  [429, '', ['isOutage']],
  [502, '<html>', ['isOutage', 'isUnconfirmed']],
  [503, { code: 500, msg: '权限服务繁忙' }, ['isOutage', 'isUnconfirmed']],
  [200, { code: 503, msg: '权限服务繁忙' }, ['isOutage', 'isUnconfirmed']],
  [504, { code: 504, msg: '网关超时，404 Not Found' }, ['isOutage', 'isUnconfirmed']],
])('hears in HTTP %i %j what became of a write', async (status, body, meant) => {
  answer(body, status)
  const error = await failureOf(apiPost('/x'))
  expect(Object.entries(meanings).flatMap(([name, holds]) => (holds(error) ? name : []))).toEqual(meant)
})

// Words count only for the kind "server". The 403 inside 14035 doesn't match, because the pattern
// wants word boundaries.
it.each([
  [{ kind: 'server', code: 403 }, '请求异常', true],
  [{ kind: 'server', status: 403 }, '', true],
  [{ kind: 'server', code: 500 }, '您无权查看', true],
  [{ kind: 'server', code: 500 }, '没有权限，请联系管理员', true],
  [{ kind: 'server', code: 500 }, '公众号尚未授权', true],
  [{ kind: 'server', code: 500 }, 'Forbidden', true],
  [{ kind: 'server', code: 500 }, 'Access Denied', true],
  [{ kind: 'server', code: 500 }, '系统繁忙', false],
  [{ kind: 'server', code: 404 }, '订单 14035 不存在', false],
  [{ kind: 'transport' }, 'permission denied', false],
  [{ kind: 'auth', status: 401 }, '未授权，请重新登录', false],
] as const)('%j "%s" is a lack of rights: %s', async (failure, message, is) => {
  const error = new ApiError(message, failure)
  expect(isPermissionDeniedError(error)).toBe(is)
  const reply = unlessDenied(Promise.reject(error))
  await (is ? expect(reply).resolves.toBeUndefined() : expect(reply).rejects.toBe(error))
})

it('says a long refusal once, cut, and never as a success', async () => {
  answer({ code: 500, msg: '成功'.repeat(25) })
  const error = await failureOf(apiGet('/x'))
  // The error keeps all 50 characters, while the toast is cut to 36.
  expect(error.message).toHaveLength(50)
  expect(feedbackHostState.toast).toMatchObject({ message: '成功'.repeat(18), tone: 'error' })
  hideHostToast()
  expect(await failureOf(apiGet('/x', {}, { silentError: true }))).toMatchObject({ reported: false })
  expect(feedbackHostState.toast).toBeUndefined()
})

it('asks again 350 ms after no reply, but never writes twice', async () => {
  noReply()
  const read = failureOf(apiGet('/x'))
  // The async variant also lets pending promises settle, without which the rejected fetch would
  // not yet have started the pause.
  await vi.advanceTimersByTimeAsync(349)
  expect(fetched).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(fetched).toHaveBeenCalledTimes(2)
  expect(await read).toMatchObject({
    kind: 'transport',
    message: '网络连接失败，请检查会场信号',
    reported: false,
  })
  expect(feedbackHostState.toast).toBeUndefined()

  // No timer is advanced here, so a repeat would wait forever and time the test out. Two calls so
  // far, one write and one GET without retries make four.
  await failureOf(apiPost('/x'))
  await failureOf(apiGet('/x', {}, { retry: 0 }))
  expect(fetched).toHaveBeenCalledTimes(4)
})

it('ends a session once, and no later one', async () => {
  writeSession(sessionKeys.token, 'old')
  writeSession(sessionKeys.appid, 'A')
  let answerLate = (_: Response) => {}
  // The one-time reply goes to `/late`, which has already taken the token `old`; the calls after
  // it get the 401 set next.
  fetched.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
  const lateCall = failureOf(apiGet('/late'))
  answer({ code: 401 })
  const before = topPage.value
  await Promise.all([1, 2, 3].map(() => failureOf(apiGet('/x'))))
  // Stands for a toast raised by something that failed along with the session; the expiry notice
  // comes 400 ms later and replaces it.
  showHostToast('刷新权限失败')
  await vi.advanceTimersByTimeAsync(400)
  expect(feedbackHostState.toast?.message).toBe('会话已失效，请重新登录')
  const login = topPage.value
  expect(login).not.toBe(before)
  expect(login?.path).toBe('pages/login/index')

  writeSession(sessionKeys.token, 'new')
  // Outlasts the 1500 ms in which further expiries are ignored, so that from here on only the
  // differing token keeps the late 401 from ending the new session.
  await vi.advanceTimersByTimeAsync(2000)
  answerLate(Response.json({ code: 401 }))
  await lateCall
  // A second expiry would act after 400 ms and its 2000 ms toast would still be showing now, so
  // both checks below would notice it.
  await vi.advanceTimersByTimeAsync(2000)
  expect(topPage.value).toBe(login)
  expect(feedbackHostState.toast).toBeUndefined()
})
