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
  /** One scan at a time; deals with its failures itself */
  verify: (scan: Scan) => Promise<void>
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
  joined,
  listens,
}: CodeIntakeOptions<Scan>) {
  /** In order of arrival */
  const waiting = shallowRef<Scan[]>([])
  let running: Scan | undefined
  let last = { code: '', time: 0 }

  const unanswered = () => (running ? [running, ...waiting.value] : waiting.value)

  /** Puts a scan in the line, unless the same one stands there already. */
  async function add(scan: Scan) {
    const text = JSON.stringify(scan)
    if (unanswered().some((other) => JSON.stringify(other) === text)) return
    waiting.value = [...waiting.value, scan]
    const turn = turns.take(async () => {
      if (!waiting.value.includes(scan)) return // taken out meanwhile
      waiting.value = waiting.value.filter((other) => other !== scan)
      running = scan
      await verify(scan).finally(() => (running = undefined))
    })
    await turn.finally(joined?.(scan))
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
    /** The scan that runs: it has no answer yet */
    current: () => running,
    /** How many wait behind it */
    waiting: computed(() => waiting.value.length),
    /** Nothing that is before it in the line can change its answer: these are other guests. */
    isFree: (scan: Scan) =>
      turns.open === unanswered().length &&
      unanswered().every((other) => other === scan || other.code !== scan.code),
    /** Others wait behind it */
    holdsUp: (scan: Scan) => unanswered().at(-1) !== scan,
    /** The scans that wait leave the line, to be kept elsewhere. The one that runs goes on. */
    takeWaiting() {
      const taken = waiting.value
      waiting.value = []
      return taken
    },
  }
}
