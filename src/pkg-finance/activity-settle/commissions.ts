/*
 * Works out what a conference can distribute to its staff, applies ready-made rules to them, and
 * prepares payments for sending. `computeCommissionOverview` gives the totals that both payment
 * builders rely on, so it has to run first, on the same roles and logs. The builders refuse with
 * an error in words, or return a payload along with warnings about earlier payments and an
 * exceeded pool. The quality gate stands apart: it reads the scoring summary and says whether
 * paying needs a confirmation. Nothing here sends or stores anything; schemes return new records.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { readNumber, round, round2, toNumberOr, yuan } from '@/services/format/number.ts'
import { isOne, type Row } from '@/services/format/record.ts'
import { scoringWords } from '../books/deliveryGrades.ts'
import {
  BY_SHARE,
  FIXED_SUM,
  formatCommissionRate,
  type CommissionPaymentLog,
  type CommissionRole,
  type CommissionRule,
} from './commissionRecords.ts'

/** A paid member's rule stays as it is, and nobody is paid twice. */
export const isCommissionPaid = (
  { id, commissionPaidStatus }: CommissionRole,
  logs: CommissionPaymentLog[],
) => commissionPaidStatus === 1 || logs.some(({ roleId, isPaid }) => isPaid && roleId === id)

/**
 * A share depends on the pool and is 0 when that is 0; a fixed amount is due in full even in a
 * loss. Without taking part, neither gives anything.
 */
export function roleCommissionAmount(
  { status, commissionType, rate, fixedAmount }: CommissionRule & { status: number },
  distributableProfit: number,
): number {
  if (status !== 1) return 0
  return commissionType === FIXED_SUM ? fixedAmount : round2(distributableProfit * rate)
}

/**
 * Sums over whoever is passed in, so callers filter first. Members with a fixed amount have a rate
 * of 0 and add nothing. Four decimals take away floating-point noise, which could otherwise lift
 * an exact 100 % above the limit of 1.
 */
const sharesOf = (roles: CommissionRole[]) =>
  round(
    roles.reduce((sum, { rate }) => sum + rate, 0),
    4,
  )
const takesPart = ({ status }: CommissionRole) => status === 1
const sumOf = (amounts: number[]) => round2(amounts.reduce((sum, amount) => sum + amount, 0))

// ---------- What the conference distributes ----------

interface Basis {
  /** What the client pays towards the costs, the costs, and the service fees */
  profitBase: { clientPrice: number; totalExpense: number; servicePrice: number }
  /**
   * The part of the profit that is distributed, as a fraction: 0.3 of 22,000 is 6600
   */
  profitRate: number
  roles: CommissionRole[]
  paymentLogs: CommissionPaymentLog[]
}
export type CommissionOverview = ReturnType<typeof computeCommissionOverview>

export function computeCommissionOverview({ profitBase, profitRate, roles, paymentLogs }: Basis) {
  const totalProfit = round2(profitBase.clientPrice - profitBase.totalExpense + profitBase.servicePrice)
  // A loss makes the pool 0, not negative: otherwise shares would come out as negative amounts.
  const distributableProfit = round2(Math.max(0, totalProfit) * profitRate)
  const staff = roles.filter(takesPart)
  const unpaid = staff.filter((role) => !isCommissionPaid(role, paymentLogs))
  const dueTo = (some: CommissionRole[]) =>
    sumOf(some.map((role) => roleCommissionAmount(role, distributableProfit)))

  // Failed and waiting logs are left out; what counts is the amount really paid, not the
  // calculated one.
  const paidIn = (logs: CommissionPaymentLog[]) =>
    sumOf(logs.filter(({ isPaid }) => isPaid).map(({ amount }) => amount))
  /** Whoever no longer takes part keeps what they got: it isn't there to be given out again. */
  const toOthers = paymentLogs.filter(({ roleId }) => roleId && !staff.some(({ id }) => id === roleId))

  const totalRatio = sharesOf(staff)
  const configurationValid = totalRatio <= 1
  // Includes paid members, at what their rule gives. That is why `remainingProfit` takes off just
  // the payments to others besides: taking off all that was paid would count these members twice.
  const estimatedTotal = dueTo(staff)
  return {
    totalProfit,
    profitRate,
    distributableProfit,
    totalRatio,
    configurationValid,
    estimatedTotal,
    validationMessage: !configurationValid
      ? `分成比例总和为 ${formatCommissionRate(totalRatio)}，超过 100% 上限，请调低后保存`
      : totalProfit < 0
        ? '本场会议当前为亏损状态，按比例提成金额为 0'
        : '分成比例配置合理',
    paidTotal: paidIn(paymentLogs),
    pendingTotal: dueTo(unpaid),
    remainingProfit: round2(distributableProfit - estimatedTotal - paidIn(toOthers)),
    unpaidCount: unpaid.length,
  }
}

