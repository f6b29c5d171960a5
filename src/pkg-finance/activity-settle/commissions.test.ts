/*
 * Follows one conference from its profit to its payments: the overview, the schemes, the quality
 * gate, and the checks and warnings before money goes out. Most cases share the four members, two
 * logs and one profit basis below, so changing a number there shifts the expected sums in many of
 * them. Raw rows go through `toCommissionRole` and `toPaymentLog` first, so the reading of records
 * is tested along with the arithmetic.
 */
import { describe, expect, it } from 'vitest'
import { commissionRoleUpdate, percentToRate, toCommissionRole, toPaymentLog } from './commissionRecords.ts'
import {
  applyCommissionScheme,
  buildDirectPayment,
  buildIndividualPayment,
  computeCommissionOverview,
  qualityGateOf,
  type SchemeKey,
} from './commissions.ts'

const role = (id: number, fields: object) =>
  toCommissionRole({ id, userId: id, status: 1, roleId: 5, ...fields })
/**
 * Member 1 waits for a share, 2 has been paid by the first log, 3 waits for a fixed amount, and 4
 * doesn't take part. The position in this list matters: cases pick members by index.
 */
const roles = [
  role(1, { rate: 40, roleId: 2 }),
  role(2, { rate: 0.3, roleId: 3 }),
  role(3, { commissionType: 1, fixedAmount: 1500 }),
  role(4, { rate: 0.5, status: 0 }),
]
/**
 * The first has no status and so counts as paid. The second failed: its 99 appears in no sum, and
 * member 1 still waits.
 */
const paymentLogs = [
  { id: 1, roleId: 2, actualPayment: 1980 },
  { id: 2, roleId: 1, paymentStatus: 2, actualPayment: 99 },
].map(toPaymentLog)
const profitBase = { clientPrice: 50_000, totalExpense: 30_000, servicePrice: 2000 }
const basis = { profitBase, profitRate: 0.3, roles, paymentLogs }
const loss = { ...profitBase, clientPrice: 10_000 }

describe('what a conference distributes', () => {
  // 50,000 − 30,000 + 2000 is 22,000, of which 30 % is 6600. The shares give 2640 and 1980, the
  // fixed amount 1500: 6120 in all, leaving 480. Without the 1980 already paid, 4140 is still to
  // come. Member 4's 0.5 is not in the ratio of 0.7.
  it('goes by shares and fixed amounts; a paid member has none to come', () =>
    expect(computeCommissionOverview(basis)).toEqual({
      totalProfit: 22_000,
      profitRate: 0.3,
      distributableProfit: 6600,
      totalRatio: 0.7,
      configurationValid: true,
      validationMessage: '分成比例配置合理',
      estimatedTotal: 6120,
      paidTotal: 1980,
      pendingTotal: 4140,
      remainingProfit: 480,
      unpaidCount: 2,
    }))

  it.each([
    ['no longer takes part', [roles[0]!, { ...roles[1]!, status: 0 }, roles[2]!]],
    ['has left the conference', [roles[0]!, roles[2]!]],
  ])('doesn’t get back what was paid to who %s', (_, staff) => {
    // The 50 without a role counts as paid, 1980 + 50 = 2030, but isn't taken off the rest: 6600 −
    // 4140 − 1980 = 480, the same as before member 2 went.
    const logs = [...paymentLogs, toPaymentLog({ id: 3, actualPayment: 50 })] // to nobody knows whom
    const overview = computeCommissionOverview({ ...basis, roles: staff, paymentLogs: logs })
    expect(overview).toMatchObject({ estimatedTotal: 4140, paidTotal: 2030, remainingProfit: 480 })
  })

  // 10,000 − 30,000 + 2000 is −18,000. The pool is then 0 rather than negative, so shares come to
  // 0 while the fixed 1500 stays due.
  it('is nothing but the fixed amounts in a loss', () =>
    expect(computeCommissionOverview({ ...basis, profitBase: loss })).toMatchObject({
      totalProfit: -18_000,
      estimatedTotal: 1500,
      remainingProfit: -1500,
      validationMessage: '本场会议当前为亏损状态，按比例提成金额为 0',
    }))

  it('names shares above 100 % as they are', () =>
    expect(
      computeCommissionOverview({ ...basis, roles: [role(1, { rate: 0.6 }), role(2, { rate: 0.5 })] })
        .validationMessage,
    ).toBe('分成比例总和为 110.0%，超过 100% 上限，请调低后保存'))
})

