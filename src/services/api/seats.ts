import { normalizeId } from '../format/id.ts'
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type Params } from '../request.ts'
import { read, slow } from './options.ts'

// Seating halls, and who sits where

/** A seating hall, as the server sends it. Its theme and layout are read with the functions of `tables/seats.ts`. */
export interface SeatVenue {
  id?: unknown
  name?: string
  /** The conference venue or live room that it belongs to; 0 for none */
  placeId?: unknown
  /** 1: published, anything else: a draft */
  status?: unknown
  layoutType?: string
  layoutConfig?: unknown
  layoutConfigJson?: unknown
  theme3d?: unknown
  theme3dJson?: unknown
  assignmentMode?: unknown
  neighborViewMode?: string
  neighborRadiusRow?: unknown
  neighborRadiusCol?: unknown
  neighborNameMask?: string
  neighborFields?: unknown
  allowAttendeeHide?: boolean
  /** In the list of halls only */
  assignedSeatCount?: number
  totalSeatCount?: number
}

export interface SeatZone {
  id?: unknown
  name?: string
  code?: string
  color?: string
  neighborVisibilityOverride?: string
  bindChannelIds?: unknown
}

export const listSeatVenues = (activityId: string, at: At) =>
  read<{ list?: SeatVenue[] }>('/seat/manage/venues', { activityId }, at)
export const getSeatVenueDetail = (venueId: string, at: At) =>
  read<{ data?: Row }>(p`/seat/manage/venue/${venueId}/detail`, undefined, at)
export interface MadeSeatVenue {
  id?: unknown
  venue?: SeatVenue
}
export const createSeatVenueFromTemplate = (data: Params, at: At) =>
  apiPost<{ data?: MadeSeatVenue }>('/seat/manage/venue/createFromTemplate', data, undefined, at)
export const updateSeatVenueConfig = (data: Params, at: At) =>
  apiPost('/seat/manage/venue/updateConfig', data, undefined, at)
export const updateSeatVenueStatus = (venueId: string, status = 1, at: At) =>
  updateSeatVenueConfig({ venueId, status }, at)
export const deleteSeatVenue = (venueId: string, at: At) =>
  apiPost(p`/seat/manage/venue/delete/${venueId}`, {}, undefined, at)
export const saveSeatZone = (data: Params, at: At) => apiPost('/seat/manage/zone/save', data, undefined, at)

export const assignSeat = (data: Params, at: At) => apiPost('/seat/manage/assign', data, undefined, at)
export const unassignSeats = (data: Params, at: At) =>
  apiPost<{ removedCount?: number }>('/seat/manage/unassign', data, undefined, at)
export const swapSeats = (data: Params, at: At) => apiPost('/seat/manage/swap', data, undefined, at)
export const batchLockSeats = (data: Params, at: At) =>
  apiPost<{ affectedCount?: number }>('/seat/manage/batchLock', data, undefined, at)
export const batchHideSeats = (data: Params, at: At) =>
  apiPost<{ affectedCount?: number }>('/seat/manage/batchHide', data, undefined, at)
/** Moves seats to another zone, or makes pillars or seats of them. */
export const batchUpdateSeatSlots = (data: Params, at: At) =>
  apiPost('/seat/manage/slot/batchUpdate', data, undefined, at)

/** To a table or a zone: the server chooses the seats, and may have fewer than people. */
export const assignSeatGroup = (data: Params, at: At) =>
  apiPost<{ result?: { targetLabel?: string; remainingCapacity?: number } }>(
    '/seat/manage/assignGroup',
    data,
    undefined,
    at,
  )
/** `dryRun` only asks what would happen. */
export const autoAssignSeats = (data: Params & { dryRun: boolean }, at: At) =>
  apiPost<{ result?: Row; data?: Row }>(
    '/seat/manage/autoAssign',
    data,
    undefined,
    slow,
    { reads: data.dryRun },
    at,
  )

// ---------- A customer's list of people, with their seats ----------

/** What the server reads in a text; nothing is kept of it. */
export const previewSeatRoster = (data: Params, at: At) =>
  apiPost<{ data?: Row }>('/seat/manage/roster/preview', data, undefined, slow, { reads: true }, at)
/** Takes an upload, and answers as the preview does. */
export const seatRosterExcelUrl = '/seat/manage/roster/parseExcel'
export const seatRosterTemplateUrl = () => buildApiUrl('/seat/manage/roster/template')
export const commitSeatRoster = (data: Params, at: At) =>
  apiPost<{ result?: Row; data?: Row }>('/seat/manage/roster/commit', data, undefined, slow, at)

const seatExports = {
  excel: '/seat/manage/exportExcel',
  placards: '/seat/manage/exportPlacards',
  unarrivedVip: '/seat/manage/exportUnarrivedVip',
}
export const buildSeatExportUrl = (kind: keyof typeof seatExports, venueId: unknown) =>
  buildApiUrl(seatExports[kind], { venueId: normalizeId(venueId) })
