import { addDays, formatDay, parseTime, serverDateTime, splitDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2 } from '@/services/format/number.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { splitCommaList } from '@/services/tables/texts.ts'
import { examWord, formatExamScore, isSurveyExam, toExam } from '../exam-model/exams.ts'

/** A day that was stored without its time gets the usual one. */
function withTime(text: string, usual: string) {
  const { date, time } = splitDateTime(text)
  return date && !time ? `${date} ${usual}` : text
}

/** An exam or questionnaire as it is written: numbers as they are typed. */
export type ExamForm = ReturnType<typeof toExamForm>

export function toExamForm(row: Row) {
  const { name, type, examType, examStartTime, examEndTime, examTime, cancelCount } = toExam(row)
  const survey = isSurveyExam({ type })
  return {
    name,
    type,
    examType,
    examStartTime: withTime(examStartTime, '09:00'),
    examEndTime: withTime(examEndTime, '18:00'),
    /** Minutes for each; empty: no limit */
    examTime: examTime ? String(examTime) : '',
    fullMark: survey ? '0' : formatExamScore(row.fullMark, '100'),
    passMark: survey ? '0' : formatExamScore(row.passMark, '60'),
    cancelCount: Math.min(99, Math.floor(cancelCount)),
    /** Whoever hasn't finished the recorded courses isn't let in */
    requireVideoFinish: !survey && isOne(row.requireVideoFinish),
    requireCategoryIds: survey ? [] : splitCommaList(textOf(row.requireCategoryIds)).map(normalizeId),
    studyDeadline: survey ? '' : withTime(textOf(row.studyDeadline), '23:59'),
  }
}

/** Open at any time; the window that waits behind the other choice lasts a week. */
export const newExamForm = (type: number) =>
  toExamForm({
    type,
    examType: 1,
    examStartTime: `${formatDay()} 09:00`,
    examEndTime: `${addDays(formatDay(), 7)} 18:00`,
  })

/** A questionnaire has neither marks nor a gate; an exam that was one gets the usual marks. */
export function turnExam(form: ExamForm, type: number) {
  form.type = type
  if (isSurveyExam(form)) {
    Object.assign(form, {
      fullMark: '0',
      passMark: '0',
      requireVideoFinish: false,
      requireCategoryIds: [],
      studyDeadline: '',
    })
  } else if (![form.fullMark, form.passMark].some((mark) => readNumber(mark)! > 0)) {
    Object.assign(form, { fullMark: '100', passMark: '60' })
  }
}

export function validateExamForm(form: ExamForm): string {
  const name = form.name.trim()
  const [start, end] = [parseTime(form.examStartTime), parseTime(form.examEndTime)]
  const minutes = readNumber(form.examTime, { whole: true }) ?? 1
  const [full, pass] = [readNumber(form.fullMark) ?? NaN, readNumber(form.passMark) ?? NaN]
  const marked = !isSurveyExam(form)
  const problems: [unknown, string][] = [
    [!name, `请填写${examWord(form)}名称`],
    [name.length > 150, '名称不能超过 150 个字'],
    [!form.examType && (start === null || end === null), '统一时间模式下请完整选择开始与结束时间'],
    [!form.examType && end! <= start!, '考试结束时间必须晚于开始时间'],
    [!(minutes >= 1 && minutes <= 1440), '单人限时须为 1 ~ 1440 的整数分钟（留空表示不限时）'],
    [marked && !(full > 0), '考卷满分须为大于 0 的有效数字'],
    [marked && !(pass >= 0), '及格分数须为不小于 0 的有效数字'],
    [marked && pass > full, '及格分数不能高于卷面满分'],
  ]
  return firstProblem(problems)
}

/**
 * `gated`: what the conference's settings say of the gate to recorded courses. False: it can't have one. Undefined:
 * nobody knows yet, and a stored one goes back as it is.
 */
export function examPayload(form: ExamForm, activityId: string, gated: boolean | undefined, sent?: Row) {
  const marked = !isSurveyExam(form)
  const time = (text: string) => (form.examType ? null : serverDateTime(text, '-'))
  const none = { requireVideoFinish: 0, requireCategoryIds: null, studyDeadline: null }
  const chosen = {
    requireVideoFinish: 1,
    requireCategoryIds: [...new Set(form.requireCategoryIds)].join(',') || null,
    studyDeadline: serverDateTime(form.studyDeadline, '-') || null,
  }
  const stored = sent && {
    requireVideoFinish: sent.requireVideoFinish ?? 0,
    requireCategoryIds: sent.requireCategoryIds ?? null,
    studyDeadline: sent.studyDeadline ?? null,
  }
  const gate = gated === undefined ? stored : gated && form.requireVideoFinish && chosen
  return {
    ...(sent && { id: normalizeId(sent.id) }),
    activityId,
    name: form.name.trim(),
    type: form.type,
    examType: form.examType,
    examStartTime: time(form.examStartTime),
    examEndTime: time(form.examEndTime),
    examTime: readNumber(form.examTime),
    fullMark: marked ? round2(readNumber(form.fullMark)!) : 0,
    passMark: marked ? round2(readNumber(form.passMark)!) : 0,
    examCount: 1,
    cancelCount: form.cancelCount,
    ...((marked && gate) || none),
  }
}
