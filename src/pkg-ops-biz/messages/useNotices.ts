/*
 * Lists a conference's notices and marks them as read, one by one or all together. The filter
 * comes from the page's inputs, and a change to it reloads the list. Marking one notice updates
 * the list in place, while marking all loads it again.
 */
import { reactive, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listNotifies, readAllNotifies, readNotify } from '@/services/api/messages.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import { useInputs } from './inputs.ts'
import { toNotice, type Notice } from './noticeDetails.ts'

/** What has changed in the conference, and which of it staff have seen. */
export function useNotices(page: PageState) {
  const filter = useInputs().notices
  const list = usePagedList({
    // A copy, so that a question already asked doesn't change with the filter.
    question: () => ({ ...filter }),
    load: pagesOf<Notice, Row>(page, listNotifies, toNotice),
    key: ({ id }) => id,
  })
  watch(filter, () => list.reload())

  const showAsRead = (seen: Notice) => {
    // Under the filter for unread notices, one that was just read no longer fits and leaves the
    // list; otherwise it stays and shows as read.
    if (filter.read === '0') list.remove(seen.id)
    else list.replace({ ...seen, read: true })
    const { stats } = list
    if (stats) list.stats = { ...stats, unreadCount: countOf(countOf(stats.unreadCount) - 1) }
  }
  const markRead = useAction(
    async (notice: Notice) => {
      // The service comes first: if it fails, neither the notice nor the unread count has changed.
      await readNotify(notice.id, page.at)
      showAsRead(notice)
      toastSuccess('已标记为已读')
    },
    { failed: '标记失败', recheck: list.reload, refused: list.reload },
  )

  const markAllRead = useAction(
    async () => {
      // No filter is passed: this covers the whole conference, not just the notices on view.
      await readAllNotifies(page.activityId, page.at)
      toastSuccess('已全部标为已读')
    },
    {
      ask: () => ({
        title: '全部标为已读',
        content: `确定将当前会议全部 ${countOf(list.stats?.unreadCount)} 条未读通知标记为已读吗？`,
        confirmText: '确认已读',
      }),
      failed: '标记失败',
      reload: list.reload,
    },
  )

  return reactive({ filter, list, markRead, markAllRead })
}
