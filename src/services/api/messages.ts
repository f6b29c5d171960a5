import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { normalizeAppid } from '../session.ts'
import { exactTenant, writes, silent, tenantOf } from './options.ts'

// Notices, text messages and WeChat messages

export const readAllNotifies = (activityId: string, at?: At) =>
  apiGet('/activity/activitynotify/readAll', { activityId }, writes, at)

const isAccount = (text: string) => /^wx/i.test(text)

/** The balance of an account, or of the account behind a conference. */
export function getSmsBalance(account: string, at?: At) {
  const appid = normalizeAppid(account)
  return isAccount(appid)
    ? apiGet(p`/manage/wxAccount/smsBalance/${appid}`, undefined, silent, appid, at)
    : apiGet('/web/sms/balance', { activityId: account }, silent, at)
}
export const listSmsSigns = (at?: At) => apiGet('/sms/sms/sign/list', { appid: tenantOf(at) }, silent, at)

/** A text that isn't an account's appid counts as none. */
export function listSmsTemplates(filter: string | { appid?: string; syncPending?: boolean } = {}, at?: At) {
  const { appid, ...rest } = typeof filter === 'string' ? { appid: filter } : filter
  const tenant = normalizeAppid(appid)
  const known = typeof filter !== 'string' || isAccount(tenant) ? tenant : ''
  return apiGet('/sms/sms/template/list', { ...rest, appid: known }, silent, known, at)
}
export const manualSendSms = (data: Params, at?: At) =>
  apiPost('/sms/sms/manualSend', data, undefined, normalizeAppid(data.appid), at)

/** These lists want the tenant as a value too. */
function listOfTenant(path: string, query: Params = {}, at?: At) {
  const appid = tenantOf(at) || normalizeAppid(query.appid)
  return apiGet(path, { ...query, appid }, silent, appid, at)
}
export const listSmsMessages = (query?: Params, at?: At) => listOfTenant('/sms/sms/list', query, at)
export const listSmsSendTasks = (query?: Params, at?: At) => listOfTenant('/sms/sms/sendTask/list', query, at)
export const retrySmsSendTask = (data: Params, at?: At) =>
  apiPost('/sms/sms/sendTask/retry', data, undefined, exactTenant(at))
export const listSmsUpstreamReplies = (query?: Params, at?: At) => listOfTenant('/sms/sms/up/list', query, at)
export const listTemplateMsgLogs = (query?: Params, at?: At) =>
  listOfTenant('/manage/templateMsgLog/list', query, at)
