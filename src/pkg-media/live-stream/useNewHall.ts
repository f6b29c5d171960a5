/*
 * Supplies the record form that creates a hall with a live room: its blank values, the check of
 * the name, the save and the search for halls of the same name. A save lays the cleaned fields and
 * the fixed display switches over the form, sends the result and adds the answered hall to the
 * shared halls.
 */
import { useRecordForm } from '@/components/useRecordForm.ts'
import { findPlacesByActivity, placeSave } from '@/services/api/places.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { NOT_LIVE } from '@/services/format/labels.ts'
import { clampInt } from '@/services/format/number.ts'
import { toLiveHall } from './liveHalls.ts'
import type { Halls } from './useHalls.ts'

/** Viewers see everything around the picture, but not who comes in. */
const display = {
  showWatchTime: 1,
  showVirtualPv: 1,
  showRefreshBtn: 1,
  showBackBtn: 1,
  showAd: 1,
  showEnterNotify: 0,
  enterNotifyInterval: 5,
}

/** One more hall with a live room. */
export function useNewHall(halls: Halls) {
  const { page } = halls

  return useRecordForm({
    name: '直播间',
    toForm: () => ({
      name: '',
      nameEn: '',
      advice: '',
      mulity: '1',
      liveType: 0,
      playStatus: NOT_LIVE,
      isCountdown: 1,
    }),
    wrong: ({ name }) => (name.trim() ? '' : '请输入直播间名称'),
    async save(form) {
      const [name, nameEn] = [form.name.trim(), form.nameEn.trim()]
      // The form holds text; it's sent as a whole number from 1 to 50, with 1 as the fallback.
      const mulity = clampInt(form.mulity, 1, 50, 1)
      const advice = form.advice.trim()
      const record = {
        ...form,
        ...display,
        activityId: page.activityId,
        isLive: 1,
        name,
        nameEn,
        mulity,
        advice,
      }
      const reply = await placeSave(record, page.at)
      toastSuccess('直播分会场已创建')
      // What the server answers wins over what was sent, and adds the id that the form lacks. If
      // the reply has neither field, the spread adds nothing.
      const made = toLiveHall({ ...record, ...(reply.placeActivity ?? reply.data) })
      if (made.id) halls.add(made)
    },
    async alike({ name }) {
      const { result = [] } = await findPlacesByActivity(page.activityId, page.at)
      // Whole names are compared, and only the typed one is trimmed.
      return result.filter((hall) => hall.name === name.trim()).map(({ id }) => normalizeId(id))
    },
    failed: '创建直播间失败，请重试',
    reload: halls.reload,
  })
}
