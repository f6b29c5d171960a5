/*
 * Loads and saves the conference's shuttle strategy through the common record form. A saved
 * strategy also sets the window by which the shared records group guests, so the suggestions
 * follow it.
 */
import type { Ref } from 'vue'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getShuttleConfig, saveShuttleConfig } from '@/services/api/shuttle.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import { strategyFault, strategyPayload, toStrategyForm } from './strategy.ts'
import type { ShuttleRecords } from './useShuttleRecords.ts'

/** How the conference fetches its guests unless somebody says otherwise. */
export function useStrategy(records: ShuttleRecords, lock: Ref<boolean>) {
  const { page, reload } = records
  return useRecordForm({
    name: '接驳策略',
    async load(activityId): Promise<Row> {
      const { config, data } = await getShuttleConfig(activityId, page.at)
      return config ?? data ?? {} // there is none before the first save
    },
    toForm: toStrategyForm,
    wrong: strategyFault,
    async save(form, sent) {
      const strategy = strategyPayload(form, page.activityId, sent)
      await saveShuttleConfig(strategy, page.at)
      // Has to be set by hand: once the strategy has been read, the records don't ask for its
      // window again, and the next groups would still be read with the old one.
      records.minutes = strategy.clusterWindowMinutes
      toastSuccess('接驳策略已保存')
    },
    together: [['defaultHotelId', 'defaultHotelName']],
    failed: '保存接驳策略失败',
    lock,
    reload,
  })
}
