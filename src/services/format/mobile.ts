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

/** Only there mobiles may look like those of the mainland, and these do: 「+12 138…」 is a guest who brings twelve */
const alike: Record<string, RegExp> = { 49: /^1[5-7]/, 52: /^1/, 55: /^1\d9/ }
const behindCode =
  /(?:[(（](?=.{3,4}[)）]))?([+＋]|\b00)(49|52|55)((?:[ \u3000)）/／.–-]|\(?0\)?){1,4})(1[3-9]\d{9})(?!\d)/g

/** In a line, a number behind another country's code is written against it: it's nobody's on the mainland. */
const joinForeign = (line: string) =>
  line.replace(
    behindCode,
    (found, plus: string, country: string, joint: string, mobile: string, start: number) => {
      const before = line.slice(Math.max(0, start - 3), start) + found.slice(0, found.indexOf(plus))
      const isAmount = /[\p{Script=Han}\d]$/u.test(before) && /^[)）/／]/.test(joint) // 餐费+55/139…
      const countsLine = !before && /\p{Script=Han}/u.test(line) // 0049-151… 张三
      const isOfLatinName = /\p{Script=Latin}[.,:;) \t]{1,2}$/u.test(before) // Hans Müller 0049 151…
      const isCode = plus === '00' ? !countsLine && (isOfLatinName || !joint.startsWith(' ')) : !isAmount
      return isCode && alike[country]!.test(mobile) ? plus + country + mobile : found
    },
  )

/**
 * Pasted numbers as `isMobile` wants them: 「+86 138 0000-0001」 is one, too. Call it before a text is split at its
 * blanks. Line ends and tabs part one number from the next.
 */
export const compactMobiles = (text: string) =>
  dropInvisible(text)
    .replace(/[０-９]{3,}/g, (digits) => digits.normalize('NFKC'))
    .replace(mobileWithGaps, '$1$2$3')
    .replace(/.+/g, joinForeign)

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
