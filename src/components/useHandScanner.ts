import { onBeforeUnmount, watch } from 'vue'
import { registerPdaScanReceiver } from '@/platform/handScanner.ts'
import { topPage } from '@/platform/pages.ts'
import { currentPage } from './page/pageContext.ts'

/**
 * Gets every code that a hand scanner reads while this page is on top and `on` holds. An open scanner sheet takes
 * them first.
 */
export function useHandScanner(onCode: (code: string) => void, on = () => true) {
  const page = currentPage()
  let end: (() => void) | undefined
  const stop = () => {
    end?.()
    end = undefined
  }
  watch(
    () => topPage.value === page && on(),
    (listening) => {
      stop()
      if (listening) end = registerPdaScanReceiver(onCode)
    },
    { immediate: true },
  )
  onBeforeUnmount(stop)
}
