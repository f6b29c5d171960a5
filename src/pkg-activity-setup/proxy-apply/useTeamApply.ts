/*
 * Keeps a delegation's form and sends it as one batch. Members follow the team's channel unless
 * they have one of their own, and the total is summed up from the prices of those channels.
 * `submit` checks the form, `due` refreshes and checks it again for the question, and is asked
 * once more right before the request goes out. A success leaves one blank member and keeps the
 * leader, the channel and the invoice details.
 */
import { computed, reactive, ref } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { createBatchApplyOrderAdmin } from '@/services/api/channels.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { payStatusLabel } from '@/services/format/labels.ts'
import { isMobile } from '@/services/format/mobile.ts'
import { round2, toNumberOr, yuan } from '@/services/format/number.ts'
import { textOf } from '@/services/format/record.ts'
import { asksTaxNo, invoiceBody, invoiceFault, invoiceNote, newInvoice } from './invoiceBlock.ts'
import { newPayment, paymentBody, priceNote, unsentNote } from './payment.ts'
import {
  buildApplyExtraVos,
  findMissingRequiredField,
  newRegistrant,
  replied,
  trimmed,
  type Registrant,
} from './registrationForm.ts'
import type { PastedMember } from './teamPaste.ts'
import type { Desk } from './useProxyApply.ts'
import { useTyped } from './useTyped.ts'

/**
 * `id` identifies the row on screen and for removal; it isn't sent.
 */
export interface Member {
  id: number
  person: Registrant
  /** Empty: the team's */
  channelId: string
  /** Its fields show */
  open: boolean
}

let lastId = 0
/**
 * Somebody who comes with data starts folded, a blank row starts open to be filled in.
 */
const newMember = (typed?: Partial<Registrant>): Member => ({
  id: ++lastId,
  person: newRegistrant(typed),
  channelId: '',
  open: !typed,
})
/**
 * Looks at name and number alone: a row with nothing but a unit still counts as blank.
 */
const isBlank = ({ person }: Member) => !(person.contact + person.mobile).trim()

