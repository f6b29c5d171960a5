import { computed, reactive, shallowRef } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import { listPaperSubmissions } from '@/services/api/papers.ts'
import { readAll } from '@/services/manyCalls.ts'
import {
  assignmentStatusLabel,
  paperFilterTabs,
  paperTypeLabel,
  toPaper,
  type Paper,
  type PaperCall,
  type PaperReviewer,
} from './papers.ts'

export const noFilter = {
  submissionType: '',
  categoryId: '',
  reviewerId: '',
  /** How far that reviewer is: "pending" or "completed" */
  assignmentStatus: '',
  posterPublishStatus: '',
  posterRecommend: '',
}
type PaperFilter = typeof noFilter

/** All that are in one of these states now: a list on the screen may be older than a colleague's decision. */
export const readPapersIn = (page: PageState, states: readonly string[]) => {
  const load = pagesOf(page, listPaperSubmissions, toPaper)
  return readAll(
    (range) => load(range, { statusList: states.join() }),
    ({ id }) => id,
    200,
  )
}

interface PaperDesk {
  page: PageState
  call: { value?: PaperCall | null }
  reviewers: { value?: PaperReviewer[] }
}

/** The papers that were handed in: which of them show, and which are ticked. */
export function usePapers({ page, call, reviewers }: PaperDesk) {
  const shown = reactive({ tab: 'all', keyword: '' })
  const filter = reactive({ ...noFilter })

  const list = usePagedList({
    question: () => ({
      ...paperFilterTabs.find(({ value }) => value === shown.tab)?.asks,
      keyword: shown.keyword.trim(),
      key: shown.keyword.trim(),
      paperCallId: call.value?.id,
      ...filter,
    }),
    load: pagesOf(page, listPaperSubmissions, toPaper),
    key: ({ id }: Paper) => id,
  })
  const selection = useSelection({
    rows: () => list.rows,
    key: ({ id }) => id,
    name: ({ title }) => title || '未命名学术投稿',
  })

  /** Ticks stay through a search, but not where other papers are asked for. */
  function narrow(fields: Partial<PaperFilter>) {
    Object.assign(filter, fields)
    selection.clear()
    void list.reload()
  }
  function showTab(tab: string) {
    if (tab === shown.tab) return
    shown.tab = tab
    narrow({})
  }
  const onlyPosters = computed(() => filter.submissionType === 'poster')
  const togglePosters = () =>
    narrow(
      onlyPosters.value
        ? { submissionType: '', posterPublishStatus: '', posterRecommend: '' }
        : { submissionType: 'poster' },
    )
  const onlyRecommended = computed(() => filter.posterRecommend === '1')
  const toggleRecommended = () =>
    narrow(
      onlyRecommended.value ? { posterRecommend: '' } : { submissionType: 'poster', posterRecommend: '1' },
    )
  function reset() {
    Object.assign(shown, { tab: 'all', keyword: '' })
    narrow(noFilter)
  }
  /** A figure elsewhere leads to all papers behind it; what it calls a state may be none of the tabs. */
  function drill(tab: string, fields: Partial<PaperFilter> = {}) {
    Object.assign(shown, { tab, keyword: '' })
    Object.assign(filter, noFilter, fields)
    void list.reload()
  }
  /** Named by whoever leads here: the list of all may not have loaded */
  const drilled = shallowRef<PaperReviewer[]>([])
  function ofReviewer(reviewer: PaperReviewer, assignmentStatus: string) {
    drilled.value = [reviewer]
    drill('all', { reviewerId: reviewer.id, assignmentStatus })
  }

  const nameOf = (known: readonly { id: string; name: string }[], id: string) =>
    known.find((one) => one.id === id)?.name || id
  /** In words, what the list is narrowed to */
  const active = computed(() => {
    const { submissionType, categoryId, reviewerId, assignmentStatus } = filter
    const { posterPublishStatus, posterRecommend } = filter
    return [
      submissionType && `类型:${paperTypeLabel(submissionType)}`,
      categoryId && `专题:${nameOf(call.value?.categories ?? [], categoryId)}`,
      reviewerId && `专家:${nameOf([...(reviewers.value ?? []), ...drilled.value], reviewerId)}`,
      assignmentStatus && `评审:${assignmentStatusLabel(assignmentStatus)}`,
      posterPublishStatus && `壁报:${posterPublishStatus === '1' ? '已发布' : '未发布'}`,
      posterRecommend && `推荐:${posterRecommend === '1' ? '推荐壁报' : '普通'}`,
    ].filter(Boolean)
  })

  return reactive({
    shown,
    filter,
    active,
    list,
    selection,
    narrow,
    showTab,
    reset,
    drill,
    ofReviewer,
    onlyPosters,
    togglePosters,
    onlyRecommended,
    toggleRecommended,
  })
}
