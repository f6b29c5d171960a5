import { onBeforeUnmount } from 'vue'
import { usePageVisits } from '@/components/page/pageContext.ts'
import { hideHostToast } from '@/services/feedback.ts'
import type { DeskResult } from './result.ts'

const SLOW = 400 // ms after which a reply is late enough to say so
/** Milliseconds to read an answer. A queue brings a guest a second: any longer, and each would see the last one's */
const GLANCE = 800
const TALK = 2000 // ms more for whoever still stands there, before answers that can wait
const READ: Partial<Record<DeskResult['kind'], number>> = { refused: 1000, unknown: 1000, checking: 0 }

interface Waiting<Card> {
  /** What there is to say by now; undefined: nothing any more */
  card: () => Card | undefined
  done: (shown?: Card) => void
}

/**
 * Every guest's answer stands long enough to be read, however soon the next one comes. While staff don't see the page,
 * answers wait. The heaviest goes first, of equal ones whoever waits longest; below 0, it can wait a little.
 */
export function useAnswers<Card extends DeskResult>(
  draw: (card: Card) => void,
  weight: (card: Card) => number = () => 0,
) {
  const line: Waiting<Card>[] = []
  let readAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let isSeen = false
  let leftAt = 0
  let isClosed = false

  usePageVisits({
    show() {
      isSeen = true
      if (readAt > leftAt) readAt = performance.now() + GLANCE // staff looked away before they had read it
      next()
    },
    hide() {
      isSeen = false
      leftAt = performance.now()
    },
  })
  onBeforeUnmount(() => {
    isClosed = true
    for (const { done } of line) done()
  })

  function next() {
    clearTimeout(timer)
    if (!isSeen || !line.length) return
    const weights = line.map(({ card }) => {
      const now = card()
      return now ? weight(now) : 0
    })
    const heaviest = Math.max(...weights)
    const left = readAt + (heaviest < 0 ? TALK : 0) - performance.now()
    if (left > 0) return void (timer = setTimeout(next, left))
    const first = line.splice(weights.indexOf(heaviest), 1)[0]!
    const shown = first.card()
    if (shown) put(shown)
    first.done(shown)
    next()
  }

  /** At once, over what is known about the same guest. */
  function put(card: Card) {
    hideHostToast() // nothing covers the answer
    readAt = performance.now() + (READ[card.kind] ?? GLANCE)
    draw(card)
  }

  /** Ends with the card once it stands there; with nothing when the page was closed before. */
  const show = (card: () => Card | undefined) =>
    new Promise<Card | undefined>((done) => {
      if (isClosed) return done(undefined)
      line.push({ card, done })
      next()
    })

  /** Waits for a reply. When it's late, `wait` says so: the card of the guest before must not stand for this one. */
  async function expect<Reply>(reply: Promise<Reply>, wait: Card): Promise<Reply> {
    let isLate = true
    const late = setTimeout(() => show(() => (isLate ? wait : undefined)), SLOW)
    return reply.finally(() => {
      isLate = false
      clearTimeout(late)
    })
  }

  return {
    show,
    put,
    expect,
    /** Ends when the latest answer could be read. */
    read: () => show(() => undefined),
  }
}
