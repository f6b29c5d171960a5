import { pagesOf } from '@/components/pagesOf.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { listTeamMembers } from '@/services/api/apply.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toTeamMember, type TeamMember } from './teamMembers.ts'

/**
 * A member as it is now. No call answers one by its id: the search for a name mostly finds it; who was renamed meanwhile
 * is in the roster.
 */
export async function findMember(page: PageState, isIt: (member: TeamMember) => boolean, name = '') {
  const load = pagesOf(page, listTeamMembers, toTeamMember)
  const near = await load({ page: 1, limit: 100 }, { keyword: name, key: name })
  return near?.list?.find(isIt) ?? (await readAll(load, ({ id }) => id)).find(isIt)
}
