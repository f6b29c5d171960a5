import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'

/** A bank account, a counterparty: what is chosen by its name */
export interface NamedChoice {
  value: string
  label: string
}
export const toChoice = (row: Row): NamedChoice => ({ value: normalizeId(row.id), label: textOf(row.name) })

/** What a record names stands among the choices, whether or not the list has it. */
export const withChosen = (choices: readonly NamedChoice[] = [], value = '', label = '') =>
  !value || choices.some((one) => one.value === value) ? choices : [...choices, { value, label }]
