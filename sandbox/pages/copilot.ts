/*
 * Plays a chat assistant whose answers are laid out in advance as timed steps. A question starts a
 * run that holds all its steps; polling hands out those that are due, and when the run ends they
 * are folded into one message of the session. No timer is involved: finished runs are closed when
 * somebody polls or reads messages. Some answers change an attendee's remarks, and such changes
 * can be confirmed, cancelled or rolled back through routes of their own.
 */
import { userOf } from '../account.ts'
import { guestsOf } from '../ops-biz/applyOrders.ts'
import { signStats } from '../onsite/checkin.ts'
import { on, records, Refusal, stamp, type Call } from '../core.ts'
import { openExceptions } from '../onsite/exceptions.ts'
import { expertRows } from '../stage-academic/expertDesk.ts'
import { hasDeclined } from '../stage-academic/experts.ts'
import { phaseOf } from './workbench.ts'
import { activities, type Attendee } from '../world.ts'

/** The AI assistant: a word in the question tells what kind of answer it gives. */
interface Change {
  id: string
  /**
   * Has to come back with the confirmation, or that is refused.
   */
  planHash: string
  /**
   * PENDING leads to CONFIRMED or CANCELLED, and only CONFIRMED leads on to ROLLED_BACK.
   */
  status: 'PENDING' | 'CONFIRMED' | 'CANCELLED' | 'ROLLED_BACK'
  /**
   * True writes the new remarks, false puts the earlier ones back.
   */
  turn: (on: boolean) => void
}

interface Message {
  id: number
  role: 'user' | 'assistant'
  content: string
  /**
   * The data of an answer's steps, merged into one object; empty for a question.
   */
  cards: Record<string, unknown>
  actions: object[]
}

interface Session {
  id: string
  /** User, tenant and conference */
  owner: string
  /**
   * Empty until the first question, whose first 20 characters it takes.
   */
  title: string
  createOn: string
  updateOn: string
  messages: Message[]
}

/** What happens, and how many milliseconds after the question */
type Step = [after: number, event: string, data: Record<string, unknown>]

interface Run {
  id: string
  session: Session
  /**
   * When the question came, in milliseconds. The times in the steps count from here.
   */
  from: number
  steps: Step[]
  /** How it ends, or ended */
  status: 'completed' | 'failed' | 'cancelled'
  /**
   * As long as this is false, status is only the planned ending, and polling reports "running"
   * instead.
   */
  over: boolean
}

const sessions = records<Session[]>(() => [])
const runs = records<Run[]>(() => [])
const changes = records<Change[]>(() => [])
/**
 * One counter for sessions, messages, runs, changes and attachments, so no number is given out
 * twice.
 */
let lastId = 900

/**
 * The user must come first, since the messages route checks only the start of the owner. Without a
 * conference the last part is "0".
 */
const ownerOf = (call: Call, activityId: unknown) =>
  [userOf(call).userId, call.appid, String(activityId || '0')].join(' ')

/**
 * Put in front, so the first session found for an owner is the newest.
 */
function begin(owner: string): Session {
  const now = stamp()
  const session = { id: `c${++lastId}`, owner, title: '', createOn: now, updateOn: now, messages: [] }
  sessions.value.unshift(session)
  return session
}

// ---------- Answers ----------

/** Text arrives a few letters at a time. */
const typed = (text: string, from: number, pause = 60): Step[] =>
  (text.match(/[^]{1,8}/g) ?? []).map((chunk, n) => [from + n * pause, 'chunk', { chunk }])

/**
 * Only records the change; the caller or a later confirmation applies it. The remarks to go back
 * to are those at the time of the proposal.
 */
function propose(guest: Attendee, remarks: string): Change {
  const before = guest.remarks
  const turn = (on: boolean) => void (guest.remarks = on ? remarks : before)
  const change: Change = { id: `cs-2026-${++lastId}`, planHash: `plan${lastId}`, status: 'PENDING', turn }
  changes.value.push(change)
  return change
}

