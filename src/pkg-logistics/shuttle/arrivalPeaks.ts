/*
 * Turns parallel lists of hour labels and arrival counts into chart bars, totals and one line of
 * advice. The lists are matched by position: the nth label belongs to the nth airport and the nth
 * train count. The peak has to be settled before the bars are built, because their height and
 * their peak mark are measured against it, and the totals are then summed from the finished bars.
 */
import { twoDigits } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'

/** When the guests arrive, hour by hour, and what the busiest hour asks for. */
export interface ArrivalHourBar {
  label: string
  airportCount: number
  trainCount: number
  totalCount: number
  /** How high it stands, and how much of it came by air, in percent */
  ratioPct: number
  airportPct: number
  isPeak: boolean
}

const MANY = 6
const LOWEST = 12 // percent: lower ones can't be seen

/** "08:00 - 09:00", out of "08:00" */
function hourRange(label: string) {
  // "23:00" becomes "23:00 - 00:00" through the modulo. A label that doesn't begin with a number
  // comes back as it is, so an empty one stays empty.
  const hour = parseInt(label.slice(0, 2), 10)
  return Number.isNaN(hour) ? label : `${twoDigits(hour)}:00 - ${twoDigits((hour + 1) % 24)}:00`
}

function adviceFor(peak: number, range: string, total: number) {
  // This goes first because the peak may come from the server alone: a peak of 10 with no counted
  // arrivals still says there is no data.
  if (!total) return '当前暂无专家抵离时刻分布数据'
  if (peak >= MANY) return `波峰预警：${range} 将密集抵达 ${peak} 位专家，建议提前预留中巴/商务车运力`
  if (peak >= 3) return `高峰提示：${range} 到站集中（${peak} 人），可结合 30~45 分钟窗口拼车`
  return `抵离平稳：最高时段 ${range}（${peak} 人），共 ${total} 位专家待接`
}

export function analyzeArrivalPeaks(data: Row = {}) {
  const [air, rail] = [rowsOf(data.airportArrivals), rowsOf(data.trainArrivals)] as [unknown[], unknown[]]
  const hours = rowsOf(data.timeLabels).map((label, n) => {
    const [airportCount, trainCount] = [countOf(air[n]), countOf(rail[n])]
    return { label: textOf(label), airportCount, trainCount, totalCount: airportCount + trainCount }
  })
  // The leading 0 keeps an empty day from ending at -Infinity.
  const most = Math.max(0, ...hours.map(({ totalCount }) => totalCount))
  // The server's figure can raise the peak but not lower it. If it is above the highest counted
  // hour, no bar is marked as the peak.
  const peakCount = Math.max(most, countOf(data.peakCount))
  const busiest = most ? hours.find(({ totalCount }) => totalCount === most) : undefined
  const peakTimeRange = peakCount ? textOf(data.peakTimeRange) || hourRange(busiest?.label ?? '') : ''

  // Hours without guests stay at 0 and skip the divisions. One guest beside a peak of 40 rounds to
  // 3 percent and is lifted to 12.
  const bars = hours.map((hour): ArrivalHourBar => {
    const { totalCount, airportCount } = hour
    return {
      ...hour,
      ratioPct: totalCount && Math.max(LOWEST, Math.round((totalCount / peakCount) * 100)),
      airportPct: totalCount && Math.round((airportCount / totalCount) * 100),
      isPeak: totalCount > 0 && totalCount === peakCount,
    }
  })
  const sum = (of: (hour: ArrivalHourBar) => number) => bars.reduce((all, hour) => all + of(hour), 0)
  const total = sum(({ totalCount }) => totalCount)
  return {
    bars,
    activeBars: bars.filter(({ totalCount }) => totalCount),
    peakTimeRange,
    peakCount,
    isHighAlert: peakCount >= MANY,
    totalAirport: sum(({ airportCount }) => airportCount),
    totalTrain: sum(({ trainCount }) => trainCount),
    alertText: adviceFor(peakCount, peakTimeRange, total),
  }
}

export type ArrivalPeakAnalysis = ReturnType<typeof analyzeArrivalPeaks>
