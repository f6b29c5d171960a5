/** Without https there are no locks between windows: these are this window's own */
const turns = new Map<string, Promise<unknown>>()

/** One at a time, also among several windows; the others wait for their turn. */
export function exclusively<T>(name: string, run: () => Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request(name, run)
  const turn = (turns.get(name) ?? Promise.resolve()).then(run)
  const over = turn
    .catch(() => {})
    .then(() => {
      if (turns.get(name) === over) turns.delete(name)
    })
  turns.set(name, over)
  return turn
}

/** The names of what is under way, in whatever window. A killed one leaves none. */
export const underWay = async () =>
  new Set(navigator.locks ? (await navigator.locks.query()).held?.map(({ name }) => name) : turns.keys())
