/** A mobile number of mainland China. */
export const isMobile = (text: string) => /^1[3-9]\d{9}$/.test(text.trim())

/** Contacts, chats and web pages add signs that nobody sees, or blanks of another kind: a name would be another one. */
export const dropInvisible = (text: string) =>
  text.replace(/[\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g, '').replaceAll('\xa0', ' ')

const codeOfChina = '(?:[+＋]|00)?(?:86|８６)'
const mobileWithGaps = new RegExp(
  [
    `(?<!\\d)(?:(?:${codeOfChina}|[+＋]?[(（]${codeOfChina}[)）])[ \\u3000-]{0,2})?`,
    '(1[3-9]\\d)[ \\u3000-]?(\\d{4})[ \\u3000-]?(\\d{4})(?!\\d)',
  ].join(''),
  'g',
)

/** Only there mobiles may look like those of the mainland: 「+12 138…」 is a guest who brings twelve. */
const german = '49(?=[\\D0]{1,6}1[5-7])'
const countries = `(?:${german}|52|55(?=[\\D0]{1,6}1\\d9))`
const codeOfAbroad = [
  `[+＋]${countries}(?<![\\p{Script=Han}\\d].{3}(?=[)）/／]))`, // but 「餐费+55/139…」 is an amount
  `(?!^.*\\p{Script=Han})\\b00${countries}(?! )`, // 「0049 151…」 or 「0049-151… 张三」 may be a row's number
  `(?<=\\p{Script=Latin}[.,:;) \\t]{1,2})00${german}`, // Hans Müller 0049 151…
].join('|')
const mobileAbroad = new RegExp(
  `(?:[(（](?=.{3,4}[)）]))?(${codeOfAbroad})(?:[ \\u3000)）/／.–-]|\\(?0\\)?){1,4}(?=1[3-9]\\d{9}(?!\\d))`,
  'gmu',
)

/**
 * Pasted numbers as `isMobile` wants them: 「+86 138 0000-0001」 is one, too. Call it before a text is split at its
 * blanks. Line ends and tabs part one number from the next.
 */
export const compactMobiles = (text: string) =>
  dropInvisible(text)
    .replace(/[０-９]{3,}/g, (digits) => digits.normalize('NFKC'))
    .replace(mobileWithGaps, '$1$2$3')
    .replace(mobileAbroad, '$1') // +49 15112345678 is no 15112345678

/** What stands in a field for one number */
export const readMobile = (typed: string) => compactMobiles(typed).trim()

/** Between two numbers in one field: 「13900010042/13900010043」, 「手机13900010042 办公010-88886666」 */
const nextNumber =
  /[/、;|\n]|(?![转分机])\p{L}|(?<=\d{4})[\s,]+(?=1[3-9]\d[ -]?\d{4}[ -]?\d{4}(?!\d)|0\d{2,3}-)/u
const firstNumber = (text: string) =>
  text.split(nextNumber).find((piece) => piece.replace(/\D/g, '').length >= 7) ?? text

/** A number that a phone can dial, of several the first, empty for none; a comma waits before the extension. */
export const normalizeTelNumber = (text?: string | null) =>
  firstNumber((text ?? '').normalize('NFKC'))
    .trim()
    .replace(/^.*\*{2}.*$/, '') // masked
    .replace(/[—–]/g, '-')
    .replace(/转?分机|转/, ',')
    .replace(/[^\d+*#,-]/g, '')
