/*
 * Holds the state of the expert desk: a filtered, paged list, a dashboard, the figures, the
 * categories and the actions on experts. A change of `filter` reloads the list, and a dashboard
 * figure works by setting that filter. Changes made through the actions come back through
 * `reloadFigures`, which refreshes figures and list quietly, while `reload` also fetches the
 * categories. The sheets are opened through `opened`, and the toolbox offers only what the rights
 * allow.
 */
import { computed, reactive, ref, watch } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { addressOf } from '@/platform/routes.ts'
import { push } from '@/platform/pages.ts'
import { guestList, guestWorkbenchSummary } from '@/services/api/experts.ts'
import { chooseDeed } from '@/services/feedback.ts'
import { countOf } from '@/services/format/record.ts'
import { attendStates, toExpert, type Expert } from '../experts/expert.ts'
import { useExpertDashboard } from '../experts/useExpertDashboard.ts'
import { useExpertRights } from '../experts/useExpertRights.ts'
import { useFeeEntry } from '../experts/useFeeEntry.ts'
import { useCategories } from './useCategories.ts'
import { useGuestActions } from './useGuestActions.ts'

/**
 * `asks` is merged into the list's request, and `value` doubles as the key by which the dashboard
 * names a filter.
 */
export const guestQuickFilters = [
  { value: 'all', label: '全部专家', asks: {} },
  { value: 'withTask', label: '有学术任务', asks: { taskStatus: 'withTask' } },
  { value: 'withoutTask', label: '无学术任务', asks: { taskStatus: 'withoutTask' } },
  { value: 'infoIncomplete', label: '资料待完善', asks: { isInfo: '0' } },
  { value: 'tripPending', label: '行程待填', asks: { isTrip: '0' } },
  { value: 'attendConfirmed', label: attendStates.yes.label, asks: { isAttend: '1' } },
  { value: 'attendLeave', label: attendStates.no.label, asks: { isAttend: '0' } },
] as const
export type GuestQuickFilter = (typeof guestQuickFilters)[number]['value']

