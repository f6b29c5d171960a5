/*
 * Turns raw rows of staff and payment logs into the records that commissions are computed from,
 * and a member's rule into form texts and back. A rule is either a share or a fixed amount, and
 * the value that isn't in force is held at 0, so shares can be summed over mixed members. An edit
 * goes through `toRuleForm`, then `ruleFault`, and once that is empty through `ruleIn`;
 * `commissionRoleUpdate` lays the change over the raw record. Logs come in several shapes, so
 * their fields are read through fallbacks.
 */
import { normalizeId } from '@/services/format/id.ts'
import { staffRoleLabel, type Lamp } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { readNumber, round, round2, toNumberOr, yuan } from '@/services/format/number.ts'
import { countOf, firstTextOf, flagOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { grantsAsRead } from '@/stores/access/staffGrants.ts'
import { normalizeRate, toRatePercent } from '../books/deliveryGrades.ts'

// ---------- Who gets what ----------

// `commissionType`
export const BY_SHARE = 0
export const FIXED_SUM = 1

/** A share of what is distributed, or a fixed amount whatever the profit is */
export interface CommissionRule {
  /** The amount of the other one is 0 */
  commissionType: number
  /** 0 to 1 */
  rate: number
  fixedAmount: number
}
export type CommissionRole = ReturnType<typeof toCommissionRole>

/**
 * Rates may come as 40 or as 0.4: both end up as the share 0.4. The rule's fields lie flat on the
 * role, so a role can be passed wherever a `CommissionRule` is wanted.
 */
export function toCommissionRole(row: Row) {
  const { username, realName, mobile, workPlace } = textsOf(
    row,
    'username',
    'realName',
    'mobile',
    'workPlace',
  )
  // A row without a usable role number counts as 5, and gets that number's label and scheme rule.
  const roleId = toNumberOr(row.roleId, 5)
  const isFixed = isOne(row.commissionType)
  const rule: CommissionRule = {
    commissionType: flagOf(row.commissionType),
    rate: isFixed ? 0 : normalizeRate(row.rate),
    fixedAmount: isFixed ? round2(countOf(row.fixedAmount)) : 0,
  }
  return {
    ...rule,
    id: normalizeId(row.id),
    userId: normalizeId(row.userId),
    // Whoever was invited by number signs in with it
    username: (isMobile(username) && realName) || username || realName || '工作人员',
    /** What a payment may be noted under */
    names: [username, realName, mobile].filter(Boolean),
    roleId,
    roleTypeName: textOf(row.roleTypeName) || staffRoleLabel(roleId),
    workPlace,
    /** 1 takes part, and may work at the conference at all */
    status: flagOf(row.status),
    commissionPaidStatus: flagOf(row.commissionPaidStatus),
  }
}

/**
 * Leaves out the rest of what is passed in: a whole role gives back its three rule fields.
 */
export const ruleOf = ({ commissionType, rate, fixedAmount }: CommissionRule): CommissionRule => ({
  commissionType,
  rate,
  fixedAmount,
})

/** "30.0%"; a sum of shares may lie above 100 % */
export const formatCommissionRate = (rate: number) => `${round(100 * rate, 1).toFixed(1)}%`

export const ruleWords = ({ commissionType, rate, fixedAmount }: CommissionRule) =>
  commissionType === FIXED_SUM ? `固定包干 ${yuan(fixedAmount)}` : `比例分成 ${formatCommissionRate(rate)}`

/** Null for what is no percentage from 0 to 100 */
export function percentToRate(text: string): number | null {
  // What can't be read becomes NaN, which fails both comparisons and so ends as null. "12.5" gives
  // 0.125, and full-width digits are read too. Four decimals of a share are two of a percentage.
  const percent = readNumber(text) ?? NaN
  return percent >= 0 && percent <= 100 ? round(percent / 100, 4) : null
}

/**
 * The record as it is now, but for the `change`: saving replaces all of it, the member's grants and access included.
 */
export function commissionRoleUpdate(record: Row, change: Row, grants: Row): Row {
  const { menuIds, moduleCodes, permCodes } = grants
  // One list among the three is enough to show that grants were read. An answer with none, such as
  // `{ msg: 'success' }`, stops here: writing on would replace the member's access with nothing.
  if (![menuIds, moduleCodes, permCodes].some(Array.isArray)) throw new Error('未读到现有授权，已取消写入')
  // Taken from the raw row, not from a `CommissionRole`: a stored rate of 30 goes back as 30,
  // unless `change` has another. `grantsAsRead` is spread last, so a `change` can't override what
  // it returns.
  const { id, activityId, rate, workPlace, status, better, commissionType, fixedAmount } = record
  return {
    id,
    activityId,
    rate,
    workPlace,
    status,
    better,
    commissionType,
    fixedAmount,
    ...change,
    ...grantsAsRead({ permissionMenuIds: menuIds, moduleCodes, permCodes }),
  }
}

// ---------- A member's rule, edited ----------

export interface RuleForm {
  status: number
  workPlace: string
  commissionType: number
  /**
   * As typed, in percent: "12.5" stands for a rate of 0.125
   */
  percent: string
  fixedAmount: string
}

export const toRuleForm = ({ status, workPlace, commissionType, rate, fixedAmount }: CommissionRole) => ({
  status,
  workPlace,
  commissionType,
  percent: String(toRatePercent(rate, 2)),
  fixedAmount: String(fixedAmount),
})

/**
 * Checks just the value in force. Leftover text in the other field doesn't block saving, as
 * `ruleIn` writes 0 for it.
 */
export function ruleFault({ commissionType, percent, fixedAmount }: RuleForm): string {
  if (commissionType === BY_SHARE)
    return percentToRate(percent) === null ? '请输入 0 ~ 100 之间的分成比例' : ''
  // Empty or unreadable text becomes NaN, and NaN >= 0 is false; 0 itself is allowed.
  return (readNumber(fixedAmount) ?? NaN) >= 0 ? '' : '请输入大于等于 0 的固定金额'
}

/** Of a form without a fault */
export const ruleIn = ({ commissionType, percent, fixedAmount }: RuleForm): CommissionRule => ({
  commissionType,
  rate: commissionType === BY_SHARE ? percentToRate(percent)! : 0,
  fixedAmount: commissionType === FIXED_SUM ? round2(readNumber(fixedAmount)!) : 0,
})

// ---------- What was paid ----------

export const commissionPaymentMethods = [
  { value: 'system', label: '系统发放' },
  { value: 'bank_transfer', label: '银行转账' },
  { value: 'cash', label: '现金发放' },
  { value: 'other', label: '其他方式' },
]
/**
 * Keyed by the lower-cased method of a log. Cash is worded more briefly here than in the choices
 * above; an unknown method gives an empty text.
 */
const methodsInLogs: Record<string, string> = {
  ...Object.fromEntries(commissionPaymentMethods.map(({ value, label }) => [value, label])),
  cash: '现金',
}

export const paymentStates: Record<number, Lamp> = {
  0: { label: '待发放', tone: 'warn' },
  1: { label: '已发放', tone: 'ok' },
  2: { label: '发放失败', tone: 'danger' },
}

/**
 * A fixed sum without an amount is still named as one. A share of 0 says nothing, so the work
 * place stands in for it.
 */
function ruleText(log: Row, workPlace: string): string {
  const fixedAmount = countOf(log.fixedAmount)
  if (isOne(log.commissionType)) return fixedAmount ? `固定金额 ${yuan(fixedAmount)}` : '固定金额'
  const rate = normalizeRate(log.commissionRatio)
  return rate ? `比例 ${formatCommissionRate(rate)}` : workPlace
}

export type CommissionPaymentLog = ReturnType<typeof toPaymentLog>

export function toPaymentLog(log: Row) {
  const { actualPayment, calculatedCommission, amount, payAmount } = log
  // `??` steps over null and undefined but keeps 0: an `actualPayment` of 0 beside a calculated
  // 2640 is read as 0 paid, with 2640 kept in `calculated`.
  const paid = round2(toNumberOr(actualPayment ?? calculatedCommission ?? amount ?? payAmount, 0))
  // Older logs have none: they were written once the money had gone
  const status = toNumberOr(log.paymentStatus, 1)
  // An unknown status borrows the lamp of 0, and since `isPaid` needs exactly 1, its amount counts
  // as not paid.
  const { label, tone } = paymentStates[status] ?? paymentStates[0]!
  const workPlace = textOf(log.workPlace)
  // Role type 0 is a real one, so truthiness won't do; and `Number(null)` is 0, which would label
  // a log without a role as that type.
  const hasRole = log.roleType !== null && log.roleType !== undefined
  return {
    ...textsOf(log, 'operatorName', 'paymentReference'),
    id: normalizeId(log.id),
    roleId: normalizeId(log.roleId),
    userId: normalizeId(log.userId),
    name: firstTextOf(log, 'username', 'staffName') || '会务成员',
    roleLabel: textOf(log.roleTypeName) || (hasRole ? staffRoleLabel(Number(log.roleType)) : ''),
    workPlace,
    amount: paid,
    calculated: round2(toNumberOr(calculatedCommission, paid)),
    isPaid: status === 1,
    state: { label: textOf(log.paymentStatusName) || label, tone },
    method: methodsInLogs[textOf(log.paymentMethod).toLowerCase()] ?? '',
    rule: ruleText(log, workPlace),
    time: firstTextOf(log, 'paymentTime', 'createTime', 'createOn', 'payTime'),
    remark: firstTextOf(log, 'remarks', 'remark'),
  }
}
