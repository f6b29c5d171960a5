/*
 * Drives the page that lists, filters, selects, uploads and removes stored files. The account in
 * the page's query or the active one decides appid, and the library reads it through a getter at
 * each use. Filters go through show, which sets the filter, clears the selection and searches
 * again. A change of tenant drops what was picked or opened and searches anew once the page is
 * ready.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { AssetFilter, OssAsset } from '@/components/media/ossAsset.ts'
import { useAssetLibrary } from '@/components/media/useAssetLibrary.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useSelection } from '@/components/useSelection.ts'
import { toastWarning } from '@/services/feedback.ts'
import { getStoredAppid, normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'

/** The files of the account that the page names, or of all accounts. */
export function useLibraryPage() {
  const auth = useAuthStore()
  // The callbacks name library, which is declared further down because it needs appid, and appid
  // needs page.query. They may run only after that declaration.
  const page = usePage({
    currentConference: false,
    start: () => library.search(),
    pull: () => library.search(),
    reachBottom: () => library.list.more(),
  })

  const named = normalizeAppid(page.query.appid)
  // An account named in the query stays in force whatever account is active.
  const appid = computed(() => named || normalizeAppid(auth.activeAppid) || normalizeAppid(getStoredAppid()))
  const accountName = computed(() => {
    if (!appid.value) return '全部公众号'
    return auth.accounts.find((account) => account.appid === appid.value)?.name || named || '当前公众号'
  })

  const library = useAssetLibrary(() => appid.value, {
    exact: true,
    uploaded: '图片上传成功',
    removed: (count, marked) => (marked ? `已批量移除 ${count} 条` : '已移除记录'),
  })
  library.filter = 'all'
  // Rows without an id can't be ticked, neither one by one nor all together.
  const mayGo = ({ id }: OssAsset) => id !== ''
  const selection = useSelection({
    rows: () => library.list.rows.filter(mayGo),
    shown: () => library.shown.filter(mayGo),
    key: ({ key }: OssAsset) => key,
    hidden: 'dropped',
  })
  const opened = shallowRef<OssAsset>()

  // Ticks, the opened file and a pending choice of account belong to the tenant before.
  watch(
    () => auth.tenantVersion,
    () => {
      selection.pick(false)
      opened.value = undefined
      choosing.value = undefined
      if (page.ready) void library.search()
    },
  )

  function show(filter: AssetFilter) {
    library.filter = filter
    selection.clear()
    return library.search()
  }
  function showAll() {
    library.keyword = ''
    return show('all')
  }

  async function removePicked() {
    // If the removal doesn't go through, the ticks stay for another try.
    if (await library.remove(selection.picked, true)) selection.pick(false)
  }
  async function removeOpened() {
    // Held before the wait, since opened may change while the removal runs.
    const asset = opened.value!
    if (!(await library.remove([asset], false))) return
    selection.untick(asset.key)
    opened.value = undefined
  }

  // ---------- Uploads ----------

  /** An account must be chosen first: a file of no account is found by nobody */
  const choosing = ref<'image' | 'pdf'>()

  // The account is passed along, as it may come from the choice and not from appid. A PDF switches
  // the list to PDFs afterwards; images keep the filter that is set.
  function send(what: 'image' | 'pdf', into: string) {
    choosing.value = undefined
    if (what === 'image') void library.uploadImages(9, () => library.search(), into)
    else void library.uploadPdf(() => show('pdf'), into)
  }
  // With an account it uploads at once; without one it asks which, if there are usable ones, and
  // else only warns.
  function upload(what: 'image' | 'pdf') {
    if (appid.value) send(what, appid.value)
    else if (auth.accounts.some((account) => normalizeAppid(account.appid))) choosing.value = what
    else toastWarning('请先切换至具体公众号后再上传素材', 2400)
  }

  return reactive({
    page,
    appid,
    accountName,
    library,
    selection,
    opened,
    show,
    showAll,
    /** By what is typed, or by what the server was asked for */
    isNarrowed: computed(
      () => library.filter !== 'all' || !!library.keyword.trim() || !!library.list.question?.keyword,
    ),
    removePicked,
    removeOpened,
    choosing,
    send,
    upload,
  })
}
