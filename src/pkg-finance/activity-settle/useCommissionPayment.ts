/*
 * Takes a commission payment from the opened dialog to the server in two stages that share one
 * busy lock. The submit stage checks the remark, loads the figures anew and then either goes
 * straight to proceed or raises the overriding flag and leaves that call to the dialog. From there
 * the built payment goes to pay together with the gate that held. Unsaved rules of the payees are
 * written, everything is loaded again, and money is sent only if a second build equals the first.
 * An empty payee means closed, "all" a batch, and another value is looked up among the roles.
 */
import { computed, reactive, ref } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { directPayCommissions, payCommissionIndividual } from '@/services/api/settlement.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { yuan } from '@/services/format/number.ts'
import { BY_SHARE } from './commissionRecords.ts'
import {
  buildDirectPayment,
  buildIndividualPayment,
  roleCommissionAmount,
  type Payment,
  type ReadyPayment,
} from './commissions.ts'
import type { CommissionFigures } from './useCommissionFigures.ts'
import type { CommissionRules } from './useCommissionRules.ts'
import { useSettlement } from './useSettlement.ts'

/** Pays one member, or everybody who isn't paid yet: by what is true now, and behind the quality gate. */
export function useCommissionPayment(figures: CommissionFigures, rules: CommissionRules) {
  // The whole object is kept beside its parts because rate assigns to its tab.
  const settlement = useSettlement()
  const { page, lock } = settlement

  /** Whom: a member's id, or "all" */
  const payee = ref('')
  // Undefined means untyped. An emptied field is '' and stays empty, since ?? falls back to what
  // is due only for undefined or null.
  const typedAmount = ref<string>()
  const method = ref('system')
  const remark = ref('')
  const overriding = ref(false)
  const busy = ref(false)

  function open(whom: string) {
    payee.value = whom
    typedAmount.value = undefined
    method.value = 'system'
    remark.value = ''
  }
  const close = () => void (payee.value = '')
  const isTouched = () =>
    payee.value !== '' && (typedAmount.value !== undefined || remark.value.trim() !== '')
  const mayDrop = useDraft(isTouched, {
    title: '放弃未发放的提成',
    content: '已填写的内容还没有提交。',
  })

  const isBatch = computed(() => payee.value === 'all')
  // Looked up by id on demand, so after a load it is the fresh record, or undefined if the member
  // has gone.
  const role = computed(() => figures.roles.find(({ id }) => id === payee.value))
  const due = computed(() =>
    role.value ? roleCommissionAmount(role.value, figures.overview?.distributableProfit ?? 0) : 0,
  )
  /** What nobody typed follows what is due. */
  const amount = computed({
    get: () => typedAmount.value ?? due.value.toFixed(2),
    set: (text) => void (typedAmount.value = text),
  })

  // Reads live state, so a call before and one after a load can be compared. It needs
  // figures.overview and, for one member, role; that's why loadAnew comes first.
  function build(): Payment {
    const terms = {
      activityId: page.activityId,
      overview: figures.overview!,
      roles: figures.roles,
      paymentLogs: figures.logs,
      paymentMethod: method.value,
      remarks: remark.value.trim(),
    }
    return isBatch.value
      ? buildDirectPayment(terms)
      : buildIndividualPayment({ ...terms, role: role.value!, actualPayment: amount.value })
  }

  /** Everything as it is now. Whoever was paid or removed meanwhile isn't paid, whatever was asked. */
  async function loadAnew() {
    await figures.loadAnew()
    // A batch has no single member to check; a change among its payees shows when pay compares the
    // two builds.
    if (isBatch.value) return
    if (!role.value) throw new Outdated('该人员已不在本场名单中，请核对后再操作')
    if (figures.isPaid(role.value))
      throw new Outdated(`「${role.value.username}」的提成刚已发放，不再重复发放`)
  }

  const prepare = useAction(
    async () => {
      if (!remark.value.trim()) {
        toastWarning('请填写发放备注以便财务留痕')
        return false
      }
      await loadAnew()
    },
    { failed: '数据读取失败，暂不能发放，请重试', lock: busy, recheck: close },
  )

  const pay = useAction(
    async (asked: ReadyPayment, gate: CommissionFigures['gate']) => {
      await lock.guard('提成发放')
      const ids = asked.payees.map(({ roleId }) => roleId)
      // Rules of members who aren't being paid now stay unsaved.
      await rules.writeRules(figures.unsaved.filter(({ id }) => ids.includes(id)))
      await loadAnew() // last: many rules take their time
      // If what is due fell from 500.00 to 480.00 meanwhile, an untyped amount follows it, the
      // builds differ and nothing is sent. A second build that fails differs as well, since the
      // first one was ok.
      if (!isSame([build(), figures.gate], [asked, gate]))
        throw new Outdated('提成数据刚有变动，请核对后再发放')
      await (isBatch.value ? directPayCommissions : payCommissionIndividual)(asked.payload, page.at)
      toastSuccess(isBatch.value ? '批量提成发放成功' : '提成发放成功')
      close()
    },
    {
      ask({ payees, totalAmount, paidBefore, excess }) {
        // An unsaved ratio is worth mentioning only if somebody among the payees is paid by share.
        const isByShare = payees.some(({ commissionType }) => commissionType === BY_SHARE)
        const isTyped = isByShare && figures.unsavedPercent
        const ratio = isTyped ? `利润分配比例 ${isTyped} 尚未保存，本次按此计算。` : ''
        const sum = yuan(totalAmount)
        // Payees at 100, 0 and 50 give a total of 150 and the remark that 1 of them receives
        // nothing.
        const without = payees.filter(({ actualPayment }) => actualPayment === 0).length
        const all = `合计 ${sum}${without ? `，其中 ${without} 人实发 ¥0.00` : ''}`
        const [title, question] = isBatch.value
          ? ['确认批量发放提成', `确认向本场 ${payees.length} 名待发人员一次性发放提成，${all}？`]
          : [
              '确认标记提成发放',
              `确认为「${payees[0]!.username}」标记发放提成 ${sum}？发放后该人员分成规则将锁定。`,
            ]
        return {
          title,
          content: paidBefore + ratio + question + excess,
          confirmText: '确认发放',
          tone: paidBefore || excess ? 'warning' : undefined,
        }
      },
      failed: '提成发放失败，请重试',
      lock: busy,
      reload: figures.reload,
      // Nobody knows whether it was paid: a second press would pay again
      recheck: () => {
        close()
        return figures.reload()
      },
    },
  )

  async function proceed() {
    overriding.value = false
    const payment = build()
    if (payment.ok) await pay(payment, figures.gate)
    else toastWarning(payment.error, 2600)
  }
  async function submit() {
    if (!(await prepare())) return
    if (figures.gate!.requiresOverrideConfirm) overriding.value = true
    else await proceed()
  }

  return reactive({
    payee,
    isBatch,
    role,
    due,
    amount,
    method,
    remark,
    busy,
    open,
    // Asks about a draft first; pay uses the inner close, which doesn't ask.
    close: async () => (await mayDrop()) && close(),
    submit,
    /** The gate asks for a word of its own */
    overriding,
    proceed,
    ratingLabel: computed(() =>
      ['unrated', 'in_progress'].includes(figures.gate?.status ?? '') ? '立即去评分' : '修改评分',
    ),
    rate: () => void (busy.value || (settlement.tab = 'evaluation')),
  })
}
