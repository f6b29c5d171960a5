/*
 * Runs the conversation and the run together against a stubbed `fetch`, so only the backend is
 * made up. Each test sets `replies`, asks something, and moves the fake clock on, which lets polls
 * and pauses pass without real waiting. The requested URLs are kept in `asked` and counted there.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { removeSession, sessionKeys, writeSession } from '@/services/session.ts'
import { useConversation, type Conversations } from './useConversation.ts'
import { useCopilotRun } from './useCopilotRun.ts'

/** What the backend answers, by the end of the path; an error: nobody answers; `BUSY` refuses */
let replies: Record<string, () => unknown>
const asked: string[] = []
const count = (path: string) => asked.filter((url) => url.includes(path)).length

const BUSY = '系统繁忙'

let scope: EffectScope
let chat: Conversations
let run: ReturnType<typeof useCopilotRun>
const answer = () => chat.shown!.messages.at(-1)!

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url)
    // The first key contained in the URL wins. Without a match the data is empty, so the
    // conversation begins with no id and just the greeting.
    const path = Object.keys(replies).find((end) => url.includes(end))
    const data = path ? await replies[path]!() : {}
    // A refusal is still a reply: its code is in the body. No reply at all is played by a function
    // that throws.
    return Response.json(data === BUSY ? { code: 500, msg: BUSY } : { code: 200, data })
  })
  replies = { 'chat/start': () => ({ runId: 'r1' }) }
  scope = effectScope()
  scope.run(() => {
    chat = useConversation(() => '1001')
    run = useCopilotRun(chat, () => '1001')
  })
  await chat.reload()
})
afterEach(() => {
  // Disposing of the scope calls the conversation's `leave`, which also ends a poll loop still
  // under way.
  scope.stop()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  asked.length = 0
  removeSession(sessionKeys.appid)
})

it("never lists another tenant's conversations, even for a moment", async () => {
  writeSession(sessionKeys.appid, 'wxA')
  replies['session/list'] = () => [{ id: 'a' }]
  await chat.history.reload()
  expect(chat.history.rows).toHaveLength(1)
  writeSession(sessionKeys.appid, 'wxB')
  // Not awaited on purpose: the rows must be gone before the new reply is there.
  void chat.history.reload()
  expect(chat.history.rows).toEqual([])
})

const lost = () => {
  throw new TypeError('Failed to fetch')
}

// The event's seq 5 makes the next poll ask with `afterSeq=5`. That one is lost, then repeated
// after 1, 2 and 3 seconds: four requests, well within the 20 seconds.
it('repeats a lost poll three times, and keeps the text that had arrived', async () => {
  replies['afterSeq=0'] = () => ({ events: [{ seq: 5, event: 'chunk', data: { chunk: '已签 26 人' } }] })
  replies['afterSeq=5'] = lost
  run.ask('签到')
  expect(run.ask('再问')).toBe(false)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(count('afterSeq=5')).toBe(4)
  expect(answer()).toMatchObject({
    content: '已签 26 人',
    ending: '网络中断，结果未确认，请核对后再操作',
    unanswered: true,
  })
  expect(chat.running).toBe(false)
})

// In the first round the start succeeds and the poll is refused, so the run has an id and may
// still be going on. In the second the start itself is refused, so nothing began. The order
// matters, as a refused start stays in `replies`.
it('has failed only where it never began', async () => {
  const endings = []
  for (const path of ['chat/poll', 'chat/start']) {
    replies[path] = () => BUSY
    run.ask('备注')
    await vi.advanceTimersByTimeAsync(0)
    endings.push(answer().ending)
  }
  expect(endings).toEqual(['系统繁忙，结果未确认，请核对后再操作', '执行失败：系统繁忙'])
})

/**
 * A warning has no content, so the first four characters of its ending stand for it.
 */
async function saidNow() {
  await chat.catchUp()
  return chat.shown!.messages.map(({ content, ending }) => content || ending.slice(0, 4))
}
const toStored = (content: string) => ({ role: content.startsWith('已') ? 'assistant' : 'user', content })

// The server's list is taken over only once it holds more answers to 备注 than are shown. The
// answered 签到 changes nothing, nor does 备注 while it waits; 已修改 makes it one against none.
it("shows the server's answer to a question whose reply was lost, and to no other", async () => {
  const stored: object[] = []
  const say = (role: string, content: string) => stored.push({ id: stored.length + 1, role, content })
  replies['session/current'] = () => ({ session: { id: 7 }, messages: stored })
  replies['chat/start'] = lost

  run.ask('备注')
  await vi.advanceTimersByTimeAsync(0)
  const unsure = [expect.stringMatching(/^你好/), '备注', '网络中断']
  say('user', '签到')
  say('assistant', '已签 26 人')
  expect(await saidNow()).toEqual(unsure)
  say('user', '备注')
  expect(await saidNow()).toEqual(unsure)
  say('assistant', '已修改')
  expect(await saidNow()).toEqual(['签到', '已签 26 人', '备注', '已修改'])

  // Asked once more, it waits for an answer of its own
  run.ask('备注')
  await vi.advanceTimersByTimeAsync(0)
  // The last look gave the conversation id 7, so it is now read by that id. The server has one
  // answered 备注 and one is shown already, so the second keeps its warning.
  replies['7/messages'] = () => ({ messages: stored })
  expect((await saidNow()).slice(-2)).toEqual(['备注', '网络中断'])
})

