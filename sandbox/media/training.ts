/*
 * Tracks how far each attendee has come with the recorded courses and reports it. One map for each
 * guest, keyed by video id, holds all progress; the seed fills it, and marking or resetting
 * changes it in place. For the ledger each guest's map is combined with the exam attempt into one
 * row, and both the summary and the export are built from those rows. `coursesSeen` flattens the
 * same maps into viewing records for other modules.
 */
import { FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { guestOf, guestsOf } from '../ops-biz/applyOrders.ts'
import { attemptOf, finalExamOf } from '../ops-biz/exams.ts'
import { trainingVideos } from './hallVideos.ts'
import { finds } from '../keep.ts'
import { attendees, type Attendee } from '../world.ts'

/** Who learns from the recorded courses of a conference, and how far they are. */
interface Watched {
  seconds: number
  /**
   * Null while the video is begun but not finished. Being set, not the number of seconds, is what
   * counts as completed.
   */
  completedOn: string | null
  lastWatchOn?: string
}
type Progress = Map<number, Watched>

const required = (activityId: string) => trainingVideos(activityId).filter(({ isRequired }) => isRequired)

/**
 * Up to KZ-25 of conference 1001 everybody has finished, up to KZ-35 half, with the next video begun. All others have
 * seen none.
 */
const progress = records(
  () =>
    new Map<number, Progress>(
      attendees.value.map(({ id }, n) => {
        const all = required('1001')
        // The half also serves as an index below, so it needs an even number of required videos.
        // With six of them done is 3: videos 0 to 2 are complete and video 3 is begun.
        const done = n < 25 ? all.length : n < 35 ? all.length / 2 : 0
        const seen: Progress = new Map(
          all
            .slice(0, done)
            .map((video) => [video.id, { seconds: video.duration, completedOn: stamp(0, '08:00:00') }]),
        )
        // Undefined for those who have finished, as the index is then past the end, and for those
        // who have seen nothing.
        const begun = done ? all[done] : undefined
        if (begun) {
          const lastWatchOn = stamp(0, '08:12:00')
          seen.set(begun.id, { seconds: Math.round(begun.duration / 3), completedOn: null, lastWatchOn })
        }
        return [id, seen]
      }),
    ),
)

function progressOf({ id }: Attendee): Progress {
  // An unknown guest gets an empty map, which is stored at once. Callers therefore hold the live
  // map, and what they set in it is kept.
  const own = progress.value.get(id) ?? new Map()
  progress.value.set(id, own)
  return own
}

/** Who has seen how much of which hall's courses, and when last */
export const coursesSeen = (activityId: string) =>
  guestsOf(activityId).flatMap((guest) =>
    trainingVideos(activityId).flatMap(({ id, placeId }) => {
      const { seconds, completedOn, lastWatchOn } = progressOf(guest).get(id) ?? {}
      // Videos without watched seconds are dropped. A completed video has no need of
      // `lastWatchOn`; one that is only begun has to carry it, or `until` would be undefined.
      return seconds ? { guest: guest.id, placeId, seconds, until: (completedOn ?? lastWatchOn)! } : []
    }),
  )

const minutes = (seconds: number) => Math.round(seconds / 60)
const sumOf = (videos: { duration: number }[]) => videos.reduce((sum, { duration }) => sum + duration, 0)

function entryOf(guest: Attendee) {
  const own = progressOf(guest)
  const all = required(guest.activityId)
  const done = all.filter(({ id }) => own.get(id)?.completedOn).length
  // The check for more than 0 matters where a conference has no required videos: 0 of 0 would
  // otherwise count as finished.
  const hasFinished = done > 0 && done === all.length
  // Sums all videos watched, optional ones included, while `done` counts required ones only.
  const seconds = [...own.values()].reduce((sum, video) => sum + video.seconds, 0)
  // A single entry in the map is enough for "learning", whatever its seconds.
  const studyStatus = hasFinished ? 'completed' : own.size ? 'learning' : 'not_started'
  const exam = attemptOf(guest)
  const passed = exam?.status === 2
  // The exam status for a guest who has neither passed nor failed: "none" without a final exam,
  // "locked" until the required videos are done, then "ready".
  const before = !finalExamOf(guest.activityId) ? 'none' : hasFinished ? 'ready' : 'locked'
  // `overallPercent` counts videos rather than time: 3 of 8 give 38. With no required videos it
  // stays 0 instead of dividing by zero. The certificate needs both the passed exam and the
  // finished videos.
  return {
    activityUserId: guest.id,
    contact: guest.contact,
    mobile: guest.mobile,
    unit: guest.unit,
    channelName: guest.applyChannelName,
    studyStatus,
    completedCount: done,
    totalVideoCount: all.length,
    overallPercent: all.length && Math.round((100 * done) / all.length),
    ...(guest.vip && {
      qualifyMode: 'duration_pool',
      qualifyTargetText: `累计观看 ${minutes(seconds)}/${minutes(sumOf(all))} 分钟`,
    }),
    watchedTimeFormat: `${minutes(seconds)}分钟`,
    examStatusCode: passed ? 'pass' : exam?.status === 3 ? 'nopass' : before,
    examStatusText: '',
    bestPoints: exam?.points ?? null,
    bothQualified: passed && hasFinished,
    certificateUnlocked: passed && hasFinished,
  }
}

/**
 * Returns the rows twice, because the key figures need everybody and the list only those who match
 * the filters.
 */
function ledger({ query }: Call) {
  const { activityId = '', contact, mobile, studyStatus = '', examStatus = '' } = query
  const all = guestsOf(activityId).map(entryOf)
  const found = all.filter(
    (one) =>
      finds(contact, one.contact) &&
      finds(mobile, one.mobile) &&
      (!studyStatus || one.studyStatus === studyStatus) &&
      (!examStatus || one.examStatusCode === examStatus),
  )
  return { all, found, videos: required(activityId) }
}

on('GET /place/vodtraining/summary', (call) => {
  const { all, found, videos } = ledger(call)
  // Counts over `all`, so filtering the list leaves the key figures as they are.
  const count = (is: (one: (typeof all)[number]) => boolean) => all.filter(is).length
  return {
    kpi: {
      totalAppliedCount: all.length,
      totalVideoCount: videos.length,
      passRate: null,
      allCompletedUsers: count(({ studyStatus }) => studyStatus === 'completed'),
      examPassedUsers: count(({ examStatusCode }) => examStatusCode === 'pass'),
      bothQualifiedUsers: count(({ bothQualified }) => bothQualified),
    },
    ...paged(found, call.query),
  }
})
on('GET /place/vodtraining/export', (call) => {
  // Takes the filters of the summary but no paging, so each matching guest is in the file.
  const rows = ledger(call).found.map(({ contact, studyStatus }) => `${contact},${studyStatus}`)
  return new FileReply('台账.csv', rows.join('\n'), 'text/csv')
})

function learnerOf(id: unknown) {
  const guest = guestOf(id)
  if (!guest) throw new Refusal('学员不存在')
  return guest
}

on('GET /place/vodtraining/userVideos', ({ query }) => {
  const learner = learnerOf(query.activityUserId)
  const own = progressOf(learner)
  const list = trainingVideos(learner.activityId).map((video) => {
    // A video never opened has no entry; the defaults turn that into 0 seconds and nulls.
    const { seconds = 0, completedOn = null, lastWatchOn = null } = own.get(video.id) ?? {}
    return {
      videoId: video.id,
      filename: video.filename,
      categoryId: video.categoryId,
      categoryName: video.categoryName,
      placeName: video.placeName,
      isRequired: video.isRequired,
      isCompleted: completedOn ? 1 : 0,
      completedOn,
      lastWatchOn,
      watchedSec: seconds,
      durationSec: video.duration,
      progressPercent: Math.round((100 * seconds) / video.duration),
    }
  })
  // Keying by category id leaves each category once, in the order of its first video.
  const categories = new Map(list.map(({ categoryId, categoryName }) => [categoryId, categoryName]))
  return { list, categories: [...categories].map(([id, name]) => ({ id, name })) }
})

/**
 * Which videos a change is meant for: the one named, required or not, or else all required ones.
 * Ids are compared as text.
 */
function meant({ body: { activityUserId, videoId } }: Call) {
  const learner = learnerOf(activityUserId)
  const videos = trainingVideos(learner.activityId).filter((one) =>
    videoId ? String(one.id) === String(videoId) : one.isRequired,
  )
  return { own: progressOf(learner), videos }
}
on('POST /place/vodtraining/markComplete', (call) => {
  const { own, videos } = meant(call)
  // Replaces the whole entry, so an earlier `lastWatchOn` is lost. The full duration makes the
  // progress 100 percent.
  for (const { id, duration } of videos) own.set(id, { seconds: duration, completedOn: stamp() })
})
on('POST /place/vodtraining/resetProgress', (call) => {
  const { own, videos } = meant(call)
  // Entries are deleted rather than set to 0, since any entry left makes the guest "learning".
  // Without a `videoId` the whole map is emptied, optional videos included, and the guest is back
  // at "not_started".
  if (call.body.videoId) videos.forEach(({ id }) => own.delete(id))
  else own.clear()
})