/** Whom the conference has invited, and what is still missing of them. */
function createGuestCrm() {
  // `reload` can be passed before its definition because function declarations are hoisted. `view`
  // and `board` are consts, so they may only be read inside the arrows, which must not run before
  // both exist.
  const page = usePage({
    start: reload,
    // Coming back to the page refreshes figures and list, but only while the list is in view.
    show: () => view.value === 'list' && reloadFigures(),
    pull: () => (view.value === 'list' ? reload() : board.reload()),
  })
  const view = ref<'list' | 'dashboard'>('list')

  const board = useExpertDashboard(page)

  const filter = reactive({ keyword: '', quick: 'all' as GuestQuickFilter, categoryId: '' })
  const list = usePagedList({
    // The keyword goes out under two names, and the quick filter adds its own conditions last.
    // `quick` must be one of the listed values, or the lookup finds nothing to spread.
    question: () => ({
      keyword: filter.keyword,
      name: filter.keyword,
      categoryId: filter.categoryId,
      ...guestQuickFilters.find(({ value }) => value === filter.quick)!.asks,
    }),
    load: pagesOf(page, guestList, toExpert),
    key: ({ id }: Expert) => id,
    limit: 30,
  })
  // Vue runs a watcher once for all changes made in the same tick, so clearing three fields asks
  // for the list once.
  watch(filter, () => list.reload())

  const clearFilter = () => void Object.assign(filter, { keyword: '', quick: 'all', categoryId: '' })

  const counts = useLoad(async () => {
    const { summary, data } = await guestWorkbenchSummary(page.activityId, 'guest', page.at)
    // The figures may come under `summary` or `data`, and each under either of two names; without
    // them the row is empty.
    const row = summary ?? data ?? {}
    return {
      total: countOf(row.total ?? row.totalCount),
      withTask: countOf(row.withTask ?? row.withTaskCount),
      infoIncomplete: countOf(row.infoIncomplete ?? row.unfilledInfoCount),
      tripPending: countOf(row.tripPending ?? row.tripMissingCount),
    }
  })

  const categories = useCategories(page, reloadFigures)
  watch(
    () => categories.list.value,
    (known) => {
      // A category that no longer exists can't stay as a filter, as its chip would be gone while
      // the list was still narrowed. Emptying it sets off the watcher on `filter`, which reloads
      // the list. Nothing happens while the categories are still unloaded.
      if (known && !known.some(({ id }) => id === filter.categoryId)) filter.categoryId = ''
    },
  )

  function reloadFigures() {
    return Promise.all([counts.reload({ quiet: true }), list.reload({ quiet: true })])
  }
  async function reload() {
    // Without a conference there is nothing to ask for, so the promise resolves at once.
    if (page.activityId)
      await Promise.all([
        counts.reload({ quiet: true }),
        categories.list.reload({ quiet: true }),
        list.reload(),
      ])
  }

  /** A figure of the dashboard leads to all experts behind it, as far as the list can tell them apart. */
  function showOnly(key: string) {
    const found = guestQuickFilters.find(({ value }) => value === key)
    view.value = 'list'
    clearFilter()
    // This must follow `clearFilter`, which sets `quick` back to "all". The key "tripPending"
    // selects that filter; a key the list doesn't know shows everybody.
    filter.quick = found?.value ?? 'all'
  }

  const selection = useSelection({
    // A function, so that the selection reads the rows as they are now and not those of the first
    // load.
    rows: () => list.rows,
    key: ({ id }) => id,
    name: ({ name }) => name || '未命名专家',
  })

  const rights = useExpertRights(page)
  const { activityId } = page
  const go = (path: 'guest-dossier' | 'service-fee', query = {}) =>
    push(addressOf(`pkg-stage-academic/${path}/index`, { activityId, ...query }))

  /** Which of the larger sheets is open */
  const opened = ref<'categories' | 'relay'>()

  const actions = useGuestActions({
    page,
    filter,
    selection,
    categories: categories.list,
    reload: reloadFigures,
  })

  function pickMany() {
    view.value = 'list'
    selection.pick(true)
  }
  function addFromArchive() {
    // The form is opened along with the archive because `take` fills only an open form.
    actions.adding.form.open()
    actions.adding.picking = true
  }
  // An entry whose right is missing evaluates to a falsy value in place of a deed, so the list
  // handed over can contain gaps.
  const openTools = () =>
    chooseDeed({
      title: '专家接待协作工具箱',
      actions: [
        {
          label: '批量多选操作（设分类 / 发任务书 / 删除）',
          desc: '勾选多位专家统一分配分类、群发任务书或校验排期后删除',
          icon: 'list',
          run: pickMany,
        },
        rights.guest && {
          label: '专家分类快速管理与日程同步',
          desc: '新建、改名、排序、删分类及一键从日程角色同步归类',
          icon: 'layers',
          run: () => (opened.value = 'categories'),
        },
        rights.guest && {
          label: '从往期公共专家库秒选引入',
          desc: '检索历届专家档案一键带入，免重复录入',
          icon: 'users',
          run: addFromArchive,
        },
        {
          label: '专家接龙与二维码分发中心',
          desc: '高清扫码 · 接龙实时进度 · 免名单自主填报与规则配置',
          icon: 'qrcode',
          run: () => (opened.value = 'relay'),
        },
        rights.trip && {
          label: 'AI 批量识别待解析行程截图',
          desc: '自动解析本会专家已上传但未结构化的机票/高铁截图',
          icon: 'sparkles',
          run: actions.recognizePendingTrips,
        },
        rights.payout && {
          label: '前往「专家劳务」财税工作台',
          desc: '设费重算、AI 巡检身份证、签字核发与跨场计税预警',
          icon: 'wallet',
          run: () => go('service-fee'),
        },
      ],
    })

  // `reactive` unwraps the refs, so users of the desk read and set `view` and `opened` without
  // `.value`.
  return reactive({
    page,
    rights,
    opened,
    openTools,
    view,
    board,
    ...useKeyword(filter, list.reload),
    filter,
    list,
    counts,
    categories,
    selection,
    clearFilter,
    showOnly,
    isFiltered: computed(() => !!filter.keyword || filter.quick !== 'all' || !!filter.categoryId),
    total: computed(() => counts.value?.total || list.count),
    openDossier: ({ id }: Expert) => go('guest-dossier', { id }),
    openFees: () => go('service-fee'),
    actions,
    feeEntry: useFeeEntry(page),
  })
}

export const { start: startGuestCrm, use: useGuestCrm } = sharedByPage(createGuestCrm)
