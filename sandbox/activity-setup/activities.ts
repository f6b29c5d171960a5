/*
 * Serves the conferences: reading, creating, copying and updating them. A record is stored in two
 * places, its own fields in `activities` and all others at the microsite, so `write` splits what
 * comes in and `recordOf` joins it again. Every new conference goes through `make`, which finds an
 * id, refuses a taken code, stores the record and logs it. A copy is made the same way from its
 * source's record, then gets the ticked parts and a mark in `undated`, which the first update that
 * moves its start uses up.
 */
import { userOf } from '../account.ts'
import { regionName } from './activitySetup.ts'
import { copyChannels, moveChannels } from './applyChannels.ts'
import { profitShareOf } from '../finance/commissions.ts'
import { noteNew } from '../finance/operationLogs.ts'
import { daysBetween, daysLater, on, paged, records, Refusal, type Call } from '../core.ts'
import { finds } from '../keep.ts'
import { copyHotels, moveStocks } from '../logistics/hotelStocks.ts'
import { copyMeals, moveMeals } from '../onsite/mealRecords.ts'
import { copyExhibitors } from '../ops-biz/exhibitors.ts'
import { addTiles, mainTilesOf, siteOf } from '../ops-biz/microsite.ts'
import { addPlace } from '../places.ts'
import { copyOrganiser } from '../settings.ts'
import { copyAgenda, moveAgenda } from '../stage-academic/agenda.ts'
import { copyExperts } from '../stage-academic/experts.ts'
import { activities, activityOf, codeOf, type Activity, type Place } from '../world.ts'

/** The records of the conferences themselves. What isn't a field of theirs belongs to the microsite. */
function recordOf({ places: _, ...activity }: Activity) {
  const { id, provinceId, cityId } = activity
  const names = { provinceName: regionName(provinceId), cityName: regionName(cityId), clientName: '' }
  // The computed fields stand last on purpose. Copies and forms send them back, and `write` then
  // stores them at the microsite, where an old province name or rate must not win.
  return { ...activity, ...siteOf(id), ...names, rate: profitShareOf(id), fileList: [], appFileList: [] }
}

on('GET /activity/activity/info/:id', (_call, id) => {
  const activity = activities.value.find((one) => one.id === id)
  return { activity: activity && recordOf(activity), forceHotelNeedApply: id === '1002' }
})

on('GET /activity/activity/list', ({ query, appid }) => {
  const { name, code } = query
  const own = activities.value.filter((activity) => !appid || activity.appid === appid)
  return paged(own.filter((one) => finds(name, one.name) && finds(code, one.code)).map(recordOf), query)
})

on('GET /activity/activity/findByAppid', ({ appid }) => ({
  result: activities.value
    .filter((activity) => !appid || activity.appid === appid)
    .map(({ id, name, code }) => ({ id, name, code })),
}))

// ---------- New ones, and changes ----------

const hyphened = (time: unknown) => String(time).replaceAll('/', '-')

/**
 * What belongs to the conference itself. A name that is missing here, and isn't a time or the id,
 * ends up at the microsite.
 */
const fields = ['appid', 'code', 'name', 'provinceId', 'cityId', 'address', 'groupId'] as const

function refuseTaken(code: string, id?: string) {
  // With an id, the conference's own code doesn't count as taken, so an update may send it
  // unchanged.
  if (activities.value.some((one) => one.code === code && one.id !== id))
    throw new Refusal(`会议编号 ${code} 已被使用，请更换`)
}

/** What an update leaves out stays; all else is stored as it comes. */
function write(activity: Activity, body: Call['body']) {
  // The id is taken out, or it would be stored at the microsite and come back from there.
  const { id: _, startTime = activity.startTime, endTime = activity.endTime, ...rest } = body
  const own = Object.fromEntries(fields.filter((name) => name in rest).map((name) => [name, rest[name]]))
  const site = Object.entries(rest).filter(([name]) => !(name in own))
  const times = { startTime: hyphened(startTime), endTime: hyphened(endTime) }
  // Groups are compared as text: 61 becomes "61", while 0 or nothing becomes "".
  Object.assign(activity, own, times, { groupId: String(rest.groupId || '') })
  Object.assign(siteOf(activity.id), Object.fromEntries(site))
}

/** The next one whose code is free, too: some conferences have been given another's */
function nextId(appid: string) {
  // Starts at 3001 unless an id is higher already. If the code for 3001 is in use, it goes on to
  // 3002.
  let id = Math.max(3000, ...activities.value.map((one) => Number(one.id))) + 1
  while (activities.value.some(({ code }) => code === codeOf(appid, id))) id++
  return String(id)
}

