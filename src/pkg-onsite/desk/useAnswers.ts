import { feedbackHostState, hideHostToast } from '@/services/feedback.ts'
import type { DeskResult } from './result.ts'

const SLOW = 400 // ms after which a reply is late enough to say so
const GLANCE = 500 // ms to see that it went well
const READ = 1500 // ms to read what didn't

interface AnswersOptions<Card> {
  put: (card: Card) => void
  /** Others were scanned before this answer came: theirs would push it off the screen at once */
  othersWait: () => boolean
}

/** Every guest's answer stands long enough to be read. */
export function useAnswers<Card extends DeskResult>({ put, othersWait }: AnswersOptions<Card>) {
  let readAt = 0
  const unread = () => Math.max(0, readAt - Date.now())

  /** Ends when the latest answer could be read. */
  const read = () => new Promise((resolve) => setTimeout(resolve, unread()))

  async function show(card: Card) {
    if (unread()) await read()
    // Nothing covers the answer, unless it went wrong: a full disk, guests refused in the offline queue
    if (feedbackHostState.toast?.tone !== 'error') hideHostToast()
    put(card)
    const wentWell = ['passed', 'left', 'kept'].includes(card.kind)
    readAt = othersWait() ? Date.now() + (wentWell ? GLANCE : READ) : 0
  }

  /** Waits for a reply. When it's late, `wait` says so: the card of the guest before must not stand for this one. */
  async function expect<Reply>(reply: Promise<Reply>, wait: Card): Promise<Reply> {
    const late = setTimeout(() => put(wait), Math.max(SLOW, unread()))
    return reply.finally(() => clearTimeout(late))
  }

  return { read, show, expect }
}