// ---------- Schemes: a rule for each post ----------

const share = (rate: number): CommissionRule => ({ commissionType: BY_SHARE, rate, fixedAmount: 0 })
const fixed = (fixedAmount: number): CommissionRule => ({ commissionType: FIXED_SUM, rate: 0, fixedAmount })

/**
 * Keyed by `roleId`; a post without a rule of its own gets `others`
 */
type ByPost = { others: CommissionRule; [roleId: number]: CommissionRule }
/**
 * A rule is for each member, not split within a post: two members of post 0 and one of post 4
 * under `standard` ask for 0.4 + 0.4 + 0.3 = 1.1, which the overview then reports as above 100 %.
 */
const schemes = {
  standard: {
    0: share(0.4),
    4: share(0.3),
    1: share(0.1),
    2: share(0.1),
    3: share(0.1),
    others: share(0.05),
  },
  salesHeavy: { 0: share(0.3), 4: share(0.5), 3: share(0.1), others: share(0.05) },
  controllerHeavy: { 0: share(0.6), 4: share(0.2), 3: share(0.1), others: share(0.05) },
  fixedAllowance: { 0: fixed(3000), 4: fixed(2000), 3: fixed(1500), 5: fixed(500), others: fixed(1000) },
} satisfies Record<string, ByPost>
export type SchemeKey = keyof typeof schemes | 'equalRatio'

export const commissionTemplates: { key: SchemeKey; label: string; desc: string }[] = [
  { key: 'standard', label: '标准会务', desc: '主控40% / 业务30% / 技术10% / 学员专家10%' },
  { key: 'salesHeavy', label: '招商倾斜', desc: '主控30% / 业务50% / 技术10%' },
  { key: 'controllerHeavy', label: '主控统筹', desc: '主控60% / 业务20% / 技术10%' },
  { key: 'fixedAllowance', label: '固定包干', desc: '主控3000 / 业务2000 / 技术1500 / 兼职500元' },
  { key: 'equalRatio', label: '全员平分', desc: '按已参与分成人数平均分配比例池' },
]

/** Rounded down, in whole ten-thousandths: together they never ask for more than there is. */
function equalShare(all: CommissionRole[], targets: number): CommissionRule {
  // `all` are the paid members, whose shares are already taken. Should these exceed 1, the others
  // get 0 rather than a negative share.
  const free = Math.max(0, 1 - sharesOf(all))
  // Rounding comes before the division because floating-point noise just below a whole number
  // would cost a ten-thousandth in `floor`. With no targets the division gives no usable rate, but
  // then nobody receives the rule either.
  return share(Math.floor(Math.round(free * 10_000) / targets) / 10_000)
}

/** Changes those who take part and aren't paid yet; the others stay the same records. */
export function applyCommissionScheme(
  roles: CommissionRole[],
  key: SchemeKey,
  paymentLogs: CommissionPaymentLog[],
) {
  const isPaid = (role: CommissionRole) => isCommissionPaid(role, paymentLogs)
  const staff = roles.filter(takesPart)
  const targets = staff.filter((role) => !isPaid(role))
  const scheme: ByPost =
    key === 'equalRatio' ? { others: equalShare(staff.filter(isPaid), targets.length) } : schemes[key]
  // Targets are matched by identity, so they must be the very objects of `roles`. The scheme's
  // rule brings all three fields, so nothing of the old rule stays behind: a fixed amount becomes
  // 0 under a share.
  const updated = roles.map((role) =>
    targets.includes(role) ? { ...role, ...(scheme[role.roleId] ?? scheme.others) } : role,
  )
  return { updated, affectedCount: targets.length }
}

// ---------- Quality comes first ----------

export interface QualityGateState {
  status: 'unrated' | 'in_progress' | 'low_score' | 'warning' | 'qualified'
  scoreText: string
  gradeText: string
  statusText: string
  advice: string
  tone: Tone
  /** Paying needs a word of its own */
  requiresOverrideConfirm: boolean
  gateAlertTitle: string
  gateAlertBody: string
}

