/*
 * Opens the form for one hall's heat and notices as soon as it is called, and wires the functions
 * of heatNotice.ts into loading, checking and saving.
 */
import { useRecordForm } from '@/components/useRecordForm.ts'
import { updatePlaceActivity } from '@/services/api/places.ts'
import { toastSuccess } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import { placeWith, readPlace } from '@/services/places.ts'
import { heatNoticeChange, heatNoticeFault, toHeatNoticeForm } from './heatNotice.ts'
import type { Halls } from './useHalls.ts'

export function useHeatNotice(halls: Halls, placeId: string) {
  const { page } = halls
  const form = useRecordForm({
    name: '热度与通知',
    load: (id) => readPlace(id, page.at),
    // Without a row the form shows the defaults of an empty one, such as '1' for `mulity` and '0'
    // for the base.
    toForm: (sent?: Row) => toHeatNoticeForm(sent ?? {}),
    wrong: heatNoticeFault,
    async save(typed, sent) {
      // Both calls need the same loaded row: one lays the change over it, the other compares with
      // it to see whether a base was typed.
      await updatePlaceActivity(placeWith(sent!, heatNoticeChange(typed, sent!)), page.at)
      toastSuccess('热度与通知配置已保存')
    },
    failed: '保存热度与通知配置失败，请重试',
    reload: halls.reload,
  })
  form.open(placeId)
  return form
}
