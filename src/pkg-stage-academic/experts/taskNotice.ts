import type { PageState } from '@/components/page/usePage.ts'
import { guestCopyTaskNoticeText } from '@/services/api/expertNotices.ts'
import { countOf, textOf } from '@/services/format/record.ts'

/** What experts have to do, as a text to send them by hand; empty while nobody of them is on the agenda. */
export async function askTaskNotice({ activityId, at }: PageState, guestIds: string[]) {
  const { combinedText, text, result, count } = await guestCopyTaskNoticeText({ activityId, guestIds }, at)
  return { text: textOf(combinedText || text || result), count: countOf(count, guestIds.length) }
}
