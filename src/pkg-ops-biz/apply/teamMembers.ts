/*
 * Translates delegation members and their figures between backend rows and the page. Reading turns
 * loose fields into text, counts and flags; writing builds the record that is sent back. The
 * member type follows from the reader, so a field added there reaches the type as well.
 */
import { formatClock, formatDay } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** Somebody who comes with a delegation. */
export type TeamMember = ReturnType<typeof toTeamMember>

export const toTeamMember = (row: Row) => ({
  ...textsOf(row, 'name', 'number', 'team', 'unit', 'duties', 'queryTime'),
  id: normalizeId(row.id),
  /** Seen at the venue */
  isQueried: flagOf(row.isQueried),
})

/**
 * `teamOptions` may be missing or no array, which counts as empty; blank names are dropped so that
 * no empty choice appears.
 */
export const toTeamStats = (row: Row) => ({
  totalCount: countOf(row.totalCount),
  queriedCount: countOf(row.queriedCount),
  unqueriedCount: countOf(row.unqueriedCount),
  teamCount: countOf(row.teamCount),
  teamOptions: (Array.isArray(row.teamOptions) ? row.teamOptions : []).map(textOf).filter(Boolean),
})

export const teamMemberFilters = [
  { value: 'all', label: '全部成员' },
  { value: '0', label: '未核验' },
  { value: '1', label: '已核验' },
] as const
export type TeamMemberFilter = (typeof teamMemberFilters)[number]['value']

/**
 * What a form has to supply: a new member has no id yet, and the time is left out because
 * memberRecord takes it from the clock.
 */
type Written = Omit<TeamMember, 'id' | 'queryTime'> & { id?: string }

/** What is sent. The time goes along with each verification. */
export const memberRecord = (activityId: string, member: Written, isQueried = member.isQueried) => ({
  id: member.id || undefined,
  activityId,
  ...textsOf(member, 'name', 'number', 'team', 'unit', 'duties'),
  isQueried,
  queryTime: isQueried ? `${formatDay()} ${formatClock()}` : undefined,
})
