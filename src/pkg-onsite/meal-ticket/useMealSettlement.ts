/*
 * Loads the settlement of an activity and exports its reports as spreadsheets. `mealReports` pairs
 * each report with the function that builds its address and with a flag for its scope;
 * `exportMealReport` takes one entry and a ticket id, works out the file name and opens the file.
 * The loaded record and the export don't depend on each other.
 */
import { reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  getMealSettlement,
  mealSettlementExportUrl,
  mealTokensExportUrl,
  mealUsersExportUrl,
  mealVerifyLogExportUrl,
} from '@/services/api/meals.ts'
import { openOwnFile } from '@/services/files.ts'
import { cleanFileName } from '@/services/format/fileName.ts'
import { normalizeMealSettlement } from './mealSettlement.ts'
import type { MealPage } from './useMealPage.ts'

/** `whole`: of the conference, whichever meal is chosen */
export const mealReports = [
  { label: '餐饮对账单', file: '酒店餐饮核销对账单', urlOf: mealSettlementExportUrl, whole: true },
  { label: '餐票名单', file: '餐票名单', urlOf: mealUsersExportUrl, whole: false },
  { label: '餐票券码', file: '餐票券码', urlOf: mealTokensExportUrl, whole: false },
  { label: '核销流水', file: '餐票核销流水', urlOf: mealVerifyLogExportUrl, whole: false },
]
type MealReport = (typeof mealReports)[number]

const PAUSE = 1200 // ms in which a second tap means the same file

/** What the caterer gets, and the sheets that prove it. */
export function useMealSettlement(meals: MealPage) {
  const record = useLoad(async () => {
    const { settlement } = await getMealSettlement(meals.page.activityId, meals.page.at)
    return normalizeMealSettlement(settlement)
  })

  const exportMealReport = useAction(
    async ({ urlOf, whole, file }: MealReport, ticketId: string) => {
      // A known id gives the meal's name, an unknown one the general word for a ticket, and an
      // empty id the words for all meals.
      const meal = meals.rules.find(({ id }) => id === ticketId)?.name ?? (ticketId ? '餐票' : '全部餐次')
      const scope = whole ? cleanFileName(meals.conference.name, 24) : meal
      const url = urlOf(meals.page.activityId, ticketId)
      // A successful export stays pending for at least 1200 ms, even if the file opens sooner. A
      // failure rejects at once, without waiting for the pause.
      await Promise.all([
        openOwnFile(url, `${scope}_${file}.xlsx`, meals.page.at),
        new Promise((resolve) => setTimeout(resolve, PAUSE)),
      ])
    },
    { failed: '导出失败' },
  )

  return reactive({ record, exportMealReport })
}
