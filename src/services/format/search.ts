/** How names are compared: 「wang wei」 is Wang Wei, 「jose」 José, and 「张三」 张 三. */
export const plain = (text: unknown) =>
  String(text ?? '')
    .normalize('NFKD') // full width, and accents by themselves
    .replace(/[\p{M}\s]/gu, '')
    .toLowerCase()

/** What searches look through. Where each letter asks for it anew, it's kept. */
export const toWords = (...texts: unknown[]) => texts.map(plain).join('\n')

/** Whether these words hold what was searched for; where a blank was typed, also one after the other: 「张三 138…」 */
export function wordsHold(words: string, searched: string) {
  const part = plain(searched)
  return words.includes(part) || (/\S\s+\S/.test(searched) && words.replaceAll('\n', '').includes(part))
}

/** Whether somebody's name, number or unit holds what was searched for; an empty search finds everybody. */
export const finds = (searched: string | undefined, ...texts: unknown[]) =>
  !searched?.trim() || wordsHold(toWords(...texts), searched)
