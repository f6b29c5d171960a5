/*
 * Turns rows of the photo album's server into typed figures, categories and the state of the face
 * index, and words them for display. Missing or odd fields are settled here once, so the label,
 * form and progress functions work on the finished objects and never on a row.
 */
import { normalizeId } from '@/services/format/id.ts'
import { percentOf, toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'

// ---------- Figures ----------

export const toAlbumStats = (row: Row) => ({
  total: toNumberOr(row.totalPhotos, undefined),
  /** Absent: the server doesn't count them apart */
  online: toNumberOr(row.onlineCount, undefined),
  hidden: countOf(row.hiddenCount),
  views: countOf(row.viewCount),
  viewers: countOf(row.uvCount),
  realViews: countOf(row.realViewCount),
  /** Photographers type it to send photos; empty: they can't */
  pin: textOf(row.uploadPin),
  watermark: isOne(row.logoWatermarkEnabled),
  faceSearch: isOne(row.faceSearchEnabled),
  faceThreshold: row.faceSearchThreshold,
})

// ---------- Categories ----------

export type PhotoCategory = ReturnType<typeof toPhotoCategory>

/**
 * Only a status that reads as 0 hides a category: a missing one gives 1, and so does any other
 * number.
 */
export const toPhotoCategory = (row: Row, isBrief = false) => ({
  /** From the short list, which is sure of names alone */
  isBrief,
  id: normalizeId(row.id),
  name: textOf(row.name) || '未命名分类',
  /** Smaller comes first */
  paixu: toNumberOr(row.paixu, 0),
  /** 0: only staff see it */
  status: toNumberOr(row.status, 1) === 0 ? 0 : 1,
  photoCount: countOf(row.photoCount),
})

/**
 * A hidden '展区' with 12 photos reads '展区（已隐藏） (12)'. A brief category shows no count even when
 * asked, because its photoCount isn't reliable.
 */
export const photoCategoryLabel = ({ name, status, photoCount, isBrief }: PhotoCategory, withCount = false) =>
  name + (status ? '' : '（已隐藏）') + (withCount && !isBrief ? ` (${photoCount})` : '')

/**
 * Called with nothing it gives the blank form: no name, '0' and shown. The weight becomes text for
 * the input.
 */
export const toCategoryForm = ({ name = '', paixu = 0, status = 1 }: Partial<PhotoCategory> = {}) => ({
  name,
  paixu: String(paixu),
  status,
})

/** After all others */
export const nextPaixu = (categories: readonly PhotoCategory[]) =>
  categories.length ? Math.max(0, ...categories.map(({ paixu }) => paixu)) + 10 : 0

// ---------- The index of faces ----------

export type FaceIndexStats = ReturnType<typeof toFaceIndexStats>

export const toFaceIndexStats = (row: Row) => ({
  indexedPhotos: countOf(row.indexedPhotos),
  /** Landscapes and empty halls */
  noFacePhotos: countOf(row.noFacePhotos),
  failedPhotos: countOf(row.failedPhotos),
  pendingPhotos: countOf(row.pendingPhotos),
  totalFaces: countOf(row.totalFaces),
  /** The server is at it */
  indexing: !!row.indexing,
})

/**
 * Failed photos count as processed, so the bar can fill up although some failed. With 80 indexed,
 * 15 without faces, 5 failed and 25 pending, processed is 100 of 125, which is 80 percent.
 */
export function summarizeFaceIndexProgress(stats: FaceIndexStats) {
  const { indexedPhotos, noFacePhotos, failedPhotos, pendingPhotos } = stats
  const processed = indexedPhotos + noFacePhotos + failedPhotos
  const total = processed + pendingPhotos
  return { total, processed, percent: percentOf(processed, total) }
}

/**
 * The server's own message goes first; the two fixed sentences stand in when it is empty.
 */
export const toFaceHealth = (row: Row) => {
  const available = !!row.available
  return {
    available,
    message: textOf(row.message) || (available ? '阿里云人脸服务连通正常' : '阿里云人脸服务未就绪'),
    ...textsOf(row, 'dbName', 'endpoint'),
  }
}
