import { defineStore } from 'pinia'
import { computed, reactive, toRefs, watch, watchEffect } from 'vue'
import { topPage } from '@/platform/pages.ts'
import { isOpenToAll } from '@/platform/routes.ts'
import { getAppVersionInfo, resolveRuntimeVersionInfo, type AppVersionInfo } from '@/services/appVersion.ts'
import { showHostToast, toastError } from '@/services/feedback.ts'
import { updateAsked } from '@/services/overPages.ts'
import { getApiBase, getServerName, otherHostOf } from '@/services/request.ts'
import {
  checkRemoteVersion,
  forgetLastCheck,
  isReleaseDismissed,
  markReleaseDismissed,
  reportUpdateEvent,
  type UpdateRelease,
} from '@/services/updateFeed.ts'
import { isReleaseBlocked, isWgtPending, runWgtBootWatchdog } from '@/services/updateWatchdog.ts'

type UpdatePhase =
  'idle' | 'available' | 'downloading' | 'verifying' | 'installing' | 'ready_restart' | 'error'

const untouched = () => ({
  /** Per cent */
  progress: 0,
  downloadedBytes: 0,
  totalBytes: 0,
  usedFallbackUrl: false,
  errorMessage: '',
  showBrowserFallback: false,
})

/** Anybody may have set another server than the built-in one */
const isBuiltIn = () => !otherHostOf(getApiBase())

/** One that was set by mistake must not lock everybody out: until somebody has signed in there, it can be changed. */
const maySetServer = () => isOpenToAll(topPage.value) && !isBuiltIn()

/**
 * Looks for a newer release at each start and return, and decides whether to ask. The dialog, and what its keys do,
 * loads when there is something to show: `updaterActions.ts`.
 */
export const useUpdaterStore = defineStore('updater', () => {
  const state = reactive({
    localVersion: getAppVersionInfo(),
    checking: false,
    release: null as UpdateRelease | null,
    modalVisible: false,
    phase: 'idle' as UpdatePhase,
    ...untouched(),
    /** Of a hot patch with which the app didn't start */
    watchdogWarning: '',
  })
  const hasUpdate = computed(() => state.release !== null)
  const latestVersionName = computed(() => state.release?.latestVersionName ?? '')
  const isForce = computed(() => state.release?.updateMode === 'FORCE' && !maySetServer())
  watchEffect(() => (updateAsked.value = state.modalVisible ? (isForce.value ? 'must' : 'may') : undefined))
  const isBusy = computed(() => ['downloading', 'verifying', 'installing'].includes(state.phase))

  const hydrateLocalVersion = async () => (state.localVersion = await resolveRuntimeVersionInfo())

  let initialized: Promise<AppVersionInfo> | undefined
  const ensureInitialized = () =>
    (initialized ??= hydrateLocalVersion().then((version) => {
      state.watchdogWarning = runWgtBootWatchdog(version)
      return version
    }))

  /** `manual`: the user asked for it, and hears the outcome. */
  async function checkForUpdate({ manual = false, bypassThrottle = false } = {}) {
    if (state.checking || isBusy.value) return
    state.checking = true
    try {
      const localVersion = await ensureInitialized()
      const server = getServerName()
      const release = await checkRemoteVersion({ localVersion, manual, bypassThrottle })
      if (release === undefined || isBusy.value || server !== getServerName()) return
      Object.assign(state, untouched(), { release, phase: release ? 'available' : 'idle' })
      if (release) return offer(release, manual)
      state.modalVisible = false
      if (manual) showHostToast(`当前已是最新版本 (v${localVersion.versionName})`, { duration: 2200 })
    } catch {
      if (manual) toastError('检查更新失败，请检查网络后重试')
    } finally {
      state.checking = false
    }
  }

  function offer({ releaseId, updateMode, packageType }: UpdateRelease, manual: boolean) {
    const isSilent = updateMode === 'SILENT' && packageType === 'WGT'
    // What another server sends waits for a yes
    if (!manual && isSilent && isBuiltIn()) {
      if (isReleaseBlocked(releaseId)) state.watchdogWarning = '上次热更新启动异常，已跳过该异常补丁静默安装'
      else if (!isWgtPending(releaseId)) void installSilently()
      return
    }
    const canWait = isSilent || updateMode === 'PROMPT' || maySetServer()
    if (manual || !canWait || !isReleaseDismissed(releaseId)) state.modalVisible = true
  }

  const installSilently = () =>
    import('./updaterActions.ts').then(
      ({ downloadAndInstall }) => downloadAndInstall({ silent: true }),
      () => undefined, // the next check tries again
    )

  let launching: Promise<void> | undefined
  const initAndCheckOnLaunch = () =>
    (launching ??= checkForUpdate().finally(() => {
      launching = undefined
    }))

  /** For every return to the foreground and every sign-in: a release that must be taken is asked for, and shown. */
  async function checkThrottledOnShow() {
    await (launching ?? checkForUpdate({ bypassThrottle: isForce.value }))
    if (isForce.value && !isBusy.value) state.modalVisible = true
  }

  watch(
    () => isOpenToAll(topPage.value),
    (isOpen) => isOpen || void checkThrottledOnShow(),
  )

  /** Another server is set: it hasn't been asked yet, and what the last one offers says nothing of it. */
  function forgetRelease() {
    forgetLastCheck()
    Object.assign(state, { release: null, modalVisible: false })
  }

  /** Puts the release off for a day. */
  function dismissUpdate() {
    if (isForce.value || isBusy.value) return
    state.modalVisible = false
    if (!state.release) return
    markReleaseDismissed(state.release.releaseId)
    void reportUpdateEvent(state.localVersion, state.release, 'DISMISS')
  }

  return {
    ...toRefs(state),
    hasUpdate,
    latestVersionName,
    isForce,
    isBusy,
    hydrateLocalVersion,
    checkForUpdate,
    initAndCheckOnLaunch,
    checkThrottledOnShow,
    forgetRelease,
    dismissUpdate,
  }
})
