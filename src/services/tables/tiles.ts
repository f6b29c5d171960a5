import { toNumberOr } from '../format/number.ts'
import { tileModelOf } from './tileModel.ts'

interface DefaultTile {
  key: string
  title: string
  desc: string
  actionType: 'content' | 'model'
  model: string
  content?: string
}

const opening = (key: string, title: string, desc: string, route: string): DefaultTile => ({
  key,
  title,
  desc,
  actionType: 'model',
  model: tileModelOf(route),
})
const showing = (key: string, title: string, desc: string, content: string): DefaultTile => ({
  key,
  title,
  desc,
  actionType: 'content',
  model: '',
  content,
})

/** What a new microsite starts with. */
export const defaultTileSet = [
  showing(
    'intro',
    '会议简介',
    '大会背景与组织架构图文介绍',
    '<p>欢迎参加本次大会，请在此编辑会议简介与组织架构信息。</p>',
  ),
  opening('schedule', '会议议程', '跳转大会实时日程表', 'schedulesIndex'),
  opening('apply', '参会报名', '跳转参会人在线报名入口', 'applyIndex'),
  opening('sign', '会议签到', '扫码或自助现场签到入口', 'applySign'),
  opening('experts', '特邀嘉宾', '展示特邀讲者阵容', 'schedulesExperts'),
  opening('hotel', '酒店预订', '会议协议酒店房型预订', 'hotelIndex'),
  opening('live', '会议直播', '线上直播间与精彩回放', 'livesIndex'),
  showing('contact', '联系我们', '会务组联系方式与地址导航', '<p>如需会务咨询，请联系大会秘书处。</p>'),
]

export const sortByPaixu = <Tile extends { paixu?: unknown; id?: unknown }>(tiles: readonly Tile[]) =>
  [...tiles].sort(
    (a, b) =>
      toNumberOr(a.paixu, 0) - toNumberOr(b.paixu, 0) || String(a.id ?? '').localeCompare(String(b.id ?? '')),
  )

const badge = (from: string, to: string) => `linear-gradient(135deg, ${from} 0%, ${to} 100%)`

/** For tiles without colours of their own, by position. */
export const tileBadgeGradients = [
  badge('#1E88E5', '#42A5F5'),
  badge('#00ACC1', '#26C6DA'),
  badge('#7C4DFF', '#9F7AEA'),
  badge('#43A047', '#66BB6A'),
  badge('#FB8C00', '#FFB300'),
  badge('#E53935', '#FF7043'),
  badge('#00897B', '#26A69A'),
  badge('#3949AB', '#5C6BC0'),
  badge('#5C6BC0', '#7986CB'),
]
export const gradientByIndex = (index = 0) =>
  tileBadgeGradients[Math.abs(index || 0) % tileBadgeGradients.length]!

/** The family of a visual template decides which icons suit it. */
export function templateKind(templateId: string | number = '1') {
  const id = String(templateId).trim()
  if (id === '11') return 'template11'
  return /^72[1-7]?$/.test(id) ? 'template72' : 'linear'
}

/** Which set of white icons an address belongs to. The older set lies in dated folders, too. */
export function detectIconStyle(address?: string | null) {
  const url = (address ?? '').toLowerCase()
  if (url.includes('cms-white-duotone-')) return 'duotone'
  return /cms-white-line-|\/20260424\/|\/20240801\/|\/20240813\//.test(url) ? 'classic' : ''
}

/** Phones keep icons for long: the version makes them fetch the redrawn ones. */
export function versionDemoIconUrl(address: string) {
  const path = address.split('?')[0]!
  return /cms-demo-\w+-icon-\w+\.png$/i.test(path) ? `${path}?v=3` : address
}
