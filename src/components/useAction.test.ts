/*
 * Runs actions against the real feedback state: questions are answered with `resolveHostModal`,
 * and toasts are read from `feedbackHostState`. Each test scripts what the action's body returns
 * or throws, then checks the answer, the reloads and the wording of the next question.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  feedbackHostState,
  hideHostToast,
  registerFeedbackHost,
  resolveHostModal,
} from '@/services/feedback.ts'
import { ApiError } from '@/services/request.ts'
import { Outdated, useAction } from './useAction.ts'

let leave = () => {}
// Vitest would take a function returned from `beforeEach` as a cleanup of its own; `void` discards
// it, and `afterEach` leaves the host after hiding the toast.
beforeEach(() => void (leave = registerFeedbackHost(1)))
afterEach(() => {
  hideHostToast()
  leave()
})

it('asks, then runs once however often it is pressed', async () => {
  let finish = () => {}
  const run = vi.fn((_name: string) => new Promise<void>((resolve) => (finish = resolve)))
  const cancel = useAction(run, { ask: (name: string) => ({ title: name }), failed: '取消失败' })
  // `ask` answers at once here, so the question is already open when the next line says no.
  const no = cancel('一')
  resolveHostModal(false)
  expect([await no, run.mock.calls.length]).toEqual([false, 0])

  const yes = cancel('二')
  resolveHostModal(true)
  // The yes passes through several awaits before the flag is set. Only then does the third press
  // end at the lock, without a question.
  await vi.waitFor(() => expect(cancel.busy).toBe(true))
  expect(await cancel('三')).toBe(false)
  finish()
  expect([await yes, run.mock.calls.length, cancel.busy]).toEqual([true, 1, false])
})

/**
 * Marks the cases whose outcome is unknown, too: only those rows expect `recheck` to be called.
 */
const lost = '网络中断，结果未确认，请核对后再操作'
it.each([
  ['its own words', new Error('会场已满'), '会场已满'],
  ["a fault's English", new TypeError('x is not a function'), '保存失败'],
  [
    'what was said already',
    new ApiError('会场已满', { kind: 'server', code: 500, reported: true }),
    undefined,
  ],
  ['no reply', new ApiError('网络连接失败', { kind: 'transport' }), lost],
  ["a gateway's impatience", new ApiError('请求异常 (HTTP 504)', { kind: 'server', status: 504 }), lost],
])('says a failure once: %s', async (_, error, text) => {
  const recheck = vi.fn()
  const save = useAction(() => Promise.reject(error), { failed: '保存失败', recheck })
  expect(await save()).toBe(false)
  expect(feedbackHostState.toast?.message).toBe(text)
  expect(recheck).toHaveBeenCalledTimes(text === lost ? 1 : 0)
})

it('loads again what it changed, but not after it stopped early, nor when only a question got no reply', async () => {
  const reload = vi.fn()
  // Each press takes the next outcome from the front, so the reload counts below add up from press
  // to press.
  const outcomes: (() => unknown)[] = [
    () => 'done',
    () => false,
    () => Promise.reject(new Outdated('订单状态已变为「已取消」，请核对后再操作')),
    () => Promise.reject(new ApiError('该签到已撤销', { kind: 'server', code: 500 })),
    () => Promise.reject(new ApiError('网络连接失败', { kind: 'transport', read: true })),
  ]
  const change = useAction(() => outcomes.shift()!(), { failed: '保存失败', reload })
  const seen = []
  while (outcomes.length)
    seen.push([await change(), reload.mock.calls.length, feedbackHostState.toast?.message])
  // Counted up: success loads (1), an early stop doesn't (1), outdated does (2), a refusal does
  // (3). The last error is marked as a mere read, so nothing can have been changed and the count
  // stays 3.
  expect(seen).toEqual([
    [true, 1, undefined],
    [false, 1, undefined],
    [false, 2, '订单状态已变为「已取消」，请核对后再操作'],
    [false, 3, '该签到已撤销'],
    [false, 3, '网络连接失败'],
  ])
})

it('warns in the next question when the reply before it was lost; a question may read first what it names', async () => {
  // Only the first send is lost; later calls return undefined, which counts as done because it
  // isn't `false`.
  const send = vi.fn().mockRejectedValueOnce(new ApiError('', { kind: 'transport' }))
  const notify = useAction(send, {
    ask: async () => ({ title: '发送', content: '共 2 人' }),
    failed: '发送失败',
    reload: () => {},
    unsure: '上次提交结果未确认，可能已经发出。',
  })
  const asked: (string | undefined)[] = []
  for (let n = 0; n < 3; n++) {
    const done = notify()
    // The flag is up while the question is still being read, so a second tap can't open another
    // one.
    expect(notify.busy).toBe(true)
    await vi.waitFor(() => expect(feedbackHostState.modal).toBeDefined())
    asked.push(feedbackHostState.modal?.content)
    resolveHostModal(true)
    await done
  }
  // The lost first reply puts the warning before the second question; the second send succeeds and
  // clears it for the third.
  expect(asked).toEqual(['共 2 人', '上次提交结果未确认，可能已经发出。共 2 人', '共 2 人'])
})

it('warns by itself where it asks nothing', async () => {
  const send = vi.fn().mockRejectedValueOnce(new ApiError('网络连接失败', { kind: 'transport' }))
  const shift = useAction(send, { failed: '调时失败', unsure: '可能已经生效。' })
  await shift()
  expect(feedbackHostState.toast?.message).toBe(lost)
  // The first press ran without a question. Now the lost reply alone opens one, with the stock
  // title and button and `unsure` as its whole content.
  const again = shift()
  const warning = { title: '再次提交', content: '可能已经生效。', confirmText: '仍要提交' }
  expect(feedbackHostState.modal).toMatchObject(warning)
  resolveHostModal(true)
  expect([await again, send.mock.calls.length]).toEqual([true, 2])
})

it('goes on warning until something was done for certain, also when a question or a try has failed since', async () => {
  const lostReply = new ApiError('', { kind: 'transport' })
  const refusal = new ApiError('余额不足', { kind: 'server', code: 500 })
  // First send lost, second refused, third done. A refusal says nothing about the earlier lost
  // one, so the warning has to outlive it.
  const send = vi.fn().mockRejectedValueOnce(lostReply).mockRejectedValueOnce(refusal)
  const read = vi.fn(async () => ({ title: '发送', content: '共 2 人' }))
  const notify = useAction(send, {
    ask: read,
    failed: '发送失败',
    reload: () => {},
    unsure: '可能已经发出。',
  })
  async function press() {
    const done = notify()
    await vi.waitFor(() => expect(feedbackHostState.modal).toBeDefined())
    const { content } = feedbackHostState.modal!
    resolveHostModal(true)
    await done
    return content
  }
  expect(await press()).toBe('共 2 人')
  read.mockRejectedValueOnce(new ApiError('网络连接失败', { kind: 'transport', read: true }))
  // Called directly and not through `press`, which would wait for a question that never opens when
  // reading it fails.
  await notify()
  // The first of these is refused, the second succeeds, and so only the third asks without a
  // warning.
  expect([await press(), await press(), await press()]).toEqual([
    '可能已经发出。共 2 人',
    '可能已经发出。共 2 人',
    '共 2 人',
  ])
})
