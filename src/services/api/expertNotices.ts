import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { exactTenant, silent } from './options.ts'

// Links and text messages for experts

export const guestCopyProfileLink = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/copyExpertProfileLink', ids, undefined, exactTenant(at))
export const guestCopyServiceFeeLink = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/copyServicefeeSignLink', ids, undefined, exactTenant(at))
export const guestCopyIndexLink = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/copyIndex', data, undefined, exactTenant(at))
export const guestCopyServiceFeeEntryLink = (activityId: string, at?: At) =>
  apiPost(
    '/activity/activityguest/copyServicefeeSignEntryLink',
    { activityId },
    { activityId },
    exactTenant(at),
  )
export const guestCopyServiceFeeCheckLink = (activityId: string, at?: At) =>
  apiGet('/activity/activityguest/copyServicefeeCheckLink', { activityId }, exactTenant(at))
export const guestCopyRelaySignLink = (activityId: string, at?: At) =>
  apiGet('/activity/activityguest/copyRelaySignLink', { activityId }, exactTenant(at))

export const guestRelayRoster = (activityId: string, at?: At) =>
  apiGet(p`/web/activity/guestRelay/roster/${activityId}`, undefined, silent, at)
export const guestRelayLogAction = (data: Params, at?: At) =>
  apiPost('/web/activity/guestRelay/logAction', data, undefined, silent, at)

export const guestCopyTaskNoticeText = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/copyTaskNoticeText', data, undefined, exactTenant(at))
export const guestSendTaskNoticeSms = (data: Params, at?: At) =>
  apiPost('/activity/activityguest/sendTaskNoticeSms', data, undefined, exactTenant(at))
export const guestSendTaskSms = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/sendTask', ids, undefined, exactTenant(at))
export const guestSendServiceSms = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/sendServiceFeeTask', ids, undefined, exactTenant(at))
export const guestSendServiceInfoSms = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/sendServiceFeeInfoTask', ids, undefined, exactTenant(at))
export const guestSendInfoSms = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/sendInfo', ids, undefined, exactTenant(at))
export const guestSendTripSms = (ids: string[], at?: At) =>
  apiPost('/activity/activityguest/sendTrip', ids, undefined, exactTenant(at))
