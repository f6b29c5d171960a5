import { shallowRef } from 'vue'
import { topPage } from '@/platform/pages.ts'

export interface ScanOptions {
  title?: string
  placeholder?: string
  /** Begins with the input instead of the camera */
  preferManual?: boolean
}

interface ScanRequest extends ScanOptions {
  /** The page whose sheet serves it */
  owner: number
  settle: (code: string | null) => void
}

export const pendingScanRequest = shallowRef<ScanRequest>()
const hosts = new Set<number>()

/**
 * One code from the scanner sheet of the page on top, which must hold a `<QrScannerSheet global-host />`.
 * Null: cancelled, or a newer request took its place.
 */
export function requestScan(options: ScanOptions = {}): Promise<string | null> {
  settleScanRequest(null)
  const owner = topPage.value?.id ?? 0
  if (!hosts.has(owner)) return Promise.resolve(null)
  return new Promise((settle) => (pendingScanRequest.value = { ...options, owner, settle }))
}

export function settleScanRequest(code: string | null) {
  const request = pendingScanRequest.value
  pendingScanRequest.value = undefined
  request?.settle(code)
}

/** Answers with the function that ends it: the page is closed, and what waits for its sheet is cancelled. */
export function registerScannerHost(pageId: number) {
  hosts.add(pageId)
  return () => {
    hosts.delete(pageId)
    if (pendingScanRequest.value?.owner === pageId) settleScanRequest(null)
  }
}
