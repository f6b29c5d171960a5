/*
 * Sends a question and fills in its answer as polls bring it. `ask` shows the question and an
 * empty answer at once, then leaves `carryOut` to start the run and `follow` to poll it.
 * `conversation.run` ties them together: `ask` sets it, the end of the run or `stop` clears it,
 * and code that has awaited something compares it with its own run to see whether that still
 * counts.
 */
import { reactive } from 'vue'
import { reasonOf } from '@/components/useAction.ts'
import { pollCopilotChat, startCopilotChat, stopCopilotChat } from '@/services/api/copilot.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf } from '@/services/format/record.ts'
import { ApiError, isOutage, isUnconfirmed } from '@/services/request.ts'
import { applyRunEvent, endingOf, toMessage } from './runEvents.ts'
import type { Conversation, Conversations, CopilotRun } from './useConversation.ts'

export interface CopilotAttachment {
  attachmentId: string
  fileName: string
  fileType?: string
  fileSize?: number
  ossUrl?: string
}

const PAUSE = 450 // ms between two polls
const SILENT = 140 // polls without news: about a minute
const REPEATS = 3 // of a poll that got no reply

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Asks, and follows the run until its answer is complete. `activityId` is empty for the whole tenant. */
export function useCopilotRun(chat: Conversations, activityId: () => string) {
  /** Answers whether it was asked: one question at a time. */
  function ask(text: string, attachments: CopilotAttachment[] = []): boolean {
    const question = text.trim()
    const conversation = chat.current()
    if (!conversation || conversation.run || !(question || attachments.length)) return false

    const message = question || `请解析并处理我上传的 ${attachments.length} 份附件`
    const names = attachments.map(({ fileName }) => fileName).join('、')
    const now = Date.now()
    const answer = toMessage(`a_${now + 1}`, 'assistant', { statusText: '正在查询实时数据...' })
    // Reactive from the start: later changes are written through `run.answer` and so reach the
    // screen.
    const run = reactive({ id: '', answer })
    conversation.messages.push(
      toMessage(`u_${now}`, 'user', { content: names ? `${message}\n[附件: ${names}]` : message }),
      run.answer,
    )
    conversation.run = run
    // Not awaited, so `ask` can answer at once; failures are turned into an ending in there.
    void carryOut(conversation, run, message, attachments)
    return true
  }

  async function carryOut(
    conversation: Conversation,
    run: CopilotRun,
    message: string,
    attachments: CopilotAttachment[],
  ) {
    try {
      const { data } = await startCopilotChat({
        activityId: activityId() || 0,
        message,
        sessionId: conversation.id || undefined,
        portfolioMode: !activityId(),
        attachments: attachments.length ? attachments : undefined,
      })
      run.id = normalizeId(data?.runId)
      if (!run.id) end(run, '未能启动 AI 会话，请稍后再试。')
      else if (conversation.run === run) await follow(conversation, run)
      else await stopCopilotChat(run.id) // it was stopped before it had an id
    } catch (error) {
      // Without an id it is open whether the run began at all; with one it did, and only an outage
      // counts as lost.
      const isLost = run.id ? isOutage(error) : isUnconfirmed(error)
      // A stopped answer has its ending already. Only a lost reply replaces it, since the stop is
      // then uncertain.
      if (conversation.run !== run && !isLost) return // it was stopped
      if (isLost) lose(run)
      else if (run.id) lose(run, reasonOf(error))
      else end(run, error instanceof ApiError ? `执行失败：${error.message}` : '执行失败')
    } finally {
      // After a stop another question may have put its own run here, which must not be cleared.
      if (conversation.run === run) conversation.run = undefined
    }
  }

  // `unanswered` keeps the question among the waiting ones, so `catchUp` can still find its answer
  // later.
  const end = ({ answer }: CopilotRun, ending: string) =>
    Object.assign(answer, { ending, failed: true, unanswered: true })
  /** Once begun, it goes on without us. */
  const lose = (run: CopilotRun, why = '') =>
    end(run, `${why.replace(/。$/, '') || '网络中断'}，结果未确认，请核对后再操作`)

  // Polls one at a time, asking for what came after the highest seq so far. If the run was stopped
  // or its conversation left the screen, it ends without touching the answer.
  async function follow(conversation: Conversation, run: CopilotRun) {
    let afterSeq = 0
    let silent = 0
    let lost = 0
    while (conversation.run === run && conversation === chat.shown) {
      const reply = await pollCopilotChat(run.id, afterSeq).catch((error: unknown) => {
        // An outage gives no reply instead of an error, up to three in a row, with pauses of 1, 2
        // and 3 seconds. The fourth is thrown.
        if (!isOutage(error) || ++lost > REPEATS) throw error
      })
      if (!reply) {
        await pause(lost * 1000)
        continue
      }
      lost = 0
      const { events, completed, status } = reply.data ?? {}
      for (const event of rowsOf(events)) {
        // For other events this is `Object(false)`, which has no `sessionId`, so the id stays as
        // it is.
        const { sessionId } = Object(event.event === 'session' && event.data)
        conversation.id = normalizeId(sessionId) || conversation.id
        Object.assign(run.answer, applyRunEvent(run.answer, event))
        // An event without a seq, or with a lower one, doesn't move the position back.
        afterSeq = Math.max(afterSeq, toNumberOr(event.seq, 0))
      }
      const state = textOf(status)
      if (completed === true || ['completed', 'failed', 'cancelled'].includes(state))
        return void Object.assign(run.answer, endingOf(run.answer, state))
      silent = rowsOf(events).length ? 0 : silent + 1
      if (silent === SILENT) return end(run, '响应超时，请稍后在历史会话中查看')
      await pause(PAUSE)
    }
  }

  /** What has arrived stays. */
  function stop() {
    const run = chat.shown?.run
    if (!run) return
    // Cleared before anything is sent, so the poll loop ends and a new question can be asked at
    // once.
    chat.shown!.run = undefined
    Object.assign(run.answer, endingOf(run.answer, 'cancelled'))
    // Without an id there is nothing to send yet: `carryOut` stops the run once its id arrives.
    if (run.id) stopCopilotChat(run.id).catch((error: unknown) => isOutage(error) && lose(run))
  }

  return { ask, stop }
}
