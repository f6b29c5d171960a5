/*
 * Keeps the meal rules, the tickets issued under them and the log of verifications, and builds
 * list rows from these three. A log points at its ticket and its rule, a ticket at its rule and,
 * unless it is a general code, at a guest. Rows look names and times up through those ids, so a
 * changed rule shows at once in old tickets and logs. The seeded logs are made from the seeded
 * tickets. Whether a ticket is spent is not stored on it: usesOf counts its valid logs, which is
 * why a revocation gives the use back.
 */
import { minutesAgo } from './checkin.ts'
import { records, stamp, type Call } from '../core.ts'
import { guestOf } from '../ops-biz/applyOrders.ts'
import { copyRecords, finds } from '../keep.ts'
import { movedName } from '../../src/pkg-onsite/meal-ticket/mealForms.ts'
import type { Attendee } from '../world.ts'

/** Meals: rules, tickets and verifications. Every figure is computed from them. */
const ANNUAL = '1001'
const LUNCH = 402

export interface MealRule {
  id: number
  activityId: string
  name: string
  mealType: number
  /**
   * Compared as text with the present moment; an empty start or end leaves that side unbounded.
   */
  startTime: string
  endTime: string
  venueLocation: string
  /** 1 a ticket for each guest, 2 general codes */
  distributionType: number
  /**
   * 0 leaves issuing to a manager's call; 1 and 2 let issueDue hand the tickets out.
   */
  issueTrigger: number
  /**
   * Null opens the meal to guests of every channel.
   */
  applyActivityChannelConfigId: string | null
  needSign: number
  /**
   * How many valid uses one ticket is good for; ruleRow multiplies by it.
   */
  perUserCount: number
  cooldownSeconds: number
  /**
   * Read when general codes are issued: the number to reach, not the number to add.
   */
  totalCount: number
  unitPrice: number
  status: number
  remark: string
}

export const mealRule = (id: number, name: string, mealType: number, rest: Partial<MealRule>): MealRule => ({
  id,
  activityId: ANNUAL,
  name,
  mealType,
  startTime: '',
  endTime: '',
  venueLocation: '二楼自助餐厅',
  distributionType: 1,
  issueTrigger: 0,
  applyActivityChannelConfigId: null,
  needSign: 0,
  perUserCount: 1,
  cooldownSeconds: 30,
  totalCount: 0,
  unitPrice: 0,
  status: 1,
  remark: '',
  ...rest,
})

const span = (from: number, start: string, to: number, end: string) => ({
  startTime: stamp(from, `${start}:00`),
  endTime: stamp(to, `${end}:00`),
})

export const rules = records(() => [
  mealRule(401, '昨日早餐', 1, { ...span(-1, '07:30', -1, '09:00'), unitPrice: 38 }),
  mealRule(LUNCH, '今日午餐', 2, {
    ...span(0, '00:00', 0, '23:59'),
    unitPrice: 88,
    remark: '素食与清真窗口在东侧',
  }),
  mealRule(403, '会期茶歇', 4, {
    ...span(-1, '00:00', 1, '23:59'),
    unitPrice: 25.5,
    perUserCount: 3,
    venueLocation: '一楼序厅',
  }),
  mealRule(404, '明日晚餐', 3, {
    ...span(1, '17:30', 1, '19:30'),
    unitPrice: 98,
    venueLocation: '三楼宴会厅',
  }),
  mealRule(405, '工作餐券', 5, { distributionType: 2, totalCount: 100, venueLocation: '' }),
])

/** For the copy's own channels; nobody has a ticket there yet */
export const copyMeals = (from: string, to: string, channels: Map<string, number>) =>
  copyRecords(rules, from, to, (rule) => {
    // A rule without a channel looks up the text 'null' and finds no number, so it stays null. A
    // channel that has no counterpart in the map ends as null too, which opens the copied meal to
    // every channel.
    const channel = channels.get(String(rule.applyActivityChannelConfigId))
    return { ...rule, applyActivityChannelConfigId: channel ? String(channel) : null }
  })

export function moveMeals(of: string, later: (time: string) => string) {
  for (const rule of rulesOf(of)) {
    // Taken before startTime is moved, because the name is changed by comparing the old day with
    // the new one. Without a start both days are empty, and when movedName yields nothing the old
    // name stays.
    const day = rule.startTime.slice(0, 10)
    rule.name = movedName(rule.name, day, day && later(day)) ?? rule.name
    // An empty time means no limit, so it stays empty and is not handed to later.
    rule.startTime &&= later(rule.startTime)
    rule.endTime &&= later(rule.endTime)
  }
}

