/*
 * Checks how refusal texts are classed, how the places left are counted, and which granted modules
 * and permissions are shown.
 */
import { expect, it } from 'vitest'
import { grantGroups, placesLeft, saysExpired, saysFull } from './inviteRules.ts'

it.each([
  ['邀请码已过期', 'expired'],
  ['该码已过期，请重新获取验证码', 'expired'],
  ['验证码已过期', 'open'],
  ['短信码已过期，请重新获取', 'open'],
  ['未登录或会话已过期', 'open'],
  ['邀请名额已满', 'full'],
  ['使用次数已达上限', 'full'],
  ['今日验证码已达上限', 'open'],
])('“%s” leaves an invite %s', (text, state) => {
  // Expiry is asked first, so a text naming both would count as expired.
  expect(saysExpired(text) ? 'expired' : saysFull(text) ? 'full' : 'open').toBe(state)
})

it('counts places by the newer name first, and may not know them', () => {
  // Zero is a count, so it isn't passed over for the 5.
  expect(placesLeft({ remainingSlots: 0, remainingUses: 5 })).toBe(0)
  expect(placesLeft({ remainingUses: 5 })).toBe(5)
  expect(placesLeft({})).toBeUndefined()
})

it('shows a module only where none of its permissions shows, and warns of sensitive ones', () => {
  // Codes that the catalog lacks drop out; onsite_sign is covered by its own permission,
  // onsite_sign:meal.
  const groups = grantGroups({
    moduleCodes: ['onsite_sign', 'sms', 'ai_poster', 'unknown'],
    permCodes: ['onsite_sign:meal', 'core_apply:refund', 'unknown:one'],
  })
  expect(
    groups.map(({ tier, items }) => [tier, ...items.map(({ key, caution }) => `${key} ${caution}`)]),
  ).toEqual([
    ['CORE', 'p_core_apply:refund true'],
    ['ADDON', 'p_onsite_sign:meal false', 'm_sms_mail false'],
    ['OPT_IN', 'm_ai_poster true'],
  ])
  expect(grantGroups({})).toEqual([])
})
