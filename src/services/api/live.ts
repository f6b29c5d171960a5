/*
 * Runs a live room's chat, opens push addresses and keeps the tabs of a place. Several chat
 * actions change data through GET, so they carry the `writes` option to tell them from lookups.
 */
import { apiUpload } from '../files.ts'
import type { Row } from '../format/record.ts'
import { apiGet, apiPost, type At, type PageResult, type Params } from '../request.ts'
import { once, read, writes } from './options.ts'

// Live rooms: their chat, their tabs, and the addresses that they are fed by

/** The newest first */
export const listChatMessages = (query: Params, at: At) =>
  read<{ list?: Row[]; totalCount?: number }>('/chat/list', query, at)
/**
 * Asks for the first 200 users and has no way to ask for more.
 */
export const listChatUsers = (activityId: string, at: At) =>
  read<{ page?: PageResult<Row> }>('/chat/userList', { activityId, page: 1, limit: 200 }, at)
export const sendChatMessage = (query: Params, at: At) => apiGet('/chat/send', query, writes, at)
/**
 * The image and its fields go in one upload; all three fields are required.
 */
export const sendChatImage = (
  file: File,
  fields: { activityId: string; pushKey: string; senderName: string },
  at: At,
) => apiUpload('/chat/sendImage', file, undefined, fields, at)
export const withdrawChatMessage = (query: Params, at: At) => apiGet('/chat/back', query, writes, at)
export const changeChatTaboo = (data: Params, at: At) => apiPost('/chat/changeIsTaboo', data, undefined, at)
/**
 * Merges two option sets into one argument. Where both define a key, `once` wins, as it is spread
 * last.
 */
export const cleanChatRoom = (pushKey: string, at: At) =>
  apiGet('/chat/clean', { pushKey }, { ...writes, ...once }, at)

/** New addresses; those before them end at once. */
export const openPlacePush = (request: Params, at: At) =>
  apiPost<{ result?: Row; data?: Row }>('/place/placeactivity/openPush', request, undefined, at)

/**
 * Tabs come in two arrays, either of which may be missing.
 */
export const listPlaceLiveTabs = (activityId: string, placeId: string, at: At) =>
  read<{ placeTabs?: Row[]; globalTabs?: Row[] }>(
    '/place/placelivetabconfig/listByPlace',
    { activityId, placeId },
    at,
  )
/** Replaces all tabs of its scope. */
export const batchSavePlaceLiveTabs = (payload: Params, at: At) =>
  apiPost('/place/placelivetabconfig/batchSaveForPlace', payload, undefined, at)
