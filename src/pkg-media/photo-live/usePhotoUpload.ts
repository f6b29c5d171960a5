import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useLibraryPick } from '@/components/media/useLibraryPick.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction, whyOf } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { uploadOssFile } from '@/services/api/oss.ts'
import { quietly } from '@/services/api/options.ts'
import { listPhotoItems, savePhotoItems } from '@/services/api/photos.ts'
import { hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { extractUploadUrl } from '@/services/files.ts'
import { isSameFile } from '@/services/format/fileName.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { readAll } from '@/services/manyCalls.ts'
import { isUnconfirmed, type ApiError } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { toPhoto } from './photos.ts'

export const MOST_PHOTOS = 9
const FAILED = '照片上传失败，请检查网络或权限'

/** On its way from this phone into the album */
interface NewPhoto {
  file: File
  categoryId: string | null
  /** Where the file library has it, once it has */
  url: string
  /** It was sent to the album, and no reply came */
  unsure: boolean
}

const newUpload = () => ({
  busy: ref(false),
  progress: ref(''),
  /** What isn't in the album yet */
  waiting: shallowRef<NewPhoto[]>([]),
})

/** By user and conference: it goes on while other work is done, and whoever comes back finds what is missing. */
const uploads = new Map<string, ReturnType<typeof newUpload>>()

/** New photos, from the phone or the file library. They get the category that shows when they are asked for. */
export function usePhotoUpload(page: PageState, categoryOf: () => string | null, reload: () => unknown) {
  const auth = useAuthStore()
  const owner = auth.ownerNumber
  const key = `${owner} ${page.activityId}`
  const current = uploads.get(key) ?? newUpload()
  uploads.set(key, current)
  const { busy, progress, waiting } = current
  const library = useLibraryPick(() => page.at)
  useDraft(() => waiting.value.length > 0) // a closed tab would lose them
  // Some have arrived: perhaps those that were sent on an earlier visit
  watch(waiting, (now, before) => now.length < before.length && reload())

  const drop = (photos: NewPhoto[]) =>
    void (waiting.value = waiting.value.filter((photo) => !photos.includes(photo)))

  /** These pictures are in the album, however they got there. */
  function dropArrived(picUrls: string[]) {
    const isThere = ({ url }: NewPhoto) => picUrls.some((one) => url && isSameFile(one, forceHttpsOss(url)))
    drop(waiting.value.filter(isThere))
  }
  async function lookForThem() {
    progress.value = '核对中...'
    const photos = await readAll(pagesOf(page, listPhotoItems, toPhoto), ({ id }) => id)
    dropArrived(photos.map(({ picUrl }) => picUrl))
  }

  /** Whoever has signed in since would send them in their own name. */
  const isOver = () => auth.ownerNumber !== owner

  /** Into the file library. One that fails doesn't hold up the others; answers why. */
  async function store(photos: NewPhoto[]) {
    let why = FAILED
    for (const [n, photo] of photos.entries()) {
      if (photo.url || isOver()) continue
      progress.value = `传 ${n + 1}/${photos.length}`
      try {
        photo.url = extractUploadUrl(await uploadOssFile(photo.file, quietly(page.at)))
      } catch (error) {
        if ((error as ApiError).kind === 'auth') throw error // none of the others would get through either
        why = whyOf(error) || why
      }
    }
    return why
  }

  async function register(photos: NewPhoto[]) {
    progress.value = '入库中...'
    const { activityId } = page
    for (const categoryId of new Set(photos.map((photo) => photo.categoryId))) {
      const alike = photos.filter((photo) => photo.categoryId === categoryId)
      const picUrls = alike.map(({ url }) => url)
      try {
        await savePhotoItems({ activityId, categoryId, picUrls }, quietly(page.at))
      } catch (error) {
        for (const photo of alike) photo.unsure = isUnconfirmed(error)
        throw error
      }
      drop(alike)
    }
  }

  const send = useAction(
    async (chosen: NewPhoto[]) => {
      if (chosen.some(({ unsure }) => unsure)) await lookForThem() // nothing gets there twice
      const photos = chosen.filter((photo) => waiting.value.includes(photo))
      if (!photos.length) return void toastSuccess('照片已在相册中')
      const why = await store(photos)
      if (isOver()) return false
      const stored = photos.filter(({ url }) => url)
      if (!stored.length) throw new Error(why) // whatever became of the files, the album is as it was
      await register(stored)
      const { length } = stored
      const failed = photos.length - length
      toastSuccess(failed ? `已上传 ${length} 张，${failed} 张失败` : `成功上传 ${length} 张现场照片`, 2400)
    },
    { lock: busy, failed: FAILED, recheck: () => lookForThem().catch(() => {}) },
  )

  async function upload() {
    if (busy.value || !page.activityId) return
    const categoryId = categoryOf()
    const files = await chooseFiles({ accept: PICTURES, multiple: true })
    if (!files.length) return
    const more = files.length - MOST_PHOTOS
    if (more > 0) toastWarning(`最多 ${MOST_PHOTOS} 张，其余 ${more} 张未加入`, 2600)
    const photos = files.slice(0, MOST_PHOTOS).map((file) => take(file, categoryId))
    waiting.value = [...new Set([...waiting.value, ...photos])]
    await send(photos)
  }

  /** Chosen anew in place of a tap on 「重新上传」, it's still the same photo, and may have got halfway. */
  function take(file: File, categoryId: string | null): NewPhoto {
    const { name, size } = file
    const known = waiting.value.find((photo) => photo.file.name === name && photo.file.size === size)
    return Object.assign(known ?? { url: '', unsure: false }, { file, categoryId })
  }

  /** Those that wait for a tap, in words */
  const missing = computed(() => {
    const { length } = waiting.value
    if (busy.value || !length) return ''
    return `${length} 张照片${waiting.value.some(({ unsure }) => unsure) ? '未确认' : '未上传'}`
  })

  async function giveUp() {
    const question = {
      title: '放弃未上传的照片',
      content: `${missing.value}，放弃后需要重新选择。`,
      confirmText: '放弃',
      tone: 'danger',
    } as const
    if (await hostDialog.confirm(question)) drop(waiting.value)
  }

  const add = useAction(
    async (picUrls: string[], categoryId: string | null) => {
      progress.value = '入库中...'
      await savePhotoItems({ activityId: page.activityId, categoryId, picUrls }, page.at)
      dropArrived(picUrls)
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

  return reactive({
    busy,
    progress,
    upload,
    missing,
    again: () => send(waiting.value),
    giveUp,
    importPhotos,
    library,
  })
}
