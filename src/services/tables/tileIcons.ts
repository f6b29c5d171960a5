/*
 * Builds the addresses of tile icons and reads them back. A tile's title and model give a module
 * key; the key and the template's family then give a file name: a white icon, one of template 11,
 * or one from a coloured set. The libraries offered for choosing are made by the same address
 * builders, so a chosen icon and a default one are spelled alike. In the other direction, an
 * address tells its module, for a change of style, and whether it needs a colour behind it.
 */
import { listOf } from '../format/record.ts'
import { ossBaseUrl } from '../settings.ts'
import { cmsModulePresets, inferTileModuleKey, type TileModuleKey } from './tileModuleKeys.ts'
import { detectIconStyle, gradientByIndex, templateKind } from './tiles.ts'

export interface TileIcon {
  /** Stands below the icon, and becomes the title of a tile without one */
  name: string
  url: string
  /** What a tile with this icon opens, if anything */
  model: string
}

// ---------- White icons, for most templates ----------

export const tileIconStyles = [
  { key: 'duotone', label: '微光双层（新版）' },
  { key: 'classic', label: '经典白线（旧版）' },
] as const
export type TileIconStyle = (typeof tileIconStyles)[number]['key']

/**
 * moduleOfIcon and detectIconStyle read this spelling back, so the three must change together. The
 * style classic is called line in the file name: seat gives cms-white-line-seat.png.
 */
const whiteIcon = (key: TileModuleKey, style: TileIconStyle) =>
  `${ossBaseUrl}/20261108/cms-white-${style === 'classic' ? 'line' : 'duotone'}-${key}.png`

const whiteIcons = (style: TileIconStyle): TileIcon[] =>
  cmsModulePresets.map(({ key, name, model }) => ({ name, model, url: whiteIcon(key, style) }))
/**
 * Built once while the module loads. iconLibraryFor hands out this very array, so callers mustn't
 * change it.
 */
export const duotoneIconLibrary = whiteIcons('duotone')
export const lineIconLibrary = whiteIcons('classic')

// ---------- Template 11 ----------

const template11Names = {
  introduction: '会议简介',
  organization: '组织架构',
  speakers: '特邀嘉宾',
  calendar: '日程安排',
  registration: '参会报名',
  notice: '会议须知',
  contact: '联系会务',
  documents: '会议资料',
  hotel: '酒店预订',
  transport: '会议交通',
  navigation: '导航地址',
  dining: '会议餐饮',
  profile: '个人中心',
  invoice: '开具发票',
  'check-in': '扫码签到',
  paper: '论文提交',
  presentation: '报告演讲',
  live: '会议直播',
  photos: '照片直播',
  welcome: '欢迎辞',
  invitation: '会议邀请函',
  partners: '赞助合作',
  roster: '参会名录',
  download: '文件下载',
  questionnaire: '问卷调查',
  telephone: '联系电话',
}
/**
 * The key type admits only names from the table above, so a misspelt icon fails to compile.
 */
const template11Icon = (name: keyof typeof template11Names) =>
  `${ossBaseUrl}/20261009/cms-template-11-icon-${name}-v1.svg`

/**
 * The model stays empty: these icons are named for themselves, not for modules, and so bring no
 * page along.
 */
export const template11IconLibrary = Object.entries(template11Names).map(([icon, name]): TileIcon => ({
  name,
  url: template11Icon(icon as keyof typeof template11Names),
  model: '',
}))

// ---------- Templates 72 and 721 to 727: coloured icons ----------

export const demoIconThemes = [
  { key: 'rose', name: '玫红', dot: '#bd3b4d' },
  { key: 'ocean', name: '湖蓝', dot: '#2b6cb0' },
  { key: 'violet', name: '蓝紫', dot: '#5c4ad8' },
  { key: 'mint', name: '青绿', dot: '#139b8e' },
  { key: 'sunset', name: '橙金', dot: '#d96b27' },
  { key: 'qingdai', name: '青黛', dot: '#2b615d' },
  { key: 'navy', name: '藏蓝', dot: '#1f4473' },
  { key: 'zhusha', name: '朱砂', dot: '#9e2830' },
  { key: 'slate', name: '银灰', dot: '#475569' },
]

/** These themes wear the icons of others. */
const sharedSets: Record<string, string> = { rose: 'zhusha', crimson: 'zhusha', graphite: 'slate' }
/**
 * A key that isn't listed stands for its own set and isn't checked: ocean stays ocean, graphite
 * becomes slate.
 */
