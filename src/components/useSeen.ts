import { unlessDenied } from '@/services/request.ts'
import { Outdated } from './useAction.ts'

/**
 * What staff see of something that others change, too: it's read again just before they write, so that nothing is
 * changed unseen. `newsOf` says in words what has become of it; '' where that doesn't matter.
 */
export function useSeen<Seen, Args extends unknown[]>(
  read: (...args: Args) => Promise<Seen | undefined>,
  newsOf: (seen: Seen, now: Seen, ...args: Args) => string,
) {
  let seen: Seen
  return {
    /** As it shows when they begin, and as they have saved it themselves: that is no news. */
    saw: (now: Seen) => void (seen = now),
    /**
     * The first line of the write. News stops it once: the next press goes by it. A read that fails stops it, too.
     * Whoever may not read it, or finds nothing there, goes on.
     */
    async check(...args: Args): Promise<void> {
      const now = await unlessDenied(read(...args))
      if (now === undefined) return
      const news = newsOf(seen, now, ...args)
      seen = now
      if (news) throw new Outdated(news)
    },
  }
}
