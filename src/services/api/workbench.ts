import type { Row } from '../format/record.ts'
import { apiPost, type At, type Params } from '../request.ts'
import { read } from './options.ts'

/** What home, the hub, the alerts and the universal scan ask for: each in one call. */
export const getHomeSummary = <T>(query: Params, at?: At) =>
  read<{ data?: T }>('/mobile/admin/bff/homeSummary', query, at)
export const getActivityHub = <T>(activityId: string, at?: At) =>
  read<{ data?: T }>('/mobile/admin/bff/activityHub', { activityId }, at)
export const getGuestDossier = (activityId: string, guestId: string, at: At) =>
  read<{ data?: Row }>('/mobile/admin/bff/guestDossier', { activityId, guestId }, at)
export const getAttendeeDossier = (
  activityId: string,
  orderId: string,
  orderSn: string | undefined,
  at: At,
) => read<{ data?: Row }>('/mobile/admin/bff/attendeeDossier', { activityId, orderId, orderSn }, at)
export const dispatchScan = <T>(scanCode: string, activityId = '', at?: At) =>
  apiPost<{ data?: T }>('/mobile/admin/bff/scanDispatch', { scanCode, activityId }, undefined, at)
/** `appid` narrows the list; it isn't the call's tenant. */
export const listAlerts = <T>(activityId?: string, appid?: string, at?: At) =>
  read<{ data?: T }>('/mobile/admin/bff/alerts', { activityId, appid }, at)
