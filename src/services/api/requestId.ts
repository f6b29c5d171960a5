import type { Params } from '../request.ts'

/** Marks a write, so that the server drops a repeat. */
export const makeRequestId = (prefix: string) =>
  `${prefix}_${Date.now()}_${Math.random().toString(36).slice(2, 7)}`

export const withRequestId = (prefix: string, data: Params) => ({
  ...data,
  requestId: data.requestId || makeRequestId(prefix),
})
