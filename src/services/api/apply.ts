/*
 * Sends the requests for registration orders and their refunds, payments and sign numbers, and for
 * channels, invite codes and team members. Reads go through `read` and writes through `apiPost`,
 * save for one file upload, with `at` choosing the tenant as the last argument. Two functions send
 * nothing and return an address to open, so they take no `at`. Replies are passed on as the server
 * gives them, except for the channel list, which is brought into one shape. No state is kept
 * between calls.
 */
import { apiUpload } from '../files.ts'
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { asksChannel, exactTenant, read, slow } from './options.ts'

// Registrations, their channels, invite codes and teams

export const listApplyOrders = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityuserapplyorder/list', query, at)
/** `orderId` "0" asks by the order's number alone. */
export const getApplyUserInfoAdmin = (orderId: string, orderSn: string | undefined, at: At) =>
  read<{ activityUserEntity?: Row; applyActivityConfigEntities?: Row[]; extraConfig?: Row[] }>(
    p`/activity/activityuserapplyorder/applyUserInfoAdmin/${orderId}`,
    { orderSn },
    at,
  )
/**
 * The figures may stand under `analysis` or `data`, and both are optional, so a caller has to look
 * in both and cope with neither.
 */
export const getApplyOrderAnalysis = (activityId: string, at: At) =>
  read<{ analysis?: Row; data?: Row }>(
    p`/activity/activityuserapplyorder/analysis/${activityId}`,
    undefined,
    at,
  )
/** The address of a spreadsheet; the backend gives a page at a time, so one that holds them all. */
export const exportApplyOrders = ({ activityId, ...filter }: Params) =>
  buildApiUrl('/activity/activityuserapplyorder/export', { activityId, page: 1, limit: 65_535, ...filter })

export const updateActivityUser = (data: Params, at: At) =>
  apiPost('/activity/activityuser/update', data, undefined, at)
export const uploadActivityUserInvoice = (data: Params, at: At) =>
  apiPost('/activity/activityuser/uploadInvoice', data, undefined, at)

/**
 * `data` is loosely typed here and in the refund calls below, so the compiler won't catch a
 * misspelt field.
 */
export const updateApplyOrderVerifyStatus = (data: Params, at: At) =>
  apiPost('/activity/activityuserapplyorder/updateVerifyStatus', data, undefined, at)
export const confirmApplyOrderRefund = (data: Params, at: At) =>
  apiPost('/activity/activityuserapplyorder/confirmRefund', data, undefined, at)
export const rejectApplyOrderRefund = (data: Params, at: At) =>
  apiPost('/activity/activityuserapplyorder/rejectRefund', data, undefined, at)
/**
 * Has the `slow` option, which the refund calls for a single order do without.
 */
export const confirmApplyOrderBatchRefund = (data: Params, at: At) =>
  apiPost('/activity/activityuserapplyorder/confirmBatchRefund', data, undefined, slow, at)
export const updateApplyOrderRemarks = (data: Params, at: At) =>
  apiPost('/activity/activityuserapplyorder/updateRemarks', data, undefined, at)
export const updateApplyOrderSignNo = (data: Params, at: At) =>
  apiPost('/activity/activityuserapplyorder/updateSignNo', data, undefined, at)
/**
 * The id travels as a form field next to the file, as in `id=7&file=a.png`. With `exactTenant`,
 * "ALL" sends no tenant header, where a plain `at` of "ALL" falls back to the chosen tenant.
 */
export const uploadApplyOrderCredit = (id: string, file: File, at: At) =>
  apiUpload('/activity/activityuserapplyorder/uploadCredit', file, undefined, { id }, exactTenant(at))
/**
 * The order goes into the query and the body stays empty: `{ orderSn: 'N7' }` becomes
 * `?orderSn=N7`, and an `id` left undefined doesn't appear. The batch call below sends its
 * activity in the body instead.
 */
export const syncApplyOrderWechatPay = (order: { id?: string; orderSn?: string }, at: At) =>
  apiPost('/activity/activityuserapplyorder/syncWechatPay', {}, order, asksChannel, at)
export const batchSyncApplyOrderWechatPay = (data: { activityId: string }, at: At) =>
  apiPost<{ totalCount?: number; successCount?: number }>(
    '/activity/activityuserapplyorder/batchSyncWechatPay',
    data,
    undefined,
    slow,
    at,
  )

/** `preview` only answers what would be written. */
export const batchGenerateSignNo = (data: Params, at: At) =>
  apiPost<{ totalMatched?: number; updatedCount?: number; skippedCount?: number; previewList?: Row[] }>(
    '/activity/activityuserapplyorder/batchGenerateSignNo',
    data,
    undefined,
    slow,
    at,
  )
/**
 * Answers with a count of its own, `clearedCount`, not the matched, updated and skipped counts
 * that generating gives.
 */
export const clearSignNo = (data: Params, at: At) =>
  apiPost<{ clearedCount?: number }>(
    '/activity/activityuserapplyorder/clearSignNo',
    data,
    undefined,
    slow,
    at,
  )

/** Servers differ in what they call the list. */
export async function findApplyChannelConfigByActivity(activityId: string, at: At) {
  // `p` encodes the id, so a slash in it can't add a path segment: "a/b" becomes "a%2Fb".
  const path = p`/apply/applyactivitychannelconfig/findByActivityId/${activityId}`
  const { result, list, data, applyActivityChannelConfigList } = await read<Row>(path, undefined, at)
  // The first array wins, in this order; null and plain objects are passed over. So `{ result:
  // null, list: [{ id: 1 }] }` gives the one row of `list`. An empty array counts as found:
  // `result: []` hides a filled `list`.
  const found = [result, list, data, applyActivityChannelConfigList].find(Array.isArray)
  // `result` is undefined if none of the four is an array, which callers can tell from an empty
  // list. The cast doesn't check the rows.
  return { result: found as Params[] | undefined }
}
export const listApplyInviteCodes = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; stats?: Row }>('/apply/applyinvitecode/list', query, at)
export const batchGenerateApplyInviteCodes = (data: { channelId: string; count: number }, at: At) =>
  apiPost<{ generatedCount?: number }>('/apply/applyinvitecode/batchGenerate', data, undefined, at)
/**
 * The body is the bare array, such as `["7","8"]`, not an object with an `ids` field. Deleting
 * team members works the same way.
 */
export const deleteApplyInviteCodes = (ids: string[], at: At) =>
  apiPost('/apply/applyinvitecode/delete', ids, undefined, at)

export const listTeamMembers = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; stats?: Row }>('/activity/activityteammember/list', query, at)
/** The address of a spreadsheet */
export const teamMemberExportUrl = (query: Params) =>
  buildApiUrl('/activity/activityteammember/export', query)
/**
 * One endpoint both adds and changes, and no flag tells the two apart, so that has to follow from
 * `data`.
 */
export const saveOrUpdateTeamMember = (data: Params, at: At) =>
  apiPost('/activity/activityteammember/saveOrUpdate', data, undefined, at)
/** Somebody who wasn't on the list, and came. */
export const checkinTeamMember = (data: Params, at: At) =>
  apiPost('/activity/activityteammember/checkin', data, undefined, at)
export const deleteTeamMember = (ids: string[], at: At) =>
  apiPost('/activity/activityteammember/delete', ids, undefined, at)
