import { normalizeId } from '@/services/format/id.ts'
import {
  firstTextOf,
  firstValueOf,
  isRecord,
  rowsOf,
  textOf,
  textsOf,
  type Row,
} from '@/services/format/record.ts'
import { toInsightCard, type CopilotInsightCard } from './insightBars.ts'

/** Events of a run, and stored messages, become the bubbles of the chat. */
const proposalStates = ['PENDING', 'CONFIRMED', 'CANCELLED', 'ROLLED_BACK'] as const
export type CopilotProposalState = (typeof proposalStates)[number]

interface CopilotClarification {
  question: string
  targetTitle: string
  options: { label: string; replyText: string; primary: boolean }[]
}

interface CopilotQuickAction {
  label: string
  prompt: string
  /** False: fills the composer, for the user to go on */
  autoSend: boolean
}

/** A change of low risk that the backend has made already */
interface CopilotAppliedChange {
  changesetId: string
  targetTitle: string
  diffSummary: string
  undoable: boolean
}

export interface CopilotMessage {
  id: string
  role: 'user' | 'assistant'
  content: string
  /** What the run is doing; shown only while it runs */
  statusText: string
  thinking: string
  clarification?: CopilotClarification
  quickActions: CopilotQuickAction[]
  applied?: CopilotAppliedChange
  appliedRolledBack: boolean
  insightCard?: CopilotInsightCard
  /** A change that staff must confirm; empty when none is proposed */
  changesetId: string
  planHash: string
  proposalSummary: string
  proposalState: CopilotProposalState
  /** Why there is no more: stands below what had arrived */
  ending: string
  failed: boolean
  /** It isn't the server's own answer, which may still come */
  unanswered: boolean
}

const changeOf = ({ changesetId, applied }: CopilotMessage) => changesetId || applied?.changesetId
/** Both tell of one change, made or proposed. */
export const isSameChange = (one: CopilotMessage, other: CopilotMessage) =>
  !!changeOf(one) && changeOf(one) === changeOf(other)

export const toMessage = (
  id: string,
  role: CopilotMessage['role'],
  rest: Partial<CopilotMessage> = {},
): CopilotMessage => ({
  id,
  role,
  content: '',
  statusText: '',
  thinking: '',
  ending: '',
  failed: false,
  unanswered: false,
  quickActions: [],
  appliedRolledBack: false,
  changesetId: '',
  planHash: '',
  proposalSummary: '',
  proposalState: 'PENDING',
  ...rest,
})

export const greeting = () =>
  toMessage('welcome', 'assistant', {
    content:
      '你好，我是Velmora AI 会务助手。直接提问即可查询实时报名、签到、酒店、专家与播控数据，或生成现场播报稿。',
  })

// ---------- Records as the server sends them ----------

const asRecord = (value: unknown) => (isRecord(value) ? value : undefined)

/** The first that is there, as it came: a piece of a text may begin with a blank */
const pieceOf = (data: Row, ...names: string[]) => String(firstValueOf(data, ...names) ?? '')

const toClarification = (data: Row): CopilotClarification => ({
  ...textsOf(data, 'question', 'targetTitle'),
  options: rowsOf(data.options).map((option) => ({
    ...textsOf(option, 'label', 'replyText'),
    primary: option.primary === true,
  })),
})

const toQuickActions = (value: unknown): CopilotQuickAction[] =>
  rowsOf(value).map((action) => ({
    ...textsOf(action, 'label', 'prompt'),
    autoSend: action.autoSend !== false,
  }))

const toApplied = (data: Row): CopilotAppliedChange => ({
  ...textsOf(data, 'targetTitle', 'diffSummary'),
  changesetId: normalizeId(data.changesetId),
  undoable: data.undoable === true,
})

/** Nothing without an id; `around` is the record that held this one. */
function toProposal(data: Row, unnamed: string, around: Row = {}): Partial<CopilotMessage> {
  const changesetId = normalizeId(data.changesetId)
  if (!changesetId) return {}
  return {
    changesetId,
    planHash: firstTextOf(data, 'planHash') || firstTextOf(around, 'planHash'),
    proposalSummary:
      firstTextOf(data, 'summary', 'title', 'description', 'proposalSummary') ||
      firstTextOf(around, 'summary') ||
      unnamed,
    proposalState: 'PENDING',
  }
}

