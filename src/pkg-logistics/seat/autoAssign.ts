/*
 * Prepares what the server's automatic seating is asked and reads what it answers. A fresh set of
 * options is turned into a request for a trial or a real run, depending on `dryRun`, and the
 * answer becomes plain counts, zone rows and a message. Both kinds of run are read by the same
 * function, so whoever shows the result needn't tell them apart.
 */
import { normalizeId } from '@/services/format/id.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'

export interface AutoAssignOptions {
  /** False: only who has no seat yet. True: all unlocked seats are cleared, and given anew */
  overwriteUnlocked: boolean
  groupByUnitAndProxy: boolean
  onlyValidApplied: boolean
  /** None: all */
  filterChannelIds: string[]
}

export const newAutoAssignOptions = (): AutoAssignOptions => ({
  overwriteUnlocked: false,
  groupByUnitAndProxy: true,
  onlyValidApplied: true,
  filterChannelIds: [],
})

/**
 * With no channel chosen the length is 0, and spreading 0 adds nothing: the key is left out
 * altogether, not sent as an empty list.
 */
export const buildAutoAssignRequest = (
  venueId: string,
  { filterChannelIds, ...options }: AutoAssignOptions,
  dryRun: boolean,
) => ({ venueId, ...options, dryRun, ...(filterChannelIds.length && { filterChannelIds }) })

export function normalizeAutoAssignResult(sent: Row = {}) {
  // `??` passes over null and undefined only, so a planned count of 0 stays 0 even if
  // `assignedCount` says 5.
  const planned = countOf(sent.plannedAssignCount ?? sent.assignedCount)
  return {
    plannedAssignCount: planned,
    lockedPreservedCount: countOf(sent.lockedPreservedCount),
    alreadySeatedSkippedCount: countOf(sent.alreadySeatedSkippedCount),
    unassignedCount: countOf(sent.unassignedCount),
    zoneSummary: rowsOf(sent.zoneSummary).map((zone) => ({
      zoneId: normalizeId(zone.zoneId),
      zoneName: textOf(zone.zoneName) || '未分区',
      assignedCount: countOf(zone.assignedCount),
    })),
    msg: textOf(sent.msg) || `已成功自动排座 ${planned} 人`,
  }
}

export type AutoAssignResult = ReturnType<typeof normalizeAutoAssignResult>

/** ", 3 people found no seat", where that is so */
export const shortage = ({ unassignedCount }: AutoAssignResult) =>
  unassignedCount ? `，空位不足未排 ${unassignedCount} 人` : ''
