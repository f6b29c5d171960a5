import { bridge, inTime } from '@/platform/bridge.ts'

export interface AppVersionInfo {
  platform: 'android' | 'ios' | 'h5'
  platformLabel: string
  /** What runs: the hot patch's version when there is one, else the shell's */
  versionName: string
  versionCode: number
  /** The installed shell's; absent on "h5" */
  nativeVersionName?: string
  nativeVersionCode: number
  buildTime: string
  envLabel: string
}

const build = { name: '1.1.2', code: 112, time: '2026-12-03T02:58:01.462Z' }

const labels = {
  android: { platformLabel: 'Android', envLabel: 'Android / PDA' },
  ios: { platformLabel: 'iOS', envLabel: 'iOS App' },
  h5: { platformLabel: 'H5', envLabel: 'H5 网页版' },
}

export function readAppVersionInfo(): AppVersionInfo {
  const platform = bridge.platform ?? 'h5'
  const name = bridge.version?.name || build.name
  const code = bridge.version?.code || build.code
  return {
    platform,
    ...labels[platform],
    versionName: name,
    versionCode: code,
    ...(platform !== 'h5' && { nativeVersionName: name }),
    nativeVersionCode: code,
    buildTime: build.time,
  }
}

let cached: AppVersionInfo | undefined

/** What every request says of this app. */
export const getAppVersionInfo = (): AppVersionInfo => ({ ...(cached ??= readAppVersionInfo()) })

/** With the installed hot patch, which only the shell can tell; it isn't waited for longer than 1.5 s. */
export async function resolveRuntimeVersionInfo(): Promise<AppVersionInfo> {
  const shell = readAppVersionInfo()
  const patch = await inTime(1500, () => bridge.patch?.())
  const { name = '', code = 0 } = patch ?? {}
  cached = {
    ...shell,
    versionName: name.trim() || shell.versionName,
    versionCode: code > 0 ? Math.trunc(code) : shell.versionCode,
  }
  return { ...cached }
}
