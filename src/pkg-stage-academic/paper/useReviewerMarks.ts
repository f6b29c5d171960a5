/*
 * Loads the marks one reviewer gave one paper, for whichever pair was asked about last. Opening
 * and closing both empty the former result.
 */
import { reactive, shallowRef } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getReviewerScoreDetail } from '@/services/api/papers.ts'
import { toReviewerMarks } from './reviews.ts'

interface Asked {
  submissionId: string
  reviewerId: string
  name: string
  /** Among the other reviews of the paper, not from the list */
  inDetail?: boolean
}

/** What one reviewer makes of one paper. */
export function useReviewerMarks(page: PageState) {
  const asked = shallowRef<Asked>()
  const review = useLoad(
    async (query: { submissionId: string; reviewerId: string }) => {
      const { detail, data } = await getReviewerScoreDetail(query, page.at)
      return toReviewerMarks(detail ?? data ?? {})
    },
    () => ({ submissionId: asked.value!.submissionId, reviewerId: asked.value!.reviewerId }),
  )

  // The old marks go first, so they never stand under the new reviewer's name. `asked` must be set
  // before the reload, since the query reads it without a check.
  function open(about: Asked) {
    review.clear()
    asked.value = about
    void review.reload({ quiet: true })
  }
  function close() {
    review.clear()
    asked.value = undefined
  }
  return reactive({ asked, review, open, close })
}
