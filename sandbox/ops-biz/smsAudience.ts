/*
 * Works out who would receive a text message, and what it would cost, without sending or storing
 * anything. People come either from a conference's orders or, for speakers, from their tasks, and
 * both kinds then pass the same funnel: name and unit filter, unsubscribed numbers, recent
 * repeats, empty template variables. Each stage works on what the one before it left, so the three
 * filtered counts and finalSendableCount add up to rawCount.
 */
import { orders, personOf } from './applyOrders.ts'
import { lastSignOf } from '../onsite/checkin.ts'
import { on } from '../core.ts'
import { tasksIn, type Task } from '../stage-academic/expertSchedules.ts'
import { experts, invitedAs } from '../stage-academic/experts.ts'
import { tripsOf } from '../stage-academic/expertTrips.ts'
import { isHoused } from '../logistics/hotelRooms.ts'
import { waitsForInvoice } from '../finance/invoices.ts'
import { finds } from '../keep.ts'
import { balanceOf, partsOf, texts, wantsNone, written } from './sms.ts'
import { activityOf } from '../world.ts'

/** Whom a message concerns: registrations, check-ins and the agenda say so. */
interface Person {
  id: number
  name: string
  mobile: string
  unit: string
  channelId: number
  paid: boolean
  owes: boolean
  wantsInvoice: boolean
}
/**
 * The last sign decides: somebody without a sign, or whose latest one has another type, counts as
 * not in.
 */
const isIn = ({ id }: Person) => lastSignOf(id)?.signType === 1

const peopleOf = (activityId: string): Person[] =>
  orders.value
    .filter((order) => order.activityId === activityId)
    .map((order) => {
      const person = personOf(order)
      const { id, contact: name, mobile, unit, channelId } = person
      // Status 1 is paid and 0 is owing. An order with any other status is neither, and then only
      // the sign and hotel audiences can still take it.
      const paid = order.status === 1
      return {
        id,
        name,
        mobile,
        unit,
        channelId,
        paid,
        owes: order.status === 0,
        wantsInvoice: paid && waitsForInvoice(person),
      }
    })

const invited = (activityId: string) => experts.value.filter((expert) => expert.activityId === activityId)

/**
 * Keyed by the audienceType of the request. Speakers are missing here because their rows are built
 * from tasks, not picked from orders.
 */
const audiences: Record<string, (person: Person, activityId: string) => boolean> = {
  unsigned_users: (person) => person.paid && !isIn(person),
  unpaid_orders: ({ owes }) => owes,
  all_registered: ({ paid }) => paid,
  signed_users: isIn,
  // Somebody who isn't an invited expert stays in once paid. An expert drops out as soon as there
  // is an inDate or at least one trip.
  unregistered_pickup({ paid, mobile }, activityId) {
    const expert = invitedAs({ activityId, mobile })
    return paid && !(expert && (expert.inDate || tripsOf(expert).length))
  },
  hotel_assigned_users: ({ mobile }, activityId) => isHoused({ activityId, mobile }),
  invoice_pending: ({ wantsInvoice }) => wantsInvoice,
}

/** By their first talk; who only chairs a topic comes with that */
function speakersOf(activityId: string) {
  const tasks = tasksIn(activityId)
  // Falls back to the first task of any kind, and to undefined for an empty list.
  const firstOf = (own: Task[]) => own.find(({ scheduleId }) => scheduleId) ?? own[0]
  return invited(activityId)
    .flatMap(({ id, name, mobile, unit }) => {
      // The map has text keys, hence String(id). Experts without a task are dropped by the empty
      // array.
      const task = firstOf(tasks.get(String(id)) ?? [])
      return task ? [{ name, mobile, unit, task }] : []
    })
    .sort((a, b) => a.task.startTime.localeCompare(b.task.startTime))
}

const DAY = 86_400_000

on('POST /ai/admin/sms/audience/resolve', ({ appid, body }) => {
  const { activityId, audienceType, channelId, nameFilter, unitFilter } = body
  const { signName, templateCode, templateContent, constantParams, skipRecent24hDedup } = body
  const { name: activity, address } = activityOf(activityId)
  // The channel filter applies to registrations only, and compares as text because the request's
  // channelId is text.
  const people: { name: string; mobile: string; unit: string; task?: Task }[] =
    audienceType === 'speakers_with_schedule'
      ? speakersOf(activityId)
      : peopleOf(activityId).filter(
          (person) =>
            audiences[audienceType]!(person, activityId) &&
            (!channelId || String(person.channelId) === channelId),
        )
  const raw = people.filter(({ name, unit }) => finds(nameFilter, name) && finds(unitFilter, unit))
  const unsubscribed = raw.filter(({ mobile }) => wantsNone(appid, mobile))
  // Only the same template to the same number counts as a repeat, and a text exactly 24 hours old
  // no longer does.
  const isRecent = (mobile: string) =>
    !skipRecent24hDedup &&
    texts.value.some(
      (text) =>
        text.mobile === mobile &&
        text.templateCode === templateCode &&
        Date.now() - new Date(text.createdTime).getTime() < DAY,
    )
  // Compares by object identity, which works because both lists hold the same objects.
  const willing = raw.filter((person) => !unsubscribed.includes(person))
  const fresh = willing.filter(({ mobile }) => !isRecent(mobile))

  // "${name}, ${ time }" gives ["name", "time"].
  const names = Array.from(String(templateContent).matchAll(/\$\{([^}]+)\}/g), ([, name]) => name!.trim())
  const filled = fresh.map(({ name, mobile, task }) => {
    // A startTime of "2030-05-06 09:30:00" becomes "05-06 09:30".
    const talk = task && {
      topic: task.scheduleName ?? task.topicName,
      time: task.startTime.slice(5, 16),
      place: task.placeName,
    }
    // Later entries win: a talk's hall replaces the address as place, and constantParams can't
    // override the name or activity. Without a talk nothing is spread and the address stays.
    const known: Record<string, string> = { ...constantParams, name, activity, place: address, ...talk }
    // A variable nobody knows becomes empty text, which the next filter counts as missing.
    const params = Object.fromEntries(names.map((one) => [one, known[one] ?? '']))
    return { name, mobile, params, text: `【${signName}】${written(templateContent, params)}` }
  })
  // A template without variables has no params, and every() on an empty list is true, so all its
  // rows pass.
  const rows = filled.filter(({ params }) => Object.values(params).every(Boolean))
  // Billing goes by parts, not by people: three rows of two parts each make 6, which costs "0.27".
  const estimatedSmsCount = rows.reduce((sum, { text }) => sum + partsOf(text), 0)
  return {
    data: {
      ok: true,
      audienceLabel: body.audienceLabel,
      funnel: {
        rawCount: raw.length,
        dndFilteredCount: unsubscribed.length,
        recent24hFilteredCount: willing.length - fresh.length,
        missingVarCount: filled.length - rows.length,
        finalSendableCount: rows.length,
      },
      billing: {
        estimatedSmsCount,
        currentBalance: balanceOf(appid),
        balanceEnough: estimatedSmsCount <= balanceOf(appid),
        estimatedCostYuan: (estimatedSmsCount * 0.045).toFixed(2),
      },
      sendRows: rows.map(({ mobile, params }) => ({ mobile, params })),
      previewSamples: rows.slice(0, 6).map(({ name, mobile, text }) => ({
        name,
        mobile,
        renderedText: text,
        charLength: text.length,
        smsParts: partsOf(text),
      })),
      filteredReasons: {
        dndSamples: unsubscribed.map(({ name, mobile }) => ({ name, mobile, reason: '已退订会务短信' })),
      },
    },
  }
})
