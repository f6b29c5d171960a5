import { onBeforeUnmount, reactive, ref } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { shrinkPicture } from '@/platform/pictures.ts'
import { getAiImportCapability } from '@/services/api/agendaImport.ts'
import { uploadOssFile } from '@/services/api/oss.ts'
import { toastWarning } from '@/services/feedback.ts'
import { extractUploadUrl } from '@/services/files.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { MOST, type SourceDesk } from './useSourceDesk.ts'

/** A picture of this phone */
interface SourceImage {
  file: File
  /** What shows of it: empty until it was made small */
  shown: string
  /** Where it is online, once it was sent */
  url: string
}

/** Pictures of this phone, in the order in which the agenda goes on. */
export function useImageSource({ page, lock, progress, give, readFiles }: SourceDesk) {
  const capability = useLoad(async () => (await getAiImportCapability(page.at)).result ?? {})

  const images = ref<SourceImage[]>([])
  onBeforeUnmount(() => images.value.forEach(({ shown }) => URL.revokeObjectURL(shown)))

  async function addImages() {
    const files = await chooseFiles({ accept: PICTURES, multiple: true })
    const room = MOST - images.value.length
    const added = files.slice(0, room).map((file) => reactive({ file, shown: '', url: '' }))
    images.value.push(...added)
    const left = files.length - added.length
    if (left) toastWarning(`最多 ${MOST} 张，其余 ${left} 张未加入`)
    // One after the other: a cheap phone's memory holds no two photos as cameras make them
    for (const image of added) image.shown = URL.createObjectURL(await shrinkPicture(image.file))
  }
  function moveForward(index: number) {
    images.value.splice(index - 1, 2, images.value[index]!, images.value[index - 1]!)
  }

  async function upload({ file }: SourceImage, n: number) {
    progress.value = `上传原图 (${n}/${images.value.length})...`
    const url = extractUploadUrl(await uploadOssFile(file, page.at))
    if (!url) throw new Error(`第 ${n} 张图片上传未返回地址`)
    return forceHttpsOss(url)
  }

  const readImages = useAction(
    async () => {
      const { visionSupported, imageHint } = capability.value ?? {}
      if (visionSupported === false) throw new Outdated(imageHint || '当前模型暂不支持识图')
      for (const [n, image] of images.value.entries()) image.url ||= await upload(image, n + 1)
      const files = images.value.map(({ url, file }) => ({ url, name: file.name }))
      await readFiles(files, `${files.length} 张议程长图合并识别`)
      give(images.value.map(({ file }) => file))
    },
    { failed: '上传或创建识别任务失败', lock },
  )

  return { capability, images, addImages, moveForward, readImages }
}
