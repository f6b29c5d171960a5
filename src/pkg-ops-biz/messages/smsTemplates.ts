/*
 * Takes an SMS template from draft to request body, and its row from the service back to something
 * that can be shown. `wrongInTemplate` gives the first complaint about a draft, or an empty text
 * if there is none. `templateBody` then pairs the variables in the text with rule types, chosen or
 * guessed, but checks nothing itself, so the check has to come first. Both trim what they read and
 * leave the draft as it was. Audit states and lengths are worked out apart from the draft, by
 * functions that keep no state.
 */
import { normalizeId } from '@/services/format/id.ts'
import type { Lamp } from '@/services/format/labels.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { countSmsParts } from './smsTexts.ts'

/** What the provider wants to know of each variable */
export const smsTemplateVarRules = [
  { value: 'name', label: '个人姓名' },
  { value: 'unit_name', label: '企业/单位名称' },
  { value: 'time', label: '时间/日期' },
  { value: 'address', label: '地点/会场/酒店' },
  { value: 'money', label: '金额/费用' },
  { value: 'phone_number2', label: '电话号码' },
  { value: 'numberCaptcha', label: '验证码纯数字' },
  { value: 'characterWithNumber2', label: '验证码字母数字' },
  { value: 'user_nick', label: '用户昵称' },
  { value: 'other_number2', label: '其他编号' },
  { value: 'link_param', label: '链接参数' },
  { value: 'email_address', label: '邮箱地址' },
  { value: 'pick_up_code', label: '取件码/签到码' },
  { value: 'tracking_number', label: '快递单号' },
  { value: 'license_plate_number', label: '车牌号' },
  { value: 'others', label: '其他文本' },
]

/** The variables that the provider accepts: a letter, then up to 29 letters, digits and underscores */
export const extractTemplateVars = (text: string) => [
  ...new Set(Array.from(text.matchAll(/\$\{([a-z]\w{0,29})\}/gi), ([, name]) => name!)),
]

/**
 * The first match wins, so the order decides for names that fit several patterns: "phoneCode"
 * becomes `phone_number2`, because the phone line stands before the one for codes. The patterns
 * are in lower case, as `guessTemplateVarRule` lowers the name before it tests them. "contact",
 * "guest" and "expert" count as names only as the whole word.
 */
const guesses: [RegExp, string][] = [
  [/^(contact|guest|expert)$|name/, 'name'],
  [/time|date|start|end|schedule/, 'time'],
  [/money|amount|fee|price|pay/, 'money'],
  [/address|place|hotel|venue|room/, 'address'],
  [/unit|company|hospital|org/, 'unit_name'],
  [/phone|mobile|tel/, 'phone_number2'],
  [/code|captcha/, 'numberCaptcha'],
]
export const guessTemplateVarRule = (name: string) =>
  guesses.find(([pattern]) => pattern.test(name.toLowerCase()))?.[1] ?? 'others'

const MOST = 8
/**
 * Has no `g` flag, so `test` keeps no position between calls and one expression can serve for all
 * signs.
 */
const allowed = /[\da-zA-Z\u4e00-\u9fff.,:;!?+\-*/=%()~_"'&#${}@ \t\r\n，。、；：！？“”‘’（）《》—…￥～－／]/u

/** Signs that the provider refuses, each once */
export function findForbiddenSmsChars(text: string): string[] {
  // Spreading splits by code points, so an emoji stays one sign and isn't reported as two broken
  // halves.
  const signs = [...text.replace(/\$\{\w+\}/g, '')]
  // Repeats go before the cut: the limit counts different signs, in the order of their first
  // appearance.
  return [...new Set(signs.filter((sign) => !allowed.test(sign)))].slice(0, MOST)
}

const PASSED: Lamp = { label: '已通过', tone: 'ok' }
const REJECTED: Lamp = { label: '已驳回', tone: 'danger' }
export const PENDING: Lamp = { label: '审核中', tone: 'warn' }
/**
 * Keys are in upper case because the lookup raises the status first. Numbers work too, since 1 and
 * "1" are the same key. `REJECTED` is key and lamp in one. A status that isn't listed falls back
 * to `PENDING`.
 */
const auditStates: Record<string, Lamp> = {
  AUDIT_STATE_PASS: PASSED,
  1: PASSED,
  PASS: PASSED,
  SUCCESS: PASSED,
  AUDIT_STATE_NOT_PASS: REJECTED,
  2: REJECTED,
  FAIL: REJECTED,
  REJECTED,
}
export const resolveTemplateAuditState = (status: unknown) =>
  auditStates[textOf(status).toUpperCase()] ?? PENDING

export const toApplication = (row: Row) => ({
  ...textsOf(
    row,
    'signName',
    'templateCode',
    'templateName',
    'templateContent',
    'rejectInfo',
    'lastSyncTime',
  ),
  id: normalizeId(row.id),
  audit: resolveTemplateAuditState(row.auditStatus),
})
export type SmsTemplateApplication = ReturnType<typeof toApplication>

/**
 * The brackets around the sign count as text, but aren't added twice. The sign "云杉" takes 4, so 66
 * characters of content make 70 and one part, while 67 make 71 and two. Without content there are
 * 0 parts, though `totalLen` still holds the sign.
 */
export function measureSmsTemplateLength(sign: string, content: string) {
  const name = sign.trim()
  const { length } = !name || /^【.*】$/.test(name) ? name : `【${name}】`
  const totalLen = length + content.length
  return { totalLen, parts: content ? countSmsParts(totalLen) : 0 }
}

// ---------- A new one ----------

export interface TemplateDraft {
  /** 1 notice, 0 verification code, 2 promotion */
  templateType: number
  relatedSignName: string
  templateName: string
  templateContent: string
  /** As chosen; those of other variables are guessed */
  rules: Record<string, string>
  applySceneContent: string
}
/**
 * An empty choice counts as none, so the guess takes over.
 */
export const ruleOf = ({ rules }: TemplateDraft, name: string) => rules[name] || guessTemplateVarRule(name)

const LONGEST_NAME = 30

/** The first thing that has to be put right, in words */
export function wrongInTemplate(draft: TemplateDraft): string {
  const name = draft.templateName.trim()
  const content = draft.templateContent.trim()
  if (!draft.relatedSignName.trim()) return '请选择关联短信签名'
  if (!name) return '请填写模板名称'
  // Exactly 30 characters still pass.
  if (name.length > LONGEST_NAME) return `模板名称不能超过 ${LONGEST_NAME} 字`
  if (!content) return '请填写短信模板正文内容'
  const forbidden = findForbiddenSmsChars(content)
  return forbidden.length ? `模板正文含阿里云禁用符号（${forbidden.join('、')}），请清除后再提交` : ''
}

export function templateBody(draft: TemplateDraft) {
  const templateContent = draft.templateContent.trim()
  // Walks the variables of the text, not the chosen rules, so a rule left over from a variable
  // that was since deleted isn't sent.
  const rules = extractTemplateVars(templateContent).map((name) => [name, ruleOf(draft, name)])
  // Without variables `templateRule` is an empty text, not "{}". A scene description over 500
  // characters is cut without a word to the user.
  return {
    templateType: draft.templateType,
    relatedSignName: draft.relatedSignName.trim(),
    templateName: draft.templateName.trim(),
    templateContent,
    templateRule: rules.length ? JSON.stringify(Object.fromEntries(rules)) : '',
    applySceneContent: draft.applySceneContent.trim().slice(0, 500),
  }
}