/** Whether the delivery was good enough to pay for. It never forbids: it asks. */
export function qualityGateOf(summary?: Row): QualityGateState {
  const isCompleted = isOne(summary?.isCompleted)
  const rate = toNumberOr(summary?.scoreRate, 0)
  // Scores come as a fraction or as a percentage: 0.85 and 85 are both 85 %, and exactly 1 is read
  // as 100 %.
  const percent = rate <= 1 ? rate * 100 : rate
  // The limits below compare this whole number, while `scoreText` keeps a decimal: 79.49 is shown
  // as "79.5%" but judged as 79.
  const whole = round(percent)
  const scoreText = `${round(percent, 1).toFixed(1)}%`
  const asks = { requiresOverrideConfirm: true, gateAlertTitle: '质量风控门禁提示' }
  const passes = { scoreText, requiresOverrideConfirm: false, gateAlertTitle: '', gateAlertBody: '' }

  // A score of 0 isn't a missing one: it counts as begun and goes on to the next case.
  if (!isCompleted && (summary?.scoreRate ?? null) === null)
    return {
      ...asks,
      status: 'unrated',
      scoreText: scoringWords.open,
      gradeText: '待评定',
      statusText: '未开始评分',
      tone: 'slate',
      advice: '建议先完成质量评分后再核发提成',
      gateAlertBody:
        '本场会议尚未完成会务质量综合评分，直接发放提成可能遗漏交付质量考核。是否确认特批放行继续发放？',
    }
  if (!isCompleted)
    return {
      ...asks,
      status: 'in_progress',
      scoreText,
      gradeText: '评分进行中',
      statusText: '评分未完成',
      tone: 'warn',
      advice: '质保评分尚未完结，发放前需主管特批确认',
      gateAlertBody: `本场会议质量评分尚在进行中（当前 ${scoreText}），是否确认特批放行继续发放提成？`,
    }
  // From here on the scoring is completed, and one without a rate counts as 0 and lands here. This
  // is the one completed case that asks for confirmation.
  if (whole < 60)
    return {
      ...asks,
      status: 'low_score',
      scoreText,
      gradeText: '瑕疵预警 (C)',
      statusText: '低于 60% 警戒线',
      tone: 'danger',
      advice: '交付评分低于 60%，存在扣罚风险，需特批放行',
      gateAlertTitle: '低分质检风控提醒',
      gateAlertBody: `本场会议综合质量评分仅为 ${scoreText}（低于 60% 交付标线），存在交付扣罚风险。是否确认特批放行发放？`,
    }
  // 60 to 79: advice is given, but paying goes on without a question. The grade changes at 75
  // within the same status.
  if (whole < 80)
    return {
      ...passes,
      status: 'warning',
      statusText: '质保待复核',
      tone: 'warn',
      gradeText: whole >= 75 ? '达标交付 (B)' : '瑕疵预警 (C)',
      advice: '低于 80% 优质标准，建议核对交付情况后发放',
    }
  return {
    ...passes,
    status: 'qualified',
    statusText: '质量达标 · 准予核发',
    tone: 'ok',
    gradeText: whole >= 95 ? '卓越交付 (A+)' : whole >= 85 ? '优质交付 (A)' : '达标交付 (B+)',
    advice: whole >= 95 ? '高满意度交付，建议全额核发' : '符合验收交付标准，准予全额核发',
  }
}

// ---------- Payments ----------

interface Terms {
  activityId: string
  /**
   * Must be computed from the `roles` and `paymentLogs` given beside it: the pool and the paid
   * total come from here, the payees from there.
   */
  overview: CommissionOverview
  /**
   * All of the conference, those who don't take part included: a paid log whose role isn't in here
   * is taken for a former one.
   */
  roles: CommissionRole[]
  paymentLogs: CommissionPaymentLog[]
  paymentMethod: string
  remarks: string
}
export interface ReadyPayment {
  ok: true
  payees: Payee[]
  totalAmount: number
  payload: Row
  /** What some of them got before, in words */
  paidBefore: string
  /** By how much more is paid out than there is, in words */
  excess: string
}
export type Payment = ReadyPayment | { ok: false; error: string }
type Payee = ReturnType<typeof payeeOf>

const refused = (error: string): Payment => ({ ok: false, error })

/**
 * Both the record shown and the one sent. What is paid starts out equal to what is due; a single
 * payment overrides `actualPayment` alone, so the difference stays visible in the payload.
 */
function payeeOf(role: CommissionRole, { overview, paymentMethod, remarks }: Terms) {
  const calculatedCommission = roleCommissionAmount(role, overview.distributableProfit)
  return {
    roleId: role.id,
    userId: role.userId,
    username: role.username,
    roleType: role.roleId,
    workPlace: role.workPlace,
    commissionType: role.commissionType,
    commissionRatio: role.rate,
    fixedAmount: role.fixedAmount,
    calculatedCommission,
    actualPayment: calculatedCommission,
    paymentMethod,
    remarks,
  }
}

/**
 * Whoever was taken off the conference and added again has a new role: what they got stands under the old one. Older logs
 * don't say whose account it was; a name may be a namesake's.
 */