export const demoIconSetOf = (themeKey: string) => sharedSets[themeKey] ?? themeKey

/**
 * Set and icon names must do without hyphens: versionDemoIconUrl expects word characters there and
 * would leave such an address without its version.
 */
const demoIcon = (set: string, icon: string) => `${ossBaseUrl}/20260901/cms-demo-${set}-icon-${icon}.png`

/**
 * Reads drawings, which is declared further down, so calling this while the module is still
 * loading above that point would throw.
 */
export const demoIconLibrary = (set: string) =>
  cmsModulePresets.map(({ key, name, model }): TileIcon => ({
    name,
    model,
    url: demoIcon(set, drawings[key][1]),
  }))

/** The icons of template 11 and of the coloured sets: several modules share one, some have one of another name. */
const drawings: Record<TileModuleKey, [template11: keyof typeof template11Names, demo: string]> = {
  welcome: ['welcome', 'welcome'],
  intro: ['introduction', 'intro'],
  organization: ['organization', 'organization'],
  invitation: ['welcome', 'welcome'],
  announcement: ['notice', 'notice'],
  notice: ['notice', 'notice'],
  apply: ['registration', 'registration'],
  sign: ['check-in', 'signin'],
  mine: ['profile', 'profile'],
  schedule: ['calendar', 'agenda'],
  topics: ['calendar', 'agenda'],
  experts: ['speakers', 'experts'],
  expert_confirm: ['speakers', 'expert_confirm'],
  paper: ['paper', 'paper'],
  poster: ['presentation', 'poster'],
  live: ['live', 'live'],
  photo: ['photos', 'photo'],
  exam: ['questionnaire', 'exam'],
  hotel: ['hotel', 'liaison'],
  venue: ['hotel', 'hotel'],
  traffic: ['navigation', 'traffic'],
  pickup: ['navigation', 'pickup'],
  seat: ['roster', 'seat'],
  dining: ['roster', 'dining'],
  merchant: ['partners', 'merchant'],
  credit: ['notice', 'attendance'],
  certificate: ['check-in', 'certificate'],
  invoice: ['invoice', 'invoice'],
  download: ['download', 'task'],
  contact: ['contact', 'download'],
}

// ---------- Which icon ----------

interface Subject {
  /**
   * Counts only when the model names no known route.
   */
  title?: string
  model?: string
}

/** The icon that suits a tile and the microsite's template. */
export function defaultTileIconUrl(
  { title, model }: Subject,
  templateId: string | number = '1',
  themeKey = '',
  style: TileIconStyle = 'duotone',
) {
  // With neither title nor model this is intro, so there is an icon for any tile.
  const key = inferTileModuleKey(title, model)
  const kind = templateKind(templateId)
  if (kind === 'template11') return template11Icon(drawings[key][0])
  // The blank theme becomes rose before the shared sets are looked up. For a hotel in template 72
  // with the theme graphite, the set is slate and the drawing liaison:
  // cms-demo-slate-icon-liaison.png. The white style has no effect here or in template 11.
  if (kind === 'template72') return demoIcon(demoIconSetOf(themeKey || 'rose'), drawings[key][1])
  return whiteIcon(key, style)
}

/** Icons from before the sets had names. */
const olderFiles: Partial<Record<TileModuleKey, string>> = {
  intro: '55509227804547cda385095cd7487d13 98f62a8d626f4df28e77197487bf7c48',
  organization: '9ede089c76cf4e078bff2af30b942b1e',
  notice: '77c474ee6ef54ae19dc0b7d981852f56 b7f06cb90b704e249738722c9ae0d72e',
  apply: 'a60b63bb202f4b0b902f887895e0a07a 3b8366227a2d46e59eafd7eb4e561e12 ca67faac9da54c61bc9961653c3cf578',
  expert_confirm: '19bc3a60dfb34752a0f23bf32e86d21c',
  mine: 'a8262a61ba244e34b51b428cbb4acca4',
  schedule:
    'b204a60b50524280bb9ed8b12599b4f2 94aad633035c44779f26c74e6821ba27 a948a346e83546d2b65a5fb7422dcbf9',
  experts: 'c85a8ae261f84accae1dcdb87fad82e3 f6c2f59326ef46f9b6f934bb690997e6',
  paper: '744fcf91a2564614ab9ca4eff96b1b05',
  contact: '10594ea217cd470b8a467ffc8669876a bef9a9167f7b495b8353f0cec4a167bf',
  live: 'd952dace44474d89a42e743cbe477bd8 0c8f1951d9ea421b992944d7ff3eb526',
  exam: '6e732cc92fc44ecc858ebdfd67839ddb',
  hotel: 'aaff94873f664515bcb80ef2135ca29c',
  traffic: '7377bea36c6e48c2955a7c5220033987',
  seat: '9fc522754c0f4bb19cc9b068cfe0a621',
  merchant: '620b49aa2c6f4a8db77c8e5de2d2a20e',
}

