import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// What experts are paid. The server computes taxes, and leaves alone who is paid or has waived the fee

export const guestServiceFeeSummary = (activityId: string, at: At) =>
  read<{ summary?: Row; data?: Row }>('/activity/activityguest/serviceFeeSummary', { activityId }, at)

interface PayStatusChange {
  ids: string[]
  /** 1 paid, 2 failed, 3 waived */
  payStatus: number
  payRemark?: string
}
export const guestUpdatePayStatus = (data: PayStatusChange, at: At) =>
  apiPost('/activity/activityguest/updatePayStatus', data, undefined, at)
export const guestBatchPay = guestUpdatePayStatus
export const guestBatchSpecialMark = (data: { ids: string[]; specialMark: string }, at: At) =>
  apiPost('/activity/activityguest/batchSpecialMark', data, undefined, at)

/** Fills in what is missing of payee data; without `ids`, everybody's. */
export const guestBatchFillFromArchive = (data: { activityId: string; ids?: string[] }, at: At) =>
  apiPost<Row>('/activity/activityguest/batchFillFromArchive', data, undefined, slow, at)
/** Staff enter the payee data, and the fee counts as signed for. */
export const guestAdminFillSign = (data: Params, at: At) =>
  apiPost('/activity/activityguest/adminFillSign', data, undefined, at)

interface FeeChange {
  activityId: string
  guestIds: string[]
  serviceFee: number
  mode: 'overwrite' | 'add'
  /** Whose fee changes has to sign again */
  resetSignedWhenFeeChanged: boolean
  remark?: string
}
type UpdateCounts = { updatedCount?: number; skippedCount?: number }
export const guestBatchSetServiceFee = (data: FeeChange, at: At) =>
  apiPost<{ result?: UpdateCounts } & UpdateCounts>(
    '/activity/activityguest/batchSetServiceFee',
    data,
    undefined,
    slow,
    at,
  )

/** `places` are the halls that may have rules of their own. */
export const guestVenueFeeRulesGet = (activityId: string, at: At) =>
  read<{ defaultRules?: Row; venueFeeRules?: Record<string, Row>; places?: Row[] }>(
    p`/activity/activityguest/venueFeeRules/${activityId}`,
    undefined,
    at,
  )
export const guestVenueFeeRulesSave = (activityId: string, rules: Params, at: At) =>
  apiPost(p`/activity/activityguest/venueFeeRules/${activityId}`, rules, undefined, at)
/** What would change; nothing does. */
export const guestPreviewServiceFeeRebuild = (data: Params, at: At) =>
  apiPost<{ summary?: Row; items?: Row[] }>(
    '/activity/activityguest/previewServiceFeeRebuild',
    data,
    undefined,
    slow,
    at,
  )
/** Saves the rules, too. */
export const guestApplyServiceFeeRebuild = (data: Params, at: At) =>
  apiPost<{ updatedCount?: number }>(
    '/activity/activityguest/applyServiceFeeRebuild',
    data,
    undefined,
    slow,
    at,
  )

/** How experts prove at the common entry who they are */
export type ServiceFeeVerifyMode = 'name' | 'mobile' | 'name_mobile'
export const guestUpdateServiceFeeVerifyMode = (
  activityId: string,
  verifyMode: ServiceFeeVerifyMode,
  at: At,
) => apiPost('/activity/activityguest/updateServiceFeeVerifyMode', {}, { activityId, verifyMode }, at)

interface FeeInvoice {
  fileUrl: string
  activityGuestId: string
  activityId: string
}
/** Reads an invoice, checks it against the conference's title, and keeps it with the expert. */
export const guestRecognizeServiceFeeInvoice = (data: FeeInvoice, at: At) =>
  apiPost<{ result?: Row }>('/activity/activityguest/recognizeServiceFeeInvoice', data, undefined, slow, at)
