/*
 * Runs the feedback functions against the one shared `state`, with fake timers and a host
 * registered for the page on top, because without a host toasts are refused and questions answer
 * themselves. Questions are opened first, answered through the resolve functions and awaited last.
 * `state` outlives a test, so the clean-up removes the host, which withdraws open questions, and
 * then runs the timers, which ends a toast.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { push, relaunch, topPage } from '@/platform/pages.ts'
import {
  feedbackHostState as state,
  hostDialog,
  inferModalTone,
  inferToastTone,
  openHostActionSheet,
  openHostModal,
  registerFeedbackHost,
  resolveHostActionSheet,
  resolveHostModal,
  showHostLoading,
  showHostToast,
  tabBarVisible,
  toastFailure,
  toastSuccess,
  uncoverHostLoading,
  whileLoading,
} from './feedback.ts'

let leave = () => {}
const host = () => (leave = registerFeedbackHost(topPage.value!.id))

beforeEach(() => {
  vi.useFakeTimers()
  relaunch('/pages/home/index')
  host()
})
afterEach(() => {
  leave()
  vi.runAllTimers()
  vi.useRealTimers()
})

// The first matching pattern decides, so these rows pin the order: 请先 at the start beats 失败, 失败
// beats 成功, and 未通过 is found before 通过.
it.each([
  ['请先选择会场，否则签到失败', 'warning'],
  ['成功 3 人，失败 1 人', 'error'],
  ['审核未通过', 'error'],
  ['提交不成功', 'error'],
  ['审核通过', 'success'],
  ['暂无可导出的数据', 'warning'],
  ['正在准备', 'info'],
])('"%s" is %s', (text, tone) => {
  expect(inferToastTone(text)).toBe(tone)
})

it.each([
  ['保存成功', 'error'],
  ['优先级须为整数', 'warning'],
])('as a failure, "%s" is %s', (text, tone) => {
  toastFailure(text)
  expect(state.toast?.tone).toBe(tone)
})

// Danger is read from the title, the button and the colour, but not from the content: 删除 there
// stays primary.
it.each([
  [{ confirmColor: '#DC2626' }, 'danger'],
  [{ confirmText: '删除' }, 'danger'],
  [{ content: '删除后发送短信' }, 'warning'],
  [{ content: '确定删除吗' }, 'primary'],
])('%o is %s', (options, tone) => {
  expect(inferModalTone(options)).toBe(tone)
})

it('shows one toast at a time, each for its own time', () => {
  showHostToast('一', { duration: 2000 })
  vi.advanceTimersByTime(1900)
  // 300 is raised to the minimum of 800. The first toast's timer, due in 100 ms, must be cleared,
  // or it would take this one away.
  showHostToast('二', { duration: 300 })
  vi.advanceTimersByTime(799)
  expect(state.toast?.message).toBe('二')
  vi.advanceTimersByTime(1)
  expect(state.toast).toBeUndefined()
  expect(showHostToast('  ')).toBe(false)
  showHostToast('胸卡已打印')
  showHostLoading('正在打印下一张')
  expect(state.toast).toBeUndefined()
  leave()
  expect(toastSuccess('没有页面')).toBe(false)
})

it('asks one question at a time', async () => {
  const first = openHostModal({ title: '一', highlights: undefined })
  // Opening this settles the first question as cancelled, so awaiting that one below doesn't hang.
  const second = hostDialog.prompt({ title: '原因', required: true })
  expect(await first).toEqual({ confirm: false, cancel: true })
  expect(tabBarVisible.value).toBe(false)

  state.modal!.inputValue = '  '
  resolveHostModal(true)
  expect(state.modal?.errorTip).toBe('请先填写内容')
  state.modal!.inputValue = '重复'
  resolveHostModal(true)
  expect(await second).toBe('重复')
  expect(tabBarVisible.value).toBe(true)
})

it('offers choices', async () => {
  const choice = openHostActionSheet({ actions: [{ label: '编辑' }, { label: '删除', disabled: true }] })
  resolveHostActionSheet(1)
  expect(state.actionSheet).toBeDefined()
  resolveHostActionSheet(0)
  expect(await choice).toBe(0)
})

it('each wait has a cover of its own, which can be taken away', async () => {
  const ends: (() => void)[] = []
  const wait = (title: string) => whileLoading(title, () => new Promise<void>((end) => ends.push(end)))
  const first = wait('正在下载文件...')
  uncoverHostLoading()
  expect([state.loading, state.toast?.message]).toEqual([undefined, '正在下载文件...'])
  const second = wait('正在打印...')
  // The first wait ends under the second one's cover. Covers are compared by identity, so this one
  // stays.
  ends[0]!()
  await first
  expect(state.loading?.title).toBe('正在打印...')
  ends[1]!()
  await second
  expect(state.loading).toBeUndefined()
})

it('takes a question back when another page comes on top, and keeps the loading', async () => {
  const answer = hostDialog.confirm({ title: '删除？' })
  showHostLoading()
  push('/pages/hub/index')
  // Until here the pushed page has no host and the old one stays active; registering is what
  // withdraws the question.
  const leaveHub = registerFeedbackHost(topPage.value!.id)
  expect(await answer).toBe(false)
  expect(state.loading).toBeDefined()
  leave()
  expect(state.loading).toBeUndefined()
  leaveHub()
})
