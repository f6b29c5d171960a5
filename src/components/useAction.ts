import { ref, type Ref } from 'vue'
import { hostDialog, toastFailure, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { forPeople } from '@/services/format/words.ts'
import { ApiError, isOutage, isRefusal, isUnconfirmed } from '@/services/request.ts'

type Question = HostModalOptions | undefined

export interface ActionOptions<Args extends unknown[]> {
  /** The question before it; "no" ends it there. It may read first what it names; undefined asks nothing */
  ask?: (...args: Args) => Question | Promise<Question>
  /** Says a failure that has no words of its own */
  failed: string
  /** Longest failure text */
  cut?: number
  /** One flag for several actions: while one runs, the others wait for another tap */
  lock?: Ref<boolean>
  /** Loads quietly what is true now: after a success, a refusal, a lost reply, or when others were faster */
  reload?: (how: { quiet: true }) => unknown
  /** In place of `reload` when others were faster or the reply was lost: it may drop what is old by then */
  recheck?: (how: { quiet: true }) => unknown
  /** In place of `reload` when the backend has said no: it keeps what was typed for another try */
  refused?: (how: { quiet: true }) => unknown
  /** Begins the next question after a lost reply: "上次提交结果未确认，可能已经发出。" Without `ask` it asks by itself */
  unsure?: string
  /** A reply was lost, and nothing has been done for certain since: of several actions, or kept beyond the page */
  lost?: { value: boolean }
}

/** What a warning asks that no question follows */
const again: HostModalOptions = { title: '再次提交', confirmText: '仍要提交', tone: 'warning' }

/** Thrown by an action that finds a record changed since it was shown: its words are a warning, nothing was sent. */
export class Outdated extends Error {
  name = 'Outdated'
}

/**
 * Something the user does: question, busy flag, one toast for a failure. A second press while it runs does nothing.
 * Answers whether it was done; a body that stopped early answers false.
 */
export function useAction<Args extends unknown[]>(
  run: (...args: Args) => unknown,
  {
    ask,
    failed,
    cut,
    lock = ref(false),
    lost = ref(false),
    reload,
    recheck,
    refused,
    unsure = '',
  }: ActionOptions<Args>,
) {
  const quiet = { quiet: true } as const

  async function busily<T>(job: () => T | Promise<T>): Promise<T> {
    lock.value = true
    try {
      return await job()
    } finally {
      lock.value = false
    }
  }

  async function isMeant(args: Args): Promise<boolean> {
    const asked = ask?.(...args)
    const question = asked instanceof Promise ? await busily(() => asked) : asked
    const warning = lost.value ? unsure : ''
    if (!question && !warning) return true
    const content = warning + (question?.content ?? '')
    return (await hostDialog.confirm({ ...(question ?? again), content })) && !lock.value
  }

  async function act(...args: Args): Promise<boolean> {
    if (lock.value) return false
    const wasLost = lost.value
    try {
      if (!(await isMeant(args))) return false
      lost.value = true // until the reply has come: the app may be closed before
      const done = (await busily(() => run(...args))) !== false
      lost.value = !done && wasLost
      if (done) void reload?.(quiet)
      return done
    } catch (error) {
      const unconfirmed = isUnconfirmed(error)
      lost.value = wasLost || unconfirmed
      if (error instanceof Outdated) {
        toastWarning(error.message, 2600)
        void (recheck ?? reload)?.(quiet)
      } else if (unconfirmed && (unsure || recheck || reload)) {
        toastWarning('网络中断，结果未确认，请核对后再操作', 2600)
        void (recheck ?? reload)?.(quiet)
      } else {
        sayFailure(error, failed, cut)
        if (isRefusal(error)) void (refused ?? reload)?.(quiet)
      }
      return false
    }
  }
  return Object.defineProperty(act, 'busy', { get: () => lock.value }) as typeof act & {
    readonly busy: boolean
  }
}

/** One failure, one toast: silent when the request layer has said it. English is a fault's, not meant for the user. */
export function sayFailure(error: unknown, fallback: string, cut?: number) {
  if (error instanceof ApiError && error.reported) return
  toastFailure(reasonOf(error) || fallback, cut)
}

/** What stands in place of something that couldn't load, if it says more than that: "订单不存在或已删除" */
export function whyOf(error: unknown): string {
  const isSaid = error instanceof ApiError && (error.reported || (isOutage(error) && !error.hasWords))
  return isSaid ? '' : reasonOf(error)
}

/** What an error says to people; empty for a fault's own words */
export function reasonOf(error: unknown): string {
  if (error instanceof ApiError) return error.message
  return error instanceof Error ? forPeople(error.message) : ''
}
