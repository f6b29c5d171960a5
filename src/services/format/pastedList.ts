import { compactMobiles } from './mobile.ts'

// Lists of people as offices paste them, a person a line: out of a chat, a spreadsheet, a letter

/** A spreadsheet's cell in quotes may go on over several lines. */
const quotedCell = /(?<=^|[\t\n])"((?:[^"\t]|"")*)"(?=[\t\r\n]|$)/g
const withoutQuotes = (_: string, cell: string) => cell.replaceAll('""', '"').replace(/\s+/g, ' ')
export const listLines = (text: string) =>
  (text.includes('\t') ? text.replace(quotedCell, withoutQuotes) : text).split('\n')

const beforeMobile = /(?=\s*1[3-9]\d{9}(?!\d))/.source
const countsLines = [
  '\\p{No}', // ③
  '\\p{Nd}{1,3}(?![\\p{L}\\p{N}]|-\\d{1,10}\\b)', // 「3、」, 「3）」 or 「（3）」; no part of 「301医院」 or 「852-98765432」
  `0\\d{3}(?=[^\\p{L}\\p{N}]{1,3}(?:\\p{L}|${beforeMobile}))`, // 「0003 张三」, but not 「0351 7654321」
].join('|')
/** With all signs up to the next word */
const lineNumber = new RegExp(`^\\p{Ps}?\\s*(?:${countsLines})[^\\p{L}\\p{N}\\p{Ps}]*`, 'u')
const labels = new RegExp(
  [
    // 姓名：张三 手机号码：138…
    '(?<![\\p{L}\\p{N}])(?:姓名|名字|(?:联系|手机|电话)\\p{Script=Han}{0,2}|单位|医院|科室|职务|职称|邮箱|tel|mobile)[：:]',
    `(?:联系|手机|电话|微信|方式|号码|同号){1,3}号?${beforeMobile}`, // 张三电话138…
    `(?<![\\p{L}\\p{N}-])(?:tel|mobile)\\.?${beforeMobile}`,
  ].join('|'),
  'giu',
)
/**
 * What joins the number joins all words: 「张三+云杉医院+138…」. Each case begins with the sign: looking back from every
 * letter, a line of thousands takes seconds.
 */
const joint = new RegExp(
  [
    `[-：:]${beforeMobile}(?<=[\\p{L}\\p{N}\\p{Pe}].)`, // 张三-138…, 张三：138…
    `[+＋]${beforeMobile}(?<=[\\p{Script=Han}\\p{N}\\p{Pe}].)`, // 张三+138…; but Ann Lee+1415… is from abroad
    `[+＋]${beforeMobile}(?<=[+＋](?=\\p{L}).{0,80}\\p{L}.)`, // Amy+Pfizer+138…
    '[-+＋：:](?=\\p{L})(?<=(?<!\\d)1[3-9]\\d{9}.)', // 138…-张三
  ].join('|'),
  'u',
)

/** One line, its mobile as `isMobile` wants it, without labels, joints and the number that only counts the line */
export function readListLine(text: string) {
  const line = compactMobiles(text).trim().replace(lineNumber, '').replace(labels, '  ').trim()
  const [sign] = joint.exec(line) ?? []
  return sign ? line.replaceAll(sign, '  ') : line
}
/** Those that name somebody */
export const readListLines = (text: string) =>
  listLines(text)
    .map(readListLine)
    .filter((line) => !isHeading(line))

/** No part of a number from abroad, or of an e-mail address */
const mainlandMobile = /(?<![\d+＋])1[3-9]\d{9}(?![\d@])/
export const findMobile = (line: string) => mainlandMobile.exec(line)?.[0]

const anyMobile = `(?:${mainlandMobile.source}|(?<!\\d)(?:[+＋]|00)\\d{9,})`
const beside = '[^\\p{Ps}\\p{Pe}]{0,30}'
const inBracketsOfItsOwn = new RegExp(`\\p{Ps}(${beside}${anyMobile}${beside})\\p{Pe}`, 'gu')
const withSigns = new RegExp(`[^\\p{L}\\p{N}\\p{Pe}\\p{Pf}"\\s+＋]{0,3}(${anyMobile})`, 'gu')
/** What is written against a number parts from it: 「张三138…（带家属）」, 「张三（138…）」 */
export const freeMobiles = (line: string) =>
  line.replace(inBracketsOfItsOwn, ' $1 ').replace(withSigns, ' $1 ')
/** Also +852 9876 5432 */
export const numberLike = /\d{7}|[+＋]\d(?:[ ()-]*\d){6}/

/** 「#接龙」 with its 「例 张三 138…」, or 「姓名 手机 单位」 */
export const isHeading = (line: string) =>
  /^(?:#?接龙|示?例[\s：:])/.test(line) ||
  (/姓名|参会人/.test(line) && /手机|电话|联系方式/.test(line) && !numberLike.test(compactMobiles(line)))

const sign = /(?![男女])\p{Script=Han}(?!\S)/u.source
/** A blank in brackets parts no words. */
const inBrackets = /[（(][^（）()\d]*[）)]/.source
const foreign = String.raw`(?:&|(?!\p{Script=Han})\p{L}(?:${inBrackets}|[^\s\d@（()）\p{Script=Han}])*)(?!\S)`
const words = new RegExp(
  [
    `${sign}\\s+${sign}`, // 张 三
    `${foreign}(?: (?:\\d{1,3} )?${foreign})*`, // Maria da Silva, Shanghai No. 3 Hospital
    '[+＋]\\d{1,3}(?: +\\(?\\d[\\d()-]{0,9}(?!\\S))+', // +852 9876 5432, but no mobile behind it
    `(?:${inBrackets}|\\S)+`, // 张三(Zhang San)
  ].join('|'),
  'gu',
)

/** What stands in a line, but for 「•」 and 「-」. Names and numbers from abroad keep the blanks that are theirs. */
export const readWords = (line: string): string[] =>
  line
    .split(/[\t,，、|｜/／；;]/)
    .flatMap((piece) => piece.match(words) ?? [])
    .filter((word) => /[\p{L}\p{N}]/u.test(word))