describe('a scheme', () => {
  // Member 1 has post 2, which just the standard scheme names; the next two fall back to `others`.
  // For equal parts, the paid 0.3 is set aside and 0.7 is halved.
  it.each<[SchemeKey, object]>([
    ['standard', { rate: 0.1 }],
    ['controllerHeavy', { rate: 0.05 }],
    ['fixedAllowance', { commissionType: 1, fixedAmount: 1000, rate: 0 }],
    ['equalRatio', { rate: 0.35 }],
  ])('%s changes those who take part and are not paid', (key, rule) => {
    const { updated, affectedCount } = applyCommissionScheme(roles, key, paymentLogs)
    expect(affectedCount).toBe(2)
    expect(updated[0]).toMatchObject(rule)
    // Member 2 is paid and member 4 takes no part, so neither rule may move.
    expect([updated[1], updated[3]]).toEqual([roles[1], roles[3]])
  })

  // 0.6 among three is 0.2. A whole among six is cut to 0.1666, not rounded to 0.1667, as six of
  // those would be 1.0002.
  it.each([
    [0.4, 3, 0.2],
    [0, 6, 0.1666],
  ])('leaves %d to who has it, and parts the rest among %d', (taken, count, rate) => {
    const others = Array.from({ length: count }, (_, n) => role(10 + n, {}))
    const paid = role(1, { rate: taken, commissionPaidStatus: 1 })
    expect(applyCommissionScheme([paid, ...others], 'equalRatio', []).updated[1]).toMatchObject({ rate })
  })
})

// The grade goes by whole percents and the text by one decimal: 79.49 and 79.5 both read "79.5%",
// but the first rounds to 79 and the second to 80. A completed scoring without a rate counts as 0.
it.each([
  [undefined, 'unrated', '待评分', '待评定'],
  [{ scoreRate: 0, isCompleted: 0 }, 'in_progress', '0.0%', '评分进行中'],
  [{ isCompleted: 1 }, 'low_score', '0.0%', '瑕疵预警 (C)'],
  [{ scoreRate: 0.7949, isCompleted: 1 }, 'warning', '79.5%', '达标交付 (B)'],
  [{ scoreRate: 0.795, isCompleted: true }, 'qualified', '79.5%', '达标交付 (B+)'],
  [{ scoreRate: 85, isCompleted: 1 }, 'qualified', '85.0%', '优质交付 (A)'],
])('quality %o is %s', (summary, status, scoreText, gradeText) =>
  expect(qualityGateOf(summary)).toMatchObject({ status, scoreText, gradeText }),
)

