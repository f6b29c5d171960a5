import { serverDateTime, splitDateTime } from '@/services/format/date.ts'
import { cleanFormId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { normalizeAppid } from '@/services/session.ts'
import { splitCommaList } from '@/services/tables/texts.ts'
import { checkActivitySchedule, defaultActivitySchedule } from './schedule.ts'
import { buildSections, type CmsSection } from './sections.ts'

/** A conference as it is written. Its organiser and contact stand in its settings, which other pages write too. */
export type ActivityForm = ReturnType<typeof activityToForm>

/** Those that a record leaves out have these values. */
const usualFlags = {
  accessStatus: 1,
  isShow: 1,
  isCountdown: 1,
  countdownTemplateId: 1,
  liveNeedApply: 1,
  showApplyNumber: 0,
  applyProxy: 0,
  isHot: 0,
  isIndex: 0,
  templateType: 0,
}
const flagsOf = (record: Row) =>
  Object.fromEntries(
    Object.entries(usualFlags).map(([name, usual]) => [name, toNumberOr(record[name], usual)]),
  ) as typeof usualFlags

export const contactFields = ['association', 'contact', 'mobile'] as const

/** Each once: entries that repeat can't be told apart when a colleague's pictures are merged in. */
const urlsIn = (urls: unknown) => [...new Set(splitCommaList(textOf(urls)))]

export const activityToForm = (record: Row = {}, settings: Row = {}) => ({
  appid: normalizeAppid(record.appid),
  ...textsOf(record, 'code', 'name', 'nameEn', 'startTime', 'endTime', 'provinceName', 'cityName'),
  ...textsOf(record, 'address', 'addressEn', 'background', 'turnurl'),
  ...textsOf(settings, ...contactFields),
  provinceId: cleanFormId(record.provinceId),
  cityId: cleanFormId(record.cityId),
  groupId: cleanFormId(record.groupId),
  configActivityTypeId: cleanFormId(record.configActivityTypeId),
  /** The site may have several pictures of a kind; the form shows the first */
  pcBanner: urlsIn(record.pcBanner),
  mobileBanner: urlsIn(record.mobileBanner),
  logo: urlsIn(record.logo),
  ...flagsOf(record),
  templateId: textOf(record.templateId) || '11',
  pcTemplateId: textOf(record.pcTemplateId) || 'academic',
  /** What a new microsite is made of */
  cmsTemplateId: '',
  sections: [] as CmsSection[],
})

export const makeActivityForm = (appid = ''): ActivityForm =>
  activityToForm({ appid, ...defaultActivitySchedule() })

/** The new picture takes the place of the first; without one, the next moves up. */
export const replaceFirstImage = ([, ...others]: string[], image: string) =>
  image ? [image, ...others.filter((other) => other !== image)] : others

// ---------- What has to be put right first ----------

type Problem = [is: unknown, text: string]

export const nameProblems = (name: string, of = '会议名称'): Problem[] => [
  [!name.trim(), `请输入${of}`],
  [name.trim().length > 100, `${of}长度不能超过 100 个字符`],
]
const placeProblem = ({ provinceId, cityId }: ActivityForm): Problem => [
  !provinceId || !cityId,
  '请选择会议所在省市',
]
const phoneProblem = ({ mobile }: ActivityForm): Problem => [
  mobile.trim() && !/^[\d+\-() ]{5,24}$/.test(mobile.trim()),
  '联系电话格式不正确，请输入有效手机号或座机号',
]
function scheduleProblem(form: ActivityForm, record?: Row): Problem {
  const isKept =
    record && form.startTime === textOf(record.startTime) && form.endTime === textOf(record.endTime)
  const { error } = checkActivitySchedule(form)
  return [!isKept && error, error]
}

/** `record`: the conference that is edited. Times that it has already may stay as they are. */
export function validateActivityForm(form: ActivityForm, record?: Row): string {
  const [code, link] = [form.code.trim(), form.turnurl.trim()]
  return firstProblem([
    ...nameProblems(form.name),
    [!code, '会议编号不能为空（可点右侧随机生成）'],
    [!/^[^\s\u4e00-\u9fa5]{3,20}$/.test(code), '会议编号需为 3~20 位非中文字符且不含空格'],
    scheduleProblem(form, record),
    placeProblem(form),
    phoneProblem(form),
    [link && !/^https?:\/\/\S+$/i.test(link), '第三方跳转链接需以 http:// 或 https:// 开头'],
  ])
}

/** A quick one gets its code from the backend. */
export const validateQuickCreate = (form: ActivityForm): string =>
  firstProblem([
    ...nameProblems(form.name),
    scheduleProblem(form),
    placeProblem(form),
    [form.sections.length && !form.sections.some(({ selected }) => selected), '至少保留一个微官网首页板块'],
    phoneProblem(form),
  ])

// ---------- What is sent ----------

/** A day without a time stays one. */
function slashed(sent: unknown): string {
  const { date, time } = splitDateTime(textOf(sent))
  return date && !time ? date.replaceAll('-', '/') : serverDateTime(textOf(sent), '/')
}

/** The form's fields as the record has them */
const toRecord = (form: ActivityForm) => ({
  ...textsOf(form, 'code', 'name', 'nameEn', 'provinceId', 'cityId', 'address', 'addressEn'),
  startTime: slashed(form.startTime),
  endTime: slashed(form.endTime),
  pcBanner: form.pcBanner.join(),
  mobileBanner: form.mobileBanner.join(),
  logo: form.logo.join(),
  ...textsOf(form, 'background', 'templateId', 'pcTemplateId', 'turnurl'),
  ...flagsOf(form),
  groupId: form.groupId || null,
  configActivityTypeId: form.configActivityTypeId || null,
})

export function buildActivityCreatePayload(form: ActivityForm) {
  const { pcBanner, mobileBanner, ...record } = toRecord(form)
  return {
    ...record,
    appid: form.appid,
    type: '0',
    cmsTemplateId: form.cmsTemplateId || null,
    pcBanner: pcBanner || mobileBanner,
    mobileBanner: mobileBanner || pcBanner,
  }
}

export function buildQuickCreatePayload(form: ActivityForm) {
  const { name, startTime, endTime, provinceId, cityId, address, ...record } = toRecord(form)
  const { logo, templateId, pcTemplateId, groupId } = record
  return {
    appid: form.appid,
    name,
    startTime,
    endTime,
    provinceId,
    cityId,
    address,
    banner: record.mobileBanner || record.pcBanner,
    logo: logo || undefined,
    templateId,
    pcTemplateId,
    cmsTemplateId: form.cmsTemplateId || null,
    groupId,
    ...(form.cmsTemplateId && buildSections(form.sections)),
  }
}

/** The detail carries these for display only. */
const activityUpdateStrippedFields = [
  'appFileList',
  'fileList',
  'logoList',
  'activityRoleEntities',
  'provinceName',
  'cityName',
  'clientName',
  'groupName',
  'groupColor',
]

/** An update replaces the whole record: what was touched is laid over it, everything else goes back as it came. */
export function buildActivityUpdatePayload(
  record: Row,
  form: ActivityForm,
  touched: ReadonlySet<string>,
): Row {
  const kept = Object.entries(record).filter(([name]) => !activityUpdateStrippedFields.includes(name))
  const changed = Object.entries(toRecord(form)).filter(([name]) => touched.has(name))
  const sent: Row = Object.fromEntries([...kept, ...changed])
  return {
    ...sent,
    startTime: slashed(sent.startTime),
    endTime: slashed(sent.endTime),
    ...(touched.has('groupId') && { groupId: form.groupId || 0 }), // null would leave it in its group
  }
}
