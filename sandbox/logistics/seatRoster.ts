/*
 * Imports a list of people with seat wishes into a seating hall, in two steps. The preview turns
 * text into rows, matches them with known people and judges each wish, without storing anything.
 * The commit receives such rows back, creates or finds the hall, adds missing guests and orders,
 * and seats people row by row. Both steps share `known` and `seatsNamed`, so they recognise people
 * and seats by the same rules; the outcome can still differ if the hall has changed in between.
 */
import { sampleSeatRoster } from '../../src/pkg-logistics/seat/roster.ts'
import { addGuest, addOrder, people, withdrawalOf } from '../ops-biz/applyOrders.ts'
import { FileReply, on, type Call } from '../core.ts'
import { addHall, hallOf, isFree, isTaken, seatDown, vacate, type Hall, type Seat } from './halls.ts'
import { cellsOf, plain } from '../keep.ts'
import { placeSeats, type HallTemplate } from './placeSeats.ts'
import { channels } from '../world.ts'

/** A customer's list of people, with the seats they are to have. */
interface RosterRow {
  /**
   * Counts from 1 over the lines that were kept; blank lines and headers don't count.
   */
  rowIndex: number
  contact: string
  mobile: string
  unit: string
  duties: string
  groupTag: string
  seatText: string
  locked: boolean
}

/** Every workbook reads as the console's sample. */
const WORKBOOK = sampleSeatRoster
/**
 * The sample's first line doubles as the downloadable template.
 */
const [HEADER = ''] = WORKBOOK.split('\n')

// ---------- Reading ----------

const isMobile = (text: string) => /^(1\d{10}|\+[\d -]{8,})$/.test(text)
/**
 * A bare "5座" doesn't qualify: a row, a table or a lettered zone has to be named, as in "3排5座",
 * "2号桌" or "A区".
 */
const isSeat = (text: string) => /\d+(排|号桌)|[A-Z]+区/i.test(text)

function readLine(line: string, rowIndex: number): RosterRow {
  // The last pattern splits at two or more spaces, or at one space unless a row number follows, so
  // "A区 3排5座" stays one cell.
  const cells = cellsOf(line, /\t/, /[,，]/, / {2,}| (?!\d+排)/)
  const [contact = '', ...rest] = cells
  // The cell after the name is skipped if it is a mobile number or empty, and seat texts are taken
  // out wherever they stand. What remains fills unit, duties and group in that order.
  const [unit = '', duties = '', groupTag = ''] = rest
    .slice(isMobile(rest[0] ?? '') || !rest[0] ? 1 : 0)
    .filter((cell) => !isSeat(cell))
  return {
    rowIndex,
    contact,
    unit,
    duties,
    groupTag,
    mobile: rest.find(isMobile) ?? '',
    seatText: rest.find(isSeat) ?? '',
    locked: rest.at(-1) === '是',
  }
}

/**
 * Somebody of this name, paid or not; of several the one of that unit, else whom no line above has `named`. With another
 * number it's somebody else.
 */
function known(activityId: string, { contact, mobile, unit }: RosterRow, named: Set<number>) {
  // People who have withdrawn don't count. A mobile number, if the row has one, must match too;
  // without one the name alone decides.
  const found = people.value.filter(
    (one) =>
      one.activityId === activityId &&
      !withdrawalOf(one) &&
      plain(one.contact) === plain(contact) &&
      (!mobile || plain(one.mobile) === plain(mobile)),
  )
  // `named` holds the ids that earlier rows took. Two rows with the same name and no mobile thus
  // go to two different people, if there are two; with a mobile, the same person may be found
  // again.
  return (
    found.find((one) => unit && plain(one.unit) === plain(unit)) ??
    found.find(({ id }) => mobile || !named.has(id))
  )
}

/** The seats that a text names: one, or a whole table or zone. */
function seatsNamed(text: string, { seats, zones }: Hall): Seat[] {
  // Without this, an empty text would set no condition and match the whole hall.
  if (!text) return []
  // A part that is absent or 0 becomes `undefined`, which the filter below reads as "no
  // condition".
  const number = (pattern: RegExp) => Number(pattern.exec(text)?.[1]) || undefined
  const [zone, row, table, seat] = [
    /([A-Z]+)区/i.exec(text)?.[1]?.toUpperCase(),
    ...[/(\d+)排/, /(\d+)号桌/, /(\d+)座/].map(number),
  ] as [string | undefined, ...(number | undefined)[]]
  // Conditions add up: "2号桌5座" finds one seat at table 2, "2号桌" the whole table, and "A区3排" the
  // third row of zone A.
  return seats.filter(
    (one) =>
      (!zone || zones.find(({ id }) => id === one.zoneId)?.code === zone) &&
      (!row || one.rowNo === row) &&
      (!table || one.tableNo === table) &&
      (!seat || one.seatNo === seat),
  )
}

/**
 * The first test that applies decides. Without a hall, just the form of the wish can be judged,
 * since there are no seats to look up.
 */
