import { round2, yuan } from '@/services/format/number.ts'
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

/** Service fees, cancelled and refunded sheets ask nobody for money. */
const isAsked = (sheet: ActivitySettle) =>
  isIncomeSettle(sheet) && sheet.settleType !== SERVICE_FEE && !isOverSettle(sheet)

const clientsOf = (asked: readonly ActivitySettle[]) => [
  ...new Set(asked.map(({ clientName }) => clientName).filter(Boolean)),
]
const receivableOn = (sheets: readonly ActivitySettle[]) =>
  round2(sheets.reduce((sum, { price }) => sum + price, 0))

/** What each client owes. Where no second one is named, sheets that name nobody are the first one's, too. */
export function debtsOf(sheets: readonly ActivitySettle[]): Debt[] {
  const asked = sheets.filter(isAsked)
  const names = clientsOf(asked)
  const isAlone = names.length < 2
  return (isAlone ? [names[0] ?? ''] : names).map((name) => {
    const own = asked.filter(({ clientName }) => isAlone || clientName === name)
    return {
      clientName: name,
      totalReceivable: receivableOn(own),
      totalReceived: round2(own.reduce((sum, { arrivePrice }) => sum + arrivePrice, 0)),
    }
  })
}

/** Sheets that name nobody may be another client's: whoever sends the letter looks them up first. */
export function namelessIn(sheets: readonly ActivitySettle[]): string {
  const asked = sheets.filter(isAsked)
  const nameless = asked.filter(({ clientName }) => !clientName)
  if (!nameless.length) return ''
  const counts = clientsOf(asked).length < 2 ? '含' : '不含'
  return `${counts} ${nameless.length} 笔未填客户单位的结算单，应收 ${yuan(receivableOn(nameless))}，请核对`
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
