/*
 * Turns seat positions into squares in px for a plan seen from above. The smallest x and z become
 * the origin; seat count and zoom decide distance, square size and whether text fits. The board's
 * size and the squares' places follow from these, and nothing is kept between calls.
 */
import { clamp } from '@/services/format/number.ts'
import { checkinColor, type SeatColorMode } from './seatColors.ts'
import type { SeatSlot } from './seatRecords.ts'

/** One seat's square on the board, in px. */
interface SeatPlanNode {
  id: string
  label: string
  left: number
  top: number
  bgColor: string
  isVip: boolean
  /** What fits into the square: two characters at most */
  shortText: string
}

/** A hall seen from above. */
interface SeatPlanLayout {
  width: number
  height: number
  nodeSize: number
  nodes: SeatPlanNode[]
}

const SIDE = 28
const TOP = 58 // the stage's banner stands there

/**
 * A 0 counts as no number, so the short text goes on from colNo to seatNo and then to tableNo.
 */
const printed = (number: string) => number !== '' && number !== '0'

/** Places the seats; `zoom` 1 is the usual size. */
export function layoutSeatPlan(seats: SeatSlot[], zoom: number, mode: SeatColorMode): SeatPlanLayout {
  if (!seats.length) return { width: 340, height: 260, nodeSize: 20, nodes: [] }
  const xs = seats.map(({ posX }) => posX)
  const zs = seats.map(({ posZ }) => posZ)
  const [minX, minZ] = [Math.min(...xs), Math.min(...zs)]
  const across = Math.max(4, Math.max(...xs) - minX)
  const along = Math.max(4, Math.max(...zs) - minZ)

  const isDense = seats.length > 350
  // 120 seats stand 32 px apart, 121 to 350 stand 24, more stand 18, all times zoom. Squares have
  // limits of their own: 351 seats at zoom 0.75 round to 10 and are raised to 12.
  const apart = zoom * (isDense ? 18 : seats.length > 120 ? 24 : 32)
  const nodeSize = clamp(Math.round(zoom * (isDense ? 13 : 18)), 12, 26)
  // Measured after zooming: 120 seats at 0.75 have squares of 14 and stay blank.
  const showText = nodeSize >= 18 && seats.length <= 260
  return {
    width: Math.round(Math.max(330, across * apart + 2 * SIDE + nodeSize)),
    height: Math.round(Math.max(280, along * apart + TOP + SIDE + nodeSize)),
    nodeSize,
    nodes: seats.map((seat) => ({
      id: seat.id,
      label: seat.displayLabel,
      left: Math.round(SIDE + (seat.posX - minX) * apart),
      top: Math.round(TOP + (seat.posZ - minZ) * apart),
      bgColor: planSeatColor(seat, mode),
      isVip: seat.isVip,
      shortText: showText
        ? ([seat.colNo, seat.seatNo, seat.tableNo].find(printed) ?? '').slice(0, 2).trim()
        : '',
    })),
  }
}

function planSeatColor(seat: SeatSlot, mode: SeatColorMode): string {
  if (mode === 'checkin') return checkinColor(seat)
  if (seat.occupied) return seat.isVip ? '#C82333' : '#2563EB'
  return seat.isVip ? '#FCA5A5' : '#CBD5E1'
}
