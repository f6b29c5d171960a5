import { nextTick, watch, type Ref } from 'vue'

/** Tabs share one scroller: each comes back where it was left, and a new one begins at its head. */
export function useTabPlaces(scroller: Ref<HTMLElement | null>, tab: () => string | undefined) {
  const places = new Map<string | undefined, number>()
  watch(tab, async (now, before) => {
    const main = scroller.value
    if (!main) return
    const left = main.scrollTop
    places.set(before, left)
    await nextTick()
    main.scrollTop = places.get(now) ?? Math.min(left, edgeOf(main))
  })
}

/** How far the page scrolls until its strip of tabs stands at the edge: there it stays under the finger. */
function edgeOf(main: HTMLElement) {
  main.scrollTop = 0
  const strip = main.querySelector('.tabs.stuck')
  return strip ? strip.getBoundingClientRect().top - main.getBoundingClientRect().top : 0
}
