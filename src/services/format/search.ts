/** How names are compared: 「wang wei」 is Wang Wei, 「jose」 José, and 「张三」 张 三. */
export const plain = (text: unknown) =>
  String(text ?? '')
    .normalize('NFKD') // full width, and accents by themselves
    .replace(/[\p{M}\s]/gu, '')
    .toLowerCase()

/** Whether somebody's name, number or unit holds what was searched for; an empty search finds everybody. */
export function finds(searched: string | undefined, ...texts: unknown[]) {
  const part = plain(searched)
  return !part || texts.some((text) => plain(text).includes(part))
}
