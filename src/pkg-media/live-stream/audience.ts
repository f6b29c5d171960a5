import { percentOf, toNumberOr } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import type { LiveHall } from './liveHalls.ts'

const tenThousands = new Intl.NumberFormat('zh-CN', { maximumFractionDigits: 1, useGrouping: false })
const whole = new Intl.NumberFormat('zh-CN', { maximumFractionDigits: 0 })

/** "8,888", "1.2万" */
export const formatViewerCount = (count: number) =>
  count >= 10_000 ? `${tenThousands.format(count / 10_000)}万` : whole.format(Math.max(0, count))

/** "1时2分", "2分5秒", "45秒"; empty for none */
export function formatWatchTime(value: unknown): string {
  const seconds = Math.round(countOf(value)) // first: 119.6 s are two minutes
  const minutes = Math.floor(seconds / 60)
  if (minutes >= 60) return `${Math.floor(minutes / 60)}时${minutes % 60}分`
  if (minutes) return `${minutes}分${seconds % 60}秒`
  return seconds ? `${seconds}秒` : ''
}

/** Groups of viewers, as servers name them: those that hold somebody */
const groupsOf = (list: unknown, name: string, unnamed = '') =>
  rowsOf(list)
    .map((row) => ({
      name: textOf(row[name] ?? row.name) || unnamed,
      count: countOf(row.count ?? row.value),
    }))
    .filter((group) => group.count > 0)

/**
 * Who watches a hall. What the dashboard lacks comes from the hall's own counters; where there is neither, nobody
 * watches only if the dashboard could be read.
 */
export function audienceOf({ counts }: Pick<LiveHall, 'counts'>, board?: Row) {
  const base = (board?.baseMetrics ?? {}) as Row
  const or = <Own>(name: string, own: Own) =>
    base[name] === undefined || base[name] === null ? own : toNumberOr(base[name], 0)
  const none = board && 0
  const depths = groupsOf(board?.watchDepthDistribution, 'depth', '观看')
  const regions = groupsOf(board?.provinceDistribution, 'province', '未知')
    .sort((a, b) => b.count - a.count)
    .slice(0, 5)
  const ranges = groupsOf(board?.durationDistribution, 'range').filter(({ name }) => name)
  const main = ranges.toSorted((a, b) => b.count - a.count)[0]
  const all = depths.reduce((sum, { count }) => sum + count, 0)
  return {
    /** Else nobody knows how they are spread */
    isRead: board !== undefined,
    online: or('realityOnline', counts.online ?? none),
    peak: or('maxViewerCount', counts.peak ?? none),
    views: or('totalPv', counts.views),
    viewers: or('totalUv', counts.viewers),
    traffic: or('totalTrafficGb', counts.traffic),
    average: formatWatchTime(base.avgSeconds),
    depths: depths.map((depth) => ({ ...depth, percent: percentOf(depth.count, all) })),
    regions: regions.map((region) => ({
      ...region,
      percent: Math.max(8, percentOf(region.count, regions[0]!.count)),
    })),
    mainRange: main ? `${main.name} (${main.count}人)` : '',
  }
}
export type Audience = ReturnType<typeof audienceOf>
