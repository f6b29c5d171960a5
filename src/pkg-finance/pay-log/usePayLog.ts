/*
 * Holds the state behind the payment log: a filter, a clearing rule and a tab, from which the
 * questions for the list, the sums and the daily batches are built. Actions write that state first
 * and then reload, which asks for the sums and for whichever of list or batches is showing. At the
 * start the account's fee rate is fetched before the first figures, because the rate goes along
 * with their questions. The detail and export helpers work on the same rule object, so they see a
 * changed rate or settle mode without being told.
 */
import { computed, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listActivities } from '@/services/api/activities.ts'
import { exactTenant } from '@/services/api/options.ts'
import { getPayLogDailySummary, getPayLogStats, pagePayLogs } from '@/services/api/payLogs.ts'
import { getWxAccountInfo } from '@/services/api/tenants.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toPayLog, type PayLog } from './payLog.ts'
import {
  daysOf,
  isNarrowed,
  matches,
  newFilter,
  payViews,
  queryOfFilter,
  searchOf,
  withDay,
  type ClearingRule,
  type Days,
  type PayLogFilter,
  type Period,
} from './payLogFilter.ts'
import { toBatch, toPayLogStats, USUAL_RATE } from './payLogMoney.ts'
import { usePayLogDetail } from './usePayLogDetail.ts'
import { usePayLogExport } from './usePayLogExport.ts'

/** As a choice, with the fee rate that it may have of its own */
const toConference = (row: Row) => {
  const id = normalizeId(row.id)
  // A missing rate has to stay undefined rather than become 0: 0 is a real rate, free of charge,
  // and pickConference falls back to the current rate only on null or undefined.
  return {
    value: id,
    label: textOf(row.name) || `会议 #${id}`,
    desc: `#${id}`,
    feeRate: toNumberOr(row.feeRate, undefined),
  }
}

type Tab = 'list' | 'batch'

