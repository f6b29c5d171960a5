/*
 * Shows what was sent as two paged lists, single messages or tasks, of which filter.mode picks
 * one. Each has a flag saying that it is out of date: open loads only if that is raised, while a
 * change of mode or status loads regardless. After a send or retry, afterSending raises both
 * flags, renews the balance and reloads the current list if its tab is showing.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  getSmsSendTaskDetail,
  listSmsMessages,
  listSmsSendTasks,
  retrySmsSendTask,
} from '@/services/api/messages.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { countOf } from '@/services/format/record.ts'
import { lostReplies, UNSURE } from '@/services/lostReplies.ts'
import type { At } from '@/services/request.ts'
import { useInputs } from './inputs.ts'
import { accountPages, type MessageDesk } from './messageDesk.ts'
import { toSendLog, toSendTask, type SendLog, type SmsSendTask } from './smsRecords.ts'

/** How many of a task's messages have failed by now: while it runs, and when colleagues retry it, that changes. */
export async function countFailures(taskId: string, at: At) {
  // One row is requested because only the total matters; the row itself is ignored.
  const { page } = await getSmsSendTaskDetail(taskId, { page: 1, limit: 1, status: '2' }, at)
  return countOf(page?.totalCount)
}

/** What was sent: message by message, and task by task. */
export function useSmsRecords(desk: MessageDesk) {
  const inputs = useInputs()
  const filter = inputs.records
  const logs = usePagedList({
    question: () => ({ mobile: filter.mobile.trim(), sendStatus: filter.sendStatus }),
    load: accountPages(desk, listSmsMessages, toSendLog),
    key: ({ id }: SendLog) => id,
  })
  const tasks = usePagedList({
    load: accountPages(desk, listSmsSendTasks, toSendTask),
    key: ({ id }: SmsSendTask) => id,
  })
  const list = computed(() => (filter.mode === 'logs' ? logs : tasks))

  /** Something was sent since they were loaded: who doesn't find it there sends it twice */
  const old = reactive({ logs: true, tasks: true })
  async function reload(how?: { quiet: boolean }) {
    const { mode } = filter
    // Lowered before the request and not after it: if afterSending raises the flag while this load
    // runs, it stays raised and the next open loads again. The mode is kept from the start, as it
    // may be switched during the wait.
    old[mode] = false
    if (!(await list.value.reload(how))) old[mode] = true
  }
  const open = () => (old[filter.mode] ? reload({ quiet: true }) : undefined)
  // The mobile filter isn't watched here, so typing a number doesn't start a request through this
  // watcher.
  watch([() => filter.mode, () => filter.sendStatus], () => reload())

  function afterSending() {
    Object.assign(old, { logs: true, tasks: true })
    void desk.balance.reload({ quiet: true })
    if (inputs.tab === 'records') void open()
  }

  const retry = useAction(
    async ({ id }: SmsSendTask) => {
      await retrySmsSendTask({ taskId: id }, desk.appid)
      toastSuccess('已触发失败重试')
    },
    {
      async ask({ id }) {
        // The row on screen may be older than the server's state, so the failures are counted at
        // the moment of asking. With none left the question isn't put at all.
        const failures = await countFailures(id, desk.appid)
        if (!failures) throw new Outdated('该任务已没有发送失败的短信')
        return {
          title: '重试失败短信',
          content: `确定重新发送该任务下失败的 ${failures} 条短信吗？`,
          confirmText: '确认重试',
        }
      },
      failed: '重试失败',
      unsure: UNSURE,
      lost: lostReplies.retry,
      reload: afterSending,
    },
  )

  /** Whose failures are looked into */
  const looked = shallowRef<SmsSendTask>()

  return reactive({ filter, logs, tasks, list, open, reload, afterSending, retry, looked })
}
