import type { SeenCode } from './codeReader.ts'

const AWAY = 1500 // ms out of sight until a code is told once more
const LONGEST_AWAY = 12_000 // ms, for what comes back again and again between others, as a poster does
const MOVED = 400 // ms in which the code that is held up may only have moved, before another one counts
const PATIENCE = 3000 // ms that a new scanner waits for the next guest, while it sees what an earlier one has told
const FORGOTTEN = 300_000 // ms out of sight until a code is as good as new

interface ToldCode {
  toldAt: number
  /** Last in sight, or behind the badge that came next: the camera takes its time to see it sharply again */
  seenAt: number
  behind?: string
  /** ms out of sight until it's told once more: twice as long each time that it comes back after others */
  away: number
  /** Read beside the middle, and not held up there before somebody else came */
  aside: boolean
}

export interface Look {
  /** Held up anew: it's to be checked */
  code?: string
  /** An earlier scanner has told the code that is held up: for a while, this one waits for the next guest */
  waits?: boolean
}

/**
 * Of the codes in sight, nearest to the middle first, the one that is held up: each once, until it was out of sight.
 * What else is there, a poster or the next guest's badge, waits until it has gone. Scanners that open one after the
 * other share what was told: else each would begin with the poster.
 */
export function trackCodes() {
  const told = new Map<string, ToldCode>()
  /** Codes that lay behind the one held up, and when they may count */
  const notBefore = new Map<string, number>()
  let latest = ''

  function isDue({ text, inMiddle }: SeenCode, now: number, openedAt: number) {
    if (now < (notBefore.get(text) ?? 0)) return false
    const its = told.get(text)
    if (!its) return true
    if (its.toldAt < openedAt) return now >= openedAt + PATIENCE
    // Else the answer of whoever came between would stand for them
    const isOvertaken = its.aside && inMiddle && text !== latest
    return isOvertaken || now >= its.seenAt + its.away
  }

  function tell({ text, inMiddle }: SeenCode, now: number) {
    const before = told.get(text)
    const comesBack = before && text !== latest
    const away = comesBack ? Math.min(2 * before.away, LONGEST_AWAY) : (before?.away ?? AWAY)
    told.set(text, { toldAt: now, seenAt: now, away, aside: !inMiddle })
    latest = text
    return text
  }

  function follow(heldUp: SeenCode, others: SeenCode[], now: number) {
    const inSight = new Set([heldUp, ...others].map(({ text }) => text))
    for (const [text, its] of told) {
      if (inSight.has(text)) {
        its.seenAt = now
        its.behind = undefined
        if (text === latest && text === heldUp.text && heldUp.inMiddle) its.aside = false
      } else if (heldUp.text === latest && now < its.seenAt + its.away) {
        its.behind ??= latest
        if (its.behind === latest) its.seenAt = now
      }
    }
    for (const { text } of others) notBefore.set(text, now + MOVED)
  }

  return ([heldUp, ...others]: SeenCode[], now: number, openedAt: number): Look => {
    for (const [text, { seenAt }] of told) if (now >= seenAt + FORGOTTEN) told.delete(text)
    if (!heldUp) return {}
    const code = isDue(heldUp, now, openedAt) ? tell(heldUp, now) : undefined
    follow(heldUp, others, now)
    return { code, waits: (told.get(heldUp.text)?.toldAt ?? now) < openedAt }
  }
}
