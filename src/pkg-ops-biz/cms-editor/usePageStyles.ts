/*
 * Gathers the display styles of the schedule and exhibitor pages into one list, each with its
 * title, its options and the test for the tile models that it concerns. They are loaded and saved
 * on their own, apart from the tile's form, so a choice takes effect without submitting the tile.
 */
import type { PageState } from '@/components/page/usePage.ts'
import { scheduleTemplateOptions, useScheduleStyle } from '@/components/useScheduleStyle.ts'
import { useSiteStyle } from '@/components/useSiteStyle.ts'
import { getMerchantTemplate, updateMerchantTemplate } from '@/services/api/exhibitors.ts'
import { isMerchantTileModel, isScheduleTileModel } from '@/services/tables/tileModel.ts'

/** The looks of the pages that a tile may open: they belong to the conference, not to the tile. */
export function usePageStyles(page: PageState) {
  const schedule = useScheduleStyle(page, { done: '日程展示风格已切换', failed: '切换日程展示风格失败' })
  const merchant = useSiteStyle({
    load: async () => (await getMerchantTemplate(page.activityId, page.at)).merchantTemplate,
    save: (value) => updateMerchantTemplate(page.activityId, value, page.at),
    done: '展商展示风格已切换',
    failed: '切换展商展示风格失败',
  })
  // Options come after the spread and so win over a member of the same name; title and fits come
  // before it and would lose.
  return [
    {
      title: '日程页展示风格（立即生效）',
      fits: isScheduleTileModel,
      ...schedule,
      options: scheduleTemplateOptions,
    },
    {
      title: '展商页展示风格（立即生效）',
      fits: isMerchantTileModel,
      ...merchant,
      options: [
        { value: 'classic', label: '经典列表' },
        { value: 'new', label: '云展厅(新版)' },
      ],
    },
  ]
}
