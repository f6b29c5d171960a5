import { computed, onMounted, shallowRef } from 'vue'
import { useHandScanner } from '@/components/useHandScanner.ts'
import { prepareTones } from '@/platform/sound.ts'
import type { Turns } from '@/components/useTurns.ts'
import { hideHostLoading } from '@/services/feedback.ts'

interface CodeIntakeOptions<Scan> {
  turns: Turns
  /**
   * A code has come: fixes what holds for it from now on, such as the venue, if need be after a question.
   * Undefined: it isn't to be checked.
   */
  admit: (code: string) => Scan | undefined | Promise<Scan | undefined>
  /** Deals with its failures itself */
  verify: (scan: Scan) => Promise<void>
  /** Other guests don't wait for a slow reply: only what concerns the same one runs in turn. Else one scan at a time */
  together?: boolean
  /** A scan joins the line. Answers with what is to be done when it has left. */
  joined?: (scan: Scan) => () => void
  /** Hand scanners are heard while this holds */
  listens?: () => boolean
}

const REPEAT = 1200 // ms in which a reader may see the same code twice

/** Codes come from hand scanners, the scanner sheet, the keyboard and other pages. None is dropped, none checked twice. */
export function useCodeIntake<Scan extends { code: string }>({
  turns,
  admit,
  verify,
  together,
  joined,
  listens,
}: CodeIntakeOptions<Scan>) {
  /** Without an answer, in order of arrival */
  const unanswered = shallowRef<readonly Scan[]>([])
  const running = new Set<Scan>()
  let newest: Scan | undefined
  /** By scans; other turns are things that staff do by hand */
  let turnsTaken = 0
  let last = { code: '', time: 0 }

  /** Nothing that is under way can change its answer: these are other guests. */
  const isFree = ({ code }: Scan) =>
    turns.open === turnsTaken && unanswered.value.every((other) => other.code !== code)

  /** Puts a scan in the line, unless the same one stands there already. */
  async function add(scan: Scan) {
    const text = JSON.stringify(scan)
    if (unanswered.value.some((other) => JSON.stringify(other) === text)) return
    const runsAtOnce = together && isFree(scan)
    newest = scan
    unanswered.value = [...unanswered.value, scan]
    const leave = joined?.(scan)
    const answer = runsAtOnce ? run(scan) : undefined
    turnsTaken++
    const turn = turns.take(() => answer ?? run(scan)) // what staff do by hand still waits for it
    await turn.finally(() => turnsTaken--).finally(leave)
  }

  async function run(scan: Scan) {
    if (!unanswered.value.includes(scan)) return // taken out meanwhile
    running.add(scan)
    await verify(scan).finally(() => {
      running.delete(scan)
      unanswered.value = unanswered.value.filter((other) => other !== scan)
    })
  }

  /** A code that somebody typed, or that another page hands over. */
  async function enter(text: string) {
    const code = text.trim()
    const scan = code ? await admit(code) : undefined
    if (scan !== undefined) await add(scan)
  }

  /** A code that a device has read. */
  async function read(text: string) {
    const code = text.trim()
    const time = Date.now()
    if (code === last.code && time - last.time < REPEAT) return
    last = { code, time }
    hideHostLoading() // an export may take its time, a guest doesn't
    await enter(code)
  }

  useHandScanner((code) => void read(code), listens)
  onMounted(() => setTimeout(prepareTones, 1000)) // once the page has drawn itself

  return {
    read,
    enter,
    add,
    /** How many have no answer, besides the one at the desk */
    waiting: computed(() => unanswered.value.filter((scan) => scan !== newest).length),
    /** Whoever stands at the desk, answered or not */
    isNewest: (scan: Scan) => scan === newest,
    /** Others came after it */
    isPassed: (scan: Scan) => unanswered.value.at(-1) !== scan,
    /** All without an answer, to be kept elsewhere. Those that run go on, the others leave the line. */
    takeUnanswered() {
      const taken = unanswered.value
      unanswered.value = taken.filter((scan) => running.has(scan))
      return taken
    },
  }
}
