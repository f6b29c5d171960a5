/*
 * Turns server rows into photos and prepares them for the list, the filters and the edit form.
 * toPhoto settles missing fields once; the other functions take its result. An edit goes from
 * toPhotoForm, which makes text of the numbers, through validatePhotoItemEdit, and toPhotoPayload
 * builds what is sent. Filters are compared with the same status and categoryId that the payload
 * carries.
 */
import { formatShortDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { countOf, flagOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { clamp, toNumberOr } from '@/services/format/number.ts'
import { forceHttpsOss } from '@/services/images.ts'

export type Photo = ReturnType<typeof toPhoto>

export function toPhoto(row: Row) {
  const { picUrl, thumbUrl, shootTime, createOn } = textsOf(
    row,
    'picUrl',
    'thumbUrl',
    'shootTime',
    'createOn',
  )
  // Either picture address stands in for the other, so both are empty only if the row has neither.
  // The time is when the photo was taken, or else when its record was made.
  return {
    id: normalizeId(row.id),
    /** Empty: 未分类 */
    categoryId: normalizeId(row.categoryId),
    categoryName: textOf(row.categoryName),
    picUrl: forceHttpsOss(picUrl || thumbUrl),
    thumbUrl: forceHttpsOss(thumbUrl || picUrl),
    /** 1: attendees see it */
    status: flagOf(row.status),
    /** Smaller comes first */
    paixu: toNumberOr(row.paixu, 0),
    isTop: isOne(row.isTop),
    likeCount: countOf(row.likeCount),
    time: shootTime || createOn,
    width: countOf(row.width),
    height: countOf(row.height),
  }
}

/**
 * A negative weight sorts ahead of the usual 0, so it counts as pinned even without isTop.
 */
export const isPhotoPinned = ({ isTop, paixu }: Photo) => isTop || paixu < 0
/** "04-18 09:36" */
export const takenAt = ({ time }: Photo) => formatShortDateTime(time).replace('/', '-')
export const shortIdOf = ({ id }: Photo) => id.slice(-6)

// ---------- Filters ----------

export const UNCATEGORIZED = 'uncategorized'

/** What attendees see, and what they don't */
const photoStates = {
  1: { label: '已上架', tone: 'ok' },
  0: { label: '已隐藏', tone: 'slate' },
} as const satisfies Record<number, Lamp>
export const photoStateOf = ({ status }: Photo) => photoStates[status ? 1 : 0]

export const photoStatusFilters = [
  { value: 'all', label: '全部' },
  { value: 'published', label: photoStates[1].label, status: 1 },
  { value: 'hidden', label: photoStates[0].label, status: 0 },
] as const

export interface PhotoFilters {
  status: (typeof photoStatusFilters)[number]['value']
  /** Empty: all; or UNCATEGORIZED, or a category */
  categoryId: string
}

/**
 * undefined stands for no limit by status, as 0 is a real status here.
 */
export const statusOf = (filter: PhotoFilters['status']) =>
  ({ all: undefined, published: 1, hidden: 0 })[filter]

/**
 * Each list holds the values of a filter that let this photo through: the one for no limit, and
 * the photo's own. A hidden photo without a category gives [undefined, 0] and ['',
 * 'uncategorized'], so it passes 'all' with 'uncategorized' but not 'published'.
 */
export const photoMatchesFilters = (photo: Photo, { status, categoryId }: PhotoFilters) =>
  [undefined, photo.status].includes(statusOf(status)) &&
  ['', photo.categoryId || UNCATEGORIZED].includes(categoryId)

// ---------- One of them in a form ----------

export type PhotoForm = ReturnType<typeof toPhotoForm>

export const toPhotoForm = ({ categoryId, paixu, likeCount }: Photo) => ({
  categoryId,
  paixu: String(paixu),
  likeCount: String(likeCount),
})

const MOST_LIKES = 999_999
/**
 * Reads the leading whole number, so '1.5' counts as 1 and ' 9999 ' as 9999. Empty text gives NaN,
 * which fails both comparisons.
 */
const isWithin = (text: string, least: number, most: number) => {
  const number = Number.parseInt(text)
  return number >= least && number <= most
}

/** What has to be put right, in words */
export function validatePhotoItemEdit({ paixu, likeCount }: PhotoForm): string {
  // The weight is checked first, so its message hides one about the likes.
  if (!isWithin(paixu, -9999, 9999)) return '排序权重需为 -9999 ~ 9999 之间的整数'
  return isWithin(likeCount, 0, MOST_LIKES) ? '' : '点赞数需为 0 ~ 999999 之间的非负整数'
}

/**
 * Unreadable text counts as 0 before the addition: '' plus 10 gives '10'. The sum is held between
 * 0 and 999999, so the result passes the check above.
 */
export const addLikes = (likeCount: string, more: number) =>
  String(clamp((Number.parseInt(likeCount) || 0) + more, 0, MOST_LIKES))

/** The server replaces all of these: `photo` is as it is now. */
export const toPhotoPayload = ({ id, categoryId, paixu, status, likeCount }: Photo, activityId: string) => ({
  id,
  activityId,
  categoryId: categoryId || null,
  paixu,
  status,
  likeCount,
})
