/*
 * Examines one send task: a diagnosis of its failures next to a paged list of its recipients. Both
 * load as soon as the composable is called, and again through the reload that the smart retry is
 * given. The number of failures is stored with the diagnosis, and the retry compares it with a
 * fresh count before it asks for confirmation. Putting numbers on the DND list is a separate
 * action.
 */
import { reactive, ref, watch } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  addSmsDnd,
  diagnoseSmsTask,
  getSmsSendTaskDetail,
  smartRetrySmsTask,
} from '@/services/api/messages.ts'
import { quietly } from '@/services/api/options.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import { ApiError } from '@/services/request.ts'
import type { MessageDesk } from './messageDesk.ts'
import type { SmsSendTask } from './smsRecords.ts'
import { countFailures } from './useSmsRecords.ts'
import { normalizeSmsTaskDiagnosis, toRecipient, type TaskRecipient } from './taskDiagnosis.ts'

/** One task: who has got it, why others haven't, and what can be done about that. */
export function useTaskDiagnosis(desk: MessageDesk, task: SmsSendTask, afterSending: () => unknown) {
  const diagnosis = useLoad(async () => {
    // Counted before the diagnosis is made: a failure that arrives in between makes the later
    // comparison differ, so a retry isn't confirmed on findings that miss it.
    const failures = await countFailures(task.id, desk.appid)
    const { data } = await diagnoseSmsTask(task.id, quietly(desk.appid))
    const found = normalizeSmsTaskDiagnosis(data)
    // A reply that arrived but reports no usable diagnosis is turned into a failed load, so
    // diagnosis.value holds only results that are ok.
    if (!found.ok) throw new ApiError(found.error || '诊断失败', { kind: 'server', code: 500, read: true })
    return { ...found, failures }
  })

  // Starts with the failures if the task has any, otherwise with everyone: '' becomes undefined in
  // the question, which sets no status.
  const status = ref(task.failedCount ? '2' : '')
  const recipients = usePagedList({
    question: () => ({ status: status.value || undefined }),
    async load(range, question) {
      const { page } = await getSmsSendTaskDetail(task.id, { ...range, ...question }, desk.appid)
      return { ...page, list: page?.list?.map(toRecipient) }
    },
    key: ({ id }: TaskRecipient) => id,
  })
  watch(status, () => recipients.reload())

  const reload = (how?: { quiet: boolean }) => Promise.all([diagnosis.reload(how), recipients.reload(how)])
  void reload()

  const retry = useAction(
    async () => {
      const { data } = await smartRetrySmsTask(task.id, desk.appid)
      showHostToast((data?.message || '智能重试已执行完成').slice(0, 32), { tone: 'success', duration: 2800 })
    },
    {
      async ask() {
        // The diagnosis must have loaded before this runs, as its value is taken unchecked. If it
        // found 5 failures and there are 3 now, the retry is called off as outdated.
        const { failures, recoverableCount } = diagnosis.value!
        if ((await countFailures(task.id, desk.appid)) !== failures)
          throw new Outdated('失败情况已有变化，请核对后再重试')
        return {
          title: '确认 AI 智能定向重试',
          content: `系统将仅重发 ${recoverableCount} 条流控/网络抖动等可恢复失败项，自动跳过空号、参数错误及 DND 黑名单号码。确定继续？`,
          confirmText: '立即重试',
        }
      },
      failed: '智能重试失败',
      unsure: UNSURE,
      lost: lostReplies.retry,
      // The resend concerns the lists outside this view as well, so the caller is told before the
      // diagnosis and recipients are renewed.
      reload(how) {
        afterSending()
        return reload(how)
      },
    },
  )

  const block = useAction(
    async (mobiles: string[]) => {
      const reason = '批量任务失败诊断：空号/停机/拒收自动拦截'
      const { added } = await addSmsDnd({ mobiles, source: 'failure_diagnose', reason }, desk.appid)
      // The server's own count wins, even when it is 0; only a missing one falls back to the
      // quantity handed in.
      toastSuccess(`已将 ${added ?? mobiles.length} 个号码加入 DND`)
    },
    { failed: '加入黑名单失败' },
  )

  return reactive({ diagnosis, status, recipients, retry, block })
}
