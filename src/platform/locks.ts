const turns = new Map<string, Promise<unknown>>()

/** One at a time, also among several windows; the others wait for their turn. */
export function exclusively<T>(name: string, run: () => Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request(name, run)
  // Without https there are no locks between windows
  const turn = (turns.get(name) ?? Promise.resolve()).then(run)
  turns.set(
    name,
    turn.catch(() => {}),
  )
  return turn
}
