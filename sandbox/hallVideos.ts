/*
 * Lists the course chapters of a conference with the names of their halls, and tells which halls
 * train and whether watching live takes a registration. Both calls get the halls from `placesOf`.
 */
import { on, records } from './core.ts'
import { activities, placesOf } from './world.ts'

/** The recorded courses of the halls, in chapters. */
interface Chapter extends Record<string, unknown> {
  id: number
  activityId: string
  placeId: number
  name: string
  isRequired: number
}

const chapters = records<Chapter[]>(() => [
  { id: 4101, activityId: '1001', placeId: 10_012, name: '必修课程', isRequired: 1, status: 1 },
  { id: 4102, activityId: '1001', placeId: 10_012, name: '选修拓展', isRequired: 0, status: 1 },
  { id: 4103, activityId: '1001', placeId: 10_013, name: '护理规范', isRequired: 1, status: 1 },
])

on('GET /place/placeactivityvideocategory/listByActivity', ({ query }) => ({
  list: chapters.value
    .filter(({ activityId }) => activityId === query.activityId)
    .map((chapter) => ({
      ...chapter,
      placeName: placesOf(query.activityId).find(({ id }) => id === chapter.placeId)?.name,
    })),
}))

/** Halls that train, until somebody says otherwise */
const training = [10_012, 10_013, 10_021]
/** Whoever wants to watch live there needn't be registered */
const openToAll = ['1002']

on('GET /place/placeactivity/vodTrainingAuth/:id', (_call, activityId) => {
  // The default applies only where a hall has no `vodTrainingMode`, so a stored 0 beats the
  // `training` list, and `Number` makes a text '0' count as off, too.
  const places = placesOf(activityId).filter(({ id, vodTrainingMode = training.includes(id) }) =>
    Number(vodTrainingMode),
  )
  // The first training hall is the default, or null without one. An unknown conference answers 0
  // for `liveNeedApply`.
  return {
    trainingPlaceCount: places.length,
    defaultTrainingPlaceId: places[0]?.id ?? null,
    liveNeedApply:
      activities.value.some(({ id }) => id === activityId) && !openToAll.includes(activityId) ? 1 : 0,
  }
})
