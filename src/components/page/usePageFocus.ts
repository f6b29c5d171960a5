import { onMounted, watch, type Ref } from 'vue'
import { topPage } from '@/platform/pages.ts'
import { currentPage } from './pageContext.ts'

/** A field would bring up the phone's keyboard; a tab's key says the name of another page */
const NO_WAY_BACK = 'input, textarea, [contenteditable], .tabbar *'
const NOTICED = 100 // ms until a screen reader knows that what had the focus is gone: sooner, it may say nothing

/**
 * By ear and by keyboard, one is told which page has opened, and comes back to the key that led away, or to the sheet that
 * was left open. What has the focus on the page already keeps it.
 */
export function usePageFocus(under: Ref<HTMLElement | null>) {
  const page = currentPage()
  let key: HTMLElement | undefined

  function settle() {
    const title = under.value?.querySelector('h1')
    title?.setAttribute('tabindex', '-1')
    const screen = under.value?.parentElement
    const sheet = [...(screen?.querySelectorAll<HTMLElement>('[role$=dialog]') ?? [])].at(-1)
    for (const target of [key, title, sheet]) {
      if (screen?.contains(document.activeElement)) return
      target?.focus({ preventScroll: true }) // does nothing once it has gone, or below a sheet
    }
  }

  onMounted(() =>
    under.value!.addEventListener('focusin', ({ target }) => {
      const now = target as HTMLElement
      key = now.matches(NO_WAY_BACK) ? undefined : now
    }),
  )
  watch(
    () => topPage.value === page,
    (isOnTop) => isOnTop && setTimeout(settle, NOTICED),
    { immediate: true },
  )
}
