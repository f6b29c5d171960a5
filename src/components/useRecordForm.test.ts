/*
 * Takes record forms through opening, typing, saving and leaving while the backend loses replies,
 * fails to read or changes beneath them, and checks what the user is told and what gets sent.
 * `setUp` ties a form to records in memory, with switches that a test flips between steps; the
 * last two tests pass options of their own, without a `load`. Messages are read from the shared
 * feedback state, so a host is registered before each test, and toast and host are cleared after
 * it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  feedbackHostState,
  hideHostToast,
  registerFeedbackHost,
  resolveHostModal,
} from '@/services/feedback.ts'
import { ApiError } from '@/services/request.ts'
import { Outdated } from './useAction.ts'
import { useRecordForm } from './useRecordForm.ts'

interface Rule {
  id?: string
  title: string
  rank: number
  /**
   * Not in the form: shows whether a save keeps what the user never saw.
   */
  hidden?: string
}
/**
 * Lacks the `read: true` of a failed load: after this one, the save may have been done.
 */
const noReply = () => new ApiError('网络连接失败', { kind: 'transport' })
const settled = () => new Promise((resolve) => setTimeout(resolve))
const said = () => feedbackHostState.toast?.message

let leaveHost = () => {}
beforeEach(() => void (leaveHost = registerFeedbackHost(1)))
afterEach(() => {
  hideHostToast()
  leaveHost()
})

/** A backend with records, whose replies can get lost. */
function setUp(
  options: {
    finds?: boolean
    stays?: boolean
    closesUnsure?: () => boolean
    /**
     * Gets the typed form, the record as last seen and as it is now; an empty text means no clash.
     */
    clash?: (form: { rank: number }, seen: Rule, now: Rule) => string
    saved?: (form: { rank: number }, sent: Rule) => Rule
  } = {},
) {
  const records = new Map<string, Rule>([['1', { id: '1', title: 'a', rank: 1, hidden: 'h' }]])
  // `beforeSave` runs ahead of the write, so if it throws, the save itself stores and logs
  // nothing.
  const server = { loses: false, reads: true, saved: [] as Rule[], beforeSave: () => {} }
  const load = vi.fn(async (id: string) => {
    if (!server.reads) throw new ApiError('网络连接失败', { kind: 'transport', read: true })
    return records.get(id)
  })
  const reload = vi.fn()
  const form = useRecordForm({
    ...options,
    name: '规则',
    load,
    toForm: (sent?: Rule) => ({ title: sent?.title ?? '', rank: sent?.rank ?? 100 }),
    wrong: ({ title }) => (title ? '' : '请填写规则名称'),
    alike: options.finds
      ? async ({ title }) => [...records.values()].flatMap((rule) => (rule.title === title ? rule.id! : []))
      : undefined,
    async save({ title, rank }, sent, touched) {
      server.beforeSave()
      const id = sent?.id ?? String(records.size + 1)
      records.set(id, { ...sent, title, rank, id })
      // Only the touched fields, so a test can tell an edit of one field from a rewrite of all.
      server.saved.push(
        Object.fromEntries([...touched].map((name) => [name, { title, rank }[name]])) as never,
      )
      // Thrown last: the record is stored by now, though the form hears of a failure.
      if (server.loses) throw noReply()
    },
    reload,
  })
  return { form, records, server, load, reload }
}

it('shows a form only for the record that it was opened for', async () => {
  const { form, load, server } = setUp()
  let late = (_rule: Rule) => {}
  // Holds back the first load only; the second open is answered from `records`.
  load.mockImplementationOnce(() => new Promise((resolve) => (late = resolve)))
  form.open('2')
  expect([form.state, form.value]).toEqual(['loading', undefined])
  form.open('1')
  await settled()
  late({ title: 'b', rank: 2 })
  await settled()
  expect(form.value).toEqual({ title: 'a', rank: 1 })

  server.reads = false
  form.open('1')
  await settled()
  // Worked out from left to right: the state before the submit, the saved list after it.
  expect([form.state, await form.submit(), server.saved]).toEqual(['failed', false, []])
  server.reads = true
  await form.reload()
  expect(form.state).toBe('filled')
})

