/*
 * Checks what the API calls really send, with `fetch` replaced by a mock and "wxhome" stored as
 * the chosen tenant. Most of it is a table: each row pairs a call with the request expected from
 * it, and `lastSent` flattens the mock's last call into one line to compare. Another test makes
 * sure that the catalogue exports whatever the modules beside it do. The rest cover replies in
 * several shapes, built links, request ids, one-time tokens and a write that must not be repeated.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { removeSession, sessionKeys, writeSession } from '../session.ts'
import * as api from './catalogue.ts'

/**
 * One mock for all tests, so its calls and queued replies have to be cleared after each.
 */
const fetched = vi.fn<typeof fetch>()

beforeEach(() => {
  writeSession(sessionKeys.appid, 'wxhome')
  vi.stubGlobal('fetch', fetched)
  // Makes a new Response for each call, since a body can be read only once and a shared one would
  // fail on the second read.
  fetched.mockImplementation(async () => Response.json({ code: 200 }))
})
afterEach(() => {
  removeSession(sessionKeys.appid)
  vi.unstubAllGlobals()
  // Drops the recorded calls as well as the replies, so `lastCall` can't show a request from an
  // earlier test.
  fetched.mockReset()
})

it('holds every family', () => {
  // `eager` gives the modules themselves instead of functions that load them, keyed by path. Vite
  // resolves the patterns at build time, so they have to be literals. A new module in this folder
  // is covered without a change here, unless it's a test or one of the three names left out.
  const families = import.meta.glob<object>(
    ['./*.ts', '!./*.test.ts', '!./{catalogue,options,requestId}.ts'],
    { eager: true },
  )
  // A file with nothing missing returns an empty array, which `flatMap` drops; another adds a line
  // such as "./a.ts: b, c". Exported types don't exist at run time, so they aren't checked. Only
  // names are compared, not whether both lead to the same function.
  const missing = Object.entries(families).flatMap(([file, calls]) => {
    const names = Object.keys(calls).filter((name) => !(name in api))
    return names.length ? `${file}: ${names.join(', ')}` : []
  })
  // Comparing with an empty list, not a count, makes a failure print the missing names.
  expect(missing).toEqual([])
})

/** The last request, such as "POST /path?query {body} @tenant". */
function lastSent() {
  // Throws if nothing was sent. The default `{}` allows for a `fetch` call without options.
  const [url, { method, body, headers } = {}] = fetched.mock.lastCall!
  // The base lets a relative address be parsed; an absolute one ignores it.
  const { pathname, search } = new URL(String(url), location.href)
  const content =
    body instanceof FormData
      ? [...body].map(([name, value]) => `${name}=${value instanceof File ? value.name : value}`).join('&')
      : body
  // `Headers` accepts each form that `fetch` does and ignores case. A missing header gives null,
  // so the "@" part is left out.
  const tenant = new Headers(headers).get('X-Appid')
  // Takes off the first "/wx/" only: "/wx/sys/oss/upload" becomes "/sys/oss/upload". The query
  // stays encoded, as sent. Filtering out empty parts keeps double spaces from the line when
  // there's no body or tenant.
  return [method, pathname.replace('/wx/', '/') + search, content, tenant && `@${tenant}`]
    .filter(Boolean)
    .join(' ')
}

/**
 * Only its name shows up in the expected lines, so it can be empty.
 */
const file = new File([], 'a.png')
/** The chosen tenant */
const usual = undefined
/**
 * Expected request first, then the call. The calls are wrapped in functions because the table is
 * built before `beforeEach` has stored the tenant and replaced `fetch`.
 */
