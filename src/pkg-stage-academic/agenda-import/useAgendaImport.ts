/*
 * Joins the target hall, the sources, the running task, the review and the list of earlier tasks
 * into one state that is shared through `sharedByPage`. Sources start a task, the task hands its
 * outcome to `review.show`, and both task and review call `changed` to refresh the history. That
 * is why the parts are made in this order: each takes those before it as arguments.
 */
import { reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { clearAiActiveTask, loadAiActiveTask } from '@/services/agendaHandoff.ts'
import { deleteAiImportTask, listAiImportRecentTasks } from '@/services/api/agendaImport.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { toImportTask, type AiImportTaskSummary } from './importTasks.ts'
import { useImportTask } from './useImportTask.ts'
import { useReview } from './useReview.ts'
import { useSources } from './useSources.ts'
import { useTargetPlace } from './useTargetPlace.ts'

/** An agenda is read by the AI: from its sources, through the review, into the conference. */
function createAgendaImport() {
  // `start` is hoisted, but the constants it reads are set further down, so it may run only once
  // this function has got through them.
  const page = usePage({ start })
  const target = useTargetPlace(page)

  const history = useLoad(async () => {
    const { list, result } = await listAiImportRecentTasks(
      { activityId: page.activityId, limit: 10 },
      page.at,
    )
    return (list ?? result ?? []).map(toImportTask)
  })
  const changed = () => void history.reload({ quiet: true })

  const review = useReview(page, changed)
  const task = useImportTask(page, { review: review.show, changed })
  const sources = useSources(page, target, task)

  function start() {
    void target.places.reload({ quiet: true })
    changed()
    // Sources that the page was opened with come before any task that could be resumed.
    if (sources.start()) return
    const left = loadAiActiveTask(page.activityId)
    const taskId = page.query.resumeTaskId || left?.taskId
    // A task named in the query wins over the remembered one. If both have the same id, the
    // remembered record is passed on whole, with whatever else it holds; otherwise the id alone
    // has to do.
    if (taskId) return task.reopen(left?.taskId === taskId ? left : { taskId })
  }

  // ---------- Earlier tasks ----------

  const listed = ref(false)
  const currentId = () => (task.step === 'parse' ? task.task : review.open?.task)?.taskId

  function reopen({ taskId, sourceFileName, placeId }: AiImportTaskSummary) {
    listed.value = false
    // A task without a hall leaves the present choice as it is.
    if (placeId) target.id = placeId
    const remembered = [task.task, review.open?.task, loadAiActiveTask(page.activityId)]
    // The first match counts: the running task, then the one in review, then the remembered one.
    // Failing these, the row gives just its id and file name.
    const known = remembered.find((one) => one?.taskId === taskId)
    return task.reopen(known ?? { taskId, sourceLabel: sourceFileName })
  }

  const remove = useAction(
    async ({ taskId }: AiImportTaskSummary) => {
      await deleteAiImportTask(taskId, page.at)
      clearAiActiveTask(page.activityId, taskId)
      // Reached only after the server has deleted the task; a failed call leaves the local state
      // alone. `currentId` reads `review.open`, so it is asked before `review.drop`.
      if (taskId === currentId()) task.leave()
      review.drop(taskId)
      toastSuccess('已删除')
    },
    {
      ask: ({ name }) => ({
        title: '删除导入记录',
        content: `确认删除历史任务「${name}」？不会影响已正式入库的日程。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      cut: 32,
      reload: history.reload,
    },
  )

  // ---------- What it was read from ----------

  const compared = ref<{ title?: string; rows?: number[]; text?: string }>()
  /** Shows the source; with `rows` and `text`, where a talk stands in it */
  const compare = (part: typeof compared.value = {}) => void (compared.value = part)

  return reactive({
    page,
    target,
    sources,
    task,
    review,
    history,
    listed,
    currentId,
    reopen,
    remove,
    compared,
    compare,
  })
}

export const { start: startAgendaImport, use: useAgendaImport } = sharedByPage(createAgendaImport)
