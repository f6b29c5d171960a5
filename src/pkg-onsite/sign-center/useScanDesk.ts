import { onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { appVisible } from '@/platform/pages.ts'
import { scanSign } from '@/services/api/checkin.ts'
import { hideHostToast, hostDialog, toastWarning } from '@/services/feedback.ts'
import { formatClock } from '@/services/format/date.ts'
import { ApiError, isOutage } from '@/services/request.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { useCodeIntake } from '../desk/useCodeIntake.ts'
import type { SignDesk } from './signDesk.ts'
import {
  cardOfKept,
  cardOfRefusal,
  cardOfReply,
  cardOfWait,
  type Scan,
  type SignResultCard,
  type SignType,
} from './signRules.ts'

const PATIENCE = 8000 // ms that a guest waits for the server; a scan that did arrive may be sent again
const OUTAGE = 3000 // ms, while earlier scans still wait for the network: the queue at the door grows
const SLOW = 400 // ms after which a reply is late enough to say so
const GLANCE = 1500 // ms that every result stays on screen

/** A code in, a clear answer out, whatever the network does. */
export function useScanDesk(desk: SignDesk) {
  const offline = useOfflineCheckinStore()
  const type = ref<SignType>(1)
  const continuous = ref(false)
  const typed = ref('')
  /** The result that stood there before the scanner opened: it isn't the next guest's */
  const seen = shallowRef<SignResultCard>()

  const intake = useCodeIntake<Scan>({
    turns: desk.turns,
    listens: () => desk.page.ready,
    async admit(code) {
      desk.person = undefined
      if (desk.sheet !== 'scanner') desk.sheet = undefined
      if (!desk.page.activityId) {
        desk.tone('warning')
        return void toastWarning('未识别到所属会议，请先进入具体会议工作台再扫码', 2600)
      }
      const place = await desk.venue.requirePlace('扫码核销')
      return place && { code, type: type.value, place }
    },
    verify: verifyScanCode,
  })

  let shownAt = 0
  function show(card: SignResultCard) {
    hideHostToast() // nothing covers the answer
    desk.card = card
    shownAt = Date.now()
  }

  async function verifyScanCode(scan: Scan) {
    const { code, type, place, force = false } = scan
    const time = formatClock()
    // The card of the guest before must not stand for this one
    const late = setTimeout(() => show(cardOfWait(scan, time)), Math.max(SLOW, shownAt + GLANCE - Date.now()))
    try {
      const reply = await scanSign(
        { activityId: desk.page.activityId, scanCode: code, type, placeId: place.id || undefined, force },
        { silentError: true, timeout: offline.pendingCount ? OUTAGE : PATIENCE },
      ).finally(() => clearTimeout(late))
      show(cardOfReply(scan, reply, time))
      desk.tone(reply.alreadySigned ? 'warning' : 'success')
      void desk.refresh()
    } catch (error) {
      if (!(error instanceof ApiError)) throw error
      if (error.kind === 'auth') return void (await keepWaiting(scan)) // the login page opens
      if (isOutage(error)) {
        const last = await keepWaiting(scan)
        show(cardOfKept(last!, offline.pendingCount, time))
        return desk.tone('warning')
      }
      show(cardOfRefusal(scan, error.message, time))
      desk.tone('error')
    }
  }

  /** Into the offline queue, without a request for each. Answers the last. */
  async function keepWaiting(unanswered?: Scan) {
    const scans = [unanswered, ...intake.takeWaiting()].filter((scan) => scan !== undefined)
    // All at once: the app may be closing
    await Promise.all(
      scans.map(({ code, type, place }) => offline.enqueue(desk.page.activityId, code, type, place.id)),
    )
    return scans.at(-1)
  }

  // Perhaps the app is about to be closed, and nobody hears the answer
  watch(appVisible, (visible) => visible || void keepWaiting(intake.current()))
  onBeforeUnmount(async () => {
    await keepWaiting()
    void offline.syncPending()
  })

  async function openScanner() {
    if (!(await desk.venue.requirePlace('扫码核销'))) return
    seen.value = desk.card
    desk.sheet = 'scanner'
  }

  async function submitTyped() {
    const code = typed.value.trim()
    if (!code || !(await desk.venue.requirePlace('核销'))) return
    if (typed.value.trim() === code) typed.value = ''
    await intake.read(code)
  }

  async function force(scan: Scan) {
    const question = {
      title: '强制再次签到',
      content: '该参会人已完成签到，确认强制补录一次新的签到记录？',
      confirmText: '确认强签',
    }
    if (await hostDialog.confirm(question)) await intake.add({ ...scan, force: true })
  }

  return reactive({
    type,
    continuous,
    typed,
    seen,
    handleScannedCode: intake.read,
    openScanner,
    submitTyped,
    force,
  })
}
