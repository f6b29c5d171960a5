/*
 * Turns an exhibitor's row into the texts of a form, checks them, and builds the body to be saved.
 * Counts are kept as text while they are edited and become numbers again only in the body. The
 * body is put together field by field, so from the stored row it takes nothing but the id.
 */
import type { Tone } from '@/components/kit/tone.ts'
import { countOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readCount } from '@/services/format/number.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { forceHttpsOssInText } from '@/services/tables/texts.ts'
import { isBigExhibitor } from './exhibitor.ts'

export type ExhibitorForm = ReturnType<typeof toExhibitorForm>

export const toExhibitorForm = (sent: Row = {}) => ({
  ...textsOf(sent, 'name', 'nameEn', 'username', 'mobile', 'url', 'brief', 'briefEn'),
  /** Laid out elsewhere: blanks at their ends stay */
  content: String(sent.content ?? ''),
  contentEn: String(sent.contentEn ?? ''),
  picUrl: forceHttpsOss(textOf(sent.picUrl)),
  isBig: isBigExhibitor(sent) ? 1 : 0,
  paixuText: String(countOf(sent.paixu)),
  virtualViewText: String(countOf(sent.virtualViewCount)),
})

/**
 * Gives the first fault, or an empty text if there is none. The link may be left out; its scheme
 * may be in capitals.
 */
export function exhibitorFault({ name, url }: ExhibitorForm): string {
  if (!name.trim()) return '请填写中文展商名称'
  return !url.trim() || /^https?:\/\//i.test(url.trim()) ? '' : '企业外链请以 http:// 或 https:// 开头'
}

/**
 * Without `sent` there is no id in the body, which marks a new exhibitor. Both introductions go
 * out untrimmed, as the form holds them.
 */
export const buildExhibitorSaveBody = (form: ExhibitorForm, activityId: string, sent?: Row) => ({
  activityId,
  ...textsOf(form, 'name', 'nameEn'),
  picUrl: forceHttpsOssInText(form.picUrl).trim(),
  isBig: form.isBig,
  paixu: readCount(form.paixuText),
  virtualViewCount: readCount(form.virtualViewText),
  ...textsOf(form, 'username', 'mobile', 'url', 'brief', 'briefEn'),
  content: form.content,
  contentEn: form.contentEn,
  ...(sent && { id: normalizeId(sent.id) }),
})

/** How much of the English half is written */
export const englishTone = (ready: number): Tone => (ready === 3 ? 'ok' : ready ? 'warn' : 'danger')
