/*
 * Holds the state behind a view of the file library and the actions that change it. The tenant,
 * the kind and the submitted search make up the question that the paged list sends; its replies
 * become assets, which `shown` narrows again locally by kind and by what is typed but not yet
 * searched. Both uploads share one lock and hand the stored addresses to their caller.
 */
import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { exactTenant } from '@/services/api/options.ts'
import { deleteOssFiles, listOssFiles } from '@/services/api/oss.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { filterAssets, toOssAsset, type AssetFilter, type OssAsset } from './ossAsset.ts'
import { uploadPictures } from './uploadPictures.ts'

const namesOf = (assets: readonly OssAsset[]) =>
  namesInQuestion(
    assets.map(({ fileName }) => fileName),
    '个文件',
  )

interface LibraryOptions {
  /** Only the tenant that `scope` names; where it names none, those of all */
  exact?: boolean
  uploaded?: string
  /** `marked`: chosen one by one, however many */
  removed?: (count: number, marked: boolean) => string
}

/** A tenant's file library: its entries, uploads and removals. `scope` names the tenant; without it the current one. */
export function useAssetLibrary(
  scope: () => string | undefined,
  {
    exact = false,
    uploaded = '上传成功',
    removed = (_count, marked) => (marked ? '已批量移除' : '已移除'),
  }: LibraryOptions = {},
) {
  const auth = useAuthStore()
  // With `exact`, a scope that names nobody stays empty instead of falling back to the current
  // tenant; `at` then asks for "ALL".
  const appid = computed(() => normalizeAppid(scope()) || (exact ? '' : auth.effectiveActivityAppid))
  const at = () => (exact ? exactTenant(appid.value || 'ALL') : undefined)
  const filter = ref<AssetFilter>('image')
  const keyword = ref('')
  /** What the server was asked for: all that it found shows */
  const searched = ref('')

  const list = usePagedList({
    limit: 24,
    // Reads `searched`, not `keyword`, so typing alone leaves the question as it is. An empty
    // tenant spreads to nothing, and both tenant fields are left out.
    question: () => ({
      fileType: filter.value === 'all' ? undefined : filter.value,
      keyword: searched.value || undefined,
      ...(appid.value && { appid: appid.value, forceAppidScope: 1 }),
    }),
    async load(part, question) {
      // Records without an address are dropped here, so a part may hold fewer rows than the server
      // sent.
      const { page } = await listOssFiles({ ...part, sidx: 'id', order: 'desc', ...question }, at())
      return { ...page, list: page?.list?.flatMap(toOssAsset) }
    },
    key: ({ key }) => key,
  })

  function search() {
    // Set before the reload, whose question reads it.
    searched.value = keyword.value.trim()
    return list.reload()
  }

  const uploading = ref(false)

  function mustHaveTenant(into: string) {
    if (!into && auth.activeAppid === 'ALL') throw new Error('全部公众号视角下请先切至具体公众号再上传')
  }

  /** `done` gets the addresses in the order of the choice. A file that fails doesn't hold up the others. */
  const uploadImages = useAction(
    async (most: number, done: (urls: string[]) => unknown, into: string = appid.value) => {
      // Checked before the chooser opens, so nobody picks files that can't be placed.
      mustHaveTenant(into)
      const files = await chooseFiles({ accept: PICTURES, multiple: most > 1 })
      const { urls, unsure } = await uploadPictures(files.slice(0, most), into)
      // Empty only when nothing was chosen: if every file fails, `uploadPictures` throws instead.
      if (!urls.length) return
      // Counted against the whole choice, including what `most` cut off: 12 chosen, at most 9 and
      // all of those stored gives 3 missing.
      const missing = files.length - urls.length
      if (missing) toastWarning(`已上传 ${urls.length} 张素材，${missing} 张${unsure ? '未确认' : '未上传'}`)
      else toastSuccess(urls.length > 1 ? `已上传 ${urls.length} 张素材` : uploaded)
      await done(urls)
    },
    { failed: '上传失败', lock: uploading, recheck: list.reload },
  )

  const uploadPdf = useAction(
    async (done: (url: string) => unknown, into: string = appid.value) => {
      mustHaveTenant(into)
      const stored = await chooseAndUpload({ extensions: ['pdf'], appidOverride: into || undefined })
      if (!stored) return
      toastSuccess('PDF 已上传至素材库')
      await done(forceHttpsOss(stored.url))
    },
    { failed: '上传失败', cut: 32, lock: uploading, recheck: list.reload },
  )

  const remove = useAction(
    async (assets: OssAsset[], marked: boolean) => {
      await deleteOssFiles(
        assets.map(({ id }) => id),
        at(),
      )
      toastSuccess(removed(assets.length, marked))
    },
    {
      // A search may hide some that are still ticked
      ask: (assets, marked) => ({
        title: marked ? '批量删除素材记录' : '删除素材记录',
        content: marked
          ? `确定删除选中的 ${assets.length} 条素材记录吗？${namesOf(assets)}（仅移除素材库记录，不影响已引用该链接的页面）`
          : '确定从素材库移除该记录吗？（仅移除记录，不影响已引用该链接的页面）',
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      reload: list.reload,
    },
  )

  // `reactive` unwraps the refs, so users read and set `library.filter` without `.value`.
  return reactive({
    list,
    filter,
    keyword,
    shown: computed(() => {
      // Once the words in the box are those searched for, the local filter gets none: it looks
      // only at name, id and address, and could hide a hit that the server found otherwise. Typing
      // on from "a" to "ab" narrows the loaded rows until the next search.
      const typed = keyword.value.trim() === searched.value ? '' : keyword.value
      return filterAssets(list.rows, filter.value, typed)
    }),
    search,
    mayRemove: computed(() => auth.isSystemAdmin || auth.canPerm('sys:oss:all')),
    uploading,
    uploadImages,
    uploadPdf,
    remove,
  })
}
