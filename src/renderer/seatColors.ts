import type { SeatSlot } from './seatRecords.ts'

/** "checkin": who has arrived. "zone": who sits where. */
export type SeatColorMode = 'checkin' | 'zone'

/** Arrival colours, the same in the hall and in the plan. */
export function checkinColor({ occupied, signed, isVip }: SeatSlot): string {
  if (!occupied) return '#CBD5E1'
  if (signed) return '#10B981'
  return isVip ? '#EF4444' : '#64748B'
}

interface SeatingColors {
  vipOccupied: string
  vipEmpty: string
  occupied: string
  empty: string
}

/** A chair's colour in the hall. */
export function seatInstanceColor(seat: SeatSlot, mode: SeatColorMode, colors: SeatingColors): string {
  if (mode === 'checkin') return checkinColor(seat)
  if (seat.slotType === 'VIP_SEAT' || seat.slotType === 'STAGE_SEAT')
    return seat.occupied ? colors.vipOccupied : colors.vipEmpty
  return seat.occupied ? colors.occupied : colors.empty
}
