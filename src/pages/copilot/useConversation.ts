import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { useLatest } from '@/components/useLatest.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  getCopilotCurrentSession,
  listCopilotSessionMessages,
  listCopilotSessions,
  newCopilotSession,
} from '@/services/api/copilot.ts'
import { toastError, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textsOf, type Row } from '@/services/format/record.ts'
import { getStoredAppid } from '@/services/session.ts'
import { greeting, isSameChange, toStoredMessage, type CopilotMessage } from './runEvents.ts'

/** A question on its way to its answer */
export interface CopilotRun {
  /** Empty until the server has given one */
  id: string
  answer: CopilotMessage
}

export interface Conversation {
  /** Empty until the server has given one */
  id: string
  messages: CopilotMessage[]
  /** What was said before couldn't be had: an old answer there would pass for a new one */
  unread?: boolean
  run?: CopilotRun
}

function toConversation(id?: unknown, stored?: unknown): Conversation {
  const messages = rowsOf(stored).map(toStoredMessage)
  return reactive({ id: normalizeId(id), messages: messages.length ? messages : [greeting()] })
}

const toSession = (row: Row) => ({
  ...textsOf(row, 'title', 'updateOn', 'createOn'),
  id: normalizeId(row.id),
})
export type CopilotSessionSummary = ReturnType<typeof toSession>

/** Which questions have their answer, and which wait: others may have been asked meanwhile. */
function questionsIn(messages: CopilotMessage[]) {
  const waiting: CopilotMessage[] = []
  const answered: CopilotMessage[] = []
  for (const one of messages) {
    if (one.role === 'user') waiting.push(one)
    else if (waiting.length && !one.unanswered) answered.push(waiting.pop()!)
  }
  return { waiting, answered }
}

/** The server leaves out what was attached */
const wordsOf = ({ content }: CopilotMessage) => content.split('\n[附件: ')[0]
const isLike = (question: CopilotMessage) => (one: CopilotMessage) =>
  one.role === 'user' && wordsOf(one) === wordsOf(question)
const times = (question: CopilotMessage, list: CopilotMessage[]) => list.filter(isLike(question)).length

/**
 * What the server has and, where they were asked, the questions that never got there. Each without an answer keeps its
 * warning.
 */
function joinLost(stored: CopilotMessage[], shown: CopilotMessage[]) {
  const { waiting } = questionsIn(stored)
  const { answered } = questionsIn(shown)
  const joined = [...stored]
  let next = joined.length // where the question stands that was asked after it
  for (const [n, question] of [...shown.entries()].reverse()) {
    if (question.role !== 'user') continue
    const warning = shown.slice(n + 1, n + 2).filter(({ unanswered }) => unanswered)
    const known = joined.slice(0, next).findLastIndex(isLike(question))
    // Those of its words that the server has show here already, with their answers
    const isLost = warning.length && times(question, stored) <= times(question, answered)
    if (isLost) {
      joined.splice(next, 0, question, ...warning)
    } else if (known >= 0) {
      next = known
      if (waiting.includes(joined[known]!)) joined.splice(known + 1, 0, ...warning)
    }
  }
  return joined
}

/** The one conversation on screen, and those before it. `scope` names the conference; "0": the whole tenant. */
export function useConversation(scope: () => string) {
  const latest = useLatest()
  const shown = shallowRef<Conversation>()
  const loading = ref(true)
  const state = computed(() => (loading.value ? 'loading' : shown.value ? 'filled' : 'failed'))

  /** Puts another conversation on screen. The last one asked for wins; until it is there, the old one waits. */
  async function open(load: () => Promise<Conversation>): Promise<boolean> {
    loading.value = true
    const outcome = await latest.run(load)
    if (!outcome) return false
    loading.value = false
    if ('error' in outcome) throw outcome.error
    shown.value = outcome.value
    return true
  }

  async function readCurrent() {
    const reply = await getCopilotCurrentSession(scope())
    const { session, messages }: Row = reply.data ?? { ...reply }
    return toConversation(Object(session).id, messages)
  }
  const read = async (id: string) => toConversation(id, (await listCopilotSessionMessages(id)).data?.messages)

  const error = shallowRef<unknown>()
  async function reload() {
    // The page shows it, and offers to load again
    await open(readCurrent).catch((reason: unknown) => (error.value = reason))
  }

  useBackOnline(() => state.value === 'failed', reload)

  /** Brings an answer that nobody has followed to its end: the line was lost, or the app was loaded again. */
  async function catchUp() {
    const left = shown.value
    if (!left || left.unread || left.run) return
    const { waiting, answered } = questionsIn(left.messages)
    if (!waiting.length) return
    const last = left.messages.at(-1)
    const now = await (left.id ? read(left.id) : readCurrent())
    const there = questionsIn(now.messages).answered
    const hasCome = waiting.some((question) => times(question, there) > times(question, answered))
    // What was asked meanwhile isn't in there yet: the next reply has it
    if (!hasCome || left.run || left.messages.at(-1) !== last) return
    left.id = now.id
    const stored = now.messages.map((one) => {
      // Those that show already are being read, or decided about
      const old = left.messages.find((other) => other.id === one.id || isSameChange(other, one))
      return old?.unanswered ? Object.assign(old, one) : (old ?? one)
    })
    left.messages = joinLost(stored, left.messages)
  }

  /** Nothing of it may be seen or changed any more: it belongs to another conference or tenant. */
  function leave() {
    latest.drop()
    shown.value = undefined
    loading.value = true
  }
  onScopeDispose(leave)

  const begin = useAction(
    async () => {
      const create = async () => toConversation((await newCopilotSession(scope())).data?.id)
      if (await open(create)) toastSuccess('已开启新对话')
    },
    { failed: '创建新对话失败', cut: 28 },
  )

  const history = usePagedList({
    question: () => ({ activityId: scope(), appid: getStoredAppid() }),
    load: async (_, { activityId }) => ({
      list: rowsOf((await listCopilotSessions(activityId)).data).map(toSession),
    }),
    key: ({ id }) => id,
  })

  async function pick({ id }: CopilotSessionSummary) {
    await open(() => read(id)).catch(() => toastError('加载历史会话失败'))
  }

  return reactive({
    shown,
    error,
    state,
    /** From the question on, until the answer is complete */
    running: computed(() => !!shown.value?.run),
    /** Where a question can be asked now: without its history too, when that can't be had */
    current: () =>
      loading.value ? undefined : (shown.value ??= Object.assign(toConversation(), { unread: true })),
    reload,
    catchUp,
    leave,
    begin,
    history,
    pick,
  })
}

export type Conversations = ReturnType<typeof useConversation>
