/** As the backend or a form gives it */
type Figure = number | string | null | undefined

/** The number, also out of a text; the fall-back for what is none, or absent. */
export function toNumberOr<T = number>(value: unknown, fallback: T): number | T {
  const absent = value === null || value === undefined || String(value).trim() === ''
  const number = absent ? NaN : Number(value)
  return Number.isFinite(number) ? number : fallback
}

const inThousands = /^-?[1-9]\d{0,2}(,\d{3})+(?![\d,])/

/**
 * What was typed into a field, or pasted as the console writes it ("-¥3,600.00"): null when it is empty, NaN when it is no
 * number, or no whole one where that is asked.
 */
export function readNumber(text: string, { whole = false } = {}): number | null {
  const typed = text.trim().replace(/[０-９．，－￥]/g, (sign) => sign.normalize('NFKC'))
  if (!typed) return null
  const plain = typed
    .replace(/^(-?)¥\s*/, '$1')
    .replace(inThousands, (thousands) => thousands.replaceAll(',', ''))
  return (whole ? /^-?\d+$/ : /^-?(\d+\.?\d*|\.\d+)$/).test(plain) ? Number(plain) : NaN
}

/** The whole number that a typed text begins with: "2,000", "12 家". 0 for none, and for what is below 0 */
export const readCount = (text: string) => Math.max(0, parseInt(text.replace(/[,，]/g, ''), 10) || 0)

/** A typed amount in yuan, to the cent; NaN for none */
export const readYuan = (text: string) => round2(readNumber(text) ?? NaN)

export const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/** A whole number within its limits; the fall-back for what is none. An empty one counts as 0. */
export function clampInt(value: unknown, least: number, most: number, fallback: number): number {
  const number = Math.round(Number(value))
  return Number.isFinite(number) ? clamp(number, least, most) : fallback
}

/** Halves go up; 1.005 is one, though the computer holds a little less. */
export function round(value: number, decimals = 0): number {
  const scale = 10 ** decimals
  return Math.round(value * scale * (1 + Number.EPSILON)) / scale
}

/** Money in yuan, to the cent */
export const round2 = (value: number) => round(value, 2)

/** From 0 to 100, and 100 only when nothing is missing */
export function percentOf(part: Figure, whole: Figure, decimals = 0): number {
  const [some, all] = [toNumberOr(part, 0), toNumberOr(whole, 0)]
  if (all <= 0) return 0
  const most = round2(all - some) > 0 ? 100 - 10 ** -decimals : 100
  return clamp(round((100 * some) / all, decimals), 0, most)
}

const written = (least: number, most: number, useGrouping = true) => {
  const format = new Intl.NumberFormat('en-US', {
    minimumFractionDigits: least,
    maximumFractionDigits: most,
    useGrouping,
  })
  // "-0.00" is nothing; only browsers from Chrome 106 on have a setting for it
  return (value: number) => format.format(value).replace(/^-(?=[0.]+$)/, '')
}
const money = written(2, 2)
const upToTwo = written(0, 2)
const hundredMillions = written(0, 2, false)
const tenThousands = written(0, 1, false)

/** "1,234.50" */
export const formatMoney = (value: Figure) => money(toNumberOr(value, 0))

const signFirst = (amount: string) => amount.replace('¥-', '-¥')

/** "¥1,234.50", "-¥50.00" */
export const yuan = (value: Figure) => signFirst(`¥${formatMoney(value)}`)

function compactParts(value: Figure): [digits: string, unit: string] {
  const number = toNumberOr(value, 0)
  if (Math.abs(number) >= 1e8) return [hundredMillions(number / 1e8), '亿']
  if (Math.abs(number) >= 1e4) return [tenThousands(number / 1e4), '万']
  return [upToTwo(number), '']
}

/** "9,999", "1.2万", "2.35亿" */
export const formatCompactNumber = (value: Figure) => compactParts(value).join('')

/** "¥1.2" and "万", "-¥566.04" and "" */
export function compactMoneyParts(value: Figure): [amount: string, unit: string] {
  const [digits, unit] = compactParts(value)
  return [signFirst(`¥${digits}`), unit]
}

/** "¥1.2万", "-¥566.04" */
export const formatSignedCompactMoney = (value: Figure) => compactMoneyParts(value).join('')

/** "07" */
export const twoDigits = (value: number | string = '') => String(value).padStart(2, '0')
