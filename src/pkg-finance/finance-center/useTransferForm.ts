import { computed, reactive, ref } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import { findActivitiesByAppid } from '@/services/api/activities.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { listPriceBanks } from '@/services/api/settlement.ts'
import {
  listTransformUnits,
  savePriceTransform,
  saveTransformUnit,
  updatePriceTransform,
} from '@/services/api/transfers.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf } from '@/services/format/record.ts'
import { normalizeAppid } from '@/services/session.ts'
import { toChoice, withChosen, type NamedChoice } from './choices.ts'
import {
  clashOf,
  HAS_MOVED,
  isUntouched,
  toTransferForm,
  transferBody,
  transferFault,
  type PriceTransform,
} from './transfers.ts'
import type { Account } from './useFinanceCenter.ts'

/** Registers a transfer, or corrects one on which nothing has moved yet; and makes a counterparty on the way. */
export function useTransferForm(
  account: Account,
  known: { value?: NamedChoice[]; reload: (how: { quiet: boolean }) => Promise<boolean> },
  read: (id: string) => Promise<PriceTransform | undefined>,
  changed: () => unknown,
) {
  /** The company whose books it stands in: also among all accounts, a transfer keeps to its own */
  const at = ref('')
  const choices = (ask: (of: string) => Promise<{ result?: unknown }>, toOne = toChoice) =>
    useLoad(
      async (of) =>
        rowsOf((await ask(of)).result)
          .map(toOne)
          .filter(({ value }) => value),
      () => at.value,
    )
  const units = choices(listTransformUnits)
  const banks = choices(listPriceBanks)
  const activities = choices(findActivitiesByAppid, ({ id, code, name }) => ({
    value: normalizeId(id),
    label: [code, name].map(textOf).filter(Boolean).join('-') || `会议 #${normalizeId(id)}`,
  }))

  const once = useRequestId(() => createRepeatToken(at.value))
  const form = useRecordForm({
    name: '往来款',
    async load(id) {
      const transfer = await read(id)
      if (transfer && !isUntouched(transfer)) throw new Outdated(HAS_MOVED)
      return transfer
    },
    toForm: toTransferForm,
    wrong: transferFault,
    clash: clashOf,
    async save(value, transfer) {
      const body = transferBody(value, transfer?.id ?? '', normalizeAppid(at.value))
      const save = transfer ? updatePriceTransform : savePriceTransform
      await once(body, (repeatToken) => save({ repeatToken, ...body }, at.value))
      toastSuccess(transfer ? '修改成功' : '往来款登记成功')
    },
    reload: changed,
  })

  function loadChoices(of: string) {
    at.value = of
    newUnit.opened = false
    newUnit.name = ''
    for (const list of [units, banks, activities]) void list.reload({ quiet: true })
  }
  async function add() {
    if (account.at === 'ALL') return toastWarning('请先切换至具体公众号后再登记往来款', 2400)
    loadChoices(account.at)
    if (!known.value) await known.reload({ quiet: true })
    const transformUnitId = known.value?.[0]?.value ?? ''
    form.open('', { ...toTransferForm(), transformUnitId, activityId: account.activityId })
  }
  function edit({ id, appid }: PriceTransform) {
    loadChoices(appid || account.at)
    form.open(id)
  }

  // ---------- A new counterparty ----------

  const newUnit = reactive({ opened: false, name: '' })
  const unitOnce = useRequestId(() => createRepeatToken(at.value), '获取防重令牌失败，请重试')
  const addUnit = useAction(
    async () => {
      const name = newUnit.name.trim()
      const fault =
        account.at === 'ALL' ? '请先切换至具体公众号后再新增往来单位' : !name && '请输入往来单位名称'
      if (fault) {
        toastWarning(fault, 2400)
        return false
      }
      const body = { name, appid: at.value }
      const { result } = await unitOnce(body, (repeatToken) =>
        saveTransformUnit({ repeatToken, ...body }, at.value),
      )
      const isListed = await units.reload({ quiet: true })
      void known.reload({ quiet: true })
      const named = isListed ? units.value!.find(({ label }) => label === name)?.value : ''
      if (form.value) form.value.transformUnitId = normalizeId(result) || named || ''
      Object.assign(newUnit, { opened: false, name: '' })
      toastSuccess('往来单位已建档')
    },
    { failed: '往来单位建档失败', recheck: () => units.reload({ quiet: true }) },
  )

  return reactive({
    ...{ form, add, edit, newUnit, addUnit },
    lists: { units, banks, activities },
    options: computed(() => {
      const { transformUnitId, priceBankId, activityId } = form.value ?? {}
      return {
        units: withChosen(units.value, transformUnitId, form.sent?.transformUnitName),
        banks: withChosen(banks.value, priceBankId, form.sent?.priceBankName),
        activities: withChosen(activities.value, activityId, `会议 #${activityId}`),
      }
    }),
  })
}
