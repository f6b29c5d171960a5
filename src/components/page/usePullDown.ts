import { computed, ref, type Ref } from 'vue'

const ENOUGH = 64 // px pulled before letting go refreshes
const FARTHEST = 96

/** Pull-down refresh: `touches` go on the scroller. The indicator ends with the refresh, also when that fails. */
export function usePullDown(scroller: Ref<HTMLElement | null>, refresh: () => (() => unknown) | undefined) {
  /** Height of the indicator in px */
  const pulled = ref(0)
  /** The finger is still down */
  const pulling = ref(false)
  let start: { x: number; y: number } | undefined

  function onStart(event: TouchEvent) {
    const atTop = scroller.value?.scrollTop === 0
    const { clientX: x, clientY: y } = event.touches[0]!
    start = refresh() && atTop && !pulled.value && event.touches.length === 1 ? { x, y } : undefined
  }
  function onMove(event: TouchEvent) {
    if (start === undefined) return
    const { clientX, clientY } = event.touches[0]!
    const way = clientY - start.y
    const sideways = Math.abs(clientX - start.x) >= way // a row of chips scrolls that way
    if (!pulling.value && (way <= 0 || sideways)) return (start = undefined)
    pulling.value = true
    pulled.value = Math.max(0, Math.min(FARTHEST, way / 2))
    if (event.cancelable) event.preventDefault()
  }
  async function onEnd() {
    start = undefined
    if (!pulling.value) return
    pulling.value = false
    if (pulled.value < ENOUGH) return (pulled.value = 0)
    pulled.value = ENOUGH
    try {
      await refresh()?.()
    } finally {
      pulled.value = 0
    }
  }

  const text = computed(() => {
    if (!pulling.value) return '正在刷新...'
    return pulled.value < ENOUGH ? '下拉刷新' : '松开刷新'
  })
  const touches = {
    touchstartPassive: onStart,
    touchmove: onMove,
    touchend: onEnd,
    touchcancel: onEnd,
  }
  return { pulled, pulling, text, touches }
}
