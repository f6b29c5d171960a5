import { reactive, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { CHECK_IN } from '@/services/tables/signs.ts'
import { signByHand, type SignDesk } from './signDesk.ts'
import type { SignAttendee } from './signRecords.ts'
import type { SignStatsState } from './useSignStats.ts'

const TWICE = 700 // ms in which a finger taps once more by mistake
const GLANCE = 400 // ms to see that a list has moved
const PATIENCE = 1000 // ms for the list; then the next guest's turn comes

type Guest = Pick<SignAttendee, 'activityUserId' | 'contact'>

/** 「代签」: checks guests in from a list of missing VIPs. */
export function useProxySign(desk: SignDesk, stats: SignStatsState) {
  const missing = () => stats.figures?.seatOverview.unarrivedVips

  /** Guests who are being checked in, until there is a new list */
  const quickSigning = reactive(new Set<string>())
  /** Without a line the old one stays: nobody is checked in from it twice. */
  async function newList(list: { stale: boolean }) {
    await desk.refresh()
    const isOld = () => stats.load.stale || list.stale
    if (isOld()) await new Promise((resolve) => watch(isOld, resolve, { once: true }))
  }

  /** A tap before that was meant for whoever stood there before the list moved under the finger */
  let heardFrom = 0
  const hearFrom = (time: number) => (heardFrom = Math.max(heardFrom, time))
  const guardTaps = (list: () => Guest[] | undefined) =>
    watch(
      () =>
        list()
          ?.map(({ activityUserId }) => activityUserId)
          .join(),
      (_, before) => before && hearFrom(performance.now() + GLANCE),
    )
  guardTaps(missing)

  // Between two periods a check-in counts for none: the list goes on naming whoever has come
  const { signedHere } = desk
  watch(missing, (list) => {
    const isNamed = (id: string) => list?.some(({ activityUserId }) => activityUserId === id)
    if (list) for (const id of signedHere) if (!isNamed(id)) signedHere.delete(id)
  })
  watch([() => stats.periodKey, () => desk.venue.id], () => signedHere.clear())
  watch(
    () => stats.running?.key,
    (begun) => begun && signedHere.clear(),
  )

  /** `list` is the one that was tapped, if not the figures'. */
  const quickProxySign = useAction(
    async ({ activityUserId, contact }: Guest, list: { stale: boolean } = stats.load) => {
      const tappedAt = performance.now()
      if (!activityUserId || tappedAt < heardFrom) return false
      stats.requireRunningPeriod()
      const place = await desk.venue.requirePlace('一键代签')
      if (!place) return false
      quickSigning.add(activityUserId)
      const signed = signByHand(desk, activityUserId, CHECK_IN, place.id)
      const listed = signed
        .catch(() => {})
        .then(() => newList(list))
        .then(() => quickSigning.delete(activityUserId))
      hearFrom(tappedAt + TWICE)
      await signed
      signedHere.add(activityUserId)
      toastSuccess(`已为「${contact || '嘉宾'}」代签`)
      await Promise.race([listed, new Promise((resolve) => setTimeout(resolve, PATIENCE))])
    },
    { failed: '一键代签失败', recheck: desk.refresh, refused: desk.refresh },
  )

  return { quickSigning, quickProxySign, guardTaps }
}

export type ProxySign = ReturnType<typeof useProxySign>