/** What attendees paid, in one conference or in a whole account, and when it reaches the bank. */
function createPayLog() {
  const auth = useAuthStore()
  const page = usePage({
    currentConference: false,
    start,
    pull: () => reload(),
    show: () => reload({ quiet: true }), // a dossier may have refunded somebody, or a new day begun
    // Only the list comes in parts; the batches arrive in one reply.
    reachBottom: () => tab.value === 'list' && list.more(),
  })
  /** "ALL": of every account */
  const at = computed(() => (page.ofConference ? page.at : auth.activeAppid))

  // ---------- The question ----------

  const tab = ref<Tab>(['batch', 'daily'].includes(textOf(page.query.tab).toLowerCase()) ? 'batch' : 'list')
  const filter = reactive(newFilter())
  /** A search counts once it's sent */
  const typed = ref('')
  // Passed on as this very object to the detail helper and the exports, so change its fields and
  // never replace it.
  const rule = reactive<ClearingRule>({ settleMode: 'T1', feeRate: USUAL_RATE })

  // The common part of the questions. A conference given by the page wins over one picked in the
  // filter. With LAST_7_DAYS on 2027-03-10, startDate is "2027-03-04 00:00:00" and endDate
  // "2027-03-10 23:59:59".
  const asked = () => {
    const activityId = page.activityId || filter.activityId
    return { at: at.value, ...queryOfFilter({ ...filter, activityId }, rule) }
  }

  // Adds the view and the search. The PENDING view becomes viewType "ALL" with status "PENDING". A
  // typed name ends up in `local`, while an order number of ten or more characters becomes
  // `keyword`.
  const askedOfList = () => ({
    ...asked(),
    ...payViews.find(({ value }) => value === filter.view)!.asks,
    ...searchOf(filter.text),
  })

  const list = usePagedList({
    question: askedOfList,
    // `local` is taken out of the query because the server isn't asked for it. Such a search
    // fetches one page of 100 entries and sifts them here; it ignores `part`, so hasMore must be
    // false or the same entries would be fetched again.
    async load(part, { at, local, ...query }) {
      const { page } = await pagePayLogs({ ...query, ...(local ? { page: 1, limit: 100 } : part) }, at)
      const logs = rowsOf(page?.list).map(toPayLog)
      if (local) return { list: logs.filter((log) => matches(log, local)), hasMore: false }
      return { list: logs, totalCount: page?.totalCount }
    },
    key: ({ id }: PayLog) => id,
  })
  // The sums follow the keyword, but neither the view nor a local search: while a name is looked
  // for, they still cover everything that the other choices let through.
  const stats = useLoad(
    async ({ at, ...query }) => {
      const reply = await getPayLogStats(query, at)
      return toPayLogStats(reply.stats ?? reply.data ?? {})
    },
    () => ({ ...asked(), keyword: searchOf(filter.text).keyword }),
  )
  const batches = useLoad(async ({ at, ...query }) => {
    const { data } = await getPayLogDailySummary(query, at)
    return rowsOf(data?.list).map(toBatch)
  }, asked)

  // The sums are reloaded quietly whatever the caller wants; `how` applies only to the tab that
  // shows. The other tab isn't asked, which is why show() reloads on switching.
  const reload = (how?: { quiet: boolean }) =>
    Promise.all([
      stats.reload({ quiet: true }),
      tab.value === 'list' ? list.reload(how) : batches.reload(how),
    ])

  function show(wanted: Tab) {
    tab.value = wanted
    return reload()
  }
  function narrow(change: Partial<PayLogFilter>) {
    Object.assign(filter, change)
    return reload()
  }
  function search() {
    filter.text = typed.value
    return show(typed.value ? 'list' : tab.value) // the days stay in sight when a search is taken back
  }
  // Puts every filter field back, but leaves the clearing rule and the tab alone.
  function clear() {
    typed.value = ''
    return narrow(newFilter())
  }
  function setRule(change: Partial<ClearingRule>) {
    Object.assign(rule, change)
    return reload()
  }

  // ---------- Days ----------

  const days = () => daysOf(filter)
  // CUSTOM starts from the days in force, so moving from THIS_MONTH keeps that month's days. From
  // ALL, which has none, it starts with the last seven. Other periods empty from and to, as
  // leftovers would make isNarrowed true even for ALL.
  function showPeriod(period: Period) {
    if (period !== 'CUSTOM') return narrow({ period, from: '', to: '' })
    const chosen = days().from ? days() : daysOf({ ...filter, period: 'LAST_7_DAYS' })
    return narrow({ period, ...chosen })
  }
  /** A day that is taken out leaves that end open. */
  const pickDay = (end: keyof Days, day: string) => narrow(withDay(filter, end, day))
  // Writes the filter directly instead of calling narrow, so that show() does the only reload.
  function showDays({ from, to }: Days) {
    Object.assign(filter, { period: 'CUSTOM', from, to })
    return show('list')
  }
  const isOnly = (day: string) => days().from === day && days().to === day
  // Choosing the one day that already shows goes back to all days; another day replaces the range.
  const toggleDay = (day: string) => (isOnly(day) ? showPeriod('ALL') : showDays({ from: day, to: day }))

  // ---------- Whose payments ----------

  const conferences = useLoad(
    ({ at }) =>
      readAll(
        async (part) => {
          // A reply may hold its rows in `page` or directly in `list`; both are brought into one
          // shape for readAll.
          const { page, list } = await listActivities(part, exactTenant(at))
          const found = page ?? { list }
          return { ...found, list: rowsOf(found.list).map(toConference) }
        },
        ({ value }) => value,
      ),
    () => ({ at: at.value }),
  )
  // Undefined while the conferences aren't loaded or none is picked, so readers need a fallback.
  const conference = computed(() => conferences.value?.find(({ value }) => value === filter.activityId))
  function pickConference(activityId: string) {
    // Has to come first: `conference` is computed from this id, and the next line reads its fee
    // rate. setRule then reloads once for both changes.
    filter.activityId = activityId
    return setRule({ feeRate: conference.value?.feeRate ?? rule.feeRate })
  }

  /** The account's own, unless somebody has chosen one meanwhile */
  async function takeFeeRate() {
    // Remembers the account and the rate from before the request. If either differs when the reply
    // arrives, the reply is dropped, so it can't overwrite a rate chosen meanwhile or land on
    // another account.
    const [appid, before] = [normalizeAppid(at.value), rule.feeRate]
    if (!appid) return
    const reply = await getWxAccountInfo(appid).catch(() => undefined)
    // -1 stands for a failed request or a missing rate and falls outside the accepted 0 to 10. A
    // rate of 0 is accepted.
    const rate = toNumberOr((reply?.wxAccount ?? reply?.data)?.feeRate, -1)
    const isFree = rule.feeRate === before && normalizeAppid(at.value) === appid
    if (isFree && rate >= 0 && rate <= 10) rule.feeRate = rate
  }

  // The conferences load alongside, as only the choice needs them. The fee rate is awaited, so the
  // first figures are already worked out with it.
  async function start() {
    if (!page.ofConference) void conferences.reload({ quiet: true })
    await takeFeeRate()
    await reload()
  }

  // Runs when the account changes. A page that belongs to one conference ignores it, since its
  // `at` comes from the page. The rate is reset before start(), because takeFeeRate compares
  // against the rate it finds when it begins.
  watch(
    () => auth.tenantVersion,
    () => {
      if (!auth.isLoggedIn || !page.ready || page.ofConference) return
      detail.close()
      exports.close()
      filter.activityId = ''
      rule.feeRate = USUAL_RATE
      void reload() // nothing of the other account stays while this one's fee rate is asked for
      void start()
    },
  )

  const subject = computed(() =>
    page.ofConference
      ? page.name || `会议${page.activityId}`
      : (conference.value?.label ?? auth.activeAccountName),
  )

  // `at` goes in as a function because it changes with the account; a plain value would stay that
  // of the first one.
  const detail = usePayLogDetail(
    () => at.value,
    rule,
    () => reload({ quiet: true }),
  )
  // `local` is removed, so a server report isn't narrowed by a name search. The rows are those
  // loaded in the list, which may be fewer than the query would find.
  const exports = usePayLogExport(() => {
    const { at, local: _onDevice, ...query } = askedOfList()
    return { at, query, rule, subject: subject.value, rows: list.rows }
  })

  return reactive({
    page,
    tab,
    filter,
    typed,
    rule,
    list,
    stats,
    batches,
    conferences,
    detail,
    exports,
    reload,
    show,
    narrow,
    search,
    clear,
    setRule,
    showPeriod,
    pickDay,
    showDays,
    toggleDay,
    isOnly,
    pickConference,
    isNarrowed: computed(() => isNarrowed(filter)),
    /** Names, mobiles and units are looked for among the newest entries, on the device */
    isLocal: computed(() => !!searchOf(filter.text).local),
  })
}

export const { start: startPayLog, use: usePayLog } = sharedByPage(createPayLog)
