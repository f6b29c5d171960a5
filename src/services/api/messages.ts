import type { Row } from '../format/record.ts'
import { apiGet, apiPost, p, type At, type PageResult, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'
import { exactTenant, read, silent, slow, tenantOf, writes } from './options.ts'

// Notices and text messages, and the log of WeChat messages

/** An AI reads through records: that takes a while, and changes nothing */
const studies = { reads: true, retry: 0, timeout: 30_000 }

/** Some of these lists stand in `data` */
interface ListReply<Entry = Row> {
  list?: Entry[]
  data?: Entry[]
}

// ---------- Notices of a conference ----------

export const listNotifies = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; stats?: Row }>('/activity/activitynotify/list', query, at)
export const readNotify = (id: string, at: At) => apiGet('/activity/activitynotify/read', { id }, writes, at)
export const readAllNotifies = (activityId: string, at: At) =>
  apiGet('/activity/activitynotify/readAll', { activityId }, writes, at)

const isAccount = (text: string) => /^wx/i.test(text)

// ---------- Sending ----------

/** The balance of an account, or of the account behind a conference. */
export function getSmsBalance(account: string, at?: At) {
  const appid = normalizeAppid(account)
  return isAccount(appid)
    ? read<BalanceReply>(p`/manage/wxAccount/smsBalance/${appid}`, undefined, appid, at)
    : read<BalanceReply>('/web/sms/balance', { activityId: account }, at)
}
type BalanceReply = { balance?: unknown; data?: unknown }

export const listSmsSigns = (at: At) =>
  read<ListReply<Row | string>>('/sms/sms/sign/list', { appid: tenantOf(at) }, at)

/** A text that isn't an account's appid counts as none. */
export function listSmsTemplates(filter: string | { appid?: string; syncPending?: boolean } = {}, at?: At) {
  const { appid, ...rest } = typeof filter === 'string' ? { appid: filter } : filter
  const tenant = normalizeAppid(appid)
  const known = typeof filter !== 'string' || isAccount(tenant) ? tenant : ''
  return read<ListReply>('/sms/sms/template/list', { ...rest, appid: known }, known, at)
}
export const manualSendSms = (data: Params, at: At) =>
  apiPost<{ result?: { total?: number } }>(
    '/sms/sms/manualSend',
    data,
    undefined,
    slow,
    normalizeAppid(data.appid),
    at,
  )
/** Who they are, and what each text says, found by an AI */
export const resolveSmsAudience = (data: Params, at: At) =>
  apiPost<{ data?: Row }>('/ai/admin/sms/audience/resolve', data, undefined, studies, at)

// ---------- What was sent, and what came back ----------

/** These lists want the tenant as a value too. */
function listOfTenant(path: string, query: Params = {}, at: At) {
  const appid = tenantOf(at) || normalizeAppid(query.appid)
  return read<{ page?: PageResult<Row> }>(path, { ...query, appid }, appid, at)
}
export const listSmsMessages = (query: Params | undefined, at: At) => listOfTenant('/sms/sms/list', query, at)
export const listSmsSendTasks = (query: Params | undefined, at: At) =>
  listOfTenant('/sms/sms/sendTask/list', query, at)
export const retrySmsSendTask = (data: Params, at: At) =>
  apiPost('/sms/sms/sendTask/retry', data, undefined, slow, exactTenant(at))
export const getSmsSendTaskDetail = (taskId: string, query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>(p`/sms/sms/sendTask/detail/${taskId}`, query, at)
export const diagnoseSmsTask = (taskId: string, at: At) =>
  apiPost<{ data?: Row }>(p`/ai/admin/sms/task/${taskId}/diagnose`, {}, undefined, studies, at)
/** Sends again what may get through this time */
export const smartRetrySmsTask = (taskId: string, at: At) =>
  apiPost<{ data?: { message?: string } }>(
    p`/ai/admin/sms/task/${taskId}/smartRetry`,
    {},
    undefined,
    slow,
    at,
  )

export const listSmsUpstreamReplies = (query: Params | undefined, at: At) =>
  listOfTenant('/sms/sms/up/list', query, at)
/** The same with the people behind the numbers, and what they want */
export const enrichSmsUpstreamReplies = (data: Params, at: At) =>
  apiPost<{ list?: Row[]; totalCount?: number; page?: PageResult<Row> }>(
    '/ai/admin/sms/up/enrich',
    data,
    undefined,
    { ...silent, ...studies },
    at,
  )
export const handleSmsUpstreamReply = (id: string, handled: 0 | 1, at: At) =>
  apiPost(p`/ai/admin/sms/up/${id}/handle`, { handled }, undefined, at)

export const listTemplateMsgLogs = (query: Params | undefined, at: At) =>
  listOfTenant('/manage/templateMsgLog/list', query, at)

// ---------- Numbers that get no messages ----------

export const listSmsDnd = (query: Params, at: At) =>
  read<ListReply>('/ai/admin/sms/dnd/list', { appid: tenantOf(at), limit: 100, ...query }, at)
export const addSmsDnd = (data: Params, at: At) =>
  apiPost<{ added?: number }>(
    '/ai/admin/sms/dnd/add',
    { appid: tenantOf(at) || undefined, ...data },
    undefined,
    at,
  )
export const restoreSmsDnd = (data: Params, at: At) =>
  apiPost('/ai/admin/sms/dnd/restore', data, undefined, at)

// ---------- New templates ----------

export const listSmsTemplateScenes = (at: At) => read<ListReply>('/sms/sms/template/scenes', undefined, at)
export const listMySmsTemplates = (at: At) =>
  read<ListReply>('/sms/sms/template/my', { appid: tenantOf(at) }, at)
export const applySmsTemplate = (data: Params, at: At) =>
  apiPost('/sms/sms/template/apply', data, undefined, { timeout: 30_000 }, at)
/** The provider is asked how far the check is */
export const refreshSmsTemplate = (templateCode: string, at: At) =>
  apiPost('/sms/sms/template/refresh', { templateCode }, undefined, { timeout: 25_000 }, at)
export const assistSmsTemplate = (data: Params, at: At) =>
  apiPost<{ data?: Row }>('/ai/admin/sms/template/assist', data, undefined, studies, at)
