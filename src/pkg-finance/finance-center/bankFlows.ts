import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { round2, toNumberOr } from '@/services/format/number.ts'
import { textsOf, type Row } from '@/services/format/record.ts'
import { INCOME, figuresOf, idsOf } from '../books/settleSheets.ts'

/** What moved on one of an account's own bank accounts */
export const toPriceWater = (row: Row) => ({
  ...idsOf(row, 'id', 'priceBankId', 'activityId'),
  ...textsOf(row, 'appid', 'payTime', 'priceBankName', 'activityName'),
  ...textsOf(row, 'accName', 'accNumber', 'accBankName', 'name', 'tranFlow'),
  /** `matchPrice`: how much of it is booked */
  ...figuresOf(row, 'type', 'status', 'price', 'matchPrice'),
})
export type PriceWater = ReturnType<typeof toPriceWater>

// `status`: how much of it is booked
export const UNMATCHED = 0
export const MATCHED = 1
export const PARTLY_MATCHED = 2

const matchStates: Record<number, Lamp> = {
  [UNMATCHED]: { label: '待核销', tone: 'warn' },
  [MATCHED]: { label: '已核销', tone: 'ok' },
  [PARTLY_MATCHED]: { label: '部分核销', tone: 'info' },
}
export const waterMatchState = ({ status }: Pick<PriceWater, 'status'>) =>
  matchStates[status] ?? matchStates[UNMATCHED]!
/** Of flows and of amounts */
export const pendingWord = matchStates[UNMATCHED]!.label
export const matchedWord = matchStates[MATCHED]!.label

export const waterRemainingAmount = ({ price, matchPrice }: Pick<PriceWater, 'price' | 'matchPrice'>) =>
  Math.max(0, round2(price - matchPrice))

/** Of flows that show: what came, what went, and what isn't booked yet */
export function figuresOfWaters(waters: readonly PriceWater[]) {
  const sum = (of: readonly PriceWater[], amount: (water: PriceWater) => number) =>
    round2(of.reduce((total, water) => total + amount(water), 0))
  const priceOf = ({ price }: PriceWater) => price
  const open = waters.filter(({ status }) => status !== MATCHED)
  return {
    income: sum(
      waters.filter(({ type }) => type === INCOME),
      priceOf,
    ),
    expense: sum(
      waters.filter(({ type }) => type !== INCOME),
      priceOf,
    ),
    openCount: open.length,
    openAmount: sum(open, waterRemainingAmount),
  }
}

/** The settle sheet that a flow most likely pays, as the server sees it */
export const toPriceWaterMatch = (row: Row) => ({
  ...idsOf(row, 'activitySettleId', 'activityId'),
  ...textsOf(row, 'settleName', 'activityName', 'partnerName', 'reason', 'score'),
  /** 0: the server decides */
  matchAmount: Math.max(0, toNumberOr(row.matchAmount, 0)),
})
export type PriceWaterMatch = ReturnType<typeof toPriceWaterMatch>

/** What a flow is booked on: a settle sheet, or a transfer */
export const toWaterLog = (row: Row) => ({
  id: normalizeId(row.id),
  activityId: normalizeId(row.activityId),
  ...textsOf(row, 'settleName', 'activityName', 'payTime', 'remarks'),
  ...figuresOf(row, 'price'),
})
