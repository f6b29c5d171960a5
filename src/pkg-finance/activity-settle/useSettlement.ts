import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getActivity } from '@/services/api/activities.ts'
import { getEvaluationOverall } from '@/services/api/evaluation.ts'
import {
  getActivitySettleAnalysis,
  listActivitySettles,
  listCommissionPaymentLogs,
  listCommissionRoles,
} from '@/services/api/settlement.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { unlessDenied } from '@/services/request.ts'
import { normalizeRate } from '../books/deliveryGrades.ts'
import { toActivitySettle, toInvoiceLog } from '../books/settleSheets.ts'
import { useBooksLock } from '../books/useBooksLock.ts'
import { toCommissionRole, toPaymentLog } from './commissionRecords.ts'
import { computeSettleLedgerTotals, type Ledger } from './ledger.ts'
import { useEvaluation } from './useEvaluation.ts'

const tabs = ['settle', 'evaluation', 'commission'] as const
export type SettleTab = (typeof tabs)[number]

interface Question {
  activityId: string
  at: string
}

/** Sheets and sums belong together: with one of them missing, the profit would follow another formula. */
async function readLedger({ activityId, at }: Question): Promise<Ledger> {
  const logs = new Map<string, Row>()
  const [rows, analysis] = await Promise.all([
    readAll(
      async (where) => {
        const { page } = await listActivitySettles({ activityId, ...where }, at)
        // Each page may bring the logs of all sheets
        for (const log of rowsOf(page?.invoiceLogs)) logs.set(String(log.id), log)
        return page
      },
      ({ id }) => String(id),
      200,
    ),
    getActivitySettleAnalysis({ activityId }, at),
  ])
  return {
    sheets: rows.map(toActivitySettle),
    invoiceLogs: [...logs.values()].map(toInvoiceLog),
    analysis: rowsOf(analysis.result ?? analysis.data),
  }
}

/** What the server sums up of the scores. Nothing, too, for those whom it refuses them: then they count as unrated */
async function readQuality({ activityId, at }: Question) {
  const reply = await unlessDenied(getEvaluationOverall(activityId, at))
  return { summary: reply?.summary ?? reply?.data ?? undefined }
}

/** The share of the profit that goes to the staff, 0 to 1 */
export async function readProfitRate({ activityId, at }: Question) {
  const { activity, data } = await getActivity(activityId, at)
  const record: Row | undefined = activity ?? data
  if (!record) throw new Error('未读到会议资料，请重试')
  return normalizeRate(record.rate)
}

/** The ratio as well: with it missing, everybody would get nothing, and be marked as paid. */
async function readCommissions({ activityId, at }: Question) {
  const [profitRate, staff, payments] = await Promise.all([
    readProfitRate({ activityId, at }),
    listCommissionRoles(activityId, at),
    listCommissionPaymentLogs(activityId, at),
  ])
  return {
    profitRate,
    roles: rowsOf(staff.page?.list).map(toCommissionRole),
    paymentLogs: rowsOf(payments.paymentLogs).map(toPaymentLog),
  }
}

/** The settlement of one conference: all its tabs read the same figures. */
function createSettlement() {
  const page = usePage({ start: reload, pull: reload })
  const question = () => ({ activityId: page.activityId, at: page.at })

  const ledger = useLoad(readLedger, question)
  const quality = useLoad(readQuality, question)
  const commissions = useLoad(readCommissions, question)
  const lock = useBooksLock(question, () => ledger.reload({ quiet: true }))
  const totals = computed(() => ledger.value && computeSettleLedgerTotals(ledger.value))
  const evaluation = useEvaluation({ page, quality, netProfit: () => totals.value?.basicProfit })

  const mayPay = computed(() => page.may('exhibitor_biz:commission'))
  watch(mayPay, (may) => may && page.ready && commissions.reload({ quiet: true }))

  const asked = page.query.tab?.trim().toLowerCase()
  const chosen = ref(tabs.find((one) => one === asked) ?? 'settle')

  async function reload() {
    await Promise.all([
      ledger.reload(),
      ...[quality, lock.state, evaluation].map((part) => part.reload({ quiet: true })),
      mayPay.value && commissions.reload({ quiet: true }),
    ])
  }

  return reactive({
    page,
    ledger,
    /** Absent until the ledger has loaded */
    totals,
    /** `value` absent: unknown. `value.summary` absent: not rated */
    quality,
    lock,
    evaluation,
    /** Loaded only for those who may see them */
    commissions,
    /** Who sees and pays commissions */
    mayPay,
    tab: computed({
      get: () => (chosen.value === 'commission' && !mayPay.value ? 'settle' : chosen.value),
      set: (tab: SettleTab) => void (chosen.value = tab),
    }),
    reload,
  })
}

export type Settlement = ReturnType<typeof createSettlement>

export const { start: startSettlement, use: useSettlement } = sharedByPage(createSettlement)
