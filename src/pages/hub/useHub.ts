import { computed, reactive, ref } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { push } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { getActivityHub } from '@/services/api/workbench.ts'
import { toastWarning } from '@/services/feedback.ts'
import { isOne } from '@/services/format/record.ts'
import { isRefusal } from '@/services/request.ts'
import { toTexts } from '@/stores/access/decision.ts'
import { pageAccessSpecs, platformAccessSpecs } from '@/stores/access/specs.ts'
import { useAuthStore } from '@/stores/auth.ts'
import type { ActivityHubRights } from '@/stores/authRights.ts'
import { isVisibleByRole, type LegacyRights } from './hubAccess.ts'
import {
  hubKpiCells,
  hubModuleGroups,
  readinessRouteMap,
  tileOf,
  verifierQuickActions,
  type HubKpi,
  type HubModuleKey,
  type HubReadinessItem,
} from './hubTables.ts'

interface ActivityHubData extends ActivityHubRights {
  activity?: { name?: string; appid?: string; startTime?: string; endTime?: string } | null
  roleInfo?: ActivityHubRights['roleInfo'] & { isAdmin?: boolean }
  kpi?: HubKpi | null
  readiness?: HubReadinessItem[]
}

const FORM = 'pkg-activity-setup/activity-form/index'
const FRESH_MS = 2500 // a page that was only glanced at changed nothing

/** One conference: its figures, how ready it is, and the modules that the user may open. */
export function useHub() {
  const auth = useAuthStore()
  // The hub's own answer brings the rights, and the page shows who is locked out of what
  const page = usePage({ scope: 'platform', start, show, pull: start })
  const id = page.activityId

  const load = useLoad(async (): Promise<ActivityHubData> => {
    const { token } = auth
    const { data = {} } = await getActivityHub<ActivityHubData>(id)
    if (token !== auth.token) return data // somebody else may have signed in: these aren't their rights
    const { name, appid } = data.activity ?? {}
    if (id === auth.currentActivityId) auth.setCurrentActivity(id, name || undefined, appid)
    auth.syncActivityHubEntitlement(id, data)
    return data
  })

  /** There has been an answer, or none came */
  const loaded = ref(false)

  async function start() {
    if (!id) return
    if (id !== auth.currentActivityId) auth.setCurrentActivity(id)
    const answers = await Promise.all([
      load.reload({ quiet: true }),
      auth.refreshContext(id).then(
        () => true,
        () => false,
      ),
    ])
    if (answers.includes(true)) await auth.refreshActivityEntitlement(id) // asks only where neither has named them
    loaded.value = true
  }

  async function show() {
    if (!id) return
    if (id !== auth.activityEntitlementId) void auth.ensureActivityEntitlement(id)
    if (Math.abs(Date.now() - load.loadedAt) >= FRESH_MS) await load.reload({ quiet: true })
  }

  // ---------- Rights ----------

  const role = computed(() => {
    const { isAdmin, isController, isVerifierOnly, permissions } = load.value?.roleInfo ?? {}
    return {
      isAdmin: isOne(isAdmin),
      isController: isOne(isController),
      isVerifierOnly: isOne(isVerifierOnly),
      permissions: toTexts(permissions),
    }
  })
  const leads = computed(
    () => auth.isSuperAdmin || auth.isSystemAdmin || role.value.isAdmin || role.value.isController,
  )
  const enforced = computed(() => auth.isActivityEnforced && auth.activityEntitlementId === id)
  const legacy = computed((): LegacyRights => ({
    all: leads.value,
    isVerifierOnly: role.value.isVerifierOnly,
    permissions: [...auth.activityPermissions, ...auth.sysPermissions, ...role.value.permissions],
    visibleModules: toTexts(load.value?.visibleModules),
  }))

  /** Why a module is closed; empty when it is open. */
  function refusalOf(key: HubModuleKey): string {
    if (!enforced.value) return isVisibleByRole(key, legacy.value) ? '' : '暂无该模块权限'
    const { allowed, title } = auth.getAccessState(pageAccessSpecs[key], { activityId: id })
    return allowed ? '' : title || '当前角色暂无该模块权限'
  }
  const isOpen = (key: HubModuleKey) => !refusalOf(key)

  /** The whole conference is closed to the user */
  const denial = computed(() => {
    const decision = auth.getAccessState('pages/hub/index', { activityId: id })
    return decision.allowed ? undefined : decision
  })
  /** Then none of its pages would open either. Another refusal, such as "busy", closes no way to the door */
  const isGone = computed(
    () =>
      !denial.value &&
      load.state === 'failed' &&
      isRefusal(load.error) &&
      /不存在|已删除/.test(load.error.message),
  )
  const mayEdit = computed(() => {
    if (!id || role.value.isVerifierOnly) return false
    if (enforced.value) return auth.getAccessState(FORM, { activityId: id }).allowed
    return leads.value || ['activity:activity:update', 'activity:activity:info'].some(auth.canPerm)
  })
  const mayCopy = computed(
    () => mayEdit.value && (leads.value || auth.getAccessState(platformAccessSpecs.newActivity).allowed),
  )
  /** Tiles drawn now would vanish under the finger */
  const rightsPending = computed(
    () => auth.authMode === 'ENFORCE' && !enforced.value && !leads.value && !loaded.value,
  )

  // ---------- What is shown, and where it leads ----------

  function openModule(key: HubModuleKey) {
    const refusal = refusalOf(key) // rights may have changed since it was drawn
    if (refusal) return void toastWarning(refusal.slice(0, 32))
    const { path, tab } = tileOf(key)
    push(addressOf(path, { tab, activityId: id }))
  }

  function openForm(mode: 'edit' | 'copy') {
    load.loadedAt = 0
    push(addressOf(FORM, { mode, activityId: id, sourceActivityId: mode === 'copy' ? id : '' }))
  }

  return reactive({
    page,
    load,
    loaded,
    role,
    denial,
    isGone,
    mayEdit,
    mayCopy,
    rightsPending,
    isOpen,
    openModule,
    openForm,
    activity: computed(() => load.value?.activity ?? {}),
    name: computed(() => load.value?.activity?.name || auth.currentActivityName),
    overtimeHalls: computed(() => load.value?.kpi?.stageOvertimeHalls ?? 0),
    figures: computed(() => hubKpiCells(load.value?.kpi ?? {}).filter(({ module }) => isOpen(module))),
    readiness: computed(() =>
      (load.value?.readiness ?? [])
        .map((item) => ({ ...item, module: readinessRouteMap[item.key] }))
        .filter(({ module }) => !module || isOpen(module)),
    ),
    groups: computed(() =>
      hubModuleGroups
        .map(({ title, tiles }) => ({ title, tiles: tiles.filter(({ key }) => isOpen(key)) }))
        .filter(({ tiles }) => tiles.length > 0),
    ),
    quickActions: computed(() => verifierQuickActions.filter(({ key }) => isOpen(key))),
  })
}
