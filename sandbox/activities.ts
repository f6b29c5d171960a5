import { on } from './core.ts'
import { activities, channels } from './world.ts'

/** The records of the conferences themselves. */
on('GET /activity/activity/info/:id', (_call, id) => ({
  activity: activities.value.find((activity) => activity.id === id),
}))

on('GET /apply/applyactivitychannelconfig/findByActivityId/:id', (_call, id) => ({
  result: id === '1001' ? channels : [],
}))
