import { normalizeId } from '@/services/format/id.ts'
import { readNumber, toNumberOr } from '@/services/format/number.ts'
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

// ---------- One in a form ----------

type CategoryForm = ReturnType<typeof toCategoryForm>

/** A new one comes last. */
export const toCategoryForm = (category?: GuestCategory, known = 0) => ({
  name: category?.name ?? '',
  posterCols: category?.posterCols ?? 3,
  isShowPoster: category?.isShowPoster ?? 1,
  orderBy: String(category ? category.orderBy || 10 : (known + 1) * 10),
})

export function categoryBody({ name, orderBy, ...others }: CategoryForm) {
  const weight = Math.floor(readNumber(orderBy) ?? 0)
  return { ...others, name: name.trim(), orderBy: weight > 0 ? weight : 10 }
}

/** Whom the agenda has put where */
export function syncSummary(row: Row): string {
  const [hosts, speakers, discussants, total] = (
    ['hostAssigned', 'speakerAssigned', 'discussAssigned', 'totalAssigned'] as const
  ).map((name) => Math.floor(countOf(row[name]))) as [number, number, number, number]
  const all = Math.max(total, hosts + speakers + discussants)
  return all
    ? `已同步归类 ${all} 位专家（主持 ${hosts} · 讲者 ${speakers} · 讨论 ${discussants}）`
    : '已确保基础角色分类，当前日程暂无可新归类专家'
}
