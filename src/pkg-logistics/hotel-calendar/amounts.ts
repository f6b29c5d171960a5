import { readNumber } from '@/services/format/number.ts'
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
