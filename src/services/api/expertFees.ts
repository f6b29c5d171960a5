import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { silent, slow } from './options.ts'

export const guestServiceFeeSummary = (activityId: string, at?: At) =>
  apiGet('/activity/activityguest/serviceFeeSummary', { activityId }, silent, at)
export const guestUpdatePayStatus = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/updatePayStatus', data, undefined, at)
export const guestBatchSpecialMark = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/batchSpecialMark', data, undefined, at)
export const guestBatchFillFromArchive = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/batchFillFromArchive', data, undefined, slow, at)
export const guestAdminFillSign = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/adminFillSign', data, undefined, at)

export const guestVenueFeeRulesGet = (activityId: string, at?: At) =>
  apiGet(p`/activity/activityguest/venueFeeRules/${activityId}`, undefined, at)
export const guestVenueFeeRulesSave = (activityId: string, rules: Params, at?: At) =>
  apiPost(p`/activity/activityguest/venueFeeRules/${activityId}`, rules, undefined, at)
export const guestPreviewServiceFeeRebuild = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/previewServiceFeeRebuild', data, undefined, slow, at)
export const guestApplyServiceFeeRebuild = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/applyServiceFeeRebuild', data, undefined, slow, at)
export const guestBatchSetServiceFee = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/batchSetServiceFee', data, undefined, slow, at)
export const guestUpdateServiceFeeVerifyMode = (activityId: string, verifyMode: string, at?: At) =>
  apiPost('/activity/activityguest/updateServiceFeeVerifyMode', {}, { activityId, verifyMode }, at)
export const guestRecognizeServiceFeeInvoice = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/recognizeServiceFeeInvoice', data, undefined, slow, at)
