/*
 * Keeps the text and pictures of an unsent question and hands both to `ask`, which answers whether
 * it took them. They are cleared only after a yes, so a refused question stays ready to be sent
 * again. A picture is uploaded as soon as it is chosen, so sending passes on what the upload
 * returned.
 */
import { reactive, ref, watch } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { uploadCopilotAttachment } from '@/services/api/copilot.ts'
import { toastSuccess, whileLoading } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf } from '@/services/format/record.ts'
import { useAuthStore } from '@/stores/auth.ts'
import type { CopilotAttachment } from './useCopilotRun.ts'

/** The question being written, and the pictures that go with it. */
export function useComposer(ask: (text: string, attachments: CopilotAttachment[]) => boolean) {
  const auth = useAuthStore()
  const text = ref('')
  const attachments = ref<CopilotAttachment[]>([])
  useDraft(() => text.value.trim() !== '' || attachments.value.length > 0)
  watch(
    () => auth.tenantVersion,
    () => (attachments.value = []), // they lie with the other tenant
  )

  const attach = useAction(
    async () => {
      const [file] = await chooseFiles({ accept: PICTURES })
      if (!file) return
      const { data = {} } = await whileLoading('正在上传附件...', () =>
        uploadCopilotAttachment(file, auth.effectiveActivityAppid),
      )
      const attachmentId = normalizeId(data.attachmentId)
      // A reply without an id counts as a failed upload: nothing is pushed.
      if (!attachmentId) throw new Error('上传失败')
      attachments.value.push({ ...data, attachmentId, fileName: textOf(data.fileName) || '图片附件' })
      toastSuccess('附件已就绪，可发送提问')
    },
    { failed: '上传失败', cut: 28 },
  )

  function send() {
    if (!ask(text.value, attachments.value)) return
    text.value = ''
    // Replaced, not emptied: `ask` was given the old array and passes it on to the request.
    attachments.value = []
  }

  return reactive({
    text,
    attachments,
    attach,
    drop: (index: number) => void attachments.value.splice(index, 1),
    send,
  })
}
