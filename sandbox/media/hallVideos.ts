/*
 * Holds the recorded videos of each hall and the chapters they are sorted into, for the people who
 * manage them and for learners. A video points to its chapter by categoryId and to its hall by
 * placeId; names are joined in when a record is shown, so renaming a chapter needs no change to
 * its videos. Managers see everything in a hall through videosOf, while trainingVideos passes on
 * only active videos of halls with training switched on. Both follow paixu, which the sorting
 * route rewrites.
 */
import { on, paged, records, Refusal, stamp } from '../core.ts'
import { keep, oneOf } from '../keep.ts'
import { activities, placesOf } from '../world.ts'

/** The recorded courses of the halls, in chapters. */
interface Chapter extends Record<string, unknown> {
  id: number
  activityId: string
  /**
   * Ten times the activity's number plus the hall's place in it; the helpers below derive
   * activityId from this.
   */
  placeId: number
  name: string
  isRequired: number
}

/**
 * The activity is the hall's id without its last digit: 10_012 / 10, rounded down, gives 1001.
 * This holds only for halls numbered in that way.
 */
const chapter = (id: number, placeId: number, name: string, isRequired = 1): Chapter => ({
  id,
  activityId: String(Math.floor(placeId / 10)),
  placeId,
  name,
  isRequired,
  description: '',
  status: 1,
})
/**
 * The videos below refer to these ids, so a changed id here leaves its videos without a chapter
 * name.
 */
const chapters = records<Chapter[]>(() => [
  chapter(4101, 10_012, '必修课程'),
  chapter(4102, 10_012, '选修拓展', 0),
  chapter(4103, 10_013, '护理规范'),
  chapter(4104, 10_011, '大会报告'),
  chapter(4105, 10_011, '会议花絮', 0),
])

interface Video extends Record<string, unknown> {
  id: number
  activityId: string
  placeId: number
  filename: string
  /**
   * Null means in no chapter; such videos are listed under uncategorized.
   */
  categoryId: number | null
  /**
   * Sort key within the hall, ascending. Equal values keep the order of the list, as the sort is
   * stable.
   */
  paixu: number
  isRequired: number
  /**
   * 0 hides the video from learners; managers still see it.
   */
  status: number
  duration: number
}

/**
 * Shared by the seeds and by later recordings, so that a pulled video continues the numbering.
 */
let lastVideo = 0
/**
 * The id has to stay the first property: it raises the counter that duration and size then read.
 * The first video gets id 42_001, 967 seconds and 181 MiB. Fields in rest override the defaults.
 */
const video = (placeId: number, filename: string, paixu: number, rest: Partial<Video> = {}): Video => ({
  id: 42_000 + ++lastVideo,
  activityId: String(Math.floor(placeId / 10)),
  placeId,
  filename,
  paixu,
  categoryId: null,
  isRequired: 1,
  status: 1,
  duration: 900 + lastVideo * 67,
  fileSize: (180 + lastVideo) * 1_048_576,
  ...rest,
})
const videos = records<Video[]>(() => {
  // Starts the count anew whenever the list is built, so the same seeds get the same ids each
  // time.
  lastVideo = 0
  return [
    ...['开幕式致辞', '指南解读', '介入新进展'].map((name, n) =>
      video(10_011, name, 10 * (n + 1), { categoryId: 4104 }),
    ),
    video(10_011, '晚宴集锦', 40, { categoryId: 4105, isRequired: 0 }),
    video(10_011, '圆桌讨论', 50),
    video(10_011, '彩排片段', 60, { status: 0 }),
    // Sorted by hand: the sixth comes first
    ...[6, 1, 2, 3, 4, 5].map((n, place) =>
      video(10_012, `第${n}讲`, 10 * (place + 1), { categoryId: 4101 }),
    ),
    ...[1, 2].map((n) => video(10_012, `拓展${n}`, 60 + n * 10, { categoryId: 4102, isRequired: 0 })),
    ...[1, 2].map((n) => video(10_012, `未整理素材${n}`, 80 + n * 10, { status: 0 })),
    ...[1, 2].map((n) => video(10_013, `护理规范${n}`, n * 10, { categoryId: 4103 })),
    ...Array.from({ length: 130 }, (_, n) => video(10_021, `第${n + 1}课`, 0)),
  ]
})

on('GET /place/placeactivityvideocategory/listByActivity', ({ query }) => ({
  list: chapters.value
    .filter(({ activityId }) => activityId === query.activityId)
    .map((chapter) => ({
      ...chapter,
      placeName: placesOf(query.activityId).find(({ id }) => id === chapter.placeId)?.name,
    })),
}))

/** Whoever wants to watch live there needn't be registered */
const openToAll = ['1002']

