/*
 * Follows a stored import task until it completes or fails, and opens the import page with that
 * task, with files or with neither. The stored task is the shared state: each round reads it, asks
 * the server for its status and then writes back or clears it.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useAgendaHint } from '@/components/useAgendaHint.ts'
import {
  clearAiActiveTask,
  loadAiActiveTask,
  openAgendaImport,
  parseFailureText,
  saveAiActiveTask,
  type AiAgendaActiveTask,
} from '@/services/agendaHandoff.ts'
import { getAiImportTaskStatus } from '@/services/api/agendaImport.ts'

/** The doors to the page where the AI reads an agenda: a task under way, files of the microsite, or neither. */
export function useImportDoor(page: PageState, placeId: () => string) {
  const task = shallowRef<AiAgendaActiveTask | null>(null)
  /** Why nothing came of the last one; stays until it has been read */
  const failure = ref('')

  async function follow() {
    const stored = loadAiActiveTask(page.activityId)
    task.value = stored
    if (!stored) return
    // Cleared only when a task is stored, so a failure outlives later rounds that find none.
    failure.value = ''
    const { taskId } = stored
    // A failed request leaves the stored status in force, and the next round asks again.
    const reply = await getAiImportTaskStatus(taskId, page.at).catch(() => undefined)
    const { status = stored.status, progressMessage, errorMessage } = reply?.result ?? {}
    // Another task may have been stored, or this one cleared, during the request; an outdated
    // answer must not overwrite that.
    if (loadAiActiveTask(page.activityId)?.taskId !== taskId) return
    if (status === 'PARSE_FAILED') failure.value = parseFailureText(errorMessage)
    if (status === 'PARSE_FAILED' || status === 'COMPLETED') {
      clearAiActiveTask(page.activityId)
      return void (task.value = null)
    }
    task.value = { ...stored, status, progressMessage: progressMessage || stored.progressMessage }
    saveAiActiveTask(task.value)
  }
  const isParsed = computed(() => task.value?.status === 'AWAITING_CONFIRM')
  // A parsed task waits for the user, so it is no longer polled.
  usePageTimer(10_000, () => task.value && !isParsed.value && follow())

  const { reloadHint, ...hint } = useAgendaHint(page)
  const target = () => ({ activityId: page.activityId, placeId: placeId() })
  return reactive({
    task,
    isParsed,
    failure,
    ...hint,
    reload: () => Promise.all([follow(), reloadHint()]),
    open: () => openAgendaImport(target()),
    resume: () => openAgendaImport({ ...target(), resumeTaskId: task.value!.taskId }),
    openWithFiles: () => openAgendaImport(target(), hint.files.value),
  })
}
