import { computed, reactive, ref, watch } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  countExceptionEvents,
  deleteExceptionEvents,
  listExceptionEvents,
} from '@/services/api/exceptions.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readAll } from '@/services/manyCalls.ts'
import { useAuthStore } from '@/stores/auth.ts'
import {
  exceptionTiles,
  normalizeExceptionStats,
  toWorkOrder,
  type ExceptionWorkOrder,
  type ExceptionWorkOrderStats,
} from './workOrders.ts'

const anything = { status: '', type: '', level: '', keyword: '' }

/** The conference's work orders, and what the user may do with them. */
export function useWorkOrders() {
  const auth = useAuthStore()
  const page = usePage({
    start: () => list.reload(),
    show: () => list.reload({ quiet: true }),
    pull: () => list.reload(),
    reachBottom: () => list.more(),
  })

  // ---------- List and figures ----------

  const filters = reactive({ ...anything })

  const list = usePagedList({
    question: () => ({ ...filters }),
    load: pagesOf(page, listExceptionEvents, toWorkOrder),
    key: ({ id }: ExceptionWorkOrder) => id,
  })

  /** Some backends send none beside the list, and a failed list has none. Until new ones come, the old ones stay */
  const stats = useLoad(
    async (): Promise<ExceptionWorkOrderStats | undefined> =>
      normalizeExceptionStats(list) ??
      normalizeExceptionStats(await countExceptionEvents(page.activityId, page.at)) ??
      stats.value,
  )
  watch([() => list.loadedAt, () => list.error], () => page.activityId && stats.reload({ quiet: true }))

  function filterBy(change: Partial<typeof anything>) {
    Object.assign(filters, change)
    return list.reload()
  }

  /** The one whose count the list shows */
  const tile = computed(() => {
    if (filters.level) return filters.status ? '' : 'urgentCount'
    return exceptionTiles.find(({ status }) => status === filters.status)?.key ?? ''
  })
  function pickTile(key: string) {
    const { status = '' } = exceptionTiles.find((one) => one.key === key)!
    return filterBy({ status, level: key === 'urgentCount' && tile.value !== key ? 'urgent' : '' })
  }

  /** As the backend has them now: also for those who may not read a single record. */
  const findByTitle = (title: string) =>
    readAll(
      (range) => pagesOf(page, listExceptionEvents, (row) => row)(range, { keyword: title }),
      ({ id }) => normalizeId(id),
    )

  // ---------- One of them ----------

  const openedId = ref('')
  const opened = computed<ExceptionWorkOrder | undefined>((before) =>
    openedId.value ? (list.rows.find(({ id }) => id === openedId.value) ?? before) : undefined,
  )

  const isGranted = (what: string) =>
    computed(() => auth.isSystemAdmin || auth.canPerm(`activity:activityexceptionevent:${what}`))

  /** One of reporting, handling and deleting at a time */
  const busy = ref(false)

  const remove = useAction(
    async ({ id }: ExceptionWorkOrder) => {
      await deleteExceptionEvents([id], page.at)
      if (openedId.value === id) openedId.value = ''
      toastSuccess('工单已删除')
    },
    {
      ask: ({ id, title }) => ({
        title: '永久删除异常工单',
        content: `确定永久删除异常工单「${title || id}」？删除后不可恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      cut: 28,
      lock: busy,
      reload: list.reload,
    },
  )

  return reactive({
    page,
    list,
    filters,
    filterBy,
    clear: () => filterBy(anything),
    tile,
    pickTile,
    findByTitle,
    tiles: computed(() =>
      exceptionTiles.map(({ key, label }) => {
        const value = stats.value?.[key]
        return { key, label, value, tone: key === 'urgentCount' && value ? ('bad' as const) : undefined }
      }),
    ),
    filterCount: computed(() => [filters.status, filters.type, filters.level].filter(Boolean).length),
    openedId,
    opened,
    busy,
    remove,
    /** Whoever sees work orders may report them, and handle those that are open */
    may: { update: isGranted('update'), delete: isGranted('delete') },
  })
}

export type WorkOrders = ReturnType<typeof useWorkOrders>
