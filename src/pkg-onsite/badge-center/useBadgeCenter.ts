/*
 * Builds the state of the badge page from the roster, the print records, the PDF jobs, the
 * templates and the printer, and carries news between them. All parts share one `desk`, with the
 * page and a single lock. A finished print updates the roster at once and reloads the lists later,
 * and an accepted PDF job clears the selection and moves to the jobs tab.
 */
import { computed, onBeforeUnmount, reactive, ref, watch } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useChannels } from '@/components/useChannels.ts'
import { toastWarning } from '@/services/feedback.ts'
import { closePrinter } from '../desk/printBadge.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import { useBadgeExports } from './useBadgeExports.ts'
import { useBadgePrinter } from './useBadgePrinter.ts'
import { useBadgeRecords } from './useBadgeRecords.ts'
import { useBadgeRoster } from './useBadgeRoster.ts'
import { useBadgeTemplates } from './useBadgeTemplates.ts'

export type BadgeTab = 'users' | 'records' | 'jobs' | 'templates'

/** The badge page: joins its parts, and loads them. */
function createBadgeCenter() {
  // The callbacks must stay functions that run later: `reload`, `lists` and `tab` are declared
  // further down and can't be read yet during this call.
  const page = usePage({
    start: () => reload(),
    show: () => reload({ quiet: true }), // others print, too
    pull: () => reload(),
    reachBottom: () => lists[tab.value].more(),
  })

  const desk: BadgeDesk = { page, lock: ref(false) }
  const tab = ref<BadgeTab>('users')

  const channels = useChannels(page)
  const templates = useBadgeTemplates(desk)
  const roster = useBadgeRoster(desk)
  const records = useBadgeRecords(desk)
  const exports = useBadgeExports(desk, () => {
    roster.selection.clear()
    tab.value = 'jobs'
  })
  // The keys have to be the values of `BadgeTab`, since both `reload` and the tab watcher find a
  // list by them.
  const lists = { users: roster.list, records: records.list, jobs: exports.list, templates: templates.list }

  /** Who has a badge, and what was printed */
  function reloadPrinted() {
    void roster.list.reload({ quiet: true })
    void records.list.reload({ quiet: true })
  }

  const printer = useBadgePrinter(desk, {
    // A function, so that each print sees the templates loaded by then.
    templates: () => templates.list.rows,
    printed(person) {
      // Shown without waiting for the backend: a count of 1 becomes 2. Unticking keeps this person
      // out of a following export.
      roster.list.replace({ ...person, printed: true, printCount: person.printCount + 1 })
      roster.selection.untick(person.id)
    },
    recorded: reloadPrinted,
  })
  onBeforeUnmount(closePrinter)

  // ---------- Loading ----------

  /** Only the list on screen says when it couldn't be loaded. */
  const reload = ({ quiet = false } = {}) =>
    Promise.all([
      channels.load.reload({ quiet: true }),
      ...Object.entries(lists).map(([name, list]) => list.reload({ quiet: quiet || name !== tab.value })),
    ])

  // Loads a list that has no rows when its tab opens, this time not quietly, so a failure that was
  // silent in the background is now told. Lists with rows are left alone.
  watch(tab, (now) => {
    const list = lists[now]
    if (!list.rows.length && !list.reloading) void list.reload()
  })

  /** A PDF of the people in the roster. */
  function configureExport() {
    if (desk.lock.value) return
    // Only the state "empty" stops here; a template list in another state doesn't keep the sheet
    // from opening.
    if (templates.list.state === 'empty') return void toastWarning('请先在模板页配置并发布胸卡模板')
    exports.configure()
  }

  return reactive({
    page,
    tab,
    templates,
    roster,
    records,
    exports,
    printer,
    channels: computed(() => channels.list.map(({ id, name }) => ({ id, name: name || '报名通道' }))),
    ruleOpen: ref(false),
    /** On whom the template rules were last tried */
    trial: { applyOrderId: '', person: '' },
    reloadPrinted,
    configureExport,
  })
}

export const { start: startBadgeCenter, use: useBadgeCenter } = sharedByPage(createBadgeCenter)
