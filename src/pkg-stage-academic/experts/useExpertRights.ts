import { computed, reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAuthStore } from '@/stores/auth.ts'

/** Fees, bank cards and taxes. Where a conference's rights aren't enforced, older permission texts decide. */
export const canManageGuestPayout = (auth: ReturnType<typeof useAuthStore>, activityId: string) =>
  auth.isActivityEnforced
    ? auth.canModule('guest_fee', 'guest_fee:payout', { activityId })
    : ['activity:activityguest:servicefee', 'activity:activityguest:servicefeenew'].some(auth.canPerm)

/** What the user may do with the experts of the page's conference. */
export function useExpertRights(page: PageState) {
  const auth = useAuthStore()
  return reactive({
    /** Add, change and delete experts */
    guest: computed(() => page.may('guest_fee:guest')),
    trip: computed(() => page.may('guest_fee:trip', 'guest_fee:guest')),
    payout: computed(() => canManageGuestPayout(auth, page.activityId)),
    /** Documents with fees and identity cards */
    exportPdf: computed(() => page.may('guest_fee:export_pdf')),
  })
}
