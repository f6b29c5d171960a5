/*
 * Manages who may book: the whitelist's mode and match rule, its entries, and import and export.
 * Lookups go through `read`, and changes post their data. The import lets the user choose a sheet
 * and uploads it with the hotel activity's id, always declaring a header row.
 */
import { chooseAndUpload } from '../files.ts'
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, type At, type PageResult, type Params } from '../request.ts'
import { read } from './options.ts'

// Who may book a hotel

export const getHotelWhitelistModeInfo = (hotelActivityId: string, at: At) =>
  read<{ info?: Row; result?: Row; data?: Row } & Row>(
    '/hotel/hotelactivitywhitelist/modeInfo',
    { hotelActivityId },
    at,
  )
/**
 * `affectedRooms` is optional, so a missing number means that the count is unknown, not zero.
 */
export const applyHotelWhitelistMode = (data: Params, at: At) =>
  apiPost<{ affectedRooms?: number }>('/hotel/hotelactivitywhitelist/applyMode', data, undefined, at)
export const updateHotelWhitelistMatchRule = (data: Params, at: At) =>
  apiPost('/hotel/hotelactivitywhitelist/updateMatchRule', data, undefined, at)

export const listHotelWhitelist = (query: Params, at: At) =>
  read<{ page?: PageResult<Row> }>('/hotel/hotelactivitywhitelist/list', { page: 1, limit: 30, ...query }, at)
export const findHotelWhitelistByHotelActivity = (hotelActivityId: string, at: At) =>
  read<{ result?: Row[]; list?: Row[] }>(
    '/hotel/hotelactivitywhitelist/findByHotelActivityId',
    { hotelActivityId },
    at,
  )
/**
 * Defaults come before the spread: a query with page 2 asks for page 2 with 30 rows.
 */
export const listHotelWhitelistCandidates = (query: Params, at: At) =>
  read<{ page?: PageResult<Row>; list?: Row[]; result?: Row[] }>(
    '/hotel/hotelactivitywhitelist/candidates',
    { page: 1, limit: 30, ...query },
    at,
  )
/**
 * The array of people is the whole body, so each entry has to carry what the server needs to place
 * it.
 */
export const batchSaveHotelWhitelist = (people: Params[], at: At) =>
  apiPost('/hotel/hotelactivitywhitelist/batchSave', people, undefined, at)
export const batchTextSaveHotelWhitelist = (data: Params, at: At) =>
  apiPost<{ result?: Row }>('/hotel/hotelactivitywhitelist/batchTextSave', data, undefined, at)
/**
 * A POST that is marked with `reads: true`, since it looks for matches and changes go elsewhere.
 * Removing entries takes a separate call to `deleteHotelWhitelist` with their ids.
 */
export const matchHotelWhitelistForDelete = (data: Params, at: At) =>
  apiPost<{ data?: Row; result?: Row }>(
    '/hotel/hotelactivitywhitelist/matchForDelete',
    data,
    undefined,
    { reads: true },
    at,
  )
export const deleteHotelWhitelist = (ids: string[], at: At) =>
  apiPost('/hotel/hotelactivitywhitelist/delete', ids, undefined, at)

/** The server reads the chosen sheet. Answers undefined when none was chosen. */
export const importHotelWhitelist = (hotelActivityId: string, at: string) =>
  chooseAndUpload({
    url: '/hotel/hotelactivitywhitelist/import',
    extensions: ['xlsx', 'xls', 'csv'],
    formData: { hotelActivityId, hasHeader: 'true' },
    allowNoUrl: true,
    appidOverride: at || undefined,
  })
/**
 * Takes no filters: the hotel activity's id is the only parameter.
 */
export const hotelWhitelistExportUrl = (hotelActivityId: string) =>
  buildApiUrl('/hotel/hotelactivitywhitelist/export', { hotelActivityId })
