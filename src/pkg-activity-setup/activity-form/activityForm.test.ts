/*
 * Checks how a conference is written, validated, sent and copied, together with its schedule, its
 * microsite sections and the account it belongs to. Most cases start from one stored record and a
 * valid form made of it, and change a field or two, so a failure points at the rule for that
 * field. The functions under test are called directly with plain values, and their results are
 * compared with fixed texts or payloads.
 */
import { expect, it } from 'vitest'
import { layOver } from '@/components/formMerge.ts'
import { mergeAccounts, resolveFormTenant } from './account.ts'
import {
  activityToForm,
  buildActivityCreatePayload,
  buildActivityUpdatePayload,
  buildQuickCreatePayload,
  makeActivityForm,
  replaceFirstImage,
  validateActivityForm,
  validateQuickCreate,
  type ActivityForm,
} from './activityForm.ts'
import { makeActivityCopyForm, needsNewDates, validateCopyForm } from './copyForm.ts'
import { checkActivitySchedule, formatScheduleDuration, withStart } from './schedule.ts'
import { matchTemplateByKeywords, sectionsOfTemplate, toCmsTemplate } from './sections.ts'
import { activityBuildPresets } from './setupTables.ts'

const day = { startTime: '2027-03-05 08:00', endTime: '2027-03-05 18:00' }
/**
 * Carries what an update must cope with: times with seconds, a null logo, a type id of 0, and
 * names and files that are there for display.
 */
const record = {
  id: 7,
  appid: 'wxa',
  code: 'YS7',
  name: '年会',
  provinceId: 33,
  cityId: 3301,
  groupId: 61,
  rate: 30,
  startTime: '2027-03-05 09:00:30',
  endTime: '2027-03-07 17:30:59',
  mobileBanner: 'a,b',
  logo: null,
  provinceName: '云岭省',
  groupName: '年会系列',
  fileList: [],
  configActivityTypeId: 0,
}
/**
 * Its times differ from the record's, which lets the update test tell a touched time from an
 * untouched one.
 */
const form: ActivityForm = { ...activityToForm(record), ...day }

// An end that is a day without a time counts to the end of that day, so the same date twice makes
// 24 hours.
it.each([
  [{ endTime: '2027-03-05 08:00' }, '结束时间必须晚于开始时间', 0, ''],
  [{ startTime: '' }, '请选择会议开始日期与时间', 0, ''],
  [{ startTime: '3月5日' }, '开始时间格式无效，请重新选择', 0, ''],
  [{}, '', 10, '共 10 小时'],
  [{ endTime: '2027/03/05 09:30:00' }, '', 1.5, '共 1.5 小时'],
  [{ endTime: '2027-03-06 20:00' }, '', 36, '共 1 天 12 小时'],
  [{ startTime: '2027-03-05', endTime: '2027-03-05' }, '', 24, '共 1 天'],
  [{ endTime: '2027-03-07 08:00' }, '', 48, '共 2 天'],
])('a conference with %o: %s', (times, error, durationHours, label) => {
  expect(checkActivitySchedule({ ...day, ...times })).toEqual({ error, durationHours })
  if (label) expect(formatScheduleDuration(durationHours)).toBe(label)
})

it('moves the end along with a later start, never back', () => {
  // The new start lies past the old end, so the end follows and the ten hours are kept; an earlier
  // start leaves it alone.
  expect(withStart(day, '2027-03-09 08:00').endTime).toBe('2027-03-09 18:00')
  expect(withStart(day, '2027-03-01 08:00').endTime).toBe(day.endTime)
})

