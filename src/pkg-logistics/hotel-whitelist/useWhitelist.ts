/*
 * Builds the state of the whitelist page: the chosen hotel, the filter, the paged list of people,
 * the hotel's policy and the actions that change or export the list. The hotel's id drives it:
 * when it changes, policy and list load again, and the list's question carries it with the filter.
 * Pasting, candidates, removal and import share one lock and the list's reload. `sharedByPage`
 * turns the factory into the exported starter and reader.
 */
import { computed, reactive, ref, watch } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  deleteHotelWhitelist,
  hotelWhitelistExportUrl,
  importHotelWhitelist,
  listHotelWhitelist,
} from '@/services/api/hotelWhitelist.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { useHotels } from '../lodging/useHotels.ts'
import { useCandidates } from './useCandidates.ts'
import { usePastedNames } from './usePastedNames.ts'
import { usePolicy } from './usePolicy.ts'
import { nameOf, toWhitelistEntry, type WhitelistEntry } from './whitelist.ts'

export const bookedOptions = [
  { value: '', label: '全部' },
  { value: '1', label: '已预订' },
  { value: '0', label: '未预订' },
]

/** Who may book a hotel on special terms, and what these are. */
function createWhitelist() {
  // `start` is hoisted, but `reload` is a const declared further down, so the arrow puts off
  // reading it until a pull.
  const page = usePage({ start, pull: () => reload() })
  const hotels = useHotels(page)
  const filter = reactive({ keyword: '', bookedStatus: '' })

  const pages = pagesOf(page, listHotelWhitelist, toWhitelistEntry)
  const list = usePagedList({
    // The trimmed keyword must follow the spread, or the raw text in `filter` would win.
    question: () => ({ hotelActivityId: hotels.id, ...filter, keyword: filter.keyword.trim() }),
    load: pages,
    key: ({ id }: WhitelistEntry) => id,
    limit: 30,
  })
  const policy = usePolicy(page, hotels)

  const reload = () => Promise.all([policy.reload(), list.reload()])
  // With a hotel already chosen its data is read again without waiting; the returned promise is
  // that of the hotel list alone. With none chosen yet, the watcher on the id below does the first
  // load.
  function start() {
    if (hotels.id) void reload()
    return hotels.list.reload()
  }
  watch(() => hotels.id, reload)
  watch(
    () => filter.bookedStatus,
    () => list.reload(),
  )

  // ---------- What staff change ----------

  const lock = ref(false)
  // These writes change people, not terms, so the list is reloaded and the policy is left alone.
  const write = { lock, reload: list.reload }
  const pasted = usePastedNames({ page, hotels, ...write })
  const candidates = useCandidates({ page, hotels, ...write })

  const remove = useAction(
    async ({ id }: WhitelistEntry) => {
      await deleteHotelWhitelist([id], page.at)
      toastSuccess('已移除')
    },
    {
      ...write,
      ask: (entry) => ({
        title: '移除白名单',
        content: `确定将「${nameOf(entry)}」移出本酒店白名单吗？`,
        confirmText: '确认移除',
        tone: 'danger',
      }),
      failed: '移除失败',
    },
  )

  const importSheet = useAction(
    async () => {
      // A falsy reply ends the action with false, before the success message.
      if (!(await importHotelWhitelist(hotels.id, page.at))) return false
      toastSuccess('表格导入成功')
    },
    { ...write, failed: '表格导入失败', cut: 32 },
  )

  const exportList = useAction(
    () => openOwnFile(hotelWhitelistExportUrl(hotels.id), '酒店白名单.csv', page.at),
    { failed: '导出失败，请稍后重试' },
  )

  return reactive({
    page,
    hotels,
    filter,
    list,
    policy,
    lock,
    pasted,
    candidates,
    remove,
    importSheet,
    exportList,
    isFiltered: computed(() => !!filter.keyword.trim() || !!filter.bookedStatus),
  })
}

export const { start: startWhitelist, use: useWhitelist } = sharedByPage(createWhitelist)
