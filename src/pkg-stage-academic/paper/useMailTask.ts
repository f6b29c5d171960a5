import { ref } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { getMailTask } from '@/services/api/mail.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import { isOutage } from '@/services/request.ts'
import { toMailTask, type MailTask } from './paperMail.ts'

/** How far the backend is with the mails that it was given. */
export function useMailTask(page: PageState) {
  const task = ref<MailTask>()
  let taskId = ''
  let asking = false
  let onPartly = () => {}

  async function look() {
    const asked = taskId
    if (asking || !asked || task.value?.ended) return
    asking = true
    try {
      const reply = await getMailTask(asked, page.at)
      const row = reply.task ?? reply.data
      if (!row || asked !== taskId) return
      task.value = toMailTask(row)
      if (task.value.ended && task.value.success && task.value.failed) onPartly()
    } catch (error) {
      if (!isOutage(error)) taskId = '' // the next look may get through, but a refusal stays one
    } finally {
      asking = false
    }
  }
  usePageTimer(1800, look)

  /** `partly`: some have their mail and some don't, and nobody knows who */
  function follow({ taskId: id, totalCount }: Row, partly: () => void) {
    onPartly = partly
    taskId = normalizeId(id)
    task.value = taskId ? toMailTask({ status: 0, totalCount }) : undefined
    void look()
  }

  return { task, follow }
}
