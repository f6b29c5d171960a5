/*
 * Keeps the form for registering one person and sends it as one order. `submit` checks what is
 * typed; the question then refreshes prices and form, checks again and fixes the amount, and the
 * request sends that amount. After a success the person is cleared for the next one, while the
 * channel and the invoice details stay. The lock comes from the desk and is shared with the team's
 * form, so the two can't send at the same time.
 */
import { computed, reactive, ref, watch } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { createApplyOrderAdmin } from '@/services/api/channels.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { payStatusLabel } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { readNumber, round2, yuan } from '@/services/format/number.ts'
import { isOne, textOf } from '@/services/format/record.ts'
import { invoiceBody, invoiceFault, invoiceNote, newInvoice } from './invoiceBlock.ts'
import { newPayment, paymentBody, priceNote, unsentNote } from './payment.ts'
import {
  buildApplyExtraVos,
  findMissingRequiredField,
  newRegistrant,
  orderIdOf,
  replied,
  trimmed,
} from './registrationForm.ts'
import type { Desk } from './useProxyApply.ts'
import { useTyped } from './useTyped.ts'

/** Each request names them, filled in or not. */
const recordFields = [
  'unit',
  'office',
  'duties',
  'email',
  'gender',
  'idCard',
  'job',
  'age',
  'area',
  'isHotel',
  'twelve',
  'basic',
  'attend',
  'inviteCode',
]
/** The next person often has the same. */
const stays = recordFields.slice(-5)

/** One person, one order. */
export function useSingleApply(desk: Desk) {
  const { page, forms, find } = desk
  const channelId = ref('')
  const person = ref(newRegistrant())
  /** Untouched, it follows the price */
  const typedAmount = ref<string>()
  const payment = ref(newPayment())
  const invoice = ref(newInvoice())
  const uploading = ref(false)
  const draft = useTyped(() => [person.value, payment.value, invoice.value])

  const channel = computed(() => find(channelId.value))
  const price = computed(() => channel.value && desk.priceOf(channel.value))
  // An emptied box stays empty instead of jumping back to the price, since only undefined falls
  // through to it; `choose` sets that again.
  const amount = computed({
    get: () => typedAmount.value ?? String(price.value?.effectivePrice ?? 0),
    set: (text) => (typedAmount.value = text),
  })
  // Rounded in the same way as `asked`, so that the two can be compared with ===.
  const usualNow = () => round2(price.value?.effectivePrice ?? 0)
  const isOn = (name: string) => isOne(channel.value?.[name])

  // An amount typed for one channel means nothing in another, and answers belong to the questions
  // of their channel. `values` stay, being fields of the person's record. The load isn't awaited;
  // a failure shows in the state of the form.
  function choose(id: string) {
    channelId.value = id
    typedAmount.value = undefined
    person.value.answers = {}
    void forms.load(id)
  }
  // Another channel, or one whose rules a colleague has changed
  watch(channel, () => {
    // Where an invoice is offered but not required, the choice made so far is left alone.
    if (!isOn('isInvoice')) invoice.value.isWanted = false
    else if (isOn('isInvoiceRequired')) invoice.value.isWanted = true
  })

  // Gives the first fault, or an empty string. A form that hasn't loaded doesn't block: its
  // questions go unchecked, and the confirmation says so. `!(due >= 0)` turns away NaN as well as
  // negative amounts.
  function faultOf() {
    const { contact, mobile } = person.value
    const due = readNumber(amount.value)
    const form = forms.find(channelId.value)
    if (!channel.value) return '请选择报名通道'
    if (!contact.trim()) return '请输入参会人姓名'
    if (!isMobile(mobile)) return '请输入有效的 11 位手机号'
    if (due === null || !(due >= 0)) return '实收金额必须为大于等于 0 的数字'
    return (form && findMissingRequiredField(person.value, form)) || invoiceFault(invoice.value, 'single')
  }

  /** As it was on screen when the question was asked */
  let asked = 0
  const send = useAction(
    async () => {
      const { contact, mobile, values } = person.value
      // Later entries win: each record field starts out blank, typed values replace the blanks,
      // and name, mobile, channel and amount come after, so no typed value can replace them.
      const reply = await createApplyOrderAdmin(
        {
          ...Object.fromEntries(recordFields.map((name) => [name, ''])),
          ...trimmed(values),
          activityId: page.activityId,
          applyActivityChannelConfigId: channelId.value,
          contact: contact.trim(),
          mobile,
          payAmount: asked,
          ...paymentBody(payment.value),
          ...buildApplyExtraVos(person.value, forms.find(channelId.value) ?? { standard: [], extra: [] }),
          isInvoice: Number(invoice.value.isWanted),
          ...invoiceBody(invoice.value),
        },
        page.at,
      )
      const orderSn = textOf(replied(reply, 'orderSn'))
      toastSuccess('单人代报录单成功')
      desk.outcome.value = {
        title: '单人代客报名已创建',
        desc: `已为「${contact.trim()}」生成报名订单${orderSn && `（单号 ${orderSn}）`}。`,
        orderId: orderIdOf(reply),
        orderSn,
      }
      // `stays` is the last five of `recordFields`, so the order of that list matters: a name
      // added at its end would be kept from one person to the next and push `isHotel` out.
      const kept = Object.entries(values).filter(([name]) => stays.includes(name))
      person.value = newRegistrant({ values: Object.fromEntries(kept) })
      // Status and source stay as chosen; the transaction, the voucher and the remarks belong to
      // the order just made.
      Object.assign(payment.value, { payTransaction: '', credit: [], unsent: [], remarks: '' })
      draft.settle()
    },
    {
      // The price is read before and after the refresh. If it goes from 500 to 600, an untouched
      // amount becomes 600 and the question mentions the former 500; a typed 450 stays and is
      // shown as differing from 600.
      async ask() {
        const shown = usualNow()
        await desk.refresh([channelId.value])
        const fault = faultOf()
        // The refresh may have brought new rules or taken the channel away, so what passed in
        // `submit` can fail here.
        if (fault) throw new Outdated(fault)
        // Can't be null: `faultOf` has just refused that.
        asked = round2(readNumber(amount.value)!)
        const { contact, mobile } = person.value
        const usual = usualNow()
        return {
          title: '确认提交单人代客报名',
          content: [
            `参会人：${contact.trim()}（${mobile}）`,
            `通道：${channel.value?.name || '已选通道'}`,
            `金额：${yuan(asked)}（${payStatusLabel(payment.value.status)}）`,
            asked === usual ? '' : `与票价 ${yuan(usual)} 不同`,
            priceNote(shown, usual),
            desk.channels.load.stale ? '票价加载失败，可能已有变动' : '',
            invoiceNote(invoice.value),
            forms.find(channelId.value) ? '' : '报名表单未加载，仅提交基本信息',
            unsentNote(payment.value),
            '确认提交录单？',
          ]
            .filter(Boolean)
            .join('\n'),
        }
      },
      failed: '提交失败，请稍后重试',
      ...desk.write,
    },
  )

  // Does nothing while a registration is under way or a voucher is uploading, which would
  // otherwise be left out of the order.
  async function submit() {
    if (desk.lock.value || uploading.value) return
    const fault = faultOf()
    if (fault) toastWarning(fault, 2400)
    else await send()
  }

  return reactive({
    channelId,
    person,
    amount,
    payment,
    invoice,
    uploading,
    channel,
    price,
    choose,
    submit,
    offersInvoice: computed(() => isOn('isInvoice')),
    needsInvoice: computed(() => isOn('isInvoice') && isOn('isInvoiceRequired')),
    isTouched: draft.isTouched,
  })
}
