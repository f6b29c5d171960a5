/*
 * Turns the chosen mail scene into a list of recipients: reviewers for an assignment, otherwise
 * papers in the status that belongs to the scene. The list is read behind a loading notice and
 * handed on through `center.mailing`. An empty list ends in a warning and leaves `center.mailing`
 * as it was.
 */
import { useAction } from '@/components/useAction.ts'
import { listPaperReviewers, listPaperSubmissions } from '@/services/api/papers.ts'
import { toastWarning, whileLoading } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import type { paperMailTemplates } from './paperMail.ts'
import { toPaper, toPaperReviewer } from './papers.ts'
import type { PaperPage } from './usePaperPage.ts'

/**
 * Only page 1 is read, so this also caps how many records reach the mail.
 */
const MOST = 200

const states = {
  PAPER_ACCEPT: 'accepted',
  PAPER_REVISION: 'revision',
  PAPER_REJECT: 'rejected',
  PAPER_SUBMIT_CONFIRM: 'submitted',
}

/** A mail to all whom a decision concerns: finds them, and leaves the rest to the mail's own sheet. */
export function useSceneMail(center: PaperPage) {
  const { page, call } = center

  async function recipientsOf(scene: (typeof paperMailTemplates)[number]['code']) {
    const query = { activityId: page.activityId, page: 1, limit: MOST }
    if (scene === 'PAPER_REVIEWER_ASSIGN') {
      const { page: found } = await listPaperReviewers(query, page.at)
      const records = rowsOf(found?.list).map(toPaperReviewer)
      // Disabled reviewers drop out after the read, while `total` stays the server's own count.
      const enabled = records.filter((reviewer) => reviewer.enabled)
      return {
        audience: 'reviewer',
        records: enabled,
        total: found?.totalCount,
        none: '当前暂无启用中的评审专家',
      } as const
    }
    const asked = { ...query, paperCallId: call.value?.id, status: states[scene] }
    const { page: found } = await listPaperSubmissions(asked, page.at)
    const records = rowsOf(found?.list).map(toPaper)
    return { audience: 'paper', records, total: found?.totalCount, none: '当前场景暂无匹配稿件记录' } as const
  }

  return useAction(
    async (scene: (typeof paperMailTemplates)[number]['code']) => {
      const read = () => recipientsOf(scene)
      const { none, total = 0, ...found } = await whileLoading('正在拉取收件名单...', read)
      if (!found.records.length) return void toastWarning(none)
      // `total` is set only above the limit: 200 gives undefined, 201 gives 201.
      center.mailing = { ...found, scene, total: total > MOST ? total : undefined }
    },
    { failed: '收件名单拉取失败，请重试' },
  )
}
