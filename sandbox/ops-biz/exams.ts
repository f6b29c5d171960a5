/*
 * Keeps exams and questionnaires, their questions and people's attempts in memory, and serves the
 * calls that edit, list and evaluate them. Exams own questions and participants through examId,
 * which those two hold as text while an exam's own id is a number. Seed attempts are derived from
 * the seed questions, and isRight decides correctness for seed scores, question statistics and the
 * answer sheet alike. Figures such as question counts and pass rates are worked out at each read,
 * so they follow any edit. Other modules can ask for a conference's final exam and somebody's
 * attempt at it.
 */
import { FileReply, on, records, stamp, type Call } from '../core.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { finds, keep, matching, oneOf } from '../keep.ts'
import { attendees, type Attendee } from '../world.ts'

/** Exams and questionnaires, their questions, and what people answered. */

interface Exam extends Record<string, unknown> {
  id: number
  activityId: string
  type: number
}
interface Option {
  id: number
  optionId: string
  name: string
}
/**
 * Type 0 takes one choice, 1 several, and 2 is a blank to fill in. An examId held as a number
 * would never be found, because questionsOf compares it strictly with text.
 */
interface Question extends Record<string, unknown> {
  id: number
  activityId: string
  examId: string
  name: string
  type: number
  points: number
  /**
   * The right answer: letters joined by commas, such as A,B, or for a fill-in the expected text
   * itself.
   */
  charOptionId: string
  /** In the order in which the backend has them */
  options: Option[]
}
interface Given {
  questionId: number
  /** Letters, or the text that was filled in */
  answer: string
}
interface Participant extends Record<string, unknown> {
  id: number
  activityId: string
  examId: string
  activityUserName: string
  activityUserMobile: string
  /**
   * One of the five codes named below, or 4, which has no name here and is counted as a timeout in
   * the stats.
   */
  status: number
  points: number
  given: Given[]
}

const [VOIDED, PASSED, FAILED, HANDED_IN, UNDER_WAY] = [5, 2, 3, 1, 0]

/**
 * The spread of rest stands last, so whatever a caller passes replaces the default, even
 * activityId.
 */
const exam = (id: number, name: string, rest: object): Exam => ({
  id,
  activityId: '1001',
  name,
  type: 0,
  examType: 1,
  examStartTime: null,
  examEndTime: null,
  examTime: null,
  fullMark: 100,
  passMark: 60,
  examCount: 1,
  cancelCount: 1,
  requireVideoFinish: 0,
  requireCategoryIds: null,
  studyDeadline: null,
  ...rest,
})
/**
 * Spread into an exam, this swaps the default examType 1 for 0 and sets a start and an end, both
 * counted in days from today.
 */
const window = (days: number, from: string, to: string) => ({
  examType: 0,
  examStartTime: stamp(days, from),
  examEndTime: stamp(days, to),
})
/**
 * The flag set here is also what finalExamOf looks for, so an exam built with this gate becomes
 * its conference's final exam.
 */
const gate = (requireCategoryIds: string | null) => ({
  requireVideoFinish: 1,
  requireCategoryIds,
  studyDeadline: stamp(0, '23:59:59'),
})

/**
 * finalExamOf takes the first match in list order: 801 for conference 1001 and 811 for 1002. Exams
 * 802 to 804 lack the flag and are passed over.
 */
const exams = records<Exam[]>(() => [
  exam(801, '心血管年会结业考核', { examTime: 45, ...gate('4101') }),
  exam(802, '参会满意度调查', { type: 1, examTime: 5, fullMark: 0, passMark: 0 }),
  exam(803, '青年医师技能考核', window(-1, '09:00:00', '11:00:00')),
  exam(804, '闭幕知识竞赛', window(1, '14:00:00', '14:59:59')),
  exam(811, '基层医师结业考核', { activityId: '1002', ...gate(null) }),
])

// ---------- Questions ----------

