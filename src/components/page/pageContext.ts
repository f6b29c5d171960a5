import { inject, onBeforeUnmount, onMounted, watch, type InjectionKey } from 'vue'
import { appVisible, coverPage, topPage, type Page } from '@/platform/pages.ts'

export const pageKey: InjectionKey<Page> = Symbol('page')
/** Where a page's sheets are drawn: above what scrolls, below its questions */
export const overlayKey: InjectionKey<HTMLElement> = Symbol('overlay')

/** The page that this component belongs to. */
export function currentPage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('used outside a page')
  return page
}

/** Answers whether the back key may close the page now. What is half-written has `useDraft`. */
export function usePageGuard(mayLeave: () => boolean) {
  const { guards } = currentPage()
  guards.add(mayLeave)
  onBeforeUnmount(() => guards.delete(mayLeave))
}

/** While something lies over the page, the back key closes that first: a question gets a "no". */
export function useCover(isOpen: () => boolean, close: () => void, kind?: { waits: true }) {
  const page = currentPage()
  let uncover: (() => void) | undefined
  watch(
    isOpen,
    (now) => {
      uncover?.()
      uncover = now ? coverPage(page, close, kind) : undefined
    },
    { immediate: true },
  )
  onBeforeUnmount(() => uncover?.())
}

/** Takes the focus as it opens, unless a field in it has: what is typed from now on is meant for it. */
export const vFocus = {
  mounted: (element: HTMLElement) =>
    element.contains(document.activeElement) || element.focus({ preventScroll: true }),
}

interface Visits {
  /** On top and in front: when it opens, and each time it comes back */
  show?: () => unknown
  /** Covered, behind, or closed */
  hide?: () => unknown
}

/** Every `show` is followed by one `hide`, at the latest when the component goes. */
export function usePageVisits({ show, hide }: Visits) {
  const page = currentPage()
  const isShown = () => topPage.value === page && appVisible.value
  let shown = false
  const turn = (now: boolean) => {
    if (now === shown) return
    shown = now
    return now ? show?.() : hide?.()
  }
  onMounted(() => turn(isShown()))
  // The page below hides before the next one is made, and shows again after that one is gone
  watch(isShown, (now) => now || turn(false))
  watch(isShown, (now) => now && turn(true), { flush: 'post' })
  onBeforeUnmount(() => turn(false))
}

/** Runs every `ms` while the page shows, never twice at once. */
export function usePageTimer(ms: number, run: () => unknown) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let shown = false
  let running = false
  const next = () => (timer = setTimeout(turn, ms))
  async function turn() {
    running = true
    try {
      await run()
    } finally {
      running = false
      if (shown) next()
    }
  }
  usePageVisits({
    show: () => {
      shown = true
      if (!running) next()
    },
    hide: () => {
      shown = false
      clearTimeout(timer)
    },
  })
}
