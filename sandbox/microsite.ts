import { records } from './core.ts'
import { keep } from './keep.ts'

/** The tiles on the conferences' microsites. */
const tiles = records<{ id: number; activityId: string }[]>(() => [])

keep('/cms/cms', tiles, { one: 'cms' })
