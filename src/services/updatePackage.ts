import { inTime, type PackageInstaller } from '@/platform/bridge.ts'
import type { UpdatePackageType, UpdateRelease } from './updateFeed.ts'

/** A package's way from its address to the installer. Errors carry their text for the user. */
type OnProgress = (progress: number, received: number, total: number) => void

/** Downloads a file and gives up when nothing has arrived for a while. Answers with its path. */
function downloadPackageWithWatchdog(
  installer: PackageInstaller,
  url: string,
  fileName: string,
  onProgress: OnProgress,
  stallTimeout = 120_000,
): Promise<string> {
  const ending = new AbortController()
  let timer: ReturnType<typeof setTimeout>
  let most = 0 // bytes; a report that brings nothing new doesn't count as progress
  const end = () => {
    most = Infinity
    clearTimeout(timer)
  }
  return new Promise((resolve, reject) => {
    const fail = (message: string) => reject(new Error(message))
    const watch = () => {
      clearTimeout(timer)
      timer = setTimeout(() => {
        end()
        fail('安装包下载长时间无进度，已自动中止，请检查网络后重试')
        ending.abort()
      }, stallTimeout)
    }
    const onBytes = (received: number, total: number) => {
      if (received <= most) return
      most = received
      watch()
      onProgress(total ? Math.min(100, Math.floor((100 * received) / total)) : 0, received, total)
    }
    watch()
    installer
      .download(url, fileName, onBytes, ending.signal)
      .then(({ status, path }) => {
        if (status !== 200 || !path) return fail(`安装包下载失败 (HTTP ${status || 'ERR'})`)
        onProgress(100, most, most)
        resolve(path)
      })
      .catch((error) => fail(error?.message || '下载连接中断，请检查网络'))
      .finally(end)
  })
}

/** The second address is tried once, when the first fails. */
export async function downloadUpdatePackage(
  installer: PackageInstaller,
  { downloadUrl, fallbackUrl, versionCode, packageType }: UpdateRelease,
  onProgress: OnProgress,
  onFallback: () => void,
): Promise<string> {
  const [first, second] = new Set([downloadUrl, fallbackUrl].filter(Boolean))
  if (!first) throw new Error('更新包下载地址缺失，请联系管理员')
  const kind = packageType === 'WGT' ? 'wgt' : 'apk'
  const fileName = `_downloads/velmora-update-${versionCode > 0 ? Math.trunc(versionCode) : Date.now()}.${kind}`
  try {
    return await downloadPackageWithWatchdog(installer, first, fileName, onProgress)
  } catch (error) {
    if (!second) throw error
    onFallback()
    onProgress(0, 0, 0)
    return downloadPackageWithWatchdog(installer, second, fileName, onProgress)
  }
}

/** True only when the file's digest was computed and is the published one. */
export async function verifyFileSha256(installer: PackageInstaller, path: string, expected: string) {
  const digest = await inTime(30_000, () => installer.sha256(path))
  return /^[0-9a-f]{64}$/.test(expected) && digest?.toLowerCase() === expected
}

const missingPermission = /permission|unknown|source|denied|install|权限|来源|解析/i

/** What the user can do after the system's installer said no. */
export function installFailure(packageType: UpdatePackageType, text: string): string {
  if (packageType === 'WGT') return text ? `热更新安装失败：${text}` : '热更新资源包安装失败，请稍后重试'
  return !text || missingPermission.test(text)
    ? '唤起系统安装器失败，请在手机设置中开启本应用的「允许安装未知来源应用」权限后重试，或点击下方按钮使用系统浏览器下载安装。'
    : `安装包调起失败（${text}），建议开启未知来源安装权限或使用系统浏览器下载安装。`
}
