/*
 * Presses one write six times with chosen outcomes and checks which id each press sends, then
 * checks that an empty id stops the write.
 */
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/services/request.ts'
import { useRequestId } from './useRequestId.ts'

const lost = new ApiError('网络连接失败', { kind: 'transport' })
const refused = new ApiError('余额不足', { kind: 'server', code: 500 })

it('keeps the id of a content until a reply has come', async () => {
  let made = 0
  const once = useRequestId(() => `id${++made}`)
  const write = vi.fn(async (_id: string): Promise<unknown> => 'done')
  // The rejection is swallowed so that the loop can go on to check the id.
  const press = (amount: number) => once({ amount }, write).catch(() => {})
  // A lost reply keeps id1 for amount 1. Amount 2 is new content and gets id2; the refusal is a
  // reply, so id3 follows, and success leads to id4.
  const outcomes: [amount: number, outcome: unknown, id: string][] = [
    [1, lost, 'id1'],
    [1, lost, 'id1'],
    [2, lost, 'id2'],
    [2, refused, 'id2'],
    [2, undefined, 'id3'],
    [2, undefined, 'id4'],
  ]
  for (const [amount, outcome, id] of outcomes) {
    if (outcome) write.mockRejectedValueOnce(outcome)
    await press(amount)
    expect(write).toHaveBeenLastCalledWith(id)
  }
})

it('sends nothing without an id', async () => {
  const write = vi.fn()
  await expect(useRequestId(() => '', '请重试')({}, write)).rejects.toThrow('请重试')
  expect(write).not.toHaveBeenCalled()
})
