/*
 * Verifies, issues, revokes and reports meal tickets over the records kept elsewhere. A
 * verification finds a ticket by its code, by a guest's badge or by its id, asks refusalFor
 * whether it may be used, and writes a log either way. Most routes are registered in a loop for
 * two path families, one for managers and one for the desk, which differ in rights and in how long
 * a use can be revoked. Before such a call is answered, tickets that have fallen due are issued,
 * so that lists and figures already include them.
 */
import { userOf } from '../account.ts'
import { guestOf, guestsOf, registeredAt, withdrawalOf } from '../ops-biz/applyOrders.ts'
import { arrivalOf } from './checkin.ts'
import { FileReply, on, paged, Refusal, stamp, type Call } from '../core.ts'
import { idsOf, oneOf } from '../keep.ts'
import {
  has,
  is,
  isValid,
  logOf,
  logs,
  logsOf,
  mealRule,
  newId,
  person,
  ruleOf,
  ruleRow,
  rules,
  rulesOf,
  sum,
  ticketOf,
  ticketRow,
  tickets,
  ticketsOf,
  upTo,
  usesOf,
  type MealRule,
  type Ticket,
} from './mealRecords.ts'
import type { Attendee } from '../world.ts'

/** What canteen and managers ask about meals. */

// ---------- Verifying ----------

const now = () => stamp()
/**
 * Both ends are inclusive, and the times are compared as text, so they have to be written the way
 * stamp writes them.
 */
const isOpen = ({ status, startTime, endTime }: MealRule) =>
  status === 1 && (!startTime || startTime <= now()) && (!endTime || now() <= endTime)

/**
 * Gives the first reason that applies, or an empty text when the ticket may be used. The order
 * decides what the desk reads: a voided ticket outside serving hours is reported as voided. A
 * ticket without a guest skips the withdrawal and sign-in checks.
 */
function refusalFor(ticket: Ticket): string {
  const rule = ruleOf(ticket)
  const guest = guestOf(ticket.attendeeId)
  if (guest && withdrawalOf(guest)) return withdrawalOf(guest)!
  if (ticket.voided) return '该餐票已作废'
  if (usesOf(ticket) >= rule.perUserCount) return '该餐票已核销'
  if (guest && rule.needSign && !arrivalOf(guest.id)) return '请先签到，再核销餐票'
  return isOpen(rule) ? '' : '不在该餐次的供餐时间内'
}

/**
 * Every attempt on an existing ticket is logged before a refusal is thrown, so failures show in
 * the log as well. A ticket that was not found leaves no trace. The reply's row is built after the
 * push and therefore already counts this use.
 */
function use(ticket: Ticket | undefined, call: Call, credentialType: number, verifyModel = 1) {
  if (!ticket) throw new Refusal('餐票不存在')
  const failReason = refusalFor(ticket)
  const verifyUserName = userOf(call).username
  const verifyResult = failReason ? 0 : 1
  const log = logOf(ticket, { credentialType, verifyModel, verifyUserName, verifyResult, failReason })
  logs.value.push(log)
  if (failReason) throw new Refusal(failReason)
  return { logId: log.id, ticketUser: ticketRow(ticket) }
}

