/*
 * Keeps the roster of team members with its filter, selection and counts, and the actions that
 * verify, delete, edit and export them. Verifying fetches each member anew before sending it,
 * since the whole record is written. Verifying, deleting and the form share one lock and one
 * reload, so busy covers them together. Ticks are removed for members that were dealt with, while
 * failed ones stay ticked for another try.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useKeyword } from '@/components/useKeyword.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useSelection } from '@/components/useSelection.ts'
import {
  deleteTeamMember,
  listTeamMembers,
  saveOrUpdateTeamMember,
  teamMemberExportUrl,
} from '@/services/api/apply.ts'
import { quietly } from '@/services/api/options.ts'
import { showHostToast, toastFailure, toastSuccess } from '@/services/feedback.ts'
import { openOwnFile } from '@/services/files.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { formatDay } from '@/services/format/date.ts'
import { sixAtATime } from '@/services/manyCalls.ts'
import { isUnconfirmed, type At } from '@/services/request.ts'
import { findMember } from './memberSearch.ts'
import {
  memberRecord,
  toTeamMember,
  toTeamStats,
  type TeamMember,
  type TeamMemberFilter,
} from './teamMembers.ts'
import { useTeamMemberForm } from './useTeamMemberForm.ts'

/** Delegations, and who of them has been seen at the venue. */
export function useTeamMembers(page: PageState) {
  const filter = reactive({ keyword: '', state: 'all' as TeamMemberFilter, team: '' })
  const list = usePagedList({
    // The keyword always goes out as keyword, but as key only while isQueried is falsy. Under
    // 'all' with 'Li' typed, both carry 'Li' and isQueried is undefined.
    question: () => {
      const { keyword, state, team } = filter
      const isQueried = state === 'all' ? undefined : state
      return {
        keyword: keyword || undefined,
        key: isQueried ? undefined : keyword || undefined,
        isQueried,
        team: team || undefined,
      }
    },
    load: pagesOf(page, listTeamMembers, toTeamMember),
    key: ({ id }: TeamMember) => id,
  })
  watch(filter, () => list.reload())

  /** Of the whole roster, whatever the list is narrowed to */
  const stats = shallowRef<ReturnType<typeof toTeamStats>>()
  // Replies without a totalCount leave the last known counts standing.
  watch(
    () => list.stats,
    (sent) => sent?.totalCount != null && (stats.value = toTeamStats(sent)),
  )

  const selection = useSelection({
    rows: () => list.rows,
    key: ({ id }) => id,
    hidden: 'dropped',
  })

  const lock = ref(false)
  // Spread into each writing action and into the form, so that they all work with the same lock
  // and reload the same list.
  const write = { lock, reload: list.reload }

  // ---------- Verifying ----------

  /** The whole record goes out: as it is now, so that nothing undoes what a colleague has corrected. */
  async function send({ id, name }: TeamMember, isQueried: 0 | 1, at: At) {
    const member = await findMember(page, (one) => one.id === id, name)
    // A member deleted meanwhile ends here, before a record is built, instead of being written
    // from the stale row.
    if (!member) throw new Outdated('该成员已被删除')
    await saveOrUpdateTeamMember(memberRecord(page.activityId, member, isQueried), at)
  }

  const verify = useAction(
    async (member: TeamMember, isQueried: 0 | 1) => {
      await send(member, isQueried, page.at)
      toastSuccess(isQueried ? '现场核验成功' : '已取消核验状态')
    },
    { ...write, failed: '核验失败' },
  )

  const verifyPicked = useAction(
    async () => {
      const members = selection.picked
      const { failed } = await sixAtATime(members, (member) => send(member, 1, quietly(page.at)))
      // The failed ones stay ticked. With 5 picked and 2 failed, 3 are unticked and done below is
      // 3.
      const left = failed.map(({ item }) => item.id)
      selection.untick(...members.map(({ id }) => id).filter((id) => !left.includes(id)))
      // An error that leaves the result open is thrown on before any count is announced, as the
      // number of failures wouldn't be certain. The ticks are already settled by then.
      const lost = failed.find(({ error }) => isUnconfirmed(error))
      if (lost) throw lost.error
      const done = members.length - left.length
      // Three outcomes: none verified, some verified, all verified. Only the last one is reported
      // as a success.
      if (!done) toastFailure('批量核验失败，请稍后重试')
      else if (left.length) showHostToast(`成功核验 ${done} 人，失败 ${left.length} 人`, { tone: 'info' })
      else toastSuccess(`已批量核验 ${done} 人`)
    },
    {
      ask: () => ({
        title: '批量现场核验确认',
        content: `确认为选中的 ${selection.picked.length} 位团组成员批量标记「现场已核验」？`,
        tone: 'success',
      }),
      ...write,
      failed: '批量核验失败，请稍后重试',
    },
  )

  // ---------- Deleting ----------

  const remove = useAction(
    async (members: readonly TeamMember[]) => {
      const ids = members.map(({ id }) => id)
      await deleteTeamMember(ids, page.at)
      // Comes after the deletion, so a failed call leaves the selection as it was.
      selection.untick(...ids)
      toastSuccess(members.length > 1 ? `已删除 ${members.length} 位成员` : '成员已删除')
    },
    {
      ask: (members) => {
        // A member without a name is listed by id, so the question still tells who is meant. One
        // member and several get different titles.
        const names = namesInQuestion(
          members.map(({ id, name }) => name || id),
          '人',
        )
        return members.length > 1
          ? {
              title: '高危确认：批量删除团组成员',
              content: `确定永久删除选中的 ${members.length} 位团组成员${names}？删除后不可恢复。`,
              tone: 'danger',
            }
          : {
              title: '删除团组成员',
              content: `确定永久删除团组成员${names}？删除后不可恢复。`,
              tone: 'danger',
            }
      },
      ...write,
      failed: '删除成员失败',
    },
  )

  // The team goes in as a function, so a new member begins with the team filtered at that moment,
  // not with the one at setup.
  const form = useTeamMemberForm({ ...write, page, list, team: () => filter.team })

  function download() {
    // Taken from the question of the list rather than from the filter; before there is one, the
    // export is limited by the activity alone. The key is not needed, as it only repeats the
    // keyword.
    const { keyword, isQueried, team } = list.question ?? {}
    const url = teamMemberExportUrl({ activityId: page.activityId, keyword, team, isQueried })
    return openOwnFile(url, `团组成员名册_${formatDay()}.xlsx`, page.at)
  }

  // The total prefers the count of the whole roster; if that is 0 or not known, the count of the
  // list stands in.
  return reactive({
    ...useKeyword(filter, list.reload),
    filter,
    list,
    stats,
    selection,
    verify,
    verifyPicked,
    remove,
    form,
    download,
    total: computed(() => stats.value?.totalCount || list.count),
    busy: lock,
  })
}
