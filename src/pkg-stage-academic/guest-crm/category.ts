import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, rowsOf, textOf, type Row } from '@/services/format/record.ts'

/** A conference's experts in groups, which also order the poster wall on the attendee site. */
export type GuestCategory = ReturnType<typeof normalizeGuestCategory>

export function normalizeGuestCategory(row: Row) {
  const posterCols = toNumberOr(row.posterCols, 3)
  return {
    id: normalizeId(row.id),
    name: textOf(row.name) || '未命名分类',
    /** Posters side by side */
    posterCols: posterCols >= 2 && posterCols <= 5 ? posterCols : 3,
    /** 1: its experts stand on the wall */
    isShowPoster: toNumberOr(row.isShowPoster, 1) === 0 ? 0 : 1,
    orderBy: toNumberOr(row.orderBy, 10),
    guestCount: Math.floor(countOf(row.guestCount)),
  }
}

export const categoriesOf = ({ list, data, result }: Partial<Record<'list' | 'data' | 'result', Row[]>>) =>
  rowsOf(list ?? data ?? result)
    .map(normalizeGuestCategory)
    .filter(({ id }) => id)
