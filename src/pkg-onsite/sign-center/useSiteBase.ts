import { ref } from 'vue'
import { resolveSiteBase } from '@/services/siteLinks.ts'
import { useSignCenter } from './useSignCenter.ts'

/** The tenant's attendee site, once it is known. */
export function useSiteBase() {
  const { page } = useSignCenter()
  const base = ref<string>()
  void resolveSiteBase(page.at).then((found) => (base.value = found))
  return base
}