function make(call: Call): Activity {
  // The tenant comes from the form, else from the call, else from the user who is signed in.
  const { appid = call.appid || userOf(call).appid, code } = call.body
  const id = nextId(appid)
  const made = { id, appid, code: code || codeOf(appid, id), places: [] } as Partial<Activity> as Activity
  // Comes before anything is stored, so a refusal leaves no half-made conference behind.
  refuseTaken(made.code)
  // The code is set again because the body may hold an empty one.
  write(made, { ...call.body, appid, code: made.code })
  activities.value.push(made)
  noteNew(call, id)
  return made
}

/** The standard form gets no id back: it finds its conference by the code. */
on('POST /activity/activity/save', (call) => void make(call))

on('POST /activity/activity/quickSave', (call) => {
  // `cmsItemIds` is taken out only to keep it from the microsite; the tiles come from `cmsItems`.
  const { cmsItems = [], cmsItemIds: _, banner, ...body } = call.body
  const { id, code } = make({ ...call, body: { ...body, mobileBanner: banner, pcBanner: banner } })
  addTiles(id, cmsItems)
  return { activityId: Number(id), activityCode: code }
})

/** Copies that still have the dates of their source: the first change of these moves what came along */
const undated = records(() => new Set<string>())

on('POST /activity/activity/copy', (call) => {
  const { name } = call.body
  const source = activityOf(call.body.id)
  // Without its code, the copy gets a new one from `make`; the source's id is dropped in `write`.
  const { code: _, ...record } = recordOf(source)
  const body = { ...record, name, accessStatus: 1 }
  const made = make({ ...call, body })
  addTiles(made.id, mainTilesOf(source.id))
  copyOrganiser(source.id, made.id)
  copyParts(source, made.id, call.body)
  undated.value.add(made.id)
  return { data: { activityId: Number(made.id) }, activityCode: made.code, activityName: name }
})

/** What is ticked; talks bring their halls along. */
function copyParts({ id: from, places }: Activity, to: string, ticked: Call['body']) {
  const copyHall = ({ name, isLive }: Place) => addPlace({ activityId: to, name, isLive }).id
  const halls = ticked.copyPlaces || ticked.copySchedules ? places : []
  // Old hall id to new one, so that the copied talks can point to the new halls.
  const newHalls = new Map(halls.map((place) => [String(place.id), copyHall(place)]))
  // Meals get this map in any case; it's empty if the channels weren't ticked. It has to be filled
  // before the meals are copied.
  const newChannels = ticked.copyChannels ? copyChannels(from, to) : new Map()
  const newExperts = ticked.copyGuests ? copyExperts(from, to) : new Map()
  if (ticked.copySchedules) copyAgenda(from, to, newHalls, newExperts)
  if (ticked.copyMealTickets) copyMeals(from, to, newChannels)
  if (ticked.copyMerchants) copyExhibitors(from, to)
  if (ticked.copyHotels) copyHotels(from, to)
}

on('POST /activity/activity/update', ({ body }) => {
  const activity = activityOf(body.id)
  // Taken before `write`, which changes this same object.
  const { startTime, endTime } = activity
  refuseTaken(body.code, activity.id)
  write(activity, body)
  const days = daysBetween(startTime, activity.startTime)
  // With the same start day, the mark stays for a later update. Otherwise `delete` answers true
  // just once, so the parts move a single time.
  if (!days || !undated.value.delete(activity.id)) return
  // What is later than its last day was has been set for the new dates
  const later = (time: string) => (daysBetween(time, endTime) < 0 ? time : daysLater(time, days))
  // A source from the 3rd to the 5th, moved by 7 days: a time on the 4th becomes the 11th, one on
  // the 20th stays.
  for (const move of [moveChannels, moveAgenda, moveMeals]) move(activity.id, later)
  moveStocks(activity.id, days)
})
on(
  'POST /activity/activity/updateAccessStatus',
  ({ body }) => void Object.assign(siteOf(String(body.id)), { accessStatus: body.accessStatus }),
)

// Only a proposal: nothing is reserved, and the same code comes again until a conference takes it.
on('GET /activity/activity/generateCode', ({ appid }) => ({ generatedCode: codeOf(appid, nextId(appid)) }))
// A free code gets an empty answer, a taken one the refusal.
on('GET /activity/activity/checkCodeUnique', ({ query }) => refuseTaken(query.code!, query.id))
