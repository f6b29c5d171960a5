/*
 * Uploads a chosen document as the source of a new task and hands the reply to the desk's begin,
 * which has the task followed under the document's file name.
 */
import { useAction } from '@/components/useAction.ts'
import { createAiImportDocumentTask } from '@/services/api/agendaImport.ts'
import type { SourceDesk } from './useSourceDesk.ts'

/** A document of this phone: chosen, it is read at once. */
export function useDocumentSource({ page, lock, progress, where, begin }: SourceDesk) {
  const readDocument = useAction(
    async () => {
      progress.value = '正在上传文档...'
      // Unset fields, such as a null placeId without a hall, are left out of the upload.
      const fields = Object.entries(where()).filter((field): field is [string, string] => !!field[1])
      const made = await createAiImportDocumentTask(Object.fromEntries(fields), page.at)
      if (!made) return false
      begin(made, '文档上传成功但未返回 taskId', made.fileName)
    },
    { failed: '文档解析启动失败', lock },
  )

  return { readDocument }
}
