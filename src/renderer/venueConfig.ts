/*
 * Turns a hall record into a flat form for editing, and an edited form back into the few fields
 * that need sending. toVenueConfigForm gathers the hall's own fields, its layout and its theme,
 * and fills gaps with defaults. venueChanges derives that form afresh from the current hall and
 * compares it with the edited one, so a default that was merely filled in doesn't count as a
 * change. The option lists offer values for the form's fields, and the preview is worked out from
 * the form alone, before anything is saved.
 */
import { changesIn } from '@/components/formMerge.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { flagOf } from '@/services/format/record.ts'
import {
  defaultPosterQrHint,
  mergeVenueTheme3dJson,
  parseLayoutConfig,
  parseVenueTheme3d,
  resolveAssignmentMode,
  venueThemePreset,
} from '@/services/tables/seats.ts'
import type { SeatVenue, SeatZone } from '@/services/api/seats.ts'

const SAMPLE = '林知远'
/**
 * Used in an option's label and in the preview, so both show the same masking.
 */
const MASKED = '林*远'

export const neighborViewModeOptions = [
  { value: 'NONE', label: '完全关闭(推荐)' },
  { value: 'NEARBY', label: '仅看周边/同桌' },
  { value: 'SAME_ZONE', label: '同分区互看' },
  { value: 'ALL_VENUE', label: '全场公开导览' },
]
/**
 * NONE hides just the name: the preview then puts a general word in its place, and the chosen
 * fields still appear.
 */
export const neighborNameMaskOptions = [
  { value: 'SURNAME_MASK', label: `姓氏脱敏(${MASKED})` },
  { value: 'FULL', label: '完整姓名' },
  { value: 'NONE', label: '不展示姓名' },
]
export const neighborFieldOptions = [
  { value: 'unit', label: '单位/医院' },
  { value: 'office', label: '科室/部门' },
  { value: 'job', label: '职称' },
  { value: 'duties', label: '职务' },
  { value: 'channelName', label: '参会身份' },
]
export const zoneVisibilityOverrideOptions = [
  { value: 'INHERIT', label: '继承会场默认' },
  { value: 'HIDDEN_TO_OUTSIDE', label: '对区外隐藏(VIP推荐)' },
  { value: 'ALWAYS_HIDDEN', label: '全隐身' },
]
export const posterQrModeOptions = [
  { value: 'LOGIN_ONLY', label: '仅微信本人(防代签)' },
  { value: 'ALWAYS', label: '登录与免登均展示' },
  { value: 'OFF', label: '不展示二维码' },
]
/**
 * `as const` keeps the values as literals; in the other lists they widen to plain strings.
 */
export const assignmentModeOptions = [
  { value: 'EXACT_SEAT', label: '精确到座（排/座号）' },
  { value: 'TABLE_FREE', label: '只排桌（桌内自由就座）' },
  { value: 'ZONE_FREE', label: '只排区（区内自由就座）' },
] as const
export const rosterVerifyModeOptions = [
  { value: 'NAME_ONLY', label: '仅姓名（同名脱敏消歧）' },
  { value: 'NAME_AND_MOBILE_LAST4', label: '姓名 + 手机后 4 位' },
]
export const outOfRosterPolicyOptions = [
  { value: 'REJECT', label: '提示核对姓名或联系服务台' },
  { value: 'FALLBACK_TEXT', label: '展示自定义区域引导文案' },
]

// ---------- Form ----------

const text = (value: unknown, otherwise = '') => String(value || otherwise)
/** A switch that is on unless it was turned off */
const isOn = (value: unknown) => value !== false

