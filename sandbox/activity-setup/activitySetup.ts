/*
 * Supplies the choices in the conference form: groups, types, content templates, accounts and
 * regions. Only the groups can change, through the routes that `keep` sets up; the rest are fixed
 * lists, partly chosen by tenant. Groups and conferences are tied by the conference's `groupId`
 * alone, so member counts are worked out on each request.
 */
import { userOf } from '../account.ts'
import { on, records, Refusal, type Call } from '../core.ts'
import { idsOf, keep } from '../keep.ts'
import { activities, HAIJIA, tenants, YUNSHAN } from '../world.ts'

/** What the form of a conference offers to choose from. */
interface Group {
  id: number
  appid: string
  name: string
  code: string
  color: string
  sort: number
  status: number
  description: string
}

/**
 * The sort follows from the id, 61 giving 10 and 62 giving 20, unless `rest` says otherwise.
 */
const group = (id: number, name: string, color: string, rest: Partial<Group> = {}): Group => ({
  id,
  appid: YUNSHAN,
  name,
  code: '',
  color,
  sort: (id - 60) * 10,
  status: 1,
  description: '',
  ...rest,
})

const groups = records(() => [
  group(61, '年会系列', '#409EFF', { code: 'ANNUAL', status: 0, description: '春秋两季的综合年会' }),
  group(62, '基层巡讲', '#67C23A', { code: 'TOUR' }),
  group(63, '青年学术', '#9B59B6'),
])

/**
 * `groupId` is kept as text, so a numeric id has to be converted first.
 */
const membersOf = (id: unknown) => activities.value.filter(({ groupId }) => groupId === String(id))
/**
 * `filter` makes a new array, so sorting it leaves the stored order alone.
 */
const groupsOf = ({ appid }: Call) =>
  groups.value
    .filter((one) => one.appid === appid)
    .sort((a, b) => a.sort - b.sort)
    .map((one) => ({ ...one, activityCount: membersOf(one.id).length }))

// `check` puts the caller's appid over the one in the form, so a group is saved under the caller's
// tenant. Groups with status 0 are listed but not offered for selection.
keep(
  '/activity/activitygroup',
  groups,
  { one: 'group', check: (one, { appid }) => ({ ...one, appid }) },
  {
    'GET /list': (call) => ({ list: groupsOf(call) }),
    'GET /select': (call) => ({ list: groupsOf(call).filter(({ status }) => status) }),
    'POST /delete': (call) => {
      const gone = idsOf(call)
      // One group with conferences stops the whole request, before any is removed.
      if (gone.some((id) => membersOf(id).length)) throw new Refusal('分组下仍有关联会议，无法删除')
      groups.value = groups.value.filter(({ id }) => !gone.includes(String(id)))
    },
  },
)

on('GET /config/configactivitytype/findByAppid', ({ appid }) => ({
  result:
    appid === YUNSHAN ? ['学术年会', '专题培训', '巡讲沙龙'].map((name, n) => ({ id: 71 + n, name })) : [],
}))

// ---------- Content templates ----------

const items = (first: number, titles: string[], routes: Record<string, string>) =>
  titles.map((title, n) => ({
    id: first + n,
    pid: '0',
    title,
    mobileIcon: '',
    color: '',
    paixu: (n + 1) * 10,
    model: routes[title] ? `{"name": "${routes[title]}","query": {"id": "\${activityId}"}}` : '',
  }))

const annual = [
  '会议简介',
  '会议议程',
  '参会报名',
  '嘉宾风采',
  '酒店预订',
  '交通指南',
  '会议通知',
  '联系我们',
]
const webinar = [
  '大会直播',
  '直播议程',
  '观看报名',
  '会议介绍',
  '讲者风采',
  '观看指南',
  '合作伙伴',
  '联系我们',
]
/**
 * By title, for both templates. A title that isn't here gets an empty `model`, so its tile leads
 * nowhere yet.
 */
const doors = {
  会议议程: 'schedulesIndexModern',
  参会报名: 'applyIndex',
  酒店预订: 'hotelIndex',
  大会直播: 'livesIndex',
  直播议程: 'schedulesIndexModern',
  观看报名: 'applyIndex',
}
/**
 * The first ids lie 100 apart, so the eight items of one template don't run into those of the
 * other.
 */
const templates = [
  { id: 81, name: '学术年会九宫格', templateCode: '1', items: items(8101, annual, doors) },
  { id: 82, name: '线上直播', templateCode: '72', items: items(8201, webinar, doors) },
]
on('GET /cms/cmstemplate/listAvailable', ({ appid }) => ({ templates: appid === HAIJIA ? [] : templates }))

// ---------- Accounts and regions ----------

on('GET /manage/wxAccount/listAll', (call) => ({
  list: tenants.filter(({ appid }) => userOf(call).appids.includes(appid)),
}))

const region = (id: number, pid: number, name: string) => ({ id, pid, name, level: pid === 100000 ? 1 : 2 })
/**
 * Provinces hang under 100000 and cities under their province: 330100 to 330300 belong to 330000.
 * A new city needs its province's id as `pid`, or the form won't find it.
 */
const regions = [
  ...['云岭省', '海岬省', '临江省'].map((name, n) => region(330000 + n * 10000, 100000, name)),
  ...['云杉市', '青禾市', '松岭市'].map((name, n) => region(330100 + n * 100, 330000, name)),
  ...['海岬市', '潮音市'].map((name, n) => region(340100 + n * 100, 340000, name)),
  region(350100, 350000, '临江市'),
]
on('GET /sys/region/pid/:id', (_call, id) => ({ list: regions.filter(({ pid }) => String(pid) === id) }))
/**
 * Takes numbers and text alike; an unknown or missing id gives undefined.
 */
export const regionName = (id: unknown) => regions.find((one) => String(one.id) === String(id))?.name
