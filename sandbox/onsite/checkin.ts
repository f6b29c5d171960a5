/*
 * Records who enters and leaves a conference and answers the desk's calls about it: scans, lists,
 * statistics, CSV exports, undoing, and the location settings. It all rests on one shared list of
 * signs, which add appends to and which cancelSign and delete replace with a shorter one. The
 * routes that list or count go through signsOf, which narrows the list to a conference's guests, a
 * hall and a time span and sorts it newest first; the rows built from it rely on that order.
 * Periods are worked out afresh from the conference's days and the current date, so the same
 * question can get another answer tomorrow.
 */
import { entitlementOf, userOf } from '../account.ts'
import { guestOf, guestsOf, orderOf, registeredAt, withdrawalOf } from '../ops-biz/applyOrders.ts'
import { hasBadge } from './badges.ts'
import { daysBetween, FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { hallsFrom, isTaken, seatOf, type Seat } from '../logistics/halls.ts'
import { finds, idsOf } from '../keep.ts'
import { activities, activityOf, channels, daysOf, placesOf, type Attendee } from '../world.ts'

/** Check-ins: every figure is computed from these records. */
export interface Sign {
  id: number
  activityUserId: number
  /** 1 in, 2 out */
  signType: number
  /** 0 by staff, 1 the guest's own scan, 2 the guest's code, 3 by position */
  signModel: number
  signTime: string
  placeId: string
  /** Metres from the venue, for a check-in by position */
  signDistance?: number
}

const ANNUAL = '1001'

/** Some minutes ago, but never yesterday. */
export function minutesAgo(minutes: number) {
  const time = stamp(0, undefined, new Date(Date.now() - minutes * 60_000))
  // Shortly after midnight the subtraction lands on the day before: at 00:05, 20 minutes ago would
  // be 23:45 yesterday. Such times become 00:00:00 today, so the sample check-ins still count for
  // today.
  return time.startsWith(stamp().slice(0, 10)) ? time : stamp(0, '00:00:00')
}

/**
 * Shared by the sample records and add, so a record added later has a higher id. lastFirst needs
 * that to order check-ins made within the same second.
 */
let lastId = 8000
const signs = records<Sign[]>(() => {
  const halls = placesOf(ANNUAL)
  // Guests 5002 and then 5044 down to 5020, four minutes apart: index 0 came 3 minutes ago, index
  // 25 came 103 minutes ago. Where index % 5 is 2 the model is 3, which is why the distance is set
  // on just those; index 2 gets 37 metres.
  return [2, ...Array.from({ length: 25 }, (_, n) => 44 - n)].map((n, index) => ({
    id: ++lastId,
    activityUserId: 5000 + n,
    signType: 1,
    signModel: [1, 2, 3, 1, 0][index % 5]!,
    signTime: minutesAgo(3 + index * 4),
    placeId: String(halls[index % 6 === 5 ? 1 : 0]!.id),
    ...(index % 5 === 2 && { signDistance: 35 + index }),
  }))
})

/** By conference: how near guests have to be who check themselves in */
const fences = records<Record<string, Call['body']>>(() => ({
  [ANNUAL]: {
    signLocationEnabled: 1,
    signLongitude: '120.153576',
    signLatitude: '30.287459',
    signAddress: '云杉会议中心',
    signRadius: 300,
    // The last hall lies in another building
    signPlaceConfigs: placesOf(ANNUAL).map(({ id, name }, n) => ({
      placeId: String(id),
      placeName: name,
      ...(n === 2
        ? {
            overrideEnabled: 1,
            longitude: '120.155210',
            latitude: '30.288940',
            address: '云杉会议中心 2 号楼',
            radius: 150,
          }
        : { overrideEnabled: 0, longitude: '', latitude: '', address: '', radius: 300 }),
    })),
  },
}))
/**
 * A conference that never saved its settings gets location checks switched off and no address, so
 * readers must expect the coordinates to be undefined.
 */
const fenceOf = (activityId: string) =>
  fences.value[activityId] ?? { signLocationEnabled: 0, signPlaceConfigs: [] }

/** A conference of several days counts each by itself, but only while it runs: else who came early isn't there. */
function periodsOf(activityId: string) {
  const [today, tomorrow] = [0, 1].map((days) => stamp(days).slice(0, 10)) as [string, string]
  // The annual one's first day had no door yet
  const days = daysOf(activityOf(activityId)).slice(activityId === ANNUAL ? 1 : 0)
  // An empty result means "don't split by day": signsOf then finds no period for any key and
  // counts check-ins of all days. This holds for a one-day conference and for each date outside
  // the days listed here.
  if (days.length < 2 || !days.includes(today)) return []
  const names: Record<string, string> = { [today]: '今日签到', [tomorrow]: '明日签到' }
  return days.map((day) => {
    const [, month, date] = day.split('-').map(Number)
    const [startTime, endTime] = [`${day} 00:00:00`, `${day} 23:59:59`]
    const label = names[day] ?? `${month}月${date}日`
    // Plain text comparison is enough, as the dates are written year first with padded months and
    // days.
    const status = day < today ? 'ended' : day > today ? 'upcoming' : 'active'
    // The key comes back from the client as periodKey and signsOf looks it up by exact match, so
    // its format has to stay the same between two calls.
    return { key: `${startTime}|${endTime}`, label, startTime, endTime, status }
  })
}
/**
 * Undefined when there are no periods. The callers cope: one falls back on signsOf's default
 * scope, the other spreads it into an object, where undefined adds nothing.
 */
const periodNow = (activityId: string) => periodsOf(activityId).find(({ status }) => status === 'active')

// ---------- What a question covers ----------

type Scope = Partial<Record<'placeId' | 'periodKey' | 'startTime' | 'endTime', string>>

/** A check-in without a hall counts in all of them */
const isAt = ({ placeId }: Sign, place: unknown) => !place || !placeId || placeId === String(place)

const lastFirst = (a: Sign, b: Sign) => b.signTime.localeCompare(a.signTime) || b.id - a.id

/**
 * Check-ins of people not registered at this conference drop out first, since the list holds those
 * of all conferences. The filters make a new array, so sorting leaves the stored order alone.
 */
function signsOf(activityId: string, { placeId, periodKey, startTime, endTime }: Scope = {}): Sign[] {
  const guests = new Set(registeredAt(activityId).map(({ id }) => id))
  const period = periodsOf(activityId).find(({ key }) => key === periodKey)
  // An explicit time beats the period's, and an empty string counts as not given. The fallbacks
  // are bounds for text comparison: '' sorts before every time and '9' after any year that starts
  // with 2. Both ends are inclusive, which is why periods can end at 23:59:59.
  const from = startTime || period?.startTime || ''
  const to = endTime || period?.endTime || '9'
  return signs.value
    .filter((sign) => guests.has(sign.activityUserId) && isAt(sign, placeId))
    .filter(({ signTime }) => signTime >= from && signTime <= to)
    .sort(lastFirst)
}

/** When somebody came, wherever it was */
export const arrivalOf = (guest: number) =>
  signs.value.find((sign) => sign.activityUserId === guest && sign.signType === 1)

/** Who came to a place, and when; of several days, today */
export function arrivalsAt(activityId: string, placeId: unknown) {
  const arrivals = signsOf(activityId, periodNow(activityId)).filter(
    (sign) => sign.signType === 1 && isAt(sign, placeId),
  )
  // Arrivals come newest first and a Map keeps the last value set for a key, so each guest ends up
  // with the earliest one: of 09:40 and 08:10, 08:10 stays.
  return new Map(arrivals.map((sign) => [sign.activityUserId, sign]))
}

/** Whether somebody came in or went out last; wherever it was */
export const lastSignOf = (guest: number) =>
  signs.value.filter(({ activityUserId }) => activityUserId === guest).sort(lastFirst)[0]

/**
 * The assertion relies on callers passing signs that came out of signsOf, which has already
 * dropped those without a registered guest.
 */
const attendeeOf = (sign: Sign) => guestOf(sign.activityUserId)!
const placeName = (placeId: string) =>
  activities.value.flatMap(({ places }) => places).find(({ id }) => String(id) === placeId)?.name
/**
 * A percentage with one decimal: 26 of 45 is 577.8 per thousand, rounded to 578, so 57.8. An empty
 * whole gives 0 instead of NaN.
 */
const rate = (part: number, whole: number) => (whole ? Math.round((part / whole) * 1000) / 10 : 0)
const inPercent = (value: number) => `${value.toFixed(1)}%`

/** What every reply says of a guest, to whoever stands at this door */
function person(guest: Attendee, placeId?: unknown) {
  const { contact, mobile, unit, signNo, remarks, applyChannelName, applyOrderId, orderSn } = guest
  const order = { applyChannelName, applyOrderId, orderSn, badgePrinted: hasBadge(guest) }
  const seatLabel = seatOf(guest.id, placeId)?.displayLabel ?? ''
  return { contact, mobile, unit, signNo, seatLabel, remarks, ...order }
}

function signRow(sign: Sign) {
  const attendee = attendeeOf(sign)
  const { activityId } = attendee
  const { signLongitude, signLatitude, signAddress } = fenceOf(activityId)
  // The id in this row is the check-in's, which cancelSign and delete expect, whereas attendeeRow
  // puts the guest's id there. The venue's coordinates are added just where a distance was
  // recorded, and a distance of 0 counts as recorded.
  return {
    ...person(attendee, sign.placeId),
    ...sign,
    placeName: placeName(sign.placeId),
    channelName: attendee.applyChannelName,
    signPeriodLabel: periodsOf(activityId).find(
      ({ startTime, endTime }) => sign.signTime >= startTime && sign.signTime <= endTime,
    )?.label,
    ...(sign.signDistance !== undefined && { signLongitude, signLatitude, signAddress }),
  }
}

function attendeeRow(attendee: Attendee, inScope: Sign[], door?: string) {
  const own = inScope.filter(({ activityUserId }) => activityUserId === attendee.id)
  // inScope has to be sorted newest first, because find then yields the latest entry and the
  // latest exit. Either may be undefined, hence the fallbacks below.
  const [into, out] = [1, 2].map((type) => own.find(({ signType }) => signType === type))
  return {
    id: attendee.id,
    activityUserId: attendee.id,
    qrCodeValue: attendee.code,
    ...person(attendee, door),
    applyActivityChannelConfigName: attendee.applyChannelName,
    signed: Boolean(into),
    signOut: Boolean(out),
    signType: out ? 2 : into ? 1 : 0,
    signTime: into?.signTime,
    signOutTime: out?.signTime,
    placeId: (into ?? out)?.placeId,
    placeName: placeName((into ?? out)?.placeId ?? ''),
    signPlaceName: placeName(into?.placeId ?? ''),
  }
}

// ---------- Figures ----------

const MODELS = ['后台签到', '微信扫码签到', '扫签到码签到', '定位打卡签到']

const countSigned = (guests: Attendee[], inScope: Sign[], type = 1) => {
  // The set makes a guest who came in three times count once. Counting from the guests' side lets
  // the same inScope serve a single channel's guests too, and keeps unsignedCount in shares from
  // going below zero.
  const there = new Set(inScope.filter((sign) => sign.signType === type).map((sign) => sign.activityUserId))
  return guests.filter(({ id }) => there.has(id)).length
}

function shares(guests: Attendee[], inScope: Sign[]) {
  const signedCount = countSigned(guests, inScope)
  const signRateValue = rate(signedCount, guests.length)
  return {
    signedCount,
    unsignedCount: guests.length - signedCount,
    signRate: inPercent(signRateValue),
    signRateValue,
  }
}

/** Arrivals in each quarter of an hour of the last two hours. */
function trend(arrivals: Sign[]) {
  const quarter = 15 * 60_000
  // Rounded up, so that the quarter still running is the last bucket: at 10:07 this is 10:15, and
  // the buckets run from 08:15-08:30 to 10:00-10:15.
  const now = Math.ceil(Date.now() / quarter) * quarter
  const buckets = Array.from({ length: 8 }, (_, n) => {
    const [from, to] = [n - 8, n - 7].map((steps) => stamp(0, undefined, new Date(now + steps * quarter)))
    // The end is exclusive, so an arrival at exactly 10:00:00 falls into one bucket, not two.
    const count = arrivals.filter(({ signTime }) => signTime >= from! && signTime < to!).length
    return { label: from!.slice(11, 16), rangeLabel: `${from!.slice(11, 16)}-${to!.slice(11, 16)}`, count }
  })
  // At least 1, or else every empty bucket would be a peak when nobody has come. Buckets that tie
  // for the highest count are all marked.
  const most = Math.max(1, ...buckets.map(({ count }) => count))
  return buckets.map((bucket) => ({ ...bucket, isPeak: bucket.count === most }))
}

/** Who has a place on the platform or in the first rows of a conference's hall, and isn't there */
function seatOverview(activityId: string, inScope: Sign[], door?: string) {
  // Without a hall for this conference the list of seats is empty, the totals are 0 and the rate
  // reads 0.0%.
  const hall = hallsFrom(door).find((one) => one.activityId === activityId)
  const vips = (hall?.seats ?? []).filter(
    (seat) => isTaken(seat) && ['VIP_SEAT', 'STAGE_SEAT'].includes(seat.slotType),
  )
  const isHere = (seat: Seat) =>
    inScope.some(({ activityUserId, signType }) => activityUserId === seat.guest && signType === 1)
  const missing = vips.filter((seat) => !isHere(seat))
  const vipSigned = vips.length - missing.length
  return {
    hasVenue: !!hall,
    venueId: hall?.id,
    venueName: hall?.venue.name,
    vipTotal: vips.length,
    vipSigned,
    vipUnsigned: missing.length,
    vipSignRate: inPercent(rate(vipSigned, vips.length)),
    unarrivedVips: missing.map(({ id, guest, manual, displayLabel, zoneId }) => {
      // A seat may be taken by someone entered by hand, whom guestOf doesn't find. The name then
      // comes from the seat itself, and quick sign-in is off because there is no guest id to sign
      // in.
      const known = guestOf(guest)
      return {
        ...(known ? person(known) : { contact: manual!.manualName, unit: manual!.manualUnit }),
        assignmentId: id,
        slotId: id,
        seatLabel: displayLabel,
        zoneName: hall?.zones.find((zone) => zone.id === zoneId)?.name,
        canQuickSign: !!known,
        activityUserId: known?.id,
      }
    }),
  }
}

export function signStats(activityId: string, scope: Scope = {}) {
  // These guests are the denominator, while signsOf filters by registeredAt. Someone found only
  // there shows up in recentSigns and in the counts of arrivals, but not in signedCount.
  const guests = guestsOf(activityId)
  const inScope = signsOf(activityId, scope)
  const arrivals = inScope.filter(({ signType }) => signType === 1)
  // Each period is counted again with the scope's hall but without its times, so choosing one day
  // doesn't empty the figures of the others.
  const periods = periodsOf(activityId)
  const since = stamp(0, undefined, new Date(Date.now() - 600_000))
  return {
    totalApply: guests.length,
    ...shares(guests, inScope),
    signOutCount: countSigned(guests, inScope, 2),
    recent10mCount: arrivals.filter(({ signTime }) => signTime >= since).length,
    recentSigns: inScope.slice(0, 20).map(signRow),
    seatOverview: seatOverview(activityId, inScope, scope.placeId),
    hasSignPeriods: periods.length > 0,
    periods: periods.map((one) => ({
      ...one,
      ...shares(guests, signsOf(activityId, { placeId: scope.placeId, periodKey: one.key })),
    })),
    channelBreakdown: channels.value
      .map(({ id, name }) => ({ id, name, of: guests.filter(({ channelId }) => channelId === id) }))
      .filter(({ of }) => of.length)
      .map(({ id, name, of }) => ({
        channelId: id,
        channelName: name,
        totalCount: of.length,
        ...shares(of, inScope),
      })),
    modelBreakdown: MODELS.map((label, model) => {
      // The position in MODELS is the signModel number, so the order of those labels matters.
      // Records are counted here, not guests: someone who came in twice adds two, and the
      // percentages are shares of all arrivals in scope.
      const count = arrivals.filter(({ signModel }) => signModel === model).length
      return { model, label, count, percent: rate(count, arrivals.length) }
    }).filter(({ count }) => count),
    trendBuckets: trend(arrivals),
    trendWindowLabel: '近 2 小时每 15 分钟入场人次',
  }
}

// ---------- Calls ----------

const family = '/activity/activityusersign'

function add(activityUserId: number, signModel: number, type: unknown, placeId: unknown) {
  const sign = { id: ++lastId, activityUserId, signModel, signTime: stamp() }
  // A missing type means coming in. A missing hall is stored as an empty string, which isAt lets
  // count everywhere.
  signs.value.push({ ...sign, signType: Number(type ?? 1), placeId: String(placeId ?? '') })
}

function mayCheckIn(call: Call) {
  const { isAdmin, moduleCodes, permCodes } = entitlementOf(userOf(call), String(call.body.activityId))
  // As soon as a user holds any onsite_sign: permission, the single permissions decide and the
  // module no longer does: with the module and some other onsite_sign: permission, but without
  // onsite_sign:checkin, the answer is no. The module alone suffices only when there are none.
  const one = permCodes.some((perm) => perm.startsWith('onsite_sign:'))
  return isAdmin || (one ? permCodes.includes('onsite_sign:checkin') : moduleCodes.includes('onsite_sign'))
}

/**
 * Unpaid orders are reported before a withdrawal. Callers take a falsy result as nothing standing
 * in the way.
 */
const refusalFor = (guest: Attendee) =>
  orderOf(guest)?.status === 0 ? '该报名尚未付款' : withdrawalOf(guest)

on(`POST ${family}/scanSign`, (call) => {
  if (!mayCheckIn(call)) throw new Refusal('没有签到权限')
  const { body } = call
  const code = String(body.scanCode ?? '').trim()
  const guest = registeredAt(String(body.activityId)).find(({ code: own, mobile, signNo, id }) =>
    [own, mobile, signNo, String(id)].includes(code),
  )
  if (!guest) throw new Refusal('未找到该参会人，请核对二维码')
  const refused = refusalFor(guest)
  // With force, staff can override an unpaid or withdrawn registration. The next check comes after
  // this one and ignores force.
  if (refused && !body.force) throw new Refusal(refused)
  if (guest.code === 'KZ-04') throw new Refusal('网络报名请到服务台换证')
  const today = stamp().slice(0, 10)
  // A repeat is the same guest, direction, day and hall. Having come yesterday, or to another hall
  // today, still leads to a new record; an earlier one without a hall matches whichever hall is
  // asked for.
  const same = (sign: Sign) =>
    sign.activityUserId === guest.id &&
    sign.signType === Number(body.type ?? 1) &&
    sign.signTime.startsWith(today) &&
    isAt(sign, body.placeId)
  // A repeated scan is no error: the reply names the guest as usual with alreadySigned set, and
  // nothing is stored. With force a second record is written.
  const alreadySigned = !body.force && signs.value.some(same)
  if (!alreadySigned) add(guest.id, 2, body.type, body.placeId)
  return { alreadySigned, user: { id: guest.id, ...person(guest, body.placeId) } }
})

on(`GET ${family}/signStats`, ({ query }) => signStats(query.activityId ?? '', query))

/**
 * An empty filter lets everything through. Both sides are compared as text, so '0' from the query
 * is a real filter and finds model 0.
 */
const is = (value: unknown, wanted: string | undefined) => !wanted || String(value) === wanted

on(`GET ${family}/list`, ({ query }) => {
  const rows = signsOf(query.activityId ?? '', query).filter((sign) => {
    const { contact, mobile, unit, signNo, channelId } = attendeeOf(sign)
    return (
      finds(query.contact, contact) &&
      finds(query.mobile, mobile) &&
      finds(query.unit, unit) &&
      is(signNo, query.signNo) &&
      is(channelId, query.channelConfigId) &&
      is(sign.signType, query.signType) &&
      is(sign.signModel, query.signModel)
    )
  })
  return paged(rows.map(signRow), query)
})

// The three reports hold the same rows and differ in the file name alone.
for (const report of ['exportFull', 'exportSummary', 'export']) {
  on(`GET ${family}/${report}`, ({ query }) => {
    const rows = signsOf(query.activityId ?? '', query).map(signRow)
    const lines = rows.map((row) => [row.contact, row.mobile, row.placeName, row.signTime].join())
    return new FileReply(`${report}.csv`, ['姓名,手机,会场,时间', ...lines].join('\n'), 'text/csv')
  })
}

on(`GET ${family}/searchAttendee`, ({ query }) => {
  // The scope limits the check-ins, not the guests: somebody who came only to another hall is
  // still listed, with signType 0. The unsigned filter keeps just those with neither an entry nor
  // an exit in scope.
  const inScope = signsOf(query.activityId ?? '', query)
  const rows = guestsOf(query.activityId ?? '')
    .filter(({ contact, mobile, unit, signNo, orderSn, code }) =>
      finds(query.keyword, contact, mobile, unit, signNo, orderSn, code),
    )
    .map((attendee) => attendeeRow(attendee, inScope, query.placeId))
    .filter(({ signType }) => query.signStatus !== 'unsigned' || !signType)
  return paged(rows, query)
})

on(`GET ${family}/sign`, ({ query }) => {
  const guest = guestOf(query.activityUserId)
  if (!guest) throw new Refusal('参会人不存在')
  const refused = refusalFor(guest)
  if (refused) throw new Refusal(refused)
  // This GET changes state: each call that gets here adds a record by staff. There is no force, so
  // a refusal above is final.
  add(guest.id, 0, query.type, query.placeId)
})

/** Of what counts now, the last day: an earlier one was another check-in */
function lastSignsOf({ activityId, activityUserId, placeId }: Call['body']) {
  const inScope = signsOf(activityId, { placeId, ...periodNow(activityId) })
  const own = inScope.filter((sign) => String(sign.activityUserId) === String(activityUserId))
  // The newest check-in sets the day, and entries and exits of that day are returned together: in
  // on Monday, in and out on Tuesday gives Tuesday's two. With no check-ins the callback doesn't
  // run, so own[0] isn't read.
  return own.filter(({ signTime }) => !daysBetween(signTime, own[0]!.signTime))
}

on(`POST ${family}/cancelSign`, ({ body }) => {
  const { signId } = body
  const gone = signId ? signs.value.filter(({ id }) => String(id) === String(signId)) : lastSignsOf(body)
  if (!gone.length) throw new Refusal('未找到可撤销的签到记录')
  // includes compares by identity, which works because signsOf hands on the stored objects;
  // copying them there would make cancelling without a signId remove nothing.
  signs.value = signs.value.filter((sign) => !gone.includes(sign))
})

on(`POST ${family}/delete`, (call) => {
  const ids = idsOf(call)
  signs.value = signs.value.filter(({ id }) => !ids.includes(String(id)))
})

on(`GET ${family}/locationConfig`, ({ query: { activityId = '' } }) => {
  const fence = fenceOf(activityId)
  const { signLongitude: longitude, signLatitude: latitude, signAddress: address } = fence
  const activityLocation = { longitude, latitude, address }
  // The fence is spread first so that the names after it win, even over an activityId that was
  // saved along with it.
  return { ...fence, activityId, activityLocation, places: placesOf(activityId) }
})
on(`POST ${family}/saveLocationConfig`, ({ body }) => {
  // The body replaces the former settings as a whole, so a field left out is gone afterwards.
  fences.value[body.activityId] = body
})
