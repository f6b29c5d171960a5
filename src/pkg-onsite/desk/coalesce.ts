/** One run at a time and at most one more after it, for what every scan asks for, such as new figures. */
export function coalesce(run: () => Promise<unknown>): () => Promise<unknown> {
  let running: Promise<unknown> | undefined
  let next: Promise<unknown> | undefined
  const start = () => (running = run().finally(() => (running = undefined)))
  return () => {
    if (!running) return start()
    return (next ??= running
      .catch(() => {})
      .then(() => {
        next = undefined
        return start()
      }))
  }
}
