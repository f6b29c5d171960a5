/*
 * Edits the sign-in gate of one hall on top of the hall's full record. open reads the channels and
 * the record side by side; the record becomes the form, and a save merges the change back into it,
 * sends it and patches the shared list of halls. The same save serves for an emergency release,
 * told apart by its last argument.
 */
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
    /** `releases`: viewers are locked out now; what was typed stays for the next time */
    async save(gate, sent, _touched, releases?: boolean) {
      // A release overrides the main switch in a copy and leaves the typed gate as it is; the
      // other typed settings still go into the change.
      const change = signGateChange(releases ? { ...gate, signPopupEnabled: 0 } : gate)
      await updatePlaceActivity(placeWith(sent!, change), page.at)
      // The list gets the record with the change laid over it, without another read.
      halls.patch(normalizeId(sent!.id), toLiveHall({ ...sent, ...change }))
      toastSuccess(releases ? '已热解除直播签到门禁' : signGateSaved(gate))
    },
    // Only the release brings a question; a plain save gives undefined.
    ask: (releases) =>
      releases
        ? {
            title: '急救解除直播签到拦截',
            content:
              '确认立即关闭当前直播间签到门禁总开关吗？保存后约 30~45 秒内全体观众将自动解除拦截并恢复观看。',
            confirmText: '立即热解除',
            tone: 'danger',
          }
        : undefined,
    failed: '保存直播签到门禁失败，请重试',
    reload: halls.reload,
  })

  return reactive({
    form,
    open(id: string) {
      // Not awaited, so the form opens without waiting for the channels.
      void channels.load.reload({ quiet: true })
      form.open(id)
    },
    periods: computed(() => channels.load.value && periodsOf(channels.list)),
  })
}

export type SignGateDesk = ReturnType<typeof useSignGate>
