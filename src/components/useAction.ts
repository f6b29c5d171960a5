import { ref, type Ref } from 'vue'
import { hostDialog, toastFailure, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { ApiError, isOutage } from '@/services/request.ts'

interface ActionOptions<Args extends unknown[]> {
  /** The question before it; "no" ends it there */
  ask?: (...args: Args) => HostModalOptions
  /** Says a failure that has no words of its own */
  failed: string
  /** Longest failure text */
  cut?: number
  /** One flag for several actions: while one runs, the others wait for another tap */
  lock?: Ref<boolean>
  /** After a write whose reply was lost: nobody knows whether it was done, so load what is true now */
  recheck?: () => unknown
}

/**
 * Something the user does: question, busy flag, one toast for a failure. A second press while it runs does nothing.
 * Answers whether it was done.
 */
export function useAction<Args extends unknown[]>(
  run: (...args: Args) => unknown,
  { ask, failed, cut, lock = ref(false), recheck }: ActionOptions<Args>,
) {
  async function act(...args: Args): Promise<boolean> {
    if (lock.value || (ask && !(await hostDialog.confirm(ask(...args)))) || lock.value) return false
    lock.value = true
    try {
      await run(...args)
      return true
    } catch (error) {
      if (recheck && isOutage(error)) {
        toastWarning('网络中断，结果未确认，请核对后再操作', 2600)
        void recheck()
      } else {
        sayFailure(error, failed, cut)
      }
      return false
    } finally {
      lock.value = false
    }
  }
  return Object.defineProperty(act, 'busy', { get: () => lock.value }) as typeof act & {
    readonly busy: boolean
  }
}

/** One failure, one toast: silent when the request layer has said it. English is a fault's, not meant for the user. */
export function sayFailure(error: unknown, fallback: string, cut?: number) {
  if (error instanceof ApiError && error.reported) return
  const meant = error instanceof ApiError || (error instanceof Error && /\p{Script=Han}/u.test(error.message))
  toastFailure((meant && error.message) || fallback, cut)
}
