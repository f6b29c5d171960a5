/*
 * Turns a hall's row into the strings and flags of an editing form, checks what was typed and
 * builds the fields to save. The form alone is not enough for a save: typedBase makes a fresh form
 * from the row and compares the two, so heatNoticeChange needs the row as well. A fault comes back
 * as text to show, and an empty string means that nothing is wrong.
 */
import { parseTime, serverDateTime } from '@/services/format/date.ts'
import { clampInt, readNumber } from '@/services/format/number.ts'
import { flagOf, textOf, type Row } from '@/services/format/record.ts'

/** How warm a room looks, what is announced there, and which controls its viewers have. */
export type HeatNotice = ReturnType<typeof toHeatNoticeForm>

export const displaySwitches = [
  { name: 'showWatchTime', label: '显示累计观看时长' },
  { name: 'showVirtualPv', label: '显示热度观看人数' },
  { name: 'showRefreshBtn', label: '显示页面刷新按钮' },
  { name: 'showBackBtn', label: '显示返回微官网按钮' },
  { name: 'showAd', label: '显示直播间开屏海报' },
  { name: 'showEnterNotify', label: '显示观众入场氛围提示' },
] as const

/**
 * A switch that the row lacks counts as 1. showEnterNotify goes through flagOf alone and gets no
 * such default.
 */
const shown = (flag: unknown) => flagOf(flag ?? 1)

export const toHeatNoticeForm = (row: Row) => ({
  mulity: String(clampInt(row.mulity ?? 1, 1, 50, 1)),
  virtualPvCount: textOf(row.virtualPvCount) || '0',
  advice: textOf(row.advice),
  notify: textOf(row.notify),
  notifyTime: textOf(row.notifyTime),
  showWatchTime: shown(row.showWatchTime),
  showVirtualPv: shown(row.showVirtualPv),
  showRefreshBtn: shown(row.showRefreshBtn),
  showBackBtn: shown(row.showBackBtn),
  showAd: shown(row.showAd),
  showEnterNotify: flagOf(row.showEnterNotify),
})

/** What somebody typed as the new base. Untouched or emptied, the heat that has gathered stays. */
export function typedBase({ virtualPvCount }: HeatNotice, row: Row): number | undefined {
  // Compared as text with what the form shows for this row: with 880 stored, '880' is untouched,
  // while '12.6' is a new base and becomes 13.
  const isTouched = virtualPvCount.trim() && virtualPvCount !== toHeatNoticeForm(row).virtualPvCount
  return isTouched ? Math.round(readNumber(virtualPvCount) ?? 0) : undefined
}

export function heatNoticeFault({ notifyTime, virtualPvCount }: HeatNotice): string {
  // A blank time is no fault, since it is saved as null.
  if (notifyTime.trim() && parseTime(notifyTime) === null)
    return '弹窗通知时间格式无效，请使用 YYYY/MM/DD HH:mm:ss'
  return (readNumber(virtualPvCount) ?? 0) >= 0 ? '' : '虚拟热度基准值必须为大于等于 0 的整数'
}

/** `row`: the hall as it is now. */
export function heatNoticeChange(form: HeatNotice, row: Row) {
  // Undefined here means that the row's own count is sent back and virtualPvCountManual is false.
  const base = typedBase(form, row)
  return {
    ...form,
    mulity: clampInt(form.mulity, 1, 50, 1),
    virtualPvCount: base ?? row.virtualPvCount,
    virtualPvCountManual: base !== undefined,
    advice: form.advice.trim().slice(0, 200),
    notify: form.notify.trim(),
    notifyTime: serverDateTime(form.notifyTime, '/') || null,
    enterNotifyInterval: clampInt(row.enterNotifyInterval ?? 5, 1, 60, 5),
  }
}
