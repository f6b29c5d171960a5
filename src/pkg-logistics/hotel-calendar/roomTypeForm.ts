/*
 * Turns the record of a room type into a form of texts and flags, checks it, and turns it back
 * into what is sent. fieldsOf reads the whole form for both ways of saving: newRoomType sends all
 * of it with the first days on sale, changedRoomType lays only the touched fields over the record.
 * Run roomTypeFault first, as an unreadable amount would come through here as NaN.
 */
import { addDays, formatDay } from '@/services/format/date.ts'
import { readCount, toNumberOr } from '@/services/format/number.ts'
import { flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { faultIn, isAmount, readAmount } from './amounts.ts'

/** A room type as it is typed. */
export type RoomTypeForm = ReturnType<typeof toRoomTypeForm>

export const toRoomTypeForm = (sent: Row = {}) => ({
  ...textsOf(sent, 'name', 'imageUrl', 'price', 'bedPrice', 'whitelistPrice', 'whitelistStockNumber'),
  ...textsOf(sent, 'wxPayProvider', 'aliPayProvider', 'bankTransferNotify', 'roomRemarks', 'bedRemarks'),
  bedNumber: textOf(sent.bedNumber) || '2',
  orderBy: textOf(sent.orderBy) || '0',
  status: flagOf(sent.status, 1),
  bedStatus: flagOf(sent.bedStatus),
  whitelistStockMode: toNumberOr(sent.whitelistStockMode, 0),
  isWechatPay: flagOf(sent.isWechatPay, 1),
  isAliPay: flagOf(sent.isAliPay),
  isBankTransfer: flagOf(sent.isBankTransfer),
  isCreditRequired: flagOf(sent.isCreditRequired),
  /** The first days on sale; only a new one has them */
  inDate: formatDay(),
  outDate: addDays(formatDay(), 3),
  stockNumber: '10',
})

/**
 * The dates and the first stock are checked for a new room type only. Days compare as text because
 * they are written year first; the same day twice is a valid range of one day.
 */
export function roomTypeFault(form: RoomTypeForm, isNew: boolean): string {
  const { inDate, outDate } = form
  return faultIn(
    [
      [!form.name.trim(), '请输入房型名称'],
      [!isAmount(form.price), '请输入有效的整间默认价格'],
      [isNew && (!inDate || !outDate || outDate < inDate), '请选择有效的库存日期区间'],
      [isNew && !isAmount(form.stockNumber), '请输入有效的初始库存间数'],
    ],
    form.bedPrice,
    form.whitelistPrice,
    form.whitelistStockNumber,
  )
}

/**
 * Tests the text and not the number, so '0' gives 0 and only an empty text gives null.
 */
const provider = (text: string) => (text ? Number(text) : null)

/**
 * Beds are at least 1: '0' or an unreadable text gives 2, '-1' gives 1.
 */
function fieldsOf(form: RoomTypeForm) {
  const { status, bedStatus, whitelistStockMode, isWechatPay, isAliPay, isBankTransfer } = form
  return {
    status,
    bedStatus,
    whitelistStockMode,
    isWechatPay,
    isAliPay,
    isBankTransfer,
    ...textsOf(form, 'name', 'imageUrl', 'bankTransferNotify', 'roomRemarks', 'bedRemarks'),
    bedNumber: Math.max(1, parseInt(form.bedNumber, 10) || 2),
    orderBy: readCount(form.orderBy),
    price: readAmount(form.price),
    bedPrice: readAmount(form.bedPrice),
    whitelistPrice: readAmount(form.whitelistPrice),
    whitelistStockNumber: readAmount(form.whitelistStockNumber),
    wxPayProvider: provider(form.wxPayProvider),
    aliPayProvider: provider(form.aliPayProvider),
    isCreditRequired: isBankTransfer && form.isCreditRequired,
  }
}

/** Where it belongs */
interface Owner {
  activityId: string
  hotelActivityId: string
  hotelId?: string
}

export function newRoomType(form: RoomTypeForm, owner: Owner) {
  const { bedPrice, ...fields } = fieldsOf(form)
  const { inDate, outDate, stockNumber } = form
  return {
    ...owner,
    ...fields,
    ...(bedPrice !== null && { bedPrice }),
    inDate,
    outDate,
    stockNumber: readAmount(stockNumber),
  }
}

/** What was touched, over the record as the backend has it. */
export function changedRoomType(form: RoomTypeForm, sent: Row, touched: Set<string>, owner: Owner) {
  // The names match those of the form, so the touched names can pick from them. An untouched field
  // keeps the value in `sent`, even where reading the form would alter it, as with 0 beds.
  const fields = Object.entries(fieldsOf(form)).filter(([name]) => touched.has(name))
  return {
    ...sent,
    ...owner,
    ...Object.fromEntries(fields),
    ...(!form.isBankTransfer && { isCreditRequired: 0 }),
  }
}
