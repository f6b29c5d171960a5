interface Spot {
  x: number
  y: number
}

interface HandleGestures {
  /** A finger or the wheel takes over */
  start: () => void
  turn: (dx: number, dy: number) => void
  move: (dx: number, dy: number) => void
  /** Away from the hall when positive */
  zoom: (step: number) => void
  tap: (spot: Spot) => void
}

const STILL = 6 // px that a tap may slip

/** One finger turns, two zoom and move, a tap picks. A mouse moves with its other key, or with Shift. */
export function listenToGestures(element: HTMLElement, on: HandleGestures): () => void {
  const fingers = new Map<number, Spot>()
  let began: Spot | undefined
  /** Middle of all fingers, and how far apart they are */
  let last = { x: 0, y: 0, apart: 0 }

  function measure() {
    const [one, two = one] = [...fingers.values()]
    if (!one || !two) return last
    return { x: (one.x + two.x) / 2, y: (one.y + two.y) / 2, apart: Math.hypot(one.x - two.x, one.y - two.y) }
  }

  const listeners = {
    pointerdown(event: PointerEvent) {
      on.start()
      element.setPointerCapture(event.pointerId)
      fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
      last = measure()
      began = fingers.size === 1 ? { x: event.clientX, y: event.clientY } : undefined
    },
    pointermove(event: PointerEvent) {
      if (!fingers.has(event.pointerId)) return
      fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
      const now = measure()
      const [dx, dy] = [now.x - last.x, now.y - last.y]
      if (fingers.size > 1) {
        on.zoom((last.apart - now.apart) * 0.04)
        on.move(dx, dy)
      } else if (event.shiftKey || event.buttons === 2) on.move(dx, dy)
      else on.turn(dx, dy)
      last = now
      if (began && Math.hypot(event.clientX - began.x, event.clientY - began.y) > STILL) began = undefined
    },
    pointerup(event: PointerEvent) {
      const tapped = began && event.button === 0
      leave(event)
      if (tapped) on.tap({ x: event.clientX, y: event.clientY })
    },
    pointercancel: leave,
    wheel(event: WheelEvent) {
      event.preventDefault()
      on.start()
      on.zoom(event.deltaY * 0.015)
    },
    contextmenu: (event: Event) => event.preventDefault(),
  }

  function leave(event: PointerEvent) {
    fingers.delete(event.pointerId)
    began = undefined
    last = measure() // the finger that stays doesn't jump to where the other one was
  }

  const each = Object.entries(listeners) as [string, EventListener][]
  for (const [name, listener] of each) element.addEventListener(name, listener, { passive: false })
  return () => each.forEach(([name, listener]) => element.removeEventListener(name, listener))
}