export interface Ticket {
  id: number
  ruleId: number
  /** Absent: a general code */
  attendeeId?: number
  token: string
  /**
   * A voided ticket is kept, not deleted: issue still counts its guest as served, and reissue can
   * revive it.
   */
  voided: boolean
}

interface MealLog {
  id: number
  ruleId: number
  ticketId: number
  /**
   * 1 went through, 0 was refused for failReason. Refused attempts stay in the log but use nothing
   * up.
   */
  verifyResult: number
  failReason: string
  isRevoked: number
  revokeReason: string
  /** 1 the ticket's code, 2 the badge, 3 by name */
  credentialType: number
  /** 1 scan, 2 by hand, 3 back office */
  verifyModel: number
  verifyUserName: string
  verifyTime: string
}

let lastId = 0
export const newId = () => ++lastId
const two = (n: number) => String(n).padStart(2, '0')
const letters: Record<number, string> = { 401: 'B', [LUNCH]: 'L', 403: 'T', 405: 'W' }

/**
 * Guest ids are 5000 plus n, and the token is the rule's letter with n padded to two digits: rule
 * 402 with n = 3 gives guest 5003 and 'L03'. A rule without a letter shows its id instead, so rule
 * 404 with n = 12 gives 'M404-12'. Padding does not shorten, so n = 100 gives 'L100'.
 */
export const ticketOf = (ruleId: number, n: number, general = false): Ticket => ({
  id: newId(),
  ruleId,
  attendeeId: general ? undefined : 5000 + n,
  token: `${letters[ruleId] ?? `M${ruleId}-`}${two(n)}`,
  voided: false,
})
export const upTo = (count: number, first = 1) => Array.from({ length: count }, (_, n) => first + n)

export const tickets = records<Ticket[]>(() => {
  // Set before the first ticket is made, so that the seeded tickets are numbered from 60001 each
  // time this function runs.
  lastId = 60_000
  // Guest 5003 gets no lunch ticket, so there is no 'L03', and the tea tickets run from 'T06' to
  // 'T09'. The 30 general codes stay below their rule's total of 100, which leaves issue something
  // to add.
  const made = [
    ...upTo(40).map((n) => ticketOf(401, n)),
    ...upTo(40)
      .filter((n) => n !== 3)
      .map((n) => ticketOf(LUNCH, n)),
    ...upTo(4, 6).map((n) => ticketOf(403, n)),
    ...upTo(30).map((n) => ticketOf(405, n, true)),
  ]
  for (const ticket of made) ticket.voided = ['B39', 'B40', 'L30'].includes(ticket.token)
  return made
})

/**
 * The defaults describe a successful scan of the ticket's own code at this moment; rest is spread
 * last and overrides them.
 */
export const logOf = ({ id, ruleId }: Ticket, rest: Partial<MealLog> = {}): MealLog => ({
  id: newId(),
  ruleId,
  ticketId: id,
  verifyResult: 1,
  failReason: '',
  isRevoked: 0,
  revokeReason: '',
  credentialType: 1,
  verifyModel: 1,
  verifyUserName: 'admin',
  verifyTime: stamp(),
  ...rest,
})

export const logs = records<MealLog[]>(() => {
  const used = (letter: string, count: number, first: number, time: (n: number) => string) =>
    upTo(count, first).map((n) => {
      // Each token asked for below has to be among the seeded tickets, since logOf takes the
      // ticket apart and fails on undefined.
      const ticket = tickets.value.find(({ token }) => token === letter + two(n))!
      return logOf(ticket, { credentialType: ticket.attendeeId ? 2 : 1, verifyTime: time(n) })
    })
  // B01 to B33 are used from 08:01 to 08:33, one a minute. The last of them is then revoked, which
  // leaves 32 valid uses.
  const breakfast = used('B', 33, 1, (n) => stamp(-1, `08:${two(n)}:00`))
  Object.assign(breakfast.at(-1)!, { isRevoked: 1, revokeReason: '误扫错人' })
  // For lunch n runs from 31 to 40, so L31 lies 20 minutes back and L40 two. With the desk's limit
  // of five minutes, L39 and L40 start out as still revocable.
  return [
    ...breakfast,
    ...used('T', 1, 9, () => minutesAgo(50)),
    ...used('W', 5, 1, (n) => minutesAgo(45 - n)),
    ...used('L', 10, 31, (n) => minutesAgo(2 * (41 - n))),
  ]
})

// ---------- What the records say ----------

export const isValid = ({ verifyResult, isRevoked }: MealLog) => verifyResult === 1 && !isRevoked
/**
 * Refused and revoked logs do not count, so a ticket whose use was revoked can be verified again.
 */
