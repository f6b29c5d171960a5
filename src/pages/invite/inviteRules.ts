import type { StaffInvitePreview } from '@/services/api/account.ts'
import {
  cautionPermCodes,
  findCatalogModule,
  findCatalogPerm,
  tierLabels,
  type ModuleTier,
} from '@/stores/access/rights.ts'

/** Why nobody can join by an invite any more. */
export const closedInvites = {
  expired: {
    title: '邀请码已过期，无法入组',
    detail: '该限时入组邀请码已超过有效期，请联系会议主控重新生成新的扫码海报。',
    button: '邀请码已过期',
  },
  full: {
    title: '邀请码名额已满（剩余 0），无法入组',
    detail: '该邀请码的可领取人数已达上限，请联系会议主控增发或重新生成邀请码。',
    button: '剩余名额已满',
  },
}

/** Places left; none when the invite doesn't count them. */
export function placesLeft({ remainingSlots, remainingUses }: StaffInvitePreview): number | undefined {
  const left = remainingSlots ?? remainingUses
  return left === undefined || left === null || !Number.isFinite(Number(left)) ? undefined : Number(left)
}

/** What a refusal says of the invite itself. "验证码已过期" speaks of the SMS code, "会话已过期" of the session. */
const ofInvite = (text: string) =>
  text
    .split(/[，。；,;]/)
    .filter((clause) => !/验证码|短信|登录|会话/.test(clause))
    .join('，')
export const saysExpired = (text: string) => ofInvite(text).includes('过期')
export const saysFull = (text: string) => /名额|上限/.test(ofInvite(text))

interface GrantPreviewItem {
  key: string
  label: string
  /** Reaches sensitive data or money */
  caution: boolean
}

const codesOf = (value: unknown) => (Array.isArray(value) ? [...new Set(value.map(String))] : [])
const isKnown = <T>(entry: T | undefined): entry is T => entry !== undefined

/** What the worker will be allowed to do, by tier. A module shows only where none of its permissions does. */
export function grantGroups({ moduleCodes, permCodes }: StaffInvitePreview) {
  const perms = codesOf(permCodes).map(findCatalogPerm).filter(isKnown)
  const covered = new Set(perms.map((perm) => perm.moduleCode))
  const modules = codesOf(moduleCodes)
    .map(findCatalogModule)
    .filter(isKnown)
    .filter(({ code }) => !covered.has(code))

  const items: (GrantPreviewItem & { tier?: ModuleTier })[] = [
    ...perms.map(({ code, name, moduleCode }) => ({
      tier: findCatalogModule(moduleCode)?.tier,
      key: `p_${code}`,
      label: name,
      caution: cautionPermCodes.includes(code),
    })),
    ...modules.map(({ code, name, tier, perms }) => ({
      tier,
      key: `m_${code}`,
      label: name,
      caution: tier === 'OPT_IN' && perms.every((perm) => perm.sensitive),
    })),
  ]
  return Object.entries(tierLabels)
    .map(([tier, tierLabel]) => ({ tier, tierLabel, items: items.filter((item) => item.tier === tier) }))
    .filter((group) => group.items.length > 0)
}
