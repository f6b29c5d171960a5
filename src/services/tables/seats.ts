import type { Lamp } from '../format/labels.ts'
import { isRecord, type Row } from '../format/record.ts'

/** The most seats that one hall may hold. */
export const maxHallSeats = 2500

/** Guests find their seats only in a hall that's published. */
export const seatHallStates: Record<'published' | 'draft', Lamp<'settings'>> = {
  published: { label: '已发布', tone: 'ok' },
  draft: { label: '草稿未发布', tone: 'warn', on: { settings: '草稿' } },
}

export const seat3dThemePresets = [
  {
    value: 'GALA_DARK',
    label: '黑金盛典',
    desc: '深邃礼堂夜景 · 香槟金灯光 · 适合峰会/开幕式/晚宴',
    bgPreview: '#09101f',
    accentPreview: '#e6c27a',
  },
  {
    value: 'HOTEL_WARM',
    label: '酒店暖光',
    desc: '米白暖金宴会厅 · 通透明亮 · 适合学术研讨/白昼培训',
    bgPreview: '#dfd5c3',
    accentPreview: '#c9a049',
  },
] as const

export const venueLayoutTemplates = [
  {
    type: 'THEATER',
    badge: '主力',
    title: '剧院式（行列排座）',
    desc: '大型开幕式与学术年会，支持前排 VIP 宽席长桌与 3D 阶梯视野',
    defaultName: '开幕式主会场',
  },
  {
    type: 'CLASSROOM',
    badge: '主力',
    title: '课桌式（行列带桌）',
    desc: '培训班与继教研修班，自动生成每排会议长桌与桌签位',
    defaultName: '培训课桌分会场',
  },
  {
    type: 'BANQUET',
    badge: '主力',
    title: '圆桌式（宴会/月牙）',
    desc: '支持 360° 答谢晚宴及 240° 面向舞台月牙讨论/沙龙',
    defaultName: '答谢晚宴圆桌厅',
  },
  {
    type: 'USHAPE',
    badge: '研讨',
    title: 'U 型 / 回字型',
    desc: '理事会与闭门研讨会，15~40 人三边/四边围合式讨论席',
    defaultName: '闭门研讨会议厅',
  },
] as const

/** How far each row stands above the one before. */
export const hallSlopeOptions = [
  { value: 0, label: '平层宴会厅' },
  { value: 0.12, label: '微坡报告厅' },
  { value: 0.24, label: '阶梯礼堂' },
]

/** What a hall is read from: the server sends records or their JSON text. */
interface VenueRecords {
  theme3d?: unknown
  theme3dJson?: unknown
  layoutConfig?: unknown
  layoutConfigJson?: unknown
  assignmentMode?: unknown
}

/** A copy: changing it doesn't change the hall. */
function readRecord(sent: unknown, json: unknown): Row {
  if (isRecord(sent)) return { ...sent }
  try {
    const parsed: unknown = JSON.parse(String(json))
    return isRecord(parsed) ? parsed : {}
  } catch {
    return {}
  }
}

export const parseVenueTheme3d = (venue?: VenueRecords | null) =>
  readRecord(venue?.theme3d, venue?.theme3dJson)
export const parseLayoutConfig = (venue?: VenueRecords | null) =>
  readRecord(venue?.layoutConfig, venue?.layoutConfigJson)

export function venueThemePreset(venue?: VenueRecords | null) {
  const { themePreset, preset } = parseVenueTheme3d(venue)
  const name = String(themePreset || preset)
    .trim()
    .toUpperCase()
  return name === 'HOTEL_WARM' ? 'HOTEL_WARM' : 'GALA_DARK'
}

export const defaultPosterQrHint = '现场签到 / 入场核销码'

interface VenueThemeChanges {
  themePreset?: string
  posterShowLogo?: boolean
  posterLogoUrl?: string
  posterQrMode?: string
  posterQrHint?: string
  carpetColor?: string
}

/** The hall's theme with changes, as `theme3dJson` takes it. What this console doesn't know stays. */
export function mergeVenueTheme3dJson(venue: VenueRecords | null, changes: VenueThemeChanges): string {
  const theme: Row = { ...parseVenueTheme3d(venue), ...changes }
  if ('themePreset' in changes) {
    theme.themePreset = changes.themePreset === 'HOTEL_WARM' ? 'HOTEL_WARM' : 'GALA_DARK'
    delete theme.preset
  }
  if ('posterLogoUrl' in changes) theme.posterLogoUrl = changes.posterLogoUrl?.trim() ?? ''
  if ('posterQrHint' in changes) theme.posterQrHint = changes.posterQrHint?.trim() || defaultPosterQrHint
  return JSON.stringify(theme)
}

/** What a guest is given: a seat, a table, or a zone to choose a seat in. */
export type AssignmentMode = 'EXACT_SEAT' | 'TABLE_FREE' | 'ZONE_FREE'

export function resolveAssignmentMode(venue?: VenueRecords | null): AssignmentMode {
  const mode = String(parseLayoutConfig(venue).assignmentMode || venue?.assignmentMode)
    .trim()
    .toUpperCase()
  return mode === 'TABLE_FREE' || mode === 'ZONE_FREE' ? mode : 'EXACT_SEAT'
}

interface SeatPlace {
  slotType?: string | null
  zoneCode?: string | null
  zoneName?: string | null
}

export function isVipSlot(slot?: SeatPlace | null): boolean {
  const { slotType, zoneCode, zoneName } = slot ?? {}
  return (
    /^(VIP|STAGE)_SEAT$/i.test(slotType ?? '') ||
    /^(VIP|STAGE)/i.test(zoneCode ?? '') ||
    /vip|贵宾|主席台/i.test(zoneName ?? '')
  )
}
