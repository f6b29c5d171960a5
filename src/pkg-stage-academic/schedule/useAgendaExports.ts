/*
 * Turns the hall, day and search that the agenda is filtered by into a download of one of four
 * documents. The array of documents serves both as the menu and as the table from which the chosen
 * entry's link, name and extension are read. The filter is read once, before the menu opens, so
 * the subtitle, the file name and the query all describe the same selection.
 */
import type { PageState } from '@/components/page/usePage.ts'
import {
  guestScheduleExcelExportUrl,
  scheduleExcelExportUrl,
  scheduleWordExportUrl,
  scheduleWordPagedExportUrl,
} from '@/services/api/agenda.ts'
import { chooseAction } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { joined } from '@/services/format/facts.ts'
import { buildExportFileName } from '@/services/format/fileName.ts'
import type { AgendaLists } from './useAgendaLists.ts'
import type { Lookups } from './useLookups.ts'

const documents = [
  {
    label: '导出日程 Word（标准排版）',
    desc: '适合大会手册印刷与审稿校对（.docx）',
    url: scheduleWordExportUrl,
    name: '会议日程',
    extension: 'docx',
  },
  {
    label: '导出日程 Word（按专题分页）',
    desc: '每个专题独立成页，方便发给分论坛负责人',
    url: scheduleWordPagedExportUrl,
    name: '会议日程_分页版',
    extension: 'docx',
  },
  {
    label: '导出日程 Excel 总表',
    desc: '含会场、专题、时段、讲题与全角色专家列（.xlsx）',
    url: scheduleExcelExportUrl,
    name: '会议日程总表',
    extension: 'xlsx',
  },
  {
    label: '导出专家负责时间表（Excel）',
    desc: '按专家维度汇总所有主持/讲者/讨论任务与时间段',
    url: guestScheduleExcelExportUrl,
    name: '专家负责时间表',
    extension: 'xlsx',
  },
]

/** The agenda as a document, of what hall, day and search let through. Answers with what opens the choice. */
export function useAgendaExports(page: PageState, { filter }: AgendaLists, lookups: Lookups) {
  return async () => {
    const { placeId, day } = filter
    const name = filter.search.trim()
    const place = placeId && (lookups.placeNameOf({ placeId }) || '当前会场')
    const chosen = await chooseAction({
      title: '导出会场日程文档',
      subtitle: `范围：${joined(place || '全部会场', day, name && `「${name}」`)}`,
      actions: documents,
    })
    // Null means that nothing was chosen. The check compares with null because the first document
    // has index 0, which is falsy.
    if (chosen === null) return
    const { url, name: prefix, extension } = documents[chosen]!
    // Without a hall the file is named after the conference, or its id where that has no name.
    const fileName = buildExportFileName(prefix, place || page.name || page.activityId, extension)
    const query = { activityId: page.activityId, placeId, date: day, name }
    await openOwnFile(url(query), fileName, page.at)
  }
}
