import { onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { usePageVisits } from '@/components/page/pageContext.ts'
import { appVisible } from '@/platform/pages.ts'
import { scanSign } from '@/services/api/checkin.ts'
import { quietly } from '@/services/api/options.ts'
import { hostDialog } from '@/services/feedback.ts'
import { formatClock } from '@/services/format/date.ts'
import { isMobile, readMobile } from '@/services/format/mobile.ts'
import { ApiError, isRefusal } from '@/services/request.ts'
import { useOfflineCheckinStore, type HeldScan, type OfflineCheckinRecord } from '@/stores/offlineCheckin.ts'
import { useAnswers } from '../desk/useAnswers.ts'
import { useCodeIntake } from '../desk/useCodeIntake.ts'
import type { SignDesk } from './signDesk.ts'
import {
  cardOfKept,
  cardOfMissed,
  cardOfRefusal,
  cardOfReply,
  cardOfWait,
  type Scan,
  type SignResultCard,
  type SignType,
} from './signRules.ts'

const tones: Partial<Record<SignResultCard['kind'], 'success' | 'error'>> = {
  passed: 'success',
  left: 'success',
  refused: 'error',
}
const PATIENCE = 3000 // ms for a reply once the next guest has come; a scan that did arrive may be sent again

/** A code in, a clear answer out, whatever the network does. */
export function useScanDesk(desk: SignDesk) {
  const offline = useOfflineCheckinStore()
  const type = ref<SignType>(1)
  const continuous = ref(false)
  const typed = ref('')
  /** The result that stood there before the scanner opened: it isn't the next guest's */
  const seen = shallowRef<SignResultCard>()

  const intake = useCodeIntake<Scan>({
    listens: () => desk.page.ready,
    async admit(text) {
      desk.person = undefined
      if (desk.sheet !== 'scanner') desk.sheet = undefined
      const place = await desk.venue.requirePlace('扫码核销')
      const mobile = readMobile(text) // pasted out of a chat
      return place && { code: isMobile(mobile) ? mobile : text, type: type.value, place }
    },
    verify: verifyScanCode,
  })

  // ---------- Answers ----------

  /** Refusals go first, then the answer of whoever stands at the desk, then those of guests who have walked on. */
  function weight(card: SignResultCard) {
    if (card.kind === 'refused') return intake.isNewest(card.scan) ? 3 : 2
    if (intake.isNewest(card.scan) && card !== desk.covered) return 1
    const isTalking = desk.card?.kind === 'refused' && intake.isNewest(desk.card.scan)
    return isTalking ? -1 : 0
  }
  const answers = useAnswers<SignResultCard>(draw, weight)

  function draw(card: SignResultCard) {
    const before = desk.card
    const isHere = intake.isNewest(card.scan)
    if (!isHere && card.kind === 'checking') return // nobody waits there any more
    if (!before || intake.isNewest(before.scan)) desk.covered = before
    const isLate = !isHere && card.kind !== 'refused'
    card.late = isLate || card === desk.covered
    desk.card = card
    if (isLate) void uncover(card)
  }
  /** Else somebody else's green would stand for them. */
  const uncover = (late: SignResultCard) =>
    answers.show(() => {
      const { card, covered } = desk
      return card === late && covered && intake.isNewest(covered.scan) ? covered : undefined
    })

  /** Answers with the card that staff saw; with none when the page was closed before. */
  async function tell(card: () => SignResultCard) {
    const shown = await answers.show(card)
    if (shown) desk.tone(tones[shown.kind] ?? 'warning')
    return shown
  }

  async function verifyScanCode(scan: Scan) {
    const { code, type, place } = scan
    const time = formatClock()
    const copy = offline.hold(desk.page.activityId, code, type, place.id, desk.page.at)
    try {
      const question = desk.turns.take(() => ask(scan, copy), code)
      const reply = await answers.expect(question, cardOfWait(scan, time))
      const card = cardOfReply(scan, reply, time)
      const isCrowded = offline.isHeldUp(desk.page.activityId)
      copy.drop()
      if ((await tell(() => card)) && !isCrowded) void desk.refresh() // else the line is for those who wait
    } catch (error) {
      if (!isRefusal(error)) return keepUnanswered(scan, copy, error, time)
      const card = cardOfRefusal(scan, error.message, time)
      if (await tell(() => card)) copy.drop()
      else void copy.keep() // it goes out again, and shows up in the queue then
    }
  }

  async function keepUnanswered(scan: Scan, copy: HeldScan, error: unknown, time: string) {
    const record = await copy.keep()
    if (!(error instanceof ApiError)) throw error
    if (error.kind === 'auth') return // the login page opens
    kept.set(record.localId, undefined)
    // By the time it's read, the queue may have its answer
    const card = await tell(() => cardOfKept(scan, offline.find(record.localId) ?? record, offline, time))
    kept.set(record.localId, card)
  }

  // ---------- Questions ----------

  const noAnswer = () => new ApiError('', { kind: 'transport' })

  /** Without an answer the scan is kept before this ends: the same guest's next one has to follow it. */
  async function ask(scan: Scan, copy: HeldScan) {
    const { code: scanCode, type, place, force = false } = scan
    const { activityId, at } = desk.page
    try {
      if (offline.isBehind(activityId, scanCode, type)) throw noAnswer()
      const question = { activityId, scanCode, type, placeId: place.id || undefined, force }
      return await inTime(scan, scanSign(question, quietly(at)))
    } catch (error) {
      if (!isRefusal(error)) void copy.keep()
      throw error
    }
  }

  /** A guest who has walked on has an answer soon, if only that the scan is kept. */
  const inTime = <Reply>(scan: Scan, reply: Promise<Reply>) =>
    new Promise<Reply>((resolve, reject) => {
      const giveUp = () => reject(noAnswer())
      const stop = watch(
        () => intake.isNewest(scan),
        (isHere) => isHere || setTimeout(giveUp, PATIENCE),
        { immediate: true },
      )
      reply.then(resolve, reject).finally(stop)
    })

  // ---------- The offline queue ----------

  /** While the card of a kept scan stands, it says what becomes of it. */
  function followKept(record?: OfflineCheckinRecord) {
    const { card } = desk
    if (!card?.keptAs) return
    if (!record) return void (desk.card = undefined) // taken out of the queue
    const now = cardOfKept(card.scan, record, offline, card.time)
    if (now.kind === card.kind) return
    if (now.kind !== 'refused') return draw(now) // within the card's time: others wait
    answers.put(now)
    desk.tone('error')
  }
  watch(() => (desk.card?.keptAs ? offline.find(desk.card.keptAs) : undefined), followKept)

  /** Scans in the queue by their id there, with their card once it was shown */
  const kept = new Map<string, SignResultCard | undefined>()
  const missed: SignResultCard[] = []

  /** Whoever is refused after their card has gone gets it back, in red. */
  function recall(record: OfflineCheckinRecord) {
    const card = kept.get(record.localId)
    if (card && desk.card?.keptAs !== record.localId) {
      missed.push(cardOfKept(card.scan, record, offline, card.time))
      if (missed.length === 1) void tell(() => cardOfMissed(missed)).then(() => missed.splice(0))
    }
    return kept.has(record.localId)
  }
  const forget = () => (offline.tellDesk = undefined)
  usePageVisits({
    show: () => (offline.tellDesk = recall),
    hide: () => appVisible.value && forget(), // in a pocket, the card waits
  })
  onBeforeUnmount(forget)

  // ---------- Ways in ----------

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
    waiting: intake.waiting,
    handleScannedCode: intake.read,
    add: intake.add,
    openScanner,
    submitTyped,
    force,
  })
}

export type ScanDesk = ReturnType<typeof useScanDesk>
