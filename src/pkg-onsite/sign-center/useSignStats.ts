import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getSignLocationConfig, getSignStats, type SignLocationReply } from '@/services/api/checkin.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { isOne } from '@/services/format/record.ts'
import { toSignStats, type SignPeriod } from './signRecords.ts'
import type { SignVenue } from './useSignVenue.ts'

/** The figures of the venue and period that are chosen, and the geofence of the header. */
export function useSignStats(page: PageState, venue: SignVenue) {
  /** They stay while figures load, so that the page doesn't jump */
  const periods = shallowRef<SignPeriod[]>([])
  const periodKey = ref('')
  /** The page chooses once, as it opens; then only staff do: nobody exports another period than they think */
  let isChosen = false
  const period = computed(() => periods.value.find(({ key }) => key === periodKey.value))
  /** What a check-in counts for now */
  const running = computed(() => periods.value.find(({ status }) => status === 'active'))
  /** The same, where it isn't the period on screen */
  const other = computed(() => (period.value && period.value.status !== 'active' ? running.value : undefined))
  /** Before, between and after them, a check-in counts for none: whoever has come would pass for missing in each */
  const isBetween = computed(() => periods.value.length > 0 && !running.value)
  /** Before somebody is checked in from a list: on another period's, whoever has come since passes for missing. */
  function requireRunningPeriod() {
    if (other.value) throw new Outdated(`「${other.value.label}」已开始，请先切换`)
  }

  const load = useLoad(
    async ({ activityId, placeId }) => {
      const { startTime, endTime } = period.value ?? {}
      return toSignStats(await getSignStats({ activityId, placeId, startTime, endTime }, page.at))
    },
    () => ({ activityId: page.activityId, placeId: venue.id }),
  )

  watch(
    () => load.value,
    (stats) => stats && takePeriods(stats.periods),
  )

  function takePeriods(list: SignPeriod[]) {
    const before = periodKey.value
    periods.value = list
    const first = (wanted: SignPeriod['status']) => list.find(({ status }) => status === wanted)
    // Between two, and before a second day's first: the one that guests come for
    const now = isChosen ? period.value : (first('active') ?? first('upcoming') ?? list[0])
    isChosen ||= !!now
    periodKey.value = now?.key ?? ''
    if (periodKey.value === before) return
    load.clear() // they are another period's figures
    void load.reload({ quiet: true })
  }

  async function selectSignPeriod(key: string) {
    if (key === periodKey.value) return
    periodKey.value = key
    load.clear() // no old figures under the new name
    await load.reload()
  }

  // ---------- Geofence ----------

  const location = useLoad(() => getSignLocationConfig(page.activityId, page.at))

  const fence = computed(() => {
    const known: SignLocationReply = (!location.stale && location.value) || {}
    const { signLocationEnabled, signRadius, signAddress, signPlaceConfigs } = known
    return {
      /** Until then it may be on or off */
      isKnown: !location.stale && location.state === 'filled',
      enabled: isOne(signLocationEnabled),
      radius: toNumberOr(signRadius, 0) || 300,
      address: (signAddress ?? '').trim(),
      /** A venue may have its own */
      here: signPlaceConfigs?.find(
        (place) => venue.id && normalizeId(place.placeId) === venue.id && isOne(place.overrideEnabled),
      ),
    }
  })
  const fenceText = computed(() => {
    const { here, radius, address } = fence.value
    const where = here?.address || address
    return `已开启地理围栏（半径 ${here?.radius || radius}m${where && ` · ${where}`}）`
  })

  return reactive({
    load,
    figures: computed(() => load.value),
    periods,
    period,
    running,
    isBetween,
    other,
    requireRunningPeriod,
    periodKey,
    selectSignPeriod,
    fence,
    fenceText,
    location,
  })
}

export type SignStatsState = ReturnType<typeof useSignStats>
