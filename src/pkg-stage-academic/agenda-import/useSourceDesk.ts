import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { createAiImportMultiUrlTask, createAiImportUrlTask } from '@/services/api/agendaImport.ts'
import { textOf } from '@/services/format/record.ts'
import type { ImportTask } from './useImportTask.ts'
import type { TargetPlace } from './useTargetPlace.ts'

/** Pictures, or files, that one task reads */
export const MOST = 12

/** A file that is online: of the microsite, or of the library */
export interface SourceFile {
  url: string
  name: string
}

const isPdf = ({ url }: SourceFile) => /\.pdf($|\?)/i.test(url)

/** What all kinds of sources work with: how one becomes the task that the AI reads. */
export function useSourceDesk(page: PageState, target: TargetPlace, task: ImportTask) {
  const kind = ref<'image' | 'doc' | 'text' | 'cloud'>('image')
  const lock = ref(false)
  /** What is being done with the sources */
  const progress = ref('')

  /** What the AI has, or the page was opened with: nobody has to look for it again */
  const given = reactive(new Set<string | File>(['']))
  const give = (sources: (string | File)[]) => sources.forEach((one) => given.add(one))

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

  return { page, kind, lock, progress, given, give, where, begin, readFiles }
}

export type SourceDesk = ReturnType<typeof useSourceDesk>
