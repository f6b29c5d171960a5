/*
 * Queues six turns by hand and ends them one at a time, comparing the order in which they begin.
 */
import { expect, test } from 'vitest'
import { useTurns } from './useTurns.ts'

const tick = () => new Promise((resolve) => setTimeout(resolve))

test('turns follow each other; those of different guests run side by side, between what names none', async () => {
  const turns = useTurns()
  const begun: string[] = []
  const ends = new Map<string, (failure?: Error) => void>()
  const take = (name: string, guest?: string) =>
    turns.take(() => {
      // Noted when the turn starts, not when it is queued.
      begun.push(name)
      return new Promise<void>((resolve, reject) =>
        ends.set(name, (failure) => (failure ? reject(failure) : resolve())),
      )
    }, guest)
  const end = async (name: string, failure?: Error) => {
    ends.get(name)!(failure)
    await tick()
    return begun.join(' ')
  }

  const failing = take('A', 'a')
  for (const [name, guest] of [['B', 'b'], ['A again', 'a'], ['undo'], ['C', 'c'], ['D', 'd']] as const)
    void take(name, guest)
  await tick()
  // "A again" waits for A, and undo, which names no guest, for all before it. C and D may not
  // overtake undo.
  expect(begun.join(' ')).toBe('A B')
  // Attached before A fails, so that its rejection is handled in time.
  const failure = expect(failing).rejects.toThrow('no reply')
  expect(await end('A', new Error('no reply'))).toBe('A B A again')
  await failure
  // B is still running, which holds undo back.
  expect(await end('A again')).toBe('A B A again')
  expect(await end('B')).toBe('A B A again undo')
  expect(await end('undo')).toBe('A B A again undo C D')
  for (const name of ['C', 'D']) await end(name)
  expect(turns.busy).toBe(false)
})
