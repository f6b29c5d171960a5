/**
 * Holds the table of pages and translates between addresses and pages in both directions. The
 * table's literal paths become the type by which pages are named, and a map built from it once, at
 * load, answers lookups. An incoming address is split, its path looked up and its query decoded;
 * an outgoing one is put together from a path and values, encoding what the parser decodes. A path
 * outside the table gives no route, though its query is still read.
 */
export interface Route {
  path: string
  title: string
  /** One of the four tabs: opened by switching, never pushed */
  tab?: boolean
  /** Has pull-down refresh */
  pull?: boolean
}

/** Every page of the console. Nothing else opens, whoever names it: a code, a link or the server. */
export const routes = [
  { path: 'pages/home/index', title: '会务大厅', tab: true, pull: true },
  { path: 'pages/alerts/index', title: '告警待办', tab: true, pull: true },
  { path: 'pages/copilot/index', title: 'AI 助手', tab: true },
  { path: 'pages/mine/index', title: '我的', tab: true },
  { path: 'pages/login/index', title: '登录' },
  { path: 'pages/hub/index', title: '会议总控', pull: true },
  { path: 'pages/invite/join', title: '扫码入组' },
  { path: 'pkg-onsite/sign-center/index', title: '极速签到', pull: true },
  { path: 'pkg-onsite/meal-ticket/index', title: '餐票核销', pull: true },
  { path: 'pkg-onsite/badge-center/index', title: '胸卡打印', pull: true },
  { path: 'pkg-onsite/exception-event/index', title: '异常工单', pull: true },
  { path: 'pkg-onsite/staff-role/index', title: '现场人员', pull: true },
  { path: 'pkg-stage-academic/stage-console/index', title: '播控总控', pull: true },
  { path: 'pkg-stage-academic/schedule/index', title: '会场日程', pull: true },
  { path: 'pkg-stage-academic/schedule/ai-import', title: 'AI 智能识图导入' },
  { path: 'pkg-stage-academic/guest-crm/index', title: '特邀专家', pull: true },
  { path: 'pkg-stage-academic/service-fee/index', title: '专家劳务', pull: true },
  { path: 'pkg-stage-academic/guest-dossier/index', title: '专家档案', pull: true },
  { path: 'pkg-stage-academic/paper/index', title: '学术征文', pull: true },
  { path: 'pkg-stage-academic/meeting-score/index', title: '现场打分', pull: true },
  { path: 'pkg-logistics/hotel/index', title: '酒店管理', pull: true },
  { path: 'pkg-logistics/hotel/room-calendar', title: '房型与控房日历', pull: true },
  { path: 'pkg-logistics/hotel/whitelist', title: '酒店白名单管理', pull: true },
  { path: 'pkg-logistics/hotel/create-order', title: '代客录单与快速分房' },
  { path: 'pkg-logistics/hotel/handover-settle', title: '酒店交接与结算', pull: true },
  { path: 'pkg-logistics/shuttle/index', title: '接送机调度', pull: true },
  { path: 'pkg-logistics/seat/index', title: '会议排座', pull: true },
  { path: 'pkg-ops-biz/microsite/index', title: '微站九宫格', pull: true },
  { path: 'pkg-ops-biz/microsite/cms-editor', title: '编辑九宫格栏目' },
  { path: 'pkg-ops-biz/apply/index', title: '报名管理', pull: true },
  { path: 'pkg-ops-biz/apply/detail', title: '报名完整档案' },
  { path: 'pkg-ops-biz/exhibitor/index', title: '展商管理', pull: true },
  { path: 'pkg-ops-biz/exam/index', title: '考卷与问卷', pull: true },
  { path: 'pkg-ops-biz/exam/questions', title: '题目编排', pull: true },
  { path: 'pkg-ops-biz/exam/results', title: '作答成绩与统计', pull: true },
  { path: 'pkg-ops-biz/exam-score/index', title: '问卷评分', pull: true },
  { path: 'pkg-ops-biz/mall/index', title: '伴手礼商城', pull: true },
  { path: 'pkg-ops-biz/messages/index', title: '消息与短信', pull: true },
  { path: 'pkg-media/photo-live/index', title: '照片直播', pull: true },
  { path: 'pkg-media/live-stream/index', title: '视频直播', pull: true },
  { path: 'pkg-media/vod-training/index', title: '录播培训', pull: true },
  { path: 'pkg-media/oss-library/index', title: '云素材库', pull: true },
  { path: 'pkg-media/hour-log/index', title: '观看与学时报表', pull: true },
  { path: 'pkg-finance/finance-cockpit/index', title: '财务驾驶舱', pull: true },
  { path: 'pkg-finance/activity-settle/index', title: '本场结算', pull: true },
  { path: 'pkg-finance/invoice/index', title: '发票管理', pull: true },
  { path: 'pkg-finance/audit-log/index', title: '操作日志', pull: true },
  { path: 'pkg-finance/pay-log/index', title: '支付与对账流水', pull: true },
  { path: 'pkg-finance/finance-center/index', title: '财务对账中心', pull: true },
  { path: 'pkg-activity-setup/activity-form/index', title: '会议配置' },
  { path: 'pkg-activity-setup/apply-channels/index', title: '报名通道配置', pull: true },
  { path: 'pkg-activity-setup/proxy-apply/index', title: '后台代客报名' },
] as const satisfies readonly Route[]