const cases: [string, () => Promise<unknown>][] = [
  // The usual tenant, another one, and none
  ['GET /activity/activity/info/7 @wxhome', () => api.getActivity('7', usual)],
  ['GET /activity/activity/info/7 @wxhome', () => api.getActivity('7', 'ALL')],
  ['GET /activity/activity/info/7 @wxb', () => api.getActivity('7', ' wxb ')],
  [
    'GET /activity/activityguest/copyRelaySignLink?activityId=7',
    () => api.guestCopyRelaySignLink('7', 'all'),
  ],
  [
    'GET /activity/activityguest/copyRelaySignLink?activityId=7 @wxhome',
    () => api.guestCopyRelaySignLink('7', ''),
  ],
  ['POST /sys/oss/upload appid=wxb&file=a.png @wxb', () => api.uploadOssFile(file, 'wxb')],
  ['POST /ai/admin/copilot/attachment/upload file=a.png', () => api.uploadCopilotAttachment(file, 'ALL')],
  [
    'POST /activity/activityuserapplyorder/uploadCredit id=7&file=a.png @wxhome',
    () => api.uploadApplyOrderCredit('7', file, usual),
  ],

  ['POST /activity/activityguest/copyIndex ["7"]', () => api.guestCopyIndexLink(['7'], 'ALL')],

  // Values in the path
  [
    'POST /place/placeactivitytopicschedule/aiImport/confirm/a%2Fb {"preview":{"rows":[]}} @wxhome',
    () => api.confirmAiImport('a/b', { rows: [] }, usual),
  ],
  [
    'POST /activity/activityconfig/save {"a":1} @wxhome',
    () => api.activityConfigSaveOrUpdate({ a: 1 }, false, usual),
  ],
  [
    'POST /activity/activityconfig/update {"id":1} @wxhome',
    () => api.activityConfigSaveOrUpdate({ id: 1 }, true, usual),
  ],

  // Writes that the server reads from the query
  ['POST /hotel/hotelorder/cancel?orderId=7 {} @wxhome', () => api.cancelHotelOrder('7', usual)],
  [
    'POST /activity/activityuserapplyorder/syncWechatPay?orderSn=N7 {} @wxhome',
    () => api.syncApplyOrderWechatPay({ orderSn: 'N7' }, usual),
  ],
  [
    'POST /activity/activityguest/copyServicefeeSignEntryLink?activityId=7 {"activityId":"7"} @wxhome',
    () => api.guestCopyServiceFeeEntryLink('7', usual),
  ],

  // Fixed fields, and defaults that give way
  [
    'POST /place/placeactivity/save {"isLive":1,"playStatus":0,"name":"A"} @wxhome',
    () => api.placeSave({ isLive: 1, name: 'A' }, usual),
  ],
  [
    'POST /place/stage/review/sendCommand {"activityId":"7","placeId":"8","commandType":"TEXT","type":"TEXT","text":"快","level":"WARN"} @wxhome',
    () =>
      api.sendStageReviewCommand({ activityId: '7', placeId: '8', commandType: 'TEXT', text: '快' }, usual),
  ],
  [
    'POST /seat/manage/venue/updateConfig {"venueId":"7","status":1} @wxhome',
    () => api.updateSeatVenueStatus('7', undefined, usual),
  ],
  [
    'GET /hotel/hotelactivityroomstock/list?page=1&limit=1000 @wxhome',
    () => api.listHotelRoomStocks({ limit: 1000 }, usual),
  ],
  [
    'GET /hotel/dashboard/trends?activityId=7 @wxhome',
    () => api.getHotelDashboardTrends('7', undefined, undefined, undefined, usual),
  ],
  ['GET /price/finance/cockpit/overview @wxhome', () => api.getFinanceCockpitOverview(undefined, usual)],
  ['GET /price/finance/cockpit/overview?lite=true @wxhome', () => api.getFinanceCockpitOverview(true, usual)],

  // The tenant as a value too
  ['GET /activity/guest/findByName?name=A&appid=wxb @wxb', () => api.archiveFindByName('A', '', 'wxb')],
  ['GET /activity/guest/findByName?name=A @wxhome', () => api.archiveFindByName('A', '', 'ALL')],
  ['POST /activity/guest/syncFromHistory?appid=wxb {} @wxb', () => api.archiveSyncFromHistory('wxb')],
  ['GET /activity/activitysettle/financialRadar?appid=wxb @wxb', () => api.getSettleFinancialRadar('wxb')],
  ['GET /price/pricewater/list?page=1', () => api.listPriceWaters({ page: 1 }, 'ALL')],
  ['GET /price/pricewater/list?page=1 @wxhome', () => api.listPriceWaters({ page: 1 }, usual)],
  [
    'GET /activity/expertdashboard/overview?appid=wxb @wxb',
    () => api.expertDashboardOverview({ appid: 'wxb' }, usual),
  ],
  ['POST /sms/sms/manualSend {"appid":"wxb"} @wxb', () => api.manualSendSms({ appid: 'wxb' }, '')],
  ['POST /sms/sms/manualSend {"appid":"wxb"} @wxc', () => api.manualSendSms({ appid: 'wxb' }, 'wxc')],
  ['GET /sms/sms/list?page=1&appid=wxb @wxb', () => api.listSmsMessages({ page: 1, appid: ' wxb ' }, usual)],
  ['GET /sms/sms/list @wxhome', () => api.listSmsMessages({ appid: 'all' }, usual)],
  ['GET /manage/templateMsgLog/list?appid=wxc @wxc', () => api.listTemplateMsgLogs({ appid: 'wxb' }, 'wxc')],
  ['GET /manage/wxAccount/smsBalance/WXb @WXb', () => api.getSmsBalance('WXb')],
  ['GET /web/sms/balance?activityId=7 @wxhome', () => api.getSmsBalance('7')],
  ['GET /sms/sms/template/list?appid=wxb @wxb', () => api.listSmsTemplates('wxb')],
  ['GET /sms/sms/template/list @wxhome', () => api.listSmsTemplates('ALL')],
  [
    'GET /sms/sms/template/list?syncPending=false&appid=b @b',
    () => api.listSmsTemplates({ appid: 'b', syncPending: false }),
  ],
]
// `%s` takes the first element, so the expected request is also the test's title.
it.each(cases)('sends %s', async (request, call) => {
  await call()
  // Sees the last request alone: a call that sent two would be judged by its second.
  expect(lastSent()).toBe(request)
})

