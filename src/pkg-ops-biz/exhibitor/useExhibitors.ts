import { computed, onBeforeUnmount, reactive, shallowRef, watch } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { deleteMerchant, getMerchant, listMerchants } from '@/services/api/exhibitors.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { readAll } from '@/services/manyCalls.ts'
import { filterExhibitors, summarizeExhibitors, toExhibitor, type Exhibitor } from './exhibitor.ts'
import { useExhibitorExport } from './useExhibitorExport.ts'
import { useExhibitorForm } from './useExhibitorForm.ts'
import { useHall } from './useHall.ts'

const TYPING = 280 // ms between two letters

/** The conference's exhibitors. */
export function useExhibitors() {
  const page = usePage({
    start: () => loadAll(),
    show: () => loadAll({ quiet: true }),
    pull: () => loadAll(),
    reachBottom: () => isAnswered.value && list.more(),
  })
  const hall = useHall(page)
  function loadAll(how?: { quiet: boolean }) {
    hall.load()
    return reload(how)
  }

  // ---------- List and directory ----------

  const filters = reactive({ name: '', isBig: '' })
  const asked = computed(() => ({ ...filters, name: filters.name.trim() }))
  const isNarrowed = computed(() => !!(asked.value.name || asked.value.isBig))

  const idOf = ({ id }: Exhibitor) => id
  const loadPage = pagesOf(page, listMerchants, toExhibitor)

  /** All of them, read once for each reload; a failed reading is forgotten */
  let everybody: Promise<Exhibitor[]> | undefined
  const readEverybody = () =>
    (everybody ??= readAll(loadPage, idOf).catch((error: unknown) => {
      everybody = undefined
      throw error
    }))

  /** The server may search the Chinese names only. Where it finds none, the device looks through all of them. */
  async function search(at: { page: number; limit: number }, question = asked.value) {
    const found = await loadPage(at, question)
    if (at.page > 1 || found?.list?.length || !question.name) return found
    const matching = filterExhibitors(await readEverybody(), question)
    return { list: matching, totalCount: matching.length }
  }
  const list = usePagedList({ question: () => asked.value, load: search, key: idOf, limit: 30 })
  /** It shows all of them, or will when it's unfolded */
  const isWhole = computed(() => list.count !== undefined && !list.question?.name && !list.question?.isBig)

  /** Follows the first page, which may hold them all. */
  const directory = useLoad(async () => (isWhole.value && list.ended ? list.rows : readEverybody()))
  const figures = computed(() => directory.value && summarizeExhibitors(directory.value))

  async function reload(how?: { quiet: boolean }) {
    everybody = undefined
    const loaded = await list.reload(how)
    void directory.reload({ quiet: true })
    return loaded
  }

  // ---------- Searching ----------

  /** What the list holds was asked for as the filters stand now. */
  const isAnswered = computed(
    () => list.state !== 'loading' && JSON.stringify(list.question) === JSON.stringify(asked.value),
  )
  /** Until the server has answered, the directory does. */
  const rows = computed(() =>
    isAnswered.value
      ? filterExhibitors(list.rows, { ...asked.value, name: '' })
      : filterExhibitors(directory.value ?? list.rows, asked.value),
  )
  const shown = computed(() => ({
    ...{ error: list.error, reload: list.reload },
    state: rows.value.length
      ? 'filled'
      : !isAnswered.value
        ? 'loading'
        : list.state === 'failed'
          ? 'failed'
          : 'empty',
  }))

  let typing: ReturnType<typeof setTimeout> | undefined
  function searchNow() {
    clearTimeout(typing)
    return list.reload()
  }
  watch(
    () => asked.value.name,
    () => {
      clearTimeout(typing)
      if (page.ready && !isAnswered.value) typing = setTimeout(searchNow, TYPING)
    },
  )
  onBeforeUnmount(() => clearTimeout(typing))

  function narrow(isBig: string) {
    filters.isBig = isBig
    selection.clear()
    return searchNow()
  }

  // ---------- One of them ----------

  const opened = shallowRef<Exhibitor>()
  async function read(id = '') {
    const { merchant, data } = await getMerchant(id, page.at)
    const record = merchant ?? data
    if (!record) throw new Error('展商不存在或已删除')
    return record
  }
  const record = useLoad(read, () => opened.value?.id)
  async function open(exhibitor: Exhibitor) {
    opened.value = exhibitor
    if (await record.reload({ quiet: true })) list.replace(detail.exhibitor!)
  }
  const detail = reactive({
    record,
    exhibitor: computed(() => opened.value && toExhibitor({ ...opened.value.sent, ...record.value })),
    open,
    close: () => void (opened.value = undefined),
  })

  // ---------- Several of them ----------

  const selection = useSelection({
    ...{ rows: () => rows.value, key: idOf, name: ({ name }: Exhibitor) => name },
    hidden: 'dropped',
  })
  watch(
    () => shown.value.state,
    (state) => state === 'empty' && selection.pick(false),
  )

  const remove = useAction(
    async (exhibitors: Exhibitor[]) => {
      await deleteMerchant(exhibitors.map(idOf), page.at)
      toastSuccess(selection.picking ? `已批量删除 ${exhibitors.length} 家展商` : '展商已删除')
      selection.clear()
      detail.close()
    },
    {
      ask: (exhibitors) => ({
        ...(selection.picking ? askForMany(exhibitors) : askForOne(exhibitors[0]!)),
        ...{ confirmText: '确认删除', confirmColor: '#dc2626' },
      }),
      ...{ failed: '删除展商失败', reload },
    },
  )

  const findByName = async (name: string) => {
    const found = await readAll((at) => loadPage(at, { name }), idOf)
    return found.filter((exhibitor) => exhibitor.name === name).map(idOf)
  }

  return reactive({
    ...{ page, hall, list, rows, shown, isAnswered, isNarrowed, reload: loadAll },
    ...{ filters, narrow, searchNow, selection, detail, remove },
    desk: useExhibitorForm({ page, read, findByName, reload }),
    total: computed(() => (isWhole.value ? list.count : directory.value?.length)),
    figures,
    sheet: useExhibitorExport({ page, isNarrowed, read: () => readAll((at) => search(at), idOf) }),
  })
}

export type Exhibitors = ReturnType<typeof useExhibitors>

const askForOne = ({ name, id }: Exhibitor) => ({
  title: '确认删除展商',
  content: `确定删除参展企业「${name || id}」吗？删除后前台展厅将不再展示该展商。`,
})
function askForMany(exhibitors: Exhibitor[]) {
  const { length } = exhibitors
  const names = exhibitors.slice(0, 3).map(({ name, id }) => name || id)
  const more = length > names.length ? ` 等 ${length} 家` : ''
  return {
    title: '确认批量删除展商',
    content: `确定永久删除选中的 ${length} 家展商（${names.join('、')}${more}）吗？删除后前台展厅将立即移除，不可恢复。`,
  }
}
