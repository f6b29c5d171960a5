/*
 * Pins down how a call for papers is filled with defaults, checked, turned into a payload and
 * matched with late translations. Most cases start from createDefaultPaperCall under a frozen
 * clock and override a few fields, so each expected value follows from the defaults plus that
 * override. The last case builds topics by hand, because it depends on object identity and ids.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  createDefaultPaperCall,
  paperCallFault,
  paperCallPayload,
  placeOfText,
  textsOfEntry,
  toPaperCallForm,
  toTopic,
  validateCriteriaWeights,
} from './paperCall.ts'

// Months count from 0, so this is 31 January, 09:00 local time. The default times are derived from
// today, and the dates expected below hold only with this clock.
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 0, 31, 9) }))
afterEach(() => vi.useRealTimers())

// February 2026 has 28 days, so 30 days after 31 January is 2 March, and 44 days after it is 16
// March.
it('a new call is open from this morning, over the end of a short month', () => {
  expect(paperCallPayload(createDefaultPaperCall('心血管年会'))).toMatchObject({
    title: '心血管年会学术征文通知',
    submissionStartTime: '2026-01-31 08:00:00',
    submissionEndTime: '2026-03-02 18:00:00',
    reviewEndTime: '2026-03-16 18:00:00',
    blindReviewMode: 1,
    enablePosterShow: 1,
    maxWordCount: 500,
    allowedFileTypes: 'pdf,doc,docx',
  })
  // A stored record that lacks these flags reads them as 0, although a new call sets both to 1.
  expect(toPaperCallForm({ id: 1 })).toMatchObject({ blindReviewMode: 0, enablePosterShow: 0, status: 1 })
})

// The sum is rounded to two decimals before it is compared: 3 × 33.334 = 100.002 passes as 100,
// while 3 × 33.33 = 99.99 does not. Negative and unreadable weights count as 0.
it.each([
  [[25, 25, 20, 15, 15], 'ok', 100],
  [[33.33, 33.33, 33.33], 'warn', 99.99],
  [[33.334, 33.334, 33.334], 'ok', 100],
  [['-5', 'x', 100], 'ok', 100],
  [[], 'empty', 0],
])('weights of %j: %s', (weights, level, totalWeight) => {
  const list = weights.map((weight) => ({ name: '科学性', weight: String(weight) }))
  expect(validateCriteriaWeights(list)).toMatchObject({ level, totalWeight, valid: level !== 'warn' })
})

describe('what is saved', () => {
  const form = () => createDefaultPaperCall('年会')

  // The submission must end after it starts, whereas the review may end at the very minute the
  // submission does. A blank time skips its comparisons.
  it.each([
    [{ title: ' ' }, '请填写征文活动标题'],
    [{ submissionEndTime: '2026-01-31 08:00' }, '投稿截止时间必须晚于投稿开始时间'],
    [{ reviewEndTime: '2026-03-02 17:59' }, '专家评审截止时间不能早于投稿截止时间'],
    [{ reviewEndTime: '2026-03-02 18:00' }, ''],
    [{ submissionEndTime: '', reviewEndTime: '2026-01-31 08:00' }, '专家评审截止时间必须晚于投稿开始时间'],
    [{ submissionStartTime: '', submissionEndTime: '', reviewEndTime: '' }, ''],
    [{ dimensions: [] }, ''],
    [
      { dimensions: form().dimensions.map((one) => ({ ...one, name: '' })) },
      '存在未填写名称的评审维度，请补全后再保存',
    ],
  ])('%j: %s', (fields, fault) => expect(paperCallFault({ ...form(), ...fields })).toBe(fault))

  it('numbers stay within their limits; topics without a name are left out', () => {
    const [science, ...others] = form().dimensions
    const typed = {
      maxWordCount: '50',
      maxFileSize: '',
      minReviewerCount: '11',
      topics: [toTopic({}), toTopic({ id: 911, name: ' 临床研究 ' })],
      dimensions: [
        { ...science!, maxScore: '0' },
        { ...others[0]!, maxScore: '150' },
      ],
    }
    const sent = paperCallPayload({ ...form(), ...typed })
    expect(sent).toMatchObject({ maxWordCount: 100, maxFileSize: 10, minReviewerCount: 10 })
    expect(sent.categoryList).toEqual([
      { name: '临床研究', nameEn: '', description: '', descriptionEn: '', orderBy: 0, status: 1 },
    ])
    // 0 falls back to the usual 10, while 150 is cut to the limit of 100.
    expect(sent.criteriaList.map(({ maxScore }) => maxScore)).toEqual([10, 100])
  })
})

it('a late translation finds its topic, though another one is gone and a reload has made it anew', () => {
  const topics = [toTopic({ id: 1, name: '临床研究' }), toTopic({ id: 2, name: '基础研究' })]
  const [text] = textsOfEntry('topics', topics[1]!)
  const now = (...left: typeof topics) => ({ ...createDefaultPaperCall(''), topics: left })
  const anew = toTopic({ id: 2, name: '基础研究（修订）' })
  expect(placeOfText(now(anew), text!)).toBe(anew)
  expect(placeOfText(now(topics[0]!), text!)).toBeUndefined()
})
