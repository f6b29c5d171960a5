import { on, paged } from './core.ts'
import { activities, channels } from './world.ts'

/** The records of the conferences themselves. */
on('GET /activity/activity/info/:id', (_call, id) => ({
  activity: activities.value.find((activity) => activity.id === id),
}))

on('GET /activity/activity/list', ({ query, appid }) => {
  const own = activities.value.filter((activity) => !appid || activity.appid === appid)
  return paged(
    own.filter(({ name }) => name.includes(query.name ?? '')),
    query,
  )
})

on('GET /apply/applyactivitychannelconfig/findByActivityId/:id', (_call, id) => ({
  result: id === '1001' ? channels : [],
}))
