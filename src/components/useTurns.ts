import { computed, reactive, ref } from 'vue'

/**
 * One action of a desk runs at a time; what comes meanwhile waits and follows in order. A turn may hold a question:
 * everything else waits for its answer too.
 */
export function useTurns() {
  const open = ref(0)
  let last: Promise<unknown> = Promise.resolve()

  /** Answers what `run` answers, and fails as it fails. */
  function take<T>(run: () => Promise<T>): Promise<T> {
    open.value++
    const turn = last.then(run).finally(() => void open.value--)
    last = turn.catch(() => {})
    return turn
  }

  return reactive({ open, busy: computed(() => open.value > 0), take })
}

export type Turns = ReturnType<typeof useTurns>
