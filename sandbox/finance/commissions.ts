/*
 * Joins the staff roster of a conference with the commission rules and payments kept here, and
 * serves rows, counts and payment logs. A rule is filed under the member's id, and a payment names
 * that id as text in `roleId`. Whether someone has been paid is read from the payments each time,
 * so a new payment changes rows and counts by itself.
 */
import { userOf } from '../account.ts'
import { on, paged, records, stamp, type Call } from '../core.ts'
import { noteBooks } from './operationLogs.ts'
import { changeMember, memberOfRole, rosterOf } from '../onsite/staff.ts'

/** What the staff of a conference get of its profit, and what was paid to them. Who they are, staff.ts says. */

/** As each was saved: a share, or a percentage */
const profitShares = records<Record<string, number>>(() => ({ 1001: 30 }))
export const profitShareOf = (activityId: string) => profitShares.value[activityId] ?? 0
on('POST /activity/activity/updatestatus', ({ body }) => {
  profitShares.value[body.id] = body.rate
})

/** Of a role; without one it gets a share of 0 */
interface Rule {
  /** 0 a share, 1 a fixed amount */
  commissionType: number
  rate: number
  fixedAmount: number
}
const share = (rate: number): Rule => ({ commissionType: 0, rate, fixedAmount: 0 })
/**
 * The names have to be on the roster of 1001: the seeds read `.id` at once and would throw
 * otherwise.
 */
const roleOf = (name: string) => rosterOf('1001').find(({ realName }) => realName === name)!
const rules = records<Record<string, Rule>>(() => ({
  [roleOf('程亦可').id]: share(0.4),
  [roleOf('孟川').id]: share(0.3),
  [roleOf('纪南星').id]: { commissionType: 1, rate: 0, fixedAmount: 1500 },
}))

interface PaymentLog {
  id: number
  activityId: string
  roleId: string
  paymentStatus: number
  paymentTime: string
  operatorName: string
  [field: string]: unknown
}
/**
 * A reset doesn't set this back: the seeded payment is 7101 at load and has a higher id
 * afterwards.
 */
let lastPayment = 7100
/**
 * The fixed fields come after the sent ones, so `fields` can't set its own id, conference or
 * status.
 */
const payment = (activityId: string, fields: Call['body']) =>
  ({ ...fields, id: ++lastPayment, activityId, paymentStatus: 1 }) as PaymentLog
const payments = records<PaymentLog[]>(() => {
  const { id, userId, roleId } = roleOf('孟川')
  return [
    payment('1001', {
      roleId: String(id),
      userId,
      username: '孟川',
      roleType: roleId,
      workPlace: '主会场控台',
      ...share(0.3),
      commissionRatio: 0.3,
      calculatedCommission: 2340,
      actualPayment: 2340,
      paymentMethod: 'bank_transfer',
      paymentReference: 'YS-2026-0417',
      remarks: '会后首批核发',
      paymentTime: stamp(-1, '18:20:00'),
      operatorName: '程亦可',
    }),
  ]
})

/**
 * New payments go in front, so this finds the latest. `roleId` has to be text, or the strict
 * comparison misses it.
 */
const paidTo = (id: number) => payments.value.find(({ roleId }) => roleId === String(id))

/**
 * The rule is spread over the member, so its fields win.
 */
function commissionRowsOf(activityId?: string) {
  return rosterOf(activityId).map((member) => ({
    ...member,
    ...(rules.value[member.id] ?? share(0)),
    commissionPaidStatus: Number(!!paidTo(member.id)),
    lastPaymentTime: paidTo(member.id)?.paymentTime,
  }))
}

/** How many take a part in the profit, and how many of them have theirs */
export function commissionCountsOf(activityId: string) {
  // Either kind of rule counts once its number is above 0: 0.4 + 0 passes and so does 0 + 1500,
  // while the default 0 + 0 doesn't.
  const staff = commissionRowsOf(activityId).filter(
    ({ status, rate, fixedAmount }) => status === 1 && rate + fixedAmount > 0,
  )
  const paid = staff.filter(({ commissionPaidStatus }) => commissionPaidStatus === 1)
  return { commissionStaffCount: staff.length, commissionPaidCount: paid.length }
}

on('GET /activity/activityrole/list', ({ query }) => paged(commissionRowsOf(query.activityId), query))
on('GET /activity/activityrole/permissions/:id', (_call, id) => {
  const { permissionMenuIds, moduleCodes, permCodes } = memberOfRole(id)
  return { menuIds: permissionMenuIds, moduleCodes, permCodes }
})
on('POST /activity/activityrole/update', ({ body }) => {
  // The member goes first, so an error there leaves the rule alone. The rule is then replaced
  // whole, so the body has to bring all three fields.
  changeMember(body)
  const { commissionType, rate, fixedAmount } = body
  rules.value[body.id] = { commissionType, rate, fixedAmount }
})

on('GET /activity/commission/payment-logs/:id', (_call, id) => ({
  paymentLogs: payments.value.filter(({ activityId }) => activityId === id),
}))
/** Sent twice, it counts twice. */
function pay(call: Call, fields: Call['body']) {
  const { realName, username } = userOf(call)
  // Set here, overriding what was sent. The conference comes from the outer body, also for the
  // entries of a batch.
  const now = { paymentTime: stamp(), operatorName: realName || username }
  payments.value.unshift(payment(call.body.activityId, { ...fields, ...now }))
  noteBooks(call, String(call.body.activityId), '发放提成', fields.remarks)
}
on('POST /activity/commission/pay-individual', (call) => pay(call, call.body))
// Entries are booked one by one, so the last sent ends up in front, and an error halfway leaves
// the earlier ones booked.
on('POST /activity/commission/direct-pay', (call) => {
  call.body.payments.forEach((one: Call['body']) => pay(call, one))
})
