/*
 * Answers the album's requests from in-memory records of photos, categories and settings. Photos
 * point to a category by `categoryId`, and the lists work out names and counts on each request, so
 * nothing derived has to be kept in step. The state of the face index sits on the photos
 * themselves, while a counter for each conference says how many more requests for face statistics
 * its job needs. Starting a job sets that counter, asking for the statistics advances it, and
 * clearing the index ends it.
 */
import { FileReply, on, paged, records, stamp, type Call } from '../core.ts'
import { hosted, pathOfFile, storedAt } from './files.ts'
import { idsOf, keep, oneOf } from '../keep.ts'
import { photograph, processed } from './pictures.ts'

/** The photo albums: photos and their categories, settings, and the index of faces. */
interface Photo extends Record<string, unknown> {
  id: number
  activityId: string
  /**
   * Null means uncategorized. Deleting a category puts its photos back to null.
   */
  categoryId: number | null
  picUrl: string
  /**
   * 1 counts as online; the statistics count everything else as hidden.
   */
  status: number
  /**
   * Ascending sort key. Pinned photos have -1 and so come before the usual 0.
   */
  paixu: number
  likeCount: number
  createOn: string
  /** In the index of faces */
  face: 'indexed' | 'none' | 'failed' | 'waiting'
}

interface Category extends Record<string, unknown> {
  id: number
  activityId: string
  name: string
  paixu: number
  status: number
}

const categories = records<Category[]>(() => [
  { id: 5101, activityId: '1001', name: '开幕式', paixu: 10, status: 1 },
  { id: 5102, activityId: '1001', name: '学术报告', paixu: 20, status: 1 },
  { id: 5103, activityId: '1001', name: '花絮', paixu: 30, status: 0 },
])
/**
 * Compares as text, since ids arrive both as numbers and as strings. A null id becomes "null",
 * matches nothing and gives undefined.
 */
const categoryOf = (id: unknown) => categories.value.find((one) => String(one.id) === String(id))

// ---------- Photos ----------

/** Minutes since eight o'clock */
const clock = (minute: number) => stamp(0, undefined, new Date(new Date().setHours(8, minute, 0)))

/**
 * `rest` is spread last, so it replaces the defaults, even where it holds an explicit undefined.
 * Minutes beyond 59 roll over: minute 96 is 9:36, and that photo's `createOn` is 9:48.
 */
const photo = (id: number, activityId: string, minute: number, rest: Partial<Photo>): Photo => ({
  id,
  activityId,
  categoryId: null,
  picUrl: `/wx/oss/album/photos/${id}.jpg`,
  width: 6000,
  height: 4000,
  status: 1,
  paixu: 0,
  likeCount: 0,
  face: 'waiting',
  shootTime: clock(minute),
  createOn: clock(minute + 12),
  ...rest,
})

/** 20, 24 and 6, the rest without: mixed, as they come from several photographers */
const categoryAt = (n: number) => (n < 20 ? 5101 : n < 44 ? 5102 : n < 50 ? 5103 : null)

/**
 * Neither 7 nor 19 shares a factor with 60, so both remainders take each value from 0 to 59 once.
 * That scatters the photos yet keeps exact totals: 35 of the 60 are online. Faces come to 38
 * indexed, 6 none, 2 failed and 14 waiting. Of the 1000 photos of 1003, every fourth is hidden,
 * which leaves 750 online.
 */
const photos = records<Photo[]>(() => [
  ...Array.from({ length: 60 }, (_, n) =>
    photo(5260 - n, '1001', 96 - n, {
      categoryId: categoryAt((n * 7 + 22) % 60),
      status: Number((n * 19) % 60 < 35),
      paixu: n ? 0 : -1,
      likeCount: (n * 13 + 28) % 41,
      face: n < 38 ? 'indexed' : n < 44 ? 'none' : n < 46 ? 'failed' : 'waiting',
    }),
  ),
  ...Array.from({ length: 1000 }, (_, n) =>
    photo(7000 - n, '1003', 600 - Math.floor(n / 2), { status: Number(n % 4 > 0) }),
  ),
])
/**
 * The array is new but holds the stored photos themselves, so a handler that changes one of them
 * changes the record.
 */
const albumOf = (activityId: unknown) => photos.value.filter((one) => one.activityId === String(activityId))

on(
  'GET /oss/album/photos/:file',
  ({ query }, file) => {
    // parseInt stops at the dot, so "5260.jpg" gives 5260.
    const id = Number.parseInt(file!)
    // The position in this list is the index into the scenes: 5101 gives 0 and 5102 gives 1. Any
    // other category, or none, gives -1 and falls back to scene 2.
    const scene = [5101, 5102].indexOf(oneOf(photos.value, id).categoryId ?? 0)
    const { content, type } = processed(
      photograph(id, scene < 0 ? 2 : scene),
      query['x-oss-process'],
      storedAt,
    )
    return new FileReply(file!, content, type)
  },
  { open: true },
)

