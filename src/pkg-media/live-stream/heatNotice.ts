import { parseTime, serverDateTime } from '@/services/format/date.ts'
import { clampInt, readNumber } from '@/services/format/number.ts'
import { textOf, type Row } from '@/services/format/record.ts'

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

const shown = (flag: unknown) => (Number(flag ?? 1) === 1 ? 1 : 0)

export const toHeatNoticeForm = (row: Row) => ({
  mulity: String(clampInt(row.mulity ?? 1, 1, 50, 1)),
  /** Only what is typed here is set: empty keeps the heat that has gathered */
  virtualPvCount: '',
  ...{ advice: textOf(row.advice), notify: textOf(row.notify), notifyTime: textOf(row.notifyTime) },
  ...{ showWatchTime: shown(row.showWatchTime), showVirtualPv: shown(row.showVirtualPv) },
  ...{ showRefreshBtn: shown(row.showRefreshBtn), showBackBtn: shown(row.showBackBtn) },
  ...{ showAd: shown(row.showAd), showEnterNotify: Number(row.showEnterNotify) === 1 ? 1 : 0 },
})

export function heatNoticeFault({ notifyTime, virtualPvCount }: HeatNotice): string {
  if (notifyTime.trim() && parseTime(notifyTime) === null)
    return '弹窗通知时间格式无效，请使用 YYYY/MM/DD HH:mm:ss'
  return (readNumber(virtualPvCount) ?? 0) >= 0 ? '' : '虚拟热度基准值必须为大于等于 0 的整数'
}

/** `row`: the hall as it is now. Its gathered heat stays unless somebody typed a base. */
export function heatNoticeChange(form: HeatNotice, row: Row) {
  const base = readNumber(form.virtualPvCount)
  return {
    ...form,
    mulity: clampInt(form.mulity, 1, 50, 1),
    virtualPvCount: base === null ? row.virtualPvCount : Math.round(base),
    virtualPvCountManual: base !== null,
    advice: form.advice.trim().slice(0, 200),
    notify: form.notify.trim(),
    notifyTime: serverDateTime(form.notifyTime, '/') || null,
    enterNotifyInterval: clampInt(row.enterNotifyInterval ?? 5, 1, 60, 5),
  }
}
