import { addDays, parseTime } from '@/services/format/date.ts'
import { round2 } from '@/services/format/number.ts'

/** Null: it has no price of its own. 0 is free of charge */
interface Prices {
  price: number | null
  bedPrice: number | null
}
interface DayStock extends Prices {
  /** "2026-05-12" */
  stockDate: string
  spareNumber: number
}

/** What is to be booked: rooms, or beds of one sex */
interface Stay {
  roomType: number
  quantity: number
  inDate: string
  outDate: string
}

export interface HotelStockCheck {
  /** Rooms left on the fullest night */
  least: number
  /** What the whole stay comes to, by the nights' own prices */
  total: number
  /** Why the backend will refuse it; empty when it won't */
  warning: string
}

/** Days from one to the other; 0 when either is none, or they are the wrong way round. */
export function nightsBetween(inDate: string, outDate: string): number {
  const [from, to] = [parseTime(inDate), parseTime(outDate)]
  return from === null || to === null ? 0 : Math.max(0, Math.round((to - from) / 86_400_000))
}

/** `stocks` must be those of the room type, loaded: a night that isn't among them has no stock. */
export function checkStock(
  room: Prices & { bedNumber: number },
  stocks: readonly DayStock[],
  stay: Stay,
): HotelStockCheck | undefined {
  const { roomType, quantity, inDate, outDate } = stay
  const nights = Array.from({ length: nightsBetween(inDate, outDate) }, (_, night) => addDays(inDate, night))
  if (!nights.length) return undefined

  const days = new Map(stocks.map((stock) => [stock.stockDate, stock]))
  const found = nights.flatMap((night) => days.get(night) ?? [])
  const missing = nights.filter((night) => !days.has(night)).map((night) => night.slice(5))

  const beds = Math.max(1, room.bedNumber)
  function priceOf(stock: DayStock) {
    const whole = stock.price ?? room.price ?? 0
    return roomType ? (stock.bedPrice ?? room.bedPrice ?? whole / beds) : whole
  }
  const needed = roomType ? round2(quantity / beds) : quantity
  const least = missing.length ? 0 : Math.min(...found.map(({ spareNumber }) => spareNumber))

  return {
    least: round2(least),
    total: round2(found.reduce((sum, stock) => sum + priceOf(stock), 0) * quantity),
    warning: missing.length
      ? `${missing.slice(0, 3).join('、')} 未铺设库存，下单将被拦截，请先去「控房日历」补建`
      : least < needed
        ? `区间最低剩余仅 ${round2(least)} 间，不足本次需占 ${needed} 间`
        : '',
  }
}
