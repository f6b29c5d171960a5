/*
 * Checks the rules for meals, tickets and verifications through plain records, as they would
 * arrive, and the text with which a ticket is shared. Most cases run a record through its
 * normalizer first and then ask a rule about the outcome, so they cover defaults and decisions
 * together. Times are passed in as fixed moments, which keeps the results at the limits
 * independent of the clock.
 */
import { expect, it, test } from 'vitest'
import { mealTicketQr } from './mealTicketQr.ts'
import {
  canRevokeMealVerifyLog,
  canVerifyTicketUser,
  canVoidTicketUser,
  checkGeneralCodeStock,
  mayManageMeals,
  mealTicketUserStatus,
  normalizeMealTicket,
  toMealTicketUser,
  toMealVerifyLog,
} from './mealTickets.ts'

const lunch = { startTime: '2026-12-01 11:30:00', endTime: '2026-12-01 13:30:00' }

// Planned verifications: 10 issued less 2 voided, 3 times each, make 24. A sent 5 wins over that,
// and a sent null counts as 0 instead of being worked out. General codes lose needSign and
// issueTrigger whatever the record says.
it.each([
  [{}, { name: '餐票', mealType: 2, status: 1, perUserCount: 1, cooldownSeconds: 30, timeRange: '全天可用' }],
  [{}, { totalAvailableCount: 0, isLive: false, distributionType: 1 }],
  [
    { mealType: '9', perUserCount: '0', status: '0' },
    { mealType: 5, perUserCount: 1, status: 0 },
  ],
  [{ issuedCount: 10, voidedCount: 2, perUserCount: 3 }, { totalAvailableCount: 24 }],
  [{ issuedCount: 10, totalAvailableCount: 5 }, { totalAvailableCount: 5 }],
  [{ issuedCount: 10, totalAvailableCount: null }, { totalAvailableCount: 0 }],
  [
    { distributionType: 2, needSign: 1, issueTrigger: 2 },
    { needSign: 0, issueTrigger: 0 },
  ],
  [lunch, { timeRange: '12/01 11:30-13:30' }],
  [{ startTime: '2026-12-01' }, { timeRange: '2026/12/01' }],
  [{ ...lunch, endTime: '2026/12/03 13:30' }, { timeRange: '12/01 11:30 ~ 12/03 13:30' }],
])('reads a meal: %o', (record, rule) => {
  expect(normalizeMealTicket(record)).toMatchObject(rule)
})

test('a meal is served from its first to its last moment, while it is enabled', () => {
  // The moment has no offset, so it is local time; parseTime has to read the meal's times in the
  // same zone for these seconds to match.
  const servedAt = (time: string, rest = {}) =>
    normalizeMealTicket({ ...lunch, ...rest }, new Date(`2026-12-01T${time}`).getTime()).isLive
  const times = ['11:29:59', '11:30:00', '13:30:00', '13:30:01']
  expect(times.map((time) => servedAt(time))).toEqual([false, true, true, false])
  expect(servedAt('12:00:00', { status: 0 })).toBe(false)
})

// 30 issued and 50 more make 80, so a stock of 100 has to be changed and one of 80 doesn't. 2.7 is
// cut to 2, and a refusal hands back the stock as it was.
it.each([
  [50, 100, { valid: true, nextTotalCount: 80, needUpdateStock: true }],
  [50, 80, { valid: true, needUpdateStock: false }],
  [2.7, 100, { valid: true, expectedGenerateCount: 2 }],
  [0, 100, { valid: false, error: '请输入大于 0 的生成张数', nextTotalCount: 100 }],
  [NaN, 100, { valid: false }],
  [5001, 100, { valid: false, error: '单次生成张数请不超过 5000 张' }],
])('%s more codes at a stock of %s', (count, totalCount, answer) => {
  expect(checkGeneralCodeStock({ issuedCount: 30, totalCount }, count)).toMatchObject(answer)
})

// The third ticket is marked as used after 1 of 3 times: it can't be verified any more but can
// still be voided. In the fourth, the missing availableCount counts as 1, so a single use exhausts
// it.
it.each([
  [{}, '未使用', true, true],
  [{ status: 0, usedCount: 1, availableCount: 3 }, '部分使用', true, true],
  [{ status: 1, usedCount: 1, availableCount: 3 }, '已使用', false, true],
  [{ usedCount: 1 }, '已使用', false, false],
  [{ status: '2' }, '已作废', false, false],
])('a ticket %o is %s', (record, label, verifies, voids) => {
  const ticket = toMealTicketUser(record)
  expect(mealTicketUserStatus(ticket).label).toBe(label)
  expect([canVerifyTicketUser(ticket), canVoidTicketUser(ticket)]).toEqual([verifies, voids])
})

test('verifiers take back what is 5 minutes old, managers a day; failed and revoked ones stay', () => {
  const now = new Date('2026-12-02T12:00:00').getTime()
  // The id is needed, since an entry without one can't be taken back; a missing verifyResult
  // counts as passed.
  const may = (mode: 'manager' | 'verifier', verifyTime: string, rest = {}) =>
    canRevokeMealVerifyLog(toMealVerifyLog({ id: 1, verifyTime, ...rest }), mode, now)
  expect(may('verifier', '2026-12-02 11:55:00')).toBe(true)
  expect(may('verifier', '2026-12-02 11:54:59')).toBe(false)
  expect(may('manager', '2026-12-01 12:00:00')).toBe(true)
  expect(may('manager', '2026-12-01 11:59:59')).toBe(false)
  expect(may('manager', '2026-12-02 12:01:00')).toBe(true) // the clocks differ
  expect(may('manager', '2026-12-02 12:00:00', { isRevoked: true })).toBe(false)
  expect(may('manager', '2026-12-02 12:00:00', { verifyResult: 0 })).toBe(false)
  expect(may('manager', '')).toBe(false)
})

test('only a verifier with other permissions than for meals begins at the desk', () => {
  const rights = {
    isSuperAdmin: false,
    isSystemAdmin: false,
    activityIsAdmin: false,
    activityIsController: false,
    activityIsVerifier: true,
    activityPermissions: [] as string[],
    sysPermissions: [] as string[],
  }
  const signs = ['activity:activityusersign:list']
  // A verifier without any permission still counts as a possible manager; a single unrelated
  // permission is what changes the answer.
  expect(mayManageMeals(rights)).toBe(true)
  expect(mayManageMeals({ ...rights, activityPermissions: signs })).toBe(false)
  expect(mayManageMeals({ ...rights, activityPermissions: signs, activityIsVerifier: false })).toBe(true)
  expect(mayManageMeals({ ...rights, activityPermissions: signs, activityIsAdmin: true })).toBe(true)
  // A permission for meals in either list outweighs being a verifier.
  expect(
    mayManageMeals({
      ...rights,
      activityPermissions: signs,
      sysPermissions: ['activity:activitymealticket:save'],
    }),
  ).toBe(true)
})

// The mobile number is in the record but must not show up for a general code. Without a start time
// the line for it drops out, and the token loses its blanks.
test('a general code is shared without a person', () => {
  const record = { qrCodeToken: ' W06 ', ticketName: '工作餐券', mobile: '138', venueLocation: '一楼' }
  expect(mealTicketQr(toMealTicketUser({ ...record, distributionType: 2 }), '年会')).toMatchObject({
    subtitle: '通用票券 · 已用 0/1 次',
    shareMessage: [
      '【年会】电子餐票',
      '餐次：工作餐券',
      '持票人：通用票券',
      '用餐地点：一楼',
      '核销码：mealTicket?token=W06',
    ].join('\n'),
  })
})