/**
 * A union of the literal paths, which `as const` keeps. Were the table typed as plain `Route[]`,
 * this would be `string`, and a misspelt path would compile.
 */
export type RoutePath = (typeof routes)[number]['path']

/**
 * `satisfies` checks the path against the table and keeps its literal type, so renaming the page
 * there breaks the build here.
 */
export const HOME = 'pages/home/index' satisfies RoutePath
export const LOGIN = 'pages/login/index' satisfies RoutePath
/** They need no sign-in: what is typed there stays, whoever signs in or out meanwhile */
const openToAll: readonly (string | undefined)[] = [LOGIN, 'pages/invite/join']
/**
 * Without a page the path is undefined, which isn't in the list, so the answer is false.
 */
export const isOpenToAll = (page?: { path: RoutePath }) => openToAll.includes(page?.path)

/**
 * Keys are widened to `string` so that text from outside can be looked up; what is found has a
 * checked `RoutePath`.
 */
const byPath = new Map<string, Route & { path: RoutePath }>(routes.map((route) => [route.path, route]))

/**
 * The match is exact: "pages/hub/index/" finds nothing.
 */
const findRoute = (path: string) => byPath.get(path)

export type Query = Record<string, string>

/**
 * One malformed escape keeps the whole text raw: "a%20b" becomes "a b", but "a%20b%" stays as it
 * is. A "+" is never turned into a space.
 */
export const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Takes an address apart and decodes its query, the only place that does. A bad "%" leaves the raw text. */
export function parseAddress(address: string) {
  // "#/pages/hub/index" and "/pages/hub/index" both give "pages/hub/index". Only the first "?"
  // divides; later ones are put back into the query.
  const [path = '', ...rest] = address.replace(/^#?\/*/, '').split('?')
  const query: Query = {}
  for (const pair of rest.join('?').split('&')) {
    // Only the first "=" divides: "next=a=b" gives "a=b", and a bare "flag" gives an empty value.
    // Of a repeated name, the last value wins.
    const [name = '', ...value] = pair.split('=')
    // An address without a query still yields one empty pair, which this check drops.
    if (name) query[decode(name)] = decode(value.join('='))
  }
  return { route: findRoute(path), query }
}

/** "/pages/hub/index?activityId=1001". Absent, null and empty values are left out. */
export function addressOf(path: RoutePath, query: Record<string, string | number | null | undefined> = {}) {
  // Zero stays: `{ activityId: 1001, page: 0, note: '' }` ends as "?activityId=1001&page=0".
  // Parsed again, both numbers are strings.
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value!)}`)
  // With no pairs left there is no "?" either. The leading slash, absent from the table's paths,
  // is stripped again by `parseAddress`.
  return `/${path}${pairs.length ? `?${pairs.join('&')}` : ''}`
}
