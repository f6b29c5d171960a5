/*
 * Checks the album settings from stored record to form and back, the messages for bad input, the
 * names of face thresholds, and the watermark helpers that turn a logo address into a storage key
 * and a preview address. The cases fix the fallbacks and limits as exact values, so a changed
 * default shows up here.
 */
import { expect, it } from 'vitest'
import {
  faceThresholdLabel,
  toPhotoLiveConfig,
  toPhotoLiveConfigForm,
  validatePhotoLiveConfig,
} from './albumConfig.ts'
import { buildWatermarkPreviewUrl, encodeBase64Url, resolveWatermarkLogoKey } from './watermark.ts'

const stored = 'https://oss.velmora.example'

it('shows what was never set as the usual, and sends back what it does not know', () => {
  // null, an empty string and a missing field all have to count as never set.
  const form = toPhotoLiveConfigForm({ logoWatermarkOpacity: null, logoWatermarkScale: '', uploadPin: null })
  expect(form).toMatchObject({
    logoWatermarkOpacity: 85,
    logoWatermarkScale: 15,
    logoWatermarkPosition: 'se',
    virtualViewCount: '100',
    faceSearchThreshold: '0.45',
    uploadPin: '',
  })
  const record = { id: 7, style: 'waterfall', uploadPin: 'old' }
  // '12人' is read up to its digits, the pin loses its spaces and replaces 'old', and 'x' falls
  // back to 0.45. style survives because the form doesn't know it.
  const typed = { ...form, virtualViewCount: '12人', uploadPin: ' 4321 ', faceSearchThreshold: 'x' }
  expect(toPhotoLiveConfig(record, typed)).toMatchObject({
    id: 7,
    style: 'waterfall',
    uploadPin: '4321',
    virtualViewCount: 12,
    faceSearchThreshold: 0.45,
  })
})

// The second column is the start of the expected message; empty means no fault at all.
it.each([
  [{ uploadPin: '123' }, '摄影师快传口令'],
  [{ uploadPin: '   ' }, ''],
  [{ logoWatermarkEnabled: 1 }, '开启主办方 Logo 水印前'],
  [{ logoWatermarkEnabled: 1, logoWatermarkUrl: 'https://elsewhere.example/a.png' }, '水印 Logo 需为本平台'],
  [{ logoWatermarkEnabled: 0, logoWatermarkUrl: 'https://elsewhere.example/a.png' }, ''],
  [{ logoWatermarkEnabled: 1, logoWatermarkUrl: `${stored}/a.PNG` }, ''],
  [{ faceSearchEnabled: 1, faceSearchThreshold: '0.85' }, 'AI 人脸匹配阈值'],
  [{ faceSearchEnabled: 0, faceSearchThreshold: '' }, ''],
])('%o', (typed, fault) => {
  const said = validatePhotoLiveConfig({ ...toPhotoLiveConfigForm(), ...typed })
  // For an empty fault the length 0 becomes undefined, so the whole message is compared. Cut to 0
  // characters, any message would pass.
  expect(said.slice(0, fault.length || undefined)).toBe(fault)
})

it('names thresholds by the preset that they are', () => {
  // 0.2 is raised to 0.30 and 0.456 rounded to 0.46, and neither is a preset.
  expect([undefined, 0.2, '0.55', 0.456].map(faceThresholdLabel)).toEqual([
    '推荐 (0.45)',
    '自定义 (0.30)',
    '严格 (0.55)',
    '自定义 (0.46)',
  ])
})

it('knows a logo by its decoded path, where the storage can draw it', () => {
  // The first path is decoded and loses its query. The others are refused: two dots in a row, an
  // SVG, a broken escape and an empty path.
  const keys = ['/logo/%E6%A0%87.png?v=1', '/a..b.png', '/a.svg', '/%E6.png', '/'].map((path) =>
    resolveWatermarkLogoKey(stored + path),
  )
  expect(keys).toEqual(['logo/标.png', '', '', '', ''])
  expect(resolveWatermarkLogoKey('//OSS.velmora.example:443/a.png')).toBe('a.png')
  expect(encodeBase64Url('a?')).toBe('YT8')

  const logo = { logo: `${stored}/a.png`, position: 'CENTER', opacity: undefined, scale: 200 }
  // A scale of 200 is held at 40, the missing opacity becomes 85, and the position is lowercased.
  // The first photo lies elsewhere, so the second one is drawn on, without its own query.
  const image = encodeBase64Url('a.png?x-oss-process=image/resize,P_40')
  expect(buildWatermarkPreviewUrl(logo, ['https://elsewhere.example/1.jpg', `${stored}/2.jpg?x=1`])).toBe(
    `${stored}/2.jpg?x-oss-process=image/resize,w_800,m_lfit/watermark,image_${image},t_85,g_center/quality,q_85`,
  )
  expect(buildWatermarkPreviewUrl(logo, [])).toBe('')
})
