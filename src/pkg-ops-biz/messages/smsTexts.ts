import { isMobile } from '@/services/format/mobile.ts'
import { freeMobiles, readListLines } from '@/services/format/pastedList.ts'

/** What stands in for placeholders, by their names */
export type SmsValues = Record<string, string>

const smsVarLabels: Record<string, string> = {
  name: '姓名/称呼',
  username: '姓名/账号',
  contact: '联系人',
  code: '验证码/编号',
  activity: '会议名称',
  activityname: '会议名称',
  meeting: '会议名称',
  meetingname: '会议名称',
  title: '标题/名称',
  time: '时间',
  date: '日期',
  place: '地点/会场',
  address: '地址',
  hotel: '酒店名称',
  room: '房间号',
  url: '链接地址',
  link: '链接地址',
  phone: '联系电话',
  mobile: '联系电话',
  signno: '签到号',
  seat: '座位号',
  content: '正文内容',
  remark: '补充说明',
}
export const smsVarLabel = (name: string) => smsVarLabels[name.toLowerCase()] ?? `变量 ${name}`

const placeholder = /\$\{([^}]+)\}/g

export function extractPlaceholderNames(content: string): string[] {
  const names = Array.from(content.matchAll(placeholder), ([, name]) => name!.trim())
  return [...new Set(names.filter(Boolean))]
}
/** As the template writes them: "${name}、${place}" */
export const writtenOut = (names: readonly string[]) => names.map((name) => `\${${name}}`).join('、')

/** Pasted numbers, each once; what is none is counted. */
export function parseRecipientMobiles(text: string) {
  const pieces = readListLines(text).flatMap((line) =>
    freeMobiles(line)
      .split(/[\s,，;；、|]+/)
      .filter(Boolean),
  )
  const mobiles = pieces.filter(isMobile)
  return { valid: [...new Set(mobiles)], invalidCount: pieces.length - mobiles.length }
}

/** A message is charged by the part: 70 characters, or 67 of a longer one. */
export const countSmsParts = (length: number) => (length <= 70 ? Math.min(length, 1) : Math.ceil(length / 67))

interface Draft {
  sign: string
  content: string
  mobiles: readonly string[]
  /** The same for all */
  fixed: SmsValues
  /** People's own values, which come first */
  own: ReadonlyMap<string, SmsValues>
}

/** The texts that go out: the first of them, and what all of them cost. */
export function measureSms({ sign, content, mobiles, fixed, own }: Draft) {
  const write = (values: SmsValues = {}) =>
    `【${sign || '未选签名'}】${content.replace(placeholder, (written, name: string) => {
      const key = name.trim()
      return values[key]?.trim() || fixed[key]?.trim() || written
    })}`
  const common = write()
  const texts = mobiles.map((mobile) => (own.has(mobile) ? write(own.get(mobile)) : common))
  const text = texts[0] ?? common
  const parts = (texts.length ? texts : [common]).map(({ length }) => countSmsParts(length))
  const [least, most] = [Math.min(...parts), Math.max(...parts)]
  return {
    text,
    /** Of one message: "1", or "1~2" */
    parts: least === most ? String(most) : `${least}~${most}`,
    total: texts.length ? parts.reduce((sum, count) => sum + count, 0) : 0,
  }
}