function signAnswer(activityId: string): Step[] {
  const { totalApply, signedCount, signRate, channelBreakdown } = signStats(activityId)
  // The channel's count is renamed because signedCount is already the total here.
  const rows = channelBreakdown.map(({ channelName, totalCount, signedCount: signed }) => ({
    channel: channelName,
    total: totalCount,
    signed,
    left: totalCount - signed,
  }))
  const table = rows.map(({ channel, total, signed }) => `| ${channel} | ${total} | ${signed} |`)
  // Table rows are joined by single line breaks and sections by blank lines, since a blank line
  // would end a Markdown table.
  const text = [
    `### 签到进度`,
    `应到 **${totalApply}** 人，已签到 **${signedCount}** 人（${signRate}）。`,
    ['| 报名通道 | 应到 | 已签 |', '|---|---|---|', ...table].join('\n'),
    '建议：\n1. 优先联系未到的特邀嘉宾\n2. 主会场入口保留 `2` 条快速通道',
  ].join('\n\n')
  // Must fit the start and pause used for the text below, so that the cards follow its last chunk.
  // 100 characters make 13 chunks, the last at 1200 + 12 × 60 = 1920, and the cards come at 1980.
  const after = 1200 + Math.ceil(text.length / 8) * 60
  const insightCard = {
    title: '各通道签到情况',
    dimensionLabel: '报名通道',
    summaryKpis: [
      { label: '应到', value: totalApply },
      { label: '已签到', value: signedCount },
      { label: '签到率', value: signRate },
    ],
    columns: [
      { key: 'channel', label: '通道' },
      { key: 'signed', label: '已签' },
      { key: 'total', label: '应到' },
      { key: 'left', label: '未到' },
    ],
    rows,
    metricUnit: '人',
  }
  const quickActions = [
    { label: '查看未签到名单', prompt: '列出还没到的特邀嘉宾' },
    { label: '拟一条催签短信', prompt: '请拟一条短信，提醒以下人员签到：', autoSend: false },
  ]
  return [
    [200, 'thinking', { thinking: '用户想了解签到进度。' }],
    [500, 'thinking', { thinking: '先取各报名通道的应到与已签人数，再按通道对比。' }],
    [800, 'tool', { toolName: '正在读取签到台账...' }],
    ...typed(text, 1200),
    [after, 'insightCard', { insightCard }],
    [after, 'quickActions', { quickActions }],
  ]
}

/** What the records say about it. */
function findingsOf(question: string, activityId: string) {
  // Empty text for an empty list lets the callers fall back to their all-clear sentence with ||.
  const listed = (what: string, names: string[]) =>
    names.length ? `${names.length} ${what}：${names.join('、')}。` : ''
  // Guests are tested first, so a question that names both guests and experts is answered about
  // guests.
  if (question.includes('嘉宾')) {
    const missing = signStats(activityId).seatOverview.unarrivedVips.map(({ contact }) => contact)
    return listed('位特邀嘉宾还没到', missing) || '特邀嘉宾已全部到场。'
  }
  if (question.includes('专家')) {
    const coming = expertRows(activityId).filter((expert) => !hasDeclined(expert))
    // Null means no answer yet. Experts who declined are already out, so they are missed in
    // neither list.
    const unsure = coming.filter(({ isAttend }) => isAttend === null).map(({ name }) => name)
    const homeless = coming.filter(({ isTrip }) => !isTrip).map(({ name }) => name)
    // An expert who hasn't confirmed and has no trip appears in both sentences.
    const found = listed('位专家待确认参会', unsure) + listed('位专家行程待填', homeless)
    return found || '特邀专家均已确认，行程已齐。'
  }
  const open = openExceptions(activityId).map(({ title }) => title)
  return listed('条异常工单尚未解决', open) || '目前筹备有序，暂无需要您立即处理的事项。'
}

/**
 * The order of the tests matters, as the first known word decides: a question with both 签到 and 修改
 * gets the sign-in report and changes nothing. Without a known word the answer comes from
 * findingsOf.
 */
function stepsFor(question: string, asked: string): Step[] {
  const activityId = asked === '0' ? '1001' : asked // of all conferences, the one under way
  if (question.includes('签到')) return signAnswer(activityId)
  // With a single guest, second is that same guest. With none both are undefined, and the two
  // branches that change remarks are passed over.
  const [first, second = first] = guestsOf(activityId)
  if (second && question.includes('修改')) {
    // Stored as PENDING at once, although the card only appears after 900 ms.
    const { id, planHash } = propose(second, '需安排接机')
    const summary = `将「${second.contact}」的参会备注改为「需安排接机」`
    return [
      ...typed('已找到该参会人，以下变更需要您确认后才会执行。', 300),
      [900, 'proposal', { proposal: { changesetId: id, planHash, summary } }],
    ]
  }
  if (first && question.includes('备注')) {
    const before = first.remarks
    // Empty remarks become "已联系志愿者" alone, without a leading comma; existing ones are kept in
    // front.
    const after = [before, '已联系志愿者'].filter(Boolean).join('，')
    // Applied without asking. It's marked CONFIRMED because a rollback accepts no other status.
    const change = propose(first, after)
    change.turn(true)
    change.status = 'CONFIRMED'
    const applied = {
      changesetId: change.id,
      targetTitle: first.contact,
      diffSummary: `参会备注：${before || '无'} → ${after}`,
      undoable: true,
    }
    return [[600, 'applied', { applied }]]
  }
  if (question.includes('哪个')) {
    const options = activities.value.slice(0, 2).map(({ name }, n) => ({
      label: name,
      replyText: `查询「${name}」的进展`,
      primary: n === 0,
    }))
    const clarification = { question: '您想查询哪一场会议？', targetTitle: '会议', options }
    return [[600, 'clarification', { clarification }]]
  }
  if (question.includes('慢')) {
    const text = '各会场运行平稳，正在逐项核对签到、餐票、住宿与接送安排。'.repeat(12)
    // 28 characters twelve times make 336, so 42 chunks about 476 ms apart. That takes some 20
    // seconds, long enough to stop the answer midway.
    return typed(text, 500, 20_000 / (text.length / 8))
  }
  // Only the step before the failure; chat/start sets the failed ending from the same word.
  if (question.includes('失败')) return [[600, 'status', { status: '正在检索实时数据...' }]]
  const name = activities.value.find(({ id }) => id === activityId)?.name ?? '名下会议'
  return typed(`「${name}」${findingsOf(question, activityId)}`, 500)
}

