/*
 * Wires up the exhibitors page: one `page` and one `directory` are made here and passed to the
 * hall, the form and the export, so all of them work on the same list and account. Opening an
 * exhibitor shows the row from the list at once and lays the full record over it when that
 * arrives. Deleting goes through a question, then the request, then a clean-up of selection and
 * detail. Both reading and deleting look at the list again when they fail in a way that may mean a
 * row is gone.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useSelection } from '@/components/useSelection.ts'
import { deleteMerchant, getMerchant } from '@/services/api/exhibitors.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { isOutage } from '@/services/request.ts'
import { toExhibitor, type Exhibitor } from './exhibitor.ts'
import { idOf, useDirectory } from './useDirectory.ts'
import { useExhibitorExport } from './useExhibitorExport.ts'
import { useExhibitorForm } from './useExhibitorForm.ts'
import { useHall } from './useHall.ts'

/** The page of the exhibitors: their directory, their hall, and what can be done with each of them. */
export function useExhibitors() {
  // These callbacks use `directory` and `hall`, which are set further down. They work because they
  // are wrapped in functions that run later; passing `directory.reload` itself here would fail.
  const page = usePage({
    start: () => reload(),
    show: () => reload({ quiet: true }),
    pull: () => reload(),
    reachBottom: () => directory.isAnswered && directory.list.more(),
  })
  const directory = useDirectory(page)
  const hall = useHall(page)
  function reload(how?: { quiet: boolean }) {
    hall.load()
    return directory.reload(how)
  }

  // ---------- One of them ----------

  /** A colleague may have deleted it: the list tells. */
  function lookAgain(error: unknown): never {
    // An outage says nothing about the exhibitor, so the list is left alone then. The error is
    // thrown on in both cases, for the caller to report.
    if (!isOutage(error)) void directory.reload({ quiet: true })
    throw error
  }
  async function read(id = '') {
    const { merchant, data } = await getMerchant(id, page.at).catch(lookAgain)
    // The record comes under either of two names in the reply. With neither, the exhibitor counts
    // as gone.
    const found = merchant ?? data
    if (!found) throw new Error('展商不存在或已删除')
    return found
  }
  /** As the list has it, which may lack the introductions */
  const opened = shallowRef<Exhibitor>()
  const record = useLoad(read, () => opened.value?.id)
  // The full record is spread last, so its fields win over those of the list row. Until it has
  // loaded, the row alone is shown.
  const detail = reactive({
    record,
    exhibitor: computed(() => opened.value && toExhibitor({ ...opened.value.sent, ...record.value })),
    async open(exhibitor: Exhibitor) {
      // This has to come before the reload, which takes the id from `opened`.
      opened.value = exhibitor
      if (await record.reload({ quiet: true })) directory.list.replace(detail.exhibitor!)
    },
    close() {
      opened.value = undefined
      record.clear()
    },
  })

  // ---------- Deleting one or several ----------

  const selection = useSelection({ rows: () => directory.rows, key: idOf, hidden: 'dropped' })
  // With no rows left there is nothing to pick, so picking ends by itself.
  watch(
    () => directory.state,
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
      // The question names several only while picking. Otherwise the list is expected to hold
      // exactly one exhibitor, and its first is used.
      ask: (exhibitors) => ({
        ...(selection.picking ? askForMany(exhibitors) : askForOne(exhibitors[0]!)),
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除展商失败',
      reload: directory.reload,
      recheck() {
        detail.close() // the list tells whether it's gone
        return directory.reload({ quiet: true })
      },
    },
  )

  return reactive({
    page,
    directory,
    hall,
    reload,
    detail,
    selection,
    remove,
    desk: useExhibitorForm({ page, read, directory }),
    sheet: useExhibitorExport(page, directory),
    narrow(isBig: string) {
      directory.filters.isBig = isBig
      selection.clear()
      return directory.searchNow()
    },
  })
}

export type Exhibitors = ReturnType<typeof useExhibitors>

const nameOf = ({ name, id }: Exhibitor) => name || id
const askForOne = (exhibitor: Exhibitor) => ({
  title: '确认删除展商',
  content: `确定删除参展企业「${nameOf(exhibitor)}」吗？删除后前台展厅将不再展示该展商。`,
})
function askForMany(exhibitors: Exhibitor[]) {
  const { length } = exhibitors
  // Up to three names are listed in full. With five chosen it reads "A、B、C 等 5 家".
  const names = exhibitors.slice(0, 3).map(nameOf).join('、') + (length > 3 ? ` 等 ${length} 家` : '')
  return {
    title: '确认批量删除展商',
    content: `确定永久删除选中的 ${length} 家展商（${names}）吗？删除后前台展厅将立即移除，不可恢复。`,
  }
}
