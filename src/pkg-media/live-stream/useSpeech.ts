/*
 * Sends words and pictures to the chat room under a chosen sender name. The draft holds text, role
 * and title, and sender is worked out from the last two for both ways of sending. Text goes out
 * from send directly; a picture passes through sendPicture, which chooses and confirms, and then
 * through postPicture, which shrinks and uploads.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { shrinkPicture } from '@/platform/pictures.ts'
import { sendChatImage, sendChatMessage } from '@/services/api/live.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { chatSenderRoles } from './chat.ts'

/** What staff say in the chat room, in words and pictures, and as whom. */
export function useSpeech(page: PageState, pushKey: Ref<string>, reload: () => unknown) {
  const draft = reactive({ text: '', role: chatSenderRoles[0]!, title: '' })
  useDraft(() => draft.text.trim() !== '', {
    title: '放弃未发送的发言',
    content: '已填写的内容还没有发送。',
  })
  // A picked role wins, then the typed title, then the first role. With role '' and title ' 嘉宾 '
  // the sender is '嘉宾'.
  const sender = computed(() => draft.role || draft.title.trim() || chatSenderRoles[0]!)

  const send = useAction(
    async (key: string) => {
      const msg = draft.text.trim()
      if (!msg || !key) return false
      const { activityId, at } = page
      // Held before the request, so the toast names who was sent even if the role changes
      // meanwhile.
      const senderName = sender.value
      await sendChatMessage({ pushKey: key, activityId, msg, senderName }, at)
      // Whatever was typed while the request ran stays in the draft.
      if (draft.text.trim() === msg) draft.text = ''
      toastSuccess(`已以「${senderName}」身份发送`)
    },
    { failed: '发送发言失败，请重试', reload, unsure: '上次发言结果未确认，可能已经发出。仍要再发一次吗？' },
  )

  const sending = ref(false)
  const postPicture = useAction(
    async (file: File, key: string, senderName: string) => {
      await sendChatImage(
        await shrinkPicture(file),
        { activityId: page.activityId, pushKey: key, senderName },
        page.at,
      )
      toastSuccess('图片弹幕已发送')
    },
    { failed: '图片发送失败，请重试', reload, lock: sending },
  )
  async function sendPicture() {
    // Read before the file chooser opens, so the picture goes to the room it was meant for.
    const key = pushKey.value
    const [file] = await chooseFiles({ accept: PICTURES })
    if (!file || !key) return
    // Held once, so the name in the question is the name that gets sent.
    const who = sender.value
    const question = {
      title: '发送图片弹幕',
      content: `确认以「${who}」身份向当前直播间发送选中的图片吗？`,
      confirmText: '确认发送',
    }
    if (await hostDialog.confirm(question)) await postPicture(file, key, who)
  }

  return { draft, sender, send, sending, sendPicture }
}
