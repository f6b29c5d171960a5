import { stateChoices, type Lamp } from '../format/labels.ts'

// What somebody is scanned for, and from then on their `signType`
export const CHECK_IN = 1
export const CHECK_OUT = 2
/** Nobody has scanned them yet */
export const ABSENT = 0

/** Whether somebody is in: a record's `signType`. */
const signStatuses: Record<number, Lamp> = {
  [ABSENT]: { label: '未签到', tone: 'slate' },
  [CHECK_IN]: { label: '已签到', tone: 'ok' },
  [CHECK_OUT]: { label: '已签退', tone: 'warn' },
}
const signStatusOf = (signType: number) => signStatuses[signType] ?? signStatuses[ABSENT]!

export const signStatusLabel = (signType: number) => signStatusOf(signType).label
export const signStatusTone = (signType: number) => signStatusOf(signType).tone

export const signStatusOptions = stateChoices(signStatusLabel, [CHECK_IN, CHECK_OUT, ABSENT])

/** How somebody checked in: a record's `signModel`. */
export const signChannelOptions = [
  { value: 0, label: '后台签到' },
  { value: 1, label: '微信扫码签到' },
  { value: 2, label: '扫签到码签到' },
  { value: 3, label: '定位打卡签到' },
]

/** Older records name the way in words. */
const wordedChannels: [RegExp, string][] = [
  [/scan|qr/i, '扫码核销'],
  [/manual|admin|proxy/i, '人工补签'],
  [/loc|gps/i, '定位打卡'],
  [/roster|zuowei/i, '名单签到'],
]

export function signChannelLabel(channel: unknown): string {
  const text = String(channel ?? '').trim()
  if (!text) return '常规签到'
  return (
    signChannelOptions.find(({ value }) => value === Number(text))?.label ??
    wordedChannels.find(([words]) => words.test(text))?.[1] ??
    text
  )
}
