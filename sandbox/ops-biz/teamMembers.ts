/*
 * Keeps the members of delegations as records seeded from the attendees, with routes to list,
 * export and save them. Check-in is the same save: the fields in the body decide what changes. The
 * statistics beside the list cover the whole conference, whatever else the query filters by.
 */
import { FileReply, paged, records, stamp, type Call } from '../core.ts'
import { keep, matching, oneOf } from '../keep.ts'
import { attendees } from '../world.ts'

/** Delegations that come as a group, and who of them was seen at the venue. */
interface TeamMember {
  id: number
  activityId: string
  name: string
  number: string
  team: string
  unit: string
  duties: string
  isQueried: number
  queryTime?: string
}

const teams: Record<string, string> = {
  云杉市第一人民医院: '云杉一院代表团',
  临江医科大学附属医院: '临江附院代表团',
  青禾县人民医院: '青禾代表团',
  云杉市中医院: '云杉中医代表团',
  松岭区社区卫生服务中心: '松岭社区代表团',
}

/**
 * The first five lead, and the first twelve were already looked up, from 14:10 to 14:21. For the
 * others the spread of false adds nothing, so isQueried stays 0.
 */
const members = records<TeamMember[]>(() =>
  attendees.value.map(({ contact, unit }, n) => ({
    id: 62_001 + n,
    activityId: '1001',
    name: contact,
    unit,
    team: teams[unit]!,
    number: `A${String(n + 1).padStart(3, '0')}`,
    duties: n < 5 ? '领队' : '队员',
    isQueried: 0,
    ...(n < 12 && { isQueried: 1, queryTime: stamp(-1, `14:${10 + n}:00`) }),
  })),
)

/**
 * Seeded ids start at 62_001, so new ones can't collide with up to 1000 attendees.
 */
let lastId = 63_000

/** Without an id it is a new one. */
function save({ body }: Call) {
  // Fields left out of the body keep their value.
  if (body.id) return void Object.assign(oneOf(members.value, body.id, '成员不存在或已删除'), body)
  // The new id comes after the spread, so it replaces an empty one from the body.
  members.value.unshift({ ...(body as TeamMember), id: ++lastId })
}

keep(
  '/activity/activityteammember',
  members,
  { one: 'activityTeamMember' },
  {
    'GET /list'({ query }) {
      const own = members.value.filter(({ activityId }) => activityId === query.activityId)
      const queriedCount = own.filter(({ isQueried }) => isQueried).length
      // Members whose unit has no entry in teams have no team and mustn't count as one.
      const teamOptions = [...new Set(own.map(({ team }) => team))].filter(Boolean)
      const stats = {
        totalCount: own.length,
        queriedCount,
        unqueriedCount: own.length - queriedCount,
        teamCount: teamOptions.length,
        teamOptions,
      }
      return { ...paged(matching(own, query), query), stats }
    },
    'GET /export'({ query }) {
      // Takes the same filters as the list but no paging. A missing team leaves its column empty.
      const rows = matching(members.value, query).map(({ name, number, team }) => [name, number, team].join())
      return new FileReply('team.csv', ['姓名,编号,团组', ...rows].join('\n'), 'text/csv')
    },
    'POST /saveOrUpdate': save,
    'POST /checkin': save,
  },
)
