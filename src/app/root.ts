import { onScopeDispose, watch } from 'vue'
import { keepStorage } from '@/platform/durable.ts'
import { online } from '@/platform/network.ts'
import { appVisible, topPage } from '@/platform/pages.ts'
import { isOpenToAll } from '@/platform/routes.ts'
import { onTextChanged } from '@/platform/storage.ts'
import { toastInfo, toastWarning } from '@/services/feedback.ts'
import { isPrivacyAgreed } from '@/services/privacy.ts'
import { sessionKeys } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { useUpdaterStore } from '@/stores/updater.ts'

/** What happens whatever page is open: at the start, at each return to the front, and when the network is back. */
export function startRoot() {
  const auth = useAuthStore()
  const offline = useOfflineCheckinStore()
  const updater = useUpdaterStore()

  async function onShow() {
    void updater.checkThrottledOnShow()
    if (!offline.queue.length) await offline.hydrate()
    if (!isPrivacyAgreed()) return
    // Behind the login page something half-written may wait for its user, whoever has signed in elsewhere
    if (!isOpenToAll(topPage.value)) {
      auth.hydrate()
      auth.refreshContext().catch(() => {})
    }
    if (online.value) void offline.syncPending()
  }

  async function onNetworkBack() {
    const { synced, conflicts } = await offline.syncPending()
    // Refused ones have been announced, and count more
    if (synced && !conflicts) toastInfo(`网络已恢复，自动补传 ${synced} 条签到`, 2400)
  }

  function onSignedIn() {
    keepStorage()
    void offline.syncPending()
  }

  /** Another window signed in or out. */
  function onTokenChanged() {
    if (isOpenToAll(topPage.value) || auth.ensureAuthenticated()) return
    toastWarning(auth.isLoggedIn ? '已在其他窗口切换账号' : '登录已在其他窗口结束，请重新登录')
  }

  void updater.initAndCheckOnLaunch()
  watch(appVisible, (visible) => visible && void onShow(), { immediate: true })
  onTextChanged((key) => key === sessionKeys.token && onTokenChanged())
  watch(online, (now) => now && void onNetworkBack())
  // Behind a dead router the browser calls itself online, and doesn't notice when the network is back
  const again = setInterval(() => online.value && appVisible.value && offline.syncPending(), 60_000)
  onScopeDispose(() => clearInterval(again), true)
  watch(() => auth.serverBaseUrl, updater.forgetRelease)
  watch(
    () => auth.contextLoaded,
    (loaded) => loaded && onSignedIn(),
  )
}
