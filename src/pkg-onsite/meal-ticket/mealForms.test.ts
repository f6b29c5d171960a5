/*
 * Checks the path from what staff type to what the backend gets: a form is made new, from a stored
 * rule or as a copy, choices change it in place, and validation returns the payload along with the
 * first fault. The later tests cover the days of a conference and the rules planned for many days,
 * including which of them exist already. Nearly all cases start from the same lunch on 2026-12-01
 * and override only the fields they are about.
 */
import { expect, it, test } from 'vitest'
import {
  buildMeetingDays,
  buildQuickMealRules,
  chooseDistribution,
  chooseMealDate,
  chooseMealKind,
  mealRuleFormFromTicket,
  newMealRuleForm,
  nextDayMealRuleForm,
  quickPlanFault,
  validateMealRuleForm,
  type MealRuleForm,
} from './mealForms.ts'
import { normalizeMealTicket } from './mealTickets.ts'

const plan = { mealDate: '2026-12-01', venueLocation: '一楼' }
const newForm = (change: Partial<MealRuleForm> = {}) => ({ ...newMealRuleForm('1001', plan), ...change })
const lunch = { startTime: '2026-12-01 11:30:00', endTime: '2026-12-01 13:30:00' }
/**
 * A stored lunch for everybody; `record` comes last, so it can override each field, also with null
 * or an empty time.
 */
const rule = (record = {}) =>
  normalizeMealTicket({ id: 7, activityId: 1001, name: '2026/12/01 午餐', ...lunch, ...record })

test('a new meal is lunch, from half past eleven', () => {
  expect(validateMealRuleForm(newForm())).toEqual({
    error: '',
    payload: {
      activityId: '1001',
      name: '2026/12/01 午餐',
      mealType: 2,
      startTime: '2026/12/01 11:30:00',
      endTime: '2026/12/01 13:30:00',
      venueLocation: '一楼',
      distributionType: 1,
      issueTrigger: 0,
      applyActivityChannelConfigId: null,
      needSign: 1,
      perUserCount: 1,
      cooldownSeconds: 30,
      totalCount: 0,
      unitPrice: 0,
      status: 1,
      remark: '',
    },
  })
})

// Only the first fault is told, so the order of the checks matters: a blank name goes before a
// missing date. A start of 13:30 equals the usual end, which is refused as well. Text such as
// "约50" must not be read as 0, since 0 means no limit.
it.each([
  [{ activityId: '' }, '缺少会议 ID'],
  [{ mealName: ' ', mealDate: '' }, '请填写餐票名称'],
  [{ mealDate: '' }, '请选择用餐日期'],
  [{ endTime: '' }, '请选择用餐开始与结束时间'],
  [{ startTime: '13:30' }, '结束时间须晚于开始时间'],
  [{ distributionType: 2 as const }, '通用票券请填写大于 0 的总库存'],
  [{ totalCount: '约50' }, '总库存须为大于等于 0 的整数'],
  [{ totalCount: '50张', distributionType: 2 as const }, '总库存须为大于等于 0 的整数'],
  [{ totalCount: '-5' }, '总库存须为大于等于 0 的整数'],
  [{ unitPrice: '-5' }, '餐标单价不能为负数'],
  [{ unitPrice: '十元' }, '餐标单价不能为负数'],
])('refuses %o: %s', (change, error) => {
  expect(validateMealRuleForm(newForm(change)).error).toBe(error)
})

// The cooldown is capped at 600 seconds, a full-width comma may group digits, and prices are
// rounded to two places.
test('numbers are sent as the backend takes them', () => {
  const typed = {
    cooldownSeconds: '900',
    totalCount: '2，000',
    unitPrice: '12.346',
    applyActivityChannelConfigId: '11',
  }
  const taken = {
    cooldownSeconds: 600,
    totalCount: 2000,
    unitPrice: 12.35,
    applyActivityChannelConfigId: '11',
  }
  expect(validateMealRuleForm(newForm(typed)).payload).toMatchObject(taken)
  expect(validateMealRuleForm(newForm({ unitPrice: '' })).payload.unitPrice).toBe(0)
})

