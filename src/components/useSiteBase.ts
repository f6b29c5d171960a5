import { watch } from 'vue'
import { resolveSiteBase } from '@/services/siteLinks.ts'
import { useLoad } from './useLoad.ts'

/**
 * A tenant's attendee site. No link and no code is made before it is known; `LinkCode` asks again after a failure.
 * `appid` answers false as long as its page may ask for nothing.
 */
export function useSiteBase(appid: () => string | false) {
  const site = useLoad(resolveSiteBase, appid)
  watch(appid, (known) => known !== false && site.reload({ quiet: true }), { immediate: true })
  return site
}
