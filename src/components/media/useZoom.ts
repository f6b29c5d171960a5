import { nextTick, onScopeDispose, ref, type Ref } from 'vue'
import { clamp } from '@/services/format/number.ts'

interface Point {
  x: number
  y: number
}

const CLOSEST = 8
const PAUSE = 250 // between the taps of a double tap

/** Two fingers or a double tap enlarge what a scrolling box holds; a single tap is passed on. */
export function useZoom(box: Readonly<Ref<HTMLElement | null>>, tap: () => void) {
  const scale = ref(1)

  /** What lay under `from` lies under `to` afterwards. */
  async function zoom(wanted: number, from: Point, to = from) {
    const { scrollLeft, scrollTop } = box.value!
    const next = clamp(wanted, 1, CLOSEST)
    const ratio = next / scale.value
    scale.value = next
    await nextTick()
    box.value?.scrollTo((scrollLeft + from.x) * ratio - to.x, (scrollTop + from.y) * ratio - to.y)
  }

  function inBox({ clientX, clientY }: { clientX: number; clientY: number }): Point {
    const { left, top } = box.value!.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  let last: (Point & { apart: number }) | undefined

  function touchmove(event: TouchEvent) {
    const [one, two] = [...event.touches].map(inBox)
    if (!one || !two) return
    event.preventDefault()
    const apart = Math.hypot(one.x - two.x, one.y - two.y)
    const now = { x: (one.x + two.x) / 2, y: (one.y + two.y) / 2, apart }
    if (last) void zoom((scale.value * apart) / last.apart, last, now)
    last = now
  }

  /** How much closer a picture must come to fill the box: a long poster is read at full width. */
  function filling() {
    const { naturalWidth = 1, naturalHeight = 1 } = box.value!.querySelector('img') ?? {}
    const shape = naturalWidth / naturalHeight / (box.value!.clientWidth / box.value!.clientHeight)
    return Math.max(2, shape, 1 / shape)
  }

  let firstTap: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(firstTap))

  function click(event: MouseEvent) {
    const isSecond = firstTap !== undefined
    clearTimeout(firstTap)
    firstTap = undefined
    if (isSecond) return zoom(scale.value > 1 ? 1 : filling(), inBox(event))
    firstTap = setTimeout(() => {
      firstTap = undefined
      tap()
    }, PAUSE)
  }

  return { scale, gestures: { touchmove, touchend: () => (last = undefined), click } }
}