/** The answer joins the conversation once its run is over. */
function close(run: Run, steps: Step[], status = run.status) {
  // The steps are passed in separately because a stopped run closes with only those that were due.
  Object.assign(run, { over: true, status })
  // Merging keeps the last value of each key. A proposal is unpacked, so its changesetId lies at
  // the top of the cards, while applied stays nested; stored() looks in both places.
  const { proposal, quickActions = [], ...cards } = Object.assign({}, ...steps.map(([, , data]) => data))
  // Chunks are joined back into the full text, and steps without one add nothing.
  run.session.messages.push({
    id: ++lastId,
    role: 'assistant',
    content: steps.map(([, , { chunk = '' }]) => chunk).join(''),
    cards: { ...cards, ...proposal },
    actions: quickActions,
  })
}

// ---------- Runs ----------

const copilot = '/ai/admin/copilot'

on(`POST ${copilot}/chat/start`, (call) => {
  const { activityId, message, sessionId } = call.body
  const owner = ownerOf(call, activityId)
  const own = sessions.value.filter((session) => session.owner === owner)
  // A sessionId counts only among the owner's own sessions. Otherwise the newest of them is used,
  // and a new one begins if there is none.
  const session = own.find(({ id }) => id === sessionId) ?? own[0] ?? begin(owner)
  session.title ||= message.slice(0, 20)
  session.updateOn = stamp()
  session.messages.push({ id: ++lastId, role: 'user', content: message, cards: {}, actions: [] })
  // The ending is settled now but shown only once the run is over.
  const status = message.includes('失败') ? 'failed' : 'completed'
  const steps = stepsFor(message, String(activityId || '0'))
  const run: Run = { id: `r${++lastId}`, session, from: Date.now(), steps, status, over: false }
  runs.value.push(run)
  return { data: { runId: run.id } }
})

const runOf = (id: unknown) => {
  const run = runs.value.find((one) => one.id === id)
  if (!run) throw new Refusal('会话任务不存在')
  return run
}
/**
 * With steps at 200, 500 and 800, a poll 600 ms after the question gets the first two.
 */
const sofar = ({ from, steps }: Run) => steps.filter(([after]) => after <= Date.now() - from)

/** Answers get ready whether or not somebody waits for them. */
function closeFinished() {
  // Skipping runs that are over keeps an answer from joining its session twice.
  for (const run of runs.value) if (!run.over && sofar(run).length === run.steps.length) close(run, run.steps)
}

on(`GET ${copilot}/chat/poll`, ({ query }) => {
  // Comes before the run is read, so that the poll which brings the last steps can already report
  // the end.
  closeFinished()
  const run = runOf(query.runId)
  const happened = sofar(run)
  // The session event is always number 1 and steps count from 2 in their order, so numbers stay
  // the same between polls. An afterSeq of 3 leaves out the session and the first two steps.
  const events = [
    { seq: 1, event: 'session', data: { sessionId: run.session.id } },
    ...happened.map(([, event, data], n) => ({ seq: n + 2, event, data })),
  ].filter(({ seq }) => seq > Number(query.afterSeq))
  return { data: { events, completed: run.over, status: run.over ? run.status : 'running' } }
})

on(`POST ${copilot}/chat/stop`, ({ body }) => {
  const run = runOf(body.runId)
  // What was already said stays in the conversation. Stopping a run that is over does nothing.
  if (!run.over) close(run, sofar(run), 'cancelled')
})

