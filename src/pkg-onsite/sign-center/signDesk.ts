import type { PageState } from '@/components/page/usePage.ts'
import type { Turns } from '@/components/useTurns.ts'
import type { SignAttendee } from './signRecords.ts'
import type { SignResultCard } from './signRules.ts'
import type { SignVenue } from './useSignVenue.ts'

/** What every part of the check-in page works with. */
export interface SignDesk {
  page: PageState
  venue: SignVenue
  turns: Turns
  /** The latest result */
  card: SignResultCard | undefined
  /** Of whoever stands at the desk, while an earlier guest's late answer covers it */
  covered: SignResultCard | undefined
  /** Whom staff look at before checking them in by hand */
  person: SignAttendee | undefined
  /** What else lies over the page; the next scan clears it away */
  sheet: 'scanner' | 'poster' | 'queue' | undefined
  /** Silent when the sound is switched off */
  tone: (kind: 'success' | 'warning' | 'error') => void
  /** Something has changed: brings figures and lists up to date, without a word when that fails */
  refresh: () => Promise<unknown>
}
