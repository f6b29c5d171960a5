import type { PageState } from '@/components/page/usePage.ts'
import type { Turns } from '@/components/useTurns.ts'
import { signActivityUser } from '@/services/api/checkin.ts'
import { CHECK_IN } from '@/services/tables/signs.ts'
import type { SignAttendee } from './signRecords.ts'
import type { SignResultCard, SignType } from './signRules.ts'
import type { SignVenue } from './useSignVenue.ts'

/** Whom a list names, so that they can be checked in or looked up */
export type SignGuest = Pick<SignAttendee, 'activityUserId' | 'contact' | 'mobile'>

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
  /** Who was checked in by hand at this desk, each with the halls that know it; "" stands for the figures */
  signedHere: Map<string, Set<string>>
  /** What else lies over the page; the next scan clears it away */
  sheet: 'scanner' | 'poster' | 'queue' | undefined
  /** Silent when the sound is switched off */
  tone: (kind: 'success' | 'warning' | 'error') => void
  /** Something has changed: brings figures and lists up to date, without a word when that fails */
  refresh: () => Promise<unknown>
}

/** Checks somebody in or out whom staff have named, not scanned. */
export async function signByHand(
  { page, signedHere, tone }: SignDesk,
  activityUserId: string,
  type: SignType,
  placeId: string,
) {
  try {
    await signActivityUser({ activityUserId, type, activityId: page.activityId, placeId }, page.at)
  } catch (error) {
    tone('error')
    throw error
  }
  tone('success')
  if (type === CHECK_IN) signedHere.set(activityUserId, new Set())
}
