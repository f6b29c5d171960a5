import { useLoad } from '@/components/useLoad.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'

/** A bank account, a counterparty, a conference: what is chosen by its name */
export interface NamedChoice {
  value: string
  label: string
}
const toChoice = (row: Row): NamedChoice => ({ value: normalizeId(row.id), label: textOf(row.name) })

/** What there is to choose from on an account. */
export const useChoices = (
  ask: (at: string) => Promise<{ result?: Row[] }>,
  at: () => string,
  toOne = toChoice,
) => useLoad(async (of) => rowsOf((await ask(of)).result).map(toOne), at)

/** What a record names stands among the choices, whether or not the list has it. */
export const withChosen = (choices: readonly NamedChoice[] = [], value = '', label = '') =>
  !value || choices.some((one) => one.value === value) ? choices : [...choices, { value, label }]
