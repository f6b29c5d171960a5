import { sampleSeatRoster } from '../../src/pkg-logistics/seat/roster.ts'
import { orders, paid, people } from '../ops-biz/applyOrders.ts'
import { FileReply, on, stamp, type Call } from '../core.ts'
import { addHall, hallOf, isFree, isTaken, seatDown, vacate, type Hall, type Seat } from './halls.ts'
import { placeSeats, type HallTemplate } from './placeSeats.ts'
import { attendees, channels, type Attendee } from '../world.ts'

/** A customer's list of people, with the seats they are to have. */
interface RosterRow {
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
const [HEADER = ''] = WORKBOOK.split('\n')

// ---------- Reading ----------

const isMobile = (text: string) => /^1\d{10}$/.test(text)
const isSeat = (text: string) => /\d+(排|号桌)|[A-Z]+区/i.test(text)

function readLine(line: string, rowIndex: number): RosterRow {
  const cells = line.split(/\t|[,，]/.test(line) ? /\t|[,，]/ : / {2,}| (?!\d+排)/).map((cell) => cell.trim())
  const [contact = '', ...rest] = cells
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

/** Somebody of this name; with another number it's somebody else. */
const known = ({ contact, mobile }: RosterRow) =>
  attendees.value.find((one) => one.contact === contact && (!mobile || one.mobile === mobile))

/** The seats that a text names: one, or a whole table or zone. */
function seatsNamed(text: string, { seats, zones }: Hall): Seat[] {
  if (!text) return []
  const number = (pattern: RegExp) => Number(pattern.exec(text)?.[1]) || undefined
  const [zone, row, table, seat] = [
    /([A-Z]+)区/i.exec(text)?.[1]?.toUpperCase(),
    ...[/(\d+)排/, /(\d+)号桌/, /(\d+)座/].map(number),
  ] as [string | undefined, ...(number | undefined)[]]
  return seats.filter(
    (one) =>
      (!zone || zones.find(({ id }) => id === one.zoneId)?.code === zone) &&
      (!row || one.rowNo === row) &&
      (!table || one.tableNo === table) &&
      (!seat || one.seatNo === seat),
  )
}

function judge(row: RosterRow, hall?: Hall) {
  if (!row.contact) return { status: 'INVALID', message: '缺少姓名' }
  if (!row.seatText) return { status: 'AUTO_QUEUE' }
  const exact = /\d+座/.test(row.seatText)
  const parsedLabel = `已识别 ${row.seatText}`
  if (!hall) return { status: exact ? 'EXACT_MATCH' : 'GROUP_MATCH', parsedLabel }
  const named = seatsNamed(row.seatText, hall)
  if (!named.length) return { status: 'AUTO_QUEUE', message: '厅内没有该座位，将自动落座' }
  if (!named.some(isFree)) return { status: 'CONFLICT', message: '该座位已有人落座' }
  return { status: exact ? 'EXACT_MATCH' : 'GROUP_MATCH', parsedLabel }
}

function preview(text: string, venueId: unknown) {
  const hall = venueId ? hallOf(venueId) : undefined
  const lines = text.split(/\r?\n/).filter((line) => line.trim() && !line.startsWith('姓名'))
  const rows = lines.map((line, n) => {
    const row = readLine(line, n + 1)
    return { ...row, ...judge(row, hall), userMatch: known(row) ? 'EXISTING_USER' : 'NEW_USER' }
  })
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
on(`POST ${roster}/preview`, ({ body }) => preview(String(body.rawText), body.venueId))
on(`POST ${roster}/parseExcel`, ({ body }) => preview(WORKBOOK, body.venueId))
on(`GET ${roster}/template`, () => new FileReply('roster.csv', HEADER.replaceAll('\t', ','), 'text/csv'))

// ---------- Taking them in ----------

function addAttendee({ contact, mobile, unit }: RosterRow): Attendee {
  const id = Math.max(...people.value.map((one) => one.id)) + 1
  const channel = channels.value[0]!
  const added: Attendee = {
    id,
    contact,
    mobile,
    unit,
    code: `KZ-${id - 5000}`,
    signNo: String(id - 4000),
    remarks: '',
    vip: false,
    channelId: channel.id,
    applyChannelName: channel.name,
    applyOrderId: 0,
    orderSn: '',
  }
  attendees.value.push(added)
  people.value.push(added)
  return added
}

/** An order that costs nothing; a roster that comes twice brings two. */
function addOrder(person: Attendee) {
  const id = Math.max(...orders.value.map((one) => one.id)) + 1
  const orderSn = `BM20260${id}`
  if (!person.applyOrderId) Object.assign(person, { applyOrderId: id, orderSn })
  const order = {
    id,
    activityId: '1001',
    activityUserId: person.id,
    orderSn,
    createOn: stamp(),
    totalAmount: 0,
    applyActivityChannelConfigId: person.channelId,
    applyActivityChannelConfigName: person.applyChannelName,
    status: 0,
    payAmount: 0,
    verifyStatus: 1,
    isVerify: 0,
    credit: '',
    remarks: '名单导入',
  }
  orders.value.push({ ...order, ...paid(order) })
}

on(`POST ${roster}/commit`, ({ body }: Call) => {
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

  const counts = { createdUsers: 0, reusedUsers: 0, createdOrders: 0, totalAssigned: 0, skippedConflicts: 0 }
  const skippedDetails: object[] = []
  for (const row of body.rows as RosterRow[]) {
    const before = known(row)
    const person = before ?? addAttendee(row)
    counts[before ? 'reusedUsers' : 'createdUsers']++
    if (body.createImportOrder) {
      addOrder(person)
      counts.createdOrders++
    }
    const wanted = seatsNamed(row.seatText, hall)
    const taken = wanted.find((seat) => isTaken(seat) && !seat.isLocked)
    if (wanted.length && !wanted.some(isFree) && taken && body.duplicateSeatStrategy === 'OVERWRITE_UNLOCKED')
      vacate(taken)
    const anywhere = !wanted.length && body.unmatchedSeatStrategy === 'AUTO_ASSIGN' ? hall.seats : wanted
    const seat = anywhere.find((one) => isFree(one) && !one.isLocked)
    if (seat) {
      seatDown(hall, seat, { guest: person.id, isLocked: row.locked })
      counts.totalAssigned++
    } else if (wanted.length) {
      counts.skippedConflicts++
      const { rowIndex, contact, seatText } = row
      skippedDetails.push({ rowIndex, contact, seatText, reason: '座位已有人，保留原座' })
    }
  }
  const venue = { venueId: hall.id, venueName: hall.venue.name, venueCreated: Boolean(made) }
  return { result: { ...venue, ...counts, skippedDetails } }
})