it('finds a list or a link under each of its names', async () => {
  // `result: null` comes first and the computed name after it. For "result" the list replaces the
  // null; for the other three the null stays and has to be passed over.
  for (const name of ['result', 'list', 'data', 'applyActivityChannelConfigList']) {
    fetched.mockResolvedValueOnce(Response.json({ code: 200, result: null, [name]: [{ id: 1 }] }))
    expect(await api.findApplyChannelConfigByActivity('7', usual)).toEqual({ result: [{ id: 1 }] })
  }
  // Here the link's object has to come out of `data`, not be returned inside it.
  fetched.mockResolvedValueOnce(Response.json({ code: 200, data: { shortUrl: 'https://s.example/1' } }))
  expect(await api.createShortLink({})).toEqual({ shortUrl: 'https://s.example/1' })
})

it('builds links that carry the session when they are opened', () => {
  // The patterns are anchored at the end only, so the host doesn't matter but an extra parameter
  // would fail. A null venue has to leave out the query altogether, and an id with a slash must
  // stay one path segment.
  expect(api.buildSeatExportUrl('placards', 7)).toMatch(/\/wx\/seat\/manage\/exportPlacards\?venueId=7$/)
  expect(api.buildSeatExportUrl('excel', null)).toMatch(/\/wx\/seat\/manage\/exportExcel$/)
  expect(api.venueExportJobDownloadUrl('a/b')).toMatch(/\/job\/a%2Fb\/download$/)
})

it('marks a hotel write once', async () => {
  // An id that the caller gives has to survive; without one, the call makes its own: "mob_ho_", 13
  // digits, an underscore and one to five digits or small letters.
  await api.createHotelHandover({ requestId: 'mine' }, usual)
  expect(lastSent()).toContain('{"requestId":"mine"}')
  await api.createHotelHandover({}, usual)
  expect(lastSent()).toMatch(/\{"requestId":"mob_ho_\d{13}_[0-9a-z]{1,5}"\}/)
})

it('never repeats a GET that writes', async () => {
  // Fails every attempt, not just the first, so a repeat would show up as a second call. The error
  // has to arrive as one of kind "transport", not as the bare TypeError.
  fetched.mockRejectedValue(new TypeError('offline'))
  await expect(api.sendChatMessage({ msg: 'A' }, usual)).rejects.toMatchObject({ kind: 'transport' })
  expect(fetched).toHaveBeenCalledOnce()
})

// The rows fix the order of the search: `result` goes before `token`, and an empty `result` gives
// way to it. " A " comes back trimmed as "A", and a reply without a token gives an empty string
// instead of an error.
it.each([
  [{ result: ' A ', token: 'B' }, 'A'],
  [{ result: '', token: 'B' }, 'B'],
  [{ data: 'C' }, 'C'],
  [{ data: null }, ''],
])('finds the one-time token in %o', async (reply, token) => {
  // One shared Response is enough here, because each row makes a single call.
  fetched.mockResolvedValue(Response.json({ code: 200, ...reply }))
  expect(await api.createRepeatToken(usual)).toBe(token)
})
