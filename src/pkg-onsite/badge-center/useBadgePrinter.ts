/*
 * Finds and binds a label printer and prints single badges on it. The way leads from a scan to the
 * sheet with the found printers, from there to `bind`, and then to `print`, which needs a bound
 * printer. Scanning and printing share the desk's lock. What came out is told to the page through
 * `printed`, and `recorded` is handed on to the print call.
 */
import { reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import {
  bindBlePrinter,
  readBlePrinter,
  scanBlePrinters,
  unbindBlePrinter,
  type BlePrinterBinding,
} from '@/services/badgePrinter.ts'
import { hostDialog, toastInfo, toastSuccess, whileLoading } from '@/services/feedback.ts'
import { printBadge } from '../desk/printBadge.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import { templateToRecord, type BadgePrintTemplate, type BadgeRosterEntry } from './badgeModel.ts'

interface PrintOptions {
  templates: () => readonly BadgePrintTemplate[]
  /** A badge came out */
  printed: (entry: BadgeRosterEntry) => void
  /** The backend has heard of it */
  recorded: () => void
}

/** The label printer of this device, and badges that it prints one by one. */
export function useBadgePrinter(desk: BadgeDesk, { templates, printed, recorded }: PrintOptions) {
  // Begins with the printer that the service already knows, so an earlier binding needs no new
  // scan.
  const bound = shallowRef(readBlePrinter())
  const found = shallowRef<BlePrinterBinding[]>([])
  const open = ref(false)

  const scanAndShowPrinters = useAction(
    async () => {
      // The sheet opens only after the search has succeeded; if it fails, the earlier findings
      // stay.
      found.value = await whileLoading('正在搜索蓝牙打印机...', () => scanBlePrinters(3500))
      open.value = true
    },
    { failed: '搜索蓝牙打印机失败', lock: desk.lock },
  )

  /** The first print connects. */
  function bind(printer: BlePrinterBinding) {
    bindBlePrinter(printer)
    bound.value = printer
    open.value = false
    toastSuccess(`已绑定：${printer.name}`)
  }

  async function unbind() {
    // Cleared before the wait, so a print asked for meanwhile gets the question about binding and
    // not the old printer.
    bound.value = undefined
    await unbindBlePrinter()
    toastInfo('已解绑蓝牙打印机')
  }

  async function printBadgeViaBle(entry: BadgeRosterEntry) {
    // Without a printer nothing is printed or queued. Agreeing only starts a scan, and once a
    // printer is bound the badge has to be asked for again.
    if (bound.value) return void (await print(entry, bound.value))
    const question = {
      title: '尚未绑定蓝牙打印机',
      content: '请先扫描并绑定便携蓝牙热敏胸卡打印机，或点击「配置并导出 PDF」批量导出。',
      confirmText: '扫描蓝牙',
    }
    if (await hostDialog.confirm(question)) await scanAndShowPrinters()
  }

  const print = useAction(
    async (entry: BadgeRosterEntry, { deviceId }: BlePrinterBinding) => {
      const { contact, unit, mobile, orderSn, qrCodeValue, activityUserId, badgeNo } = entry
      // `label` is what the paper shows and `item` says whose badge it is. For somebody who is no
      // attendee yet, the QR value and `activityUserId` may be the order number, so `applyOrderId`
      // carries the order separately. The template is picked from the list as it is now, and an
      // entry already printed goes in as a reprint.
      const cameOut = await printBadge(
        {
          deviceId,
          label: {
            name: contact,
            unit,
            roleLabel: entry.applyActivityChannelConfigName || entry.badgeTypeName,
            signNo: badgeNo || entry.signNo,
            qrText: qrCodeValue,
          },
          item: {
            contact,
            unit,
            mobile,
            orderSn,
            qrCodeValue,
            activityUserId,
            badgeNo,
            applyOrderId: entry.id,
            badgeType: entry.badgeType || 'attendee',
          },
          activityId: desk.page.activityId,
          ...templateToRecord(entry, templates()),
          isReprint: entry.printed ? 1 : 0,
          remark: entry.printed ? '移动端蓝牙现场补打' : '移动端蓝牙现场首打',
          busyText: '正在蓝牙打印胸卡...',
        },
        desk.page.at,
        recorded,
      )
      // When no badge came out, the roster keeps its count and its tick, so the person can be
      // printed again.
      if (cameOut) printed(entry)
    },
    { failed: '蓝牙打印异常，请检查设备状态', lock: desk.lock },
  )

  return reactive({ bound, found, open, scanAndShowPrinters, bind, unbind, printBadgeViaBle })
}
