/*
 * Turns the backend's loose briefing record into cards and one headline. Each meeting becomes a
 * card; the headline sums them up, or falls back on the record's own text when there are no
 * meetings.
 */
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'

/** The daily briefing: the tenant's active conferences at a glance. */
export interface CopilotBriefingCard {
  activityId: string
  activityName: string
  urgent: boolean
  note: string
}

export interface CopilotBriefing {
  headline: string
  cards: CopilotBriefingCard[]
}

const MOST = 10
const LONGEST = 48

function toCard(meeting: Row): CopilotBriefingCard {
  // The larger count wins, so a meeting with only high alerts counted is urgent too.
  const count = Math.max(countOf(meeting.alertCount), countOf(meeting.highAlertCount))
  const phase = textOf(meeting.phaseLabel || meeting.phase)
  const reminders = count > 0 ? `${count} 项待关注提醒` : '筹备与运行平稳'
  const summary = textOf(meeting.topAlertTitle || meeting.summary || meeting.statusSummary) || reminders
  return {
    activityId: normalizeId(meeting.activityId),
    activityName: textOf(meeting.activityName || meeting.name) || '会议',
    urgent: count > 0,
    note: joined(phase, summary),
  }
}

export function toBriefing(data: Row = {}): CopilotBriefing {
  const meetings = rowsOf(data.meetings)
  const cards = meetings.slice(0, MOST).map(toCard)
  if (cards.length) {
    // Counts only the cards shown, while the headline's total covers all meetings: 12 meetings
    // give 10 cards and "12 场".
    const urgent = cards.filter((card) => card.urgent).length
    const state = urgent ? ` · ${urgent} 场有待办提醒` : '运行平稳'
    return { cards, headline: `近期 ${meetings.length} 场活跃会议${state}` }
  }
  const text = textOf(data.summaryText || data.headline || data.summary)
  // Only the first line is used; 50 characters become 48 and "…".
  const line = text.split('\n', 1)[0]!.trim()
  return { cards, headline: line.length > LONGEST ? `${line.slice(0, LONGEST)}…` : line }
}
