import { saveBadgePrintRecord } from '@/services/api/badges.ts'
import { silent } from '@/services/api/options.ts'
import {
  buildBadgeCpcl,
  closeBlePrinter,
  printToBlePrinter,
  unknownToPrinter,
  type BadgePrintData,
} from '@/services/badgePrinter.ts'
import { hostDialog, toastFailure, toastSuccess, toastWarning, whileLoading } from '@/services/feedback.ts'
import { isUnconfirmed, optionsOf, type At } from '@/services/request.ts'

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

interface BadgePrint {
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

/**
 * Prints one badge; prints follow each other. Says how it went. True: the badge came out. Its record is saved
 * meanwhile, so that the next guest needn't wait for the network; then `recorded` is called.
 */
export async function printBadge(
  { deviceId, label, busyText, ...print }: BadgePrint,
  at: At,
  recorded?: () => void,
): Promise<boolean> {
  const unknown = unknownToPrinter(label)
  if (unknown && !(await hostDialog.confirm(askAbout(unknown)))) return false
  const turn = running.then(() => sendLabel(deviceId, label, busyText))
  running = turn.catch(() => {})
  const cameOut = await turn
  if (cameOut) void record(print, at).then(recorded)
  return cameOut
}

const askAbout = (unknown: string) => ({
  title: `打印机没有「${unknown}」字`,
  content: '胸卡上会印成「?」。可以打印后手写补上，或改用 PDF 制证。',
  confirmText: '继续打印',
})

async function sendLabel(deviceId: string, label: BadgePrintData, busyText: string) {
  const print = () => printToBlePrinter(deviceId, buildBadgeCpcl(label))
  const { ok, msg } = await whileLoading(busyText, print)
  if (!ok) toastFailure(msg, 30)
  return ok
}

type Print = Omit<BadgePrint, 'deviceId' | 'label' | 'busyText'>

async function record({ item, ...print }: Print, at: At) {
  const kinds = { printType: 'print', printScope: 'single', printMode: 'onsite', printSide: 'front' }
  try {
    await saveBadgePrintRecord(
      { ...print, ...kinds, outputStatus: 'confirmed', items: [item] },
      optionsOf(at, silent),
    )
    toastSuccess('胸卡已打印并记录')
  } catch (error) {
    const outcome = isUnconfirmed(error) ? '打印记录未确认' : '但打印记录保存失败'
    toastWarning(`胸卡已打印，${outcome}`, 2600)
  }
}

/** For a page that closes: the printer stays connected between prints, and until the last one is through. */
export const closePrinter = () => running.then(() => closeBlePrinter())
