/**
 * What only a native shell can do. The shell sets `consoleShell` on the global object before the app starts and
 * offers what it has; pages ask ability by ability and say in their own words what is missing.
 */
export interface Bridge {
  /** "android" or "ios"; a browser is "h5" */
  platform?: 'android' | 'ios'
  /** The installed shell's own version */
  version?: { name: string; code: number }
  /** fetch without the browser's limits */
  request?: typeof fetch
  /** The shell's own first-run question about the privacy policy */
  consent?: { isGiven: () => boolean; give: () => void }
  quit?: () => void
}

declare global {
  var consoleShell: Bridge | undefined
}

export const bridge: Bridge = globalThis.consoleShell ?? {}
