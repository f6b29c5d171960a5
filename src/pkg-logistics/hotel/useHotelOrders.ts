/*
 * Lists the orders of the chosen hotel, or of the whole conference, and handles their payment:
 * syncing one or many, refunding, and refusing a refund. One function, asks(), gives the current
 * hotel and filters to both the list and the export, so a file covers what the list asks for. The
 * total has a question of its own without the filters. The writes share the desk's lock and
 * reload, and a refusal first collects its reason in a prompt and then sends it as a separate
 * action.
 */
import { reactive } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  batchSyncHotelOrderWechatPay,
  hotelOrderExportUrl,
  listHotelOrders,
  refundHotelOrder,
  refuseHotelOrderRefund,
  syncHotelOrderWechatPay,
} from '@/services/api/hotelOrders.ts'
import { slow } from '@/services/api/options.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import {
  CANCELLED,
  PAID,
  REFUND_ASKED,
  REFUNDED,
  UNPAID,
  paidWord,
  payStatusLabel,
  stateChoices,
  unpaidWord,
} from '@/services/format/labels.ts'
import { yuan } from '@/services/format/number.ts'
import { countOf } from '@/services/format/record.ts'
import { forPeople } from '@/services/format/words.ts'
import { optionsOf } from '@/services/request.ts'
import { orderNumber, toHotelOrder, type HotelOrder } from '../lodging/hotelOrders.ts'
import type { HotelDesk } from './hotelDesk.ts'
import { checkOrder } from './readHotelOrder.ts'

/**
 * The status codes become strings to suit filter.status, which is a string with '' for no status
 * filter.
 */
export const orderStatusFilters = [
  { value: '', label: '全部状态' },
  ...stateChoices(payStatusLabel, [UNPAID, PAID, REFUND_ASKED, REFUNDED, CANCELLED].map(String)),
]

const guestOf = ({ contact }: HotelOrder) => contact || '入住人'

/**
 * The title tells an approval of the guest's request from a refund begun by staff. `as const`
 * keeps the tone as the literal 'danger' instead of widening it to string.
 */
const refundQuestion = (order: HotelOrder) => ({
  title: order.status === REFUND_ASKED ? '确认同意酒店退款' : '确认发起酒店订单退款',
  content: `确认为「${guestOf(order)}」办理退款（金额 ${yuan(order.refund)}）？退款资金将原路退回且不可撤销。`,
  tone: 'danger' as const,
})

