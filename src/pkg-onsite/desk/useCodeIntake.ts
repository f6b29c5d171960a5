import { computed, onMounted, shallowRef } from 'vue'
import { useHandScanner } from '@/components/useHandScanner.ts'
import { prepareTones } from '@/platform/sound.ts'
import { hideHostLoading } from '@/services/feedback.ts'

interface CodeIntakeOptions<Scan> {
  /**
   * A code has come: fixes what holds for it from now on, such as the venue, if need be after a question.
   * Undefined: it isn't to be checked.
   */
  admit: (code: string) => Scan | undefined | Promise<Scan | undefined>
  /** Takes its turn at the backend, and ends once the answer shows. Deals with its failures itself */
  verify: (scan: Scan) => Promise<void>
  /** Hand scanners are heard while this holds */
  listens?: () => boolean
}

const REPEAT = 1200 // ms in which a reader may see the same code twice

/** Codes come from hand scanners, the scanner sheet, the keyboard and other pages. None is dropped, none checked twice. */
export function useCodeIntake<Scan extends { code: string }>({
  admit,
  verify,
  listens,
}: CodeIntakeOptions<Scan>) {
  const unanswered = shallowRef<readonly Scan[]>([])
  /** Whoever stands at the desk, answered or not */
  const newest = shallowRef<Scan>()
  let last = { code: '', time: 0 }

  /** Has a scan verified, unless the same one waits for its answer already. */
  async function add(scan: Scan) {
    const text = JSON.stringify(scan)
    const same = unanswered.value.find((other) => JSON.stringify(other) === text)
    newest.value = same ?? scan
    if (same) return
    unanswered.value = [...unanswered.value, scan]
    await verify(scan).finally(() => {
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
    const time = performance.now()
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
    waiting: computed(() => unanswered.value.filter((scan) => scan !== newest.value).length),
    isNewest: (scan: Scan) => scan === newest.value,
  }
}
