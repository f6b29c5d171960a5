/*
 * Holds the state of a log of title changes, which serves the whole conference or one talk. The id
 * in talk decides between the two: when it is empty, the list is asked for by hall and the
 * conference's counts are shown, otherwise both follow that talk. The list and the export build
 * their query with the same function, so they take the same filter.
 */
import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import {
  getTopicChangeLogSummary,
  listTopicChangeLogs,
  topicChangeLogExportUrl,
} from '@/services/api/agenda.ts'
import { openOwnFile } from '@/services/files.ts'
import { buildExportFileName } from '@/services/format/fileName.ts'
import { countOf } from '@/services/format/record.ts'
import { normalizeTopicChangeLog, type TopicChangeLogRow } from './changeLog.ts'

type Source = '' | 'EXPERT' | 'ADMIN'

/** Who changed the titles of talks: in the whole conference, or of one talk. */
export function useChangeLog(page: PageState, placeId: () => string) {
  const opened = ref(false)
  const talk = ref({ id: '', name: '' })
  const filter = reactive({ sourceType: '' as Source, keyword: '' })

  // Without an id the counts cover the whole conference; hall, source and keyword never enter into
  // them.
  const read = async (scheduleId?: string) => {
    const counts = await getTopicChangeLogSummary({ activityId: page.activityId, scheduleId }, page.at)
    return {
      total: countOf(counts.total),
      expertCount: countOf(counts.expertCount),
      adminCount: countOf(counts.adminCount),
    }
  }
  const ofConference = useLoad(() => read())
  const ofTalk = useLoad(read, () => talk.value.id)

  // A talk's log leaves out the hall, so the hall chosen on the page can't hide its entries.
  const question = () => ({
    ...(talk.value.id ? { scheduleId: talk.value.id } : { placeId: placeId() }),
    sourceType: filter.sourceType,
    keyword: filter.keyword.trim(),
  })
  const list = usePagedList({
    opened,
    question,
    load: pagesOf(page, listTopicChangeLogs, normalizeTopicChangeLog),
    key: ({ id }: TopicChangeLogRow) => id,
  })

  const summary = computed(() => (talk.value.id ? ofTalk : ofConference))
  // Reloads the counts in use, either the talk's or the conference's, along with the list.
  function reload() {
    void summary.value.reload({ quiet: true })
    void list.reload()
  }
  function reset() {
    Object.assign(filter, { sourceType: '', keyword: '' })
    reload()
  }
  /** Without a talk: the whole conference's */
  function open(of = { id: '', name: '' }) {
    // The talk is set before the reset, since the reload in there picks the counts and the query
    // by it.
    talk.value = of
    opened.value = true
    reset()
  }
  // The counts don't depend on the source, so the list alone is loaded again.
  function choose(sourceType: Source) {
    filter.sourceType = sourceType
    void list.reload()
  }

  const exportTopicChangeLog = useAction(
    () => {
      const url = topicChangeLogExportUrl({ activityId: page.activityId, ...question() })
      const name = buildExportFileName('日程讲题改题版本台账', page.activityId, 'xlsx')
      return openOwnFile(url, name, page.at)
    },
    { failed: '导出失败' },
  )

  return reactive({
    opened,
    talk,
    filter,
    list,
    ofConference,
    open,
    choose,
    reset,
    exportTopicChangeLog,
    summary: computed(() => summary.value.value),
  })
}
