/*
 * Shows where a bank flow has been booked and lets the server's suggestion for it be confirmed.
 * The logs and the suggestion load at setup and again whenever `flow` returns another object.
 * Confirming asks for the suggestion anew and goes on only if it is the one the user saw and the
 * books are open.
 */
import { reactive, watch } from 'vue'
import { isSame } from '@/components/formMerge.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  listSettlePriceLogsByWater,
  listTransformLogsByWater,
  quickConfirmPriceWaterMatch,
  suggestPriceWaterMatch,
} from '@/services/api/bankFlows.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { yuan } from '@/services/format/number.ts'
import { rowsOf } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { readSheet } from '../books/readSheet.ts'
import { refuseClosedBooks } from '../books/useBooksLock.ts'
import { MATCHED, toPriceWaterMatch, toWaterLog, type PriceWater, type PriceWaterMatch } from './bankFlows.ts'
import type { Account } from './useFinanceCenter.ts'

/** What is written when a suggestion is confirmed */
const contentOf = ({ activitySettleId, activityId, matchAmount }: PriceWaterMatch) => ({
  activitySettleId,
  activityId: activityId || undefined,
  matchAmount: matchAmount || undefined,
})

/** What a bank flow is booked on, and what the server suggests for the rest. */
export function useWaterMatch(flow: () => PriceWater, account: Account, close: () => unknown) {
  // Read once: this instance stays with one flow, and later objects from `flow` only bring a new
  // status.
  const { id, appid, price } = flow()
  /** The flow's own company, also among all accounts */
  const at = appid || account.at

  const settleLogs = useLoad(async () =>
    rowsOf((await listSettlePriceLogsByWater(id, at)).result).map(toWaterLog),
  )
  const transferLogs = useLoad(async () =>
    rowsOf((await listTransformLogsByWater(id, at)).result).map(toWaterLog),
  )
  const suggestion = useLoad(async () => {
    const { hasMatch, match } = await suggestPriceWaterMatch(id, at)
    // Wrapped in an object, so "no match" can be told from "not loaded", which leaves the value
    // itself undefined.
    return { match: hasMatch && match ? toPriceWaterMatch(match) : undefined }
  })
  /** Again with each new list: a colleague may have booked it meanwhile. */
  function look({ status }: PriceWater) {
    for (const logs of [settleLogs, transferLogs]) void logs.reload({ quiet: true })
    // A flow that is fully matched needs no suggestion.
    if (status !== MATCHED) void suggestion.reload({ quiet: true })
  }
  watch(flow, look, { immediate: true })

  const confirm = useAction(
    async (match: PriceWaterMatch) => {
      const body = contentOf(match)
      // Without a fresh suggestion there is nothing to compare with, so the load's own error ends
      // the action.
      if (!(await suggestion.reload({ quiet: true }))) throw suggestion.error
      const now = suggestion.value?.match
      // Both sides pass through `contentOf`, which turns 0 and an empty id into undefined; only a
      // difference in what would be written counts.
      if (!now || !isSame(contentOf(now), body)) throw new Outdated('推荐匹配已有变动，请核对后再操作')
      // The lock check needs a conference; where the match names none, it is taken from the
      // settlement sheet.
      const activityId = match.activityId || (await readSheet(match.activitySettleId, at)).activityId
      await refuseClosedBooks({ activityId, at }, '登记收付款')
      try {
        await quickConfirmPriceWaterMatch({ priceWaterId: id, ...body }, at)
      } catch (error) {
        // The booking may have gone through although the reply was lost, so this closes as after a
        // success; the error is still passed on.
        if (isUnconfirmed(error)) close()
        throw error
      }
      toastSuccess('核销成功')
      close()
    },
    {
      ask: ({ settleName, matchAmount }) => ({
        title: '确认一键智能核销',
        content: `将银行流水 ${yuan(price)} 核销至「${settleName || '目标结算单'}」（拟核销 ${yuan(matchAmount)}${matchAmount ? '' : '，金额由后台核定'}）？`,
        confirmText: '确认核销',
      }),
      failed: '核销失败，请稍后重试',
      reload: account.changed,
    },
  )

  return reactive({ settleLogs, transferLogs, suggestion, confirm })
}
