/*
 * Gives the papers it is handed their reviewers, either by a hand-picked list that is sent paper
 * by paper, or by a single request that deals out reviewers for the whole call. The manual way
 * remembers its progress between tries: `done`, `unknown` and `sentTo` outlive one press of the
 * button, so a second press sends just what is still open. Both ways share the `busy` lock and the
 * same reload, and a full success ends the assigning by clearing `center.assigning`.
 */
import { computed, reactive, ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { sayFailure, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { quietly } from '@/services/api/options.ts'
import {
  assignReviewersAutomatically,
  assignReviewersManually,
  listAssignmentsBySubmission,
  listPaperReviewers,
} from '@/services/api/papers.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'
import { readAll, sixAtATime } from '@/services/manyCalls.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toPaperReviewer, type Paper, type PaperReviewer } from './papers.ts'
import { usePaperPage } from './usePaperPage.ts'
import { readReviewers } from './useReviewers.ts'

/** Papers get their reviewers: chosen by hand, or dealt out by the groups of their topics. */
export function useAssignment(papers: readonly Paper[]) {
  const center = usePaperPage()
  const { page } = center
  const operatorId = normalizeId(useAuthStore().user?.userId) || undefined

  // ---------- Who can be chosen ----------

  const isAble = ({ enabled }: PaperReviewer) => enabled
  // A failed first read counts as an empty list. When it leaves nobody who is enabled, the plain
  // list of reviewers is read instead and filtered alike; a failure of that second read is not
  // caught here.
  const candidates = useLoad(async () => {
    const load = pagesOf(page, listPaperReviewers, toPaperReviewer)
    const counted = await readAll(load, ({ id }) => id, 200).catch(() => [])
    const able = counted.filter(isAble)
    return able.length ? able : (await readReviewers(page)).map(toPaperReviewer).filter(isAble)
  })
  void candidates.reload()

  const keyword = ref('')
  const found = computed(() =>
    candidates.value?.filter(({ name, phone, organization, specialty, email }) =>
      finds(keyword.value, name, phone, organization, specialty, email),
    ),
  )
  const chosen = ref<string[]>([])
  useDraft(() => chosen.value.length > 0)

  // ---------- By hand ----------

  /** Papers that have the reviewers `sentTo`, and those of which nobody knows */
  const done = new Set<string>()
  // Ids whose request ended without a clear outcome, so the assignment may or may not exist. They
  // are kept out of `open` until a look at the backend has settled them.
  let unknown: string[] = []
  let sentTo = ''

  /** Whoever got no reply the last time looks first: nobody is asked twice. */
  async function lookForUnknown(reviewerIds: string[]) {
    // A paper counts as done only if all the wanted reviewers are on it. With A and B wanted and
    // just A there, it becomes open again and is sent with both.
    const { failed } = await sixAtATime(unknown, async (id) => {
      const { list, data } = await listAssignmentsBySubmission(id, page.at)
      const there = rowsOf(list ?? data).map(({ reviewerId }) => normalizeId(reviewerId))
      if (reviewerIds.every((reviewerId) => there.includes(reviewerId))) done.add(id)
    })
    // What could be read is settled either way; a paper stays unknown only if the look itself
    // failed.
    unknown = failed.map(({ item }) => item)
  }

  const busy = ref(false)
  const finish = () => (center.assigning = undefined)
  const reload = () => {
    center.papers.selection.clear()
    void center.reviewerDesk.reload({ quiet: true })
    return center.reloadPapers()
  }

  const assignSelectedReviewers = useAction(
    async () => {
      const reviewerIds = [...chosen.value]
      // Sorted, so that the order of picking doesn't matter: b, a and a, b both give "a,b" and
      // count as the same try.
      const wanted = reviewerIds.toSorted().join()
      // For other reviewers the earlier progress means nothing, so all papers are open again.
      if (wanted !== sentTo) {
        done.clear()
        unknown = []
      }
      sentTo = wanted
      await lookForUnknown(reviewerIds)

      // With 5 papers, 2 of them done and 1 unknown, 2 are sent.
      const open = papers.map(({ id }) => id).filter((id) => !done.has(id) && !unknown.includes(id))
      const { failed } = await sixAtATime(open, async (submissionId) => {
        await assignReviewersManually({ submissionId, reviewerIds, operatorId }, quietly(page.at))
        done.add(submissionId)
      })
      // Failures are of two kinds: an unconfirmed one joins `unknown` and is looked up next time,
      // a refused one simply stays open.
      const lost = failed.filter(({ error }) => isUnconfirmed(error))
      unknown.push(...lost.map(({ item }) => item))
      const refused = failed.length - lost.length

      if (done.size === papers.length) {
        toastSuccess(`已为 ${papers.length} 篇稿件分配 ${reviewerIds.length} 位专家`)
        finish()
      } else if (done.size || unknown.length) {
        // With 3 done, 1 refused and 1 unconfirmed this reads 成功 3 篇，失败 1 篇，未确认 1 篇. A count of 0
        // yields a falsy part, which the filter drops.
        const parts = [`成功 ${done.size} 篇`, refused && `失败 ${refused} 篇`]
        toastWarning(
          [...parts, unknown.length && `未确认 ${unknown.length} 篇`].filter(Boolean).join('，'),
          2600,
        )
      } else {
        sayFailure(failed[0]?.error, '分配失败，请稍后重试')
        return false
      }
    },
    { failed: '分配失败，请稍后重试', lock: busy, reload },
  )

  // ---------- By groups ----------

  const confirmAutoAssign = useAction(
    async () => {
      // Works on the whole call and not on `papers`. The id is read unchecked, so the call has to
      // be loaded by then.
      await assignReviewersAutomatically({ paperCallId: center.call.value!.id, operatorId }, page.at)
      toastSuccess('自动均摊分配已完成')
      finish()
    },
    {
      ask: () => ({
        title: '一键自动均摊审稿任务',
        content:
          '系统将依据「盲审专家 → 评审分组」中配置的主题分类与专家关联，为当前征文活动下全部【已提交】状态稿件自动随机分配审稿专家（每篇最多 2 位），并将稿件状态流转为【评审中】。确定继续？',
        confirmText: '开始自动均摊',
      }),
      failed: '自动均摊失败，请稍后重试',
      lock: busy,
      reload,
      refused: center.reloadPapers,
    },
  )

  return reactive({
    candidates,
    keyword,
    found,
    chosen,
    busy,
    finish,
    assignSelectedReviewers,
    confirmAutoAssign,
  })
}
