/*
 * Holds the forms for changing stock and prices, with the same steps for each: a function that
 * fills the form, one that names its first fault, and one that builds what is sent. The fault must
 * be asked for first, because the builders leave out amounts that can't be read without a word.
 * The forms with a count share the table of operations and the rule for counts that nobody typed.
 * Moving rooms between pools is part of the form of one day but has its own check and its own
 * message.
 */
import { addDays } from '@/services/format/date.ts'
import { joined, namesInQuestion } from '@/services/format/facts.ts'
import { textOf } from '@/services/format/record.ts'
import { amountsOf, faultIn, isAmount, readAmount } from './amounts.ts'
import { formatStockNumber, type StockCell } from './stockCells.ts'

/** Changes of the rooms on sale: of one day, of the days that were picked, of whole weeks. */

const operations = [
  { value: 'set', day: 1, label: '设为总量', asks: '目标总库存间数' },
  { value: 'add', day: 2, label: '增加房量', asks: '本次增加间数' },
  { value: 'subtract', day: 3, label: '减少房量', asks: '本次减少间数' },
  { value: 'set_spare', day: 4, label: '按余量设为', asks: '目标剩余可售间数' },
  { value: 'none', day: 0, label: '仅改价格', asks: '' },
] as const
export type StockOperation = (typeof operations)[number]['value']
export const stockOperations: readonly { value: StockOperation; label: string }[] = operations
/**
 * Never missing, as the type is made from the values of this same table.
 */
const operationOf = (value: StockOperation) => operations.find((one) => one.value === value)!
export const countLabel = (value: StockOperation) => operationOf(value).asks

/**
 * What the forms of a day, of picked days and of a range have in common, so that choosing an
 * operation works alike in all three.
 */
export interface Counted {
  operation: StockOperation
  count: string
  /** The count that nobody typed */
  filled: string
  remark: string
}

/**
 * Also serves as a mark: chooseOperation knows by this exact text that the remark came from a
 * quick change and may be removed.
 */
const STOPPED = '手机端一键止售'
export const quickChanges: { label: string; operation: StockOperation; count: string; remark?: string }[] = [
  { label: '-5 间', operation: 'subtract', count: '5' },
  { label: '-1 间', operation: 'subtract', count: '1' },
  { label: '+1 间', operation: 'add', count: '1' },
  { label: '+5 间', operation: 'add', count: '5' },
  { label: '余量清零止售', operation: 'set_spare', count: '0', remark: STOPPED },
]

/** What nobody typed was meant for the operation before: 20 in all aren't 20 more. */
export function chooseOperation(form: Counted, operation: StockOperation) {
  // Without this, choosing the current operation again would clear the count it was filled with.
  if (operation === form.operation) return
  // Equal texts mean that nobody typed: with '20' filled in, going from 'set' to 'add' empties
  // both, while a typed '18' stays.
  if (form.count === form.filled) form.count = form.filled = ''
  if (form.remark === STOPPED) form.remark = ''
  form.operation = operation
}

/**
 * The operation has to come first, since choosing it after the count is filled in would clear the
 * count and the remark again. The count is marked as filled, so the 5 of '+5 间' doesn't carry over
 * to another operation.
 */
export function changeQuickly(form: Counted, { operation, count, remark }: (typeof quickChanges)[number]) {
  chooseOperation(form, operation)
  form.count = form.filled = count
  if (remark) form.remark = remark
}

/**
 * 0 is a valid count; an empty, negative or unreadable one is missing. 'none' needs no count.
 */
const isCountMissing = ({ operation, count }: Counted) => operation !== 'none' && !isAmount(count)

// ---------- One day ----------

export const transferDirections = [
  { value: 'normal_to_whitelist', label: '普通房 → 白名单池' },
  { value: 'whitelist_to_normal', label: '白名单池 → 普通房' },
] as const

export type DayForm = ReturnType<typeof toDayForm>

/**
 * `count` and `filled` start out equal, which marks the count as not typed. A day without stock
 * proposes 10 rooms instead of its 0.
 */
