import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type Params } from '../request.ts'
import { exactTenant, read, silent } from './options.ts'

// Links and text messages for experts. The links stand in one of several fields: `extractShareLink` finds them

export const guestCopyProfileLink = (ids: string[], at: At) =>
  apiPost<Row>('/activity/activityguest/copyExpertProfileLink', ids, undefined, exactTenant(at))
export const guestCopyServiceFeeLink = (ids: string[], at: At) =>
  apiPost<Row>('/activity/activityguest/copyServicefeeSignLink', ids, undefined, exactTenant(at))
export const guestCopyIndexLink = (ids: string[], at: At) =>
  apiPost<Row>('/activity/activityguest/copyIndex', ids, undefined, exactTenant(at))
export const guestCopyServiceFeeEntryLink = (activityId: string, at: At) =>
  apiPost<Row>(
    '/activity/activityguest/copyServicefeeSignEntryLink',
    { activityId },
    { activityId },
    exactTenant(at),
  )
/** Also says how experts prove who they are, as `serviceFeeVerifyMode` */
export const guestCopyServiceFeeCheckLink = (activityId: string, at: At) =>
  read<Row>('/activity/activityguest/copyServicefeeCheckLink', { activityId }, exactTenant(at))
export const guestCopyRelaySignLink = (activityId: string, at: At) =>
  read<Row>('/activity/activityguest/copyRelaySignLink', { activityId }, exactTenant(at))

/** Who has filled in their data through the relay, and who hasn't */
export const guestRelayRoster = (activityId: string, at: At) =>
  read<{ stats?: Row; roster?: Row[]; activity?: Row }>(
    p`/web/activity/guestRelay/roster/${activityId}`,
    undefined,
    at,
  )
export const guestRelayLogAction = (data: Params, at: At) =>
  apiPost('/web/activity/guestRelay/logAction', data, undefined, silent, at)

interface Guests {
  activityId: string
  guestIds: string[]
}
/** One text for all of them, to be sent by hand */
export const guestCopyTaskNoticeText = (data: Guests, at: At) =>
  apiPost<Partial<Record<'combinedText' | 'text' | 'result', string> & { count: number }>>(
    '/activity/activityguest/copyTaskNoticeText',
    data,
    undefined,
    exactTenant(at),
  )
export const guestSendTaskNoticeSms = (data: Guests, at: At) =>
  apiPost('/activity/activityguest/sendTaskNoticeSms', data, undefined, exactTenant(at))
export const guestSendTaskSms = (ids: string[], at: At) =>
  apiPost('/activity/activityguest/sendTask', ids, undefined, exactTenant(at))
/** To look at the fee and sign for it */
export const guestSendServiceSms = (ids: string[], at: At) =>
  apiPost('/activity/activityguest/sendServiceFeeTask', ids, undefined, exactTenant(at))
/** To enter bank card and identity document */
export const guestSendServiceInfoSms = (ids: string[], at: At) =>
  apiPost('/activity/activityguest/sendServiceFeeInfoTask', ids, undefined, exactTenant(at))
export const guestSendInfoSms = (ids: string[], at: At) =>
  apiPost('/activity/activityguest/sendInfo', ids, undefined, exactTenant(at))
export const guestSendTripSms = (ids: string[], at: At) =>
  apiPost('/activity/activityguest/sendTrip', ids, undefined, exactTenant(at))
