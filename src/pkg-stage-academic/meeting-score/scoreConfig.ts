/*
 * Turns a backend record into a score configuration that can be shown and typed in, checks it, and
 * builds the payload that saves it. Scores are strings while they are edited and become numbers
 * again only in the payload. There are two ways in: normalizeScoreConfig keeps the stored order
 * for sending a record back, editableScoreConfig drops it so that list places decide. Validation
 * belongs before the payload, which replaces unreadable scores with defaults instead of refusing
 * them.
 */
import { parseTime, serverDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2, toNumberOr } from '@/services/format/number.ts'
import { flagOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'

/** How judges score: the rules, and the forms they fill in. As it is shown, typed and sent. */

export const SCORE_TITLE = '现场演讲评分'
const SUCCESS_TIPS = '评分提交成功，感谢参与'

/**
 * Derived from the normalizers, so a field added there is part of the type at once.
 */
export type ScoreConfig = ReturnType<typeof normalizeScoreConfig>
export type ScoreForm = ReturnType<typeof normalizeScoreForm>
export type ScoreItem = ReturnType<typeof normalizeScoreItem>

/**
 * An empty row gives a required, enabled item that runs from "0" to "10".
 */
const normalizeScoreItem = (row: Row) => ({
  ...textsOf(row, 'itemName'),
  /** "" for a new one */
  id: normalizeId(row.id),
  /** As typed */
  minScore: String(toNumberOr(row.minScore, 0)),
  maxScore: String(toNumberOr(row.maxScore, 10)),
  required: flagOf(row.required, 1),
  /** 0: archived */
  status: flagOf(row.status, 1),
  /** Absent: its place in the list */
  sort: toNumberOr(row.sort, undefined),
})

const normalizeScoreForm = (row: Row) => ({
  ...textsOf(row, 'formName', 'description'),
  id: normalizeId(row.id),
  status: flagOf(row.status, 1),
  sort: toNumberOr(row.sort, undefined),
  items: rowsOf(row.items).map(normalizeScoreItem),
})

/** An empty record gives what a new configuration begins with, but for its forms. */
export const normalizeScoreConfig = (row: Row) => ({
  ...textsOf(row, 'verifyCode', 'description'),
  id: normalizeId(row.id),
  enabled: flagOf(row.enabled),
  needApply: flagOf(row.needApply),
  needVerifyCode: flagOf(row.needVerifyCode),
  removeHighestLowest: flagOf(row.removeHighestLowest),
  startTime: serverDateTime(textOf(row.startTime), '-'),
  endTime: serverDateTime(textOf(row.endTime), '-'),
  title: textOf(row.title ?? SCORE_TITLE),
  successTips: textOf(row.successTips ?? SUCCESS_TIPS),
  forms: rowsOf(row.forms).map(normalizeScoreForm),
})

/**
 * Goes through the normalizer, so a new item has the same defaults as a sparse record: no id and
 * no sort.
 */
export const newScoreItem = (itemName = ''): ScoreItem => normalizeScoreItem({ itemName })
/**
 * Starts with one item, because a form without items doesn't pass validation.
 */
export const newScoreForm = (formName: string): ScoreForm => ({
  ...normalizeScoreForm({ formName }),
  items: [newScoreItem('整体表现')],
})

/** What the sheet begins with. Its lists say the order: they are numbered anew when it is saved. */
export function editableScoreConfig(row: Row): ScoreConfig {
  const config = normalizeScoreConfig(row)
  // Clearing sort is what makes the payload number entries by place; a stored value would win over
  // the place and undo a reordering.
  const inPlace = <Entry extends { sort?: number }>(entry: Entry) => ({ ...entry, sort: undefined })
  const forms = config.forms.map((form) => ({ ...inPlace(form), items: form.items.map(inPlace) }))
  // There is at least one form to edit, even if the record has none.
  return { ...config, forms: forms.length ? forms : [newScoreForm(SCORE_TITLE)] }
}

/** Saved forms and items keep their ids: the backend changes them in place, and archives those that are missing. */
export function buildScoreConfigPayload(config: ScoreConfig, activityId: string) {
  // An empty id is left out altogether, so a new form sends neither its own id nor a formId on its
  // items.
  const known = (id: string, name = 'id') => (id ? { [name]: id } : {})
  // A stored sort wins, rounded and not below 0: 2.6 gives 3, -1 gives 0. Without one, the first
  // entry gets 1.
  const sortOf = (sort: number | undefined, n: number) => Math.max(0, Math.round(sort ?? n + 1))
  const { enabled, needApply, needVerifyCode, removeHighestLowest } = config
  // Texts are trimmed, and a blank title or success message falls back to its default. An empty
  // time is sent as null, and the passcode as "" while it is switched off, whatever was typed.
  return {
    ...known(config.id),
    activityId,
    enabled,
    needApply,
    needVerifyCode,
    verifyCode: needVerifyCode ? config.verifyCode.trim() : '',
    removeHighestLowest,
    startTime: serverDateTime(config.startTime, '-') || null,
    endTime: serverDateTime(config.endTime, '-') || null,
    title: config.title.trim() || SCORE_TITLE,
    description: config.description.trim(),
    successTips: config.successTips.trim() || SUCCESS_TIPS,
    forms: config.forms.map((form, n) => ({
      ...known(form.id),
      activityId,
      formName: form.formName.trim(),
      description: form.description.trim(),
      sort: sortOf(form.sort, n),
      status: form.status,
      items: form.items.map((item, place) => ({
        ...known(item.id),
        activityId,
        ...known(form.id, 'formId'),
        itemName: item.itemName.trim(),
        minScore: round2(readNumber(item.minScore) ?? 0),
        maxScore: round2(readNumber(item.maxScore) ?? 10),
        required: item.required,
        sort: sortOf(item.sort, place),
        status: item.status,
      })),
    })),
  }
}

// ---------- What judges see ----------

const enabledItems = (forms: readonly ScoreForm[]) =>
  forms.filter(({ status }) => status).flatMap(({ items }) => items.filter(({ status }) => status))

/**
 * An item counts only if both it and its form are enabled.
 */
export const countEnabledItems = (forms: readonly ScoreForm[]) => enabledItems(forms).length
/**
 * Can run while someone is typing: an unreadable or negative highest score adds 0. Items of 40 and
 * 7.5 give 47.5.
 */
export const sumEnabledMaxScore = (forms: readonly ScoreForm[]) =>
  round2(enabledItems(forms).reduce((sum, { maxScore }) => sum + Math.max(0, readNumber(maxScore) || 0), 0))

/** Six digits that judges type in */
export const generateVerifyCode = () => String(100_000 + Math.floor(Math.random() * 900_000))

// ---------- What is wrong ----------

type Problem = [is: unknown, words: string]

/**
 * Text that gives no number, an empty field included, ends up as NaN and fails; "7." passes.
 */
const isNumber = (text: string) => Number.isFinite(readNumber(text) ?? NaN)

/**
 * Finds scores that can't be read as numbers. An unnamed form or item is called by its place,
 * counted from 1, so that the message still points somewhere.
 */
function unreadableScores({ formName, items }: ScoreForm, n: number): Problem[] {
  const form = formName.trim() || `第 ${n + 1} 张评分表`
  return items.flatMap(({ itemName, minScore, maxScore }, place): Problem[] => {
    const item = `「${form} - ${itemName.trim() || `第 ${place + 1} 个评分项`}」`
    return [
      [!isNumber(minScore), `${item}请填写有效的最低分`],
      [!isNumber(maxScore), `${item}请填写有效的最高分`],
    ]
  })
}

/**
 * Checks names and ranges. Its messages must come after those of unreadableScores, since the
 * comparisons here take every score for a number.
 */
function formProblems({ formName, items }: ScoreForm, n: number): Problem[] {
  const name = formName.trim()
  return [
    [!name, `第 ${n + 1} 张评分表名称不能为空`],
    [!items.length, `评分表「${name}」请至少配置一个评分项`],
    ...items.flatMap(({ itemName, minScore, maxScore }, place): Problem[] => {
      // The assertions don't make it so: an empty highest score would be told as a wrong range,
      // were it not for the earlier message that wins.
      const [least, most] = [readNumber(minScore)!, readNumber(maxScore)!]
      const range = '分值范围不正确（需满足 0 ≤ 最低分 ≤ 最高分且最高分 > 0）'
      return [
        [!itemName.trim(), `评分表「${name}」第 ${place + 1} 个评分项名称不能为空`],
        [least < 0 || most <= 0 || least > most, `评分项「${itemName.trim()}」${range}`],
      ]
    }),
  ]
}

/** What has to be put right first; empty when nothing has to. Archived forms count too. */
export function validateScoreConfig(config: ScoreConfig): string {
  const { forms } = config
  // Null stands for a time that isn't set; the order is checked only when both are. Equal times
  // are refused.
  const [from, to] = [parseTime(config.startTime), parseTime(config.endTime)]
  // The order decides which message shows: unreadable scores of all forms, the passcode, the
  // times, then names and ranges. The demand for an enabled item comes last and applies only while
  // scoring is on.
  const problems: Problem[] = [
    ...forms.flatMap(unreadableScores),
    [config.needVerifyCode && !config.verifyCode.trim(), '开启固定口令验证码时，请填写验证码'],
    [from !== null && to !== null && to <= from, '评分结束时间必须晚于开始时间'],
    [!forms.length, '请至少配置一个评分表'],
    ...forms.flatMap(formProblems),
    [config.enabled && !countEnabledItems(forms), '开启评分时至少需保留 1 个启用状态的评分表与评分项'],
  ]
  return firstProblem(problems)
}