on('POST /web/activitymealticket/verify', (call) => {
  const { activityId, ticketId } = call.query
  // Comes first, so that a guest who has just registered or checked in finds a ticket at this very
  // scan.
  issueDue(activityId)
  // Accepts the bare token, 'MT:' before it, or any text ending in 'mealTicket?token=' before it,
  // in upper or lower case: 'MT:L31' becomes 'L31'.
  const code = String(call.query.scanCode).replace(/^(MT:|.*mealTicket\?token=)/i, '')
  const inScope = tickets.value.filter(
    (ticket) => ruleOf(ticket).activityId === activityId && is(ticket.ruleId, ticketId),
  )
  // A ticket's token goes before a badge. It is used even when its meal is closed, so that the
  // refusal is logged with its reason.
  const ofToken = inScope.find(({ token }) => token === code)
  if (ofToken) return use(ofToken, call, 1)

  if (code === 'KZ-45') return { needSelect: true, candidates: [] }
  // A badge may carry the guest's code or the plain id, and only guests of this conference are
  // looked through.
  const guest = registeredAt(activityId).find(({ code: own, id }) => [own, String(id)].includes(code))
  if (!guest) throw new Refusal('未识别到有效餐票或参会人')
  // A badge names no meal, so it is narrowed to the meals being served now. Seeded guest 5009
  // holds 'L09' and 'T09', both open today; if neither is refused, the desk has to choose.
  const own = inScope.filter((ticket) => ticket.attendeeId === guest.id && isOpen(ruleOf(ticket)))
  const usable = own.filter((ticket) => !refusalFor(ticket))
  if (usable.length > 1) return { needSelect: true, candidates: usable.map(ticketRow) }
  if (!own.length) throw new Refusal('该参会人没有当前餐次的餐票')
  // With no usable ticket the first open one is still passed on, so that use logs the attempt and
  // throws the actual reason.
  return use(usable[0] ?? own[0], call, 2)
})

// ---------- Issuing ----------

function reissue(ruleId?: string, activityUserId?: string): Ticket {
  // The id is expected as text; a number would match no rule.
  const rule = rules.value.find(({ id }) => String(id) === ruleId)
  const guest = guestOf(activityUserId)
  if (!rule || !guest) throw new Refusal('餐次或参会人不存在')
  const own = tickets.value.find((ticket) => ticket.ruleId === rule.id && ticket.attendeeId === guest.id)
  if (own && !own.voided) throw new Refusal('该参会人已有此餐次的餐票')
  // The same ticket is revived under a new token, so the old code stops working: 'L30' becomes
  // 'L30R', and after another voiding 'L30RR'. Its id stays, and with it the logs and uses counted
  // so far.
  if (own) return Object.assign(own, { voided: false, token: `${own.token}R` })
  // Undoes the 5000 that ticketOf adds, so that the ticket lands on this guest.
  const made = ticketOf(rule.id, guest.id - 5000)
  tickets.value.push(made)
  return made
}

const mealOf = (id: unknown) => oneOf(rules.value, id, '餐次不存在')

/** Answers how many tickets are new. */
function issue(id: unknown, isDue: (guest: Attendee) => unknown = () => true): number {
  // General codes are topped up to totalCount: with 30 of 100 issued, n runs from 31 to 100 and 70
  // are made. Otherwise each fitting guest without a ticket gets one. A voided ticket counts as
  // having one, so repeated issuing neither doubles tickets nor brings voided ones back.
  const rule = mealOf(id)
  const own = tickets.value.filter(({ ruleId }) => ruleId === rule.id)
  const made =
    rule.distributionType === 2
      ? upTo(Math.max(0, rule.totalCount - own.length), own.length + 1).map((n) => ticketOf(rule.id, n, true))
      : guestsOf(rule.activityId)
          .filter((one) => is(one.channelId, rule.applyActivityChannelConfigId ?? '') && isDue(one))
          .filter(({ id }) => !own.some(({ attendeeId }) => attendeeId === id))
          .map((guest) => ticketOf(rule.id, guest.id - 5000))
  tickets.value.push(...made)
  return made.length
}

/** By themselves, meals are issued to whoever has registered (1) or checked in (2) meanwhile. */
export function issueDue(activityId?: string) {
  // Rules that are switched off or have trigger 0 are passed over. Since issue skips guests who
  // have a ticket, this can run before each call.
  for (const { id, status, issueTrigger } of rulesOf(activityId))
    if (status && issueTrigger) issue(id, (guest) => issueTrigger === 1 || arrivalOf(guest.id))
}

