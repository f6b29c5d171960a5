import { round2 } from '@/services/format/number.ts'
import type { Row } from '@/services/format/record.ts'
import { isIncomeSettle, isOverSettle, SERVICE_FEE, type ActivitySettle } from '../books/settleSheets.ts'
import { qualityAcceptanceText } from './quality.ts'
import type { PriceBankOption } from './useSettleOptions.ts'

// The letter that reminds a client of what is left to pay

export interface Debt {
  /** Empty: nobody is named */
  clientName: string
  totalReceivable: number
  totalReceived: number
}

/** What each client owes, by its own sheets. Service fees, cancelled and refunded sheets ask nobody for money. */
export function debtsOf(sheets: readonly ActivitySettle[]): Debt[] {
  const debts = new Map<string, Debt>()
  for (const sheet of sheets) {
    const { clientName, price, arrivePrice } = sheet
    if (!clientName || !isIncomeSettle(sheet) || sheet.settleType === SERVICE_FEE || isOverSettle(sheet))
      continue
    const { totalReceivable = 0, totalReceived = 0 } = debts.get(clientName) ?? {}
    debts.set(clientName, {
      clientName,
      totalReceivable: round2(totalReceivable + price),
      totalReceived: round2(totalReceived + arrivePrice),
    })
  }
  return [...debts.values()]
}

const plainYuan = (amount: number) => `¥${Math.max(0, round2(amount)).toFixed(2)}`

export function buildReconciliationLetter({
  activityName,
  debt: { clientName, totalReceivable, totalReceived },
  bank,
  summary,
}: {
  activityName: string
  debt: Debt
  bank?: PriceBankOption
  /** What is known of the delivery's quality */
  summary?: Row
}): string {
  const project = activityName.trim() || '本期学术会议'
  const { name, account, address } = bank ?? {}
  const due = Math.max(0, totalReceivable) - Math.max(0, totalReceived)
  return [
    '【会务结算对账与尾款催缴函】',
    `致：${clientName || '贵单位财务部'}`,
    `项目名称：${project}`,
    ...[qualityAcceptanceText(summary)].filter(Boolean),
    `合同应收总额：${plainYuan(totalReceivable)}`,
    `贵司已付履约款：${plainYuan(totalReceived)}`,
    `待结应付尾款：${plainYuan(due)}`,
    ...(name || account || address
      ? [
          '',
          '官方指定收款账户：',
          `收款户名：${name || '-'}`,
          `开户银行：${address || '-'}`,
          `银行账号：${account || '-'}`,
        ]
      : []),
    '',
    `请核对款项并在 3 个工作日内安排付款，汇款时请备注：【${project} 尾款】。如有账目疑问请随时与我司联系对账。`,
  ].join('\n')
}
