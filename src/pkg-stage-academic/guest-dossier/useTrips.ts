/*
 * Keeps an expert's trips: a form to add or change one, its deletion, and reading a stored ticket
 * again. All three share the dossier's busy flag as their lock. Saving and deleting are given the
 * dossier's reload, while a ticket that is read again changes nothing by itself: it may only open
 * the form, filled in, as a new trip.
 */
import { reactive, toRef } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { useRequestId } from '@/components/useRequestId.ts'
import {
  getGuestTrip,
  guestTripDelete,
  guestTripRecognizeImage,
  guestTripSave,
  guestTripUpdate,
} from '@/services/api/expertTrips.ts'
import { createRepeatToken } from '@/services/api/repeatToken.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import {
  buildTripPayload,
  toRecognizedTrip,
  toTripForm,
  tripFault,
  tripName,
  tripSummary,
  type TripCard,
} from './trips.ts'
import { useDossier } from './useDossier.ts'

/** The expert's trips: typed, or read off their tickets. */
export function useTrips() {
  const dossier = useDossier()
  const { page, id: activityGuestId, reload } = dossier
  const lock = toRef(dossier, 'busy')
  // Fetches a repeat token for a save, which is sent along with the body so that a repeated submit
  // can be told from a new one.
  const once = useRequestId(() => createRepeatToken(page.at), '获取提交防重令牌失败，请重试')

  const form = useRecordForm({
    name: '行程',
    async load(id): Promise<Row> {
      const { activityGuestTrip, data } = await getGuestTrip(id, page.at)
      const trip = activityGuestTrip ?? data
      // An answer without an id would otherwise fill the form with blanks in place of the trip
      // that is to be edited.
      if (!normalizeId(trip?.id)) throw new Error('未获取到有效行程详情')
      return trip!
    },
    toForm: toTripForm,
    wrong: tripFault,
    clash: (typed, seen, now) =>
      clashOf('行程备注', typed.remarks, textOf(seen.remarks), textOf(now.remarks)),
    async save(trip, sent) {
      const body = buildTripPayload(trip, { activityId: page.activityId, activityGuestId }, sent)
      // A record loaded before means an update; without one the trip is new.
      const send = sent ? guestTripUpdate : guestTripSave
      await once(body, (repeatToken) => send({ ...body, repeatToken }, page.at))
      toastSuccess(sent ? '行程已更新' : '行程已保存')
    },
    // Looks for a trip like the typed one in a freshly loaded dossier. Direction, number and day
    // must all agree; "G12 " is trimmed first and so matches a card with "G12".
    async find({ doType, inNumber, inDate }) {
      const { trips } = await dossier.fresh()
      const isIt = (card: TripCard) =>
        card.direction.value === doType && card.number === inNumber.trim() && card.day === inDate
      return trips.find(isIt)?.id
    },
    lock,
    reload,
  })

  const remove = useAction(
    async ({ id }: TripCard) => {
      await guestTripDelete([id], page.at)
      toastSuccess('行程已删除')
    },
    {
      ask: (trip) => ({
        title: '永久删除行程确认',
        content: `确定永久删除专家【${dossier.name || '该专家'}】的行程「${tripName(trip)}」吗？删除后将同步移除对应接送机关联数据，不可恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除行程失败',
      lock,
      reload,
    },
  )

  /** A ticket that is kept with a trip is read again; what it says may begin a new one. */
  const readTicket = useAction(
    async ({ id, image }: TripCard) => {
      const { trip, result } = await guestTripRecognizeImage({ imageUrl: image, tripId: id }, page.at)
      // Not awaited, so the action ends without waiting for the dialog to be answered. If the
      // dossier is no longer on top, the reading is dropped.
      if (dossier.isOnTop()) void offer(image, trip ?? result ?? {})
    },
    { failed: '识别票据失败', lock },
  )

  async function offer(image: string, reading: Row) {
    const times = [reading.inDate, reading.inStartDate, reading.inEndDate]
    const [day, start, end] = times.map((time) => formatDateTime(textOf(time)))
    const taken = await hostDialog.confirm({
      title: 'AI 票据识别结果',
      content: `${tripSummary(reading)}\n日期：${day}\n起止：${start} ~ ${end}`,
      confirmText: '带入新行程',
      cancelText: '关闭',
    })
    // The empty id begins a new trip. Later spreads win: the blank form first, then what was read,
    // and the ticket's own image last.
    if (taken) form.open('', { ...toTripForm(), ...toRecognizedTrip(reading), image })
  }

  return reactive({ form, remove, readTicket })
}

export type Trips = ReturnType<typeof useTrips>
