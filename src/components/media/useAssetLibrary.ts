import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { deleteOssFiles, listOssFiles } from '@/services/api/oss.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { normalizeAppid } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { filterAssets, toOssAsset, type AssetFilter, type OssAsset } from './ossAsset.ts'
import { uploadPictures } from './uploadPictures.ts'

/** A tenant's file library: its entries, uploads and removals. `scope` names the tenant; without it the current one. */
export function useAssetLibrary(scope: () => string | undefined) {
  const auth = useAuthStore()
  const appid = computed(() => normalizeAppid(scope()) || auth.effectiveActivityAppid)
  const filter = ref<AssetFilter>('image')
  const keyword = ref('')

  const list = usePagedList({
    limit: 24,
    question: () => ({
      fileType: filter.value === 'all' ? undefined : filter.value,
      ...(appid.value && { appid: appid.value, forceAppidScope: 1 }),
    }),
    async load(at, question) {
      const { page } = await listOssFiles({ ...at, sidx: 'id', order: 'desc', ...question })
      return { ...page, list: page?.list?.flatMap(toOssAsset) }
    },
    key: ({ key }) => key,
  })

  const uploading = ref(false)

  function mustHaveTenant() {
    if (!appid.value && auth.activeAppid === 'ALL')
      throw new Error('全部公众号视角下请先切至具体公众号再上传')
  }

  /** `done` gets the addresses in the order of the choice. A file that fails doesn't hold up the others. */
  const uploadImages = useAction(
    async (most: number, done: (urls: string[]) => unknown) => {
      mustHaveTenant()
      const files = await chooseFiles({ accept: PICTURES, multiple: most > 1 })
      const urls = await uploadPictures(files.slice(0, most), appid.value)
      if (!urls.length) return
      const missing = files.length - urls.length
      if (missing) toastWarning(`已上传 ${urls.length} 张素材，${missing} 张未上传`)
      else toastSuccess(urls.length > 1 ? `已上传 ${urls.length} 张素材` : '上传成功')
      await done(urls)
    },
    { failed: '上传失败', lock: uploading },
  )

  const uploadPdf = useAction(
    async (done: (url: string) => unknown) => {
      mustHaveTenant()
      const stored = await chooseAndUpload({ extensions: ['pdf'], appidOverride: appid.value || undefined })
      if (!stored) return
      toastSuccess('PDF 已上传至素材库')
      await done(forceHttpsOss(stored.url))
    },
    { failed: '上传失败', cut: 32, lock: uploading },
  )

  const remove = useAction(
    async (assets: OssAsset[], marked: boolean) => {
      await deleteOssFiles(assets.map(({ id }) => id))
      toastSuccess(marked ? '已批量移除' : '已移除')
    },
    {
      ask: ({ length }, marked) => ({
        title: marked ? '批量删除素材记录' : '删除素材记录',
        content: marked
          ? `确定删除选中的 ${length} 条素材记录吗？（仅移除素材库记录，不影响已引用该链接的页面）`
          : '确定从素材库移除该记录吗？（仅移除记录，不影响已引用该链接的页面）',
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      reload: list.reload,
    },
  )

  return reactive({
    list,
    filter,
    keyword,
    shown: computed(() => filterAssets(list.rows, filter.value, keyword.value)),
    mayRemove: computed(() => auth.isSystemAdmin || auth.canPerm('sys:oss:all')),
    uploading,
    uploadImages,
    uploadPdf,
    remove,
  })
}
