/*
 * Keeps what a task has read open for correction until it is imported into the agenda. A task and
 * its raw preview come in through show, which prefers unfinished work from a map shared by all
 * pages over the server's copy. Matching replaces the preview with the server's answer; confirming
 * checks for errors, asks the user, sends the preview and ends in finish, which forgets the review
 * and reports. Both actions work on the review that is open, so show has to come first.
 */
import { computed, reactive, ref } from 'vue'
import { currentPage } from '@/components/page/pageContext.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { back, redirect, topPage } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { clearAiActiveTask, type AiAgendaActiveTask } from '@/services/agendaHandoff.ts'
import {
  confirmAiImport,
  getAiImportTaskStatus,
  matchAiImportPreview,
  revalidateAiImportPreview,
} from '@/services/api/agendaImport.ts'
import { hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import {
  countAiPendingReview,
  countImported,
  countTalks,
  isAmbiguousCreateNew,
  normalizeAiPreview,
  type AiAgendaPreview,
} from './aiPreview.ts'
import { serializeAiPreview, unmatchedIn } from './aiPreviewBody.ts'
import { importSummary } from './importTasks.ts'

type Review = ReturnType<typeof toReview>

function toReview(task: AiAgendaActiveTask, raw: unknown) {
  const preview = normalizeAiPreview(raw)
  return {
    task,
    preview,
    /** Titles, times or names were edited since the server matched it */
    dirty: false,
    /** The last confirmation had no reply */
    unsure: false,
    asLoaded: JSON.stringify(serializeAiPreview(preview)),
  }
}
/**
 * Compares contents, so an edit that was undone leaves no trace. A new match doesn't move
 * asLoaded: a review that was matched anew and differs from what was first read still counts as
 * work to keep.
 */
const isTouched = ({ preview, asLoaded }: Review) => JSON.stringify(serializeAiPreview(preview)) !== asLoaded

/** By user and task: whoever left a review half done, for another task or another page, finds their work again. */
const reviews = new Map<string, Review>()

/** The agenda that a task has read: looked through, matched anew, and in the end imported. */
export function useReview(page: PageState, changed: () => void) {
  const here = currentPage()
  const auth = useAuthStore()
  const open = ref<Review>()
  const keyOf = (taskId: string) => `${auth.ownerNumber} ${taskId}`
  useDraft(() => open.value !== undefined && isTouched(open.value))

  function show(task: AiAgendaActiveTask, raw: unknown) {
    const known = reviews.get(keyOf(task.taskId))
    // Doubt about a lost reply ends once the server says COMPLETED. Until then the review is kept
    // even without edits, since a fresh one would forget that a confirmation may have got through.
    const unsure = known?.unsure && task.status !== 'COMPLETED'
    const isKept = known && (unsure || isTouched(known))
    open.value = isKept ? Object.assign(known, { task, unsure }) : toReview(task, raw)
    // Stored as the ref gives it back, the reactive object: later edits on the page reach the map
    // too.
    reviews.set(keyOf(task.taskId), open.value)
  }
  function drop(taskId: string) {
    reviews.delete(keyOf(taskId))
    if (open.value?.task.taskId === taskId) open.value = undefined
  }

  const refreshMatch = useAction(
    async () => {
      const review = open.value!
      // The flag decides the call: edited texts are matched anew, an unedited preview is only
      // revalidated.
      const send = review.dirty ? matchAiImportPreview : revalidateAiImportPreview
      const { result } = await send(review.task.taskId, serializeAiPreview(review.preview), page.at)
      if (!result) return
      Object.assign(review, { preview: normalizeAiPreview(result), dirty: false })
      toastSuccess('已刷新三维匹配与质检结果')
    },
    { failed: '刷新匹配失败', cut: 32 },
  )

  // ---------- Into the agenda ----------

  const isImported = async ({ task }: Review) =>
    (await getAiImportTaskStatus(task.taskId, page.at)).result?.status === 'COMPLETED'

  const confirmImport = useAction(
    async () => {
      const review = open.value!
      const { task, preview } = review
      if (preview.errors.length) {
        toastWarning(`尚有 ${preview.errors.length} 项阻断错误，请先在「待拍板」修复`)
        return false
      }
      // The state is asked for right before sending, as it may have changed since the review was
      // opened. COMPLETED after a confirmation without reply counts as that one's success, so
      // nothing is sent again.
      if (task.status !== 'COMPLETED' && (await isImported(review))) {
        if (review.unsure) return finish(review)
        task.status = 'COMPLETED' // a colleague was faster
      }
      // Importing again takes two yeses, this one and the usual question below.
      if (task.status === 'COMPLETED' && !(await hostDialog.confirm(again))) return false
      const question = questionOf(preview)
      const content = warningsOf(review).join('') + question.content
      if (!(await hostDialog.confirm({ ...question, content }))) return false
      finish(review, await send(review))
    },
    { failed: '确认入库失败', recheck: changed },
  )

  /** Answers what was changed; nothing where only the task's state tells that it worked. */
  async function send(review: Review): Promise<Row | undefined> {
    const { task, preview } = review
    try {
      const { result } = await confirmAiImport(task.taskId, serializeAiPreview(preview), page.at)
      return result ?? {}
    } catch (error) {
      if (!isUnconfirmed(error)) throw error
      // Set before the state is asked for: if that fails too, or isn't COMPLETED, the next
      // confirmation still knows of the doubt, looks at the state first and warns.
      review.unsure = true
      // Of one that was imported before, the state tells nothing
      if (task.status !== 'COMPLETED' && (await isImported(review).catch(() => false))) return undefined
      throw error
    }
  }

  function finish(review: Review, result?: Row) {
    const { taskId } = review.task
    review.task.status = 'COMPLETED'
    review.unsure = false
    reviews.delete(keyOf(taskId))
    clearAiActiveTask(page.activityId, taskId)
    changed()
    // Not awaited, so the import counts as done while its dialog is still open.
    void report(result)
  }

  async function report(result?: Row) {
    const title = '日程与专家联动入库成功'
    // Whoever has gone to another page meanwhile gets a toast, and is not led away from there.
    if (topPage.value !== here) return void toastSuccess(title)
    const { activityId } = page
    const ofExperts = countOf(result?.touchedGuestCount) ? expertPages : []
    // Only the first two ways are offered, the second on cancel. With touched experts and access
    // to the guest page alone, these are that page and going back; without touched experts, going
    // back and staying.
    const [first, second] = [
      ...ofExperts
        .filter(({ path }) => auth.getAccessState(path, { activityId }).allowed)
        .map(({ text, path }) => ({ text, go: () => redirect(addressOf(path, { activityId })) })),
      { text: '返回查看日程', go: back },
      { text: '留在本页', go() {} },
    ] as const
    const keys = { confirmText: first.text, cancelText: second.text }
    const content = importSummary(result)
    const way = (await hostDialog.confirm({ title, content, tone: 'success', ...keys })) ? first : second
    if (topPage.value === here) way.go()
  }

  const tab = ref<'pending' | 'agenda' | 'experts'>('pending')
  const preview = computed(() => open.value?.preview)
  return reactive({
    open,
    tab,
    pending: computed(() => preview.value && countAiPendingReview(preview.value)),
    topicCount: computed(() => preview.value?.topics.length ?? 0),
    talkCount: computed(() => (preview.value ? countTalks(preview.value) : 0)),
    importedCount: computed(() => (preview.value ? countImported(preview.value) : 0)),
    /** The server works on it. Nobody edits it meanwhile: the answer would replace the edits */
    locked: computed(() => refreshMatch.busy || confirmImport.busy),
    show,
    drop,
    refreshMatch,
    confirmImport,
  })
}

/** Where those whom an import has touched are looked after */
const expertPages = [
  { text: '去核定劳务费', path: 'pkg-stage-academic/service-fee/index' },
  { text: '去核对专家', path: 'pkg-stage-academic/guest-crm/index' },
] as const

const again = {
  title: '再次入库',
  content: '该任务已入库，再次入库可能重复写入，确认继续？',
  confirmText: '继续入库',
  tone: 'warning',
} as const

function warningsOf({ preview, unsure, dirty }: Review): string[] {
  const written = dirty ? unmatchedIn(preview) : []
  const who = `${written.length} 位专家（如 ${written.slice(0, 3).join('、')}）`
  // Neither a new place nor a chosen one: the import may go ahead, but the user is told.
  const homeless = preview.topics.filter(
    ({ createNewPlace, targetPlaceId }) => !createNewPlace && !targetPlaceId,
  )
  return [
    ...(unsure ? ['上次提交结果未确认，服务器可能仍在写入。'] : []),
    ...(written.length ? [`${who}修改后尚未「刷新匹配」，将按新专家入库。`] : []),
    ...(homeless.length ? [`${homeless.length} 个专题尚未选择会场，入库后不会出现在日程中。`] : []),
  ]
}

function questionOf(preview: AiAgendaPreview) {
  // Namesakes about to be created as new experts take precedence: their question replaces the one
  // with the counts, and its cancel leads back to the review without sending.
  const persons = preview.personResolutions.filter(isAmbiguousCreateNew)
  if (!persons.length) {
    const what = `${preview.topics.length} 个专题、${countImported(preview)} 条讲题`
    const content = `即将写入 ${what}，并同步关联专家名录与 AI 知识库。确认执行？`
    return { title: '确认批量入库日程', content, confirmText: '确认入库' }
  }
  const names = persons.slice(0, 3).map(({ name }) => name)
  return {
    title: '同名专家入库确认',
    content: `仍有 ${persons.length} 位同名专家（如 ${names.join('、')}）当前选择「作为新专家新建」，是否确认继续入库？如需关联已有/往期专家请点取消返回拍板。`,
    confirmText: '继续入库',
    cancelText: '返回核对',
  }
}