/** A delegation: one batch, and an order for each of its members. */
export function useTeamApply(desk: Desk) {
  const { page, forms, find } = desk
  const channelId = ref('')
  const leader = ref({ proxyUserName: '', proxyUserMobile: '', proxyUserUnit: '' })
  const payment = ref(newPayment())
  const invoice = ref(newInvoice())
  const members = ref([newMember()])
  const uploading = ref(false)
  const pasting = ref(false)

  // Folding a row or changing its channel isn't part of what is watched here.
  const draft = useTyped(() => [
    ...members.value.map(({ person }) => person),
    leader.value,
    payment.value,
    invoice.value,
  ])

  const channelOf = (member: Member) => member.channelId || channelId.value

  /** What the channel asks, and this one hasn't answered */
  function missingOf(member: Member): string {
    // Also the answer when the channel has disappeared from the list. A form that hasn't loaded
    // yields no complaint.
    if (!find(channelOf(member))) return '请选择报名通道'
    const form = forms.find(channelOf(member))
    return form ? findMissingRequiredField(member.person, form) : ''
  }

  function choose(id: string) {
    channelId.value = id
    // Keeps the rule that a member's own channel differs from the team's. With team A and a member
    // on B, choosing B empties the member's; choosing C afterwards moves that member to C as well.
    for (const member of members.value) if (member.channelId === id) member.channelId = ''
    void forms.load(id)
  }
  // Answers given for the former channel may stay, since sending goes through the questions of the
  // current form and skips the rest.
  function chooseFor(member: Member, id: string) {
    member.channelId = id === channelId.value ? '' : id
    void forms.load(id)
  }

  function take(pasted: PastedMember[]) {
    pasting.value = false
    if (!pasted.length) return
    // Drops the single blank row the form starts with. With more than one row all are kept, blank
    // ones included.
    const typed = members.value.filter((member, _, { length }) => length > 1 || !isBlank(member))
    // What remains of a pasted member is unit, office, duties and email; they go into `values`
    // under these names, so the names must match the record's fields.
    const added = pasted.map(({ contact, mobile, ...values }) => newMember({ contact, mobile, values }))
    members.value = [...typed, ...added]
    toastSuccess(`已导入 ${pasted.length} 位成员`)
  }

  // ---------- What they owe ----------

  const summary = computed(() => {
    // One line for each channel in use. Members whose channel can't be found share the empty key
    // and count at price 0. Two members at 300 and one at 500 give subtotals of 600 and 500, and a
    // total of 1100.
    const groups = new Map<string, { name: string; price: number; count: number }>()
    for (const member of members.value) {
      const channel = find(channelOf(member))
      const key = channel?.id ?? ''
      const name = channel ? channel.name || '未命名通道' : '未选通道'
      const price = channel ? round2(desk.priceOf(channel).effectivePrice) : 0
      const group = groups.get(key) ?? { name, price, count: 0 }
      groups.set(key, { ...group, count: group.count + 1 })
    }
    const lines = [...groups].map(([key, group]) => ({
      key,
      ...group,
      subtotal: round2(group.price * group.count),
    }))
    // Rounded again, as adding up fractions can leave a tiny remainder.
    return { lines, total: round2(lines.reduce((sum, { subtotal }) => sum + subtotal, 0)) }
  })

  // ---------- Sent ----------

  /** What one of them lacks, in words; by name where that is known */
  function faultOfMember(member: Member, index: number, numbers: string[]): string {
    const { person } = member
    const who = `第 ${index + 1} 位成员`
    const name = person.contact.trim()
    if (!name) return `${who}姓名不能为空`
    if (!isMobile(person.mobile)) return `${who}「${name}」手机号必须为 11 位有效数字`
    // `indexOf` gives the first place of a number, so the repeat is blamed and not the first: in
    // A, B, A the third member fails with 0 < 2. Blank numbers don't get this far.
    if (numbers.indexOf(person.mobile) < index) return `手机号 ${person.mobile} 在团员列表中重复，请去重`
    const missing = missingOf(member)
    return missing && `${who}「${name}」${missing}`
  }

  // Gives the first fault, and unfolds the member it concerns so that the fields to correct are
  // visible. Whoever calls it must expect that change.
  function faultOf() {
    const { proxyUserMobile } = leader.value
    // Needed even if each member has a channel of their own, because the batch is sent with a
    // default one.
    if (!find(channelId.value)) return '请选择默认报名通道'
    // The leader's number may be left blank, but not be wrong.
    if (proxyUserMobile && !isMobile(proxyUserMobile)) return '经办人手机号格式有误，请输入 11 位手机号'
    if (!members.value.length) return '请至少添加一位参会成员'
    const numbers = members.value.map(({ person }) => person.mobile)
    for (const [n, member] of members.value.entries()) {
      const fault = faultOfMember(member, n, numbers)
      if (fault) member.open = true
      if (fault) return fault
    }
    return invoiceFault(invoice.value, 'team')
  }

  // The four common fields are there even when nobody typed them; other typed values are added to
  // them.
  const toUser = (member: Member) => ({
    ...trimmed({ unit: '', office: '', duties: '', email: '', ...member.person.values }),
    applyActivityChannelConfigId: channelOf(member),
    mobile: member.person.mobile,
    contact: member.person.contact.trim(),
    ...buildApplyExtraVos(member.person, forms.find(channelOf(member)) ?? { standard: [], extra: [] }),
  })

  /** The backend takes the price of now, whatever the question said. */
  const due = useAgreed(async () => {
    // The set loads each form once, however many members share the channel.
    await desk.refresh([...new Set(members.value.map(channelOf))])
    // Stricter than for one person, where old prices only add a warning: here the total isn't
    // typed by staff but worked out from these prices.
    if (desk.channels.load.stale) throw new Error('票价加载失败，请稍后重试')
    const fault = faultOf()
    if (fault) throw new Outdated(fault)
    return summary.value.total
  }, '票价刚有变动，请核对后再提交')

  const send = useAction(
    async () => {
      // Awaited before the body is put together, so that an error from it stops the request.
      await due.still()
      const { isWanted } = invoice.value
      // Empty without an invoice. A tax number typed earlier is blanked below when the chosen
      // title and nature don't ask for one.
      const papers = invoiceBody(invoice.value)
      const reply = await createBatchApplyOrderAdmin(
        {
          activityId: page.activityId,
          defaultChannelId: channelId.value,
          ...trimmed(leader.value),
          ...paymentBody(payment.value),
          isUnifiedInvoice: Number(isWanted),
          ...papers,
          ...(isWanted && !asksTaxNo(invoice.value) && { invoiceCode: '' }),
          userList: members.value.map(toUser),
        },
        page.at,
      )
      // The reply's own figures come first. The fallbacks are worked out from the members, so both
      // must be read before the list is replaced.
      const count = toNumberOr(reply.userCount, members.value.length)
      const total = toNumberOr(reply.totalAmount, summary.value.total)
      // A batch has many orders; the first stands for it in the outcome. A reply without the list
      // leaves `first` undefined.
      const [first] = (replied(reply, 'orderIds') as unknown[] | undefined) ?? []
      toastSuccess(`团队代报成功（${count}人）`)
      desk.outcome.value = {
        title: `团队批量代报成功（共 ${count} 人）`,
        desc: `批次号 ${textOf(replied(reply, 'batchNo')) || '-'} · 合计金额 ${yuan(total)}`,
        orderId: normalizeId(first),
        orderSn: '',
      }
      members.value = [newMember()]
      // The remarks stay here, as do status and source.
      Object.assign(payment.value, { payTransaction: '', credit: [], unsent: [] })
      draft.settle()
    },
    {
      async ask() {
        // Read before `due.ask()`, whose refresh can change the total; the note compares the two.
        const shown = summary.value.total
        const total = await due.ask()
        const { length } = members.value
        // One member with an unread form is enough for the warning.
        const unread = members.value.some((member) => !forms.find(channelOf(member)))
        const notes = [
          priceNote(shown, total),
          invoiceNote(invoice.value),
          unread && '报名表单未加载，仅提交基本信息',
          unsentNote(payment.value),
        ]
        // Turns what applies into sentences and drops the empty ones, so two notes become one text
        // with 。 after each.
        const note = notes
          .filter(Boolean)
          .map((one) => `${one}。`)
          .join('')
        return {
          title: '二次确认：提交团队批量代报',
          content: `共 ${length} 位参会成员，应付总额 ${yuan(total)}（${payStatusLabel(payment.value.status)}）。${note}提交后将为全团生成统一批次号与订单，确认继续？`,
        }
      },
      failed: '提交失败，请稍后重试',
      ...desk.write,
    },
  )

  // Ignored while either form is sending or a voucher is still uploading.
  async function submit() {
    if (desk.lock.value || uploading.value) return
    const fault = faultOf()
    if (fault) toastWarning(fault, 2400)
    else await send()
  }

  return reactive({
    channelId,
    leader,
    payment,
    invoice,
    members,
    uploading,
    pasting,
    summary,
    choose,
    chooseFor,
    channelOf,
    missingOf,
    take,
    submit,
    add: () => void members.value.push(newMember()),
    // Compares ids, not objects. The list may become empty this way, which `faultOf` then reports.
    remove: (member: Member) => (members.value = members.value.filter(({ id }) => id !== member.id)),
    isTouched: draft.isTouched,
  })
}
