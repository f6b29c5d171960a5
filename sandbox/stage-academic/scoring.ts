/*
 * Answers requests about score forms and the marks given on them. Two stores carry this: the
 * configurations, and the marks, which copy item ids from them so that a score can be traced back
 * to its form. The summary joins the two by item id and averages per activity, per form and per
 * item. Saving therefore keeps known ids and archives what was dropped, or marks already given
 * would lose their item.
 */
import { FileReply, on, paged, records, stamp, type Call } from '../core.ts'
import { finds } from '../keep.ts'
import { attendees } from '../world.ts'

/** Judges' marks for the talks of a conference: the forms they fill in, and what they gave. */
interface Item {
  id: string
  itemName: string
  minScore: number
  maxScore: number
  required: number
  sort: number
  /**
   * Becomes 0 when a save leaves the entry out; the summary doesn't look at it.
   */
  status: number
}

interface Form {
  id: string
  formName: string
  description: string
  sort: number
  status: number
  items: Item[]
}

/**
 * The open record lets further settings, such as a title or verifyCode, be stored and returned
 * without being declared here.
 */
interface Config extends Record<string, unknown> {
  id: string
  activityId: string
  enabled: number
  removeHighestLowest: number
  forms: Form[]
}

/**
 * Ids leave ten places per form: form 1 is 9201 with items 9210 to 9212, and the items of form 2
 * start at 9220. An eleventh item in form 1 would get 9220 too.
 */
const form = (n: number, formName: string, status: number, ...items: [string, number][]): Form => ({
  id: String(9200 + n),
  formName,
  description: `${formName}现场评分`,
  sort: n,
  status,
  items: items.map(([itemName, maxScore], place) => ({
    id: String(9200 + n * 10 + place),
    itemName,
    minScore: 0,
    maxScore,
    required: 1,
    sort: place + 1,
    status: 1,
  })),
})

const configs = records<Config[]>(() => [
  {
    id: '9200',
    activityId: '1001',
    enabled: 1,
    needApply: 0,
    needVerifyCode: 1,
    verifyCode: '268416',
    removeHighestLowest: 1,
    startTime: stamp(0, '08:00:00'),
    endTime: stamp(0, '23:59:59'),
    title: '青年医师演讲赛',
    description: '每位讲者 8 分钟，讲完即评',
    successTips: '评分提交成功，感谢参与',
    forms: [
      form(1, '青年医师组', 1, ['内容创新性', 40], ['逻辑与数据', 30], ['表达与台风', 30]),
      form(2, '护理组', 1, ['案例价值', 50], ['现场表达', 50]),
      form(3, '预赛', 0, ['整体表现', 10]),
    ],
  },
])

/** What each judge gave for the items of the two forms: 92 and 80 in all, and so on. */
const given: [judge: string, ...marks: number[]][] = [
  ['谢长风', 37, 28, 27, 41, 39],
  ['袁若琳', 35, 27, 26, 43, 41],
  ['梁栋材', 34, 25, 26, 40, 38],
  ['韩雪松', 36, 27, 27, 44, 42],
  ['林评委', 24, 18, 18, 36, 34],
]

const marks = records(() =>
  given.map(([name, ...scores], n) => {
    const judge = attendees.value.find(({ contact }) => contact === name)
    const { forms } = configs.value[0]!
    // Scores meet items by position, so the order of forms and items matters. Five scores fill the
    // three items of the first form and the two of the second; the slice cuts off the third form's
    // item.
    const items = forms
      .flatMap(({ formName, items: asked }) => asked.map(({ id, itemName }) => ({ id, formName, itemName })))
      .slice(0, scores.length)
      .map((item, place) => ({ ...item, score: scores[place]! }))
    return {
      id: String(9301 + n),
      activityId: '1001',
      activityUserId: judge?.id ?? null,
      name,
      mobile: judge?.mobile ?? '13700000001',
      submitTime: stamp(0, `09:${40 + n}:00`),
      totalScore: scores.reduce((sum, score) => sum + score),
      items,
    }
  }),
)

const ofActivity = ({ query: { activityId, keyword } }: Call) =>
  marks.value.filter((mark) => mark.activityId === activityId && finds(keyword, mark.name, mark.mobile))
const configOf = (activityId: unknown) =>
  configs.value.find((config) => config.activityId === String(activityId))

// ---------- Averages ----------

const average = (scores: number[]) =>
  Math.round((100 * scores.reduce((sum, score) => sum + score, 0)) / scores.length) / 100

