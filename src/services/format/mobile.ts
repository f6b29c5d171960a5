/** A mobile number of mainland China. */
export const isMobile = (text: string) => /^1[3-9]\d{9}$/.test(text.trim())

/**
 * Pasted numbers as `isMobile` wants them: 「+86 138 0000-0001」 is one, too. Call it before a text is split at its
 * blanks. Line ends and tabs part one number from the next.
 */
export const compactMobiles = (text: string) =>
  text
    .replace(/[\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069]/g, '') // invisible: contacts and chats add them
    .replace(/[０-９]{3,}/g, (digits) => digits.normalize('NFKC'))
    .replace(
      /(?<!\d)(?:(?:[+＋]|00)?(?:86|８６)[ \xa0\u3000-]{0,2})?(1[3-9]\d)[ \xa0\u3000-]?(\d{4})[ \xa0\u3000-]?(\d{4})(?!\d)/g,
      '$1$2$3',
    )

/** What stands in a field for one number */
export const readMobile = (typed: string) => compactMobiles(typed).trim()

/** 「3、」, 「3）」, 「（3）」 or 「③」 with all signs up to the next word; no part of 「301医院」 or 「852-98765432」 */
const lineNumber = /^\p{Ps}?\s*(?:\p{No}|\p{Nd}{1,3}(?![\p{L}\p{N}]|-\d{1,10}\b))[^\p{L}\p{N}\p{Ps}]*/u
/** One line of a pasted list, its mobile as `isMobile` wants it, without the number that only counts the line */
export const readListLine = (line: string) => compactMobiles(line).trim().replace(lineNumber, '')
export const readListLines = (text: string) => text.split('\n').map(readListLine)

/** A number that a phone can dial, empty for none; a comma waits before the extension. */
export const normalizeTelNumber = (text?: string | null) =>
  (text ?? '')
    .normalize('NFKC')
    .trim()
    .replace(/^.*\*{2}.*$/, '') // masked
    .replace(/^tel:/i, '')
    .replace(/[—–]/g, '-')
    .replace('转', ',')
    .replace(/[^\d+*#,-]/g, '')
