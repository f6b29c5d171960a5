import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { pageKey } from '@/components/page/pageContext.ts'
import type { Page } from '@/platform/pages.ts'
import { useCodeIntake } from './useCodeIntake.ts'
import { useTurns } from '@/components/useTurns.ts'

const tick = () => new Promise((resolve) => setTimeout(resolve))

interface Code {
  code: string
  again?: true
}

/** A desk whose server answers when the test says so. */
function openDesk(how?: { together: true }) {
  const asked: string[] = []
  const replies: (() => void)[] = []
  const turns = useTurns()
  let intake!: ReturnType<typeof useCodeIntake<Code>>
  const setup = () => {
    intake = useCodeIntake<Code>({
      turns,
      admit: (text) => (text.endsWith('!') ? { code: text.slice(0, -1), again: true } : { code: text }),
      ...how,
      verify: ({ code }) => {
        asked.push(code)
        return new Promise<void>((resolve) => replies.push(resolve))
      },
    })
    return () => null
  }
  mount({ setup }, { global: { provide: { [pageKey as symbol]: {} as Page } } })
  const answer = async () => {
    replies.shift()!()
    await tick()
  }
  return { asked, turns, intake, answer }
}

test('codes wait for each other and for other actions; none is dropped, none asked twice', async () => {
  const { asked, turns, intake, answer } = openDesk()
  const cancel = vi.fn(async () => {})
  for (const code of ['A', ' A ', 'B']) void intake.read(code)
  await tick()
  void turns.take(cancel)
  for (const code of ['C', 'B', 'A']) void intake.read(code) // staff scan again when the answer is slow
  await tick()
  expect(asked).toEqual(['A'])
  await answer()
  expect([asked, cancel.mock.calls.length]).toEqual([['A', 'B'], 0])
  await answer()
  expect([asked, cancel.mock.calls.length]).toEqual([['A', 'B', 'C'], 1])
  await answer()
  expect(turns.busy).toBe(false)
})

test('a reader that sees a code twice in a moment means one; later it is a new question', async () => {
  let now = 5000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now)
  const { asked, intake, answer } = openDesk()
  void intake.read('A')
  await tick()
  await answer()
  now += 1100
  await intake.read('A')
  expect(asked).toEqual(['A'])
  now += 100
  void intake.read('A')
  await tick()
  expect(asked).toEqual(['A', 'A'])
  clock.mockRestore()
})

test('scans without an answer can be taken away; the one that runs goes on', async () => {
  const { asked, turns, intake, answer } = openDesk()
  for (const code of ['A', 'B', 'C']) void intake.read(code)
  await tick()
  expect(intake.takeUnanswered()).toEqual([{ code: 'A' }, { code: 'B' }, { code: 'C' }])
  await answer()
  expect([asked, turns.busy]).toEqual([['A'], false])
})

test('at a desk that asks about guests together, only what concerns the same one waits', async () => {
  const { asked, turns, intake, answer } = openDesk({ together: true })
  for (const code of ['A', 'B', 'A!']) void intake.read(code)
  await tick()
  expect([asked, intake.waiting.value]).toEqual([['A', 'B'], 2])
  await answer()
  await answer()
  expect([asked, intake.waiting.value]).toEqual([['A', 'B', 'A'], 0])

  const undo = vi.fn(async () => {})
  void turns.take(undo)
  void intake.read('C')
  await tick()
  expect([asked.length, undo.mock.calls.length]).toEqual([3, 0])
  await answer()
  expect([asked.at(-1), undo.mock.calls.length]).toEqual(['C', 1])
})
