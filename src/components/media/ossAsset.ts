import type { OssRecord } from '@/services/api/oss.ts'
import { fileKey, fileNameFromUrl } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import { forceHttpsOss } from '@/services/images.ts'

type AssetKind = 'image' | 'video' | 'audio' | 'pdf' | 'other'
export type AssetFilter = Exclude<AssetKind, 'other'> | 'all'

/** What files are called: on a card, and where one is shown */
export const assetWords: Record<AssetKind, { tag: string; label: string }> = {
  image: { tag: '图片', label: '图片素材' },
  video: { tag: '视频', label: '视频素材' },
  audio: { tag: '音频', label: '音频素材' },
  pdf: { tag: 'PDF', label: 'PDF文档' },
  other: { tag: '附件', label: '通用附件' },
}

/** An entry of a tenant's file library. */
export interface OssAsset {
  /** "" for an old entry without one: it can be used, but not removed */
  id: string
  /** Tells entries apart */
  key: string
  url: string
  kind: AssetKind
  fileName: string
  createDate: string
  /** "04-17" */
  shortDate: string
}

const kinds: [RegExp, AssetKind][] = [
  [/\.(png|jpe?g|webp|gif|svg|bmp|avif)$/i, 'image'],
  [/\.(mp4|mov|webm|m4v|avi|mkv)$/i, 'video'],
  [/\.(mp3|wav|m4a|aac|ogg|flac)$/i, 'audio'],
  [/\.pdf$/i, 'pdf'],
]

/** Nothing for a record without an address. */
export function toOssAsset(record: OssRecord): OssAsset[] {
  const url = forceHttpsOss(record.url)
  if (!url) return []
  const id = normalizeId(record.id)
  const fileName = fileNameFromUrl(url, '文件')
  const createDate = record.createDate ?? ''
  return [
    {
      id,
      key: id || fileKey(url),
      url,
      kind: kinds.find(([pattern]) => pattern.test(fileName))?.[1] ?? 'other',
      fileName,
      createDate,
      shortDate: createDate.length < 10 ? '' : createDate.slice(5, 10),
    },
  ]
}

/** Kind and words narrow what is loaded; they ask the server for nothing. */
export function filterAssets(assets: OssAsset[], filter: AssetFilter, keyword: string) {
  const wanted = keyword.trim().toLowerCase()
  return assets.filter(
    ({ kind, fileName, id, url }) =>
      (filter === 'all' || kind === filter) &&
      [fileName, id, url].some((text) => text.toLowerCase().includes(wanted)),
  )
}
