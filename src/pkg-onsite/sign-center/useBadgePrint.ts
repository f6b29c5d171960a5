/*
 * Prints a guest's badge over Bluetooth and keeps what is needed for its record. A published
 * template is loaded on its own, apart from any press. A press checks the guest's id, then the
 * stored printer: without one it offers the way to the printer page, otherwise label and record go
 * to printBadge together. Printing doesn't wait for the template, since a fixed name fills in
 * while there is none.
 */
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { listBadgePrintTemplates } from '@/services/api/badges.ts'
import { readBlePrinter } from '@/services/badgePrinter.ts'
import { hostDialog } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne } from '@/services/format/record.ts'
import { printBadge } from '../desk/printBadge.ts'
import type { SignDesk } from './signDesk.ts'
import type { SignAttendee } from './signRecords.ts'

interface BadgeTemplate {
  id: string | number
  name?: string
  isDefault?: number
  publishedVersion?: number | string | null
}

/** Badges for guests who stand at the desk. */
export function useBadgePrint(desk: SignDesk) {
  /** Only names the print's record: the label has a layout of its own */
  const template = useLoad(async () => {
    const reply = await listBadgePrintTemplates(desk.page.activityId, desk.page.at)
    const { list = [] } = reply as { list?: BadgeTemplate[] }
    // Null, undefined and '' all count as unpublished; a version of 0 would still pass.
    const published = list.filter(({ publishedVersion }) => (publishedVersion ?? '') !== '')
    // A default template that isn't published is already gone here, so the first published one
    // takes its place. With none at all the result is undefined, and the print falls back to its
    // fixed name.
    const found = published.find(({ isDefault }) => isOne(isDefault)) ?? published[0]
    return found && { templateId: normalizeId(found.id), templateName: found.name || '现场胸卡' }
  })

  const printBadgeFromResult = useAction(
    async (guest: SignAttendee) => {
      if (!guest.activityUserId) throw new Error('缺少参会人 ID，无法生成胸卡二维码')
      const { activityId } = desk.page
      const printer = readBlePrinter()
      // The press ends with the dialog: after connecting a printer, staff have to press again.
      if (!printer) return connectFirst(activityId)
      const { contact, unit, mobile, signNo, orderSn, qrCodeValue, activityUserId, applyOrderId } = guest
      const printed = await printBadge(
        {
          deviceId: printer.deviceId,
          label: { name: contact, unit, signNo, roleLabel: guest.channelName, qrText: qrCodeValue },
          item: {
            contact,
            unit,
            mobile,
            orderSn,
            qrCodeValue,
            activityUserId,
            applyOrderId: applyOrderId || undefined,
            badgeType: 'attendee',
          },
          activityId,
          ...(template.value ?? { templateName: '签到台热敏胸卡' }),
          isReprint: guest.badgePrinted ? 1 : 0,
          remark: '签到工作台蓝牙热敏打印',
          busyText: '正在蓝牙吐胸卡...',
        },
        desk.page.at,
      )
      // Set on the guest object itself, so the next press for it sends isReprint 1. A falsy result
      // leaves the guest unmarked.
      if (printed) guest.badgePrinted = true
    },
    { failed: '蓝牙打印异常，请检查设备连接' },
  )

  async function connectFirst(activityId: string) {
    const question = {
      title: '尚未绑定蓝牙打印机',
      content: '请先前往「胸卡打印」连接便携蓝牙热敏打印机，或使用 PDF 批量导出制证。',
      confirmText: '去连接',
    }
    if (await hostDialog.confirm(question)) push(addressOf('pkg-onsite/badge-center/index', { activityId }))
  }

  return { template, printBadgeFromResult }
}