/** The right option stands first, unless letters say it; `order` is how the backend keeps them. */
const singles: [stem: string, ...options: string[]][] = [
  ['正常心脏的起搏点是', '窦房结', '房室结', '希氏束', '浦肯野纤维'],
  ['诊断急性心肌梗死特异性最高的标志物是', '肌钙蛋白', '肌红蛋白', '乳酸脱氢酶', '谷草转氨酶'],
  ['成人高血压的诊室诊断界值是', '140/90 mmHg', '130/80 mmHg', '150/90 mmHg', '160/100 mmHg'],
  ['房颤患者卒中风险评估使用', 'CHA₂DS₂-VASc 评分', 'Killip 分级', 'GRACE 评分', 'APACHE 评分'],
  ['射血分数降低的心衰是指左室射血分数', '≤40%', '≤50%', '41%～49%', '≥50%'],
  ['急性下壁心梗最常见的罪犯血管是', '右冠状动脉', '左前降支', '左主干', '对角支'],
  ['主动脉瓣狭窄典型的杂音位于', '胸骨右缘第2肋间', '心尖部', '胸骨左缘第4肋间', '剑突下'],
  ['他汀类药物最需警惕的不良反应是', '横纹肌溶解', '低血糖', '高钾血症', '脱发'],
  [
    'LDL-C<1.8 mmol/L 且 HDL-C>1.0 mmol/L 见于',
    '极高危患者达标后',
    '急性感染期',
    '未治疗的家族性高胆固醇血症',
    '甲减',
  ],
  ['首次医疗接触到导丝通过的目标时间是', '90 分钟以内', '150 分钟以内', '3 小时以内', '6 小时以内'],
  ['心脏骤停时首选的肾上腺素用法是', '1 mg 静脉注射', '0.1 mg 皮下注射', '5 mg 口服', '10 mg 雾化'],
  ['成人胸外按压的频率是每分钟', '100～120 次', '60～80 次', '80～100 次', '120～140 次'],
  ['二尖瓣狭窄最常见的病因是', '风湿热', '退行性变', '先天畸形', '感染性心内膜炎'],
  ['肺栓塞确诊首选的检查是', 'CT 肺动脉造影', '胸部 X 线', '心电图', '肺功能'],
  [`<p><img src="${pictureOf('心电图')}"></p>`, '心房颤动', '窦性心律', '室性心动过速', '三度房室阻滞'],
]
/**
 * Here the first two options are right, which fits the key A,B that these questions are given
 * below.
 */
const multiples: typeof singles = [
  ['心衰的基础用药包括', 'β受体阻滞剂', 'SGLT2 抑制剂', '钙剂', '抗组胺药'],
  ['冠心病的可控危险因素有', '吸烟', '高血压', '年龄', '家族史'],
  ['房颤抗凝可选用', '华法林', '利伐沙班', '维生素 C', '叶酸'],
  ['急性左心衰的表现有', '端坐呼吸', '粉红色泡沫痰', '腹泻', '皮疹'],
  ['支架术后双抗治疗的常用药有', '阿司匹林', '替格瑞洛', '呋塞米', '地高辛'],
]
const fillIns = [
  ['心电图中代表心室除极的波群是____波群。', 'QRS'],
  ['脑钠肽的英文缩写是____。', 'BNP'],
  ['经皮冠状动脉介入治疗的英文缩写是____。', 'PCI'],
  ['正常成人静息心率上限为每分钟____次。', '100'],
]
/**
 * These have no right answer, so no key is set for them. The second one allows several choices,
 * which is why index 1 gets type 1 below.
 */
const feedback: typeof singles = [
  ['您对本次会议整体是否满意', '非常满意', '满意', '一般', '不满意'],
  ['您最喜欢哪些环节', '主会场报告', '手术直播', '壁报交流', '晚宴'],
  ['会场指引是否清楚', '清楚', '一般', '不清楚'],
  ['明年还愿意参加吗', '愿意', '看情况', '不愿意'],
]

const letters = 'ABCDEFGH'
/**
 * Builds a question from its stem and options. A letter belongs to an option's place in the text,
 * not to its position in the stored list, so a changed order never touches the key.
 */
const question = (
  id: number,
  examId: string,
  [name, ...options]: readonly string[],
  rest: Partial<Question>,
  order = [0, 1, 2, 3],
): Question => ({
  id,
  activityId: '1001',
  examId,
  name: name!,
  type: 0,
  points: 0,
  charOptionId: '',
  optionId: '',
  options: order.flatMap((place) => {
    // A place without text yields nothing, so three options give A to C and a fill-in gives none.
    // Option ids come from the question's: 8101 has 81010 for A and 81011 for B.
    const text = options[place]
    return text ? [{ id: id * 10 + place, optionId: letters[place]!, name: text }] : []
  }),
  ...rest,
})

