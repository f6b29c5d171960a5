/*
 * Reads the microsite's settings from the conference's record and supplies a usable value where a
 * field is absent or empty. The functions are pure: they take the record and return a value, and
 * the one that changes a setting returns new text for the caller to store. Tables of switches,
 * styles and links stand beside them, so that screens and defaults draw on the same entries. The
 * share card builds on the banner and logo readers for its picture.
 */
import { paidWord, unpaidWord } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { recordOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { splitCommaList } from '@/services/tables/texts.ts'

/** What the conference's record says of its microsite, absent fields included. */

export const micrositeSwitches = [
  { key: 'isShow', label: '公开展示微官网', note: '关闭后外部参会人无法从公众号列表看到本会议', usual: 1 },
  { key: 'isCountdown', label: '显示开幕倒计时', note: '在微官网首页顶部展示距离开幕剩余时间', usual: 1 },
  { key: 'showApplyNumber', label: '公开已报名人数', note: '在首页露出报名热度数据', usual: 0 },
  {
    key: 'liveNeedApply',
    label: '看直播需先报名',
    note: '未报名参会者引导先报名再进入直播间',
    usual: 0,
  },
  {
    key: 'invoiceNeedApply',
    label: '开票收集需先报名',
    note: '仅允许已报名参会人提交发票抬头',
    usual: 1,
  },
  {
    key: 'pickupNeedApply',
    label: '接送登记需先报名',
    note: '仅允许已报名参会人登记航班/车次接站',
    usual: 1,
  },
  {
    key: 'showBackBtn',
    label: '子页底部返回导航栏',
    note: '在图文与栏目详情页展示返回首页导航浮标，方便参会人一键回首页',
    usual: 1,
  },
] as const
/**
 * Derived from the table, so a switch added there is accepted by isOn at once.
 */
export type SwitchKey = (typeof micrositeSwitches)[number]['key']

/**
 * The table's usual value stands in when the field is absent: {} gives true for isShow and false
 * for liveNeedApply. The lookup can't miss, as the key's type comes from the same table.
 */
export const isOn = (site: Row, key: SwitchKey) =>
  toNumberOr(site[key], micrositeSwitches.find((one) => one.key === key)!.usual) === 1

export const countdownStyles = [
  { value: 1, label: '经典单行', desc: '简洁紧凑单行横幅' },
  { value: 2, label: '数字方块', desc: '独立醒目数字方块' },
  { value: 3, label: '翻牌器', desc: '经典翻页时钟动效' },
  { value: 4, label: '圆形进度', desc: '环形倒计时进度圈' },
  { value: 5, label: '极简底栏', desc: '低干扰极简底栏条' },
  { value: 6, label: '悬浮分隔卡', desc: '独立圆角质感卡片' },
]
/**
 * A missing style and a stored 0 both lead to style 1.
 */
export const countdownStyleOf = (site: Row) => toNumberOr(site.countdownTemplateId, 0) || 1

// ---------- Who may book a room ----------

const hotelAccessModeDefaults = [
  { value: 0, label: '无需报名', desc: '参会人可直接订房' },
  { value: 1, label: '报名且审核通过', desc: `${paidWord}且通过审核可订` },
  { value: 2, label: '有报名单即可', desc: `含${unpaidWord}/对公转账订单` },
  { value: 3, label: `仅需${paidWord}`, desc: '报名缴费成功不限审核' },
]

/** The server's own choices, where it has any; it may leave words out. */
export function hotelAccessModesOf(sent: unknown) {
  const own = rowsOf(sent).flatMap((row) => {
    // The fallback is undefined rather than 0, because 0 is a real choice here; entries without a
    // usable number are dropped.
    const value = toNumberOr(row.value ?? row.code ?? row.mode, undefined)
    if (value === undefined) return []
    // Fills in words that were left out: { value: 1 } gets the default label and description for
    // 1, while an unlisted 9 becomes "模式 9" with no description.
    const known = hotelAccessModeDefaults.find((mode) => mode.value === value)
    const label = textOf(row.label ?? row.name) || known?.label || `模式 ${value}`
    return { value, label, desc: textOf(row.desc ?? row.description) || known?.desc || '' }
  })
  // An empty or unusable answer gives the defaults, so there is always something to choose from.
  return own.length ? own : hotelAccessModeDefaults
}

// ---------- Splash poster and AI ball ----------

export const splashSecondsOf = (site: Row) => toNumberOr(site.adTime, 0) || 3

export const hasAiBall = (site: Row) => !!recordOf(site.aiFloatConfig).enabled
/** Other settings of the ball stay as they are. */
export const withAiBall = (site: Row, enabled: boolean) =>
  JSON.stringify({ ...recordOf(site.aiFloatConfig), enabled })

// ---------- Pictures ----------

export const bannersOf = (site: Row) => splitCommaList(textOf(site.mobileBanner))

/** Older records hold a list, of addresses or of records with one. */
export function logosOf(site: Row): string[] {
  // The comma list wins; the older list is read only when it yields nothing.
  const logos = splitCommaList(textOf(site.logo))
  if (logos.length || !Array.isArray(site.logoList)) return logos
  // Object(null) is an empty object, so a null entry ends up as empty text and is filtered out
  // instead of throwing.
  return site.logoList
    .map((logo: unknown) => textOf(typeof logo === 'string' ? logo : Object(logo).url))
    .filter(Boolean)
}

// ---------- The card that a shared link shows in a chat ----------

export interface ShareCard {
  shareTitle: string
  shareDesc: string
  shareUrl: string
}

/** What attendees see: whatever is left empty comes from the conference. */
export function shareCardOf(site: Row, card: ShareCard) {
  // Keeps the date: "2026-04-17 09:00:00" becomes "2026-04-17".
  const start = textOf(site.startTime).slice(0, 10)
  const address = textOf(site.address)
  // Missing facts are dropped before joining, so no separator is left dangling.
  const facts = [start && `时间：${start}`, address && `地点：${address}`].filter(Boolean).join(' | ')
  // Each part falls back by itself: a card with just a description still takes its title and
  // picture from the conference. The picture is the card's own, then the first banner, then the
  // first logo.
  return {
    title: card.shareTitle.trim() || textOf(site.name) || '会议微官网',
    desc: (card.shareDesc.trim() || facts || '点击查看会议微官网详情与在线日程').replaceAll('\\n', '\n'),
    picture: card.shareUrl.trim() || bannersOf(site)[0] || logosOf(site)[0] || '',
  }
}

// ---------- Links that are handed out ----------

export const micrositePromoEntries = [
  { key: 'home', label: '微官网首页', desc: '九宫格主入口', route: 'cms/index?pc=false&id=' },
  { key: 'apply', label: '参会报名', desc: '参会注册缴费', route: 'apply/index?id=' },
  { key: 'schedule', label: '会议议程', desc: '实时日程表', route: 'schedules/index?id=' },
  { key: 'hotel', label: '酒店预订', desc: '协议酒店预订', route: 'hotel/index?id=' },
  { key: 'live', label: '直播大厅', desc: '线上直播回放', route: 'lives/index?id=' },
  { key: 'seat', label: '3D 寻座', desc: '输入姓名查座', route: 'div/zuowei?id=' },
]
/**
 * Routes end in "id=", because linkOf appends the conference's id directly.
 */
export type PromoEntry = (typeof micrositePromoEntries)[number]