/** A hall's settings. They lie in the hall's own fields, in its layout and in its theme. */
export function toVenueConfigForm(venue: SeatVenue) {
  // Below, an empty string counts as missing wherever `text` has a default, and a switch that was
  // never set counts as on.
  const layout = parseLayoutConfig(venue)
  const theme = parseVenueTheme3d(venue)
  // An empty array is kept, because it means that no field is shown. The three defaults stand in
  // just for a value that isn't an array.
  const fields = venue.neighborFields
  return {
    name: text(venue.name),
    placeId: normalizeId(venue.placeId || ''),
    status: flagOf(venue.status),
    neighborViewMode: text(venue.neighborViewMode, 'NONE'),
    neighborRadiusRow: toNumberOr(venue.neighborRadiusRow, 1),
    neighborRadiusCol: toNumberOr(venue.neighborRadiusCol, 2),
    neighborNameMask: text(venue.neighborNameMask, 'SURNAME_MASK'),
    neighborFields: Array.isArray(fields) ? fields.map(String) : ['unit', 'office', 'job'],
    allowAttendeeHide: isOn(venue.allowAttendeeHide),

    assignmentMode: resolveAssignmentMode(venue),
    exactSeatForVip: isOn(layout.exactSeatForVip),
    rosterVerifyMode: text(layout.rosterVerifyMode, 'NAME_ONLY'),
    claimWechatOnRosterSign: isOn(layout.claimWechatOnRosterSign),
    outOfRosterPolicy: text(layout.outOfRosterPolicy, 'REJECT'),
    outOfRosterMessage: text(layout.outOfRosterMessage),

    theme: {
      themePreset: venueThemePreset(venue),
      posterShowLogo: isOn(theme.posterShowLogo),
      posterLogoUrl: text(theme.posterLogoUrl),
      posterQrMode: text(theme.posterQrMode, 'LOGIN_ONLY'),
      posterQrHint: text(theme.posterQrHint, defaultPosterQrHint),
    },
  }
}
/**
 * Derived from the function, so a field added there also enters the comparison in venueChanges.
 */
export type VenueConfigForm = ReturnType<typeof toVenueConfigForm>

/**
 * A zone without a channel list gets an empty one, and ids that come out empty are dropped.
 */
export const toZoneConfigForm = (zone: SeatZone) => ({
  zoneId: normalizeId(zone.id),
  name: text(zone.name, '分区'),
  color: text(zone.color, '#2563EB'),
  neighborVisibilityOverride: text(zone.neighborVisibilityOverride, 'INHERIT'),
  bindChannelIds: Array.isArray(zone.bindChannelIds)
    ? zone.bindChannelIds.map(normalizeId).filter(Boolean)
    : [],
})
export type ZoneConfigForm = ReturnType<typeof toZoneConfigForm>

// ---------- What is sent ----------

const fieldsOf = ({ theme: _theme, ...form }: VenueConfigForm) => ({
  ...form,
  name: form.name.trim(),
  placeId: form.placeId || 0,
  outOfRosterMessage: form.outOfRosterMessage.trim(),
})

/** Only what differs from the hall as it is now: whoever renames it doesn't publish it again. */
export function venueChanges(venue: SeatVenue, form: VenueConfigForm) {
  // The hall takes the same conversion as the form did. With no neighborViewMode stored, both
  // sides read NONE.
  const before = toVenueConfigForm(venue)
  // The theme is compared on its own since it is stored as one JSON text: a single changed key
  // means that the merged whole is sent.
  const theme = changesIn(before.theme, form.theme)
  return {
    ...changesIn(fieldsOf(before), fieldsOf(form)),
    ...(Object.keys(theme).length > 0 && { theme3dJson: mergeVenueTheme3dJson(venue, theme) }),
  }
}

// ---------- Preview ----------

const sampleNames: Record<string, string> = { NONE: '参会代表', FULL: SAMPLE }
const sampleFields = { unit: '云杉市第一人民医院', office: '眼科', job: '主任医师', duties: '科主任' }

/** What attendees would read of the person beside them. */
export function neighborCardPreview({ neighborNameMask, neighborFields }: VenueConfigForm): string {
  // Goes through the samples and not through the chosen fields, so ['job', 'unit'] still puts the
  // unit first. channelName has no sample here; it is added in brackets at the end.
  const shown = Object.entries(sampleFields).filter(([field]) => neighborFields.includes(field))
  // SURNAME_MASK has no entry in sampleNames and so falls through to the masked name, as an
  // unknown value would.
  const parts = [sampleNames[neighborNameMask] ?? MASKED, ...shown.map(([, sample]) => sample)]
  return parts.join(' · ') + (neighborFields.includes('channelName') ? ' [正式代表]' : '')
}
