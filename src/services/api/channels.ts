import type { Row } from '../format/record.ts'
import { apiGet, apiPost, p, type At, type Params } from '../request.ts'
import { read, slow, writes } from './options.ts'

// Setting up registration channels, and registering people on their behalf

export const getChannelConfig = (id: string, at: At) =>
  read<{ applyActivityChannelConfig?: Row; data?: Row }>(
    p`/apply/applyactivitychannelconfig/info/${id}`,
    undefined,
    at,
  )
/** The server gives a new channel its registration form. */
export const saveChannelConfig = (data: Params, at: At) =>
  apiPost<{ id?: unknown }>('/apply/applyactivitychannelconfig/save', data, undefined, at)
/** Changes only the fields sent. */
export const updateChannelConfig = (data: Params, at: At) =>
  apiPost('/apply/applyactivitychannelconfig/update', data, undefined, at)
export const deleteChannelConfigs = (ids: string[], at: At) =>
  apiPost('/apply/applyactivitychannelconfig/delete', ids, undefined, at)
/** With form and rules; the copy is hidden. */
export const copyChannelConfig = (id: string, at: At) =>
  apiGet('/apply/applyactivitychannelconfig/copy', { id }, writes, at)
/** Counts anew who is registered in each channel. */
export const reconcileChannelNumbers = (activityId: string, at: At) =>
  apiPost<{ calibratedCount?: number }>(
    p`/apply/applyactivitychannelconfig/reconcileNumbers/${activityId}`,
    {},
    undefined,
    at,
  )

/** What a channel's registration form asks for */
export const getApplyConfigByChannel = (channelId: string, at: At) =>
  read<{ result?: Row[]; data?: Row[] }>(
    p`/apply/applyactivityconfig/findByChannelId/${channelId}`,
    undefined,
    at,
  )
export const createApplyOrderAdmin = (data: Params, at: At) =>
  apiPost<Row>('/activity/activityuserapplyorder/createOrderAdmin', data, undefined, at)
/** A whole team: an attendee and an order for each of `userList` */
export const createBatchApplyOrderAdmin = (data: Params, at: At) =>
  apiPost<Row>('/activity/activityuserapplyorder/createBatchOrderAdmin', data, undefined, slow, at)