// ---------- Changes ----------

/** Each step is taken once, whoever asks again. */
function turnChange({ changesetId, planHash }: Call['body'], from: Change['status'], to: Change['status']) {
  const change = changes.value.find(({ id }) => id === changesetId)
  // The status check makes a repeated request fail instead of writing the remarks again. An
  // unknown change gets the same refusal.
  if (!change || change.status !== from) throw new Refusal('该提案已处理，请刷新会话后查看')
  if (to === 'CONFIRMED' && planHash !== change.planHash) throw new Refusal('提案内容已变化，请重新发起')
  // A pending change was never applied, so cancelling has nothing to undo. A rollback passes
  // false, which restores the old remarks.
  if (to !== 'CANCELLED') change.turn(to === 'CONFIRMED')
  change.status = to
}
on(`POST ${copilot}/confirm`, ({ body }) => turnChange(body, 'PENDING', 'CONFIRMED'))
on(`POST ${copilot}/cancel`, ({ body }) => turnChange(body, 'PENDING', 'CANCELLED'))
on(`POST ${copilot}/rollback`, ({ body }) => turnChange(body, 'CONFIRMED', 'ROLLED_BACK'))

// ---------- Conversations ----------

function stored({ messages }: Session) {
  // Brings in answers that finished while nobody polled; they are pushed to this same messages
  // array before it's mapped.
  closeFinished()
  return messages.map(({ id, role, content, cards, actions }) => {
    // Object() turns a missing value into an empty object. Messages without a change get an
    // undefined status, which JSON leaves out.
    const { changesetId } = Object(cards.applied ?? cards)
    // Looked up at each reading, so an old message shows that its change was rolled back since.
    const status = changes.value.find((change) => change.id === changesetId)?.status
    return { id, role, content, cardsJson: JSON.stringify({ ...cards, status }), actionsJson: actions }
  })
}

// Reading creates no session: without one the reply has no session and an empty list.
on(`GET ${copilot}/session/current`, (call) => {
  const session = sessions.value.find(({ owner }) => owner === ownerOf(call, call.query.activityId))
  return { data: { session: session && { id: session.id }, messages: session ? stored(session) : [] } }
})
// The new session goes to the front, so it's the current one from now on.
on(`POST ${copilot}/session/new`, (call) => ({
  data: { id: begin(ownerOf(call, call.query.activityId)).id },
}))
on(`GET ${copilot}/session/list`, (call) => ({
  data: sessions.value
    .filter(({ owner }) => owner === ownerOf(call, call.query.activityId))
    .map(({ id, title, createOn, updateOn }) => ({ id, title, createOn, updateOn })),
}))
on(`GET ${copilot}/session/:id/messages`, (call, id) => {
  const session = sessions.value.find((one) => one.id === id)
  // The space after the user id keeps user 1 from opening sessions of user 12. An unknown session
  // is refused in the same words.
  if (!session?.owner.startsWith(`${userOf(call).userId} `)) throw new Refusal('会话不存在')
  return { data: { messages: stored(session) } }
})

// Without a file the comparison is false and the text empty.
on(`POST ${copilot}/voice/recognize`, ({ body }) => ({
  // A second and more of 16 kHz sound
  data: { text: body.file?.size > 32_000 ? '汇总实时签到数据' : '' },
}))
// Only the description of the file goes back; its content isn't kept.
on(`POST ${copilot}/attachment/upload`, ({ body }) => ({
  data: {
    attachmentId: `at${++lastId}`,
    fileName: body.file?.name,
    fileType: body.file?.type,
    fileSize: body.file?.size,
  },
}))

// ---------- The morning's briefing ----------

on(`GET ${copilot}/briefing/today`, (call) => {
  // A tenant that isn't the user's leaves an empty list, and so no meetings.
  const own = userOf(call).appids.filter((appid) => !call.appid || appid === call.appid)
  // Start times are compared as text, so they need the format that stamp() gives.
  const active = activities.value.filter(
    (one) => own.includes(one.appid) && phaseOf(one) !== 'ENDED' && one.startTime < stamp(31, '00:00:00'),
  )
  return {
    data: {
      meetings: active.map((one) => {
        // The top title is that of the first open work order, whatever its level, and undefined if
        // none is open.
        const open = openExceptions(one.id)
        return {
          activityId: Number(one.id),
          activityName: one.name,
          phaseLabel: phaseOf(one) === 'UPCOMING' ? '即将开幕' : '进行中',
          alertCount: open.length,
          highAlertCount: open.filter(({ level }) => level === 'urgent').length,
          topAlertTitle: open[0]?.title,
        }
      }),
    },
  }
})
