/*
 * Answers reads of conferences: one record joined with its microsite and profit share, a paged
 * list searched by name, and a short list for pickers. Without an appid, the lists cover all
 * tenants.
 */
import { profitShareOf } from './commissions.ts'
import { on, paged } from './core.ts'
import { siteOf } from './microsite.ts'
import { activities } from './world.ts'

/** The records of the conferences themselves. */
on('GET /activity/activity/info/:id', (_call, id) => {
  // An unknown id leaves `activity` undefined in the answer; it isn't refused.
  const activity = activities.value.find((one) => one.id === id)
  const record = activity && { ...activity, ...siteOf(id), rate: profitShareOf(id) }
  return { activity: record, forceHotelNeedApply: id === '1002' }
})

on('GET /activity/activity/list', ({ query, appid }) => {
  const own = activities.value.filter((activity) => !appid || activity.appid === appid)
  return paged(
    own.filter(({ name }) => name.includes(query.name ?? '')),
    query,
  )
})

on('GET /activity/activity/findByAppid', ({ appid }) => ({
  result: activities.value
    .filter((activity) => !appid || activity.appid === appid)
    .map(({ id, name }) => ({ id, name, code: `YS${id}` })),
}))
