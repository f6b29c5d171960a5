import { clashFrom, newsOfYuan } from '@/components/formMerge.ts'
import { readNumber } from '@/services/format/number.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'

/** Yuan or rooms as they were typed: null when the field is empty, NaN when it can't be read. */
export function readAmount(text: string): number | null {
  const number = readNumber(text)
  return number !== null && number < 0 ? NaN : number
}

export const isAmount = (text: string) => (readAmount(text) ?? NaN) >= 0

/** The first thing that is wrong, in words; the fields in `optional` may be empty, but not unreadable. */
export function faultIn(problems: readonly (readonly [unknown, string])[], ...optional: string[]): string {
  const unreadable = optional.some((text) => Number.isNaN(readAmount(text)))
  const checks = [...problems, [unreadable, '请输入有效的金额或间数'] as const]
  return firstProblem(checks)
}

/** The fields that were filled in, as numbers. */
export const amountsOf = (fields: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(fields)
      .map(([name, text]) => [name, readAmount(text)])
      .filter(([, amount]) => Number.isFinite(amount)),
  )

const prices = { price: '整间价', bedPrice: '床位价', whitelistPrice: '白名单价' }

/** Tells what colleagues have made of prices that were typed here, too: those of a room type, or of one day. */
export const pricesClash = (typed: Row, seen: Row, now: Row) =>
  clashFrom(
    ...Object.entries(prices).map(([name, what]) =>
      newsOfYuan(what, textOf(typed[name]), textOf(seen[name]), textOf(now[name])),
    ),
  )
