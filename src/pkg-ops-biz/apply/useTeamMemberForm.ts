/*
 * Sets up the form for one team member on top of useRecordForm, which is given the ways to load,
 * check, save and look up a record. Opening with an id loads the member, while add and addWalkIn
 * open it with a fresh one. The isWalkIn flag lives only in the form and decides which service
 * call saves the record.
 */
import type { Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { checkinTeamMember, saveOrUpdateTeamMember } from '@/services/api/apply.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { findMember } from './memberSearch.ts'
import { memberRecord, type TeamMember } from './teamMembers.ts'

interface Options {
  page: PageState
  list: { rows: readonly TeamMember[] }
  /** Which new members begin with */
  team: () => string
  lock: Ref<boolean>
  reload: (how: { quiet: true }) => unknown
}

/** One member of a delegation: edited, new, or somebody who came without being on the list. */
export function useTeamMemberForm({ page, list, team, ...write }: Options) {
  // An empty id marks a new member. The team is read at each call, so it follows the current
  // filter, and a walk-in starts as already verified.
  const newMember = (isWalkIn = false) => ({
    id: '',
    name: '',
    number: '',
    team: team(),
    unit: '',
    duties: '',
    queryTime: '',
    isQueried: isWalkIn ? 1 : 0,
    isWalkIn,
  })

  const form = useRecordForm({
    ...write,
    name: '成员信息',
    load: (id) =>
      findMember(page, (member) => member.id === id, list.rows.find((row) => row.id === id)?.name),
    // A loaded member is never a walk-in, so its changes are saved through the ordinary update.
    toForm: (sent?: TeamMember) => (sent ? { ...sent, isWalkIn: false } : newMember()),
    wrong: ({ name }) => (name.trim() ? '' : '请输入成员姓名'),
    async save({ isWalkIn, ...member }) {
      const record = memberRecord(page.activityId, member)
      if (isWalkIn) await checkinTeamMember(record, page.at)
      else await saveOrUpdateTeamMember(record, page.at)
      toastSuccess(isWalkIn ? '现场补录核验成功' : member.id ? '成员信息已更新' : '已新增团组成员')
    },
    async find(typed) {
      // Two people of one name, neither with a number, may come from different places
      const tells = ['name', 'number', 'team', 'unit'] as const
      // All four fields must agree, the typed ones without outer spaces. The same name and number
      // with another unit is somebody else.
      const isIt = (one: TeamMember) => tells.every((field) => one[field] === typed[field].trim())
      return (await findMember(page, isIt, typed.name.trim()))?.id
    },
    failed: '保存成员失败',
  })

  return Object.assign(form, {
    add: () => form.open('', newMember()),
    addWalkIn: () => form.open('', newMember(true)),
  })
}