/**
 * The row a client sees. `face` is taken out, and `categoryName` is undefined for a photo without
 * a category.
 */
function show(one: Photo, call: Call) {
  const { face: _, ...rest } = one
  const picUrl = hosted(one.picUrl, call)
  return { ...rest, picUrl, thumbUrl: picUrl, categoryName: categoryOf(one.categoryId)?.name }
}

on('GET /photolive/item/list', (call) => {
  const { activityId, status, categoryId } = call.query
  // An absent filter lets everything pass. Status "0" still filters, because it is a non-empty
  // string. Photos without a category are found under the word "uncategorized". Equal `paixu` puts
  // the higher id first.
  const found = albumOf(activityId)
    .filter((one) => !status || one.status === Number(status))
    .filter((one) => !categoryId || String(one.categoryId ?? 'uncategorized') === categoryId)
    .toSorted((a, b) => a.paixu - b.paixu || b.id - a.id)
  const { page } = paged(found, call.query)
  // Rows are converted after paging, so only those on the requested page are built.
  return { page: { ...page, list: page.list.map((one) => show(one, call)) } }
})

// Sets the status given in the query rather than flipping the stored one, so repeating a request
// changes nothing.
on('POST /photolive/item/toggleStatus', ({ query }) => {
  oneOf(photos.value, query.id, '照片不存在或已删除').status = Number(query.status)
})
// Several photos can be pinned at once; among them the higher id comes first.
on('POST /photolive/item/top/:id', (_call, id) => {
  oneOf(photos.value, id, '照片不存在或已删除').paixu = -1
})
on('POST /photolive/item/update', ({ body }) => {
  const { id, categoryId, paixu, status, likeCount } = body
  const one = oneOf(photos.value, id, '照片不存在或已删除')
  // All four fields are written, so the body has to carry each of them: one left out would replace
  // the stored value with undefined. The `&&` keeps a null category null, where Number(null) would
  // make it 0.
  Object.assign(one, { categoryId: categoryId && Number(categoryId), paixu, status, likeCount })
})
on('POST /photolive/item/batchUpdateStatus', ({ body }) => {
  for (const id of body.ids) oneOf(photos.value, id, '照片不存在或已删除').status = body.status
})
on('POST /photolive/item/batchUpdateCategory', ({ body }) => {
  for (const id of body.ids)
    oneOf(photos.value, id, '照片不存在或已删除').categoryId = body.categoryId && Number(body.categoryId)
})
on('POST /photolive/item/delete', (call) => {
  const gone = idsOf(call)
  photos.value = photos.value.filter(({ id }) => !gone.includes(String(id)))
})
on('POST /photolive/item/batchSave', ({ body }) => {
  const { activityId, categoryId, picUrls } = body
  for (const picUrl of picUrls as string[]) {
    // Worked out anew for each picture, because the one just pushed raises the maximum. With 7000
    // as the highest id, two pictures get 7001 and 7002.
    const id = Math.max(...photos.value.map((one) => one.id)) + 1
    const made = { categoryId: categoryId && Number(categoryId), picUrl, shootTime: '', createOn: stamp() }
    // The explicit undefined sizes replace the default 6000 by 4000, which would be a false claim
    // for an uploaded picture. Status 1 and face "waiting" come from the defaults.
    photos.value.push(photo(id, String(activityId), 0, { ...made, width: undefined, height: undefined }))
  }
})

// ---------- Categories ----------

const family = '/photolive/category'
/**
 * Counts hidden photos too.
 */
const withCount = (one: Category) => ({
  ...one,
  photoCount: photos.value.filter(({ categoryId }) => categoryId === one.id).length,
})
const categoriesOf = (activityId: unknown) =>
  categories.value
    .filter((one) => one.activityId === String(activityId))
    .toSorted((a, b) => a.paixu - b.paixu)
    .map(withCount)

keep(
  family,
  categories,
  { one: 'category', show: withCount },
  {
    'GET /list': ({ query }) => paged(categoriesOf(query.activityId), query),
    'GET /select': ({ query }) => ({
      list: categoriesOf(query.activityId).map(({ id, name }) => ({ id, name })),
    }),
    'POST /delete': (call) => {
      const gone = idsOf(call)
      categories.value = categories.value.filter(({ id }) => !gone.includes(String(id)))
      // Without this step photos would keep the id of a deleted category and be found neither
      // under a category nor as uncategorized.
      for (const one of photos.value) if (gone.includes(String(one.categoryId))) one.categoryId = null
    },
  },
)

// ---------- Settings ----------

