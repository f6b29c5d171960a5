/*
 * Picks the extra tools for the tab that is open, by the rights of the member of staff. It builds
 * the lists for orders and for the room tabs, takes the one that shows, and drops the entries a
 * missing right has turned into false.
 */
import type { Deed } from '@/services/feedback.ts'
import { unpaidWord } from '@/services/format/labels.ts'
import type { useHotelPage } from './useHotelPage.ts'

/** What is needed now and then, by what the page shows. */
export function toolsOf(desk: ReturnType<typeof useHotelPage>) {
  // The tabs are read as plain values here, so another tab's tools take a new call.
  const { tab, roomsTab, rights, orders, assigns, grid, newRooms, tags } = desk
  // False without the right to assign; the filter at the end removes it from either list.
  const editTags = rights.assign && ({ label: '分房标签', icon: 'sparkles', run: tags.open } as const)
  const tools: Record<'orders' | typeof roomsTab, (Deed | false)[]> = {
    orders: rights.order
      ? [
          {
            label: '批量同步支付',
            desc: `向支付通道核验所有${unpaidWord}订单`,
            icon: 'refresh',
            run: orders.batchSyncPay,
          },
          {
            label: '导出订单',
            desc: '按当前筛选导出订单汇总表',
            icon: 'download',
            // The flag tells the two exports apart: false for orders alone, true for those joined
            // with transfers.
            run: () => orders.exportOrders(false),
          },
          {
            label: '接送机联表',
            desc: '订单与接送机信息合并导出',
            icon: 'car',
            run: () => orders.exportOrders(true),
          },
        ]
      : [],
    pending: [editTags],
    assigns: [{ label: '导出分房表', icon: 'download', run: assigns.exportAssigns }],
    grid: [
      (rights.assign || rights.stock) && {
        label: '批量录房号段',
        desc: '一次录入某房型的多个房号',
        icon: 'plus',
        run: newRooms.open,
      },
      editTags,
      { label: '导出房号表', icon: 'download', run: grid.exportRooms },
    ],
  }
  // Tabs other than orders and rooms have no tools.
  const shown = tab === 'orders' ? tools.orders : tab === 'rooms' ? tools[roomsTab] : []
  return shown.filter((tool) => tool !== false)
}
