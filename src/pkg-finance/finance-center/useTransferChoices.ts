/*
 * Supplies the counterparties, banks and conferences that a transfer form offers, for the company
 * that `at` returns at the moment of the call. `load` has to be called after that company has
 * changed. A counterparty added here is put into the list and then passed to `choose`, so the form
 * can name it at once.
 */
import { reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { findActivitiesByAppid } from '@/services/api/activities.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { listPriceBanks } from '@/services/api/settlement.ts'
import { listTransformUnits, saveTransformUnit } from '@/services/api/transfers.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'
import { useChoices, withChosen } from './useChoices.ts'
import type { Account } from './useFinanceCenter.ts'

/** Whom and what a transfer can name, on the account `at`; and a new counterparty, which `choose` takes. */
export function useTransferChoices(account: Account, at: () => string, choose: (unitId: string) => void) {
  const units = useChoices(listTransformUnits, at)
  const banks = useChoices(listPriceBanks, at)
  const activities = useChoices(findActivitiesByAppid, at, ({ id, code, name }) => ({
    value: normalizeId(id),
    label: [code, name].map(textOf).filter(Boolean).join('-') || `会议 #${normalizeId(id)}`,
  }))

  const newUnit = reactive({ opened: false, name: '' })
  const once = useRequestId(() => createRepeatToken(at()), '获取防重令牌失败，请重试')

  function faultOf(name: string) {
    if (account.at === 'ALL') return '请先切换至具体公众号后再新增往来单位'
    return name ? '' : '请输入往来单位名称'
  }
  const addUnit = useAction(
    async () => {
      // `at()` is read here for the body and again for the token and the request, so the company
      // must not change in between.
      const body = { name: newUnit.name.trim(), appid: at() }
      // The name was trimmed before, so one of blanks only is refused as empty.
      const fault = faultOf(body.name)
      if (fault) {
        toastWarning(fault, 2400)
        return false
      }
      const { result } = await once(body, (repeatToken) => saveTransformUnit({ repeatToken, ...body }, at()))
      const isListed = await units.reload({ quiet: true })
      // The new id may be missing from the reply; then it is looked up by its exact name, but only
      // in a list that did reload.
      const named = isListed && units.value?.find(({ label }) => label === body.name)?.value
      const id = normalizeId(result) || named || ''
      units.value = [...withChosen(units.value, id, body.name)] // also where the list didn't load again
      choose(id)
      Object.assign(newUnit, { opened: false, name: '' })
      toastSuccess('往来单位已建档')
    },
    { failed: '往来单位建档失败', recheck: units.reload, refused: units.reload },
  )

  return reactive({
    units,
    banks,
    activities,
    newUnit,
    addUnit,
    load() {
      Object.assign(newUnit, { opened: false, name: '' })
      // Banks and conferences load in the background; only the counterparties are waited for, as
      // the caller may preselect one.
      for (const list of [banks, activities]) void list.reload({ quiet: true })
      return units.reload({ quiet: true })
    },
  })
}
