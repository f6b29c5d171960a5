/*
 * Opens a transfer for adding or correcting and keeps its company, its choices and its form in
 * step. `add` and `edit` set the company first, since the choices, the token and the request all
 * read it from there. Loading refuses a transfer on which money has moved, and saving either
 * creates or updates under a repeat token.
 */
import { computed, reactive, ref } from 'vue'
import { Outdated } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { savePriceTransform, updatePriceTransform } from '@/services/api/transfers.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { readYuan } from '@/services/format/number.ts'
import { normalizeAppid } from '@/services/session.ts'
import { readTransfers } from './readTransfers.ts'
import {
  transferClash,
  HAS_MOVED,
  isUntouched,
  toTransferForm,
  transferBody,
  transferFault,
  type PriceTransform,
} from './transfers.ts'
import { withChosen, type NamedChoice } from './useChoices.ts'
import type { Account } from './useFinanceCenter.ts'
import { useTransferChoices } from './useTransferChoices.ts'

/** Registers a transfer, or corrects one on which nothing has moved yet. */
export function useTransferForm(
  account: Account,
  known: { value?: NamedChoice[] },
  read: (id: string) => Promise<PriceTransform | undefined>,
  changed: () => unknown,
) {
  /** The company whose books it stands in: also among all accounts, a transfer keeps to its own */
  const at = ref('')
  // The last argument puts a newly made counterparty into the form, unless the form has no value
  // any more.
  const choices = useTransferChoices(
    account,
    () => at.value,
    (unitId) => form.value && (form.value.transformUnitId = unitId),
  )

  const once = useRequestId(() => createRepeatToken(at.value))
  const form = useRecordForm({
    name: '往来款',
    async load(id) {
      const transfer = await read(id)
      // Checked on what was just read, so a payment made since the list loaded also stops the
      // correction.
      if (transfer && !isUntouched(transfer)) throw new Outdated(HAS_MOVED)
      return transfer
    },
    toForm: toTransferForm,
    wrong: transferFault,
    clash: transferClash,
    /** After a lost reply, a corrected amount would stand beside the first one. */
    async alike({ transformUnitId, type, priceText }) {
      // Same counterparty, direction and sum count as alike; remarks or another conference make no
      // difference.
      const all = await readTransfers(transformUnitId, at.value)
      return all.filter((one) => one.type === type && one.price === readYuan(priceText)).map(({ id }) => id)
    },
    async save(value, transfer) {
      const body = transferBody(value, transfer?.id ?? '', normalizeAppid(at.value))
      // A loaded transfer means a correction; a new one is sent with an empty id.
      const save = transfer ? updatePriceTransform : savePriceTransform
      await once(body, (repeatToken) => save({ repeatToken, ...body }, at.value))
      toastSuccess(transfer ? '修改成功' : '往来款登记成功')
    },
    reload: changed,
  })

  async function add() {
    // A new transfer needs one definite company, which "ALL" isn't; `edit` can take it from the
    // transfer.
    if (account.at === 'ALL') return toastWarning('请先切换至具体公众号后再登记往来款', 2400)
    at.value = account.at
    const transformUnitId = known.value?.[0]?.value ?? ''
    // Opened at once with the first counterparty already known, without waiting for the choices.
    form.open('', { ...toTransferForm(), transformUnitId, activityId: account.activityId })
    const isListed = await choices.load()
    // Time has passed since opening: only a new form whose counterparty is still empty is filled,
    // so neither a choice made meanwhile nor a transfer being corrected is overwritten.
    if (isListed && !form.id && form.value?.transformUnitId === '')
      form.fill({ transformUnitId: choices.units.value?.[0]?.value ?? '' })
  }
  function edit({ id, appid }: PriceTransform) {
    at.value = appid || account.at
    void choices.load()
    form.open(id)
  }

  return reactive({
    form,
    choices,
    add,
    edit,
    /** With what the transfer names already */
    options: computed(() => {
      // A chosen id that its list lacks can still be shown, by the name that came with the
      // transfer.
      const { transformUnitId, priceBankId, activityId } = form.value ?? {}
      return {
        units: withChosen(choices.units.value, transformUnitId, form.sent?.transformUnitName),
        banks: withChosen(choices.banks.value, priceBankId, form.sent?.priceBankName),
        activities: withChosen(choices.activities.value, activityId, `会议 #${activityId}`),
      }
    }),
  })
}