const badCode = '会议编号需为 3~20 位非中文字符且不含空格'
// The first fault is the one told: an empty code breaks the pattern too, but is reported as
// missing. The form's own code, YS7, has just the three characters needed.
it.each<[Partial<ActivityForm>, string]>([
  [{}, ''],
  [{ name: ' ' }, '请输入会议名称'],
  [{ name: '会'.repeat(101) }, '会议名称长度不能超过 100 个字符'],
  [{ code: '' }, '会议编号不能为空（可点右侧随机生成）'],
  [{ code: 'AB' }, badCode],
  [{ code: 'A B1' }, badCode],
  [{ code: '年会1' }, badCode],
  [{ endTime: day.startTime }, '结束时间必须晚于开始时间'],
  [{ cityId: '' }, '请选择会议所在省市'],
  [{ mobile: '+86 138-0000 (0001)' }, ''],
  [{ mobile: '8801' }, '联系电话格式不正确，请输入有效手机号或座机号'],
  [{ turnurl: 'meeting.example' }, '第三方跳转链接需以 http:// 或 https:// 开头'],
])('a conference with %o: %s', (change, text) => {
  expect(validateActivityForm({ ...form, ...change })).toBe(text)
})

it('leaves times alone that a conference has already', () => {
  // Ends four days before it starts, and passes only while both times equal the record's; a new
  // start brings the schedule check back.
  const odd = { ...record, endTime: '2027-03-01 17:30:00' }
  expect(validateActivityForm(activityToForm(odd), odd)).toBe('')
  expect(validateActivityForm({ ...activityToForm(odd), startTime: day.startTime }, odd)).not.toBe('')
})

it('sends back what was touched, over the record as it is now', () => {
  // An update drops these three display fields, so the expected payload is the record without
  // them.
  const { provinceName: _, groupName: __, fileList: ___, ...kept } = record
  const times = { startTime: '2027/03/05 09:00:30', endTime: '2027/03/07 17:30:59' }
  // With nothing touched, the form's other times are ignored and the record's go back, seconds
  // included, with slashes for dashes.
  expect(buildActivityUpdatePayload(record, form, new Set())).toEqual({ ...kept, ...times })
  const changed = { ...form, groupId: '', mobileBanner: replaceFirstImage(form.mobileBanner, 'x') }
  // The end isn't among the touched names, so it stays at 17:30:59 though the form says 18:00. An
  // emptied group is sent as 0, since null would leave the conference in it.
  expect(
    buildActivityUpdatePayload(record, changed, new Set(['groupId', 'mobileBanner', 'startTime'])),
  ).toEqual({ ...kept, ...times, startTime: '2027/03/05 08:00:00', groupId: 0, mobileBanner: 'x,b' })
  const days = { ...record, startTime: '2027-03-05', endTime: '2027-03-07' }
  expect(buildActivityUpdatePayload(days, form, new Set())).toMatchObject({
    startTime: '2027/03/05',
    endTime: '2027/03/07',
  })
})

// Each letter is a picture. With "abx" and "x", the "a" gives way and the old "x" goes, so none
// shows twice.
it.each([
  ['abc', 'x', 'xbc'],
  ['abx', 'x', 'xb'],
  ['ab', '', 'b'],
  ['', 'x', 'x'],
])('pictures "%s" with "%s" first: "%s"', (list, image, after) => {
  expect(replaceFirstImage([...list], image).join('')).toBe(after)
})

it("keeps a colleague's new picture, also where another shows twice", () => {
  // Reading the form reduces "a,b,b" to a and b. Merging x,b with a,b,new over that base then
  // keeps both the replaced first picture and the added one.
  const [before, theirs] = ['a,b,b', 'a,b,b,new'].map((mobileBanner) => activityToForm({ mobileBanner }))
  const mine = { ...before!, mobileBanner: replaceFirstImage(before!.mobileBanner, 'x') }
  expect(layOver([before!, mine, theirs!]).mobileBanner.join()).toBe('x,b,new')
})

/**
 * Makes one section per character, where a space stands for a section without a model. The first
 * gets the id "x", as n is 0 there; the payload test below expects null for it.
 */
const templateOf = (name: string, models: string) =>
  toCmsTemplate({
    id: 8,
    name,
    templateCode: 1,
    items: [...models].map((model, n) => ({ id: n || 'x', pid: 0, model: model.trim() })),
  })
const taken = (models: string) =>
  sectionsOfTemplate(templateOf('', models), 'functional')
    .map(({ selected }) => Number(selected))
    .join('')

