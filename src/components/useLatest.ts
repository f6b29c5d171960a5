/** Numbers the loads of one thing: `run` answers undefined when a newer one has begun meanwhile, in failure too. */
export function useLatest() {
  let latest = 0
  return {
    async run<T>(load: () => Promise<T>): Promise<{ value: T } | { error: unknown } | undefined> {
      const mine = ++latest
      const outcome = await load().then(
        (value) => ({ value }),
        (error: unknown) => ({ error }),
      )
      return mine === latest ? outcome : undefined
    },
    /** What is under way no longer counts. */
    drop: () => void latest++,
  }
}