// Tells whether an activity has halls for training, which one to open first, and whether watching
// live needs a registration. An unknown activity answers 0 halls, null and 0.
on('GET /place/placeactivity/vodTrainingAuth/:id', (_call, activityId) => {
  const places = placesOf(activityId).filter(({ vodTrainingMode }) => Number(vodTrainingMode))
  return {
    trainingPlaceCount: places.length,
    defaultTrainingPlaceId: places[0]?.id ?? null,
    liveNeedApply:
      activities.value.some(({ id }) => id === activityId) && !openToAll.includes(activityId) ? 1 : 0,
  }
})

// ---------- One hall's videos and chapters ----------

const videosOf = (placeId: unknown) =>
  videos.value.filter((one) => String(one.placeId) === String(placeId)).sort((a, b) => a.paixu - b.paixu)
/**
 * Undefined for a video without a chapter, as no chapter has the id "null".
 */
const nameOf = (id: unknown) => chapters.value.find((one) => String(one.id) === String(id))?.name
/**
 * Makes a copy with the chapter's name, so the name never gets into the stored record.
 */
const show = (one: Video) => ({ ...one, categoryName: nameOf(one.categoryId) })

/** The courses that learners see: of all halls that train */
export const trainingVideos = (activityId: string) =>
  placesOf(activityId)
    .filter(({ vodTrainingMode }) => Number(vodTrainingMode))
    .flatMap(({ id, name }) =>
      videosOf(id)
        .filter(({ status }) => status)
        .map((one) => ({ ...show(one), placeName: name })),
    )

// Chapters come with a count of their videos, taken afresh on each request. The count covers
// hidden videos too, as it is meant for managing, not for learners.
keep(
  '/place/placeactivityvideocategory',
  chapters,
  { one: 'category' },
  {
    'GET /list': ({ query }) => ({
      list: chapters.value
        .filter(({ placeId }) => String(placeId) === query.placeId)
        .map((one) => ({
          ...one,
          videoCount: videosOf(query.placeId).filter(({ categoryId }) => Number(categoryId) === one.id)
            .length,
        })),
      uncategorizedCount: videosOf(query.placeId).filter(({ categoryId }) => !categoryId).length,
      totalCount: videosOf(query.placeId).length,
    }),
    'POST /delete': ({ body }) => {
      // Request ids may be strings, while chapter ids are numbers.
      const gone = (body.ids as unknown[]).map(Number)
      chapters.value = chapters.value.filter(({ id }) => !gone.includes(id))
      // Videos outlive their chapter: they lose the link and turn up as uncategorized instead of
      // pointing to an id that is gone.
      for (const one of videos.value) if (gone.includes(Number(one.categoryId))) one.categoryId = null
    },
  },
)

const family = '/place/placeactivityvideo'

keep(
  family,
  videos,
  { one: 'placeActivityVideo', show },
  {
    'GET /list': ({ query }) => {
      const { placeId, categoryId } = query
      // Three cases: the word uncategorized asks for videos without a chapter, an empty or missing
      // value for the whole hall, and anything else for that one chapter.
      const found = videosOf(placeId).filter((one) =>
        categoryId === 'uncategorized'
          ? !one.categoryId
          : !categoryId || String(one.categoryId) === categoryId,
      )
      return paged(found.map(show), query)
    },
    // The newest recordings of the stream: here one each time
    'GET /pullVideo': ({ query }) => {
      // The push key is what ties a stream to its hall; openPush in live.ts writes it there.
      const hall = activities.value
        .flatMap(({ places }) => places)
        .find((one) => one.pushKey === query.pushKey)
      if (!hall) throw new Refusal('未找到该推流码对应的直播间')
      // Sort key 0 puts the recording ahead of the videos numbered from 10 on, and without a
      // chapter it appears under uncategorized.
      videos.value.push(video(hall.id, `云端录制 ${stamp()}`, 0))
    },
    'POST /batchUpdate': ({ body }) => {
      // Hall and activity are taken out, so that a batch change can't move videos to another hall.
      // What remains is written to each video as it came.
      const { ids, placeId: _, activityId: __, ...change } = body
      for (const id of ids as string[]) Object.assign(oneOf(videos.value, id), change)
    },
    'POST /batchSort': ({ body }) => {
      const { placeId, categoryId, items = [], naturalSort } = body
      // Without a chapter the whole hall is sorted, across its chapters.
      const wanted = videosOf(placeId).filter(
        (one) => !categoryId || String(one.categoryId) === String(categoryId),
      )
      // The numeric option compares runs of digits as numbers, so 第2讲 comes before 第10讲; plain
      // text order would put the 10 first.
      const inOrder = wanted.sort((a, b) => a.filename.localeCompare(b.filename, 'zh', { numeric: true }))
      // Steps of ten, 10, 20, 30, leave gaps in which a single video can be placed by hand.
      if (naturalSort) inOrder.forEach((one, n) => (one.paixu = 10 * (n + 1)))
      // Runs after the natural sort, so positions sent explicitly win over those just assigned.
      for (const { id, paixu } of items as { id: string; paixu: number }[])
        oneOf(videos.value, id).paixu = paixu
    },
  },
)