it('lays what was touched over the record as it is now; if that cannot be read, nothing is saved', async () => {
  const { form, records, server, reload } = setUp()
  form.open('1')
  await settled()
  form.value!.title = 'A'
  records.set('1', { id: '1', title: 'a', rank: 7, hidden: 'H' })
  server.reads = false
  expect([await form.submit(), said(), form.value]).toEqual([false, '网络连接失败', { title: 'A', rank: 1 }])
  server.reads = true
  expect(await form.submit()).toBe(true)
  // Rank 7 and 'H' are from the record as read at the submit, not the 1 and 'h' it was opened
  // with.
  expect(records.get('1')).toEqual({ id: '1', title: 'A', rank: 7, hidden: 'H' })
  expect([server.saved, form.opened, reload.mock.calls.length]).toEqual([[{ title: 'A' }], false, 1])
})

it('drops nothing that was typed without a question', async () => {
  const { form } = setUp()
  form.open()
  form.fill({ title: 'by itself' })
  expect([form.value!.title, await form.leave()]).toEqual(['by itself', true])
  form.open()
  form.value!.title = 'n'
  // Not awaited yet: it settles only once the modal is answered.
  const stay = form.leave()
  expect(feedbackHostState.modal?.title).toBe('放弃未保存的规则')
  resolveHostModal(false)
  expect([await stay, form.opened]).toEqual([false, true])
  const go = form.leave()
  resolveHostModal(true)
  expect([await go, form.opened]).toEqual([true, false])
})

it('a new record whose reply was lost is told from an older one of its name, and becomes an edit', async () => {
  const { form, records, server } = setUp({ finds: true })
  form.open()
  expect([await form.submit(), said()]).toEqual([false, '请填写规则名称'])
  // Record '1' has this title too, so the name alone cannot tell the new one from it.
  form.value!.title = 'a'
  server.loses = true
  expect([await form.submit(), form.opened]).toEqual([false, true])
  server.loses = false
  form.value!.rank = 5
  expect(await form.submit()).toBe(true)
  // Only '2' came with the lost save, so the second submit edits it instead of adding a '3'.
  expect([...records.values()].slice(1)).toEqual([{ id: '2', title: 'a', rank: 5 }])
  expect(server.saved.at(-1)).toEqual({ rank: 5 })
})

it('one that stays on the page keeps what was typed, also over a reload', async () => {
  const { form, records, server } = setUp({ stays: true })
  form.open('1')
  await settled()
  form.value!.rank = 3
  server.loses = true
  await form.submit()
  // Somebody else's change: the untouched title follows it, the typed rank does not.
  records.set('1', { id: '1', title: 'b', rank: 1 })
  await form.reload()
  expect(form.value).toEqual({ title: 'b', rank: 3 })
})

it('closes where others were faster with what it is for; what changed beneath a field is said once', async () => {
  const { form, load, reload, records, server } = setUp({
    clash: (mine, seen, now) =>
      seen.rank !== now.rank && mine.rank !== now.rank ? `已变为 ${now.rank}` : '',
  })
  load.mockRejectedValueOnce(new Outdated('已处理'))
  form.open('1')
  await settled()
  expect([form.opened, said(), reload.mock.calls.length]).toEqual([false, '已处理', 1])

  form.open('1')
  await settled()
  form.value!.rank = 5
  records.set('1', { id: '1', title: 'a', rank: 2 })
  expect([await form.submit(), said(), server.saved]).toEqual([false, '已变为 2', []])
  records.set('1', { id: '1', title: 'a', rank: 4 })
  // Told of the 4 here, the user is not held up by it at the next submit.
  expect([await form.reload({ quiet: true }), said()]).toEqual([true, '已变为 4'])

  // Rank 3 arrives after the submit has read 4, so it is the server's own message that shows.
  server.beforeSave = () => {
    records.set('1', { id: '1', title: 'a', rank: 3 }) // too late to be seen
    throw new ApiError('记录已锁定', { kind: 'server', code: 500 })
  }
  expect([await form.submit(), said(), reload.mock.calls.length]).toEqual([false, '记录已锁定', 3])
  server.beforeSave = () => {}
  // The 3 is news, so this submit stops to say so; the next finds nothing new and sends 5.
  expect([await form.submit(), said(), server.saved]).toEqual([false, '已变为 3', []])
  expect([await form.submit(), server.saved]).toEqual([true, [{ rank: 5 }]])
})

