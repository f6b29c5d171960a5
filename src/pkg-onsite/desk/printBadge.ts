import { saveBadgePrintRecord } from '@/services/api/badges.ts'
import { silent } from '@/services/api/options.ts'
import {
  buildBadgeCpcl,
  closeBlePrinter,
  printToBlePrinter,
  type BadgePrintData,
} from '@/services/badgePrinter.ts'
import {
  hideHostLoading,
  showHostLoading,
  toastFailure,
  toastSuccess,
  toastWarning,
} from '@/services/feedback.ts'
import { optionsOf, type At } from '@/services/request.ts'

/** One person in the record of a print. */
export interface BadgePrintItem {
  applyOrderId?: string
  activityUserId: string
  contact: string
  unit: string
  mobile: string
  orderSn: string
  /** The text of the printed QR code */
  qrCodeValue: string
  badgeType: string
  badgeNo?: string
}

export interface BadgePrint {
  deviceId: string
  label: BadgePrintData
  item: BadgePrintItem
  activityId: string
  templateId?: string
  templateName: string
  /** 1: this person had a badge before */
  isReprint: 0 | 1
  remark: string
  /** Shown while it prints */
  busyText: string
}

let running: Promise<unknown> = Promise.resolve()

/** Prints one badge and records it; prints follow each other. Says how it went. True: the badge came out. */
export function printBadge(print: BadgePrint, at?: At): Promise<boolean> {
  const turn = running.then(() => printAndRecord(print, at))
  running = turn.catch(() => {})
  return turn
}

async function printAndRecord({ deviceId, label, item, busyText, ...record }: BadgePrint, at: At) {
  showHostLoading(busyText)
  const { ok, msg } = await printToBlePrinter(deviceId, buildBadgeCpcl(label)).finally(hideHostLoading)
  if (!ok) {
    toastFailure(msg, 30)
    return false
  }
  const kinds = { printType: 'print', printScope: 'single', printMode: 'onsite', printSide: 'front' }
  try {
    await saveBadgePrintRecord(
      { ...record, ...kinds, outputStatus: 'confirmed', items: [item] },
      optionsOf(at, silent),
    )
    toastSuccess('胸卡已打印并记录')
  } catch {
    toastWarning('胸卡已打印，但打印记录保存失败', 2600)
  }
  return true
}

/** For a page that closes: the printer stays connected between prints, and until the last one is through. */
export const closePrinter = () => running.then(() => closeBlePrinter())