// A form holds times only to the minute. Untouched, the stored window is sent with its seconds;
// one changed field has both ends rebuilt from the form, which is why 23:59:59 turns into
// 23:59:00.
test('the serving window stays as it is stored until somebody changes it', () => {
  const sent = (record: object, change = {}) => {
    const { error, payload } = validateMealRuleForm({ ...mealRuleFormFromTicket(rule(record)), ...change })
    return error || [payload.startTime, payload.endTime]
  }
  const tea = { startTime: '2026-11-30 00:00:00', endTime: '2026-12-02 23:59:59' }
  expect(sent(tea)).toEqual(['2026/11/30 00:00:00', '2026/12/02 23:59:59'])
  expect(sent(tea, { startTime: '09:00' })).toEqual(['2026/11/30 09:00:00', '2026/12/02 23:59:00'])
  // A rule stored without times can still be saved, because the checks on date and times apply
  // only once the window was touched.
  expect(sent({ startTime: null, endTime: null })).toEqual(['', ''])
  expect(sent({ startTime: null, endTime: null }, { mealDate: '2026-12-01' })).toMatch('开始与结束时间')
})

// Longer ways to write a date are tried first. Otherwise "12-31" would be found inside
// "2026-12-31", and the next day would become "2026-01-01".
it.each([
  ['2026/12/01 午餐', '2026/12/02 午餐'],
  ['2026-12-01 午餐', '2026-12-02 午餐'],
  ['12/01 午餐', '12/02 午餐'],
  ['12-01 自助晚餐', '12-02 自助晚餐'],
  ['工作餐', '工作餐（次日）'],
])('the next day %s is %s', (name, mealName) => {
  expect(nextDayMealRuleForm(rule({ name })).mealName).toBe(mealName)
})

// Both ends move by one day, here across the new year, and keep their seconds because the copy
// remembers the moved window as its stored one. It starts in use with nothing issued, even if its
// source was out of use.
test('a copy is a new rule, both of its ends a day later', () => {
  const tea = { startTime: '2026-12-30 09:00:00', endTime: '2026-12-31 23:59:59', status: 0, issuedCount: 12 }
  const copy = nextDayMealRuleForm(rule(tea))
  expect(copy).toMatchObject({ id: '', mealDate: '2026-12-31', endDate: '2027-01-01', issuedCount: 0 })
  expect(validateMealRuleForm(copy).payload).toMatchObject({
    startTime: '2026/12/31 09:00:00',
    endTime: '2027/01/01 23:59:59',
    status: 1,
  })
  // With no start there is no date to look for in the name, so it gets the suffix.
  expect(nextDayMealRuleForm(rule({ name: '券', startTime: '', endTime: '' }))).toMatchObject({
    mealName: '券（次日）',
    mealDate: '',
  })
})

// The name counts as written by somebody once it differs from the usual one for the form's current
// date and kind. The times of a new meal follow its kind even then.
test('name and times follow the kind of a new meal; a written name stays', () => {
  const form = newForm()
  chooseMealKind(form, 3)
  expect(form).toMatchObject({ mealName: '2026/12/01 晚餐', startTime: '17:30', endTime: '19:30' })
  chooseMealDate(form, '2026-12-02')
  expect(form.mealName).toBe('2026/12/02 晚餐')
  form.mealName = '欢迎宴'
  chooseMealKind(form, 1)
  expect(form).toMatchObject({ mealName: '欢迎宴', startTime: '07:30' })

  // A stored rule keeps its name and times when its kind changes; only a date within the name
  // still moves.
  const edited = mealRuleFormFromTicket(rule())
  chooseMealKind(edited, 3)
  chooseMealDate(edited, '2026-12-02')
  expect(edited).toMatchObject({ mealName: '2026/12/02 午餐', startTime: '11:30' })
})

// General codes need a stock, so 0 is put aside and 50 filled in. Trigger, channel and signing are
// blanked only in the payload; the form still has them, and they return with the old stock.
test('the way back from general codes gives back what was there', () => {
  const form = newForm({ issueTrigger: 2, applyActivityChannelConfigId: '11' })
  chooseDistribution(form, 2)
  expect(validateMealRuleForm(form).payload).toMatchObject({
    totalCount: 50,
    issueTrigger: 0,
    needSign: 0,
    applyActivityChannelConfigId: null,
  })
  chooseDistribution(form, 1)
  expect(validateMealRuleForm(form).payload).toMatchObject({
    totalCount: 0,
    issueTrigger: 2,
    needSign: 1,
    applyActivityChannelConfigId: '11',
  })
})

