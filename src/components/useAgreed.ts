import { isSame } from './formMerge.ts'
import { Outdated } from './useAction.ts'

/**
 * What a question rests on has to be true still when the answer comes. `read` answers just what the question names: no
 * addresses of files, which may change at each read, and no stock that others take meanwhile.
 */
export function useAgreed<Args extends unknown[], Named>(
  read: (...args: Args) => Named | Promise<Named>,
  words: string | ((agreed: Named, now: Named) => string),
) {
  let agreed: Named
  return {
    /** Reads it for the question. */
    ask: async (...args: Args) => (agreed = await read(...args)),
    /** The first line of the write: where others were faster, nothing is sent. */
    async still(...args: Args): Promise<Named> {
      const now = await read(...args)
      if (isSame(agreed, now)) return now
      throw new Outdated(typeof words === 'string' ? words : words(agreed, now))
    },
  }
}
