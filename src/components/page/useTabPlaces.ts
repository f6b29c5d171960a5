import { inject, nextTick, onBeforeUnmount, provide, reactive, watch, type InjectionKey, type Ref } from 'vue'

/** A part of a long list */
interface ListPart {
  /** Near the screen: drawn */
  near: boolean
  /** As it was drawn last */
  height: string
}
/** Only while one tab takes the place of another: the parts that go, and the new one's, as they went last time */
interface Change {
  going?: ListPart[]
  coming?: ListPart[]
}
const changeKey: InjectionKey<Change> = Symbol('change of tabs')

/** Tabs share one scroller: each comes back where it was left, and a new one begins at its head. */
export function useTabPlaces(scroller: Ref<HTMLElement | null>, tab: () => string | undefined) {
  const places = new Map<string | undefined, { top: number; parts: ListPart[] }>()
  const change: Change = {}
  provide(changeKey, change)
  watch(tab, async (now, before) => {
    const main = scroller.value
    if (!main) return
    const left = main.scrollTop
    const place = places.get(now)
    const going: ListPart[] = []
    places.set(before, { top: left, parts: going })
    Object.assign(change, { going, coming: place?.parts })
    await nextTick()
    Object.assign(change, { going: undefined, coming: undefined })
    main.scrollTop = place?.top ?? Math.min(left, edgeOf(main))
  })
}

/** Drawn anew with its tab, a part begins as it was left: otherwise the same place would show other rows. */
export function useListPart(): ListPart {
  const change = inject(changeKey, undefined)
  const part = change?.coming?.shift() ?? reactive({ near: false, height: '' })
  onBeforeUnmount(() => change?.going?.push(part))
  return part
}

/** How far the page scrolls until its strip of tabs stands at the edge: there it stays under the finger. */
function edgeOf(main: HTMLElement) {
  main.scrollTop = 0
  const strip = main.querySelector('.tabs.stuck')
  return strip ? strip.getBoundingClientRect().top - main.getBoundingClientRect().top : 0
}
