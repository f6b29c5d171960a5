import { fileAddress, fileExtensionOf } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import { countOf, flagOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { splitCommaList } from '@/services/tables/texts.ts'
import { isPoster, submissionTypeOptions, type PaperCall } from './papers.ts'

/** A paper as staff enter or edit it, and as it is sent. */

const lowerList = (text: string) => splitCommaList(text.toLowerCase())

/** What the call allows. */
export function paperRulesOf(call: PaperCall | null | undefined) {
  const files = call?.allowedFileTypes || 'pdf,doc,docx'
  const open = lowerList(call?.submissionTypes ?? '')
  const types = submissionTypeOptions.filter(({ value }) => open.includes(value))
  return {
    /** Characters of the abstract */
    words: Math.max(200, call?.maxWordCount || 500),
    /** MB */
    size: Math.max(1, call?.maxFileSize || 10),
    files,
    extensions: lowerList(files),
    types: types.length ? types : submissionTypeOptions,
  }
}

type PaperForm = ReturnType<typeof toPaperForm>
export type AuthorForm = PaperForm['authorList'][number]

const toAuthor = (row: Row) => ({
  ...textsOf(row, 'name', 'organization', 'phone', 'email'),
  id: normalizeId(row.id),
  isFirstAuthor: flagOf(row.isFirstAuthor),
  isCorrespondingAuthor: flagOf(row.isCorrespondingAuthor),
})
export const newAuthor = (fields: Row = {}): AuthorForm => toAuthor(fields)

export const toFile = (row: Row) => ({
  id: normalizeId(row.id),
  fileName: textOf(row.fileName) || '附件',
  fileUrl: textOf(row.fileUrl),
  fileSize: countOf(row.fileSize) || undefined,
  fileType: textOf(row.fileType) || fileExtensionOf(textOf(row.fileUrl) || textOf(row.fileName)),
})

/** A record without authors still names the first one. */
function authorsOf(record: Row) {
  const authors = rowsOf(record.authorList).map(toAuthor)
  const [name, organization, email] = [record.firstAuthorName, record.firstAuthorOrg, record.firstAuthorEmail]
  const first = { name, organization, email, isFirstAuthor: 1, isCorrespondingAuthor: 1 }
  return authors.length ? authors : [toAuthor(first)]
}

export const toPaperForm = (record: Row) => ({
  ...textsOf(record, 'titleCn', 'titleEn', 'keywords', 'abstractText'),
  ...textsOf(record, 'posterSummary', 'posterCoverUrl', 'posterFileUrl'),
  submissionType: textOf(record.submissionType) || 'paper',
  categoryId: normalizeId(record.categoryId),
  posterPublishStatus: flagOf(record.posterPublishStatus),
  posterDisplayOrder: textOf(record.posterDisplayOrder) || '0',
  posterRecommend: flagOf(record.posterRecommend),
  posterRecommendOrder: textOf(record.posterRecommendOrder) || '0',
  conflictStatement: flagOf(record.conflictStatement),
  ethicsStatement: flagOf(record.ethicsStatement),
  authorList: authorsOf(record),
  attachmentList: rowsOf(record.attachmentList).map(toFile),
})

export const newPaper = (call: PaperCall | null | undefined) =>
  toPaperForm({
    submissionType: paperRulesOf(call).types[0]!.value,
    categoryId: call?.categories[0]?.id,
    conflictStatement: 1,
    ethicsStatement: 1,
  })

/** The one who is chosen is the only first author; whoever goes leaves it to the one on top. */
export const withFirstAuthor = <Author extends { isFirstAuthor: number }>(
  authors: readonly Author[],
  first = 0,
) => authors.map((author, n) => ({ ...author, isFirstAuthor: n === first ? 1 : 0 }))

const named = ({ authorList }: PaperForm) => authorList.filter(({ name }) => name.trim())

export function paperFault(form: PaperForm, categories: readonly unknown[]): string {
  if (!form.titleCn.trim()) return '请填写论文中文标题'
  if (categories.length && !form.categoryId) return '请选择主题分类'
  if (isPoster(form) && !form.posterFileUrl.trim() && !form.attachmentList.length)
    return '壁报投稿请上传壁报文件或至少一个附件'
  return named(form).length ? '' : '请至少填写一位作者姓名'
}

function written(form: PaperForm): Row {
  const authors = named(form)
  const hasFirst = authors.some(({ isFirstAuthor }) => isFirstAuthor)
  const trimmed = Object.entries(form).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.trim() : value,
  ])
  return {
    ...Object.fromEntries(trimmed),
    categoryId: form.categoryId || undefined,
    posterDisplayOrder: countOf(form.posterDisplayOrder),
    posterRecommendOrder: countOf(form.posterRecommendOrder),
    authorList: (hasFirst ? authors : withFirstAuthor(authors)).map(({ id: _id, ...author }, orderBy) => ({
      ...author,
      ...textsOf(author, 'name', 'organization', 'phone', 'email'),
      orderBy,
    })),
    attachmentList: form.attachmentList.map(({ id: _id, ...file }) => file),
  }
}

/**
 * The backend replaces a paper by what it is sent. So whatever wasn't touched goes back as it came: a declaration may be
 * a text, of which the form shows only whether it is signed. But an older paper names its first author outside the list,
 * and would lose them: it gets the list that the form shows.
 */
export function paperBody(record: Row, changes: Row): Row {
  const kept = ['id', 'paperCallId', 'activityId', ...Object.keys(toPaperForm({}))]
  const { authorList } = rowsOf(record.authorList).length ? record : written(toPaperForm(record))
  return { ...Object.fromEntries(kept.map((name) => [name, record[name]])), authorList, ...changes }
}

export const changesOf = (form: PaperForm, touched: ReadonlySet<string>) =>
  Object.fromEntries(Object.entries(written(form)).filter(([name]) => touched.has(name)))

const says = (form: PaperForm) =>
  JSON.stringify(written(form), (name, value) => (name.endsWith('Url') ? fileAddress(value) : value))
/** Whether a record says what was sent, so that it is the one whose reply was lost. */
export const isHandedIn = (record: Row, form: PaperForm) => says(toPaperForm(record)) === says(form)
