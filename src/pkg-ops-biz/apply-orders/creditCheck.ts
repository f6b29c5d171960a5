/*
 * Brings the AI's reading of a voucher into one set of texts and derives labels, tones and a
 * warning from it. `toCreditCheck` must come first: the other functions count on its "" for what
 * is absent, and the level lookups on its upper-case `matchLevel`.
 */
import { joined } from '@/services/format/facts.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { toNumberOr, yuan } from '@/services/format/number.ts'
import { textOf, type Row } from '@/services/format/record.ts'

/** What the AI read on a transfer voucher, and whether it fits the order. */
type CreditAiCheck = ReturnType<typeof toCreditCheck>

/**
 * The order's fields go before the task's. For texts an empty one gives way too, while for the
 * amount only null or undefined does.
 */
export function toCreditCheck(order: Row, task: Row) {
  const either = (name: string, ofTask: string) => textOf(order[name]) || textOf(task[ofTask])
  return {
    status: either('creditAiStatus', 'status'),
    matchLevel: either('creditAiMatchLevel', 'matchLevel').toUpperCase(),
    /** "" for none */
    amount: textOf(order.creditAiAmount ?? task.recognizedAmount ?? task.amount),
    transactionNo: either('creditAiTransactionNo', 'transactionNo'),
    payeeName: either('creditAiPayeeName', 'payeeName'),
    missingFields: either('creditAiMissingFields', 'missingFields'),
  }
}

/**
 * True as soon as one field has text, so a status alone is enough.
 */
export const isChecked = (check: CreditAiCheck) => Object.values(check).some(Boolean)

const matchLevels: Record<string, Lamp> = {
  MATCH: { label: 'AI 核验一致', tone: 'ok' },
  EXACT_MATCH: { label: 'AI 核验一致', tone: 'ok' },
  DUPLICATE: { label: '疑似重复凭证', tone: 'danger' },
  MISMATCH: { label: '金额/户名不符', tone: 'warn' },
  REVIEW: { label: '需人工复核', tone: 'warn' },
  NEED_REVIEW: { label: '需人工复核', tone: 'slate' },
}
/**
 * An unknown level is shown as its raw code, in the slate tone.
 */
export const creditMatchLevelLabel = (level: string) => matchLevels[level]?.label ?? level
export const creditMatchLevelTone = (level: string) => matchLevels[level]?.tone ?? 'slate'

const ocrStatuses: Record<string, string> = {
  SUCCESS: '识别完成',
  DONE: '识别完成',
  COMPLETED: '识别完成',
  PENDING: '识别中',
  RUNNING: '识别中',
  FAILED: '识别失败',
  ERROR: '识别失败',
}
/**
 * Upper-cased here because `toCreditCheck` leaves the status as it came; an unknown one is
 * returned unchanged.
 */
export const creditOcrStatusLabel = (status: string) => ocrStatuses[status.toUpperCase()] ?? status

/** What nobody may overlook before they approve it */
export function creditAlert(check: CreditAiCheck) {
  const { matchLevel, transactionNo, payeeName, missingFields } = check
  // An amount that is no number becomes 0, which the text below leaves out, so "¥0.00" isn't shown
  // as a reading.
  const amount = toNumberOr(check.amount, 0)
  if (matchLevel === 'DUPLICATE')
    return {
      ...({ tone: 'danger', title: '凭证重复风险告警（DUPLICATE）' } as const),
      text: transactionNo
        ? `AI 检测到流水号 ${transactionNo} 疑似与其他订单重复提交，请谨慎核验！`
        : 'AI 检测到该银行回单疑似重复提交，请核对银行流水后再审核！',
    }
  if (matchLevel === 'MISMATCH')
    return {
      ...({ tone: 'warn', title: '凭证核验不一致告警（MISMATCH）' } as const),
      text:
        joined(
          amount && `识别金额 ${yuan(amount)}`,
          payeeName && `收款方：${payeeName}`,
          missingFields && `缺失：${missingFields}`,
        ) || '凭证金额或收款户名与订单不匹配，请人工放大原图复核。',
    }
  // Other levels give no alert, those for a manual review included; they only have a label and a
  // tone.
  return undefined
}
