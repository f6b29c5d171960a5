/*
 * Converts album settings between the stored record, the text fields of a form and the payload for
 * saving. The to...Form functions fill gaps with usual values, the fault functions return a
 * message or an empty string, and the payload functions clean what was typed. The face settings
 * have their own form, check and payload, which the album's functions build on.
 */
import { clamp, readCount, round2, toNumberOr } from '@/services/format/number.ts'
import { countOf, flagOf, textOf, type Row } from '@/services/format/record.ts'
import { forceHttpsOss } from '@/services/images.ts'
import {
  clampWatermarkOpacity,
  clampWatermarkScale,
  normalizeWatermarkPosition,
  resolveWatermarkLogoKey,
} from './watermark.ts'

// ---------- How alike two faces must be ----------

export const faceThresholdPresets = [
  { key: 'loose', value: 0.35, label: '宽松', desc: '0.35 · 召回更多侧脸/合影' },
  { key: 'standard', value: 0.45, label: '推荐', desc: '0.45 · 兼顾准确与召回' },
  { key: 'strict', value: 0.55, label: '严格', desc: '0.55 · 大场次防误识' },
] as const
/**
 * Shared by the clamp, the check and the fallback, so all three agree on the range.
 */
const [LEAST, USUAL, MOST] = [0.3, 0.45, 0.8]

/**
 * Unreadable values give 0.45, 0.2 gives 0.3 and 0.456 gives 0.46.
 */
export const normalizeFaceThreshold = (value: unknown) => round2(clamp(toNumberOr(value, USUAL), LEAST, MOST))

/**
 * Compared with a small tolerance, because fractions such as 0.35 aren't exact in binary.
 */
const presetOf = (threshold: number) =>
  faceThresholdPresets.find(({ value }) => Math.abs(value - threshold) < 0.001)
export const faceThresholdPresetKey = (value: unknown) => presetOf(toNumberOr(value, USUAL))?.key ?? 'custom'

/** "推荐 (0.45)" */
export function faceThresholdLabel(value: unknown) {
  // Clamped and rounded first, so the preset is looked up by the same number that the label shows.
  const threshold = normalizeFaceThreshold(value)
  return `${presetOf(threshold)?.label ?? '自定义'} (${threshold.toFixed(2)})`
}

export type FaceForm = ReturnType<typeof toFaceForm>

export const toFaceForm = (record: Row = {}) => ({
  faceSearchEnabled: flagOf(record.faceSearchEnabled),
  faceSearchThreshold: String(normalizeFaceThreshold(record.faceSearchThreshold)),
})

export function faceFault({ faceSearchEnabled, faceSearchThreshold }: FaceForm): string {
  const threshold = Number.parseFloat(faceSearchThreshold)
  // Empty or unreadable text parses to NaN, which fails both comparisons and so counts as outside.
  const isWithin = threshold >= LEAST && threshold <= MOST
  return !faceSearchEnabled || isWithin ? '' : 'AI 人脸匹配阈值请填写 0.30 ~ 0.80 之间的数值'
}

/**
 * The check is run as if the switch were on, because faceFault passes everything while it's off.
 * That way an unusable text such as 'x' is sent as 0.45 in either state, and '0.456' as 0.46.
 */
export const facePayload = (form: FaceForm) => ({
  faceSearchEnabled: form.faceSearchEnabled,
  faceSearchThreshold: faceFault({ ...form, faceSearchEnabled: 1 })
    ? USUAL
    : round2(Number.parseFloat(form.faceSearchThreshold)),
})

// ---------- All settings of an album ----------

export type PhotoLiveConfigForm = ReturnType<typeof toPhotoLiveConfigForm>

/**
 * An unset count of virtual views starts at '100'; fractions are cut off, so 12.9 shows as '12'.
 */
export const toPhotoLiveConfigForm = (record: Row = {}) => ({
  bannerUrl: forceHttpsOss(textOf(record.bannerUrl)),
  virtualViewCount: String(Math.floor(countOf(record.virtualViewCount, 100))),
  watermarkText: textOf(record.watermarkText),
  uploadPin: textOf(record.uploadPin),
  logoWatermarkEnabled: flagOf(record.logoWatermarkEnabled),
  logoWatermarkUrl: forceHttpsOss(textOf(record.logoWatermarkUrl)),
  logoWatermarkPosition: normalizeWatermarkPosition(record.logoWatermarkPosition),
  logoWatermarkOpacity: clampWatermarkOpacity(record.logoWatermarkOpacity),
  logoWatermarkScale: clampWatermarkScale(record.logoWatermarkScale),
  ...toFaceForm(record),
})

/** What keeps the logo off the photos; empty while it's switched off */
export function logoFault({ logoWatermarkEnabled, logoWatermarkUrl }: PhotoLiveConfigForm): string {
  if (!logoWatermarkEnabled) return ''
  if (!logoWatermarkUrl.trim()) return '开启主办方 Logo 水印前，请先上传或从素材库选择 Logo 图片'
  // An address counts only if a storage key can be got from it, since the watermark is drawn from
  // that key.
  return resolveWatermarkLogoKey(logoWatermarkUrl)
    ? ''
    : '水印 Logo 需为本平台阿里云 OSS 的 PNG/JPG/WebP 图片，请通过上传或云素材库选用'
}

/**
 * Gives one message at a time: the pin first, then the logo, then the threshold. An empty pin is
 * allowed; one of 1 to 3 characters, or of more than 32, isn't.
 */
export function validatePhotoLiveConfig(form: PhotoLiveConfigForm): string {
  const { length } = form.uploadPin.trim()
  if (length && (length < 4 || length > 32)) return '摄影师快传口令长度需为 4~32 位字符'
  return logoFault(form) || faceFault(form)
}

export const virtualViewsOf = ({ virtualViewCount }: PhotoLiveConfigForm) => readCount(virtualViewCount)

/** `record`: the settings as they are now; what the form doesn't know goes back unchanged. */
export const toPhotoLiveConfig = (record: Row, form: PhotoLiveConfigForm) => ({
  ...record,
  ...form,
  bannerUrl: forceHttpsOss(form.bannerUrl),
  virtualViewCount: virtualViewsOf(form),
  watermarkText: form.watermarkText.trim().slice(0, 200),
  uploadPin: form.uploadPin.trim(),
  logoWatermarkUrl: forceHttpsOss(form.logoWatermarkUrl),
  ...facePayload(form),
})

/**
 * The random part runs from 0 to 899999, so the sum runs from 100000 to 999999: six digits without
 * a leading zero, within the limits that the form checks.
 */
export const generateUploadPin = () => String(100_000 + Math.floor(Math.random() * 900_000))
