/*
 * Takes an agenda as text, from the clipboard or the input, and has it read as a task; the text
 * stays, so it can be sent again.
 */
import { ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { readClipboard } from '@/platform/clipboard.ts'
import { createAiImportTextTask } from '@/services/api/agendaImport.ts'
import { showHostToast, toastSuccess, toastWarning } from '@/services/feedback.ts'
import type { SourceDesk } from './useSourceDesk.ts'

export const MOST_LETTERS = 20_000

/** An agenda that was sent as a message. */
export function useTextSource({ page, lock, progress, give, where, begin }: SourceDesk) {
  const text = ref('')

  async function paste() {
    // Undefined stands for a clipboard that couldn't be read, apart from one that is empty.
    const copied = await readClipboard().catch(() => undefined)
    if (copied === undefined) return void showHostToast('请直接在输入框长按粘贴')
    if (!copied.trim()) return void showHostToast('剪贴板为空')
    // Replaces what was there. Of 20,500 letters the first 20,000 stay, with a warning.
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
      // Reached only if begin found a task id; trimmed, as useSources compares it.
      give([wanted])
    },
    { failed: '文本识别启动失败', lock },
  )

  return { text, paste, readText }
}
