import type { Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { guestCheckScheduleTasks, guestDelete, guestInfo } from '@/services/api/experts.ts'
import { whileLoading } from '@/services/feedback.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { isOutage, unlessDenied } from '@/services/request.ts'
import { buildGuestDeleteConfirm, paidNotice, parseGuestTaskCheck, type LeavingExpert } from './deletion.ts'
import { toExpert } from './expert.ts'
import { useExpertRights } from './useExpertRights.ts'

interface DeletionOptions {
  page: PageState
  lock: Ref<boolean>
  /** They are gone */
  done: (experts: LeavingExpert[]) => unknown
  reload?: () => unknown
  /** In place of `reload` when nobody knows whether they are gone */
  recheck?: () => unknown
}

/** Deletes experts, after a question that says who of them was paid, and who is still on the agenda. */
export function useExpertDeletion({ page, lock, done, reload, recheck }: DeletionOptions) {
  const rights = useExpertRights(page)
  const idsOf = (experts: LeavingExpert[]) => experts.map(({ id }) => id)

  /** Who has been paid by now: the list may be older. Not everybody who deletes experts may read their records. */
  const notice = useAgreed(async (experts: LeavingExpert[]) => {
    const infoOf = (id: string) => unlessDenied(guestInfo(id, page.at))
    const { values, failed } = await sixAtATime(idsOf(experts), infoOf)
    if (failed[0]) throw failed[0].error
    const now = values.map((reply) => toExpert(reply?.activityGuest ?? reply?.data ?? {}))
    return paidNotice(now, rights.payout)
  }, '专家劳务刚有更新，请核对后再操作')

  async function question(experts: LeavingExpert[]) {
    const check = () => Promise.all([guestCheckScheduleTasks(idsOf(experts), page.at), notice.ask(experts)])
    const [reply, paid] = await whileLoading('检查排期冲突...', check).catch((error: unknown) => {
      // Nothing has been deleted yet: a lost reply leaves no doubt
      throw isOutage(error) ? new Error('检查专家排期任务失败') : error
    })
    const asked = buildGuestDeleteConfirm(experts, parseGuestTaskCheck(reply))
    return { ...asked, content: paid + asked.content }
  }

  return useAction(
    async (experts: LeavingExpert[]) => {
      await notice.still(experts)
      await guestDelete(idsOf(experts), page.at)
      await done(experts)
    },
    { ask: question, failed: '删除专家失败', lock, reload, recheck },
  )
}