describe('a payment', () => {
  // The overview can be swapped for that of a loss, while members and logs stay the same.
  const terms = (overview = computeCommissionOverview(basis)) => ({
    activityId: '7',
    overview,
    roles,
    paymentLogs,
    paymentMethod: 'cash',
    remarks: '结题',
  })
  const inLoss = terms(computeCommissionOverview({ ...basis, profitBase: loss }))

  it('may differ from what is due', () =>
    expect(buildIndividualPayment({ ...terms(), role: roles[0]!, actualPayment: '2700.005' })).toMatchObject({
      payload: { roleId: '1', commissionRatio: 0.4, calculatedCommission: 2640, actualPayment: 2700.01 },
    }))

  // In a loss a share can be paid out as 0 but not as more; a fixed amount can still be paid.
  it.each([
    [terms(), roles[0]!, '', '实发金额必须为大于等于 0 的数字'],
    [terms(), roles[0]!, '-1', '实发金额必须为大于等于 0 的数字'],
    [terms(), roles[3]!, '5', '该人员未开启参与分成'],
    [inLoss, roles[0]!, '500', '当前会议亏损，按比例提成不可发放正金额'],
    [inLoss, roles[0]!, '0', undefined],
    [inLoss, roles[2]!, '500', undefined],
  ])('is checked: %#', (given, to, actualPayment, error) =>
    expect(buildIndividualPayment({ ...given, role: to, actualPayment })).toMatchObject({
      ok: !error,
      ...(error && { error }),
    }),
  )

  // Signs in with a mobile number, so the real name is shown, yet both are kept in `names` and can
  // match a log.
  const back = role(1, { userId: 9, username: '13900010042', realName: '孟川', rate: 0.4 })
  // Role 99 belongs to nobody in the list, so these logs stand for a role that was removed. The
  // overview is computed from the same logs, as its paid total must agree with them.
  const paying = (logs: object[], to = back) => {
    const paymentLogs = logs.map((log) => toPaymentLog({ roleId: 99, actualPayment: 2000, ...log }))
    const overview = computeCommissionOverview({ ...basis, paymentLogs })
    return { ...terms(overview), paymentLogs, roles: [to, ...roles.slice(1)], role: to }
  }

  const sure = '「孟川」移出本场前已发放 ¥2,000.00。'
  const likely = '「孟川」此前已发放 ¥2,000.00，请核对是否为同一人。'
  // When both sides have an account, it alone decides: a different name still matches, and a
  // namesake with another account doesn't. Names count when the log has no account.
  it.each([
    ['the same account, under its number', { userId: 9, username: '13900010042' }, sure],
    ['the same account, whatever its name', { userId: 9, username: '孟小川' }, sure],
    ['a namesake', { userId: 8, username: '孟川' }, ''],
    ['nobody knows whose, of that name', { username: '孟川' }, likely],
    ['nobody knows whose, of that number', { username: '13900010042' }, likely],
    ['nobody knows whose, of another name', { username: '程亦可' }, ''],
    ['a payment that failed', { userId: 9, username: '孟川', paymentStatus: 2 }, ''],
  ])('names what a payee got under a former role: %s', (_, log, paidBefore) =>
    expect(buildIndividualPayment({ ...paying([log]), actualPayment: '1' })).toMatchObject({ paidBefore }),
  )

  it('tells what is certain from what may be', () => {
    const logs = [{ userId: 9 }, { userId: 9 }, { username: '孟川' }]
    expect(buildDirectPayment(paying(logs))).toMatchObject({
      paidBefore: '「孟川」移出本场前已发放 ¥4,000.00。' + likely,
    })
    // The log has an account but the payee hasn't, so the match rests on the name and is worded as
    // likely.
    const unknown = paying([{ userId: 9, username: '孟川' }], { ...back, userId: '' })
    expect(buildDirectPayment(unknown)).toMatchObject({ paidBefore: likely })
  })

  // 2000 paid before plus 4600.01 is 0.01 above the pool of 6600, within the 0.02 allowed for four
  // roles; 4601 is a whole ¥1.00 above.
  it.each([
    ['4600.01', ''], // shares are rounded
    ['4601', '发放后将超出利润池 ¥1.00。'],
  ])('of %s adds 「%s」', (actualPayment, excess) =>
    expect(buildIndividualPayment({ ...paying([{}]), actualPayment })).toMatchObject({ excess }),
  )

  // The pool is already exceeded by 2400, but a payment of 0 adds nothing to that, so it brings no
  // warning.
  it('of nothing goes beyond no pool', () =>
    expect(
      buildIndividualPayment({ ...paying([{ actualPayment: 9000 }]), actualPayment: '0' }),
    ).toMatchObject({ excess: '' }))

  // Member 2 is paid and 4 takes no part, which leaves 2640 + 1500 = 4140.
  it('to all goes to those who wait', () => {
    expect(buildDirectPayment(terms())).toMatchObject({
      totalAmount: 4140,
      payload: {
        profitDistributionRatio: 0.3,
        payments: [{ roleId: '1' }, { roleId: '3', fixedAmount: 1500 }],
      },
    })
    expect(buildDirectPayment(inLoss)).toMatchObject({ ok: false })
  })
})

it.each([
  [{ username: '13900010042', realName: '孟川' }, '孟川'],
  [{ username: '13900010042', workPlace: '签到播控' }, '13900010042'],
  [{ username: 'mengchuan', realName: '孟川' }, 'mengchuan'],
  [{ realName: '孟川' }, '孟川'],
  [{}, '工作人员'],
])('a member of staff %o is %s', (row, username) => expect(toCommissionRole(row)).toMatchObject({ username }))

it.each([
  ['12.5', 0.125],
  ['１００', 1],
  ['', null],
  ['101', null],
])('%o percent is a share of %o', (text, rate) => expect(percentToRate(text)).toBe(rate))

// The rate stays 30 as stored, and `mobile` isn't sent. `toEqual` passes over undefined fields,
// such as the `commissionType` this record lacks.
it('a rule is saved into the record as it is, with its grants', () => {
  const record = { id: 1, activityId: 7, rate: 30, status: 0, better: null, workPlace: '控台', mobile: '139' }
  const grants = { menuIds: [301], moduleCodes: [], permCodes: [] }
  expect(commissionRoleUpdate(record, { workPlace: '主会场' }, grants)).toEqual({
    id: 1,
    activityId: 7,
    rate: 30,
    status: 0,
    better: null,
    workPlace: '主会场',
    permissionMenuIds: [301],
  })
  expect(() => commissionRoleUpdate(record, {}, { msg: 'success' })).toThrow('未读到现有授权')
})
