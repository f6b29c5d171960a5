/*
 * Sends a decision on a proposed or applied change to the server and, once the call has resolved,
 * writes the result into the message it was given. Four actions share one busy flag and one
 * recheck. The recheck reads the stored messages of the conversation again and copies the state
 * found there, so the message can catch up with a decision made elsewhere.
 */
import { ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import {
  cancelCopilotChangeset,
  confirmCopilotChangeset,
  listCopilotSessionMessages,
  rollbackCopilotChangeset,
} from '@/services/api/copilot.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { rowsOf } from '@/services/format/record.ts'
import { isSameChange, toStoredMessage, type CopilotMessage } from './runEvents.ts'

/** What staff decide about the changes of one answer, one decision at a time. */
export function useProposals(message: CopilotMessage, conversationId: () => string) {
  const actionBusy = ref(false)

  /** What the server says has become of the change: a colleague may have decided, or the reply was lost. */
  async function look() {
    // The conversation id is read at the time of the call, so a recheck asks about the
    // conversation that is current by then.
    const { data } = await listCopilotSessionMessages(conversationId())
    const stored = rowsOf(data?.messages).map(toStoredMessage)
    const same = stored.find((one) => isSameChange(one, message))
    // Without a stored counterpart the message keeps the state it has; a failed request does the
    // same, because `recheck` swallows the error.
    if (!same) return
    message.proposalState = same.proposalState
    message.appliedRolledBack = same.appliedRolledBack
  }
  const recheck = () => look().catch(() => {})
  const one = { cut: 28, lock: actionBusy, recheck, refused: recheck }

  const confirm = useAction(
    async () => {
      // The plan hash goes along with the id here; cancelling and rolling back send the id alone.
      await confirmCopilotChangeset(message.changesetId, message.planHash)
      message.proposalState = 'CONFIRMED'
      toastSuccess('变更已执行生效')
    },
    {
      ...one,
      ask: () => ({
        title: '确认执行 AI 变更提案',
        content: message.proposalSummary || '确认执行该项业务写操作？',
        confirmText: '确认执行',
      }),
      failed: '执行失败',
    },
  )

  const cancel = useAction(
    async () => {
      await cancelCopilotChangeset(message.changesetId)
      message.proposalState = 'CANCELLED'
      showHostToast('已取消提案')
    },
    { ...one, failed: '取消失败' },
  )

  const rollBack = useAction(
    async () => {
      await rollbackCopilotChangeset(message.changesetId)
      message.proposalState = 'ROLLED_BACK'
      toastSuccess('已回滚撤销')
    },
    {
      ...one,
      ask: () => ({
        title: '撤销回滚变更',
        content: '确认将该提案所做的业务修改无损回滚至变更前状态？',
        confirmText: '确认回滚',
        tone: 'danger',
      }),
      failed: '回滚失败',
    },
  )

  const undoApplied = useAction(
    async () => {
      // This takes the id from `applied`, not the message's own `changesetId`, and marks
      // `appliedRolledBack` instead of `proposalState`. It must run only on a message that has
      // `applied`.
      await rollbackCopilotChangeset(message.applied!.changesetId)
      message.appliedRolledBack = true
      toastSuccess('已无损撤销')
    },
    {
      ...one,
      ask: () => ({
        title: '撤销已生效变更',
        content: `确认撤销「${message.applied!.targetTitle || '该项操作'}」？`,
        confirmText: '确认撤销',
        tone: 'danger',
      }),
      failed: '撤销失败',
    },
  )

  return { actionBusy, confirm, cancel, rollBack, undoApplied }
}
