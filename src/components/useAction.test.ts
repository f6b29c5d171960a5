import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  feedbackHostState,
  hideHostToast,
  registerFeedbackHost,
  resolveHostModal,
} from '@/services/feedback.ts'
import { ApiError } from '@/services/request.ts'
import { useAction } from './useAction.ts'

let leave = () => {}
beforeEach(() => void (leave = registerFeedbackHost(1)))
afterEach(() => {
  hideHostToast()
  leave()
})

it('asks, then runs once however often it is pressed', async () => {
  let finish = () => {}
  const run = vi.fn((_name: string) => new Promise<void>((resolve) => (finish = resolve)))
  const cancel = useAction(run, { ask: (name: string) => ({ title: name }), failed: '取消失败' })
  const no = cancel('一')
  resolveHostModal(false)
  expect([await no, run.mock.calls.length]).toEqual([false, 0])

  const yes = cancel('二')
  resolveHostModal(true)
  await vi.waitFor(() => expect(cancel.busy).toBe(true))
  expect(await cancel('三')).toBe(false)
  finish()
  expect([await yes, run.mock.calls.length, cancel.busy]).toEqual([true, 1, false])
})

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
