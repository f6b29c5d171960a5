import { compactMobiles } from './mobile.ts'

// Lists of people as offices paste them, a person a line: out of a chat, a spreadsheet, a letter

/** A spreadsheet's cell in quotes may go on over several lines. */
const quotedCell = /(?<=^|[\t\n])"((?:[^"\t]|"")*)"(?=[\t\r\n]|$)/g
const withoutQuotes = (_: string, cell: string) => cell.replaceAll('""', '"').replace(/\s+/g, ' ')
export const listLines = (text: string) =>
  (text.includes('\t') ? text.replace(quotedCell, withoutQuotes) : text).split('\n')

/** 「3、」, 「3）」, 「（3）」 or 「③」 with all signs up to the next word; no part of 「301医院」 or 「852-98765432」 */
const lineNumber = /^\p{Ps}?\s*(?:\p{No}|\p{Nd}{1,3}(?![\p{L}\p{N}]|-\d{1,10}\b))[^\p{L}\p{N}\p{Ps}]*/u
/** One line, its mobile as `isMobile` wants it, without the number that only counts the line */
export const readListLine = (line: string) => compactMobiles(line).trim().replace(lineNumber, '')
export const readListLines = (text: string) => listLines(text).map(readListLine)

/** A mobile of the mainland; behind another country's code, the same digits are somebody else's. */
export const mainlandMobile = /(?<!\d|[+＋](?:\d{2,3}[ -]?)?)1[3-9]\d{9}(?!\d)/

/** 「姓名 手机 单位」 */
export const isColumnTitles = (line: string) =>
  /姓名|参会人/.test(line) && /手机|电话|联系方式/.test(line) && !mainlandMobile.test(compactMobiles(line))

const sign = /(?![男女])\p{Script=Han}(?!\S)/u.source
const foreign = /(?:&|(?!\p{Script=Han})\p{L}[^\s\d@\p{Script=Han}]*)(?!\S)/u.source
const words = new RegExp(
  [
    `${sign}\\s+${sign}`, // 张 三
    `${foreign}(?: (?:\\d{1,3} )?${foreign})*`, // Maria da Silva, Shanghai No. 3 Hospital
    '[+＋]\\d{2,3} \\d{11}(?!\\S)', // +49 15112345678
    '[+＋]\\d{1,3}(?: +\\(?\\d[\\d()-]{0,9}(?!\\S))+', // +852 9876 5432, but no mobile behind it
    '\\S+',
  ].join('|'),
  'gu',
)

/** What stands in a line. Names keep the blanks that are theirs, and so do numbers from abroad. */
export const readWords = (line: string): string[] =>
  line.split(/[\t,，、|｜/；;]/).flatMap((piece) => piece.match(words) ?? [])
