import { reactive, ref } from 'vue'
import { isPrivacyAgreed } from '@/services/privacy.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useUpdaterStore } from '@/stores/updater.ts'

/** Since the app started: pages say so, and don't ask again by themselves. */
const declined = ref(false)

/** Before the user has agreed, a page asks nothing of the backend: it asks the user, and then goes on. */
export function usePageConsent(goOn: () => unknown) {
  const missing = ref(false)
  const [auth, updater] = [useAuthStore(), useUpdaterStore()]

  return reactive({
    missing,
    declined,
    isGiven() {
      missing.value = !isPrivacyAgreed()
      return !missing.value
    },
    ask: () => void (declined.value = false),
    decline: () => void (declined.value = true),
    /** What waited at the start of the app goes on too. */
    onAgree() {
      auth.hydrate()
      void updater.checkForUpdate()
      return goOn()
    },
  })
}
