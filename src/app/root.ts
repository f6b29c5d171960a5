import { watch } from 'vue'
import { useBackOnline } from '@/components/useBackOnline.ts'
import { keepStorage } from '@/platform/durable.ts'
import { appVisible, topPage } from '@/platform/pages.ts'
import { isOpenToAll } from '@/platform/routes.ts'
import { onTextChanged } from '@/platform/storage.ts'
import { toastWarning } from '@/services/feedback.ts'
import { isPrivacyAgreed } from '@/services/privacy.ts'
import { sessionKeys } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useUpdaterStore } from '@/stores/updater.ts'
import { startCourier } from './courier.ts'

/** What happens whatever page is open: at the start, and at each return to the front. */
export function startRoot() {
  const auth = useAuthStore()
  const updater = useUpdaterStore()

  function onShow() {
    void updater.checkThrottledOnShow()
    // Behind the login page something half-written may wait for its user, whoever has signed in elsewhere
    if (!isPrivacyAgreed() || isOpenToAll(topPage.value)) return
    auth.hydrate()
    auth.refreshContext().catch(() => {})
  }

  /** Another window signed in or out. */
  function onTokenChanged() {
    if (isOpenToAll(topPage.value) || auth.ensureAuthenticated()) return
    toastWarning(auth.isLoggedIn ? '已在其他窗口切换账号' : '登录已在其他窗口结束，请重新登录')
  }

  void updater.initAndCheckOnLaunch()
  watch(appVisible, (visible) => visible && onShow(), { immediate: true })
  // Started or entered without network: it's still open who the user is, and what they may do in the conference
  useBackOnline(
    () => isPrivacyAgreed() && (!auth.contextLoaded || auth.activityEntitlementId !== auth.currentActivityId),
    () => auth.ensureActivityEntitlement(),
    { namesTenant: true },
  )
  onTextChanged((key) => key === sessionKeys.token && onTokenChanged())
  watch(() => auth.serverBaseUrl, updater.forgetRelease)
  watch(
    () => auth.contextLoaded,
    (loaded) => loaded && keepStorage(),
  )
  startCourier()
}