/** From the third judge on, the final average leaves out one highest and one lowest score. */
function averagesOf(scores: number[], dropsExtremes: boolean) {
  // Without the comparator, numbers sort as text and 130 comes before 92.
  const sorted = scores.toSorted((a, b) => a - b)
  // Totals of 172, 172, 163, 176 and 130 average 162.6, and 169 once 176 and 130 are out. With two
  // scores the slice would leave nothing and the average would be NaN.
  const drops = dropsExtremes && scores.length >= 3
  return {
    rawAverage: average(scores),
    finalAverage: average(drops ? sorted.slice(1, -1) : scores),
    highest: sorted.at(-1),
    lowest: sorted[0],
    removeHighestLowest: Number(drops),
  }
}

on('GET /activity/meetingscorerecord/summary', ({ query }) => {
  const own = marks.value.filter(({ activityId }) => activityId === query.activityId)
  // Has to come before the configuration is read, which may not exist, and before averaging, which
  // would divide by zero.
  if (!own.length) return { summary: { recordCount: 0, overall: { count: 0 } } }
  const { forms, removeHighestLowest } = configOf(query.activityId)!
  const averages = (scores: number[]) => averagesOf(scores, removeHighestLowest === 1)
  /** What each judge gave for these items */
  const givenFor = (items: Item[]) =>
    own.map((mark) => mark.items.filter(({ id }) => items.some((item) => item.id === id)))
  // One total per judge, in the order of the marks; a judge without a score for these items counts
  // as 0.
  const totals = (items: Item[]) =>
    givenFor(items).map((scores) => scores.reduce((sum, { score }) => sum + score, 0))
  const scored = forms.filter(({ items }) => givenFor(items).some((scores) => scores.length))
  return {
    summary: {
      recordCount: own.length,
      overall: { count: own.length, ...averages(own.map(({ totalScore }) => totalScore)) },
      formSummaries: scored.map(({ id, formName, items }) => ({
        formId: id,
        name: formName,
        count: items.length,
        ...averages(totals(items)),
      })),
      itemSummaries: scored.flatMap(({ formName, items }) =>
        items.map((item) => ({
          itemId: item.id,
          name: item.itemName,
          formName,
          count: own.length,
          ...averages(totals([item])),
        })),
      ),
    },
  }
})

on('GET /activity/meetingscorerecord/list', (call) => paged(ofActivity(call), call.query))

on('GET /activity/meetingscorerecord/export', (call) => {
  const lines = ofActivity(call).map(({ name, mobile, totalScore }) => [name, mobile, totalScore].join())
  // The byte order mark lets spreadsheet programs recognise UTF-8, which the Chinese text needs.
  return new FileReply('现场评分数据.csv', `\uFEFF评委,手机,总分\r\n${lines.join('\r\n')}`, 'text/csv')
})

// ---------- Configuration ----------

on('GET /activity/meetingscoreconfig/info/:id', (_call, id) => ({ config: configOf(id) ?? null }))

let lastId = 9400

/** What has an id is changed in place, what has none is new, and what is missing is archived. */
function kept<Entry extends { id: string; status: number }>(before: Entry[], sent: Entry[]): Entry[] {
  const now = sent.map((entry) => {
    const old = before.find(({ id }) => id === String(entry.id))
    // Old fields go first, so what the client omits survives. The id goes last: an unknown one is
    // replaced by a new number. If 9210 and 9211 exist and 9211 is sent with a new entry, the
    // result is 9211, 9401, then 9210 with status 0.
    return { ...old, ...entry, id: old?.id ?? String(++lastId) }
  })
  const missing = before.filter(({ id }) => !now.some((entry) => entry.id === id))
  return [...now, ...missing.map((entry) => ({ ...entry, status: 0 }))]
}

on('POST /activity/meetingscoreconfig/saveOrUpdate', ({ body }) => {
  const before = configOf(body.activityId)
  const old = before?.forms ?? []
  // Items are merged within their own form first, then the forms. An item moved to another form
  // counts as new there.
  const sent: Form[] = body.forms.map((one: Form) => ({
    ...one,
    items: kept(old.find(({ id }) => id === String(one.id))?.items ?? [], one.items),
  }))
  const config = { ...(body as Config), id: before?.id ?? String(++lastId), forms: kept(old, sent) }
  configs.value = [...configs.value.filter((one) => one !== before), config]
})
