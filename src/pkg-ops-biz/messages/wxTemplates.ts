/*
 * Takes a WeChat message template from its stored record to a push that can be sent, and reads the
 * log of earlier pushes back for display. The record is first normalised; its text and kept data
 * then give the fields to fill in, which the preview, the check and the request body share. The
 * body builder checks nothing itself, so wrongInWxPush has to return an empty string before
 * wxPushBody is used. Log entries take a separate path, in which data of several shapes ends up as
 * short label and value pairs.
 */
import { normalizeId } from '@/services/format/id.ts'
import { listOf, recordOf, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

/** A value with its colour, as WeChat shows it */
interface WxTemplateField {
  name: string
  value: string
  color: string
}
const USUAL_COLOR = '#173177'

/** The names between "{{" and ".DATA}}", each once */
const extractWxTemplateFields = (content: string) => [
  ...new Set(Array.from(content.matchAll(/\{\{(\w+)\.DATA\}\}/g), ([, name]) => name!)),
]

/**
 * A record without a status counts as active, whereas null, 0 or "0" makes it inactive.
 */
export const toWxTemplate = (row: Row) => ({
  ...textsOf(row, 'templateId', 'name', 'content', 'url'),
  id: normalizeId(row.id),
  title: textOf(row.title) || textOf(row.name) || '未命名模板',
  data: row.data,
  miniprogram: recordOf(row.miniprogram),
  active: row.status === undefined || Number(row.status ?? 0) !== 0,
})
export type WxMsgTemplate = ReturnType<typeof toWxTemplate>

/**
 * Placeholders in the text decide; the length of the data counts only when the text has none.
 */
export const countWxFields = ({ content, data }: WxMsgTemplate) =>
  extractWxTemplateFields(content).length || (Array.isArray(data) ? data.length : 0)

/** The fields of the text in their order, then what else is kept; with the values that were used before. */
export function buildWxTemplateFields({ content, data }: Pick<WxMsgTemplate, 'content' | 'data'>) {
  const kept = new Map<string, WxTemplateField>()
  for (const row of rowsOf(listOf(data))) {
    const { name, color } = textsOf(recordOf(row), 'name', 'color')
    // A name that comes twice keeps its first place but takes the later value. A value of 0
    // survives as "0", since just null and undefined become empty.
    if (name) kept.set(name, { name, value: String(row.value ?? ''), color: color || USUAL_COLOR })
  }
  // With {{first.DATA}} and {{time.DATA}} in the text, and time and remark in the data, the order
  // is first, time, remark; first starts empty in the usual colour.
  const names = new Set([...extractWxTemplateFields(content), ...kept.keys()])
  return [...names].map((name) => kept.get(name) ?? { name, value: '', color: USUAL_COLOR })
}

/**
 * An unfilled field leaves its placeholder visible. The replacement is a function so that "$&" or
 * "$1" in a value is inserted literally.
 */
export const renderWxTemplatePreview = (content: string, fields: readonly WxTemplateField[]) =>
  fields.reduce(
    (text, { name, value }) =>
      value.trim() ? text.replaceAll(`{{${name}.DATA}}`, () => value.trim()) : text,
    content,
  )

/** Where a tap on the message leads: a page, or a page of a mini-program */
interface WxPush {
  fields: WxTemplateField[]
  url: string
  miniAppid: string
  miniPath: string
}

/** The first thing that has to be put right, in words */
export function wrongInWxPush({ fields, miniAppid, miniPath }: WxPush): string {
  if (!fields.length) return '当前模板缺少可填充的消息字段，请先在微信公众平台核对模板正文'
  const empty = fields.find(({ value }) => !value.trim())
  if (empty) return `请填写模板字段「${empty.name}」的发送内容`
  // True when exactly one of the two is filled; both empty means there is no mini-program to open.
  const isHalf = !miniAppid.trim() !== !miniPath.trim()
  return isHalf ? '跳转小程序时，小程序 AppID 与页面路径需成对填写' : ''
}

/**
 * The AppID alone decides whether a mini-program is sent; a blank url becomes undefined, which
 * JSON leaves out.
 */
export const wxPushBody = ({ fields, url, miniAppid, miniPath }: WxPush) => ({
  url: url.trim() || undefined,
  miniprogram: miniAppid.trim() ? { appid: miniAppid.trim(), pagePath: miniPath.trim() } : undefined,
  data: fields.map((field) => ({ ...field, value: field.value.trim() })),
})

// ---------- What was pushed ----------

const MOST_LINES = 6
const LONGEST = 120

/** An entry's `value`, or the entry itself where it's plain */
function valueOf(entry: unknown) {
  if (typeof entry !== 'object' || entry === null) return textOf(entry)
  return 'value' in entry ? textOf(entry.value) : ''
}

export function parseTemplateLogFields(data: unknown): { label: string; value: string }[] {
  if (!data) return []
  if (typeof data === 'string') {
    try {
      // Parsed data may be text once more, so data that was encoded twice is unwrapped by another
      // round.
      return parseTemplateLogFields(JSON.parse(data))
    } catch {
      return data.trim() ? [{ label: '内容', value: data.trim().slice(0, LONGEST) }] : []
    }
  }
  const lines = Array.isArray(data)
    ? rowsOf(data)
        .map(recordOf)
        .map((row) => ({ label: textOf(row.name) || textOf(row.key) || '字段', value: textOf(row.value) }))
    : Object.entries(recordOf(data)).map(([label, entry]) => ({ label, value: valueOf(entry) }))
  // Blank values go first, so they don't use up any of the six places.
  return lines.filter(({ value }) => value).slice(0, MOST_LINES)
}

export function toPushLog(row: Row) {
  const texts = textsOf(row, 'touser', 'templateId', 'sendTime', 'sendResult')
  const result = texts.sendResult.toLowerCase()
  // No result at all counts as arrived. Otherwise "发送成功" does, and "未成功" or "不成功" doesn't.
  return {
    ...texts,
    id: normalizeId(row.logId ?? row.id) || `${texts.touser}_${texts.sendTime}`,
    arrived:
      ['', 'success', 'ok'].includes(result) || (result.includes('成功') && !/[未不]成功/.test(result)),
    fields: parseTemplateLogFields(row.data),
  }
}
export type PushLog = ReturnType<typeof toPushLog>

export const shortenOpenId = (id: string) =>
  id.length > 14 ? `${id.slice(0, 6)}...${id.slice(-6)}` : id || '-'
