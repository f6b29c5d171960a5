/*
 * Drives the code intake through a fake desk whose answers the test releases one by one, oldest
 * first. The list of codes asked shows what reached verification, and the waiting count shows who
 * is unanswered besides the newest.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { pageKey } from '@/components/page/pageContext.ts'
import type { Page } from '@/platform/pages.ts'
import { useCodeIntake } from './useCodeIntake.ts'

const tick = () => new Promise((resolve) => setTimeout(resolve))

interface Code {
  code: string
  again?: true
}

/** A desk whose server answers when the test says so. */
function openDesk() {
  const asked: string[] = []
  const replies: (() => void)[] = []
  let intake!: ReturnType<typeof useCodeIntake<Code>>
  const setup = () => {
    intake = useCodeIntake<Code>({
      // A trailing "!" makes a different scan with the same code, so it isn't taken for the one
      // waiting.
      admit: (text) => (text.endsWith('!') ? { code: text.slice(0, -1), again: true } : { code: text }),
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
  return { asked, intake, answer }
}

test('whoever waits for an answer is not asked about again, but stands at the desk again', async () => {
  const { asked, intake, answer } = openDesk()
  for (const code of ['A', ' A ', 'B', 'A', 'A!']) void intake.read(code)
  await tick()
  // ' A ' falls to the repeat check, and the later 'A' joins the one still waiting. 'A', 'B' and
  // 'A!' are asked; 'A!' is newest, which leaves 2.
  expect([asked, intake.waiting.value]).toEqual([['A', 'B', 'A'], 2])
  void intake.read('B')
  await tick()
  await answer()
  // 'B' became newest without a new question, and the first 'A' is answered: just 'A!' waits.
  expect([asked.length, intake.waiting.value]).toEqual([3, 1])
  void intake.read('A')
  await tick()
  expect(asked).toEqual(['A', 'B', 'A', 'A'])
})

test('a reader that sees a code twice in a moment means one; later it is a new question', async () => {
  let now = 5000
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now)
  const { asked, intake, answer } = openDesk()
  void intake.read('A')
  await tick()
  await answer()
  now += 1100
  await intake.read('A')
  expect(asked).toEqual(['A'])
  // 1200 ms after the first read, no longer below the limit; the ignored read at 1100 didn't
  // restart the time.
  now += 100
  void intake.read('A')
  await tick()
  expect(asked).toEqual(['A', 'A'])
  clock.mockRestore()
})
