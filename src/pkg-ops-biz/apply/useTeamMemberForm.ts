import type { Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { checkinTeamMember, listTeamMembers, saveOrUpdateTeamMember } from '@/services/api/apply.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { readAll } from '@/services/manyCalls.ts'
import { memberRecord, toTeamMember, type TeamMember } from './teamMembers.ts'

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
  const loadPage = pagesOf(page, listTeamMembers, toTeamMember)

  /** No call answers a member by its id. The search mostly finds it; who was renamed meanwhile is in the roster. */
  async function findMember(isIt: (member: TeamMember) => boolean, keyword = '') {
    const near = await loadPage({ page: 1, limit: 100 }, { keyword, key: keyword })
    return near?.list?.find(isIt) ?? (await readAll(loadPage, ({ id }) => id)).find(isIt)
  }

  const newMember = (isWalkIn = false) => ({
    ...{ id: '', name: '', number: '', team: team(), unit: '', duties: '', queryTime: '' },
    ...{ isQueried: isWalkIn ? 1 : 0, isWalkIn },
  })

  const form = useRecordForm({
    ...write,
    name: '成员信息',
    load: (id) => findMember((member) => member.id === id, list.rows.find((row) => row.id === id)?.name),
    toForm: (sent?: TeamMember) => (sent ? { ...sent, isWalkIn: false } : newMember()),
    wrong: ({ name }) => (name.trim() ? '' : '请输入成员姓名'),
    async save({ isWalkIn, ...member }) {
      const record = memberRecord(page.activityId, member)
      if (isWalkIn) await checkinTeamMember(record, page.at)
      else await saveOrUpdateTeamMember(record, page.at)
      toastSuccess(isWalkIn ? '现场补录核验成功' : member.id ? '成员信息已更新' : '已新增团组成员')
    },
    async find(typed) {
      const [name, number] = [typed.name.trim(), typed.number.trim()]
      return (await findMember((one) => one.name === name && one.number === number, name))?.id
    },
    failed: '保存成员失败',
  })

  return Object.assign(form, {
    add: () => form.open('', newMember()),
    addWalkIn: () => form.open('', newMember(true)),
  })
}
