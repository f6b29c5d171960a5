import type { Row } from '../format/record.ts'
import { apiGet, apiPost, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, inLine, read, writes } from './options.ts'

/** Check-in at the door: figures, scans, check-ins by hand, the ledger and the geofence. */
export interface SignStatsQuery extends Params {
  activityId: string
  placeId?: string
  startTime?: string
  endTime?: string
}

/** Figures stand beside `code`. */
export const getSignStats = (query: SignStatsQuery, at: At) =>
  read<Row>('/activity/activityusersign/signStats', query, at)

export interface ScanSignInput {
  activityId: string
  scanCode: string
  /** 1 in, 2 out */
  type: number
  placeId?: string
  /** Checks in again, or in spite of a refusal */
  force: boolean
}

export interface ScannedUser {
  id?: string | number
  activityUserId?: string | number
  contact?: string
  username?: string
  unit?: string
  mobile?: string
  signNo?: string
  seatLabel?: string
  remarks?: string
  applyChannelName?: string
  applyActivityChannelConfigName?: string
  applyOrderId?: string | number
  orderId?: string | number
  orderSn?: string
}

export interface ScanSignResult {
  /** There was a check-in of this type already; no new one was made */
  alreadySigned?: boolean
  user?: ScannedUser
}

/** A code that was scanned; sent twice it does no harm. */
export const scanSign = (data: ScanSignInput, at: At) =>
  apiPost<ScanSignResult>('/activity/activityusersign/scanSign', data, undefined, inLine, at)

/** Checks a known person in or out. */
export const signActivityUser = (query: Params, at: At) =>
  apiGet('/activity/activityusersign/sign', query, writes, at)
export const cancelActivityUserSign = (data: Params, at: At) =>
  apiPost('/activity/activityusersign/cancelSign', data, undefined, inLine, at)
export const deleteActivityUserSign = (ids: string[], at: At) =>
  apiPost('/activity/activityusersign/delete', ids, undefined, at)

export const listActivityUserSigns = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityusersign/list', query, at)
export const searchSignAttendees = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/activity/activityusersign/searchAttendee', query, at)

/** One venue's own centre and radius, in place of the conference's. */
export interface SignPlaceFenceConfig {
  placeId: string
  placeName?: string
  /** 1: the venue has its own */
  overrideEnabled?: number
  longitude?: string
  latitude?: string
  address?: string
  radius?: number
}

export interface SignLocationConfig {
  activityId?: string
  /** 1: guests who check themselves in must be within the radius */
  signLocationEnabled?: number
  /** GCJ-02 */
  signLongitude?: string
  signLatitude?: string
  signAddress?: string
  /** Metres */
  signRadius?: number
  signPlaceConfigs?: SignPlaceFenceConfig[]
}

export interface SignLocationReply extends SignLocationConfig {
  activityLocation?: { longitude?: string; latitude?: string; address?: string }
  places?: { id: string | number; name?: string }[]
}

export const getSignLocationConfig = (activityId: string, at: At) =>
  read<SignLocationReply>('/activity/activityusersign/locationConfig', { activityId }, exactTenant(at))
export const saveSignLocationConfig = (data: SignLocationConfig, at: At) =>
  apiPost('/activity/activityusersign/saveLocationConfig', data, undefined, at)
