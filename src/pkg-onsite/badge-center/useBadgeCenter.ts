import {
  computed,
  inject,
  onBeforeUnmount,
  provide,
  reactive,
  ref,
  shallowRef,
  watch,
  type InjectionKey,
} from 'vue'
import { currentPage } from '@/components/page/pageContext.ts'
import { usePage } from '@/components/page/usePage.ts'
import { topPage } from '@/platform/pages.ts'
import { getActivity } from '@/services/api/activities.ts'
import { findApplyChannelConfigByActivity } from '@/services/api/apply.ts'
import { silent } from '@/services/api/options.ts'
import { toastWarning } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { closePrinter } from '../desk/printBadge.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import { toBadgeChannel, type BadgeChannel } from './badgeModel.ts'
import { useBadgeExports } from './useBadgeExports.ts'
import { useBadgePrinter } from './useBadgePrinter.ts'
import { useBadgeRecords } from './useBadgeRecords.ts'
import { useBadgeRoster } from './useBadgeRoster.ts'
import { useBadgeTemplates } from './useBadgeTemplates.ts'

export type BadgeTab = 'users' | 'records' | 'jobs' | 'templates'

/** The badge page: joins its parts, and loads them. */
function createBadgeCenter() {
  const auth = useAuthStore()
  const entry = currentPage()
  const page = usePage({
    start: initBadgeCenter,
    pull: () => reload(),
    reachBottom: () => lists[tab.value].more(),
  })

  const tenant = ref('')
  const at = computed(() => tenant.value || page.at)
  const desk: BadgeDesk = { page, at, lock: ref(false) }
  const tab = ref<BadgeTab>('users')

  const channels = shallowRef<BadgeChannel[]>([])
  const templates = useBadgeTemplates(desk)
  const roster = useBadgeRoster(desk)
  const records = useBadgeRecords(desk)
  const exports = useBadgeExports(desk, () => {
    roster.selectedIds = []
    tab.value = 'jobs'
  })
  const lists = { users: roster.list, records: records.list, jobs: exports.list, templates: templates.list }

  /** Who has a badge, and what was printed */
  function reloadPrinted() {
    void roster.list.reload({ quiet: true })
    void records.list.reload({ quiet: true })
  }

  const printer = useBadgePrinter(desk, {
    templates: () => templates.list.rows,
    printed: (person) => roster.list.replace({ ...person, printed: true, printCount: person.printCount + 1 }),
    recorded: reloadPrinted,
  })
  onBeforeUnmount(closePrinter)

  // ---------- Loading ----------

  async function initBadgeCenter() {
    if (page.activityId) await resolveTenant(page.activityId)
    await reload()
  }

  /** The conference may belong to another tenant than the one that was chosen. */
  async function resolveTenant(id: string) {
    const reply = await getActivity(id, silent).catch(() => undefined)
    const { appid, name } = reply?.activity ?? reply?.data ?? {}
    tenant.value = normalizeAppid(appid)
    const isCurrent = () => auth.currentActivityId === id
    if (tenant.value) {
      if (topPage.value === entry && isCurrent())
        auth.setCurrentActivity(id, textOf(name) || undefined, tenant.value)
      return
    }
    await auth.refreshContext(id).catch(() => {})
    if (isCurrent()) tenant.value = auth.currentActivityAppid
  }

  /** Only the list on screen says when it couldn't be loaded. */
  const reload = () =>
    Promise.all([
      loadChannels(),
      ...Object.entries(lists).map(([name, list]) => list.reload({ quiet: name !== tab.value })),
    ])

  async function loadChannels() {
    if (!page.activityId) return
    const reply = await findApplyChannelConfigByActivity(page.activityId, at.value).catch(() => undefined)
    if (reply) channels.value = (reply.result ?? []).map(toBadgeChannel)
  }

  watch(tab, (now) => {
    const list = lists[now]
    if (!list.rows.length && !list.reloading) void list.reload()
  })

  /** A PDF of the people in the roster. */
  function configureExport() {
    if (desk.lock.value) return
    if (templates.list.state === 'empty') return void toastWarning('请先在模板页配置并发布胸卡模板')
    exports.configure()
  }

  return reactive({
    ...{ page, at, tab, channels, templates, roster, records, exports, printer },
    ruleOpen: ref(false),
    /** On whom the template rules were last tried */
    trial: { applyOrderId: '', person: '' },
    reloadPrinted,
    configureExport,
  })
}

type BadgeCenter = ReturnType<typeof createBadgeCenter>
const key: InjectionKey<BadgeCenter> = Symbol('badge center')

/** For the page; its parts share what it starts. */
export function startBadgeCenter(): BadgeCenter {
  const center = createBadgeCenter()
  provide(key, center)
  return center
}
export const useBadgeCenter = () => inject(key)!
