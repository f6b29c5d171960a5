import type { Bluetooth } from './bluetooth.ts'
import type { Position } from './position.ts'

/**
 * What only a native shell can do. The shell sets `consoleShell` on the global object before the app starts and
 * offers what it has; pages ask ability by ability and say in their own words what is missing.
 */
export interface Bridge {
  /** "android" or "ios"; a browser is "h5" */
  platform?: 'android' | 'ios'
  /** The installed shell's own version */
  version?: { name: string; code: number }
  /** The installed hot patch, which runs in place of the shell's own resources */
  patch?: () => Promise<{ name: string; code: number }>
  /**
   * fetch without the browser's limits. With `redirect: 'manual'` it must answer the redirect itself and not follow:
   * the token would go along to another host.
   */
  request?: typeof fetch
  /**
   * Gets the text extras of these Android broadcasts, until the answered function ends it. From Android 13 on the
   * receiver must be registered as exported (flag 2); where that fails, without flags.
   */
  listenToBroadcasts?: (
    actions: string[],
    listener: (extras: Record<string, string | undefined>) => void,
  ) => () => void
  bluetooth?: Bluetooth
  /** In GCJ-02, with its address */
  position?: () => Promise<Position>
  /** A point that the user chooses on a map; fails when none was chosen */
  pickPosition?: (near?: Position) => Promise<Position>
  /** The shell's own first-run question about the privacy policy */
  consent?: { isGiven: () => boolean; give: () => void }
  quit?: () => void
  restart?: () => void
  vibrate?: (length: 'short' | 'long') => void
  /** Into the photo album; fails with the system's own text when it isn't allowed */
  savePicture?: (picture: Blob, name: string) => Promise<void>
  /** The system's page with this app's permissions */
  openAppSettings?: () => Promise<void>
  /** Hands a link to the system: its browser, or a store's app */
  openUrl?: (url: string) => Promise<void>
  /** Keeps a file under its name and shows it; false when nothing on the phone can */
  openFile?: (content: Blob, name: string) => Promise<boolean>
  packages?: PackageInstaller
}

export interface PackageInstaller {
  /** Answers with the file's path once it is whole; `onBytes` gets what has arrived, and the total or 0. */
  download: (
    url: string,
    fileName: string,
    onBytes: (received: number, total: number) => void,
    signal: AbortSignal,
  ) => Promise<{ status: number; path?: string }>
  /** SHA-256 of the file in hex, read in slices: packages are larger than a cheap phone's memory */
  sha256: (path: string) => Promise<string>
  /** A hot patch is in place afterwards; a full package has been handed to the system's installer. */
  install: (path: string) => Promise<void>
}

declare global {
  var consoleShell: Bridge | undefined
}

export const bridge: Bridge = globalThis.consoleShell ?? {}

/** What the shell answers; undefined when it can't, fails, or takes too long. */
export async function inTime<T>(ms: number, ask: () => Promise<T> | undefined): Promise<T | undefined> {
  const late = new Promise<undefined>((resolve) => setTimeout(resolve, ms))
  try {
    return await Promise.race([ask(), late])
  } catch {
    return undefined
  }
}