/**
 * Goes by the file name alone, without folder, query or case. cms-white-line-seat.png?v=2 gives
 * seat, since all that follows the style must equal a module key. Other names are looked up whole
 * among the older files, where blanks separate several names of one module. Anything but a .png
 * has no module.
 */
function moduleOfIcon(address: string): TileModuleKey | undefined {
  const file = /([^/]*)\.png$/i.exec(address.split('?')[0]!)?.[1]?.toLowerCase()
  if (!file) return undefined
  const named = /cms-white-(?:duotone|line)-(.+)$/.exec(file)?.[1]
  return cmsModulePresets.find(({ key }) => key === named || olderFiles[key]?.split(' ').includes(file))?.key
}

/** The same icon in the other white style. One that belongs to neither stays, unless the tile says what it's about. */
export function resolveTileIconUrl(address: string, style: TileIconStyle, { title, model }: Subject = {}) {
  // The address comes first, then the tile. Without the check for a title or model,
  // inferTileModuleKey would answer intro and a picture of the user's own would be replaced by
  // that icon.
  const key = moduleOfIcon(address) ?? (title || model ? inferTileModuleKey(title, model) : undefined)
  return key ? whiteIcon(key, style) : address
}

/** `stored`: the icons that a template brings along, as a JSON text or a list. */
export function iconLibraryFor(stored: unknown, templateId: string | number): TileIcon[] {
  const kind = templateKind(templateId)
  if (kind === 'template11') return template11IconLibrary
  // A text that can't be read as a list counts as no icons at all.
  const own = (listOf(stored) ?? []) as Partial<TileIcon>[]
  // The length is checked before entries without an address are dropped, so a list of only such
  // entries gives an empty library, not the family's. Object() lets the test for url bear entries
  // that are null or plain values, on which the in operator would throw.
  if (own.length)
    return own
      .filter((icon) => 'url' in Object(icon))
      .map(({ name, url, model }) => ({ name: name ?? '图标', url: url ?? '', model: model ?? '' }))
  return kind === 'template72' ? demoIconLibrary('rose') : duotoneIconLibrary
}

// ---------- What is behind an icon ----------

/** White icons are seen only on a colour. */
function isWhiteGlyphIcon(address: string) {
  // Lower case is needed for the patterns below. Coloured icons are ruled out first, because a
  // dated folder alone is enough to count as white.
  const url = address.toLowerCase()
  if (url.includes('cms-demo-')) return false
  return (
    !!detectIconStyle(url) ||
    /\.svg$|cms-template-11-icon-|\/20261108\/|\/20211122\/|\/20261012\/icon-/.test(url)
  )
}

interface Coloured {
  mobileIcon?: string
  gradient?: string
  color?: string
}

/** `index`: the tile's place, which colours it unless it has a colour of its own. */
export function tileIconBackground({ mobileIcon = '', gradient = '', color = '' }: Coloured, index = 0) {
  // The checks go from the narrow to the general. Coloured icons get this plain ground even if the
  // tile has a gradient, and those of template 11 get a dark one before the general test for white
  // icons is reached.
  const plain = '#F8FAFC'
  if (!mobileIcon) return 'linear-gradient(135deg, #EFF6FF 0%, #DBEAFE 100%)'
  if (mobileIcon.includes('cms-demo-')) return plain
  if (mobileIcon.includes('cms-template-11-icon-')) return 'linear-gradient(135deg, #1E293B 0%, #334155 100%)'
  // A picture that isn't known to be white needs no colour, but gets one if the tile has a
  // gradient.
  if (!isWhiteGlyphIcon(mobileIcon) && !gradient.trim()) return plain
  // A blank gradient counts as none. The colour is taken only as a hex value or a gradient:
  // '#DC2626' is used, while 'red' at index 10 gives way to the gradient at 10 % 9 = 1.
  return gradient.trim() || (/gradient|^#/.test(color) ? color : gradientByIndex(index))
}
