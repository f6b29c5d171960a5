/*
 * Offers meal rules, guests' tickets, verification and settlement through two endpoint sets, one
 * for managers and one for on-site verifiers. `mealFamily` pairs the functions that both sides
 * have under common names, so a screen can pick a side once and call either in the same way. That
 * works only while paired functions take the same arguments in the same order. Calls for one side
 * alone stay outside it.
 */
import type { Row } from '../format/record.ts'
import { apiPost, buildApiUrl, p, type At, type PageResult, type Params } from '../request.ts'
import { inLine, once, read, slow } from './options.ts'

/**
 * Meal rules (the server calls them tickets), the tickets that guests hold, and their verification. Managers and
 * on-site verifiers have endpoints of their own; `mealFamily` names those that do the same.
 */
type Rows = { page?: PageResult<Row> }
/**
 * `count` is optional, so a successful reply may still say nothing about how many tickets were
 * touched.
 */
type Counted = { count?: number }
/**
 * Shared by the verifying calls for on-site use; the id may be a string or a number, so normalize
 * it before comparing.
 */
type Logged = { logId?: string | number }

/**
 * One request stands for the whole list: page 1 with 200 rows. Rules beyond the 200th wouldn't be
 * asked for. Both rule lists spread it after the activity's id.
 */
const everyRule = { page: 1, limit: 200 }

// ---------- Managers ----------

export const listMealTickets = (activityId: string, at: At) =>
  read<Rows>('/activity/activitymealticket/list', { activityId, ...everyRule }, once, at)
export const getMealTicket = (id: string, at: At) =>
  read<{ mealTicket?: Row }>(p`/activity/activitymealticket/info/${id}`, undefined, at)
export const getMealAnalysis = (activityId: string, at: At) =>
  read<{ analysis?: Row }>('/activity/activitymealticket/analysis', { activityId }, at)

/**
 * Its reply can hold the saved rule, which the update below doesn't declare.
 */
export const saveMealTicket = (data: Params, at: At) =>
  apiPost<{ mealTicket?: Row }>('/activity/activitymealticket/save', data, undefined, at)
export const updateMealTicket = (data: Params, at: At) =>
  apiPost('/activity/activitymealticket/update', data, undefined, at)
export const deleteMealTickets = (ids: string[], at: At) =>
  apiPost('/activity/activitymealticket/delete', ids, undefined, at)
/**
 * Wraps ids and status in an object, unlike the delete above, whose body is the bare array.
 */
export const batchSetMealTicketStatus = (ids: string[], status: 0 | 1, at: At) =>
  apiPost<Counted>('/activity/activitymealticket/batchStatus', { ids, status }, undefined, at)
/** Issues what is missing: a ticket for each guest, or general codes up to the stock. */
export const issueMealTicket = (id: string, at: At) =>
  apiPost<Counted>(p`/activity/activitymealticket/issue/${id}`, {}, undefined, slow, at)
/**
 * Sends the ids as the body, while issuing for one rule puts its id in the path.
 */
export const batchIssueMealTickets = (ids: string[], at: At) =>
  apiPost<Counted>('/activity/activitymealticket/batchIssue', ids, undefined, slow, at)

export const listMealTicketUsers = (query: Params, at: At) =>
  read<Rows>('/activity/activitymealticket/userList', query, at)
/**
 * Passes the query as parameters with an empty body, and without the `inLine` option that the
 * verifier's call adds.
 */
export const verifyMealByUserTicket = (query: Params, at: At) =>
  apiPost('/activity/activitymealticket/verifyByUserTicket', {}, query, at)
export const voidMealTicketUsers = (ids: string[], at: At) =>
  apiPost<Counted>('/activity/activitymealticket/void', ids, undefined, at)
/**
 * Names the rule and the guest, not an existing ticket, because the aim is a ticket for that pair.
 */
export const reissueMealTicketUser = (ticketId: string, activityUserId: string, at: At) =>
  apiPost('/activity/activitymealticket/reissue', {}, { ticketId, activityUserId }, at)
export const listMealReissueCandidates = (query: Params, at: At) =>
  read<Rows>('/activity/activitymealticket/reissueCandidates', query, at)

/**
 * Outcome of a batch in up to three counts. Each may be missing, so use a fallback of zero when
 * adding or showing them.
 */
export interface MealReissueOutcome {
  successCount?: number
  /** Had a voided ticket */
  reactivatedCount?: number
  /**
   * A batch can succeed as a request and still have skipped guests, so show this beside the
   * successes.
   */
  skippedCount?: number
}
/**
 * Reissues one rule for many guests: `ticketId` is a single value and `activityUserIds` an array,
 * both in the body. The single call sends its pair as parameters instead.
 */
export const batchReissueMealTickets = (ticketId: string, activityUserIds: string[], at: At) =>
  apiPost<MealReissueOutcome>(
    '/activity/activitymealticket/batchReissue',
    { ticketId, activityUserIds },
    undefined,
    slow,
    at,
  )

export const listMealVerifyLogs = (query: Params, at: At) =>
  read<Rows>('/activity/activitymealticket/verifyLog', query, at)
/**
 * Changes data although its argument is called `query`: it is a POST with parameters and an empty
 * body.
 */
