import { onScopeDispose } from 'vue'

const HOLD = 500
const SLIP = 10 // pixels that a resting finger may move

/**
 * A tap, or a long press in place of the browser's own picture menu. Bind the answer with `v-on`. The tap that ends a
 * long press is none.
 */
export function usePress({ hold, tap }: { hold: () => unknown; tap?: (event: MouseEvent) => unknown }) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let from = { x: 0, y: 0 }
  let held = false
  const cancel = () => clearTimeout(timer)
  const start = () => {
    cancel()
    if (!held) void hold()
    held = true
  }
  onScopeDispose(cancel)

  return {
    pointerdown({ button, clientX: x, clientY: y }: PointerEvent) {
      cancel()
      held = false
      from = { x, y }
      if (button === 0) timer = setTimeout(start, HOLD)
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - from.x, clientY - from.y) > SLIP) cancel()
    },
    pointerup: cancel,
    pointercancel: cancel,
    touchend(event: TouchEvent) {
      if (held) event.preventDefault() // its click would land on what the long press opened
    },
    contextmenu(event: Event) {
      event.preventDefault()
      start()
    },
    click(event: MouseEvent) {
      if (held) event.stopPropagation()
      else void tap?.(event)
      held = false
    },
  }
}
