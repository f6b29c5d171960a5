import { computed, reactive, ref, watch } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { push } from '@/platform/pages.ts'
import { parseAddress } from '@/platform/routes.ts'
import { refreshBriefing, resolveBriefingAlert, snoozeBriefingAlert } from '@/services/api/copilot.ts'
import { listAlerts } from '@/services/api/workbench.ts'
import { showHostToast, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import {
  addressOfAlert,
  alertKinds,
  canOpen,
  countUrgent,
  toAlerts,
  type AlertItem,
  type AlertKind,
  type AlertListData,
} from './alertRules.ts'

/** What needs attention, in all conferences of the tenant or in the current one. */
export function useAlerts() {
  const auth = useAuthStore()
  const page = usePage({
    scope: 'platform',
    start: enter,
    show: () => enter({ quiet: true }),
    pull: () => Promise.all([auth.refreshContext(auth.currentActivityId).catch(() => {}), reload()]),
  })

  // ---------- What the list covers ----------

  const scope = ref<'ALL' | 'CURRENT'>('ALL')
  /** The conference that the scope last followed */
  let focused = ''

  /** A conference opened elsewhere comes into focus; a choice made here holds until then. */
  function followConference() {
    const current = auth.currentActivityId
    if (current !== focused) scope.value = current ? 'CURRENT' : 'ALL'
    focused = current
  }

  const conference = computed(() => (scope.value === 'CURRENT' ? auth.currentActivityId : ''))

  const load = useLoad(
    async ({ activityId, appid }) => {
      const { data = {} } = await listAlerts<AlertListData>(activityId, appid)
      const alerts = toAlerts(data)
      void loadRights(alerts.items)
      return alerts
    },
    () => ({ activityId: conference.value, appid: auth.activeAppid }),
  )

  /** Where no alert shows, the screen itself says that loading failed. */
  const reload = () => load.reload({ quiet: !rows.value.length })

  function enter(how?: { quiet: boolean }) {
    followConference()
    return how ? load.reload(how) : reload()
  }

  function setScope(wanted: typeof scope.value) {
    if (wanted === scope.value) return
    scope.value = wanted
    void reload()
  }

  watch(
    () => auth.tenantVersion,
    () => {
      scope.value = 'ALL'
      focused = ''
      if (auth.isLoggedIn && page.ready) void load.reload({ quiet: true })
    },
  )

  // ---------- What it shows ----------

  const kind = ref<AlertKind>('ALL')
  // Whoever leads here has counted everything, whatever was chosen before
  watch(
    () => page.handed,
    ({ scope: wanted }) => {
      if (wanted !== 'ALL') return
      scope.value = kind.value = wanted
      focused = auth.currentActivityId
    },
    { immediate: true },
  )

  const rows = computed(() => load.value?.items.filter(alertKinds[kind.value]) ?? [])
  const state = computed(() => {
    if (rows.value.length) return 'filled'
    if (load.reloading || load.state === 'loading') return 'loading'
    return load.stale ? 'failed' : 'empty' // an older "nothing to do" proves nothing
  })

  // ---------- Where they lead ----------

  const conferenceOf = (alert: AlertItem) => alert.activityId || conference.value

  /** An alert names a page that not everybody who reads it may open. */
  async function loadRights(items: AlertItem[]) {
    if (auth.isSuperAdmin) return
    const conferences = new Set(items.map(conferenceOf).filter(Boolean))
    await sixAtATime([...conferences], (id) => auth.refreshActivityEntitlement(id))
  }

  /** While the rights in its conference aren't known, the page itself decides. */
  function mayOpen(alert: AlertItem): boolean {
    const activityId = conferenceOf(alert)
    const { route } = parseAddress(addressOfAlert(alert, activityId))
    return canOpen(alert) && (!route || auth.getAccessState(route.path, { activityId }).allowed)
  }

  function open(alert: AlertItem) {
    const activityId = conferenceOf(alert)
    if (activityId) auth.setCurrentActivity(activityId, alert.activityName || undefined)
    const opened = push(addressOfAlert(alert, activityId))
    if (!opened) toastWarning('缺少关联会议信息，请从会议大厅进入')
  }

  // ---------- What can be done ----------

  /** The tenant that rescans and reminders belong to */
  const tenant = () =>
    (conference.value && auth.effectiveActivityAppid) ||
    normalizeAppid(auth.activeAppid) ||
    normalizeAppid(load.value?.appid) ||
    auth.effectiveActivityAppid

  const acting = ref(false)

  const rescan = useAction(
    async () => {
      const { rateLimited } = await refreshBriefing(tenant())
      if (rateLimited) showHostToast('扫描过于频繁，请稍后再试（已展示最新缓存）', { duration: 2400 })
      else toastSuccess('已完成重新扫描')
      await reload()
    },
    { failed: '扫描失败，请稍后再试' },
  )

  async function dismiss(alert: AlertItem, send: typeof resolveBriefingAlert, done: () => void) {
    await send(alert.fingerprint!, tenant())
    const { value } = load
    if (value) {
      const items = value.items.filter(({ id }) => id !== alert.id)
      load.value = { ...value, items, highCount: countUrgent(items) }
    }
    if (load.reloading) void load.reload({ quiet: true }) // the reply under way may still list it
    done()
  }
  const after = { failed: '操作失败，请稍后再试', lock: acting, recheck: load.reload, refused: load.reload }

  const resolve = useAction(
    (alert: AlertItem) => dismiss(alert, resolveBriefingAlert, () => toastSuccess('已标记为已处理')),
    {
      ...after,
      ask: ({ title }) => ({
        title: '标记已处理',
        content: `确认将「${title}」标记为已处理？标记后该提醒将从告警中心移除。`,
        confirmText: '标记已处理',
      }),
    },
  )
  const snooze = useAction(
    (alert: AlertItem) => dismiss(alert, snoozeBriefingAlert, () => showHostToast('已暂缓 24 小时')),
    {
      ...after,
      ask: ({ title }) => ({
        title: '暂缓提醒 24 小时',
        content: `确认将「${title}」暂缓 24 小时后再提醒？`,
        confirmText: '确认暂缓',
      }),
    },
  )

  return reactive({
    page,
    load,
    reload,
    scope,
    setScope,
    kind,
    rows,
    state,
    rescan,
    resolve,
    snooze,
    acting,
    mayOpen,
    open,
    followed: computed(() => conference.value && auth.currentActivityName),
  })
}
