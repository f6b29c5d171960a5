import { computed, onBeforeUnmount, reactive, ref, watch } from 'vue'
import { toOssAsset } from '@/components/media/ossAsset.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useLoad } from '@/components/useLoad.ts'
import { readClipboard } from '@/platform/clipboard.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { readCmsAgendaHint, takeAgendaPreload, type CmsAgendaCandidate } from '@/services/agendaHandoff.ts'
import {
  createAiImportDocumentTask,
  createAiImportMultiUrlTask,
  createAiImportTextTask,
  createAiImportUrlTask,
  getAiImportCapability,
} from '@/services/api/agendaImport.ts'
import { listOssFiles, uploadOssFile } from '@/services/api/oss.ts'
import { showHostToast, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { extractUploadUrl } from '@/services/files.ts'
import { textOf } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import type { ImportTask } from './useImportTask.ts'
import type { TargetPlace } from './useTargetPlace.ts'

/** Pictures, or files, that one task reads */
export const MOST = 12
export const MOST_LETTERS = 20_000

/** A file that is online: of the microsite, or of the library */
interface SourceFile {
  url: string
  name: string
}

/** A picture of this phone */
interface SourceImage {
  file: File
  shown: string
  /** Where it is online, once it was sent */
  url: string
}

const shownOf = ({ shown }: SourceImage) => shown
const urlOf = ({ url }: SourceFile) => url
const isPdf = ({ url }: SourceFile) => /\.pdf($|\?)/i.test(url)
const toFiles = (urls: string[]) =>
  urls.flatMap((url) => toOssAsset({ url })).map(({ url, fileName }) => ({ url, name: fileName }))

/** What the AI is given to read. The sources stay as they are, so that they can be sent again. */
export function useSources(page: PageState, target: TargetPlace, task: ImportTask) {
  const kind = ref<'image' | 'doc' | 'text' | 'cloud'>('image')
  const lock = ref(false)
  /** What is being done with them */
  const progress = ref('')

  /** What the AI has, or the page was opened with: nobody has to look for it again */
  const given = reactive(new Set(['']))
  const give = (sources: string[]) => sources.forEach((one) => given.add(one))
  useDraft(
    () =>
      ![...images.value.map(shownOf), ...chosen.value.map(urlOf), text.value.trim()].every((one) =>
        given.has(one),
      ),
    { title: '放弃未识别的素材', content: '已添加的素材还没有交给 AI 识别。', cancelText: '继续添加' },
  )

  const capability = useLoad(async () => (await getAiImportCapability(page.at)).result ?? {})

  const where = () => ({
    activityId: page.activityId,
    placeId: target.id || null,
    appid: page.at || undefined,
  })

  function begin(
    { result }: { result?: { taskId?: unknown } },
    missing: string,
    label: string,
    urls?: string[],
  ) {
    const taskId = textOf(result?.taskId)
    if (!taskId) throw new Error(missing)
    void task.start(taskId, label, urls)
  }

  /** One file gives the task its name. */
  async function readFiles(files: SourceFile[], together: string) {
    progress.value = '正在创建 AI 识图任务...'
    const [fileUrls, fileNames] = [files.map(({ url }) => url), files.map(({ name }) => name)]
    const pictures = files.filter((file) => !isPdf(file)).map(({ url }) => url)
    if (files.length === 1) {
      const made = await createAiImportUrlTask({ fileUrl: fileUrls[0], ...where() }, page.at)
      return begin(made, '创建识别任务未返回 taskId', fileNames[0]!, pictures)
    }
    const made = await createAiImportMultiUrlTask({ ...where(), fileUrls, fileNames }, page.at)
    begin(made, '创建多图合并任务未返回 taskId', together, pictures)
  }

  // ---------- Pictures of this phone ----------

  const images = ref<SourceImage[]>([])
  onBeforeUnmount(() => images.value.forEach(({ shown }) => URL.revokeObjectURL(shown)))

  async function addImages() {
    const files = await chooseFiles({ accept: PICTURES, multiple: true })
    const room = MOST - images.value.length
    const added = files.slice(0, room).map((file) => ({ file, shown: URL.createObjectURL(file), url: '' }))
    images.value.push(...added)
    const left = files.length - added.length
    if (left) toastWarning(`最多 ${MOST} 张，其余 ${left} 张未加入`)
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
      give(images.value.map(shownOf))
    },
    { failed: '上传或创建识别任务失败', lock },
  )

  // ---------- A document, or a text ----------

  const readDocument = useAction(
    async () => {
      progress.value = '正在上传文档...'
      const fields = Object.entries(where()).filter((field): field is [string, string] => !!field[1])
      const made = await createAiImportDocumentTask(Object.fromEntries(fields), page.at)
      if (!made) return false
      begin(made, '文档上传成功但未返回 taskId', made.fileName)
    },
    { failed: '文档解析启动失败', lock },
  )

  const text = ref('')

  async function paste() {
    const copied = await readClipboard().catch(() => undefined)
    if (copied === undefined) return void showHostToast('请直接在输入框长按粘贴')
    if (!copied.trim()) return void showHostToast('剪贴板为空')
    text.value = copied.slice(0, MOST_LETTERS)
    if (copied.length > MOST_LETTERS) toastWarning(`内容过长，仅读取前 ${MOST_LETTERS} 字`)
    else toastSuccess('已读取剪贴板文字')
  }

  const readText = useAction(
    async () => {
      progress.value = '提交中...'
      const wanted = text.value.trim()
      const made = await createAiImportTextTask({ text: wanted, ...where() }, page.at)
      begin(made, '创建文本任务失败', `文本粘贴 (${wanted.length} 字)`)
      give([wanted])
    },
    { failed: '文本识别启动失败', lock },
  )

  // ---------- Files that are online ----------

  const chosen = ref<SourceFile[]>([])
  const placeOf = (url: string) => chosen.value.findIndex((file) => file.url === url) + 1

  function toggle(file: SourceFile) {
    const place = placeOf(file.url)
    if (place) chosen.value.splice(place - 1, 1)
    else if (chosen.value.length < MOST) chosen.value.push(file)
    else showHostToast(`单次最多同时选择 ${MOST} 份素材`)
  }

  const readChosen = useAction(
    async () => {
      await readFiles(chosen.value, `云素材/微站 ${chosen.value.length} 份合并识别`)
      give(chosen.value.map(urlOf))
    },
    { failed: '启动识别失败', lock },
  )
  const readPdfs = useAction((files: SourceFile[]) => readFiles(files, `云素材 PDF ${files.length} 份`), {
    failed: '启动云素材解析失败',
    lock,
  })

  const library = useLoad(
    async (appid) => {
      const query = { fileType: 'image', page: 1, limit: 30, sidx: 'id', order: 'desc' }
      const { page: found } = await listOssFiles(
        { ...query, ...(appid && { appid, forceAppidScope: 1 }) },
        appid,
      )
      return found?.list?.flatMap(toOssAsset) ?? []
    },
    () => page.at,
  )
  watch(kind, (now) => {
    if (now === 'cloud' && library.value === undefined) void library.reload()
  })

  /** The whole library: for `chosen`, or for PDFs that are read at once */
  const picking = ref<'cloud' | 'doc'>()
  function pick(wanted: 'cloud' | 'doc') {
    if (wanted === 'doc' || chosen.value.length < MOST) picking.value = wanted
    else showHostToast(`单次最多选择 ${MOST} 份素材，请先取消部分已选项`)
  }
  function take(urls: string[]) {
    const files = toFiles(urls)
    const isForTask = picking.value === 'doc'
    picking.value = undefined
    if (isForTask) return void (files.length && readPdfs(files))
    const added = files.filter(({ url }) => !placeOf(url)).slice(0, MOST - chosen.value.length)
    chosen.value.push(...added)
    if (added.length) toastSuccess(`已加入 ${added.length} 份云素材`)
  }

  // ---------- What the microsite offers ----------

  const handed = ref<CmsAgendaCandidate[]>([])
  const hint = useLoad(() => readCmsAgendaHint(page.activityId, page.at))
  const candidates = computed(() => {
    const all = [...handed.value, ...(hint.value?.agendaCandidates ?? [])]
    return all.filter(({ fileUrl }, n) => all.findIndex((one) => one.fileUrl === fileUrl) === n)
  })

  /** Answers whether the page was opened with files. */
  function start(): boolean {
    void capability.reload()
    void hint.reload()
    handed.value = takeAgendaPreload(page.activityId)
    if (!handed.value.length) return false
    kind.value = 'cloud'
    chosen.value = handed.value.slice(0, MOST).map(({ fileUrl, title }) => ({ url: fileUrl, name: title }))
    give(chosen.value.map(urlOf))
    showHostToast(`已带入 ${chosen.value.length} 份议程素材`)
    return true
  }

  return reactive({
    kind,
    busy: lock,
    capability,
    start,
    images,
    progress,
    addImages,
    moveForward,
    readImages,
    readDocument,
    text,
    paste,
    readText,
    chosen,
    placeOf,
    toggle,
    readChosen,
    library,
    picking,
    pick,
    take,
    candidates,
  })
}
