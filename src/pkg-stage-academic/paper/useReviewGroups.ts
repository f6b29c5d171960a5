import { reactive, ref, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { deleteReviewerGroups, listReviewerGroups, saveReviewerGroup } from '@/services/api/papers.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, type Row } from '@/services/format/record.ts'
import type { PaperCall, PaperReviewer } from './papers.ts'

type Topic = PaperCall['categories'][number]

const toEntry = (row: Row) => ({
  id: normalizeId(row.id),
  categoryId: normalizeId(row.categoryId),
  reviewerId: normalizeId(row.reviewerId),
})
export type ReviewerGroupEntry = ReturnType<typeof toEntry>

/** Who reviews which topic: papers are dealt out along these groups. */
export function useReviewGroups(
  page: PageState,
  callId: () => string,
  known: () => readonly PaperReviewer[] | undefined,
) {
  const entries = useLoad(async (id) => {
    if (!id) return []
    const { list, data } = await listReviewerGroups(id, page.at)
    return rowsOf(list ?? data).map(toEntry)
  }, callId)

  const of = (topic: Topic) => entries.value?.filter(({ categoryId }) => categoryId === topic.id) ?? []
  function nameOf({ reviewerId }: ReviewerGroupEntry) {
    const found = known()?.find(({ id }) => id === reviewerId)
    return found?.name || `专家#${found ? reviewerId : reviewerId.slice(-4)}`
  }
  const has = (topic: Topic, reviewer: PaperReviewer) =>
    of(topic).some(({ reviewerId }) => reviewerId === reviewer.id)

  /** The topic that gets reviewers now */
  const binding = shallowRef<Topic>()
  const lock = ref(false)

  const lookAgain = () => entries.reload({ quiet: true })
  const bind = useAction(
    async (reviewer: PaperReviewer) => {
      const topic = binding.value!
      // After a lost reply, the last one may be there already
      if (entries.stale && !(await entries.reload())) return false
      if (has(topic, reviewer)) {
        toastWarning('该专家已在此分组中')
        return false
      }
      await saveReviewerGroup(
        { paperCallId: callId(), categoryId: topic.id, reviewerId: reviewer.id },
        page.at,
      )
      toastSuccess(`已绑定 ${reviewer.name}`)
      await entries.reload({ quiet: true })
    },
    { failed: '绑定失败', lock, recheck: lookAgain, refused: lookAgain },
  )

  const unbind = useAction(
    async ({ id }: ReviewerGroupEntry) => {
      await deleteReviewerGroups([id], page.at)
      toastSuccess('已移除')
    },
    {
      ask: (entry) => ({
        title: '移除评审分组专家',
        content: `确定将「${nameOf(entry)}」从该主题评审分组移除？`,
        confirmText: '确认移除',
        tone: 'danger',
      }),
      failed: '移除失败',
      lock,
      reload: entries.reload,
    },
  )

  return reactive({ entries, of, nameOf, has, binding, bind, unbind })
}