/** Guests without a ticket of the rule, or with a voided one. */
function withoutTicket({ ticketId, keyword, ignoreChannel }: Call['query']) {
  // ticketUserStatus 2 marks a voided ticket to be revived, as in ticketRow, and null a guest who
  // never had one. ignoreChannel has to be the text 'true', since it comes from a query.
  const { id: ruleId, activityId, applyActivityChannelConfigId: channel } = mealOf(ticketId)
  return guestsOf(activityId).flatMap((guest) => {
    const { id, signNo, channelId, applyChannelName } = guest
    const own = tickets.value.find((ticket) => ticket.ruleId === ruleId && ticket.attendeeId === id)
    const fits = has(guest, keyword) && (ignoreChannel === 'true' || is(channelId, channel ?? ''))
    if (!fits || (own && !own.voided)) return []
    return {
      ...person(guest),
      activityUserId: id,
      signNo,
      applyChannelName,
      ticketUserStatus: own ? 2 : null,
    }
  })
}

// ---------- Calls that managers and verifiers share ----------

/** Times arrive with slashes, and are compared as texts. */
const dashed = (rule: Call['body']) => ({
  ...rule,
  startTime: rule.startTime.replaceAll('/', '-'),
  endTime: rule.endTime.replaceAll('/', '-'),
})