/**
 * Only the first single choice is stored out of order, as B, A, C, D, with A still right. Readers
 * therefore have to go by optionId and not by index.
 */
const questions = records<Question[]>(() => [
  ...singles.map((text, n) =>
    question(8101 + n, '801', text, { points: 3, charOptionId: 'A' }, n ? undefined : [1, 0, 2, 3]),
  ),
  ...multiples.map((text, n) => question(8121 + n, '801', text, { type: 1, points: 6, charOptionId: 'A,B' })),
  ...fillIns.map(([name, answer = ''], n) =>
    question(8131 + n, '801', [name!], { type: 2, points: 5, charOptionId: answer, optionId: answer }),
  ),
  ...feedback.map((text, n) => question(8201 + n, '802', text, { type: n === 1 ? 1 : 0 })),
  question(8205, '802', ['其他建议'], { type: 2 }),
])

const questionsOf = (examId: unknown) => questions.value.filter((one) => one.examId === String(examId))

/** Fill-ins are compared by their text, trimmed. */
const isRight = ({ charOptionId }: Question, answer: string) => charOptionId.trim() === answer.trim()

// ---------- What people answered ----------

/** KZ-`n` in 801: who passed has the last three fill-ins wrong, who failed all single choices. */
function attempt(n: number): Participant {
  const guest = attendees.value[n - 1]!
  // Attempts 1 to 16 passed, 17 to 20 failed, 21 to 24 are under way and 25 is voided. The last
  // two groups have no answers and hence 0 points.
  const status = n <= 16 ? PASSED : n <= 20 ? FAILED : n <= 24 ? UNDER_WAY : VOIDED
  // Worked through, a pass earns 15 × 3 for single choices, 5 × 6 for multiple ones and 5 for the
  // first fill-in, 80 in all. A fail earns only 30 and the four fill-ins' 20, which is 50 and
  // below the pass mark of 60.
  const isWrong = ({ id, type }: Question) => (status === FAILED ? type === 0 : id > 8131)
  const handedIn = status === PASSED || status === FAILED
  const given = handedIn
    ? questionsOf(801).map((one) => ({
        questionId: one.id,
        answer: isWrong(one) ? (one.type ? '不清楚' : 'B') : one.charOptionId,
      }))
    : []
  return {
    id: 83_000 + n,
    activityId: '1001',
    examId: '801',
    status,
    given,
    activityUserName: guest.contact,
    activityUserMobile: guest.mobile,
    points: given.reduce((sum, { questionId, answer }) => {
      // Points are added up from the answers instead of being written down, so changing a seed
      // question changes the scores with it.
      const one = oneOf(questions.value, questionId)
      return sum + (isRight(one, answer) ? one.points : 0)
    }, 0),
    passPoints: 60,
    examTime: handedIn ? 1200 + n * 37 : null,
    submitTime: handedIn ? stamp(0, `09:${String(10 + n)}:00`) : null,
    createOn: stamp(0, '08:40:00'),
  }
}

/** KZ-`n` in the questionnaire: the last two of ten haven't handed it in. */
function opinion(n: number): Participant {
  const guest = attendees.value[n - 1]!
  // Choices vary with n so that the statistics have a spread: 1 picks B, 2 picks C, 3 picks A.
  // Only multiples of three write a suggestion; the others leave it blank.
  const given = questionsOf(802).map(({ id, type }) => ({
    questionId: id,
    answer: type === 2 ? (n % 3 ? '' : '希望增加手术直播') : type ? 'A,B' : letters[n % 3]!,
  }))
  return {
    id: 84_000 + n,
    activityId: '1001',
    examId: '802',
    points: 0,
    examTime: 60 + n * 11,
    activityUserName: guest.contact,
    activityUserMobile: guest.mobile,
    ...(n <= 8
      ? { status: HANDED_IN, given, submitTime: stamp(0, `10:${10 + n}:00`) }
      : { status: UNDER_WAY, given: [] }),
    createOn: stamp(0, '10:00:00'),
  }
}

const participants = records<Participant[]>(() => [
  ...Array.from({ length: 25 }, (_, n) => attempt(n + 1)),
  ...Array.from({ length: 10 }, (_, n) => opinion(n + 1)),
])