// ---------- Events ----------

export interface CopilotRunEvent {
  /** Rises */
  seq?: number
  event?: string
  data?: unknown
}

const UNNAMED_CHANGE = '该操作涉及业务变更，请确认后执行'

/** What an event changes in the answer. */
export function applyRunEvent(
  answer: CopilotMessage,
  { event, data: sent }: CopilotRunEvent,
): Partial<CopilotMessage> {
  const data = asRecord(sent) ?? {}
  /** The record of that name; some events are that record themselves */
  const inner = (name: string) => asRecord(data[name]) ?? data

  switch (event) {
    case 'thinking':
      return {
        thinking: answer.thinking + pieceOf(data, 'thinking', 'thought', 'content'),
        statusText: '正在深度推理分析...',
      }
    case 'chunk':
    case 'token':
    case 'delta':
    case 'answer':
      return {
        content: answer.content + pieceOf(data, 'chunk', 'content', 'delta', 'answer', 'text'),
        statusText: '正在整理回复...',
      }
    case 'status':
    case 'tool':
    case 'step':
      return {
        statusText: pieceOf(inner('step'), 'status', 'message', 'label', 'toolName') || '正在检索实时数据...',
      }
    case 'clarification': {
      const clarification = toClarification(inner('clarification'))
      const content = answer.content || clarification.question
      return { clarification, content, statusText: '等待您进一步确认' }
    }
    case 'quickActions': {
      const quickActions = toQuickActions(data.quickActions)
      return quickActions.length ? { quickActions } : {}
    }
    case 'applied': {
      const applied = toApplied(inner('applied'))
      return { applied, appliedRolledBack: false, statusText: '低风险操作已自动生效' }
    }
    case 'insightCard':
      return { insightCard: toInsightCard(inner('insightCard')) }
    case 'proposal':
      return {
        ...toProposal(inner('proposal'), UNNAMED_CHANGE, data),
        statusText: '已生成操作提案，等待确认',
      }
    case 'complete':
    case 'done':
    case 'final':
    case 'result':
      return {
        ...(!answer.changesetId && toProposal(inner('proposal'), UNNAMED_CHANGE, data)),
        content: answer.content || firstTextOf(data, 'reply', 'answer', 'message', 'text'),
        statusText: '',
      }
    case 'error':
      return { ending: firstTextOf(data, 'error', 'message') || 'AI 响应异常', failed: true, statusText: '' }
  }
  return {}
}

const saysNothing = (answer: CopilotMessage) =>
  !answer.content && !answer.clarification && !answer.insightCard && !answer.applied && !answer.changesetId

/** What stands below an answer whose run is over. */
export function endingOf(answer: CopilotMessage, status = ''): Partial<CopilotMessage> {
  if (answer.ending) return {}
  if (status === 'failed') return { ending: '执行失败', failed: true }
  if (status === 'cancelled') return { ending: '已停止' }
  return saysNothing(answer) ? { ending: '已完成核查。' } : {}
}

// ---------- Stored messages ----------

function parsed(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

export function toStoredMessage(stored: Row, position: number): CopilotMessage {
  const cards = asRecord(parsed(stored.cardsJson)) ?? {}
  const [clarification, applied, insightCard] = ['clarification', 'applied', 'insightCard'].map((name) =>
    asRecord(cards[name]),
  )
  const state = textOf(cards.status).toUpperCase()
  const proposal = toProposal(cards, '待确认业务变更')
  const change = applied && toApplied(applied)
  /** The state is that of the proposal, where there is one */
  const isOfApplied = !proposal.changesetId || proposal.changesetId === change?.changesetId
  return toMessage(`h_${normalizeId(stored.id) || position}`, stored.role === 'user' ? 'user' : 'assistant', {
    content: pieceOf(stored, 'content'),
    ...proposal,
    proposalState: proposalStates.find((known) => known === state) ?? 'PENDING',
    clarification: clarification && toClarification(clarification),
    applied: change,
    appliedRolledBack: isOfApplied && state === 'ROLLED_BACK',
    insightCard: insightCard && toInsightCard(insightCard),
    quickActions: toQuickActions(parsed(stored.actionsJson)),
  })
}
