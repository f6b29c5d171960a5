import { reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listApplyOrders } from '@/services/api/apply.ts'
import { cancelActivityUserSign, searchSignAttendees } from '@/services/api/checkin.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { formatClock } from '@/services/format/date.ts'
import { PAID } from '@/services/format/labels.ts'
import { isMissing, isRefusal, type At } from '@/services/request.ts'
import { CHECK_OUT } from '@/services/tables/signs.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { signByHand, type SignDesk, type SignGuest } from './signDesk.ts'
import { toAttendee, toAttendeeOfOrder, type SignAttendee } from './signRecords.ts'
import { cardOfManual, type SignResultCard, type SignType } from './signRules.ts'
import type { ScanDesk } from './useScanDesk.ts'
import type { SignStatsState } from './useSignStats.ts'

interface SignCancelTarget {
  /** One record; without it, the person's check-in at the place */
  signId?: string
  activityUserId: string
  placeId?: string
  contact: string
}

/** Checks people in whose code can't be read, and takes check-ins back. */
export function useManualDesk(desk: SignDesk, stats: SignStatsState, scans: ScanDesk) {
  const offline = useOfflineCheckinStore()
  const keyword = ref('')

  const questionFor = (keyword: string) => ({
    activityId: desk.page.activityId,
    keyword,
    placeId: desk.venue.id,
    periodKey: stats.isBetween ? '' : stats.periodKey,
  })
  async function search(
    question: ReturnType<typeof questionFor>,
    range: { page: number; limit: number },
    at: At = desk.page.at,
  ) {
    const { page } = await searchSignAttendees({ ...question, ...range, onlyValid: true }, at)
    return { ...page, list: page?.list?.map(toAttendee) }
  }
  const attendees = usePagedList({
    question: () => questionFor(keyword.value.trim()),
    async load(range, question) {
      try {
        return await search(question, range)
      } catch (error) {
        if (!isMissing(error)) throw error // older backends can't search attendees, only orders
        const { activityId, keyword } = question
        const { page } = await listApplyOrders({ activityId, keyword, status: PAID, ...range }, desk.page.at)
        return { ...page, list: page?.list?.map(toAttendeeOfOrder) }
      }
    },
    key: ({ activityUserId, applyOrderId }) => activityUserId || applyOrderId,
  })

  // While staff compare the guest with the open record, the next desk may check them in
  watch(
    () => attendees.rows,
    (rows) => {
      const now = rows.find(({ activityUserId }) => activityUserId === desk.person?.activityUserId)
      if (now) desk.person = now
    },
  )

  /** A guest as the backend knows them now; undefined where it can't say */
  async function lookUp({ activityUserId, mobile, contact }: SignGuest, at?: At) {
    const question = questionFor(mobile || contact)
    const found = await search(question, { page: 1, limit: 20 }, at).catch(() => undefined)
    return found?.list?.find((guest) => guest.activityUserId === activityUserId)
  }

  // Their list may be older: the next desk goes on checking guests in
  watch(
    () => desk.person?.activityUserId,
    async (id) => {
      const now = id && (await lookUp(desk.person!))
      if (now && desk.person?.activityUserId === id) desk.person = now
    },
  )

  /** Perhaps it was done, or a colleague was faster: the list under an open record shows what is true. */
  function recheck() {
    desk.person = undefined
    void desk.refresh()
  }

  /** Their badge was scanned, and that sign-in still waits: the code to sign them out with, so that it follows. */
  const codeToLeave = ({ qrCodeValue, activityUserId }: SignAttendee) =>
    [qrCodeValue, activityUserId].find((code) => offline.isBehind(desk.page.activityId, code, CHECK_OUT))

  const manualSign = useAction(
    async (guest: SignAttendee, type: SignType) => {
      if (type !== CHECK_OUT) stats.requireRunningPeriod()
      const place = await desk.venue.requirePlace(type === CHECK_OUT ? '签退' : '人工签到')
      if (!place) return
      if (!guest.activityUserId) throw new Error('缺少参会人标识')
      const code = await desk.turns.take(async () => {
        const code = type === CHECK_OUT ? codeToLeave(guest) : undefined
        if (!code) await signByHand(desk, guest.activityUserId, type, place.id)
        return code
      })
      if (code) {
        desk.person = undefined
        return void scans.add({ code, type, place })
      }
      void desk.refresh()
      toastSuccess(type === CHECK_OUT ? '签退成功' : '人工签到成功')
      desk.card = cardOfManual(guest, type, place, formatClock())
      desk.person = undefined
    },
    { failed: '操作失败', cut: 28, recheck, refused: recheck },
  )

  /** This guest's card no longer holds; anybody else's does. */
  function dropCard(activityUserId: string) {
    desk.signedHere.delete(activityUserId)
    const isTheirs = (card?: SignResultCard) => card?.guest?.activityUserId === activityUserId
    if (isTheirs(desk.card)) desk.card = undefined
    if (isTheirs(desk.covered)) desk.covered = undefined
  }

  const cancelSignRecord = useAction(
    async ({ signId, activityUserId, placeId }: SignCancelTarget) => {
      const { activityId, at } = desk.page
      const whom = { activityUserId: activityUserId || undefined, placeId: placeId || undefined }
      try {
        await desk.turns.take(() => cancelActivityUserSign({ activityId, signId, ...whom }, at))
      } catch (error) {
        if (isRefusal(error)) dropCard(activityUserId) // the other desk has taken it back
        throw error
      }
      toastSuccess('已撤销签到')
      if (desk.person?.activityUserId === activityUserId) desk.person = undefined
      dropCard(activityUserId)
      void desk.refresh()
    },
    {
      ask: ({ contact, placeId }) => ({
        title: '撤销签到记录',
        content: `确认撤销「${contact || '该参会人'}」在${placeId ? '当前会场' : '当前范围'}的签到记录？撤销后将恢复为未签到状态。`,
        tone: 'danger',
        confirmText: '确认撤销',
      }),
      failed: '撤销失败',
      cut: 28,
      recheck,
      refused: recheck,
    },
  )

  return reactive({
    keyword,
    attendees,
    lookUp,
    manualSign,
    cancelSignRecord,
  })
}

export type ManualDesk = ReturnType<typeof useManualDesk>