it('begins with the sections that open something, where a preset wants so', () => {
  // Three sections without a model are all taken, while five such yield just the first. Where some
  // have a model, those are taken: here the first and the fourth.
  expect([taken('   '), taken('a  b  '), taken('     ')]).toEqual(['111', '100100', '10000'])
  const templates = [templateOf('培训', ''), templateOf('线上WEBINAR', ''), templateOf('年会直播', '')]
  // The names come in the order of the presets, so a preset added or moved there changes this
  // list.
  const found = activityBuildPresets.map((preset) => matchTemplateByKeywords(templates, preset)?.name)
  expect(found).toEqual(['年会直播', '年会直播', '培训'])
})

it('makes a new conference, with one picture for phone and PC', () => {
  const sections = sectionsOfTemplate(templateOf('', 'abc'))
  // Leaving out the middle section renumbers the rest: the third keeps its title but moves to
  // position 2.
  sections[1]!.selected = false
  const made = { ...form, logo: [], mobileBanner: ['a'], cmsTemplateId: '8', sections }
  expect(buildQuickCreatePayload(made)).toMatchObject({
    appid: 'wxa',
    banner: 'a',
    logo: undefined,
    cmsTemplateId: '8',
    groupId: '61',
    startTime: '2027/03/05 08:00:00',
    cmsItemIds: ['2'],
    cmsItems: [
      { id: null, title: '板块1', paixu: 1 },
      { id: '2', title: '板块3', paixu: 2 },
    ],
  })
  // The slice holds nothing but the deselected section; an empty list would pass this rule.
  expect(validateQuickCreate({ ...made, sections: sections.slice(1, 2) })).toBe('至少保留一个微官网首页板块')
  expect(buildActivityCreatePayload({ ...makeActivityForm('wxa'), pcBanner: ['p'] })).toMatchObject({
    appid: 'wxa',
    type: '0',
    mobileBanner: 'p',
    pcBanner: 'p',
    groupId: null,
    cmsTemplateId: null,
    accessStatus: 1,
    isHot: 0,
    templateId: '11',
    pcTemplateId: 'academic',
  })
})

it('copies a conference, whose times are only sent when they differ', () => {
  // 99 characters come out as 100: the copy's name grows, but is held to the limit that validation
  // sets.
  const copy = makeActivityCopyForm({ ...record, name: '会'.repeat(99) })
  expect(copy.name).toHaveLength(100)
  expect(needsNewDates(copy)).toBe(false)
  expect(needsNewDates({ ...copy, startTime: day.startTime })).toBe(true)
  expect(validateCopyForm({ ...copy, endTime: day.startTime })).toBe('结束时间必须晚于开始时间')
  // An empty end is accepted once the date range isn't to be adjusted.
  expect(validateCopyForm({ ...copy, endTime: '', adjustDateRange: false })).toBe('')
  expect(validateCopyForm(makeActivityCopyForm())).toBe('请先选择需要复制的源会议')
})

it('belongs to an account that its maker may use', () => {
  // "all" is a view over the accounts and not one of them, so the choice falls to the active
  // account; without a choice, the user's own comes first.
  const known = { selectedAppid: 'all', activeAppid: 'b', userAppid: 'c' }
  expect(resolveFormTenant({ ...known, mayChoose: true })).toEqual({ appid: 'b', locked: false, error: '' })
  expect(resolveFormTenant({ ...known, mayChoose: false })).toMatchObject({ appid: 'c', locked: true })
  expect(resolveFormTenant({ activeAppid: 'ALL', mayChoose: true }).error).toContain('全部公众号')
  // " a " is trimmed and joins "a", whose name survives a later entry without one. "b" is named
  // after its id, and the entry without an id is dropped.
  expect(mergeAccounts([{ appid: 'a', name: '甲' }], [{ appid: ' a ' }, { appid: 'b' }, {}])).toEqual([
    { appid: 'a', name: '甲' },
    { appid: 'b', name: 'b' },
  ])
})