type Settings = Record<string, unknown>
const settings = records<Record<string, Settings>>(() => ({
  '1001': {
    id: 5001,
    virtualViewCount: 100,
    bannerUrl: pathOfFile('春季心血管年会-主视觉.svg'),
    watermarkText: '规范与创新 · 精彩瞬间',
    uploadPin: '2580',
    faceSearchEnabled: 1,
    albumStyle: 'waterfall',
  },
  '1002': {
    id: 5002,
    virtualViewCount: 0,
    uploadPin: '',
    faceSearchEnabled: 1,
    faceSearchThreshold: 0.5,
    logoWatermarkEnabled: 1,
    logoWatermarkUrl: 'https://pictures.example/logo.png',
    logoWatermarkPosition: 'sw',
    logoWatermarkOpacity: 60,
    logoWatermarkScale: 25,
  },
}))
/**
 * Creates and stores the default entry on first use, so even a read leaves a record behind.
 */
const settingsOf = (activityId: unknown): Settings =>
  (settings.value[String(activityId)] ??= { uploadPin: '', faceSearchEnabled: 0 })

on('GET /photolive/item/config', ({ query: { activityId } }) => ({
  config: { activityId, ...settingsOf(activityId) },
}))
on('POST /photolive/item/saveConfig', ({ body }) => {
  // Replaces the whole entry instead of merging: a setting missing from the body is gone
  // afterwards.
  settings.value[body.activityId] = body
  return { config: body }
})

const views: Record<string, number> = { '1001': 12_245, '1003': 860 }

// For 1001 the 12245 real views give 4082 as `uvCount` and, with the 100 virtual ones, 12345 as
// `viewCount`. A conference without an entry in `views` counts from 0.
on('GET /photolive/item/stats', ({ query: { activityId } }) => {
  const album = albumOf(activityId)
  const { virtualViewCount, uploadPin, logoWatermarkEnabled, faceSearchEnabled, faceSearchThreshold } =
    settingsOf(activityId)
  const onlineCount = album.filter(({ status }) => status === 1).length
  const realViewCount = views[activityId!] ?? 0
  return {
    totalPhotos: album.length,
    onlineCount,
    hiddenCount: album.length - onlineCount,
    realViewCount,
    uvCount: Math.round(realViewCount / 3),
    viewCount: realViewCount + Number(virtualViewCount ?? 0),
    uploadPin,
    logoWatermarkEnabled,
    faceSearchEnabled,
    faceSearchThreshold,
    faceStats: facesOf(activityId),
  }
})

// ---------- The index of faces ----------

/** By conference: how often somebody has still to ask until its job is done */
const jobs = records<Record<string, number>>(() => ({}))

/**
 * The number of faces is derived from the indexed photos at 96 for 38, so 10 indexed photos report
 * 25 faces. `indexing` is false for a counter of 0 as well as for a missing one.
 */
function facesOf(activityId: unknown) {
  const album = albumOf(activityId)
  const count = (face: Photo['face']) => album.filter((one) => one.face === face).length
  const indexedPhotos = count('indexed')
  return {
    indexedPhotos,
    noFacePhotos: count('none'),
    failedPhotos: count('failed'),
    pendingPhotos: count('waiting'),
    totalFaces: Math.round((indexedPhotos * 96) / 38),
    indexing: !!jobs.value[String(activityId)],
  }
}

/** A job takes three of these. */
on('GET /photolive/face/stats', ({ query: { activityId = '' } }) => {
  const left = jobs.value[activityId]
  if (left) {
    const waiting = albumOf(activityId).filter(({ face }) => face === 'waiting')
    // Dividing by the steps left spreads the work and makes the last step take all that remains.
    // With 16 waiting, the three requests index 6, 5 and 5.
    for (const one of waiting.slice(0, Math.ceil(waiting.length / left))) one.face = 'indexed'
    jobs.value[activityId] = left - 1
  }
  return { stats: facesOf(activityId) }
})

on('POST /photolive/face/indexActivity', ({ body: { activityId, reindexFailedOnly } }) => {
  // Photos marked "none" are not queued again; only clearing the index returns them to waiting.
  const wanted = reindexFailedOnly ? ['failed'] : ['failed', 'waiting']
  const queued = albumOf(activityId).filter(({ face }) => wanted.includes(face))
  for (const one of queued) one.face = 'waiting'
  // With nothing queued no job starts, so `indexing` stays as it was. Starting again during a job
  // sets it back to three steps.
  if (queued.length) jobs.value[activityId] = 3
  return { result: { submitted: queued.length, stats: facesOf(activityId) } }
})

on('POST /photolive/face/clearActivity', ({ body: { activityId } }) => {
  // Has to be read before the reset, since the number is derived from the indexed photos and would
  // be 0 afterwards.
  const removed = facesOf(activityId).totalFaces
  for (const one of albumOf(activityId)) one.face = 'waiting'
  jobs.value[activityId] = 0
  return { removed, stats: facesOf(activityId) }
})

on('POST /photolive/face/checkHealth', ({ body: { activityId } }) => ({
  health: {
    available: true,
    dbReady: true,
    dbName: `album_${activityId}`,
    endpoint: '演示节点',
    message: '',
  },
}))
