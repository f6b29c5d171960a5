/*
 * Gives out, previews and clears sign numbers for the registrations of a conference. A request
 * carries a rule: which orders count, how they are sorted, whether channels are numbered apart,
 * and which form the number has. Orders are joined with their persons, sorted, grouped and
 * numbered in memory; the numbers are written to the persons at the very end, and not at all for a
 * preview. The number itself belongs to the person, not to the order.
 */
import { orders, people, personOf, type ApplyOrder } from './applyOrders.ts'
import { on, type Call } from '../core.ts'
import { channels, type Attendee } from '../world.ts'

/** Sign numbers for many registrations at once. */
type Rule = Call['body']
type Entry = ApplyOrder & { person: Attendee }

const family = '/activity/activityuserapplyorder'

on(`POST ${family}/clearSignNo`, ({ body }) => {
  // Persons without a number are passed over, so `clearedCount` tells how many really lost one.
  const numbered = people.value.filter(({ activityId, signNo }) => signNo && activityId === body.activityId)
  for (const person of numbered) person.signNo = ''
  return { clearedCount: numbered.length }
})

const byText = (text: (entry: Entry) => string) => (a: Entry, b: Entry) =>
  text(a).localeCompare(text(b), 'zh-CN')
/** Within the order of registration */
const orderings: Record<string, (a: Entry, b: Entry) => number> = {
  pay_time_asc: byText(({ payTime }) => payTime ?? '9'),
  unit_group: byText(({ person }) => person.unit),
  contact_pinyin: byText(({ person }) => person.contact),
  // Compares channels alone. Sorting is stable, so within a channel the orders keep the sequence
  // they came in.
  channel_then_time: (a, b) => a.applyActivityChannelConfigId - b.applyActivityChannelConfigId,
}

const padded = (value: number, width: number) => String(value).padStart(width, '0')

/** The number of whoever is the `n`th, counted from 0 */
const forms: Record<string, (n: number, rule: Rule, entry: Entry) => string> = {
  // With prefix A, start 1 and length 3, n = 4 gives A005. A number longer than the length is not
  // cut.
  sequence: (n, { prefix, startNumber, padLength, suffix }) =>
    prefix + padded(startNumber + n, padLength) + suffix,
  // With ten seats a row and start row 1, n = 25 lands in row 1 + 2 = 3 on seat 5 + 1 = 6.
  seat: (n, { areaPrefix, startRow, seatsPerRow, seatPadLength }) =>
    `${areaPrefix}${startRow + Math.floor(n / seatsPerRow)}排${padded((n % seatsPerRow) + 1, seatPadLength)}座`,
  // With ten seats a table and start table 1, n = 10 is the first seat of table 2.
  table(n, { tablePrefix, startTable, seatsPerTable, tablePadLength, includeSeatInTable }) {
    const table = padded(startTable + Math.floor(n / seatsPerTable), tablePadLength)
    return `${tablePrefix}${table}桌${includeSeatInTable ? `-${padded((n % seatsPerTable) + 1, 2)}号` : ''}`
  },
  template: (n, { templateText, startNumber, padLength }, { person }) =>
    templateText
      .replaceAll('{序号}', padded(startNumber + n, padLength))
      .replaceAll('{通道}', person.applyChannelName)
      .replaceAll('{单位}', person.unit)
      .replaceAll('{姓名}', person.contact),
}

function numbersFor(entries: Entry[], rule: Rule) {
  const fills = rule.overwriteMode === 'fill_empty'
  const known = fills ? entries.map(({ person }) => person.signNo).filter(Boolean) : []
  // Reads the last run of digits in each number already given: A012 counts as 12. The leading 0
  // keeps the maximum defined when there are none.
  const highest = Math.max(0, ...known.map((signNo) => Number(/\d+(?=\D*$)/.exec(signNo)?.[0] ?? 0)))
  // A sequence goes on after the highest number: with 12 given and start 1, n begins at 12 and the
  // next number is 13. If the start lies above the highest, n is 0 and the start itself comes
  // next. The other forms go on from how many numbers are already given.
  let n = rule.mode === 'sequence' ? Math.max(0, highest + 1 - rule.startNumber) : known.length
  return entries.map((entry) => {
    const { id: orderId, person } = entry
    const row = { orderId, contact: person.contact, oldSignNo: person.signNo }
    if (fills && person.signNo) return { ...row, newSignNo: person.signNo, skipped: true }
    // `n` advances here alone, so a person who keeps a number uses up no place.
    return { ...row, newSignNo: forms[rule.mode]!(n++, rule, entry), skipped: false }
  })
}

on(`POST ${family}/batchGenerateSignNo`, ({ body: rule }) => {
  const scope = rule.scope === 'valid' ? [1] : [0, 1]
  // `toSorted` leaves the stored orders alone, and an unknown `sortBy` keeps their sequence.
  const entries = orders.value
    .filter(({ activityId, status }) => activityId === rule.activityId && scope.includes(status))
    .map((order) => ({ ...order, person: personOf(order) }))
    .toSorted(orderings[rule.sortBy] ?? (() => 0))
  // Each group goes through `numbersFor` separately, so every channel has its own count.
  const groups = rule.groupByChannel
    ? channels.value.map(({ id }) => entries.filter((entry) => entry.applyActivityChannelConfigId === id))
    : [entries]
  const rows = groups.flatMap((group) => numbersFor(group, rule))
  const written = rows.filter(({ skipped }) => !skipped)
  // The rows are complete by now, so `oldSignNo` still shows the number from before the write.
  if (!rule.preview)
    for (const { orderId, newSignNo } of written)
      personOf(orders.value.find(({ id }) => id === orderId)!).signNo = newSignNo
  return {
    totalMatched: rows.length,
    updatedCount: written.length,
    skippedCount: rows.length - written.length,
    previewList: [...written, ...rows.filter(({ skipped }) => skipped)],
  }
})
