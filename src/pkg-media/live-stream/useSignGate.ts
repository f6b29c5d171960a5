import { computed, reactive } from 'vue'
import { useChannels } from '@/components/useChannels.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { updatePlaceActivity } from '@/services/api/places.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import { placeWith, readPlace } from '@/services/places.ts'
import { periodsOf, signGateChange, signGateSaved, toSignGateForm } from './signGate.ts'
import { toLiveHall } from './liveHalls.ts'
import type { Halls } from './useHalls.ts'

/** The sign-in gate of a hall. */
export function useSignGate(halls: Halls) {
  const { page } = halls
  const channels = useChannels(page)

  const form = useRecordForm({
    name: '门禁配置',
    load: (id) => readPlace(id, page.at),
    toForm: (sent?: Row) => toSignGateForm(sent ?? {}),
    async save(gate, sent) {
      const change = signGateChange(gate)
      await updatePlaceActivity(placeWith(sent!, change), page.at)
      halls.patch(normalizeId(sent!.id), toLiveHall({ ...sent, ...change }))
      toastSuccess(signGateSaved(gate))
    },
    failed: '保存直播签到门禁失败，请重试',
    reload: halls.reload,
  })

  return reactive({
    form,
    open(id: string) {
      void channels.load.reload({ quiet: true })
      form.open(id)
    },
    periods: computed(() => channels.load.value && periodsOf(channels.list)),
  })
}

export type SignGateDesk = ReturnType<typeof useSignGate>
