import { finds, plain } from '../src/services/format/search.ts'
import { on, paged, Refusal, type Call, type Handler } from './core.ts'

interface Kept {
  id: string | number
}

export { finds, plain }

/** The cells of a pasted line, by the first of these separators that it has */
export function cellsOf(line: string, ...separators: RegExp[]) {
  const separator = separators.find((one) => one.test(line))
  return (separator ? line.split(separator) : [line]).map((cell) => cell.trim())
}

/** People search these by a part; all others are asked for whole. */
const inPart = /name$|^(contact|mobile|unit|title)$/i

/** The rows with what a query names. Whatever no row has, such as `page`, asks for nothing. */
export function matching<Row extends object>(rows: Row[], query: Call['query']): Row[] {
  const { keyword, key = keyword, ...rest } = query
  const fields = Object.entries(rest).filter(([name, text]) => text && rows.some((row) => name in row))
  return rows.filter((row) => {
    const valueOf = (name: string) => (row as Record<string, unknown>)[name] ?? ''
    return (
      finds(key, ...Object.values(row)) &&
      fields.every(([name, text]) =>
        inPart.test(name) ? finds(text, valueOf(name)) : String(valueOf(name)) === text,
      )
    )
  })
}

/** The record of this id, be it sent as a number or a text. */
export function oneOf<Row extends Kept>(rows: Row[], id: unknown, missing = '记录不存在或已删除'): Row {
  const found = rows.find((row) => String(row.id) === String(id))
  if (!found) throw new Refusal(missing)
  return found
}

/** What a body of ids names: `[1, '2']` or `{ ids: [1, '2'] }`. */
export const idsOf = ({ body }: Call) => Object.values(body).flat().map(String)

let lastId = 700_000
export const newId = () => ++lastId

/**
 * What a conference has goes along into its copy, with ids of its own; `made` says what a record is there. Answers the
 * new ids by the old ones.
 */
export function copyRecords<Row extends Kept & { activityId: string }>(
  records: { value: Row[] },
  from: string,
  to: string,
  made: (row: Row) => Row = (row) => row,
) {
  const own = records.value.filter(({ activityId }) => activityId === from)
  const copies = own.map((row) => ({ ...made(row), id: newId(), activityId: to }))
  records.value.push(...copies)
  return new Map(own.map(({ id }, n) => [String(id), copies[n]!.id]))
}

interface Options<Row> {
  /** A record's name in replies */
  one: string
  /** What replies say of a record: its own fields, unless figures or other records' names join them */
  show?: (row: Row) => object
  /** Completes or refuses a record before it is kept, new or changed */
  check?: (row: Row, call: Call) => Row
}

/**
 * Answers list, info, save, update and delete of plain records. `own` are the family's other calls, or replace
 * one of these: `{ 'POST /publish/:id': … }`.
 */
export function keep<Row extends Kept>(
  family: string,
  records: { value: Row[] },
  { one, show = (row) => row, check = (row) => row }: Options<Row>,
  own: Record<string, Handler> = {},
) {
  const calls: Record<string, Handler> = {
    'GET /list': ({ query }) => paged(matching(records.value.map(show), query), query),
    'GET /info/:id': (_call, id) => ({ [one]: show(oneOf(records.value, id)) }),
    'POST /save': (call) => {
      const id = typeof records.value[0]?.id === 'string' ? String(newId()) : newId()
      const made = check({ ...(call.body as Row), id }, call)
      records.value.unshift(made)
      return { [one]: show(made) }
    },
    'POST /update': (call) => {
      const row = oneOf(records.value, call.body.id)
      Object.assign(row, check({ ...row, ...call.body, id: row.id }, call))
    },
    'POST /delete': (call) => {
      const gone = idsOf(call)
      records.value = records.value.filter(({ id }) => !gone.includes(String(id)))
    },
    ...own,
  }
  for (const [call, handler] of Object.entries(calls)) on(call.replace(' ', ` ${family}`), handler)
}
