import type { ScanSignResult } from '@/services/api/checkin.ts'
import { clamp } from '@/services/format/number.ts'
import { isOne } from '@/services/format/record.ts'
import type { Params } from '@/services/request.ts'
import { CHECK_IN, CHECK_OUT, signStatusLabel, signStatusTone } from '@/services/tables/signs.ts'
import type { OfflineCheckinRecord } from '@/stores/offlineCheckin.ts'
import type { DeskResult } from '../desk/result.ts'
import { toScannedGuest, type SignAttendee, type SignChannelBreakdownEntry } from './signRecords.ts'

/** 1 in, 2 out */
export type SignType = 1 | 2

export interface SignPlaceOption {
  /** "": the view over all venues */
  id: string
  name: string
}

/** What holds for a code from the moment it is taken in. */
export interface Scan {
  code: string
  type: SignType
  place: SignPlaceOption
  force?: boolean
}

/** A result, and what can be done with it. */
export interface SignResultCard extends DeskResult {
  /** 强制 and 撤销 work where and how this was done, whatever is chosen now */
  scan: Scan
  /** Whom the backend named */
  guest?: SignAttendee
}

export const guestName = (contact: string) => contact || '参会人'

export function attendeeState({ signed, signOut }: SignAttendee) {
  const signType = signOut ? CHECK_OUT : Number(signed)
  return { label: signStatusLabel(signType), tone: signStatusTone(signType) }
}

// ---------- The card ----------

const factsOf = ({ seatLabel, signNo, channelName }: SignAttendee) =>
  [seatLabel && `座位：${seatLabel}`, signNo && `序号 #${signNo}`, channelName].filter(Boolean)

const aboutGuest = (guest: SignAttendee) => ({
  unit: guest.unit,
  facts: factsOf(guest),
  mobile: guest.mobile,
  note: guest.remarks && `备注提醒：${guest.remarks}`,
})

function outcomeOf({ type, force }: Scan, alreadySigned: boolean) {
  if (alreadySigned) return { kind: 'repeated', title: '重复扫码（此前已签到）' } as const
  const kind = type === CHECK_OUT ? 'left' : 'passed'
  if (force) return { kind, title: '已强制再次签到' } as const
  return { kind, title: type === CHECK_OUT ? '离场签退成功' : '入场签到成功' } as const
}

export function cardOfReply(
  scan: Scan,
  { user, alreadySigned }: ScanSignResult,
  time: string,
): SignResultCard {
  const guest = toScannedGuest({ ...user })
  return {
    ...outcomeOf(scan, isOne(alreadySigned)),
    ...aboutGuest(guest),
    ...frame(scan, time),
    name: guest.contact || scan.code,
    guest: guest.activityUserId ? guest : undefined,
  }
}

const frame = (scan: Scan, time: string) => ({ scan, place: scan.place.name, time })

/** For nobody yet, with all that a card can hold. */
export const blankCard = cardOfReply(
  { code: '', type: CHECK_IN, place: { id: '', name: '' } },
  { user: { id: '-', contact: '-', unit: '-', mobile: '-', seatLabel: '-', remarks: '-' } },
  '',
)

export const cardOfRefusal = (scan: Scan, reason: string, time: string): SignResultCard => ({
  kind: 'refused',
  title: '核销未通过：',
  name: reason,
  line: `${scan.code} · ${reason}`,
  unit: scan.code,
  ...frame(scan, time),
})

/** For guests who were refused in the queue after their cards had gone. Others stand there by now: one for all. */
export function cardOfMissed(refused: readonly SignResultCard[]): SignResultCard {
  const card = { ...refused.at(-1)!, title: '离线签到被拒绝，请在离线队列中处理' }
  if (refused.length === 1) return card
  const code = refused.map(({ scan }) => scan.code).join('、')
  return { ...card, scan: { ...card.scan, code }, name: code, line: code, unit: undefined, keptAs: undefined }
}

/** Of a scan in the offline queue: how it stands there. */
export function cardOfKept(
  scan: Scan,
  { localId: keptAs, status, message }: OfflineCheckinRecord,
  queue: { pendingCount: number; isSafe: boolean },
  time: string,
): SignResultCard {
  if (status === 'CONFLICT') return { ...cardOfRefusal(scan, message, time), keptAs }
  const card = { name: scan.code, keptAs, ...frame(scan, time) }
  if (status === 'SYNCED') return { kind: 'sent', title: message, ...card }
  return {
    kind: 'kept',
    title: queue.isSafe ? '弱网已暂存至离线队列（联网自动补传）' : '本机存储已满，联网补传前请勿关闭应用',
    note: `备注提醒：当前待补传 ${queue.pendingCount} 条`,
    ...card,
  }
}

export const cardOfWait = (scan: Scan, time: string): SignResultCard => ({
  kind: 'checking',
  title: '正在核验，请稍候',
  name: scan.code,
  ...frame(scan, time),
})

/** Done by hand: staff saw it happen, so it doesn't cover the page. */
export const cardOfManual = (
  guest: SignAttendee,
  type: SignType,
  place: SignPlaceOption,
  time: string,
): SignResultCard => ({
  kind: type === CHECK_OUT ? 'left' : 'passed',
  title: type === CHECK_OUT ? '人工签退成功' : '人工补签成功',
  quiet: true,
  name: guestName(guest.contact),
  ...aboutGuest(guest),
  ...frame({ code: guest.activityUserId, type, place }, time),
  guest,
})

// ---------- The ledger ----------

interface SignLedgerFilter {
  keyword: string
  unit: string
  signNo: string
  signType: string
  signModel: string
  channelConfigId: string
}

export const emptyLedgerFilter = (): SignLedgerFilter => ({
  keyword: '',
  unit: '',
  signNo: '',
  signType: '',
  signModel: '',
  channelConfigId: '',
})

/** From four digits on, a keyword is a phone number. */
export function ledgerQuery({ keyword, ...filter }: SignLedgerFilter): Params {
  const word = keyword.trim()
  return {
    ...filter,
    unit: filter.unit.trim(),
    signNo: filter.signNo.trim(),
    [/^\d{4,}$/.test(word) ? 'mobile' : 'contact']: word,
  }
}

// ---------- Charts ----------

/** Percent of the height: one arrival among hundreds is still seen. */
export const trendBarHeight = (count: number, most: number) =>
  count > 0 ? Math.max(14, Math.round((count / Math.max(1, most)) * 100)) : 6

export const barWidth = (percent: number, least = 0) => clamp(percent || 0, least, 100)

export const rateTone = (percent: number) => (percent >= 80 ? 'ok' : percent >= 45 ? 'info' : 'warn')

/** Most people first, or best arrival first; equal ones keep their order. */
export const sortChannels = (channels: readonly SignChannelBreakdownEntry[], by: 'total' | 'rate') =>
  [...channels].sort((a, b) =>
    by === 'rate' ? b.signRateValue - a.signRateValue : b.totalCount - a.totalCount,
  )
