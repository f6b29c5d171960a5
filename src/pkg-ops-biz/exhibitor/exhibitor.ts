import { isBlankHtml } from '@/components/rich-text/richBody.ts'
import { normalizeId } from '@/services/format/id.ts'
import { percentOf, toNumberOr } from '@/services/format/number.ts'
import { countOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { finds } from '@/services/format/search.ts'
import { forceHttpsOss } from '@/services/images.ts'

/** A company that exhibits, in two languages. The backend calls it a merchant. */
export type Exhibitor = ReturnType<typeof toExhibitor>

export const toExhibitor = (row: Row) => ({
  ...textsOf(row, 'name', 'nameEn', 'username', 'mobile', 'url', 'brief', 'briefEn', 'content', 'contentEn'),
  id: normalizeId(row.id),
  picUrl: forceHttpsOss(textOf(row.picUrl)),
  isBig: isBigExhibitor(row),
  /** The smaller, the further up; empty where nobody set it */
  paixu: textOf(row.paixu),
  viewCount: countOf(row.viewCount),
  uvCount: countOf(row.uvCount),
  /** Added by the organisers */
  virtualViewCount: countOf(row.virtualViewCount),
  views: resolveDisplayViews(row),
  updatedAt: textOf(row.updateOn) || textOf(row.createOn),
  /** As it came: the list's row has figures that the record may lack, and the other way round */
  sent: row,
})

export const isBigExhibitor = ({ isBig }: Row) => isOne(isBig)

/** What attendees see: the server may say it. */
export const resolveDisplayViews = ({ displayViewCount, viewCount, virtualViewCount }: Row) =>
  textOf(displayViewCount)
    ? countOf(displayViewCount)
    : Math.max(0, toNumberOr(viewCount, 0) + toNumberOr(virtualViewCount, 0))

// ---------- How complete it is ----------

type Profile = Record<
  | 'picUrl'
  | 'username'
  | 'mobile'
  | 'url'
  | 'name'
  | 'nameEn'
  | 'brief'
  | 'briefEn'
  | 'content'
  | 'contentEn',
  string
>

export function scoreExhibitorProfile(profile: Profile) {
  const has = (...texts: string[]) => texts.some((text) => text.trim())
  const { picUrl, brief, content, username, mobile, url, nameEn, briefEn, contentEn } = profile
  const enReadyCount = [has(nameEn), has(briefEn), !isBlankHtml(contentEn)].filter(Boolean).length
  const hasAnyEn = enReadyCount > 0
  const parts = [has(picUrl), has(brief), !isBlankHtml(content), has(username, mobile), has(url), hasAnyEn]
  return {
    /** Of name, brief and introduction */
    enReadyCount,
    hasAnyEn,
    isComplete: has(picUrl) && has(brief),
    percent: percentOf(parts.filter(Boolean).length, parts.length),
  }
}

// ---------- All of them ----------

export function summarizeExhibitors(exhibitors: readonly Exhibitor[]) {
  const scores = exhibitors.map(scoreExhibitorProfile)
  return {
    bigCount: exhibitors.filter(({ isBig }) => isBig).length,
    completeCount: scores.filter(({ isComplete }) => isComplete).length,
    bilingualCount: scores.filter(({ hasAnyEn }) => hasAnyEn).length,
    hasUrlCount: exhibitors.filter(({ url }) => url).length,
    totalViews: exhibitors.reduce((sum, { views }) => sum + views, 0),
  }
}

export interface ExhibitorFilter {
  name: string
  /** "1": 大牌展商; "0": the others */
  isBig: string
}

const matchesExhibitorKeyword = (
  { name, nameEn, username, mobile, brief, briefEn }: Exhibitor,
  keyword: string,
) => finds(keyword, name, nameEn, username, mobile, brief, briefEn)

export const filterExhibitors = (exhibitors: readonly Exhibitor[], { name, isBig }: ExhibitorFilter) =>
  exhibitors.filter(
    (exhibitor) =>
      (!isBig || exhibitor.isBig === (isBig === '1')) && matchesExhibitorKeyword(exhibitor, name),
  )
