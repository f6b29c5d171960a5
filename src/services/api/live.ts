import { apiGet, apiPost, type At, type Params } from '../request.ts'
import { writes, silent } from './options.ts'

// The chat of live rooms

export const listChatMessages = (query: Params, at?: At) => apiGet('/chat/list', query, silent, at)
export const sendChatMessage = (query: Params, at?: At) => apiGet('/chat/send', query, writes, at)
export const withdrawChatMessage = (query: Params, at?: At) => apiGet('/chat/back', query, writes, at)
export const changeChatTaboo = (data: Params, at?: At) => apiPost('/chat/changeIsTaboo', data, undefined, at)
