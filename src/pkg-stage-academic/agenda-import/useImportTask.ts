import { onBeforeUnmount, reactive, ref } from 'vue'
import { usePageTimer } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { sayFailure } from '@/components/useAction.ts'
import { useLatest } from '@/components/useLatest.ts'
import {
  clearAiActiveTask,
  parseFailureText,
  saveAiActiveTask,
  type AiAgendaActiveTask,
} from '@/services/agendaHandoff.ts'
import { getAiImportTask, getAiImportTaskStatus, parseAiImportTask } from '@/services/api/agendaImport.ts'
import { hostDialog, toastSuccess } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'
import { ApiError, isOutage } from '@/services/request.ts'
import { isParsed, isParsing } from './importTasks.ts'

type Known = Partial<AiAgendaActiveTask> & { taskId: string }

interface Steps {
  /** It's read: the organiser looks through it */
  review: (task: AiAgendaActiveTask, preview: unknown) => void
  /** The server's list of tasks is no longer what it was */
  changed: () => void
}

/** The task that the server is reading, from its source to its review. Only replies about this one count. */
export function useImportTask(page: PageState, { review, changed }: Steps) {
  const latest = useLatest()
  onBeforeUnmount(latest.drop)

  const step = ref<'feed' | 'parse' | 'review'>('feed')
  const task = ref<AiAgendaActiveTask>()
  const progress = reactive({
    stage: '',
    logs: [] as string[],
    /** Why the server doesn't tell how far it is: the task may be gone */
    refusal: '',
  })
  /** The task that is being looked up, known by its id alone */
  const opening = ref('')

  const toTask = (known: Known): AiAgendaActiveTask => ({
    activityId: page.activityId,
    sourceLabel: '',
    previewImageUrls: [],
    startedAt: Date.now(),
    status: 'PARSING',
    progressMessage: '',
    ...known,
  })

  function leave() {
    latest.drop()
    opening.value = ''
    progress.refusal = ''
    step.value = 'feed'
  }

  /** Its source has just been handed over. */
  async function start(taskId: string, sourceLabel: string, previewImageUrls: string[] = []) {
    leave()
    const progressMessage = '已提交至云端 AI 识图队列...'
    task.value = toTask({ taskId, sourceLabel, previewImageUrls, progressMessage })
    Object.assign(progress, { stage: 'PARSING', logs: ['任务创建成功，正在启动结构化解析'] })
    step.value = 'parse'
    saveAiActiveTask(task.value)
    await parse(taskId)
  }

  /** The task whose call to be read had no reply: it may be read all the same */
  let unheard = ''

  async function parse(taskId: string) {
    unheard = ''
    try {
      await parseAiImportTask(taskId, page.at)
    } catch (error) {
      const isFollowed = step.value === 'parse' && task.value?.taskId === taskId
      if (isOutage(error)) unheard = taskId
      else if (isFollowed) {
        giveUp()
        sayFailure(error, '启动识别失败')
      }
    } finally {
      changed()
      void poll()
    }
  }

  /** The server goes on reading, and the task stays in its list. */
  function giveUp() {
    clearAiActiveTask(page.activityId, task.value?.taskId)
    leave()
  }

  async function readTask(taskId: string) {
    const { result: state = {} } = await getAiImportTaskStatus(taskId, page.at)
    const { result: parsed } = isParsed(state.status) ? await getAiImportTask(taskId, page.at) : {}
    return { ...state, status: textOf(state.status), parsed }
  }

  async function look(known: Known) {
    const outcome = await latest.run(() => readTask(known.taskId))
    if (!outcome) return
    if ('error' in outcome) throw outcome.error
    const { status, parsed, ...state } = outcome.value
    const isWatched = !opening.value
    opening.value = ''
    progress.refusal = ''

    if (isParsed(status)) {
      const sourceLabel = known.sourceLabel || textOf(parsed?.sourceFileName)
      const done = toTask({ ...known, status, sourceLabel })
      review(done, parsed?.preview)
      step.value = 'review'
      if (!isWatched) return
      saveAiActiveTask(done)
      changed()
      toastSuccess('AI 识别完成，请核对')
    } else if (isParsing(status) || (isWatched && status !== 'PARSE_FAILED')) {
      const progressMessage = textOf(state.progressMessage) || known.progressMessage
      task.value = toTask({ ...known, status, progressMessage })
      if (state.parseStage) progress.stage = state.parseStage
      if (state.progressLogs?.length) progress.logs = state.progressLogs.map(textOf)
      step.value = 'parse'
      saveAiActiveTask(task.value)
      if (status === 'PENDING' && unheard === known.taskId) void parse(unheard)
    } else {
      clearAiActiveTask(page.activityId, known.taskId)
      if (isWatched) leave()
      changed()
      if (status !== 'PARSE_FAILED') return
      void hostDialog.alert({ title: 'AI 识别失败', content: parseFailureText(state.errorMessage) })
    }
  }

  let asking = false
  async function poll() {
    if (asking || step.value !== 'parse' || opening.value) return
    asking = true
    await look(task.value!).catch((error) => {
      if (error instanceof ApiError && !error.reported) {
        if (!isOutage(error)) progress.refusal = error.message
        return // asked again soon
      }
      leave()
      sayFailure(error, '读取解析结果失败')
    })
    asking = false
  }
  usePageTimer(2000, poll)

  /** Back to a task that was left, or that a colleague has begun. */
  async function reopen(known: Known) {
    opening.value = known.taskId
    Object.assign(progress, { stage: '', logs: [] })
    await look({ progressMessage: '正在恢复后台解析进度...', ...known }).catch((error) => {
      opening.value = ''
      sayFailure(error, '打开识别任务失败')
    })
  }

  return reactive({ step, task, progress, opening, start, leave, giveUp, reopen })
}

export type ImportTask = ReturnType<typeof useImportTask>
