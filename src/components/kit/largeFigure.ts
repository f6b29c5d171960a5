import { compactMoneyParts } from '@/services/format/number.ts'
import { figure } from './tone.ts'

/** A figure in large type, and beside it in small type what it counts in */
export interface LargeFigure {
  /** Absent until it is loaded */
  value?: string | number | null
  /** "笔", or "/40" of how many; shows with the value */
  unit?: string
  /** In place of both, an amount: "¥1.2" and "万" */
  yuan?: number
}

export function partsOf({ value, unit = '', yuan }: LargeFigure): [figure: string, unit: string] {
  if (yuan !== undefined) return compactMoneyParts(yuan)
  return [String(figure(value)), value == null ? '' : unit]
}
