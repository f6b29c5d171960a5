import type { Row } from '../format/record.ts'
import { apiPost, p, type At, type Params } from '../request.ts'
import { read, silent } from './options.ts'

// Mails by template, sent by the platform and charged to the tenant's quota

export interface EffectiveMailConfig {
  hasEffectiveConfig?: boolean
  /** Mails that are left */
  balance?: number
  /** Yuan a mail */
  unitPrice?: number | string
  /** The tenant whose channel it is */
  appid?: string
  config?: { replyToEmail?: string } | null
}
interface Found {
  list?: Row[]
  data?: Row[]
}

/** An empty `appid` or `activityId` isn't sent. */
export const getEffectiveMailConfig = (query: { activityId: string; appid: string }, at: At) =>
  read<EffectiveMailConfig>('/mail/config/effective', query, at)
/** The platform's own texts, a scene each */
export const listMailScenes = (at: At) => read<Found>('/mail/template/sceneList', undefined, at)
/** Those that the tenant has saved for a scene */
export const listAvailableMailTemplates = (
  query: { sceneCode: string; activityId: string; appid: string },
  at: At,
) => read<Found>('/mail/template/availableList', query, at)
export const previewMailTemplate = (data: Params, at: At) =>
  apiPost<{ subject?: string; html?: string }>('/mail/template/preview', data, undefined, silent, at)

export const sendManualMail = (data: Params, at: At) =>
  apiPost<{ taskId?: string | number; totalCount?: number; balance?: number | null }>(
    '/mail/task/sendManual',
    data,
    undefined,
    at,
  )
export const getMailTask = (id: string, at: At) =>
  read<{ task?: Row; data?: Row }>(p`/mail/task/info/${id}`, undefined, at)
