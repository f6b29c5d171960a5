import { reactive, ref } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { uploadOssFile } from '@/services/api/oss.ts'
import { quietly } from '@/services/api/options.ts'
import { savePhotoItems } from '@/services/api/photos.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { extractUploadUrl } from '@/services/files.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { isRefusal, isUnconfirmed, optionsOf, type ApiError } from '@/services/request.ts'

export const MOST_PHOTOS = 9
const TIMEOUT = 180_000 // a photo of 12 MB takes 96 s at 1 Mbit/s

/** New photos, from the phone or the file library. They get the category that shows when they are asked for. */
export function usePhotoUpload(page: PageState, categoryOf: () => string | null, reload: () => unknown) {
  const busy = ref(false)
  const progress = ref('')
  const library = useLibraryPick(() => page.at)
  useDraft(() => busy.value) // a closed tab would lose those that are still on the phone

  async function store(files: File[]) {
    const urls: string[] = []
    let why = '照片上传失败，请检查网络或权限'
    for (const [n, file] of files.entries()) {
      progress.value = `传 ${n + 1}/${files.length}`
      const options = optionsOf(quietly(page.at), { timeout: TIMEOUT })
      const reply = await uploadOssFile(file, options).catch((error: ApiError) => {
        if (error.kind === 'auth') throw error // none of the others would get through either
        if (error.hasWords || isRefusal(error)) why = error.message
      })
      const url = extractUploadUrl(reply)
      if (url) urls.push(url)
    }
    if (!urls.length) throw new Error(why) // whatever became of the files, the album is as it was
    return urls
  }

  const send = useAction(
    async (files: File[], categoryId: string | null) => {
      const picUrls = await store(files)
      progress.value = '入库中...'
      const { activityId } = page
      try {
        await savePhotoItems({ activityId, categoryId, picUrls }, quietly(page.at))
      } catch (error) {
        if (isUnconfirmed(error)) throw error
        toastWarning('照片已存入素材库，可从「素材库」导入', 2600)
        return false
      }
      const lost = files.length - picUrls.length
      const { length } = picUrls
      toastSuccess(lost ? `已上传 ${length} 张，${lost} 张失败` : `成功上传 ${length} 张现场照片`, 2400)
    },
    { lock: busy, failed: '照片上传失败，请检查网络或权限', reload },
  )

  async function upload() {
    if (busy.value || !page.activityId) return
    const categoryId = categoryOf()
    const files = await chooseFiles({ accept: PICTURES, multiple: true })
    if (!files.length) return
    const more = files.length - MOST_PHOTOS
    if (more > 0) toastWarning(`最多 ${MOST_PHOTOS} 张，其余 ${more} 张未加入`, 2600)
    await send(files.slice(0, MOST_PHOTOS), categoryId)
  }

  const add = useAction(
    async (picUrls: string[], categoryId: string | null) => {
      progress.value = '入库中...'
      await savePhotoItems({ activityId: page.activityId, categoryId, picUrls }, page.at)
      toastSuccess(`已从素材库导入 ${picUrls.length} 张照片`, 2400)
    },
    { lock: busy, failed: '导入照片失败', reload },
  )

  async function importPhotos() {
    if (!page.activityId) return
    const categoryId = categoryOf()
    const urls = await library.pickMany({ title: '从云素材库批量导入照片', acceptType: 'image' })
    if (urls.length) await add(urls.map(forceHttpsOss), categoryId)
  }

  return reactive({ busy, progress, upload, importPhotos, library })
}
