import { clampInt } from '@/services/format/number.ts'
import { flagOf, textOf, type Row } from '@/services/format/record.ts'

/** Viewers sign in for the period that runs, before or while they watch. */
export type SignGate = ReturnType<typeof toSignGateForm>

/** `signPopupMode`: who hasn't signed in doesn't see the picture */
export const LOCKS_OUT = 2

const secondIfTwo = (value: unknown) => (Number(value) === 2 ? 2 : 1)

export const toSignGateForm = (row: Row) => ({
  signPopupEnabled: flagOf(row.signPopupEnabled),
  signPopupMode: secondIfTwo(row.signPopupMode),
  /** 2: for replays, too */
  signPopupTriggerScope: secondIfTwo(row.signPopupTriggerScope),
  /** Seconds over which the popups are spread; as it is typed */
  signPopupGraceSeconds: String(clampInt(row.signPopupGraceSeconds ?? 60, 0, 300, 60)),
  signPopupTip: textOf(row.signPopupTip),
})

export const signGateChange = (gate: SignGate) => ({
  ...gate,
  signPopupGraceSeconds: clampInt(gate.signPopupGraceSeconds, 0, 300, 60),
  signPopupTip: gate.signPopupTip.trim().slice(0, 255),
})

export function signGateSaved({ signPopupEnabled, signPopupMode }: SignGate): string {
  if (!signPopupEnabled) return '直播签到门禁已关闭'
  return signPopupMode === LOCKS_OUT ? '强拦截签到门禁已保存生效' : '柔性签到弹窗配置已保存'
}

/** Popups fall due at the sign-in periods of the channels. */
export function periodsOf(channels: readonly Row[]) {
  const periods = channels.map(({ signTimeLimits }) =>
    Array.isArray(signTimeLimits) ? signTimeLimits.length : 0,
  )
  return {
    channels: channels.length,
    withPeriods: periods.filter(Boolean).length,
    periods: periods.reduce((sum, count) => sum + count, 0),
  }
}
