/*
 * Keeps the pairs of topic and reviewer for the conference's call, and adds or removes single
 * pairs. The entries are loaded as one flat list, which the lookups filter by topic on each call.
 * Binding needs `binding` set to a topic first, reads the entries again and writes only if the
 * pair is not there yet. Both writes share one lock, so adding and removing exclude each other.
 */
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

/**
 * Ids are normalized here because the lookups compare them strictly.
 */
const toEntry = (row: Row) => ({
  id: normalizeId(row.id),
  categoryId: normalizeId(row.categoryId),
  reviewerId: normalizeId(row.reviewerId),
})
export type ReviewerGroupEntry = ReturnType<typeof toEntry>

/** Who reviews which topic: papers are dealt out along these groups. */
export function useReviewGroups(
  page: PageState,
  call: { value?: PaperCall | null },
  known: () => readonly PaperReviewer[] | undefined,
) {
  const callId = () => call.value?.id ?? ''
  const entries = useLoad(async (id) => {
    // Without a call there is nothing to ask for, so the list is empty and no request goes out.
    if (!id) return []
    const { list, data } = await listReviewerGroups(id, page.at)
    return rowsOf(list ?? data).map(toEntry)
  }, callId)

  /** As long as nobody knows the call, nobody knows how many there are. */
  const look = async () => call.value !== undefined && entries.reload({ quiet: true })

  // Empty also while the entries haven't loaded, so an empty result doesn't prove that the topic
  // has no reviewers.
  const of = (topic: Topic) => entries.value?.filter(({ categoryId }) => categoryId === topic.id) ?? []
  // An id missing from the known reviewers is cut to its last four characters: "120045" shows as
  // 专家#0045. A known reviewer without a name shows the whole id.
  function nameOf({ reviewerId }: ReviewerGroupEntry) {
    const found = known()?.find(({ id }) => id === reviewerId)
    return found?.name || `专家#${found ? reviewerId : reviewerId.slice(-4)}`
  }
  const has = (topic: Topic, reviewer: PaperReviewer) =>
    of(topic).some(({ reviewerId }) => reviewerId === reviewer.id)

  /** The topic that gets reviewers now */
  const binding = shallowRef<Topic>()
  const lock = ref(false)

  const bind = useAction(
    async (reviewer: PaperReviewer) => {
      const topic = binding.value!
      // A colleague may have been faster, or a lost reply has come through
      if (!(await entries.reload())) return false
      // Looks at the entries just reloaded; with older ones the same pair could be saved twice.
      if (has(topic, reviewer)) {
        toastWarning('该专家已在此分组中')
        return false
      }
      await saveReviewerGroup(
        { paperCallId: callId(), categoryId: topic.id, reviewerId: reviewer.id },
        page.at,
      )
      toastSuccess(`已绑定 ${reviewer.name}`)
      await look()
    },
    { failed: '绑定失败', lock, recheck: look, refused: look },
  )

  const unbind = useAction(
    async ({ id }: ReviewerGroupEntry) => {
      // The id is that of the pair, not of the reviewer.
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

  return reactive({ entries, look, of, nameOf, has, binding, bind, unbind })
}
