/*
 * Holds the catalogue of pages that a tile can open and brings stored models into its spelling.
 * Models are matched as whole texts, so normalizeTileModel first rebuilds one from its route, and
 * tileModelLabel then looks up the result to find a name. Check-in at a given venue is handled
 * ahead of the catalogue in both, as its text holds an id that no entry has.
 */
import { buildSignTileModel, parseTileRouteName, parseTileSignPlaceId, tileModelOf } from './tileModel.ts'

export const micrositeTileGroups = [
  { value: 'core', label: '会务核心' },
  { value: 'academic', label: '日程与学术' },
  { value: 'live', label: '直播与现场' },
  { value: 'service', label: '商旅与专家' },
] as const

type Group = (typeof micrositeTileGroups)[number]['value']

/**
 * The value is the key that models are looked up by, so it has to come from tileModelOf and not be
 * typed by hand.
 */
const inGroup = (group: Group, modules: [name: string, route: string, desc: string][]) =>
  modules.map(([name, route, desc]) => ({ name, value: tileModelOf(route), group, desc }))

/** The pages of the attendee site that a tile can open. */
export const cmsModuleRoutes = [
  ...inGroup('core', [
    ['参会报名', 'applyIndex', '参会人注册与缴费入口'],
    ['会议签到', 'applySign', '支持全局签到或指定会场'],
    ['个人中心', 'meMine', '订单、参会凭证与证书'],
    ['代报名', 'applyProxyList', '团体或他人批量代报名'],
    ['开具发票', 'applyInvoice', '在线收集与开票申请'],
    ['团队成员查询', 'divTeamMemberQuery', '按团组查询成员状态'],
  ]),
  ...inGroup('academic', [
    ['日程管理', 'schedulesIndex', '支持经典 / 现代 / 新版模板'],
    ['会议主题汇总', 'topicsOverview', '分会场专题总览'],
    ['嘉宾列表', 'schedulesExperts', '专家风采与讲课安排'],
    ['论文/壁报投稿', 'paperIndex', '在线学术投稿与进度'],
    ['壁报交流', 'posterList', '电子壁报展厅与互动'],
    ['考试&问卷', 'examIndex', '调研问卷与在线考核'],
  ]),
  ...inGroup('live', [
    ['会议直播', 'livesIndex', '多会场直播与回放'],
    ['照片直播', 'photoLiveIndex', '大会云相册即时下载'],
    ['座位查询', 'divZuowei', '输入姓名或手机号查座'],
    ['导航列表', 'divNav', '会场交通与地图一键导航'],
    ['AI 智能助手', 'aiChat', '参会智能问答助手'],
  ]),
  ...inGroup('service', [
    ['酒店预订', 'hotelIndex', '会议协议酒店房型预订'],
    ['接送服务/接站登记', 'applyPickup', '航班车次接送站登记'],
    ['展商列表', 'merchantIndex', '支持经典列表 / 云展厅'],
    ['专家信息确认', 'expertIndexCheck', '特邀讲者回执与信息核对'],
    ['专家劳务费确认', 'expertServicefeeCheck', '讲课劳务签领确认'],
  ]),
]

export type TileModule = (typeof cmsModuleRoutes)[number]

/** Names that older tiles give to the same pages */
const formerRoutes = new Map([
  ['schedulesIndexModern', 'schedulesIndex'],
  ['schedulesIndexNew', 'schedulesIndex'],
  ['merchantIndexNew', 'merchantIndex'],
  ['merchantNewIndex', 'merchantIndex'],
])

/** The model as the catalogue writes it, so that texts can be compared. What isn't in the catalogue stays as it is. */
export function normalizeTileModel(model: unknown): string {
  if (!model) return ''
  // Has to come before the catalogue, whose check-in entry has no venue: the id would be lost. A
  // placeId of 7 comes back as the text "7".
  const placeId = parseTileSignPlaceId(model)
  if (placeId) return buildSignTileModel(placeId)
  const route = parseTileRouteName(model)
  // Only the route is carried over, so further query entries of a catalogue page are dropped.
  // merchantNewIndex becomes the model of merchantIndex.
  const known = tileModelOf(formerRoutes.get(route) ?? route)
  if (cmsModuleRoutes.some(({ value }) => value === known)) return known
  // Unknown pages keep their query. A record is written without blanks, as in {"name":"myPage"}.
  return typeof model === 'string' ? model : JSON.stringify(model)
}

export function tileModelLabel(model: unknown): string {
  if (!model) return '未配置'
  if (parseTileSignPlaceId(model)) return '会议签到(指定会场)'
  const value = normalizeTileModel(model)
  const known = cmsModuleRoutes.find((module) => module.value === value)
  // The route as stored, so that the label of an unknown page shows what the tile really holds.
  const route = parseTileRouteName(model)
  return known?.name ?? (route ? `自定义模块(${route})` : '自定义模块')
}
