/*
 * Checks the bounds of invite terms, the fallbacks for a sparse reply and the countdown text.
 */
import { expect, it } from 'vitest'
import { inviteExpiryText, inviteTerms, toStaffInvite } from './staffInvites.ts'

it.each([
  [
    ['0', '0'],
    [720, 30],
  ],
  [
    ['', 'x'],
    [720, 30],
  ],
  [
    ['5', '-3'],
    [10, 1],
  ],
  [
    ['99999', '500'],
    [10_080, 200],
  ],
])('reads the terms %j', ([expireMinutes = '', maxUses = ''], terms) => {
  const form = { roleId: 6, workPlace: '', permCodes: [], expireMinutes, maxUses }
  expect(Object.values(inviteTerms(form))).toEqual(terms)
})

it('takes from the form what the reply leaves out', () => {
  const sent = { roleId: 5, expireMinutes: 720, maxUses: 30, permCodes: ['a'] }
  // 31 uses of 30 would leave -1, so `left` stops at 0. With `now` at 0 the expiry is simply the
  // 720 minutes sent.
  expect(toStaffInvite({ code: ' STF1 ', usedCount: 31 }, sent, 0)).toMatchObject({
    qrContent: 'KZN_STAFF_INVITE:STF1',
    roleTitle: '现场兼职',
    maxUses: 30,
    left: 0,
    expireAtMs: 720 * 60_000,
    permCodes: ['a'],
  })
  expect(toStaffInvite({}, sent).qrContent).toBe('')
})

// 7540 s are 2 hours and 340 s, thus 5 full minutes; 30 s hold no full minute but show as 1.
it.each([
  [7540, '剩余 2小时5分 有效'],
  [30, '剩余 1 分钟有效'],
  [0, '邀请码已过期'],
])('with %i seconds left it says %s', (seconds, text) => {
  expect(inviteExpiryText(seconds * 1000, 0)).toBe(text)
})