function judge(row: RosterRow, hall?: Hall) {
  if (!row.contact) return { status: 'INVALID', message: '缺少姓名' }
  if (!row.seatText) return { status: 'AUTO_QUEUE' }
  const exact = /\d+座/.test(row.seatText)
  const parsedLabel = `已识别 ${row.seatText}`
  if (!hall) return { status: exact ? 'EXACT_MATCH' : 'GROUP_MATCH', parsedLabel }
  const named = seatsNamed(row.seatText, hall)
  if (!named.length) return { status: 'AUTO_QUEUE', message: '厅内没有该座位，将自动落座' }
  // For a table or zone, one free seat is enough; it is a conflict only when all of them are
  // occupied.
  if (!named.some(isFree)) return { status: 'CONFLICT', message: '该座位已有人落座' }
  return { status: exact ? 'EXACT_MATCH' : 'GROUP_MATCH', parsedLabel }
}

function preview(text: string, { activityId, venueId }: Call['body']) {
  const hall = venueId ? hallOf(venueId) : undefined
  // A line that starts with "姓名" is a header and is dropped, wherever it stands.
  const lines = text.split(/\r?\n/).filter((line) => line.trim() && !line.startsWith('姓名'))
  const named = new Set<number>()
  // Rows are matched in order, each adding its person to `named`, so a later namesake is matched
  // against what is left.
  const rows = lines.map((line, n) => {
    const row = readLine(line, n + 1)
    const person = known(String(activityId), row, named)
    if (person) named.add(person.id)
    return { ...row, ...judge(row, hall), userMatch: person ? 'EXISTING_USER' : 'NEW_USER' }
  })
  // One wish for a table is enough to propose a banquet hall: 23 rows give 3 tables of 10.
  // Otherwise the proposal is a fixed hall of 10 by 10 with one VIP row.
  const isDinner = rows.some(({ seatText }) => seatText.includes('桌'))
  const suggestedVenue = {
    name: '名单导入排座厅',
    layoutType: isDinner ? 'BANQUET' : 'THEATER',
    numberingRule: 'LEFT_TO_RIGHT',
    ...(isDinner
      ? { tableCount: Math.ceil(rows.length / 10), seatsPerTable: 10 }
      : { rows: 10, cols: 10, vipRows: 1 }),
  }
  return { data: { rows, hasVenue: Boolean(hall), ...(!hall && { suggestedVenue }) } }
}

const roster = '/seat/manage/roster'
on(`POST ${roster}/preview`, ({ body }) => preview(String(body.rawText), body))
on(`POST ${roster}/parseExcel`, ({ body }) => preview(WORKBOOK, body))
on(`GET ${roster}/template`, () => new FileReply('roster.csv', HEADER.replaceAll('\t', ','), 'text/csv'))

// ---------- Taking them in ----------

on(`POST ${roster}/commit`, ({ body }: Call) => {
  // A proposed hall takes precedence: if one is sent, it is furnished and added, and `venueId` is
  // ignored.
  const made = body.suggestedVenue as (HallTemplate & { name: string }) | null
  const furnished = made && placeSeats(made)
  const hall = furnished
    ? addHall(
        body.activityId,
        { name: made.name, layoutType: made.layoutType },
        furnished.layoutConfig,
        furnished.seats,
      )
    : hallOf(body.venueId)
  if (body.autoPublishVenue) hall.venue.status = 1

  // Read from the hall rather than the request, so guests land in the conference the hall belongs
  // to.
  const { activityId } = hall
  const channel = channels.value.find((one) => one.activityId === activityId)
  const counts = { createdUsers: 0, reusedUsers: 0, createdOrders: 0, totalAssigned: 0, skippedConflicts: 0 }
  const skippedDetails: object[] = []
  const named = new Set<number>()
  for (const row of body.rows as RosterRow[]) {
    // Looked up before anybody is added, since the result also decides which counter goes up.
    const before = known(activityId, row, named)
    const { contact, mobile, unit } = row
    const person = before ?? addGuest(activityId, channel, { contact, mobile, unit })
    named.add(person.id)
    counts[before ? 'reusedUsers' : 'createdUsers']++
    // Somebody who already has an order keeps it and gets no second one.
    if (body.createImportOrder && !person.applyOrderId) {
      addOrder(person, { status: 1, remarks: '名单导入' })
      counts.createdOrders++
    }
    const wanted = seatsNamed(row.seatText, hall)
    // With `OVERWRITE_UNLOCKED`, one unlocked sitter gives way, and only if none of the wanted
    // seats is free. For a full table that is the first unlocked one, not the whole table.
    const taken = wanted.find((seat) => isTaken(seat) && !seat.isLocked)
    if (wanted.length && !wanted.some(isFree) && taken && body.duplicateSeatStrategy === 'OVERWRITE_UNLOCKED')
      vacate(taken)
    // `AUTO_ASSIGN` covers an empty wish as well as a seat the hall doesn't have. Somebody whose
    // wanted seat exists but is occupied isn't moved elsewhere.
    const anywhere = !wanted.length && body.unmatchedSeatStrategy === 'AUTO_ASSIGN' ? hall.seats : wanted
    const seat = anywhere.find((one) => isFree(one) && !one.isLocked)
    if (seat) {
      seatDown(hall, seat, { guest: person.id, isLocked: row.locked })
      counts.totalAssigned++
    } else if (wanted.length) {
      // Reached only when the wanted seats exist but none could be used. A row that names no
      // existing seat and finds no place is not counted here.
      counts.skippedConflicts++
      const { rowIndex, contact, seatText } = row
      skippedDetails.push({ rowIndex, contact, seatText, reason: '座位已有人，保留原座' })
    }
  }
  const venue = { venueId: hall.id, venueName: hall.venue.name, venueCreated: Boolean(made) }
  return { result: { ...venue, ...counts, skippedDetails } }
})
