import type { Tone } from '@/components/kit/tone.ts'
import { addressOf, parseAddress } from '@/platform/routes.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'

export interface AlertItem {
  id: string
  activityId?: string
  activityName?: string
  /** "HIGH" is urgent */
  severity?: string
  /** "EXCEPTION": a work order; "STAGE": the playback console; any other: the AI's reminder */
  source?: string
  time?: string
  title?: string
  summary?: string
  /** Where it is dealt with */
  targetPage?: string
  /** Only what has one can be marked as handled or put off */
  fingerprint?: string
}

/** As the backend answers. */
export interface AlertListData {
  appid?: string
  items?: AlertItem[]
  highCount?: number | string
}

const isUrgent = ({ severity }: AlertItem) => severity === 'HIGH'
const isException = ({ source }: AlertItem) => source === 'EXCEPTION'

export const countUrgent = (items: AlertItem[]) => items.filter(isUrgent).length

export function toAlerts({ appid, items, highCount }: AlertListData) {
  const list = (Array.isArray(items) ? items : []).map((item) => ({
    ...item,
    activityId: normalizeId(item.activityId) || undefined,
  }))
  return { appid, items: list, highCount: toNumberOr(highCount, countUrgent(list)) }
}

export const alertKinds = {
  ALL: () => true,
  HIGH: isUrgent,
  EXCEPTION: isException,
  STAGE: ({ source }: AlertItem) => source === 'STAGE' || source === 'AI_BRIEFING',
}
export type AlertKind = keyof typeof alertKinds

const sources: Record<string, string> = { EXCEPTION: '现场异常', STAGE: '播控告警' }

export const looksOf = (alert: AlertItem): { tone: Tone; urgency: string; source: string } => ({
  ...(isUrgent(alert) ? { tone: 'danger', urgency: '紧急' } : { tone: 'warn', urgency: '提醒' }),
  source: sources[alert.source ?? ''] ?? '智能提醒',
})

/** A work order without a page still says why it can't be opened. */
export const canOpen = (alert: AlertItem) =>
  isException(alert) || parseAddress(alert.targetPage ?? '').route !== undefined

/** Work orders have a page of their own, whatever the alert names. */
export const addressOfAlert = (alert: AlertItem, activityId?: string) =>
  isException(alert) && activityId
    ? addressOf('pkg-onsite/exception-event/index', { activityId })
    : (alert.targetPage ?? '')
