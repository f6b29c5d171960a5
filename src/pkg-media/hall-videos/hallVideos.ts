import { normalizeId } from '@/services/format/id.ts'
import { clampInt } from '@/services/format/number.ts'
import { countOf, flagOf, textOf, type Row } from '@/services/format/record.ts'

/** The recorded videos of a hall: replays of its broadcasts to some, courses to others. Each page has its own words. */
export interface HallVideoWords {
  loading: string
  empty: string
  emptyNote: string
  /** What an unnamed one is called */
  unnamed: string
  required: string
  elective: string
  shown: string
  hidden: string
  pull: { title: string; content: string; done: string; failed: string }
  natural: { title: string; content: string; uncategorized: string }
  saveOrder: string
  sorted: string
  sortFailed: string
  turned: { on: string; off: string; failed: string }
  form: {
    title: string
    name: string
    noName: string
    chapter: string
    required: string
    elective: string
    saved: string
    failed: string
    /** Whether it is on the shelf can be changed there, too */
    shelf?: { on: string; off: string }
  }
}

export const UNCATEGORIZED = 'uncategorized'

const unlessOff = (flag: unknown) => (flag !== null && flag !== '' && Number(flag) === 0 ? 0 : 1)

export type HallVideo = ReturnType<typeof toHallVideo>

export const toHallVideo = (row: Row) => ({
  id: normalizeId(row.id),
  filename: textOf(row.filename),
  categoryId: normalizeId(row.categoryId),
  categoryName: textOf(row.categoryName),
  isRequired: unlessOff(row.isRequired),
  /** On the shelf */
  status: flagOf(row.status),
  duration: countOf(row.duration),
  fileSize: countOf(row.fileSize),
  paixu: countOf(row.paixu),
})

export type HallChapter = ReturnType<typeof toHallChapter>

export const toHallChapter = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.name),
  description: textOf(row.description),
  isRequired: unlessOff(row.isRequired),
  status: unlessOff(row.status),
  videoCount: countOf(row.videoCount),
})

/** Weights follow the order: 10, 20, 30 … What has no id keeps its place, and isn't sent. */
export const renumberPaixu = (videos: readonly { id: string }[]) =>
  videos.map(({ id }, place) => ({ id, paixu: 10 * (place + 1) })).filter(({ id }) => id)

// ---------- One of them in a form ----------

export type VideoForm = ReturnType<typeof toVideoForm>

export const toVideoForm = (row: Row) => ({
  filename: textOf(row.filename),
  categoryId: normalizeId(row.categoryId),
  paixu: textOf(row.paixu) || '0',
  isRequired: unlessOff(row.isRequired),
  status: unlessOff(row.status),
})

/** `record`: the video as it is now; what nobody `touched`, or the form doesn't know, goes back unchanged. */
export function buildVideoUpdatePayload(record: Row, form: VideoForm, touched: ReadonlySet<keyof VideoForm>) {
  const categoryId = ['', '0', UNCATEGORIZED].includes(form.categoryId) ? null : form.categoryId
  return {
    ...record,
    id: normalizeId(record.id),
    activityId: normalizeId(record.activityId),
    placeId: normalizeId(record.placeId),
    filename: form.filename.trim(),
    categoryId,
    clearCategory: categoryId === null,
    paixu: clampInt(form.paixu, 0, 99_999, 0),
    ...(touched.has('isRequired') && { isRequired: form.isRequired }),
    ...(touched.has('status') && { status: form.status }),
  }
}
