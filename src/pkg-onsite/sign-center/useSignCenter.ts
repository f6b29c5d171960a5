/*
 * Joins the parts of the check-in page into one state object. The venue comes first, then the
 * figures asked for it, then the desk object that the scan, manual, ledger, badge, proxy and
 * heatmap parts share and change. Opening restores or loads the venues, and then fetches the
 * figures, whatever list is on screen, and the geofence. Afterwards a change of venue, tab or
 * period, the timer and a finished offline run each fetch what they affect.
 */
import { computed, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { usePageTimer } from '@/components/page/pageContext.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { playScanTone } from '@/platform/sound.ts'
import { readText, writeText } from '@/platform/storage.ts'
import { toastInfo, toastSuccess } from '@/services/feedback.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { coalesce } from '../desk/coalesce.ts'
import { closePrinter } from '../desk/printBadge.ts'
import { useTurns } from '@/components/useTurns.ts'
import type { SignDesk } from './signDesk.ts'
import type { SignAttendee } from './signRecords.ts'
import { emptyLedgerFilter, guestName, type SignResultCard } from './signRules.ts'
import { useBadgePrint } from './useBadgePrint.ts'
import { useHeatmap } from './useHeatmap.ts'
import { useManualDesk } from './useManualDesk.ts'
import { useProxySign } from './useProxySign.ts'
import { useScanDesk } from './useScanDesk.ts'
import { useSignLedger } from './useSignLedger.ts'
import { useSignStats } from './useSignStats.ts'
import { useSignVenue } from './useSignVenue.ts'
import { useUnsignedList } from './useUnsignedList.ts'

const SOUND = 'kzn_mobile_sign_sound_on'
const REFRESH = 15_000

export type SignCenterTab = 'scan' | 'dashboard' | 'heatmap' | 'logs' | 'config'
const tabs: readonly string[] = ['scan', 'dashboard', 'heatmap', 'logs', 'config'] satisfies SignCenterTab[]

/** The check-in page: joins its parts, and keeps them up to date. */
function createSignCenter() {
  const offline = useOfflineCheckinStore()
  // initSignCenter is hoisted and the other callbacks are arrows, so they may name desk and
  // currentList ahead of their declarations. They work only once the setup below has run.
  const page = usePage({
    start: initSignCenter,
    show: () => desk.refresh(), // the next desk goes on checking guests in
    pull: () => reloadSignCenter(),
    reachBottom: () => currentList()?.more(),
  })

  // A query of tab=logs opens that tab, while a missing or unknown name falls back to scan. The
  // includes check is what makes the cast hold.
  const asked = page.query.tab ?? ''
  const tab = ref(tabs.includes(asked) ? (asked as SignCenterTab) : 'scan')
  const deskMode = ref<'scan' | 'manual'>('scan')
  const logsView = ref<'signed' | 'unsigned'>('signed')

  const venue = useSignVenue(page)
  const stats = useSignStats(page, venue)

  // Only a stored '0' mutes, so a device with nothing stored starts with sound.
  const soundOn = ref(readText(SOUND) !== '0')
  // reactive unwraps the refs inside, so the parts write desk.person without .value. card, covered
  // and person are shallow: replace them whole, because a change to a field within them updates
  // nothing on screen.
  const desk = reactive({
    page,
    venue,
    turns: useTurns(),
    card: shallowRef<SignResultCard>(),
    covered: shallowRef<SignResultCard>(),
    person: shallowRef<SignAttendee>(),
    signedHere: reactive(new Map<string, Set<string>>()),
    sheet: ref<SignDesk['sheet']>(),
    tone: (kind: Parameters<typeof playScanTone>[0]) => void (soundOn.value && playScanTone(kind)),
    refresh: coalesce(() => reloadSignCenter({ quiet: true })),
  })
  // The order of these lines is bound: manual takes scan, proxy takes manual, and heatmap takes
  // proxy.
  const scan = useScanDesk(desk)
  const manual = useManualDesk(desk, stats, scan)
  const ledger = useSignLedger(desk, stats)
  const badges = useBadgePrint(desk)
  const proxy = useProxySign(desk, stats, manual)
  const heatmap = useHeatmap(desk, proxy)
  // A function, so each request reads the venue, period and keyword of that moment. The keyword is
  // the ledger's own, which lets one search serve both the signed and the unsigned list.
  const unsigned = useUnsignedList(page, () => ({
    activityId: page.activityId,
    placeId: venue.id,
    periodKey: stats.periodKey,
    keyword: ledger.filter.keyword.trim(),
  }))

  const mayPrint = computed(() => page.may('onsite_sign:badge'))
  const mayReport = computed(() => page.may('onsite_sign:exception'))

  // ---------- Loading ----------

  let started = false

  async function initSignCenter() {
    // With a stored list the page opens at once, and the backend's answer follows behind. Without
    // one it waits, since the figures are asked for by venue. A failed load doesn't stop the
    // opening, because the venue part catches it.
    const known = venue.restore()
    const places = venue.load()
    if (!known) await places
    started = true
    // A code handed over by the page before waits until the venue step is done. It isn't awaited
    // itself, so the figures load alongside.
    if (page.handed.scanCode) void scan.handleScannedCode(page.handed.scanCode)
    if (mayPrint.value) void badges.template.reload({ quiet: true })
    await Promise.all([reloadSignCenter({ quiet: true }), stats.location.reload({ quiet: true })])
  }

  // Undefined on the dashboard, on config and at the scan desk, where callers have no list to
  // reload.
  const onScreen = () => (tab.value === 'heatmap' ? heatmap : currentList())
  const reloadList = () => onScreen()?.reload()

  /** The figures, and the list or hall on screen. The missing stand beside the number of check-ins. */
  const reloadSignCenter = (how?: { quiet: boolean }) =>
    Promise.all([
      stats.load.reload(how),
      onScreen()?.reload(how),
      onScreen() === unsigned && ledger.records.reload({ quiet: true }),
      readFence(),
    ])
  /** Once more, if it couldn't be read */
  const readFence = () => stats.location.stale && stats.location.reload({ quiet: true })

  // Kept apart from onScreen because reaching the bottom calls more() on the result, which is
  // meant for lists and not for the heatmap.
  function currentList() {
    if (tab.value === 'logs') return logsView.value === 'signed' ? ledger.records : unsigned
    if (tab.value === 'scan' && deskMode.value === 'manual') return manual.attendees
  }

  // Until started is set, a change of venue fetches nothing, as the opening does its own loading.
  watch(
    () => venue.id,
    () => started && reloadSignCenter(),
  )
  // Only the list is reloaded, because the stats part fetches its figures itself when the period
  // changes. Several changes in one tick, such as the tab and logsView set by drill, run this
  // once.
  watch([tab, deskMode, logsView, () => stats.periodKey, () => stats.isBetween], reloadList)
  watch(tab, (now) => now === 'dashboard' && stats.load.reload({ quiet: true }))

  const autoRefresh = ref(true)
  /** The figures alone: an unfolded list would take the line that the scans need */
  usePageTimer(REFRESH, async () => {
    // A tick that finds the desk busy is dropped and not made up for; the next one tries again.
    if (!autoRefresh.value || !page.ready || desk.turns.busy) return
    await Promise.all([
      stats.load.reload({ quiet: true }),
      tab.value === 'heatmap' && heatmap.refresh(),
      readFence(),
    ])
  })

  // While staff compare somebody missing with the open record, the next desk may check them in
  watch(
    () => unsigned.loadedAt,
    () => {
      // desk.person is shared with the other parts, so it is cleared here only while the missing
      // list is on screen.
      const guest = onScreen() === unsigned ? desk.person : undefined
      if (!guest || unsigned.rows.some(({ activityUserId }) => activityUserId === guest.activityUserId))
        return
      desk.person = undefined
      toastInfo(`「${guestName(guest.contact)}」已不在未签名单中`)
    },
  )

  // A run with 3 synced and 1 conflict refreshes the page; one that failed, or that settled
  // nothing, doesn't.
  watch(
    () => offline.lastRun,
    (run) => {
      // While a busy backend takes them one by one, the line is theirs
      if (run && !run.failure && run.synced + run.conflicts > 0) void desk.refresh()
    },
  )
  onBeforeUnmount(closePrinter)

  // ---------- Switches ----------

  function toggleSignSound() {
    soundOn.value = !soundOn.value
    writeText(SOUND, soundOn.value ? '1' : '0')
    toastInfo(soundOn.value ? '已开启扫码音效与震动' : '已静音')
  }

  function toggleAutoRefresh() {
    autoRefresh.value = !autoRefresh.value
    if (autoRefresh.value) toastSuccess('已开启 15 秒自动刷新')
    else toastInfo('已暂停自动刷新')
  }

  // Starts from an empty filter, so conditions set earlier, the keyword included, can't narrow the
  // result. The filter is filled before the tab changes, so the list that the watcher then loads
  // already uses it.
  function drill(filter: Partial<typeof ledger.filter>) {
    Object.assign(ledger.filter, emptyLedgerFilter(), filter)
    ledger.filterOpen = true
    logsView.value = 'signed'
    tab.value = 'logs'
  }

  // A card without a guest, or with a guest whose contact is empty, puts the scanned code in place
  // of the name, so the report still says what was scanned.
  function reportSignException({ guest, scan }: SignResultCard) {
    push(addressOf('pkg-onsite/exception-event/index', { activityId: page.activityId }), {
      presetType: '签到异常',
      relatedName: guest?.contact || scan.code,
      relatedMobile: guest?.mobile ?? '',
    })
  }

  return reactive({
    page,
    tab,
    deskMode,
    logsView,
    desk,
    venue,
    stats,
    scan,
    manual,
    proxy,
    ledger,
    unsigned,
    heatmap,
    mayPrint,
    mayReport,
    soundOn,
    autoRefresh,
    toggleSignSound,
    toggleAutoRefresh,
    printBadge: badges.printBadgeFromResult,
    reloadList,
    drill,
    reportSignException,
  })
}

/**
 * The fence and tile parts get page, venue and stats through useSignCenter and don't build their
 * own.
 */
export const { start: startSignCenter, use: useSignCenter } = sharedByPage(createSignCenter)
