import { onScopeDispose, watch } from 'vue'
import { online } from '@/platform/network.ts'
import { appVisible } from '@/platform/pages.ts'
import { toastInfo } from '@/services/feedback.ts'
import { isPrivacyAgreed } from '@/services/privacy.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useOfflineCheckinStore, type OfflineSyncResult } from '@/stores/offlineCheckin.ts'

const LONGEST = 30_000

/** ms; by chance, or hundreds of phones would come back all at once */
const pauseAfter = (failures: number) =>
  Math.min(1000 * 2 ** (failures - 1), LONGEST) * (0.5 + Math.random() / 2)

/**
 * Decides when scans that wait go out: at once while all is calm, and less and less often while nobody answers. Else
 * only staff do, by hand.
 */
export function startCourier() {
  const auth = useAuthStore()
  const offline = useOfflineCheckinStore()
  /** Runs in a row that ended without an answer; one that brought somebody home begins a new row */
  let failures = 0
  let again: ReturnType<typeof setTimeout> | undefined
  /** Nobody has been told yet that the network is back */
  let isNews = false

  const go = () => void (isPrivacyAgreed() && offline.syncPending())
  const goOnline = () => online.value && go()

  async function onShow() {
    if (!offline.queue.length) await offline.hydrate()
    goOnline()
  }

  function onNetworkBack() {
    failures = 0
    isNews = offline.pendingCount > 0
    void offline.syncPending()
  }

  /** Whoever has started the run */
  function onRun({ synced, conflicts, failure }: OfflineSyncResult) {
    clearTimeout(again)
    if (failure) {
      failures = synced + conflicts ? 1 : failures + 1
      again = setTimeout(goOnline, pauseAfter(failures))
    } else failures = 0
    // Refused ones have been announced, and count more
    if (isNews && synced && !conflicts) toastInfo(`网络已恢复，自动补传 ${synced} 条签到`, 2400)
    if (synced || !failure) isNews = false
    if (offline.isDue) goOnline()
  }

  watch(appVisible, (visible) => visible && void onShow(), { immediate: true })
  watch(online, (now) => now && onNetworkBack())
  watch(
    () => auth.contextLoaded,
    (loaded) => loaded && goOnline(),
  )
  watch(
    () => offline.isDue,
    (due) => due && goOnline(),
  )
  watch(
    () => offline.lastRun,
    (run) => run && onRun(run),
  )
  // A right may have been granted meanwhile, and `online` may be wrong
  const rarely = setInterval(go, 60_000)
  onScopeDispose(() => {
    clearTimeout(again)
    clearInterval(rarely)
  }, true)
}
