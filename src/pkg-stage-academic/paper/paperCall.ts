/*
 * Turns a stored call for papers into a form, checks it, and turns it back into what is sent; it
 * also lists the Chinese texts to be translated and finds where a late result belongs. Rows enter
 * through toPaperCallForm, which new calls use as well, so defaults and stored records end in one
 * shape. Numbers stay text while they are typed and are limited only in paperCallPayload. That
 * function does not validate, so paperCallFault has to be asked first. Nothing is kept between
 * calls.
 */
import { addDays, formatDay, parseTime, serverDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { clamp, readNumber, round2, toNumberOr } from '@/services/format/number.ts'
import { flagOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { splitCommaList } from '@/services/tables/texts.ts'

/** The settings of a call for papers: as they are typed, checked and sent. */

// ---------- What a new call begins with ----------

const dimension = (
  [criteriaName, criteriaNameEn]: [string, string],
  weight: number,
  [description, descriptionEn]: [string, string],
) => ({ criteriaName, criteriaNameEn, weight, maxScore: 10, description, descriptionEn })

/**
 * The weights add up to 25 + 25 + 20 + 15 + 15 = 100, which validateCriteriaWeights demands;
 * changing one means balancing another. The keys are those of a stored row, so that toDimension
 * can read the preset.
 */
export const medicalCriteriaPreset = [
  dimension(['科学性', 'Scientific Rigor'], 25, [
    '研究设计是否合理、方法是否可靠、数据是否充分',
    'Soundness of study design, methodological reliability, and data sufficiency',
  ]),
  dimension(['创新性', 'Originality & Innovation'], 25, [
    '是否有新观点、新方法、新发现',
    'Novelty of perspectives, methodologies, or clinical/academic findings',
  ]),
  dimension(['实用性', 'Clinical & Practical Value'], 20, [
    '研究结果对临床或学术的应用价值',
    'Applicability and significance of findings to clinical practice or academia',
  ]),
  dimension(['规范性', 'Standardization & Ethics'], 15, [
    '论文格式、参考文献、伦理声明是否规范',
    'Compliance with formatting guidelines, references, and ethical declarations',
  ]),
  dimension(['表达与展示', 'Clarity & Presentation'], 15, [
    '文字表达清晰度、图表质量',
    'Clarity of writing, structure, and quality of figures and tables',
  ]),
]

/**
 * The keys are the ones toTopic reads. A new call does not start with these topics:
 * createDefaultPaperCall passes no categoryList.
 */
export const medicalCategoryPreset = [
  { name: '临床研究', nameEn: 'Clinical Research' },
  { name: '基础研究', nameEn: 'Basic Research' },
  { name: '病例报告', nameEn: 'Case Report' },
]

/** Open from this morning for 30 days, then two weeks for the reviewers. */
export function createDefaultPaperCall(activityName: string): PaperCallForm {
  // Read once, so that all three times count from the same day even if midnight passes meanwhile.
  const today = formatDay()
  return toPaperCallForm({
    title: activityName ? `${activityName}学术征文通知` : '大会学术征文通知',
    submissionStartTime: `${today} 08:00:00`,
    submissionEndTime: `${addDays(today, 30)} 18:00:00`,
    reviewEndTime: `${addDays(today, 44)} 18:00:00`,
    blindReviewMode: 1,
    enablePosterShow: 1,
    criteriaList: medicalCriteriaPreset,
  })
}

// ---------- The form ----------

export type PaperCallForm = ReturnType<typeof toPaperCallForm>
/** A topic, or a dimension by which papers are marked */
export type CallEntry = ReturnType<typeof toTopic>
/**
 * Has all the fields of CallEntry plus weight and maxScore, which is why a dimension can be handed
 * over wherever an entry is expected.
 */
export type CallDimension = ReturnType<typeof toDimension>

export const toTopic = (row: Row) => ({
  ...textsOf(row, 'name', 'nameEn', 'description', 'descriptionEn'),
  id: normalizeId(row.id),
})
/**
 * The stored criteriaName and criteriaNameEn become name and nameEn, so checks and translation
 * treat topics and dimensions alike. paperCallPayload renames them back.
 */
export const toDimension = (row: Row) => ({
  ...toTopic({ ...row, name: row.criteriaName, nameEn: row.criteriaNameEn }),
  /** Percent; both as they are typed */
  weight: textOf(row.weight),
  maxScore: textOf(row.maxScore) || '10',
})

/**
 * An absent or empty list gives the usual choices, so a form that was just read has at least one
 * submission type and one file type.
 */
const choices = (value: unknown, usual: string) => {
  const chosen = splitCommaList(textOf(value))
  return chosen.length ? chosen : usual.split(',')
}

/**
 * The second argument of flagOf is the value for a record that lacks the flag. These fallbacks
 * describe stored calls and may differ from a new one: blindReviewMode falls back to 0 here, but
 * createDefaultPaperCall sets 1.
 */
export const toPaperCallForm = (row: Row) => ({
  ...textsOf(row, 'title', 'titleEn', 'description', 'descriptionEn'),
  ...textsOf(row, 'submissionStartTime', 'submissionEndTime', 'reviewEndTime'),
  status: flagOf(row.status, 1),
  blindReviewMode: flagOf(row.blindReviewMode, 0),
  submissionTypes: choices(row.submissionTypes, 'oral,poster,paper'),
  allowedFileTypes: choices(row.allowedFileTypes, 'pdf,doc,docx'),
  maxWordCount: textOf(row.maxWordCount) || '500',
  maxFileSize: textOf(row.maxFileSize) || '10',
  minReviewerCount: textOf(row.minReviewerCount) || '2',
  requireEthics: flagOf(row.requireEthics, 1),
  requireConflict: flagOf(row.requireConflict, 1),
  requireApply: flagOf(row.requireApply, 0),
  enablePosterShow: flagOf(row.enablePosterShow, 0),
  posterShowNeedReview: flagOf(row.posterShowNeedReview, 1),
  topics: rowsOf(row.categoryList).map(toTopic),
  dimensions: rowsOf(row.criteriaList).map(toDimension),
})

// ---------- What has to be put right ----------

type Weighted = Pick<CallDimension, 'name' | 'weight'>

/**
 * Used both for the total and for the payload, so a weight is sent as it was counted: "-5" and "x"
 * are 0 in both places.
 */
const weightOf = ({ weight }: Weighted) => Math.max(0, toNumberOr(weight, 0))
/**
 * Fractions may miss 100 by a tiny binary remainder; rounding to two decimals lets the exact
 * comparison with 100 work.
 */
export const sumCriteriaWeights = (list: readonly Weighted[]) =>
  round2(list.reduce((sum, one) => sum + weightOf(one), 0))

/**
 * No dimensions at all is valid, with its own level, so a call can be saved without them.
 * Otherwise names are checked before the total, and one message is given: a nameless dimension in
 * a list weighing 90 is reported for its name.
 */
export function validateCriteriaWeights(list: readonly Weighted[]) {
  const totalWeight = sumCriteriaWeights(list)
  const wrong = (message: string) => ({ valid: false, totalWeight, level: 'warn' as const, message })
  if (!list.length) {
    const message = '暂未配置评审维度，可一键载入医学 5 维标准预设'
    return { valid: true, totalWeight, level: 'empty' as const, message }
  }
  if (list.some(({ name }) => !name.trim())) return wrong('存在未填写名称的评审维度，请补全后再保存')
  if (totalWeight !== 100) return wrong(`当前评审维度权重合计为 ${totalWeight}%，必须等于 100%`)
  return { valid: true, totalWeight, level: 'ok' as const, message: '权重合计 100%，符合加权评分标准' }
}

/** What has to be put right first; empty when nothing has to. */
export function paperCallFault(form: PaperCallForm): string {
  // A time that is null takes part in no comparison, so a call may be saved with its times left
  // open.
  const [start, end, review] = [form.submissionStartTime, form.submissionEndTime, form.reviewEndTime].map(
    parseTime,
  ) as [number | null, number | null, number | null]
  // The type guard narrows only its first argument, hence the "!" on the second one in the
  // comparisons below.
  const known = (a: number | null, b: number | null): a is number => a !== null && b !== null
  const weights = validateCriteriaWeights(form.dimensions)
  // The order decides which message is shown when several apply. Comparing the review with the
  // start matters when the end is unknown: with all three known, a review no earlier than the end
  // is already later than the start.
  const problems: [unknown, string][] = [
    [!form.title.trim(), '请填写征文活动标题'],
    [known(end, start) && end <= start!, '投稿截止时间必须晚于投稿开始时间'],
    [known(review, end) && review < end!, '专家评审截止时间不能早于投稿截止时间'],
    [known(review, start) && review <= start!, '专家评审截止时间必须晚于投稿开始时间'],
    [!form.submissionTypes.length, '请至少选择一种投稿类型'],
    [!weights.valid, weights.message],
  ]
  return firstProblem(problems)
}

// ---------- What is sent ----------

/** Nothing, 0 and what is no number count as the usual one. */
/** Topics and dimensions travel whole and without ids: the server knows them by their names. */
export const paperCallPayload = ({ topics, dimensions, ...form }: PaperCallForm) => ({
  ...form,
  ...textsOf(form, 'title', 'titleEn', 'description', 'descriptionEn'),
  submissionStartTime: serverDateTime(form.submissionStartTime, '-'),
  submissionEndTime: serverDateTime(form.submissionEndTime, '-'),
  reviewEndTime: serverDateTime(form.reviewEndTime, '-'),
  submissionTypes: form.submissionTypes.join(),
  allowedFileTypes: form.allowedFileTypes.join(),
  maxWordCount: clamp(readNumber(form.maxWordCount) || 500, 100, 10_000),
  maxFileSize: clamp(readNumber(form.maxFileSize) || 10, 1, 200),
  minReviewerCount: clamp(readNumber(form.minReviewerCount) || 2, 1, 10),
  categoryList: topics
    .filter(({ name }) => name.trim())
    .map((topic, orderBy) => ({
      ...textsOf(topic, 'name', 'nameEn', 'description', 'descriptionEn'),
      orderBy,
      status: 1,
    })),
  criteriaList: dimensions.map((one, orderBy) => ({
    criteriaName: one.name.trim(),
    criteriaNameEn: one.nameEn.trim(),
    ...textsOf(one, 'description', 'descriptionEn'),
    maxScore: clamp(Number(one.maxScore) || 10, 1, 100),
    weight: weightOf(one),
    orderBy,
    status: 1,
  })),
})

// ---------- Into English ----------

type Texts = { [name in 'name' | 'nameEn' | 'title' | 'titleEn' | 'description' | 'descriptionEn']?: string }

/** A Chinese text of the call, and where its English one belongs */
export interface Translatable {
  scene: string
  /**
   * The form's own object rather than a copy; placeOfText looks for this very object first.
   */
  record: Texts
  /**
   * Also names the target: the English text belongs in the field of this name with "En" added.
   */
  from: 'title' | 'name' | 'description'
  /** Where the record stands; absent: it is the call itself */
  list?: 'topics' | 'dimensions'
}

/**
 * The scene says "category" for topics and "criteria" for dimensions, while list keeps the form's
 * own key, by which placeOfText looks the entry up.
 */
export const textsOfEntry = (list: 'topics' | 'dimensions', record: CallEntry): Translatable[] => {
  const what = list === 'topics' ? 'category' : 'criteria'
  return [
    { scene: `paper_${what}_name`, record, from: 'name', list },
    { scene: `paper_${what}_description`, record, from: 'description', list },
  ]
}
export const textsOfCall = (record: PaperCallForm): Translatable[] => [
  { scene: 'paper_call_title', record, from: 'title' },
  { scene: 'paper_call_description', record, from: 'description' },
]
/**
 * Texts that are still empty are included: a call with 3 topics and 5 dimensions gives 2 + 2 × 8 =
 * 18. Whoever uses the list can tell them by an empty chineseOf.
 */
export const allTexts = (form: PaperCallForm) => [
  ...textsOfCall(form),
  ...form.topics.flatMap((topic) => textsOfEntry('topics', topic)),
  ...form.dimensions.flatMap((one) => textsOfEntry('dimensions', one)),
]
export const chineseOf = ({ record, from }: Translatable) => record[from]?.trim() ?? ''
export const englishOf = ({ record, from }: Translatable) => record[`${from}En`]?.trim() ?? ''

/** A late translation belongs to what it was asked for, wherever that stands by now; perhaps nowhere. */
export function placeOfText(form: PaperCallForm, { record, list }: Translatable): Texts | undefined {
  // The form as it stands now, not the record that was asked about, which a reload may have
  // replaced.
  if (!list) return form
  const { id, name } = record as CallEntry
  const entries: CallEntry[] = form[list]
  // Identity comes first, so that two unsaved entries of the same name are not confused. Failing
  // that, an entry with an id is matched by id alone, even if renamed, and one without an id by
  // its name. Undefined means it was removed and the translation has no place.
  return (
    entries.find((one) => one === record) ?? entries.find((one) => (id ? one.id === id : one.name === name)) // a reload has made it anew
  )
}
