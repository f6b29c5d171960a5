import { on, Refusal, type Call } from './core.ts'
import { idsOf } from './keep.ts'
import { activities, activityOf, placesOf, type Place } from './world.ts'

/** The halls of the conferences. */
const family = '/place/placeactivity'

let lastId = 610_000

/** By its key a live hall is fed, and has its chat. */
function withKey(place: Place) {
  if (Number(place.isLive)) place.pushKey ||= `kzn-${place.id}`
  return place
}

export function addPlace({ activityId, ...fields }: Call['body']): Place {
  const { places } = activityOf(activityId)
  // Only the office switches trainings on, and here is none
  const place = withKey({ vodTrainingMode: 1, ...fields, name: String(fields.name), id: ++lastId })
  places.push(place)
  return place
}

/** The list that holds a hall, and where in it */
function find(id: unknown) {
  for (const activity of activities.value) {
    const index = activity.places.findIndex((place) => String(place.id) === String(id))
    if (index >= 0) return { activity, index, place: activity.places[index]! }
  }
  throw new Refusal('会场不存在或已删除')
}

on(`GET ${family}/findByActivityId/:id`, (_call, id) => ({ result: placesOf(id) }))
on(`GET ${family}/info/:id`, (_call, id) => {
  const { activity, place } = find(id)
  return { placeActivity: { ...place, activityId: activity.id } }
})
on(`POST ${family}/save`, ({ body }) => ({ placeActivity: addPlace(body) }))

/** What isn't sent is lost, but for what the server counts. */
on(`POST ${family}/update`, ({ body }) => {
  const { activity, index, place } = find(body.id)
  const { pvCount, uvCount, virtualPvCount, virtualUvCount } = place
  const counted = { pvCount, uvCount, virtualPvCount, virtualUvCount }
  activity.places[index] = withKey({ ...counted, ...body, id: place.id, name: body.name })
})
on(`POST ${family}/updateQuickConfig`, ({ body }) => {
  const { place } = find(body.id)
  withKey(Object.assign(place, body, { id: place.id }))
})
on(`POST ${family}/delete`, (call) => {
  for (const id of idsOf(call)) {
    const { activity, index } = find(id)
    activity.places.splice(index, 1)
  }
})
