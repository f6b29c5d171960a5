import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'

/** What the user may do with the registrations of the page's conference. */
export function useOrderRights(page: PageState) {
  return reactive({
    /** Review, payments, sign numbers */
    order: computed(() => page.may('core_apply:order')),
    /** Channels and their codes */
    config: computed(() => page.may('core_apply:config')),
    refund: computed(() => page.may('core_apply:refund')),
  })
}