// The first day is offered even when the end lies before it. Without a start, the given today
// stands in.
it.each([
  ['2026-12-01 09:00:00', '2026-12-03', ['Day1 (12/01)', 'Day2 (12/02)', 'Day3 (12/03)']],
  ['2026-12-31', '2026-12-01', ['Day1 (12/31)']],
  ['', '2026-12-03', ['今天 (11/30)']],
])('the days from %s to %s', (start, end, labels) => {
  expect(buildMeetingDays(start, end, '2026-11-30').map(({ label }) => label)).toEqual(labels)
})

test('a long conference offers 14 days', () => {
  expect(buildMeetingDays('2026-12-20', '2027-01-20').at(-1)).toEqual({
    date: '2027-01-02',
    label: 'Day14 (01/02)',
  })
})

const quickPlan = {
  activityId: '1001',
  dates: ['2026-12-02', '2026-12-01'],
  mealTypes: [3, 1],
  venueLocation: ' 一楼 ',
  unitPrice: '¥68.00',
  issueTrigger: 1 as const,
  applyActivityChannelConfigId: '',
  needSign: 0,
}
const namesOf = (rules: ReturnType<typeof buildQuickMealRules>) =>
  rules.map(({ payload, duplicate }) => payload.name + (duplicate ? ' 已存在' : ''))

// Dates and kinds are given out of order and come back sorted. "12/02 早餐" marks nothing: its name
// is written differently, and its times are still those of the lunch on 12-01.
test('rules for many days come in order, and know which ones exist', () => {
  const rules = buildQuickMealRules(quickPlan, [
    rule({ name: '2026/12/01 晚餐 ' }),
    rule({ name: '12/02 早餐' }),
  ])
  expect(namesOf(rules)).toEqual([
    '2026/12/01 早餐',
    '2026/12/01 晚餐 已存在',
    '2026/12/02 早餐',
    '2026/12/02 晚餐',
  ])
  expect(rules[0]!.payload).toMatchObject({
    startTime: '2026/12/01 07:30:00',
    venueLocation: '一楼',
    unitPrice: 68,
    issueTrigger: 1,
    needSign: 0,
  })
})

// An empty price is a deliberate 0, but one that can't be read is a fault. Building the rules
// doesn't check this, so `quickPlanFault` has to be asked as well.
it('many meals cost nothing only where that was meant', () => {
  const faults = ['', '0', '68', '35元', '35。5', '-5'].map((unitPrice) =>
    quickPlanFault({ ...quickPlan, unitPrice }),
  )
  const fault = '餐标单价须为大于等于 0 的金额'
  expect(faults).toEqual(['', '', '', fault, fault, fault])
})

/**
 * Names differ here, so only kind, time and guests decide. The planned dinner runs from 17:30 to
 * 19:30 and overlaps this one from 18:30; one that begins at exactly 19:30 doesn't. An empty
 * channel on either side means everybody, hence a clash with any channel.
 */
const dinner = { name: '欢迎宴', mealType: 3, startTime: '2026-12-01 18:30', endTime: '2026-12-01 21:00' }
it.each([
  ['everybody has one at that time', '', {}, true],
  ['everybody, though this one is for a channel', '11', {}, true],
  ['its channel has one', '11', { applyActivityChannelConfigId: 11 }, true],
  ['some would get two', '', { applyActivityChannelConfigId: 11 }, true],
  ['another channel dines at the same hour', '12', { applyActivityChannelConfigId: 11 }, false],
  ['another kind', '', { mealType: 5 }, false],
  ['it begins as the other ends', '', { startTime: '2026-12-01 19:30' }, false],
  ['the other has no times', '', { startTime: '', endTime: '' }, false],
  ['the other is out of use', '', { status: 0 }, false],
  ['the other is a stock of codes', '', { distributionType: 2 }, false],
])('a dinner under another name: %s', (_case, channel, change, duplicate) => {
  const plan = { ...quickPlan, dates: ['2026-12-01'], mealTypes: [3], applyActivityChannelConfigId: channel }
  expect(buildQuickMealRules(plan, [rule({ ...dinner, ...change })])[0]!.duplicate).toBe(duplicate)
})
