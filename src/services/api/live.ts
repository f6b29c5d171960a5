import { apiGet, apiPost, type At, type Params } from '../request.ts'
import { writes, silent } from './options.ts'

// Live rooms: chat and recordings

export const pullPlaceVideo = (pushKey?: string, at?: At) =>
  apiGet('/place/placeactivityvideo/pullVideo', { pushKey }, writes, at)

export const listChatMessages = (query: Params, at?: At) => apiGet('/chat/list', query, silent, at)
export const sendChatMessage = (query: Params, at?: At) => apiGet('/chat/send', query, writes, at)
export const withdrawChatMessage = (query: Params, at?: At) => apiGet('/chat/back', query, writes, at)
export const changeChatTaboo = (data: Params, at?: At) => apiPost('/chat/changeIsTaboo', data, undefined, at)
