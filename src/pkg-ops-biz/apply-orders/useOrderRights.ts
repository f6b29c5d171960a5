import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import type { PermCode } from '@/stores/access/catalog.ts'
import { useAuthStore } from '@/stores/auth.ts'

/** What the user may do with the registrations of the page's conference. */
export function useOrderRights(page: PageState) {
  const auth = useAuthStore()
  const may = (code: PermCode) =>
    computed(() => auth.canModule('core_apply', code, { activityId: page.activityId }))
  return reactive({
    /** Review, payments, sign numbers */
    order: may('core_apply:order'),
    /** Channels and their codes */
    config: may('core_apply:config'),
    refund: may('core_apply:refund'),
  })
}
