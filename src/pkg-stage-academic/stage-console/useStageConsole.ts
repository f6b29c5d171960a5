import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { usePageTimer, usePageVisits } from '@/components/page/pageContext.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSiteBase } from '@/components/useSiteBase.ts'
import { inLine } from '@/services/api/options.ts'
import {
  buildStageCompliancePackUrl,
  getStageReviewLiveWall,
  listStageReviewConsents,
} from '@/services/api/stage.ts'
import { openOwnFile } from '@/services/files.ts'
import { parseHttpUrl } from '@/services/format/url.ts'
import { optionsOf } from '@/services/request.ts'
import { buildStageSubmitLink } from '@/services/siteLinks.ts'
import { toStageConsent, type StageConsentRecord } from '../experts/consents.ts'
import { rebaseOnSiteBase, toLiveWall, type LiveWallHall } from './liveWall.ts'
import { useLanConsole } from './useLanConsole.ts'
import { useStageCommand } from './useStageCommand.ts'

const REFRESH = 10_000
/** Countdowns from an older answer would look as if they were true */
const OLD = 30_000
/** Either way: the phone's clock may have been set right meanwhile */
const isOld = (time: number, now = Date.now()) => Math.abs(now - time) > OLD

export type StageTab = 'wall' | 'links' | 'consents'

/** The stage of a conference: what every hall shows, what speakers allow, and the way to each director. */
function createStageConsole() {
  const page = usePage({
    start() {
      void lan.probe()
      return reload()
    },
    show: watchWall,
    pull: reload,
  })
  const tab = ref<StageTab>('wall')

  // ---------- The wall ----------

  let askedAt = 0
  const wall = useLoad(
    async (activityId) => {
      askedAt = Date.now()
      if (!activityId) return toLiveWall({})
      // Whoever watches the halls must learn soon that nothing comes
      const { data = {} } = await getStageReviewLiveWall(activityId, optionsOf(page.at, inLine))
      return toLiveWall(data)
    },
    () => page.activityId,
  )
  /** What is under way may still answer, however often somebody looks, unless it was asked before the phone slept. */
  async function watchWall() {
    const isAsking = wall.reloading && !isOld(askedAt)
    if (page.ready && tab.value === 'wall' && !isAsking) await wall.reload({ quiet: true })
  }
  usePageTimer(REFRESH, watchWall)

  /** Out of sight the wall counts as old: a phone that wakes up first shows its last picture */
  const now = ref(Infinity)
  const tick = () => void (now.value = Date.now())
  usePageVisits({ show: tick, hide: () => void (now.value = Infinity) })
  usePageTimer(1000, tick)

  // ---------- What speakers allow ----------

  const consents = usePagedList({
    load: async () => {
      if (!page.activityId) return undefined
      const { data } = await listStageReviewConsents(page.activityId, undefined, page.at)
      return { list: data?.map(toStageConsent) }
    },
    key: ({ id }: StageConsentRecord) => id,
  })

  watch(tab, (now) => (now === 'consents' ? consents.reload({ quiet: true }) : watchWall()))

  // ---------- Links for speakers and foyers ----------

  const site = useSiteBase(() => page.ready && page.at)

  /** As the server sent it, a link may lead to another host: that serves only where the tenant's site can't be had. */
  function onSite(url: string) {
    if (site.value) return rebaseOnSiteBase(url, site.value)
    return site.state === 'failed' && parseHttpUrl(url) ? url : ''
  }
  const submitLink = computed(() => {
    const sent = onSite(wall.value?.publicSubmitUrl ?? '')
    return sent || (site.value && page.activityId ? buildStageSubmitLink(site.value, page.activityId) : '')
  })

  function reload() {
    if (site.state === 'failed') void site.reload({ quiet: true })
    return Promise.all([wall.reload(), consents.reload({ quiet: tab.value !== 'consents' })])
  }

  const lan = useLanConsole(page)
  const command = useStageCommand(page, wall)

  const downloadPack = () =>
    openOwnFile(
      buildStageCompliancePackUrl(page.activityId),
      `播控合规结案包_${page.activityId}.zip`,
      page.at,
    )

  return reactive({
    page,
    tab,
    wall,
    isWallOld: computed(() => isOld(wall.loadedAt, now.value)),
    consents,
    site,
    onSite,
    submitLink,
    lan,
    command,
    downloadPack,
    /** As the server lists them */
    halls: computed(() => wall.value?.halls ?? []),
    /** The hall whose run is being looked at */
    reviewed: shallowRef<LiveWallHall>(),
  })
}

export const { start: startStageConsole, use: useStageConsole } = sharedByPage(createStageConsole)
