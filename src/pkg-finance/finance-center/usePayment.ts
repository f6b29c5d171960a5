/*
 * Records money paid out for a transfer, or money that came back for it, through one form. `open`
 * sets the direction and the company; loading then fetches that company's banks and the transfer,
 * and the form is prefilled from both. Saving sends the entered sum under a repeat token, and
 * `changed` is handed to the form as its reload.
 */
import { reactive, ref } from 'vue'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { listPriceBanks } from '@/services/api/settlement.ts'
import { payPriceTransform } from '@/services/api/transfers.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { serverDateTime } from '@/services/format/date.ts'
import { readYuan } from '@/services/format/number.ts'
import { transferClash, transformAmounts, type PriceTransform } from './transfers.ts'
import { useChoices } from './useChoices.ts'
import type { Account } from './useFinanceCenter.ts'

/** Registers what was paid out for a transfer, or came back for it. */
export function usePayment(
  account: Account,
  read: (id: string) => Promise<PriceTransform | undefined>,
  changed: () => unknown,
) {
  const type = ref<0 | 1>(0)
  const at = ref('')
  /** Of the transfer's own company, also among all accounts */
  const banks = useChoices(listPriceBanks, () => at.value)
  const once = useRequestId(() => createRepeatToken(at.value), '获取防重令牌失败，请重试')

  const form = useRecordForm({
    name: '往来款',
    async load(id) {
      // `toForm` falls back to the first bank, so the banks must have loaded before the transfer
      // is handed on.
      await banks.reload({ quiet: true })
      return read(id)
    },
    toForm(transfer?: PriceTransform) {
      // The suggested sum is what is still open in the chosen direction: `unreceivedIn` for type
      // 1, `unpaidOut` for type 0.
      const open = transfer && transformAmounts(transfer)
      return {
        priceText: open ? String(type.value ? open.unreceivedIn : open.unpaidOut) : '',
        priceBankId: transfer?.priceBankId || banks.value?.[0]?.value || '',
        remarks: '',
      }
    },
    wrong({ priceText, priceBankId }) {
      // NaN fails every comparison, so this form of the test refuses NaN along with 0 and negative
      // sums.
      if (!(readYuan(priceText) > 0)) return '请输入大于 0 的收付金额'
      return priceBankId ? '' : '请选择结算银行账户'
    },
    clash: transferClash,
    async save({ priceText, priceBankId, remarks }, transfer) {
      const { id, arrivePrice, buyArrivePrice } = transfer!
      // `payTime` is not part of this body: it is taken from the clock at sending, and would make
      // each attempt look like a different payment.
      const body = { id, type: type.value, price: readYuan(priceText), priceBankId, remarks: remarks.trim() }
      // The same amount once more is another payment, as soon as the first one counts
      await once({ body, arrivePrice, buyArrivePrice }, (repeatToken) =>
        payPriceTransform({ repeatToken, ...body, payTime: serverDateTime(`${Date.now()}`, '/') }, at.value),
      )
      toastSuccess(type.value ? '收款已入账' : '付款已入账')
    },
    closesUnsure: () => true,
    failed: '收付款登记失败',
    reload: changed,
  })

  return reactive({
    type,
    form,
    banks,
    open(transfer: PriceTransform, kind: 0 | 1) {
      // Both are set before the form opens, because loading, prefilling and the token read them.
      type.value = kind
      at.value = transfer.appid || account.at
      form.open(transfer.id)
    },
  })
}