export function toDayForm(cell: StockCell) {
  const count = cell.id ? formatStockNumber(cell.number) : '10'
  return {
    operation: 'set' as StockOperation,
    count,
    filled: count,
    remark: '',
    price: textOf(cell.price),
    bedPrice: textOf(cell.bedPrice),
    whitelistPrice: textOf(cell.whitelistPrice),
    whitelistNumber: textOf(cell.whitelistNumber),
    /** From one pool to the other */
    transfer: {
      direction: 'normal_to_whitelist' as (typeof transferDirections)[number]['value'],
      all: false,
      amount: '1',
      remark: '',
    },
  }
}

/**
 * A day without stock needs a price as well as a count. On one that has stock the prices may be
 * empty, but not unreadable.
 */
export function dayFault(form: DayForm, { id }: StockCell): string {
  const { price, bedPrice, whitelistPrice, whitelistNumber } = form
  const isMissing = isCountMissing(form)
  return faultIn(
    [
      [!id && (isMissing || !isAmount(price)), '补建库存需填写总间数与整间价'],
      [id && isMissing, '请填写目标间数'],
    ],
    price,
    bedPrice,
    whitelistPrice,
    whitelistNumber,
  )
}

/** `touched`: of a day that has stock, only a count that somebody changed is sent. */
export function dayChange(form: DayForm, cell: StockCell, touched: Set<string>) {
  const { price, bedPrice, whitelistPrice, whitelistNumber } = form
  // For a day with 20 rooms, an untouched form gives opType 0 and no number, so the total isn't
  // written again. A count changed to '18' gives opType 1 and number 18. Choosing 'none' gives 0
  // as well, which drops the number whatever the field says.
  const isCounted = !cell.id || touched.has('operation') || touched.has('count')
  const opType = isCounted ? operationOf(form.operation).day : 0
  return {
    ...(cell.id && { id: cell.id }),
    hotelActivityRoomId: cell.hotelActivityRoomId,
    stockDate: cell.stockDate,
    opType,
    ...amountsOf({ ...(opType && { number: form.count }), price, bedPrice, whitelistPrice, whitelistNumber }),
    ...(whitelistNumber.trim() && { whitelistOpType: 1 }),
    remark: form.remark.trim() || '手机端单元格快调',
  }
}

/**
 * Empty reads as null and becomes 0, and NaN is not greater than 0, so empty, unreadable and zero
 * amounts all end in the same fault.
 */
export const transferFault = ({ transfer: { all, amount } }: DayForm) =>
  all || Number(readAmount(amount)) > 0 ? '' : '请输入大于 0 的调拨间数'

/**
 * With `all` on there is no transferAmount at all, so a number left in the field can't contradict
 * it.
 */
export const transferChange = ({ transfer }: DayForm, { id, hotelActivityRoomId, stockDate }: StockCell) => ({
  id,
  hotelActivityRoomId,
  stockDate,
  transferDirection: transfer.direction,
  transferAllSpare: transfer.all,
  ...(!transfer.all && { transferAmount: readAmount(transfer.amount) }),
  remark: transfer.remark.trim() || '手机端池间调拨',
})

// ---------- The days that were picked ----------

export const quotaOperations = [
  { value: 'none', label: '不改' },
  { value: 'set', label: '设为' },
  { value: 'add', label: '增加' },
] as const

export type BatchForm = ReturnType<typeof newBatchForm>

/**
 * Starts with 'add' and no count, so batchFault asks for one until it is typed or 'none' is
 * chosen.
 */
export const newBatchForm = () => ({
  operation: 'add' as StockOperation,
  count: '',
  filled: '',
  price: '',
  whitelistPrice: '',
  quotaOperation: 'none' as (typeof quotaOperations)[number]['value'],
  whitelistNumber: '',
  autoCreateIfAbsent: true,
  remark: '',
})

export function batchFault(form: BatchForm, cells: number): string {
  // The quota matters only if it is to be changed. Then it must be filled in and readable;
  // otherwise an empty text takes its place below, so that leftovers in the field don't block the
  // form.
  const changesQuota = form.quotaOperation !== 'none'
  return faultIn(
    [
      [!cells, '请先选择至少一个单元格'],
      [isCountMissing(form), '请输入批量调整间数'],
      [changesQuota && !form.whitelistNumber.trim(), '请输入有效的金额或间数'],
    ],
    form.price,
    form.whitelistPrice,
    changesQuota ? form.whitelistNumber : '',
  )
}

