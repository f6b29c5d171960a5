/*
 * Prepares the limits of a staff invite and reads the reply into what can be shown and shared.
 * Typed texts become bounded numbers, and the same terms later fill the gaps in the reply. The
 * expiry is kept as an absolute time in milliseconds, so the countdown depends only on the `now`
 * it is handed.
 */
import { staffRoleLabel } from '@/services/format/labels.ts'
import { clamp } from '@/services/format/number.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { toTexts } from '@/stores/access/decision.ts'

/** Codes by which newcomers join the conference's staff. */
export interface StaffInviteForm {
  roleId: number
  workPlace: string
  /** As they are typed */
  expireMinutes: string
  /**
   * Empty, `0` or unreadable text becomes 30, and only then do the bounds apply: `-3` gives 1 and
   * `500` gives 200.
   */
  maxUses: string
  permCodes: string[]
}

/** How long it holds, and for how many: ten minutes to a week, up to 200 people. */
export const inviteTerms = ({ expireMinutes, maxUses }: StaffInviteForm) => ({
  expireMinutes: clamp(Number(expireMinutes) || 720, 10, 10_080),
  maxUses: clamp(Number(maxUses) || 30, 1, 200),
})

export type StaffInvite = ReturnType<typeof toStaffInvite>

interface SentInvite extends ReturnType<typeof inviteTerms> {
  roleId: number
  moduleCodes?: string[]
  permCodes?: string[]
}

/** What the reply doesn't say was sent. */
export function toStaffInvite(reply: Row, sent: SentInvite, now = Date.now()) {
  const code = textOf(reply.code)
  // A missing, zero or unreadable limit yields to the one that was sent; `left` is worked out from
  // this same value.
  const maxUses = Number(reply.maxUses) || sent.maxUses
  return {
    code,
    qrContent: textOf(reply.qrContent) || (code && `KZN_STAFF_INVITE:${code}`),
    roleTitle: textOf(reply.roleTitle) || staffRoleLabel(sent.roleId),
    maxUses,
    left: Math.max(0, maxUses - (Number(reply.usedCount) || 0)),
    expireAtMs: Number(reply.expireAtMs) || now + sent.expireMinutes * 60_000,
    moduleCodes: toTexts(reply.moduleCodes ?? sent.moduleCodes),
    permCodes: toTexts(reply.permCodes ?? sent.permCodes),
  }
}

export function inviteExpiryText(expireAtMs: number, now: number): string {
  // Rounded down, so less than one full second already reads as expired. Exactly 3600 s gives 1
  // hour and 0 minutes.
  const seconds = Math.floor((expireAtMs - now) / 1000)
  if (seconds <= 0) return '邀请码已过期'
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60)]
  return hours ? `剩余 ${hours}小时${minutes}分 有效` : `剩余 ${Math.max(minutes, 1)} 分钟有效`
}

export const inviteShareText = ({ code, roleTitle, left, maxUses }: StaffInvite) =>
  `【Velmora·智慧会务】请打开「扫码入组」，扫码或输入邀请码：${code}（岗位：${roleTitle}，名额 ${left}/${maxUses}）`
