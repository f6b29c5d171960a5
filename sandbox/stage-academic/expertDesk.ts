/*
 * Joins stored experts with their tasks, trips, rooms and category into the rows that lists,
 * summaries and other modules read, and serves the calls on experts, categories and the archive.
 * Rows are worked out at each request and never stored; changes go straight into the objects of
 * experts.value and categories.value. The agenda of a conference is read once by tasksIn and then
 * looked up per expert, which is why tasksFor returns a function instead of tasks.
 */
import { on, paged } from '../core.ts'
import { tasksIn, type Task } from './expertSchedules.ts'
import { archive, categories, experts, hasDeclined, newExpert, type Expert } from './experts.ts'
import { tripsOf } from './expertTrips.ts'
import { isHoused } from '../logistics/hotelRooms.ts'
import { finds, idsOf, keep, matching, oneOf } from '../keep.ts'

/** The lists of experts and the calls around them: what is missing of them, and how they are sorted. */
export const family = '/activity/activityguest'

// ---------- As replies show them ----------

/** On a payment for a talk, 800 yuan are free; of larger ones a fifth. */
export const taxOf = (fee: number) => Math.max(0, Math.round((fee > 4000 ? fee * 0.8 : fee - 800) * 20) / 100)

/**
 * The caller hands over the tasks, so that a whole list can share one reading of the agenda. The
 * flags are 0 or 1 and follow from other data: isService needs both bank and idCard, and isTrip is
 * satisfied by an inDate or by at least one trip.
 */
export function expertRow(expert: Expert, tasks: Task[]) {
  const { serviceFee, categoryId, bank, idCard, content } = expert
  // A fee of 3000 gives a tax of 440 and leaves 2560 net; 5000 gives 800 and leaves 4200; up to
  // 800 the tax is 0.
  const taxAmount = taxOf(serviceFee)
  return {
    ...expert,
    categoryName: categories.value.find(({ id }) => id === Number(categoryId))?.name ?? '',
    isInfo: Number(!!content),
    isHotel: Number(isHoused(expert)),
    isTrip: Number(!!expert.inDate || tripsOf(expert).length > 0),
    isService: Number(!!bank && !!idCard),
    taskCount: tasks.length,
    grossFee: serviceFee,
    taxAmount,
    netFee: serviceFee - taxAmount,
  }
}
/**
 * Derived from expertRow, so a field added there is known to every user of the type.
 */
export type ExpertRow = ReturnType<typeof expertRow>

/**
 * Tasks are found by the id as text; an expert without an entry gets an empty list and so a
 * taskCount of 0.
 */
export function expertRows(activityId = ''): ExpertRow[] {
  const tasks = tasksIn(activityId)
  return experts.value
    .filter((expert) => expert.activityId === activityId)
    .map((expert) => expertRow(expert, tasks.get(String(expert.id)) ?? []))
}

export const findExpert = (id: unknown) => oneOf(experts.value, id, '专家不存在或已删除')
/** Of experts of one conference: its agenda is worked out once for all of them */
export function tasksFor([first]: Expert[]) {
  // The first expert alone decides whose agenda is read, so the others must belong to the same
  // conference. An empty list reads the agenda of ''.
  const tasks = tasksIn(first?.activityId ?? '')
  return ({ id }: Expert) => tasks.get(String(id)) ?? []
}
export const tasksOf = (expert: Expert) => tasksFor([expert])(expert)

/** All of these fields that `ids` name */
export function change(ids: unknown[], fields: Partial<Expert>) {
  // Writes into the stored expert, so whoever reads it afterwards sees the new fields.
  for (const id of ids) Object.assign(findExpert(id), fields)
}

// ---------- List and record ----------

const ofTasks: Record<string, (row: ExpertRow) => boolean> = {
  withTask: ({ taskCount }) => taskCount > 0,
  withoutTask: ({ taskCount }) => !taskCount,
}
/**
 * Whoever declined needs no trip. List filter and workbench summary share this condition, so their
 * numbers agree.
 */
const waitsForTrip = (row: ExpertRow) => !row.isTrip && !hasDeclined(row)
const ofTrips: typeof ofTasks = { 0: waitsForTrip }
const ofAnswers: typeof ofTasks = {
  0: hasDeclined,
  1: ({ isAttend }) => isAttend === 1,
}

keep(
  family,
  experts,
  { one: 'activityGuest', show: (expert) => expertRow(expert, tasksOf(expert)), check: newExpert },
  {
    // A search text comes as a name, too
    'GET /list': ({ query: { name = '', keyword = name, taskStatus = '', isAttend = '', ...query } }) => {
      // A value without an entry in these tables, the empty default included, filters nothing.
      // taskStatus and isAttend are taken out of the query, whereas isTrip stays in it and also
      // reaches matching.
      const found = expertRows(query.activityId)
        .filter(ofTasks[taskStatus] ?? (() => true))
        .filter(ofAnswers[isAttend] ?? (() => true))
        .filter(ofTrips[query.isTrip ?? ''] ?? (() => true))
      // Pages are cut last, after all filters, so that they are pages of what was found.
      return paged(matching(found, { ...query, keyword }), query)
    },
  },
)