/**
 * Empty amounts are left out and not sent as null. The cells are cut down to the two fields that
 * name a day of a room type, as whole stock cells may be passed in.
 */
export const batchChange = (
  form: BatchForm,
  cells: { hotelActivityRoomId: string; stockDate: string }[],
) => ({
  cells: cells.map(({ hotelActivityRoomId, stockDate }) => ({ hotelActivityRoomId, stockDate })),
  stockOpType: form.operation,
  ...amountsOf({ stockNumber: form.count, price: form.price, whitelistPrice: form.whitelistPrice }),
  whitelistStockOpType: form.quotaOperation,
  ...(form.quotaOperation !== 'none' && amountsOf({ whitelistNumber: form.whitelistNumber })),
  autoCreateIfAbsent: form.autoCreateIfAbsent,
  remark: form.remark.trim() || '手机端矩阵批量调控',
})

// ---------- Whole weeks ----------

export type RangeForm = ReturnType<typeof newRangeForm>

/**
 * Four days after the start makes five days, as the end counts too. The one price field is filled
 * from the first room type, though it will apply to every room type in the range.
 */
export const newRangeForm = (rooms: { id: string; price: number | null }[], startDate: string) => ({
  roomIds: rooms.map(({ id }) => id),
  startDate,
  endDate: addDays(startDate, 4),
  operation: 'set' as StockOperation,
  count: '20',
  filled: '20',
  price: textOf(rooms[0]?.price),
  bedPrice: '',
  whitelistPrice: '',
  whitelistNumber: '',
  remark: '',
})

export function rangeFault(form: RangeForm): string {
  const { roomIds, startDate, endDate, price, bedPrice, whitelistPrice, whitelistNumber } = form
  return faultIn(
    [
      [!roomIds.length, '请至少选择一个房型'],
      [!startDate || !endDate || endDate < startDate, '请选择有效的起止日期'],
      [isCountMissing(form), '请输入每日间数'],
    ],
    price,
    bedPrice,
    whitelistPrice,
    whitelistNumber,
  )
}

/**
 * An empty quota sends neither a number nor an operation; a filled one is always 'set', as the
 * form has no choice for it.
 */
export const rangeChange = (form: RangeForm) => {
  const { price, bedPrice, whitelistPrice, whitelistNumber } = form
  return {
    hotelActivityRoomIds: form.roomIds,
    startDate: form.startDate,
    endDate: form.endDate,
    stockOpType: form.operation,
    ...amountsOf({ stockNumber: form.count, price, bedPrice, whitelistPrice, whitelistNumber }),
    ...(whitelistNumber.trim() && { whitelistStockOpType: 'set' }),
    autoCreateIfAbsent: true,
    remark: form.remark.trim() || '手机端区间一键铺房',
  }
}

/** What the question before it says: it writes over the stock of many days. */
export function rangeMeans(form: RangeForm, names: string[]): string {
  // A date without a time is parsed as midnight UTC, so the difference is whole days whatever the
  // local clock does. One is added for the first day: 2026-05-30 to 2026-06-03 is 4 days apart and
  // 5 days in all.
  const { operation, count, startDate, endDate, price, bedPrice, whitelistPrice, whitelistNumber } = form
  const days = Math.round((Date.parse(endDate) - Date.parse(startDate)) / 86_400_000) + 1
  const rooms = operation === 'none' ? '房量不变' : `每日${operationOf(operation).label} ${count.trim()} 间`
  const changes = joined(
    rooms,
    price.trim() ? `整间价 ¥${readAmount(price)}` : '整间价不变',
    bedPrice.trim() && `床位价 ¥${readAmount(bedPrice)}`,
    whitelistPrice.trim() && `白名单价 ¥${readAmount(whitelistPrice)}`,
    whitelistNumber.trim() && `白名单配额 ${whitelistNumber.trim()} 间`,
  )
  return `${namesInQuestion(names, '个房型')}，${startDate} 至 ${endDate} 共 ${days} 天：${changes}。`
}
