import { apiGet, apiPost, type At, type Params } from '../request.ts'
import { once, silent } from './options.ts'

// Live rooms: chat and recordings

export const pullPlaceVideo = (pushKey?: string, at?: At) =>
  apiGet('/place/placeactivityvideo/pullVideo', { pushKey }, once, at)

export const listChatMessages = (query: Params, at?: At) => apiGet('/chat/list', query, silent, at)
export const sendChatMessage = (query: Params, at?: At) => apiGet('/chat/send', query, once, at)
export const withdrawChatMessage = (query: Params, at?: At) => apiGet('/chat/back', query, once, at)
export const changeChatTaboo = (data: Params, at?: At) => apiPost('/chat/changeIsTaboo', data, undefined, at)