// Managers can revoke within a day (1440 minutes), the desk within 5 minutes.
for (const family of ['/activity/activitymealticket', '/web/activitymealticket']) {
  const forManagers = family.startsWith('/activity/')
  const minutes = forManagers ? 24 * 60 : 5
  const check = (call: Call) => {
    if (forManagers && !userOf(call).isSuperAdmin) throw new Refusal('无权访问餐票管理', 403)
  }
  const serve: typeof on = (route, handler) =>
    on(route.replace(' ', ` ${family}`), (call, ...ids) => {
      // Rights are checked before anything is issued, so a refused call changes no tickets.
      check(call)
      issueDue(call.query.activityId)
      return handler(call, ...ids)
    })

  serve('GET /list', ({ query }) => paged(rulesOf(query.activityId).map(ruleRow), query))
  serve('GET /analysis', ({ query }) => {
    const rows = rulesOf(query.activityId).map(ruleRow)
    const usedCount = sum(rows.map((row) => row.usedCount))
    // Voided tickets are already left out of totalAvailableCount, so this is what can still be
    // eaten: 38 available and 32 used leave 6.
    const unusedCount = sum(rows.map((row) => row.totalAvailableCount)) - usedCount
    const issuedCount = sum(rows.map((row) => row.issuedCount))
    return { analysis: { ticketCount: rows.length, issuedCount, usedCount, unusedCount } }
  })
  serve('GET /verifyLog', ({ query }) => paged(logsOf(query), query))
  serve('POST /revoke', ({ query }) => {
    // The log is kept and marked, which is enough for usesOf to give the use back. A refused or
    // already revoked log cannot be revoked.
    const log = logs.value.find(({ id }) => String(id) === query.logId)
    if (!log || !isValid(log)) throw new Refusal('未找到可撤销的核销记录')
    const oldest = stamp(0, undefined, new Date(Date.now() - minutes * 60_000))
    if (log.verifyTime < oldest) throw new Refusal('已超过可撤销时间')
    Object.assign(log, { isRevoked: 1, revokeReason: query.reason ?? '' })
  })
  serve('POST /void', (call) => {
    // Tickets that are voided already are not counted again.
    const hit = tickets.value.filter(({ id, voided }) => idsOf(call).includes(String(id)) && !voided)
    for (const ticket of hit) ticket.voided = true
    return { count: hit.length }
  })
  // void keeps the ticket that reissue returns out of the reply.
  serve('POST /reissue', ({ query }) => void reissue(query.ticketId, query.activityUserId))
  serve('POST /verifyByUserTicket', (call) => {
    // ticketUserId is the ticket's own id here, unlike ticketId, which names the rule.
    const ticket = tickets.value.find(({ id }) => String(id) === call.query.ticketUserId)
    return use(ticket, call, Number(call.query.credentialType ?? 3), forManagers ? 3 : 2)
  })

  if (!forManagers) continue

  // The figures stand in the list
  serve('GET /info/:id', (_call, id) => ({ mealTicket: { ...mealOf(id), activityId: undefined } }))
  serve('POST /save', ({ body }) => {
    // The new id comes last so that an id in the body cannot replace it. Both times have to be in
    // the body, if only as empty texts, because dashed calls replaceAll on them.
    const made = { ...mealRule(0, '', 2, {}), ...dashed(body), id: newId() }
    rules.value.push(made)
    return { mealTicket: made }
  })
  // id is split off, so that the rule keeps its own id and is not given the one from the body.
  serve('POST /update', ({ body: { id, ...change } }) => {
    Object.assign(mealOf(id), dashed(change))
  })
  serve('POST /delete', (call) => {
    // Logs and tickets go with their rule, because ruleOf counts on finding it for each of them.
    const stays = (id: number) => !idsOf(call).includes(String(id))
    logs.value = logs.value.filter(({ ruleId }) => stays(ruleId))
    tickets.value = tickets.value.filter(({ ruleId }) => stays(ruleId))
    rules.value = rules.value.filter(({ id }) => stays(id))
  })
  serve('POST /batchStatus', ({ body: { ids, status } }) => {
    const hit = rules.value.filter(({ id }) => ids.map(String).includes(String(id)))
    for (const rule of hit) rule.status = Number(status)
    return { count: hit.length }
  })
  serve('POST /issue/:id', (_call, id) => ({ count: issue(id!) }))
  serve('POST /batchIssue', (call) => ({ count: sum(idsOf(call).map((id) => issue(id))) }))

  serve('GET /userList', ({ query }) => paged(ticketsOf(query), query))
  serve('GET /reissueCandidates', ({ query }) => paged(withoutTicket(query), query))
  serve('POST /batchReissue', ({ body: { ticketId, activityUserIds } }) => {
    const before = tickets.value.length
    const successCount = activityUserIds.filter((id: unknown) => {
      // Looked up anew for each id, so that one sent twice succeeds once and is then skipped.
      const open = withoutTicket({ ticketId: String(ticketId), ignoreChannel: 'true' })
      return (
        open.some(({ activityUserId }) => is(activityUserId, String(id))) &&
        reissue(String(ticketId), String(id))
      )
    }).length
    // Reviving adds no ticket, so what the list did not grow by was revived. If guests 5003 (no
    // lunch ticket) and 5030 ('L30', voided) succeed, the list grows by 1 and 2 - 1 = 1 was
    // reactivated.
    const reactivatedCount = successCount - (tickets.value.length - before)
    return { successCount, reactivatedCount, skippedCount: activityUserIds.length - successCount }
  })

  serve('GET /settlement', ({ query }) => ({
    settlement: {
      items: rulesOf(query.activityId)
        .map(ruleRow)
        .map(({ id, usedCount, ...row }) => ({ ...row, ticketId: id, validUsedCount: usedCount })),
    },
  }))
  const sheet = (path: string, rows: (query: Call['query']) => object[]) =>
    serve(`GET /${path}`, ({ query }) => {
      const found = rows(query)
      // The heading is taken from the first row's keys, so all rows need the same fields in the
      // same order. Without rows the heading is an empty line.
      const lines = [Object.keys(found[0] ?? {}), ...found.map((row) => Object.values(row))]
      return new FileReply(
        `${path}.csv`,
        `\uFEFF${lines.map((line) => line.join(',')).join('\n')}`,
        'text/csv',
      )
    })
  sheet('exportSettlement', ({ activityId }) => rulesOf(activityId).map(ruleRow))
  sheet('exportUsers', ticketsOf)
  sheet('exportTokens', (query) =>
    ticketsOf(query).map(({ ticketName, qrCodeToken }) => ({ ticketName, qrCodeToken })),
  )
  sheet('exportVerifyLog', logsOf)
}

// ---------- Only at the desk ----------

on('GET /web/activitymealticket/searchUserTickets', ({ query }) => paged(ticketsOf(query), query))
on('GET /web/activitymealticket/searchReissueUsers', ({ query }) => paged(withoutTicket(query), query))
// The ticket is made or revived first and verified at once. If use refuses it, the ticket stays
// and the refusal is logged.
on('POST /web/activitymealticket/reissueAndVerify', (call) =>
  use(reissue(call.query.ticketId, call.query.activityUserId), call, 3, 2),
)
