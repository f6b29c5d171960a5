import { onBeforeUnmount, ref, watch, type Ref } from 'vue'

const ENOUGH = 64 // px pulled before letting go refreshes
const FARTHEST = 96

/** Pull-down refresh. The indicator ends with the refresh, also when that fails. */
export function usePullDown(scroller: Ref<HTMLElement | null>, refresh: () => (() => unknown) | undefined) {
  /** Height of the indicator in px */
  const pulled = ref(0)
  /** The finger is still down */
  const pulling = ref(false)
  let start: number | undefined

  function onStart(event: TouchEvent) {
    const atTop = scroller.value?.scrollTop === 0
    start =
      refresh() && atTop && !pulled.value && event.touches.length === 1
        ? event.touches[0]!.clientY
        : undefined
  }
  function onMove(event: TouchEvent) {
    if (start === undefined) return
    const way = event.touches[0]!.clientY - start
    if (way <= 0 && !pulling.value) return (start = undefined)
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

  const listen = (element: HTMLElement | null, how: 'addEventListener' | 'removeEventListener') => {
    element?.[how]('touchstart', onStart as EventListener, { passive: true })
    element?.[how]('touchmove', onMove as EventListener, { passive: false })
    element?.[how]('touchend', onEnd)
    element?.[how]('touchcancel', onEnd)
  }
  watch(scroller, (now, before) => {
    listen(before ?? null, 'removeEventListener')
    listen(now, 'addEventListener')
  })
  onBeforeUnmount(() => listen(scroller.value, 'removeEventListener'))

  return { pulled, pulling }
}