const attemptsAt = (examId: unknown) => participants.value.filter((one) => one.examId === String(examId))
/**
 * Status 4 isn't among these, so such attempts stay out of the averages and the question
 * statistics.
 */
const handedIn = ({ status }: Participant) => [PASSED, FAILED, HANDED_IN].includes(status)

/** The exam that ends a conference's training */
export const finalExamOf = (activityId: string) =>
  exams.value.find((one) => one.activityId === activityId && Number(one.requireVideoFinish))
export function attemptOf({ activityId, mobile }: Attendee) {
  // Attempts carry no attendee id, so the mobile number ties them to the person. A voided attempt
  // is skipped, which lets a later one be found; without any the result is undefined.
  const all = attemptsAt(finalExamOf(activityId)?.id)
  return all.find((one) => one.activityUserMobile === mobile && one.status !== VOIDED)
}

// ---------- Calls ----------

keep('/exam/exam', exams, {
  one: 'exam',
  show: (one) => ({
    ...one,
    questionCount: questionsOf(one.id).length,
    attemptCount: attemptsAt(one.id).length,
    passCount: attemptsAt(one.id).filter(({ status }) => status === PASSED).length,
  }),
})

/**
 * Shared by all questions, so option ids handed out here never repeat among themselves; the first
 * is 900001.
 */
let lastOption = 900_000
function sortOf({
  examQuestionOptionEntities: sent,
  ...rest
}: Question & { examQuestionOptionEntities?: Option[] }) {
  // Looks the exam up before anything is stored, then keeps its id as text, the form in which
  // questionsOf searches.
  const examId = String(oneOf(exams.value, rest.examId, '考试不存在或已删除').id)
  // An option that comes with an id keeps it, and one without, or with 0, gets the next number.
  const options = sent?.map((option) => ({ ...option, id: option.id || ++lastOption }))
  // The options move from the name used in the call to the stored one. If none were sent, whatever
  // the record itself has under options stays.
  return { ...rest, examId, options: options ?? rest.options }
}

function summaryOf(all: Question[]) {
  const [singleCount, multipleCount, fillBlankCount] = [0, 1, 2].map(
    (wanted) => all.filter(({ type }) => type === wanted).length,
  )
  // Points may arrive as text from a form; without Number the sum would join digits instead of
  // adding.
  const totalPoints = all.reduce((sum, { points }) => sum + Number(points), 0)
  return { totalPoints, singleCount, multipleCount, fillBlankCount, totalCount: all.length }
}

keep(
  '/exam/examquestion',
  questions,
  { one: 'examQuestion', show: ({ options: _, ...one }) => one, check: sortOf },
  {
    'GET /list': ({ query }) => {
      const { examId, key, type, page = '1', limit = '20' } = query
      // The summary describes the whole exam, whatever the filters, while the page's totalCount
      // counts only the questions that match them.
      const all = questionsOf(examId)
      const found = all.filter((one) => finds(key, one.name) && (!type || String(one.type) === type))
      // Pages count from 1: page 2 with a limit of 20 starts at index 20 and ends before 40.
      const from = (Number(page) - 1) * Number(limit)
      const list = found.slice(from, from + Number(limit)).map(({ options: _, ...one }) => one)
      return { page: { list, totalCount: found.length }, summary: summaryOf(all) }
    },
    'GET /stats': ({ query }) => ({ data: statisticsOf(query.examId) }),
  },
)
on('GET /exam/examquestionoption/findByQuestionId/:id', (_call, id) => ({
  result: oneOf(questions.value, id).options.map((option) => ({ ...option, questionId: id })),
}))