on(`GET ${family}/workbench-summary`, ({ query }) => {
  const rows = expertRows(query.activityId)
  const count = (is: (row: ExpertRow) => unknown) => rows.filter(is).length
  return {
    summary: {
      total: rows.length,
      withTask: count(({ taskCount }) => taskCount),
      infoIncomplete: count(({ isInfo }) => !isInfo),
      tripPending: count(waitsForTrip),
      serviceIncomplete: count(({ isService }) => !isService),
      signPending: count(({ isService, isServiceSign }) => isService && !isServiceSign),
      signed: count(({ isServiceSign }) => isServiceSign),
      signFileMissing: count(({ isServiceSign, serviceSign }) => isServiceSign && !serviceSign),
    },
  }
})

on(`POST ${family}/checkScheduleTasks`, (call) => {
  const asked = idsOf(call).map(findExpert)
  // Hides the tasksOf of the module on purpose of one shared agenda: that one would read it again
  // for each expert.
  const tasksOf = tasksFor(asked)
  const guestsWithTasks = asked.flatMap((expert) => {
    // The set names a role once, however many tasks an expert has in it.
    const taskTypes = [...new Set(tasksOf(expert).map(({ role }) => role))]
    return taskTypes.length ? [{ id: expert.id, name: expert.name, taskTypes }] : []
  })
  return { data: { hasScheduleTasks: guestsWithTasks.length > 0, guestsWithTasks } }
})

// ---------- Categories ----------

const ofCategories = '/activity/activityguestcategory'
/**
 * Raised before use, so the first category made here gets 43.
 */
let lastCategory = 42

function addCategory(activityId: string, name: string) {
  // A name exists once per conference. This lets the presets and the sync run repeatedly without
  // doubling categories.
  const there = categories.value.find((one) => one.activityId === activityId && one.name === name)
  if (there) return there
  const orderBy = categories.value.length * 10 + 10
  const made = { id: ++lastCategory, activityId, name, orderBy, posterCols: 3, isShowPoster: 1 }
  categories.value.push(made)
  return made
}

keep(
  ofCategories,
  categories,
  { one: 'activityGuestCategory' },
  {
    'GET /list': ({ query }) => ({
      list: categories.value
        .filter(({ activityId }) => activityId === query.activityId)
        .sort((a, b) => a.orderBy - b.orderBy)
        .map((category) => ({
          ...category,
          guestCount: experts.value.filter(({ categoryId }) => Number(categoryId) === category.id).length,
        })),
    }),
    'POST /delete/:id': (_call, id) => {
      // Ids are compared as text because the one from the route is text. The experts are released
      // as well; otherwise they would keep pointing to a category that is gone and count as
      // assigned in the sync.
      categories.value = categories.value.filter((category) => String(category.id) !== id)
      for (const expert of experts.value) if (String(expert.categoryId) === id) expert.categoryId = null
    },
    'POST /updateSort': ({ body }) => {
      for (const { id, orderBy } of Object.values(body)) oneOf(categories.value, id).orderBy = orderBy
    },
    'POST /initPreset': ({ body }) => {
      for (const name of ['大会主席', '会议主持', '会议讲者', '讨论嘉宾']) addCategory(body.activityId, name)
    },
    /** Those without a category get that of their first role. */
    'POST /syncFromSchedule': ({ body: { activityId } }) => {
      const roles = { 主持: '会议主持', 讲者: '会议讲者', 讨论: '讨论嘉宾' }
      const invited = experts.value.filter((expert) => expert.activityId === activityId)
      const tasksOf = tasksFor(invited)
      // The category is made even if nobody fits it. Each round sets categoryId on those it found,
      // so later rounds pass over them, and only the first task of an expert decides.
      const counts = Object.entries(roles).map(([role, name]) => {
        const { id } = addCategory(activityId, name)
        const found = invited.filter((expert) => !expert.categoryId && tasksOf(expert)[0]?.role === role)
        for (const expert of found) expert.categoryId = id
        return found.length
      })
      // The counts come in the order of the keys in roles; reordering those would swap the three
      // results.
      const [hostAssigned, speakerAssigned, discussAssigned] = counts
      return { result: { hostAssigned, speakerAssigned, discussAssigned } }
    },
  },
)
on(`POST ${family}/batchSetCategory`, ({ body: { ids, categoryId } }) => change(ids, { categoryId }))

// ---------- The archive ----------

on('GET /activity/guest/list', ({ query: { name, ...query } }) =>
  paged(
    archive.value.filter((one) => finds(name, one.name)),
    query,
  ),
)
// Takes the name exactly, unlike the list above, and returns all namesakes rather than one.
on('GET /activity/guest/findByName', ({ query }) => ({
  result: archive.value.filter(({ name }) => name === query.name),
}))
