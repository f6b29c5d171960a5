/*
 * Offers other conferences in a searchable list and copies the team and rights of the chosen one
 * into the page's conference. Opening clears the last search and choice and loads the list anew.
 * The choice reaches `copy` as its argument and is not read from `source`, so the caller has to
 * hand it over.
 */
import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { listActivities } from '@/services/api/activities.ts'
import { copyRoleAuthorization } from '@/services/api/staff.ts'
import { showHostToast } from '@/services/feedback.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import type { StaffDesk } from './useStaff.ts'

/** As a choice */
function toSource(row: Row) {
  const id = normalizeId(row.id)
  // A conference without a start time is described by its creation time, and one that has neither
  // by its id.
  const start = textOf(row.startTime) || textOf(row.createOn)
  const desc = start ? `时间：${formatDateTime(start)}` : `ID：${id}`
  return { value: id, label: textOf(row.name) || '未命名会议', desc }
}
type Source = ReturnType<typeof toSource>

/** The team of another conference, brought over to this one. Whoever works here already stays as they are. */
export function useStaffClone({ page, write }: StaffDesk) {
  const opened = ref(false)
  const name = ref('')
  /** Stays chosen through another search */
  const source = ref<Source>()

  const sources = usePagedList({
    opened,
    question: () => name.value.trim(),
    async load(range, name) {
      const reply = await listActivities({ name, ...range }, page.at)
      // Rows may come under `page.list` or directly under `list`. An empty `page.list` counts as
      // the answer, since `??` moves on only from null and undefined.
      const found = rowsOf(reply.page?.list ?? reply.list).map(toSource)
      // The latest are enough: older ones are found by name
      return { list: found.filter(({ value }) => value && value !== page.activityId), hasMore: false }
    },
    key: ({ value }: Source) => value,
    limit: 25,
  })

  // The name is emptied before the reload, or the list could be asked for with the last search
  // text.
  function open() {
    name.value = ''
    source.value = undefined
    opened.value = true
    void sources.reload()
  }

  const copy = useAction(
    async ({ value }: Source) => {
      // The direction matters: rights flow from the chosen conference into the page's own.
      const ids = { sourceActivityId: value, targetActivityId: page.activityId }
      const { moduleCount, copiedRoles } = await copyRoleAuthorization(ids, page.at)
      const [modules, people] = [countOf(moduleCount), countOf(copiedRoles)]
      showHostToast(`克隆完成：同步功能授权 ${modules} 项，新增工作人员 ${people} 人`, { duration: 3000 })
      // Reached only when the copy went through, so after a failure the list stays open with its
      // choice.
      opened.value = false
    },
    {
      ...write,
      ask: ({ label }) => ({
        title: '确认跨会议克隆团队与权限',
        content: `确定将「${label}」的会议功能授权与幕后团队成员增量克隆到「${page.name || '当前会议'}」？已在本场的员工将自动跳过保留原配置。`,
        confirmText: '确认克隆',
      }),
      failed: '克隆授权失败',
    },
  )

  return reactive({ opened, name, source, sources, open, copy })
}
