/*
 * Takes the release that the updater store holds, by the road its package type calls for: a new
 * web build, a store's link, the system's browser, or a package that is downloaded, checked and
 * installed. The dialog's key goes through `performUpdateAction`, while the store calls
 * `downloadAndInstall` itself for silent patches. Each road writes its state to the store's
 * `phase`, from which `isBusy` follows, and that keeps a second run from starting beside the
 * first. Outcomes are also reported to the backend.
 */
import { bridge } from '@/platform/bridge.ts'
import { writeClipboard } from '@/platform/clipboard.ts'
import { fetchNewBuild, startNewBuild } from '@/platform/runtime.ts'
import { toastInfo, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { openExternalUrl } from '@/services/otherApps.ts'
import { mayRestart } from '@/services/restart.ts'
import { reportUpdateEvent, type UpdateEventType, type UpdateRelease } from '@/services/updateFeed.ts'
import { downloadUpdatePackage, installFailure, verifyFileSha256 } from '@/services/updatePackage.ts'
import { clearWgtPending, writeWgtPending } from '@/services/updateWatchdog.ts'
import { useUpdaterStore } from './updater.ts'

/** The roads by which a release is taken, each to its end: installed, handed on, or failed and said so. */
const isStoreUrl = (url: string) => /^(https|itms-apps|market):\/\/\S+$/i.test(url)

/** Without an installer, or a digest to check a package by, the system's browser is the only road. */
export const needsBrowser = ({ packageType, fileSha256 }: UpdateRelease) =>
  packageType === 'APK' && (!bridge.packages || !fileSha256)

/** Where the user can get it without our help */
export const downloadAddress = ({ downloadUrl, fallbackUrl }: UpdateRelease) => downloadUrl || fallbackUrl

const report = (release: UpdateRelease, event: UpdateEventType, errorMsg?: string) =>
  reportUpdateEvent(useUpdaterStore().localVersion, release, event, errorMsg)

/**
 * Without a `code` the message itself is reported. The phase 'error' isn't busy, so the user can
 * try again at once.
 */
function fail(release: UpdateRelease, errorMessage: string, { code = errorMessage, browser = false } = {}) {
  void report(release, 'INSTALL_FAIL', code)
  useUpdaterStore().$patch({ phase: 'error', errorMessage, showBrowserFallback: browser })
}

export async function performUpdateAction() {
  const { release, isBusy } = useUpdaterStore()
  if (!release || isBusy) return
  if (release.packageType === 'WEB') await reloadNewBuild(release)
  else if (release.packageType === 'STORE') await openStore(release)
  else if (needsBrowser(release)) await openInSystemBrowser(release)
  else await downloadAndInstall()
}

/** Whoever goes on writing gets the dialog out of their way. */
async function mayTake(): Promise<boolean> {
  // Asked before any phase is set: after a no, the release is still on offer as it was.
  const may = await mayRestart()
  if (!may) useUpdaterStore().modalVisible = false
  return may
}

async function reloadNewBuild(release: UpdateRelease) {
  if (!(await mayTake())) return
  useUpdaterStore().phase = 'installing'
  try {
    await fetchNewBuild(useUpdaterStore().isForce)
  } catch {
    return fail(release, '更新下载失败，请检查网络和存储空间后重试')
  }
  // Awaited, unlike other reports: starting the new build may end this page, and a request still
  // under way with it.
  await report(release, 'INSTALL_OK')
  await startNewBuild()
}

async function openStore(release: UpdateRelease) {
  const url = [release.downloadUrl, release.fallbackUrl].find(isStoreUrl)
  if (!url) {
    const code = 'INVALID_STORE_URL'
    return fail(release, '商店更新链接无效或暂未配置，请联系管理员获取最新安装包', { code })
  }
  if (!(await openExternalUrl(url))) {
    const code = 'OPEN_STORE_URL_FAILED'
    return fail(release, '未能自动打开应用商店，请重新尝试或复制商店链接在浏览器 / App Store 中打开', {
      code,
    })
  }
  // Whether the store installs anything can't be seen from here, so the release stays on offer.
  // This also clears an error from an earlier try.
  useUpdaterStore().phase = 'available'
  void report(release, 'DOWNLOAD_OK')
}

function refusePackage(release: UpdateRelease) {
  const code = 'SHA256_MISMATCH'
  fail(release, '安装包完整性校验未通过，为保障安全已终止安装，请重新下载。', { code })
}

/** By a native shell. A silent run that fails is tried again by a later check. */
export async function downloadAndInstall({ silent = false } = {}) {
  const updater = useUpdaterStore()
  const { release } = updater
  const installer = bridge.packages
  if (!release || updater.isBusy) return
  if (!installer) return fail(release, '当前运行环境不支持应用内安装，请通过浏览器下载安装包')
  // Before a byte is loaded. An APK without a digest has gone to the browser by then, so from the
  // dialog this meets hot patches.
  if (!release.fileSha256) return refusePackage(release)
  const isApk = release.packageType === 'APK'

  // Nothing is awaited between the look at `isBusy` and this line, so of two calls in a row the
  // second finds the store busy.
  updater.$patch({
    phase: 'downloading',
    progress: 0,
    downloadedBytes: 0,
    totalBytes: release.fileSize,
    usedFallbackUrl: false,
  })
  let path: string
  try {
    path = await downloadUpdatePackage(
      installer,
      release,
      (progress, received, total) => {
        updater.progress = progress
        // A 0 means not known here and leaves what was there, such as the size the release has
        // announced.
        if (received) updater.downloadedBytes = received
        if (total) updater.totalBytes = total
      },
      () => (updater.usedFallbackUrl = true),
    )
  } catch (error) {
    fail(release, (error as Error).message, { browser: isApk })
    // After `fail`, which has set 'error': a silent run reports its failed download but leaves no
    // error standing.
    if (silent) updater.phase = 'idle'
    return
  }
  void report(release, 'DOWNLOAD_OK')

  updater.phase = 'verifying'
  if (!(await verifyFileSha256(installer, path, release.fileSha256))) return refusePackage(release)

  updater.phase = 'installing'
  // Written before the install, so that a start that goes wrong with the patch can be traced to
  // it. If the install itself fails, the mark must go again, or later checks would pass the patch
  // over as pending.
  if (!isApk) writeWgtPending(release, updater.localVersion.versionCode)
  try {
    await installer.install(path)
  } catch (error) {
    if (!isApk) clearWgtPending()
    const text = error instanceof Error ? error.message : ''
    return fail(release, installFailure(release.packageType, text), { browser: isApk })
  }
  void report(release, 'INSTALL_OK')
  // The system's installer can still be cancelled, so an APK stays on offer. A patch is in place
  // and needs a restart, which a silent run doesn't ask for.
  updater.phase = isApk ? 'available' : silent ? 'idle' : 'ready_restart'
  if (isApk) toastInfo('已唤起系统安装器，请按提示完成升级', 2600)
}

export async function restartApp() {
  if (!(await mayTake())) return
  if (bridge.restart) bridge.restart()
  else toastInfo('请手动关闭并重新打开应用以生效', 2600)
}

export async function openInSystemBrowser(release: UpdateRelease) {
  if (!(await openExternalUrl(downloadAddress(release)))) toastWarning('下载地址不可用，请联系管理员')
}

export async function copyStoreUrl(release: UpdateRelease) {
  if (await writeClipboard(Promise.resolve(downloadAddress(release))))
    toastSuccess('已复制商店链接，请在浏览器或 App Store 打开', 2600)
  else toastWarning('复制失败，请联系管理员获取更新链接')
}
