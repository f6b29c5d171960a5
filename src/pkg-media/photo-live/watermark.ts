import { clampInt, toNumberOr } from '@/services/format/number.ts'
import { textOf } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import {
  defaultWatermarkSamplePhotoUrl,
  legacyOssHost,
  ossEndpointDomainSuffix,
  platformOssHost,
} from '@/services/settings.ts'

/** The organiser's logo on each photo. The object storage draws it on the way; the photos stay as they are. */
export const watermarkPositions = [
  { value: 'se', label: '右下角' },
  { value: 'sw', label: '左下角' },
  { value: 'ne', label: '右上角' },
  { value: 'nw', label: '左上角' },
  { value: 'center', label: '居中' },
  { value: 'tile', label: '全图平铺' },
] as const

export const watermarkOpacityPresets = [40, 60, 85, 100]
export const watermarkScalePresets = [10, 15, 20, 30]

const positionOf = (value: unknown) => {
  const wanted = textOf(value).toLowerCase()
  return watermarkPositions.find((one) => one.value === wanted) ?? watermarkPositions[0]
}
export const normalizeWatermarkPosition = (value: unknown) => positionOf(value).value

// What was never set mustn't become the least, a watermark that nobody sees
export const clampWatermarkOpacity = (value: unknown) => clampInt(toNumberOr(value, 85), 10, 100, 85)
export const clampWatermarkScale = (value: unknown) => clampInt(toNumberOr(value, 15), 5, 40, 15)

export const watermarkSummary = (position: unknown, opacity: unknown, scale: unknown) =>
  `${positionOf(position).label} · 透明度 ${clampWatermarkOpacity(opacity)}% · 宽占 ${clampWatermarkScale(scale)}%`

// ---------- On the object storage ----------

/** The path of a file on the object storage; undefined for one that lies elsewhere. */
function storedPathOf(url: string): string | undefined {
  const [, authority = '', path = ''] = /^(?:https?:)?\/\/([^/?#]+)(\/[^?#]*)?/i.exec(url.trim()) ?? []
  const host = authority.toLowerCase().replace(/:\d+$/, '')
  const isStored =
    [platformOssHost, legacyOssHost].includes(host) ||
    (ossEndpointDomainSuffix !== '' && host.endsWith(ossEndpointDomainSuffix))
  return isStored ? path : undefined
}

/** What the storage knows a logo by; empty when it can't draw that. */
export function resolveWatermarkLogoKey(url: string): string {
  try {
    const key = decodeURIComponent(storedPathOf(url) ?? '').replace(/^\/+/, '')
    return /\.(png|jpe?g|webp|gif)$/i.test(key) && !/\.\.|[\\?#]/.test(key) ? key : ''
  } catch {
    return '' // a path that nobody encoded
  }
}

export const encodeBase64Url = (text: string) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replace(/=+$/, '')

interface Watermark {
  logo: string
  position: unknown
  opacity: unknown
  scale: unknown
}

/** The first of these photos that the storage holds, with the watermark on it; empty when it can't be shown. */
export function buildWatermarkPreviewUrl({ logo, position, opacity, scale }: Watermark, photos: string[]) {
  const key = resolveWatermarkLogoKey(logo)
  const photo = [...photos, defaultWatermarkSamplePhotoUrl].find((url) => storedPathOf(url) !== undefined)
  if (!key || !photo) return ''
  const image = encodeBase64Url(`${key}?x-oss-process=image/resize,P_${clampWatermarkScale(scale)}`)
  const gravity = normalizeWatermarkPosition(position)
  const place = {
    tile: 'g_se,fill_1,padx_40,pady_40',
    center: 'g_center',
  }[gravity as string]
  const mark = `watermark,image_${image},t_${clampWatermarkOpacity(opacity)},${place ?? `g_${gravity},x_20,y_20`}`
  return `${forceHttpsOss(photo).replace(/[?#].*/, '')}?x-oss-process=image/resize,w_800,m_lfit/${mark}/quality,q_85`
}
