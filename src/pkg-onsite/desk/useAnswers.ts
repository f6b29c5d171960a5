import { hideHostToast } from '@/services/feedback.ts'
import type { DeskResult } from './result.ts'

const SLOW = 400 // ms after which a reply is late enough to say so
/** Milliseconds to read an answer. A queue brings a guest a second: any longer, and each would see the last one's */
const GLANCE = 800
const READ: Partial<Record<DeskResult['kind'], number>> = { refused: 1000, unknown: 1000 }

/** Every guest's answer stands long enough to be read, however soon the next one comes. */
export function useAnswers<Card extends DeskResult>(draw: (card: Card) => void) {
  let readAt = 0
  let line = Promise.resolve()

  /** Ends when the latest answer could be read. Whoever waits first goes first. */
  const read = () => (line = line.then(untilRead))

  async function untilRead(): Promise<void> {
    const left = readAt - Date.now()
    if (left <= 0) return
    await new Promise((resolve) => setTimeout(resolve, left))
    return untilRead() // more may be known about that guest by now
  }

  /** At once, over what is known about the same guest. */
  function put(card: Card) {
    hideHostToast() // nothing covers the answer
    draw(card)
    readAt = Date.now() + (READ[card.kind] ?? GLANCE)
  }

  async function show(card: Card) {
    await read()
    put(card)
  }

  /** Waits for a reply. When it's late, `wait` says so: the card of the guest before must not stand for this one. */
  async function expect<Reply>(reply: Promise<Reply>, wait: Card): Promise<Reply> {
    let isLate = true
    const late = setTimeout(() => read().then(() => isLate && draw(wait)), SLOW)
    return reply.finally(() => {
      isLate = false
      clearTimeout(late)
    })
  }

  return { read, put, show, expect }
}
