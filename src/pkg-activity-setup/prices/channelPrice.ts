import { formatClock, formatDay, parseFlexibleDate } from '@/services/format/date.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { listOf, recordOf, textOf, type Row } from '@/services/format/record.ts'

// What a registration channel costs: one price, or stages that end at a time, at a head count, or at whichever comes first

/** "2026-05-01 23:59:59"; empty for what is no date */
export function normalizeDateTimeText(value: unknown): string {
  const time = parseFlexibleDate(value)
  return time === null ? '' : `${formatDay(time)} ${formatClock(time)}`
}

/** A stage as it's stored and typed: all texts, empty for none */
export interface PriceTier {
  name: string
  price: string
  endTime: string
  maxNumber: string
}

const limitOf = (value: unknown) => Math.trunc(Math.max(0, toNumberOr(value, 0)))
const priceOf = (value: unknown, absent = 0) => {
  const price = toNumberOr(value, absent)
  return price < 0 ? absent : price
}

/** Channels of before have no stages, but two prices and the time between them. */
export function parsePriceTiers({ priceTiers, price, normalPrice, priceSwitchAt }: Row): PriceTier[] {
  const stored = listOf(priceTiers) ?? []
  if (stored.length) {
    return stored.map(recordOf).map((tier, n) => ({
      name: textOf(tier.name) || `阶段${n + 1}`,
      price: textOf(tier.price) || '0',
      endTime: normalizeDateTimeText(tier.endTime),
      maxNumber: limitOf(tier.maxNumber) ? String(limitOf(tier.maxNumber)) : '',
    }))
  }
  if (!textOf(priceSwitchAt) || !textOf(normalPrice)) return []
  const switches = normalizeDateTimeText(priceSwitchAt)
  return [
    { name: '早鸟价', price: textOf(price) || '0', endTime: switches, maxNumber: '' },
    { name: '标准价', price: textOf(normalPrice), endTime: '', maxNumber: '' },
  ]
}

export interface ChannelPrice {
  /** What a registration costs now */
  effectivePrice: number
  /** "早鸟价": the stage that applies */
  phase: string
  /** Some stage costs money, if not this one */
  isPaid: boolean
  isTiered: boolean
}

export function computeChannelPrice(channel: Row, now = Date.now()): ChannelPrice {
  const price = priceOf(channel.price)
  if (toNumberOr(channel.priceMode, 0) !== 1) {
    const isPaid = price > 0
    return { effectivePrice: price, phase: isPaid ? '固定价' : '免费', isPaid, isTiered: false }
  }
  const tiers = parsePriceTiers(channel)
  if (!tiers.length) {
    const normal = priceOf(channel.normalPrice, price)
    const switches = parseFlexibleDate(channel.priceSwitchAt)
    const isEarly = switches === null || now < switches
    const [effectivePrice, phase] = isEarly ? [price, '早鸟价'] : [normal, '标准价']
    return { effectivePrice, phase, isPaid: price > 0 || normal > 0, isTiered: true }
  }
  const tier = tiers[activeTierOf(tiers, limitOf(channel.currentNumber), now)]!
  return {
    effectivePrice: priceOf(tier.price),
    phase: tier.name,
    isPaid: tiers.some((one) => priceOf(one.price) > 0),
    isTiered: true,
  }
}

/** Limits add up: 30, 50 and 100 switch at 30, 80 and 180 people. When all have ended, the last one holds. */
function activeTierOf(tiers: PriceTier[], registered: number, now: number): number {
  let places = 0
  const active = tiers.findIndex(({ endTime, maxNumber }) => {
    const limit = limitOf(maxNumber)
    places += limit
    const isFull = limit > 0 && registered >= places
    return !isFull && !(endTime && now >= parseFlexibleDate(endTime)!)
  })
  return active < 0 ? tiers.length - 1 : active
}
