/*
 * Loads one paper with its assignments, reviews and status log, and carries out what staff do to
 * it, from publishing its poster to deleting it. Everything turns on `opened`: the four loads take
 * their id from it, so `open` sets it first and then reloads them. The list's version of the paper
 * stands in until the full record is there. The actions hand on the desk's `reload`, since lists
 * elsewhere show the same paper.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  batchUpdatePosterRecommend,
  deletePaperAssignments,
  deletePaperSubmissions,
  listAssignmentsBySubmission,
  listPaperSubmissionStatusLogs,
  listScoresBySubmission,
  updatePaperSubmissionBaseInfo,
  updatePosterPublishStatus,
} from '@/services/api/papers.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { countOf, rowsOf, type Row } from '@/services/format/record.ts'
import { ApiError, type At } from '@/services/request.ts'
import { paperBody } from './paperForm.ts'
import { toPaper, type Paper } from './papers.ts'
import { groupScores, toAssignment, toStatusLog, type Assignment } from './reviews.ts'
import { readPaper } from './usePaperForm.ts'

/**
 * What the surrounding page lends to the detail of a paper.
 */
interface DetailDesk {
  page: PageState
  /** All that shows papers, this one too */
  reload: () => unknown
  /**
   * Called once the backend has deleted the paper and `opened` has been emptied.
   */
  deleted: (id: string) => void
}

/** One paper: the record, its poster, who reviews it, and what became of it. */
export function usePaperDetail({ page, reload: reloadAll, deleted }: DetailDesk) {
  /** As the list has it, until the record has loaded */
  const opened = shallowRef<Paper>()
  // A function and not a value, so that a load gets the id of the paper that is open when it asks;
  // '' stands for none.
  const id = () => opened.value?.id ?? ''

  const record = useLoad(async (wanted: string) => toPaper(await readPaper(page, wanted)), id)

  const listOf = <Entry>(
    ask: (id: string, at: At) => Promise<{ list?: Row[]; logs?: Row[]; data?: Row[] }>,
    toEntries: (rows: Row[]) => Entry[],
  ) =>
    useLoad(async (wanted: string) => {
      // Replies differ in where they put their rows. The first that isn't null or undefined is
      // taken, so an empty `list` is an answer and doesn't fall through to `data`.
      const { list, logs, data } = await ask(wanted, page.at)
      return toEntries(rowsOf(list ?? logs ?? data))
    }, id)
  const assignments = listOf(listAssignmentsBySubmission, (rows) => rows.map(toAssignment))
  const reviews = listOf(listScoresBySubmission, groupScores)
  const logs = listOf(listPaperSubmissionStatusLogs, (rows) => rows.map(toStatusLog))

  const reload = () =>
    Promise.all([record, assignments, reviews, logs].map((load) => load.reload({ quiet: true })))

  function open(paper: Paper) {
    opened.value = paper
    // The watcher on the record fires only when its numbers change. Without this call, a paper
    // with the same numbers as the one before could keep what was typed for that one.
    showPlaces()
    void reload()
  }

  // ---------- Its poster ----------

  const posterBusy = ref(false)
  // Publishing, recommending and sorting share one lock and one reload, as they change the same
  // poster.
  const poster = { lock: posterBusy, reload: reloadAll }

  const publish = useAction(
    async ({ id, posterPublished }: Paper) => {
      // Turns round what the given paper shows: a published poster sends 0, any other 1. A paper
      // that is out of date would therefore send the wrong way.
      await updatePosterPublishStatus({ id, posterPublishStatus: posterPublished ? 0 : 1 }, page.at)
      toastSuccess(`壁报已${posterPublished ? '下架' : '发布'}`)
    },
    { ...poster, failed: '壁报发布状态更新失败' },
  )
  const recommend = useAction(
    async ({ id, posterRecommended }: Paper) => {
      await batchUpdatePosterRecommend({ ids: [id], posterRecommend: posterRecommended ? 0 : 1 }, page.at)
      toastSuccess(`已${posterRecommended ? '取消推荐' : '设为推荐'}壁报`)
    },
    { ...poster, failed: '壁报推荐状态更新失败' },
  )

  /** On the poster wall, as they are typed: only another value on the server takes their place */
  const places = reactive({ posterDisplayOrder: '0', posterRecommendOrder: '0' })
  function showPlaces() {
    const { posterDisplayOrder, posterRecommendOrder } = record.value ?? opened.value!
    Object.assign(places, { posterDisplayOrder, posterRecommendOrder })
  }
  // Watches the two values and not the record, which is a new object after a reload even if
  // nothing in it has changed.
  watch([() => record.value?.posterDisplayOrder, () => record.value?.posterRecommendOrder], showPlaces)

  const savePlaces = useAction(
    async ({ id, ...shown }: Paper) => {
      // Only fields that differ from the paper as shown are sent as changes. Shown "3" and "5",
      // typed "3" and "12000": the first is left out and the second goes as 9999, the upper limit.
      const typed = Object.entries(places)
        .filter(([name, text]) => text !== shown[name as keyof typeof places])
        .map(([name, text]) => [name, Math.min(9999, countOf(text))])
      // The record is read anew right before the save, because the update is built from the whole
      // record; an older copy would undo what others have changed since.
      const now = await readPaper(page, id).catch((error: unknown) => {
        // Just an ApiError that hasn't been reported yet gets this message, with the original as
        // its `cause`. Any other error goes on unchanged.
        const isSilent = error instanceof ApiError && !error.reported
        throw isSilent ? new Error('稿件详情拉取失败，请重试', { cause: error }) : error
      })
      await updatePaperSubmissionBaseInfo(paperBody(now, Object.fromEntries(typed)), page.at)
      toastSuccess('壁报排序已保存')
    },
    { ...poster, failed: '壁报排序保存失败' },
  )

  // ---------- Gone for good ----------

  const remove = useAction(
    async ({ id }: Paper) => {
      await deletePaperSubmissions([id], page.at)
      // Emptied before `deleted` is told, so that the loads no longer have the id of a paper that
      // is gone.
      opened.value = undefined
      deleted(id)
      toastSuccess('稿件已删除')
    },
    {
      ask: ({ title }) => ({
        title: '高风险删除确认',
        content: `确定永久删除论文「${title || '该投稿'}」？删除后不可恢复。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除稿件失败',
      reload: reloadAll,
    },
  )

  const withdraw = useAction(
    async ({ id }: Assignment) => {
      // Takes the id of the assignment, not that of the reviewer or the paper, so the paper's
      // other reviewers stay.
      await deletePaperAssignments([id], page.at)
      toastSuccess('已取消分配')
    },
    {
      ask: ({ reviewerName }) => ({
        title: '取消审稿分配',
        content: `确定取消「${reviewerName || '该评审专家'}」对本稿件的盲审指派？`,
        confirmText: '确认取消',
        tone: 'danger',
      }),
      failed: '取消分配失败',
      reload: reloadAll,
    },
  )

  return reactive({
    opened,
    open,
    close: () => (opened.value = undefined),
    reload,
    record,
    assignments,
    reviews,
    logs,
    posterBusy,
    publish,
    recommend,
    places,
    savePlaces,
    remove,
    withdraw,
    /** The record, or what the list knows of it */
    paper: computed(() => record.value ?? opened.value),
  })
}
