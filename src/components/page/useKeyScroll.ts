import { onBeforeUnmount, watch, type Ref } from 'vue'

const KEYS = 'button:enabled, input:enabled, textarea:enabled, a[href], [tabindex="0"]'

/** What scrolls is reached by keyboard through the keys that it holds. Without any it takes the focus itself. */
export function useKeyScroll(scroller: Ref<HTMLElement | null>) {
  const settle = (main: HTMLElement) =>
    main.querySelector(KEYS) ? main.removeAttribute('tabindex') : main.setAttribute('tabindex', '0')
  const changes = new MutationObserver(() => scroller.value && settle(scroller.value))
  watch(
    scroller,
    (main) => {
      changes.disconnect()
      if (!main) return
      changes.observe(main, { childList: true, subtree: true })
      settle(main)
    },
    { flush: 'post' },
  )
  onBeforeUnmount(() => changes.disconnect())
}
