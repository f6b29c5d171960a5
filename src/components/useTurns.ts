import { computed, reactive, shallowReactive } from 'vue'

interface Turn {
  guest: string | undefined
  over: Promise<unknown>
}

/**
 * One action of a desk runs at a time; what comes meanwhile waits and follows in order. A turn may hold a question:
 * everything else waits for its answer too. Turns that name a guest run side by side: they wait only for the same
 * guest, and for those that name none.
 */
export function useTurns() {
  const open = shallowReactive(new Set<Turn>())

  /** Answers what `run` answers, and fails as it fails. */
  function take<T>(run: () => Promise<T>, guest?: string): Promise<T> {
    const before = [...open].filter((other) => !guest || !other.guest || other.guest === guest)
    const turn = Promise.all(before.map(({ over }) => over)).then(run)
    const mine = { guest, over: turn.catch(() => {}) }
    open.add(mine)
    return turn.finally(() => open.delete(mine))
  }

  return reactive({ busy: computed(() => open.size > 0), take })
}

export type Turns = ReturnType<typeof useTurns>
