import { on, paged, records } from './core.ts'

/** The tiles on the conferences' microsites. */
const tiles = records<Record<string, unknown>[]>(() => [])

on('GET /cms/cms/list', ({ query }) =>
  paged(
    tiles.value.filter(({ activityId }) => activityId === query.activityId),
    query,
  ),
)
on('POST /cms/cms/save', ({ body }) => void tiles.value.push({ id: tiles.value.length + 1, ...body }))