export const revokeMealVerifyLog = (query: Params, at: At) =>
  apiPost('/activity/activitymealticket/revoke', {}, query, at)

export const getMealSettlement = (activityId: string, at: At) =>
  read<{ settlement?: Row }>('/activity/activitymealticket/settlement', { activityId }, at)

/**
 * Needs just the activity, as the settlement spans its rules; the exports below also take a
 * `ticketId`.
 */
export const mealSettlementExportUrl = (activityId: string) =>
  buildApiUrl('/activity/activitymealticket/exportSettlement', { activityId })
export const mealUsersExportUrl = (activityId: string, ticketId: string) =>
  buildApiUrl('/activity/activitymealticket/exportUsers', { activityId, ticketId })
export const mealTokensExportUrl = (activityId: string, ticketId: string) =>
  buildApiUrl('/activity/activitymealticket/exportTokens', { activityId, ticketId })
export const mealVerifyLogExportUrl = (activityId: string, ticketId: string) =>
  buildApiUrl('/activity/activitymealticket/exportVerifyLog', { activityId, ticketId })

// ---------- On-site verifiers, and the desk of managers too ----------

export const listMealTicketsForVerifier = (activityId: string, at: At) =>
  read<Rows>('/web/activitymealticket/list', { activityId, ...everyRule }, at)
/**
 * Declares the same reply as the manager's analysis, which lets `mealFamily` swap one for the
 * other.
 */
export const getMealAnalysisForVerifier = (activityId: string, at: At) =>
  read<{ analysis?: Row }>('/web/activitymealticket/analysis', { activityId }, at)

/**
 * A reply without an error doesn't prove that a meal was verified. Check `needSelect` first, then
 * use `logId` and `ticketUser`, which may both be absent.
 */
export interface MealVerifyReply extends Logged {
  /** The code is a person's, who has several tickets: nothing was verified yet */
  needSelect?: boolean
  /**
   * Goes with `needSelect`: the tickets to choose from.
   */
  candidates?: Row[]
  ticketUser?: Row
}
/** The code goes as it was read: a ticket's code or token, or a badge's code. */
export const verifyMealTicketForVerifier = (
  query: { activityId: string; scanCode: string; ticketId: string },
  at: At,
) => apiPost<MealVerifyReply>('/web/activitymealticket/verify', {}, { ...query, verifyModel: 1 }, inLine, at)
/**
 * Takes a ticket already picked out, not a scanned code, so it sets no `verifyModel`. Its reply
 * type has no `needSelect` either.
 */
export const verifyMealByUserTicketForVerifier = (query: Params, at: At) =>
  apiPost<Logged>('/web/activitymealticket/verifyByUserTicket', {}, query, inLine, at)
export const searchMealUserTicketsForVerifier = (query: Params, at: At) =>
  read<Rows>('/web/activitymealticket/searchUserTickets', query, at)
/**
 * Takes an array even for one ticket, as the manager's version does, so the two stay
 * interchangeable.
 */
export const voidMealTicketUsersForVerifier = (ids: string[], at: At) =>
  apiPost<Counted>('/web/activitymealticket/void', ids, undefined, at)

export const searchMealReissueUsersForVerifier = (query: Params, at: At) =>
  read<Rows>('/web/activitymealticket/searchReissueUsers', query, at)
/**
 * Only reissues; the call below also verifies, and is the one whose reply can carry a `logId`.
 */
export const reissueMealTicketForVerifier = (ticketId: string, activityUserId: string, at: At) =>
  apiPost('/web/activitymealticket/reissue', {}, { ticketId, activityUserId }, at)
/**
 * Does both steps in one request, so the caller has no half-finished state between two calls to
 * deal with.
 */
export const reissueAndVerifyMealForVerifier = (query: Params, at: At) =>
  apiPost<Logged>('/web/activitymealticket/reissueAndVerify', {}, query, inLine, at)

export const listMealVerifyLogsForVerifier = (query: Params, at: At) =>
  read<Rows>('/web/activitymealticket/verifyLog', query, at)
/**
 * Its `query` has to identify the log entry; the loose `Params` type won't catch a missing key.
 */
export const revokeMealVerifyLogForVerifier = (query: Params, at: At) =>
  apiPost('/web/activitymealticket/revoke', {}, query, at)

// ---------- The same, for each of the two ----------

export const mealFamily = {
  manager: {
    listRules: listMealTickets,
    getAnalysis: getMealAnalysis,
    listLogs: listMealVerifyLogs,
    revoke: revokeMealVerifyLog,
    voidTickets: voidMealTicketUsers,
    reissue: reissueMealTicketUser,
  },
  verifier: {
    listRules: listMealTicketsForVerifier,
    getAnalysis: getMealAnalysisForVerifier,
    listLogs: listMealVerifyLogsForVerifier,
    revoke: revokeMealVerifyLogForVerifier,
    voidTickets: voidMealTicketUsersForVerifier,
    reissue: reissueMealTicketForVerifier,
  },
}
/**
 * Derived from the object's keys, so it is `manager` or `verifier` and follows when a side is
 * added. A new side should offer the same six names, or code that indexes by mode stops compiling.
 */
export type MealMode = keyof typeof mealFamily