function wordsOfPaidBefore(payees: Payee[], { roles, paymentLogs }: Terms): string {
  // Payments under roles still in the list are left out, whoever they belong to. Logs without a
  // role id do count here, unlike in `remainingProfit`, as they may be a payee's.
  const toFormer = paymentLogs.filter(
    ({ roleId, isPaid }) => isPaid && !roles.some(({ id }) => id === roleId),
  )
  const sumTo = (isTheirs: (log: CommissionPaymentLog) => boolean) =>
    sumOf(toFormer.filter(isTheirs).map(({ amount }) => amount))
  const sentences = payees.flatMap(({ roleId, userId, username }) => {
    const names = roles.find(({ id }) => id === roleId)?.names
    // Certain when the account is the same, whatever name the log has.
    const sure = sumTo((log) => !!userId && log.userId === userId)
    // Names are compared when the payee or the log has no account. With two known accounts a
    // shared name proves nothing, and no log can be counted in both sums.
    const likely = sumTo((log) => !(userId && log.userId) && !!names?.includes(log.name))
    return [
      sure && `「${username}」移出本场前已发放 ${yuan(sure)}。`,
      likely && `「${username}」此前已发放 ${yuan(likely)}，请核对是否为同一人。`,
    ]
  })
  // Sums of 0 leave a 0 instead of a sentence and are filtered out. Two payees shown under one
  // name may produce the same sentence, which is said once.
  return [...new Set(sentences)].filter(Boolean).join('')
}

/**
 * Shared end of both builders, called once their checks have passed. `content` is the payee itself
 * for a single payment, or the list under `payments` for a direct one.
 */
function ready(terms: Terms, payees: Payee[], content: Row): ReadyPayment {
  const { activityId, overview, roles } = terms
  const { totalProfit, distributableProfit, profitRate, paidTotal } = overview
  const totalAmount = sumOf(payees.map(({ actualPayment }) => actualPayment))
  // All that was paid so far plus this payment, against the pool: 2000 + 4601 − 6600 is ¥1.00 too
  // much. It ends as a warning and doesn't refuse the payment.
  const excess = round2(paidTotal + totalAmount - distributableProfit)
  return {
    ok: true,
    payees,
    totalAmount,
    payload: {
      activityId,
      totalProfit,
      distributableProfit,
      profitDistributionRatio: profitRate,
      ...content,
    },
    paidBefore: wordsOfPaidBefore(payees, terms),
    // Two halves of ¥0.01 are ¥0.02: each share may be rounded up by half a cent
    excess: totalAmount > 0 && excess > roles.length / 200 ? `发放后将超出利润池 ${yuan(excess)}。` : '',
  }
}

/** `actualPayment` as it was typed: it may be more or less than what is due. */
export function buildIndividualPayment(
  terms: Terms & { role: CommissionRole; actualPayment: string },
): Payment {
  const { role, overview } = terms
  // Empty or unreadable text becomes NaN, which the `>= 0` check below refuses; 0 passes.
  const typed = readNumber(terms.actualPayment) ?? NaN
  if (!role.id || !role.userId) return refused('人员角色信息不完整，无法发放')
  if (role.status !== 1) return refused('该人员未开启参与分成')
  if (!(typed >= 0)) return refused('实发金额必须为大于等于 0 的数字')
  // Rounded before the check for a loss, so 0.004 counts as 0 there. What is checked is also what
  // is sent.
  const actualPayment = round2(typed)
  // Fixed amounts don't depend on the profit and may still be paid one by one in a loss.
  if (role.commissionType === BY_SHARE && overview.totalProfit < 0 && actualPayment > 0)
    return refused('当前会议亏损，按比例提成不可发放正金额')
  const payee = { ...payeeOf(role, terms), actualPayment }
  return ready(terms, [payee], payee)
}

/** Everybody who isn't paid yet gets what is due. */
export function buildDirectPayment(terms: Terms): Payment {
  const { overview, roles, paymentLogs } = terms
  // Shares above 100 % would hand out more than the pool, so nothing is paid to all until they are
  // lowered. The overview already has the words for it.
  if (!overview.configurationValid) return refused(overview.validationMessage)
  // A profit of exactly 0 gets through: shares are then 0, and fixed amounts are paid.
  if (overview.totalProfit < 0)
    return refused('会议总利润为负，后端不支持一键批量发放，固定包干人员请逐笔发放')
  const payees = roles
    .filter((role) => takesPart(role) && !isCommissionPaid(role, paymentLogs))
    .map((role) => payeeOf(role, terms))
  // An empty list is refused, so a payload for all has at least one payee.
  return payees.length ? ready(terms, payees, { payments: payees }) : refused('当前没有待发放的参与分成人员')
}
