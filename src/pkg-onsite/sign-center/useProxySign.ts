import { reactive, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { once } from '@/services/api/options.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { optionsOf } from '@/services/request.ts'
import { CHECK_IN } from '@/services/tables/signs.ts'
import { signByHand, type SignDesk, type SignGuest } from './signDesk.ts'
import type { ManualDesk } from './useManualDesk.ts'
import type { SignStatsState } from './useSignStats.ts'

const TWICE = 700 // ms in which a finger taps once more by mistake
const GLANCE = 400 // ms to see that a list has moved
const PATIENCE = 1000 // ms for the list; then the next guest's turn comes
const briefly = { ...once, timeout: 3000 } // whoever stands there waits

/** open: it may be pressed. old: not before the list is read anew. done: checked in here, whatever that says */
export type ProxyState = 'open' | 'busy' | 'done' | 'old'

/** 「代签」: checks guests in from the lists of those who are missing. */
export function useProxySign(desk: SignDesk, stats: SignStatsState, manual: ManualDesk) {
  const { signedHere } = desk

  /** Guests who are being checked in, until there is a new list */
  const quickSigning = reactive(new Set<string>())
  /** Without a line the old one stays: nobody is checked in from it twice. */
  async function newList(list: { stale: boolean }) {
    await desk.refresh()
    const isOld = () => stats.load.stale || list.stale
    if (isOld()) await new Promise((resolve) => watch(isOld, resolve, { once: true }))
  }

  /** How 「代签」 stands for a guest whom a list names as missing: a hall's, or the figures' */
  function stateOf({ activityUserId }: SignGuest, hallId = '', isOld = false): ProxyState {
    const knownTo = signedHere.get(activityUserId)
    if (knownTo && !knownTo.has(hallId)) return 'done'
    if (quickSigning.has(activityUserId)) return 'busy'
    return isOld ? 'old' : 'open'
  }

  // ---------- The lists ----------

  /**
   * Between two periods, or in another venue's hall, a check-in doesn't count: the list goes on naming them. One that
   * names them again has learnt that it was taken back.
   */
  function follow(missing: () => readonly SignGuest[] | undefined, hallId = () => '') {
    watch(missing, (list) => {
      if (!list) return
      const named = new Set(list.map(({ activityUserId }) => activityUserId))
      for (const [id, knownTo] of signedHere)
        if (!named.has(id)) knownTo.add(hallId())
        else if (knownTo.has(hallId())) signedHere.delete(id)
    })
  }
  watch([() => stats.periodKey, () => desk.venue.id], () => signedHere.clear())
  watch(
    () => stats.running?.key,
    (begun) => begun && signedHere.clear(),
  )

  /** A tap before that was meant for whoever stood there before the list moved under the finger */
  let heardFrom = 0
  const hearFrom = (time: number) => (heardFrom = Math.max(heardFrom, time))
  /** Lists that have moved, but not on the screen yet: a hall takes its time to be drawn */
  let unseen = 0
  const guardTaps = (list: () => readonly SignGuest[] | undefined) =>
    watch(
      () =>
        list()
          ?.map(({ activityUserId }) => activityUserId)
          .join(),
      async (_, before) => {
        if (!before) return
        unseen++
        await nextFrame()
        await nextFrame() // by now the first one shows
        unseen--
        hearFrom(performance.now() + GLANCE)
      },
    )

  const missingVips = () => stats.figures?.seatOverview.unarrivedVips
  follow(missingVips)
  guardTaps(missingVips)

  // ---------- A check-in ----------

  /** `list`: the one that was tapped, if not the figures'. */
  const quickProxySign = useAction(
    async (guest: SignGuest, list: { stale: boolean } = stats.load) => {
      const { activityUserId, contact } = guest
      const tappedAt = performance.now()
      if (!activityUserId || unseen || tappedAt < heardFrom) return false
      stats.requireRunningPeriod()
      const place = await desk.venue.requirePlace('一键代签')
      if (!place) return false
      quickSigning.add(activityUserId)
      const known = stats.isBetween ? await manual.lookUp(guest, optionsOf(desk.page.at, briefly)) : undefined
      if (known?.signed) {
        quickSigning.delete(activityUserId)
        desk.person = known // staff decide
        return false
      }
      const signed = signByHand(desk, activityUserId, CHECK_IN, place.id)
      const listed = signed
        .catch(() => {})
        .then(() => newList(list))
        .then(() => quickSigning.delete(activityUserId))
      hearFrom(tappedAt + TWICE)
      await signed
      toastSuccess(`已为「${contact || '嘉宾'}」代签`)
      await Promise.race([listed, new Promise((resolve) => setTimeout(resolve, PATIENCE))])
    },
    { failed: '一键代签失败', recheck: desk.refresh, refused: desk.refresh },
  )

  return { stateOf, quickProxySign, follow, guardTaps }
}

const nextFrame = () => new Promise(requestAnimationFrame)

export type ProxySign = ReturnType<typeof useProxySign>