export const usesOf = (ticket: Ticket) =>
  logs.value.filter((log) => log.ticketId === ticket.id && isValid(log)).length

/** Whoever withdraws has no more meals to come. */
export function leaveMeals(guest: number) {
  // A ticket with even one valid use is left as it is, so 'T09', used once of three times, is not
  // voided here.
  for (const ticket of tickets.value) if (ticket.attendeeId === guest && !usesOf(ticket)) ticket.voided = true
}

/**
 * Expects the rule to exist. Deleting a rule therefore has to remove its tickets and logs as well,
 * or building their rows would fail.
 */
export const ruleOf = ({ ruleId }: { ruleId: number }) => rules.value.find(({ id }) => id === ruleId)!
export const sum = (numbers: number[]) => numbers.reduce((all, number) => all + number, 0)

/**
 * Counts afresh from tickets and logs at every call. The seeded lunch has 39 tickets, one of them
 * voided, so (39 - 1) * 1 = 38 are available, and 10 are used. The tea break has 4 tickets for 3
 * uses each, which makes 12.
 */
export function ruleRow(rule: MealRule) {
  const own = tickets.value.filter(({ ruleId }) => ruleId === rule.id)
  const done = logs.value.filter(({ ruleId }) => ruleId === rule.id)
  const voidedCount = own.filter(({ voided }) => voided).length
  return {
    ...rule,
    issuedCount: own.length,
    usedCount: done.filter(isValid).length,
    voidedCount,
    revokedCount: done.filter(({ isRevoked }) => isRevoked).length,
    totalAvailableCount: (own.length - voidedCount) * rule.perUserCount,
  }
}

export const person = (guest?: Attendee) => ({
  contact: guest?.contact,
  mobile: guest?.mobile,
  unit: guest?.unit,
})

/**
 * In the row, ticketId is the rule's id and id is the ticket's own. Voided (2) outranks used up
 * (1), and a ticket with uses left is 0: one use of three still gives 0.
 */
export function ticketRow(ticket: Ticket) {
  const { name, startTime, endTime, venueLocation, distributionType, perUserCount } = ruleOf(ticket)
  const usedCount = usesOf(ticket)
  return {
    ...person(guestOf(ticket.attendeeId)),
    id: ticket.id,
    ticketId: ticket.ruleId,
    activityUserId: ticket.attendeeId ?? null,
    status: ticket.voided ? 2 : usedCount >= perUserCount ? 1 : 0,
    usedCount,
    availableCount: perUserCount,
    qrCodeToken: ticket.token,
    ticketName: name,
    startTime,
    endTime,
    venueLocation,
    distributionType,
  }
}

/**
 * The log's own ticketId is overwritten with the rule's id, so that ticketId means the same here
 * as in ticketRow.
 */
function logRow(log: MealLog) {
  const ticket = tickets.value.find(({ id }) => id === log.ticketId)!
  const { name, distributionType } = ruleOf(log)
  return {
    ...log,
    ...person(guestOf(ticket.attendeeId)),
    ticketId: log.ruleId,
    ticketName: name,
    distributionType,
  }
}

export const rulesOf = (activityId?: string) => rules.value.filter((rule) => rule.activityId === activityId)
/**
 * A missing or empty filter lets everything through. Otherwise both sides are compared as text,
 * because query values are text: 402 matches '402'.
 */
export const is = (value: unknown, wanted?: string) => !wanted || String(value) === wanted
export const has = (row: { contact?: string; mobile?: string; unit?: string }, keyword?: string) =>
  finds(keyword, row.contact, row.mobile, row.unit)

/**
 * The rule is checked on the ticket and the status on the finished row, because status is worked
 * out in ticketRow. Without an activityId nothing matches.
 */
export const ticketsOf = ({ activityId, ticketId, keyword, status }: Call['query']) =>
  tickets.value
    .filter((ticket) => ruleOf(ticket).activityId === activityId && is(ticket.ruleId, ticketId))
    .map(ticketRow)
    .filter((row) => has(row, keyword) && is(row.status, status))

/**
 * Here contact is a keyword that also searches mobile and unit. The newest log comes first, and
 * for equal times the higher id, which was made later.
 */
export const logsOf = ({ activityId, ticketId, contact, verifyResult, isRevoked }: Call['query']) =>
  logs.value
    .filter((log) => ruleOf(log).activityId === activityId && is(log.ruleId, ticketId))
    .filter((log) => is(log.verifyResult, verifyResult) && is(log.isRevoked, isRevoked))
    .map(logRow)
    .filter((row) => has(row, contact))
    .sort((a, b) => b.verifyTime.localeCompare(a.verifyTime) || b.id - a.id)