/** Who has booked, and what becomes of the money. */
export function useHotelOrders({ page, hotels, lock, reload }: HotelDesk) {
  const filter = reactive({ status: '', keyword: '' })
  // A function and not a fixed object, so each call reads the hotel and filters of that moment.
  // The page also compares its result with the list's question to see whether the list is out of
  // date, so a new filter belongs in here.
  const asks = () => ({ hotelActivityId: hotels.id, ...filter })
  const list = usePagedList({
    question: asks,
    load: pagesOf(page, listHotelOrders, toHotelOrder),
    key: ({ id }: HotelOrder) => id,
  })

  /** How many there are, whatever is searched for */
  const total = useLoad(
    async (asked) => {
      // Only totalCount is used, so one row per page is enough.
      const query = { activityId: page.activityId, ...asked, page: 1, limit: 1 }
      return countOf((await listHotelOrders(query, page.at)).page?.totalCount)
    },
    () => ({ hotelActivityId: hotels.id }),
  )

  /** Only these, in whatever state they are */
  const find = (keyword: string) => void Object.assign(filter, { status: '', keyword })

  // ---------- Payment ----------

  const write = { lock, reload }

  const syncPay = useAction(
    async ({ id }: HotelOrder) => {
      await syncHotelOrderWechatPay({ id }, page.at)
      toastSuccess('已同步支付状态')
    },
    {
      ...write,
      ask: (order) => ({
        title: '同步支付状态',
        content: `将向微信/聚合支付通道主动查单并同步「${guestOf(order)}」（订单 ${orderNumber(order)}）的支付结果，确认执行？`,
      }),
      failed: '同步支付失败',
    },
  )

  const batchSyncPay = useAction(
    async () => {
      // With no hotel chosen the id is '', and spreading that adds nothing: the body then names
      // the conference alone.
      const hotel = hotels.id && { hotelActivityId: hotels.id }
      const body = { activityId: page.activityId, ...hotel }
      const { msg } = await batchSyncHotelOrderWechatPay(body, optionsOf(page.at, slow))
      // The server's own message is shown if forPeople leaves anything of it; otherwise the fixed
      // words are.
      toastSuccess(forPeople(msg) || '批量同步完成', 2400)
    },
    {
      ...write,
      ask: () => ({
        title: '批量同步待付订单支付状态',
        content: `将向微信/聚合支付通道主动核验${
          hotels.chosen ? `「${hotels.chosen.name}」` : '当前会议'
        }所有${unpaidWord}酒店订单，确认执行？`,
      }),
      failed: '批量同步支付失败',
    },
  )

  // ---------- Refunds ----------

  /** Asked for by the guest, or begun by staff */
  const refund = useAction(
    async (order: HotelOrder) => {
      // The question was built from a check of its own. This second one covers the time that the
      // user took to answer, and a rejection here means that no refund is sent.
      await checkOrder(page, order)
      const { id, status } = order
      // The stored reason follows the status: an order with a request pending is recorded as
      // approved by an administrator, another as refunded by one.
      const refundReason = status === REFUND_ASKED ? '移动端管理员审核同意退款' : '移动端管理员确认退款'
      await refundHotelOrder({ id, refundReason }, page.at)
      toastSuccess('退款成功')
    },
    {
      ...write,
      /** Money that is gone doesn't come back: the question names what is true now */
      ask: async (order) => refundQuestion(await checkOrder(page, order)),
      unsure: '上次退款结果未确认，可能已经退款。',
      failed: '退款失败',
    },
  )

  /** Typed for an order that couldn't be refused yet */
  let kept = { id: '', reason: '' }
  const sendRefusal = useAction(
    async (order: HotelOrder, reason: string) => {
      await checkOrder(page, order)
      const { id } = order
      await refuseHotelOrderRefund({ id, reason, refuseReason: reason }, page.at)
      // Reached only after the server has accepted the refusal; a failure above leaves the reason
      // for the next prompt.
      kept = { id: '', reason: '' }
      toastSuccess('已拒绝退款申请')
    },
    { ...write, failed: '拒绝退款失败' },
  )
  // Asks for the reason and keeps it until it has been sent. If sending 'too late' for order 7
  // fails, the next prompt for order 7 starts with 'too late', while one for order 8 starts empty.
  // Only the latest reason is kept, so typing one for order 8 replaces it.
  async function refuse(order: HotelOrder) {
    const reason = await hostDialog.prompt({
      title: '拒绝退款申请',
      content: `入住人：${order.contact || '-'} · 订单号：${orderNumber(order)}\n拒绝后订单将恢复为${paidWord}状态。`,
      placeholder: '请输入拒绝退款说明（如：已超过酒店免费取消截止时间）',
      initialValue: kept.id === order.id ? kept.reason : '',
      multiline: true,
      required: true,
      requiredMsg: '请填写拒绝退款原因',
      confirmText: '确认拒绝退款',
      tone: 'danger',
    })
    // Covers a prompt that gave no text as well as one with only blanks. What was kept earlier
    // stays.
    if (!reason?.trim()) return
    kept = { id: order.id, reason: reason.trim() }
    await sendRefusal(order, kept.reason)
  }

  // ---------- Exports ----------

  /** With the filters of the list. `plane`: joined with who is picked up and dropped off */
  const exportOrders = useAction(
    (plane: boolean) =>
      openOwnFile(
        hotelOrderExportUrl({ activityId: page.activityId, ...asks() }, plane),
        plane ? '酒店接送机联表.xlsx' : '酒店订单汇总.xlsx',
        page.at,
      ),
    { failed: '导出失败' },
  )

  return reactive({
    ...useKeyword(filter, list.reload),
    filter,
    asks,
    list,
    total,
    find,
    syncPay,
    batchSyncPay,
    refund,
    refuse,
    exportOrders,
  })
}
