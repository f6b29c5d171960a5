import { fileKey } from '@/services/format/fileName.ts'
import { readYuan, yuan } from '@/services/format/number.ts'

/**
 * A form is laid over the record as it is now: what was touched in it counts, everything else comes from the record.
 * Lists are merged entry by entry.
 */
type Fields = Record<string, unknown>

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' &&
  value !== null &&
  [Object.prototype, null].includes(Object.getPrototypeOf(value))

/** What can be changed without changing the original. */
export function copyOf<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyOf) as T
  if (!isFields(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, copyOf(field)])) as T
}

export function isSame(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((entry, n) => isSame(entry, b[n]))
  if (!isFields(a) || !isFields(b)) return Object.is(a, b)
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((name) => isSame(a[name], b[name]))
}

export interface MergeOptions {
  /** Fields that count as touched together, such as a day and its time; in the records of lists too */
  together?: readonly (readonly string[])[]
  /** What an entry of a list is known by, its id unless given. Without one, by what it says */
  keyOf?: (entry: Fields) => unknown
}

/** The names of the fields that differ. */
export function touchedIn<Form extends object>(
  before: Form,
  now: Form,
  { together = [] }: MergeOptions = {},
) {
  const names = Object.keys({ ...before, ...now }) as (keyof Form & string)[]
  const touched = new Set(names.filter((name) => !isSame(before[name], now[name])))
  for (const group of together as (keyof Form & string)[][])
    if (group.some((name) => touched.has(name))) group.forEach((name) => touched.add(name))
  return touched
}

/** The fields that differ, for calls that change only what they name. */
export function changesIn<Form extends object>(before: Form, now: Form): Partial<Form> {
  const touched = touchedIn(before, now)
  return Object.fromEntries(
    Object.entries(now).filter(([name]) => touched.has(name as never)),
  ) as Partial<Form>
}

/** What a colleague has made of a text that was changed here, too: "备注已变为「…」". Neither a long one nor markup is quoted. */
export function newsOf(what: string, mine: string, seen: string, now: string): string {
  if (seen === now || mine.trim() === now.trim()) return ''
  return what + (!now ? '已清空' : now.length > 60 || /<\w/.test(now) ? '已有改动' : `已变为「${now}」`)
}

const inYuan = (amount: string | number) => (amount === '' ? '' : yuan(readYuan(String(amount))))
/** The same of an amount in yuan, however it was typed: "结算金额已变为「¥1,200.00」" */
export const newsOfYuan = (what: string, mine: string, seen: string | number, now: string | number) =>
  newsOf(what, inYuan(mine), inYuan(seen), inYuan(now))

/**
 * For `clash` in `useRecordForm`, so that nothing is written over unseen. It takes all news at once: the next press saves,
 * and what wasn't said is gone.
 */
export function clashFrom(...news: string[]): string {
  const said = news.filter(Boolean).join('；')
  return said && `${said}，请核对后再保存`
}

/** The same for a form with one such text */
export const clashOf = (...text: Parameters<typeof newsOf>) => clashFrom(newsOf(...text))

type Versions<T> = readonly [before: T, mine: T, theirs: T]

/** `mine` began as `before`; `theirs` is the record as it is now, as a form. */
export function layOver<Form extends object>(versions: Versions<Form>, options: MergeOptions = {}): Form {
  const [before, mine, theirs] = versions as Versions<Fields>
  const touched = touchedIn(before, mine, options)
  const fields = Object.keys({ ...theirs, ...mine }).map((name) => [
    name,
    touched.has(name) ? merge([before[name], mine[name], theirs[name]], options) : theirs[name],
  ])
  return Object.fromEntries(fields) as Form
}

function merge(versions: Versions<unknown>, options: MergeOptions): unknown {
  const [, mine] = versions
  if (versions.every(Array.isArray)) return mergeLists(versions, options) ?? mine
  return versions.every(isFields) ? layOver(versions as Versions<Fields>, options) : mine
}

/** Stored files have another signature at each read. */
const unsigned = (value: unknown) =>
  typeof value === 'string' && /^(https?:\/)?\//i.test(value) ? fileKey(value) : value

/** Undefined where entries can't be told apart: then the list counts as a whole. */
function mergeLists(lists: readonly unknown[][], options: MergeOptions): unknown[] | undefined {
  const { keyOf = ({ id }) => id } = options
  // Without ids, also those of lists within it
  const says = (entry: Fields) =>
    JSON.stringify(entry, (name, value: unknown) => (name === 'id' ? undefined : unsigned(value)))
  const id = (entry: unknown) => (isFields(entry) ? keyOf(entry) || says(entry) : unsigned(entry))
  const [before, mine, theirs] = lists.map((list) => new Map(list.map((entry) => [id(entry), entry]))) as [
    Map<unknown, unknown>,
    Map<unknown, unknown>,
    Map<unknown, unknown>,
  ]
  if ([before, mine, theirs].some(({ size }, n) => size !== lists[n]!.length)) return undefined

  // A new record that was saved since: what changed in an entry can't be told from a new one, so my list counts
  const hasId = (entry: unknown) => isFields(entry) && !!keyOf(entry)
  if (before.size && ![...before.values()].some(hasId) && [...theirs.values()].some(hasId)) {
    const saved = new Map([...theirs.values()].map((entry) => [says(entry as Fields), entry]))
    return [...mine.values()].map((entry) => saved.get(says(entry as Fields)) ?? entry)
  }

  // What I added and was saved meanwhile has an id by now
  for (const [key, entry] of theirs) {
    if (before.has(key) || !isFields(entry) || !mine.has(says(entry))) continue
    mine.delete(says(entry))
    mine.set(key, entry)
  }

  const shared = (list: Map<unknown, unknown>, other: Map<unknown, unknown>) =>
    [...list.keys()].filter((key) => other.has(key))
  const reordered = !isSame(shared(before, mine), shared(mine, before))
  const [base, others] = reordered ? [mine, theirs] : [theirs, mine]
  const order = [...base.keys()]
  let place = 0
  for (const key of others.keys()) {
    if (base.has(key)) place = order.indexOf(key) + 1
    else order.splice(place++, 0, key)
  }
  const stays = (key: unknown) => {
    if (!before.has(key)) return true
    return mine.has(key) && (theirs.has(key) || !isSame(before.get(key), mine.get(key)))
  }
  return order.filter(stays).map((key) => {
    if (!theirs.has(key)) return mine.get(key)
    if (!mine.has(key) || isSame(before.get(key), mine.get(key))) return theirs.get(key)
    return merge([before.get(key), mine.get(key), theirs.get(key)], options)
  })
}