/** Of each question: how many had it right, and who chose what. */
function statisticsOf(examId: unknown) {
  // Attempts under way or voided are left out, so unfinished work doesn't lower the share of right
  // answers.
  const answered = attemptsAt(examId).filter(handedIn)
  return {
    totalAttempts: answered.length,
    questions: questionsOf(examId).map((one) => {
      // Somebody with no entry for this question adds nothing, so totalCount may be smaller than
      // totalAttempts.
      const answers = answered.flatMap(({ given }) =>
        given.filter(({ questionId }) => questionId === one.id).map(({ answer }) => answer),
      )
      // Each distinct text once and no blanks; blanks still count in totalCount.
      const texts = [...new Set(answers)].filter(Boolean)
      // An answer of A,B adds one to both options, so option counts may exceed totalCount. It is
      // right only if the whole string equals the key.
      return {
        questionId: one.id,
        name: one.name,
        type: one.type,
        points: one.points,
        charOptionId: one.charOptionId,
        totalCount: answers.length,
        correctCount: answers.filter((answer) => isRight(one, answer)).length,
        options: one.options.map(({ id, optionId, name }) => ({
          id,
          charOptionId: optionId,
          name,
          count: answers.filter((answer) => answer.split(',').includes(optionId)).length,
        })),
        sampleAnswers:
          one.type === 2
            ? texts.map((answer) => ({ answer, count: answers.filter((text) => text === answer).length }))
            : [],
      }
    }),
  }
}

/** `contact` and `mobile` are found by a part. */
const found = ({ query }: Call) => {
  // Taken out of the exact filters because a participant has no field called contact; the name is
  // held as activityUserName.
  const { contact, ...rest } = query
  return matching(participants.value, rest)
    .filter(({ activityUserName }) => finds(contact, activityUserName))
    .filter(({ activityUserMobile }) => finds(query.mobile, activityUserMobile))
    .map(({ given: _, ...one }) => one)
}

keep(
  '/exam/examactivityuser',
  participants,
  { one: 'examActivityUser' },
  {
    'GET /list': (call) => {
      const { page = '1', limit = '20' } = call.query
      const rows = found(call)
      const from = (Number(page) - 1) * Number(limit)
      return { page: { list: rows.slice(from, from + Number(limit)), totalCount: rows.length } }
    },
    'GET /stats': ({ query }) => {
      const all = attemptsAt(query.examId)
      const count = (...states: number[]) => all.filter(({ status }) => states.includes(status)).length
      const marks = all.filter(handedIn).map(({ points }) => points)
      // Voided attempts don't weigh on the pass rate. For the seeds of exam 801 that is 16 of 24,
      // not of 25.
      const counted = all.length - count(VOIDED)
      // Average and maximum are null until somebody has handed in, since dividing by none gives
      // NaN and Math.max of nothing gives -Infinity. Exam 801 starts with (16 × 80 + 4 × 50) / 20
      // = 74.
      return {
        stats: {
          totalCount: all.length,
          passCount: count(PASSED),
          failCount: count(FAILED),
          commitCount: marks.length,
          uncommittedCount: count(UNDER_WAY),
          timeoutCount: count(4),
          cancelCount: count(VOIDED),
          passRate: counted ? count(PASSED) / counted : 0,
          avgScore: marks.length ? marks.reduce((sum, mark) => sum + mark, 0) / marks.length : null,
          maxScore: marks.length ? Math.max(...marks) : null,
        },
      }
    },
    'GET /export': (call) =>
      new FileReply(
        '成绩单.csv',
        found(call)
          .map(({ activityUserName, status, points }) => [activityUserName, status, points].join())
          .join('\n'),
        'text/csv',
      ),
  },
)

on('GET /exam/examactivityuseroption/findByExamActivityUserId/:id', (_call, id) => ({
  result: oneOf(participants.value, id).given.map(({ questionId, answer }, n) => {
    const one = questions.value.find((other) => other.id === questionId)
    // The question may have been deleted since; the raw answer is still shown, marked as not
    // right.
    if (!one) return { id: Number(id) * 100 + n, optionId: answer, status: 0 }
    // Spells letters out with their options' names, in the order in which the options are stored;
    // fill-in text passes through unchanged.
    const texts = (chosen: string) =>
      one.type === 2
        ? chosen
        : one.options
            .filter(({ optionId }) => chosen.split(',').includes(optionId))
            .map(({ optionId, name }) => `${optionId}. ${name}`)
            .join('；')
    // Row ids are built from the attempt's id and the answer's index, so attempt 83001 starts at
    // 8300100. Up to 100 answers they can't run into the next attempt's.
    return {
      id: Number(id) * 100 + n,
      questionName: one.name,
      optionId: answer,
      optionName: texts(answer),
      realOptionId: one.charOptionId,
      realOptionName: texts(one.charOptionId),
      status: isRight(one, answer) ? 1 : 0,
    }
  }),
}))
