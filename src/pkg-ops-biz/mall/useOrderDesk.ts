/*
 * Handles a single order in two forms, one for the remark and one for shipping, and closes unpaid
 * orders. Shipping and closing first read the order again and stop if its status is no longer the
 * one that staff saw. `opened` and `leaving` hold the order as the list had it, until the form's
 * own record has come. They must be set before their form opens, since its loading reads them.
 */
import { computed, reactive, shallowRef } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  closeMallOrder,
  getMallOrder,
  remarkMallOrder,
  shipMallOrder,
  updateMallOrderShipping,
} from '@/services/api/mall.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { joined } from '@/services/format/facts.ts'
import { mallOrderStatusLabel, unpaidWord } from '@/services/format/labels.ts'
import type { Row } from '@/services/format/record.ts'
import { toMallOrder, type MallOrder } from './orders.ts'
import { shipBody, shipFault, toShipForm } from './shipping.ts'

/**
 * Company and number as one text, so that a clash is told for both together.
 */
const shippingOf = (order: Pick<MallOrder, 'shippingCompany' | 'shippingNo'>) =>
  joined(order.shippingCompany, order.shippingNo)

/** One order: looked at, noted, shipped or closed. `reload` loads the list that it stands in. */
export function useOrderDesk(at: string, reload: (how: { quiet: true }) => unknown) {
  /** As the list had it: it shows until the whole record has come */
  const opened = shallowRef<MallOrder>()

  async function read(id: string) {
    const { result, data } = await getMallOrder(id, at)
    const reply = result ?? data ?? {}
    // The order may lie under `order` or be the reply itself. Items and logs are looked for beside
    // it first, then within it.
    const row = (reply.order as Row | undefined) ?? reply
    const order = toMallOrder({ ...row, items: reply.items ?? row.items, logs: reply.logs ?? row.logs })
    // Even an empty reply makes an order, but one without an id.
    if (!order.id) throw new Error('订单不存在或已删除')
    // What was bought stays the same: where the reply is the order alone, the list has said it
    return order.items.length || opened.value?.id !== id ? order : { ...order, items: opened.value.items }
  }

  /** Buyers pay, cancel and ask for their money back meanwhile. */
  async function readUnchanged({ id, status }: MallOrder) {
    const now = await read(id)
    if (now.status === status) return now
    throw new Outdated(`订单状态已变为「${mallOrderStatusLabel(now.status)}」，请核对后再操作`)
  }

  const remark = useRecordForm({
    name: '后台备注',
    load: read,
    toForm: (order?: MallOrder) => ({ adminRemark: order?.adminRemark ?? '' }),
    clash: (mine, seen, now) => clashOf('后台备注', mine.adminRemark, seen.adminRemark, now.adminRemark),
    async save(form, order) {
      await remarkMallOrder({ orderId: order!.id, adminRemark: form.adminRemark.trim() }, at)
      toastSuccess('后台备注已保存')
    },
    saved: ({ adminRemark }, order) => ({ ...order, adminRemark }),
    reload,
    stays: true,
  })
  function open(order: MallOrder) {
    opened.value = order
    remark.open(order.id)
  }

  const close = useAction(
    async (order: MallOrder) => {
      // Must come before the request: if the status has changed, this throws and nothing is
      // closed.
      await readUnchanged(order)
      await closeMallOrder(order.id, at)
      toastSuccess('订单已关闭')
      // Another order may be open by now; its sheet stays.
      if (remark.id === order.id) void remark.leave()
    },
    {
      ask: (order) => ({
        title: `确认关闭${unpaidWord}订单`,
        content: `确定关闭订单「${order.orderSn || order.id}」？关闭后将释放锁定库存且买家无法再付款。`,
        tone: 'danger',
      }),
      failed: '关闭订单失败',
      // Closing changes the status both in the list and on the open sheet, so both load again.
      // Neither is waited for.
      reload(how) {
        void reload(how)
        if (remark.opened) void remark.reload(how)
      },
    },
  )

  const leaving = shallowRef<MallOrder>()
  // Chooses between the two requests in `save`. `readUnchanged` has compared the loaded record
  // with this same status, so the choice fits what the form shows.
  const isShipped = computed(() => leaving.value?.status === 'SHIPPED')
  const shipping = useRecordForm({
    name: '物流信息',
    load: () => readUnchanged(leaving.value!),
    toForm: toShipForm,
    together: [['courier', 'company', 'number']],
    wrong: shipFault,
    clash: (form, seen, now) =>
      clashOf('物流信息', shippingOf(shipBody(form)), shippingOf(seen), shippingOf(now)),
    async save(form, order) {
      const body = { orderId: order!.id, ...shipBody(form) }
      await (isShipped.value ? updateMallOrderShipping : shipMallOrder)(body, at)
      toastSuccess(isShipped.value ? '物流信息已更新' : '订单发货成功')
    },
    failed: '提交物流信息失败',
    reload,
  })
  function ship(order: MallOrder) {
    leaving.value = order
    shipping.open(order.id)
  }

  /** From the list, or from the open order, which makes room */
  async function run(key: 'close' | 'ship', order: MallOrder) {
    if (key === 'close') await close(order)
    else if (!remark.opened || (await remark.leave())) ship(order)
  }

  return reactive({
    order: computed(() => remark.sent ?? opened.value),
    remark,
    open,
    close,
    run,
    shipping,
    isShipped,
    leaving: computed(() => shipping.sent ?? leaving.value),
    /** A sheet lies over the list */
    busy: computed(() => remark.opened || shipping.opened),
  })
}