it('takes nothing that was sent from here for the news of a colleague, and still tells what they make of it', async () => {
  const { form, records, server } = setUp({
    stays: true,
    clash: (mine, seen, now) =>
      seen.rank !== now.rank && mine.rank !== now.rank ? `已变为 ${now.rank}` : '',
    saved: ({ rank }, rule) => ({ ...rule, rank }),
  })
  form.open('1')
  await settled()
  // No read behind a save gets through
  server.beforeSave = () => void (server.reads = false)
  // The read before the save gets through, as `reads` is set back; those after it fail. Hiding the
  // toast keeps an older message out of the answer.
  const save = async (rank: number, loses = false) => {
    hideHostToast()
    Object.assign(server, { reads: true, loses })
    form.value!.rank = rank
    const isSaved = await form.submit()
    await settled()
    return [isSaved, said()]
  }
  await save(5, true)
  // The lost save took the record from 1 to 5; finding 5 must not pass for a colleague's change.
  expect(await save(6)).toEqual([true, undefined])
  await save(7, true)
  hideHostToast()
  server.reads = true
  form.value!.rank = 8 // goes on meanwhile
  expect([await form.reload(), said()]).toEqual([true, undefined])

  expect(await save(9)).toEqual([true, undefined])
  // 7 was sent from here once, but 9 came after it, so a 7 found now counts as somebody else's.
  records.set('1', { id: '1', title: 'a', rank: 7 }) // as it was before
  expect(await save(10)).toEqual([false, '已变为 7'])
})

it('closes after a lost reply where a second press would do it twice', async () => {
  const { form, server } = setUp({ closesUnsure: () => true })
  form.open('1')
  await settled()
  server.loses = true
  expect([await form.submit(), form.opened]).toEqual([false, false])
})

it('a form that only makes new ones finds what was sent, and drops no change made since', async () => {
  // Grows with each save, though each one fails: a second entry would mean that it was sent twice.
  const sent: string[] = []
  const form = useRecordForm({
    name: '工单',
    toForm: () => ({ title: 'n' }),
    find: async ({ title }) => (sent.includes(title) ? '1' : undefined),
    async save({ title }) {
      sent.push(title)
      throw noReply()
    },
  })
  form.open()
  await form.submit()
  form.value!.title = 'changed'
  // Twice, since having been told once must not let the next press send the change as another
  // record.
  for (let n = 0; n < 2; n++)
    expect([await form.submit(), said(), form.opened]).toEqual([false, '工单已保存，请核对后再修改', true])
  form.value!.title = 'n'
  // Back at 'n', the form matches what was stored, so it closes as done and sends nothing more.
  expect([await form.submit(), form.opened, sent]).toEqual([true, false, ['n']])
})

it('says what is wrong before it asks anything', async () => {
  const ask = vi.fn()
  const form = useRecordForm({
    name: '提醒',
    toForm: () => ({ text: '' }),
    wrong: ({ text }) => (text ? '' : '请输入提醒内容'),
    ask,
    save() {},
  })
  form.open()
  expect([await form.submit(), said(), ask.mock.calls.length]).toEqual([false, '请输入提醒内容', 0])
})