it('finds the answer to a question that was refused before, though another was asked since', async () => {
  const ask = async (question: string, reply: () => unknown) => {
    replies['chat/start'] = reply
    run.ask(question)
    await vi.advanceTimersByTimeAsync(0)
  }
  replies['chat/poll'] = () => ({ completed: true })
  await ask('备注', () => BUSY)
  await ask('备注', lost)
  await ask('签到', () => ({ runId: 'r1' }))

  const said = ['备注', '签到', '已签 26 人']
  replies['session/current'] = () => ({ messages: said.map(toStored) })
  await chat.catchUp()
  // The greeting, three questions and three replies. The server's 备注 still waits, so nothing is
  // merged.
  expect(chat.shown!.messages).toHaveLength(7)
  // An answer goes to the latest question still waiting. 签到 has its own, so this one belongs to
  // 备注, and both attempts at it become the one the server knows.
  said.push('已修改')
  await chat.catchUp()
  expect(chat.shown!.messages.map(({ content }) => content)).toEqual(said)
})

it('keeps a question that never got there, and each warning below its own question', async () => {
  replies['chat/start'] = lost
  for (const question of ['名单', '备注', '签到']) {
    run.ask(question)
    // Message ids are made from the time, so a millisecond between questions keeps them apart.
    await vi.advanceTimersByTimeAsync(1)
  }
  const said = ['备注', '已修改', '签到']
  replies['session/current'] = () => ({ messages: said.map(toStored) })
  // 名单 is unknown to the server and stays in its place before 备注. 签到 is known but has no answer,
  // so its warning stays too.
  expect(await saidNow()).toEqual(['名单', '网络中断', '备注', '已修改', '签到', '网络中断'])
  said.push('已签 26 人')
  expect(await saidNow()).toEqual(['名单', '网络中断', '备注', '已修改', '签到', '已签 26 人'])
})

it('keeps what was asked while it looked for an answer', async () => {
  replies['chat/start'] = lost
  run.ask('备注')
  await vi.advanceTimersByTimeAsync(1)
  let arrive = (_reply: object) => {}
  replies['session/current'] = () => new Promise((resolve) => (arrive = resolve))
  const looking = chat.catchUp()
  replies['chat/start'] = () => ({ runId: 'r1' })
  replies['chat/poll'] = () => ({ completed: true })
  run.ask('签到')
  await vi.advanceTimersByTimeAsync(1)
  // The last message is no longer the one `catchUp` noted when it began, so it drops this reply.
  // Merging it would remove 签到, which the list lacks and which has no warning to mark it as lost.
  arrive({ messages: ['备注', '已修改'].map(toStored) })
  await looking
  expect(chat.shown!.messages.map(({ content }) => content)).toContain('签到')
})

it("doesn't take an old answer for a new one where the history couldn't be read", async () => {
  replies['session/current'] = () => BUSY
  chat.leave()
  await chat.reload()
  replies['chat/start'] = lost
  run.ask('备注')
  await vi.advanceTimersByTimeAsync(0)
  const messages = [
    { role: 'user', content: '备注' },
    { role: 'assistant', content: '已修改' },
  ]
  replies['session/current'] = () => ({ session: { id: 7 }, messages })
  // The failed reload left a conversation marked `unread`, so this returns without asking the
  // server. Otherwise the old 已修改 would count as one answer against none.
  await chat.catchUp()
  expect(answer().ending).toMatch('结果未确认')
})

// 140 polls have 139 pauses of 450 ms between them, about 63 seconds, so the time given here is
// ample.
it('gives up after 140 polls without news', async () => {
  run.ask('签到')
  await vi.advanceTimersByTimeAsync(100_000)
  expect([count('chat/poll'), answer().ending]).toEqual([140, '响应超时，请稍后在历史会话中查看'])
})

it('stops a run that had no id yet', async () => {
  run.ask('签到')
  run.stop()
  expect([answer().ending, chat.running]).toEqual(['已停止', false])
  await vi.advanceTimersByTimeAsync(1000)
  // The id arrives after the stop, so the run is stopped on the server then and never polled.
  expect([count('chat/stop'), count('chat/poll')]).toEqual([1, 0])
})

// With the start lost there is no id to stop by; with the stop lost the run may still be going on.
// Either way 已停止 gives way to the warning.
it.each(['chat/start', 'chat/stop'])(
  "isn't sure that it has stopped where %s gets no reply",
  async (path) => {
    replies[path] = lost
    run.ask('备注')
    run.stop()
    await vi.advanceTimersByTimeAsync(0)
    expect(answer()).toMatchObject({ ending: '网络中断，结果未确认，请核对后再操作', unanswered: true })
  },
)

it('changes only the conversation that it began in', async () => {
  replies['chat/poll'] = () => ({ events: [{ event: 'session', data: { sessionId: 'old' } }] })
  run.ask('签到')
  await vi.advanceTimersByTimeAsync(500)
  chat.leave()
  await chat.reload()
  // The old run wakes from its pause, finds another conversation on screen and ends, so its
  // session id and messages stay out of the new one.
  await vi.advanceTimersByTimeAsync(5000)
  expect([chat.shown!.id, chat.shown!.messages.length, chat.running]).toEqual(['', 1, false])
  expect(count('chat/poll')).toBeLessThan(4)
})
