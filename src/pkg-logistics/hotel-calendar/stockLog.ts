/*
 * Turns a raw stock log row into the texts a list shows. toStockLog takes the row, tries a second
 * column name where the first has nothing, and calls stockChangeLabel for the kind of change.
 * whoAndWhy works on the finished log, not on the row.
 */
import { formatDateTime } from '@/services/format/date.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { dayOf } from '../lodging/hotelRecords.ts'

const changes: Record<string, string> = {
  INIT: '初始化库存',
  SET: '设为指定数',
  ADD: '增加房量',
  SUBTRACT: '扣减房量',
  PRICE: '仅调整价格',
  OCCUPY: '下单占房',
  RELEASE: '取消/退款释房',
  TRANSFER_IN: '池间调入',
  TRANSFER_OUT: '池间调出',
}
/**
 * Upper case comes first, so "add" and "ADD" both give 增加房量. An unknown "foo" is shown as "FOO",
 * and an empty code as 库存变动.
 */
function stockChangeLabel(code: unknown) {
  const text = textOf(code).toUpperCase()
  return changes[text] ?? (text || '库存变动')
}

/** Why a day has other rooms or prices than before. */
export type StockLog = ReturnType<typeof toStockLog>

/**
 * The ?? moves on to the second name only for null or undefined, so a delta of 0 still wins over
 * changeNumber. The time uses || and so skips an empty text as well.
 */
export const toStockLog = (row: Row) => ({
  ...textsOf(row, 'roomName', 'orderSn', 'operatorName', 'remark'),
  id: normalizeId(row.id),
  change: stockChangeLabel(row.opType ?? row.op),
  time: formatDateTime(textOf(row.createOn) || textOf(row.createTime)),
  stockDate: dayOf(row.stockDate) || '-',
  delta: textOf(row.delta ?? row.changeNumber) || '-',
  left: textOf(row.afterSpare ?? row.afterSpareNumber) || '-',
})

/**
 * Without an order the && hands on the empty text, so 单号 doesn't stand there alone.
 */
export const whoAndWhy = ({ orderSn, operatorName, remark }: StockLog) =>
  joined(orderSn && `单号 ${orderSn}`, operatorName, remark)
