import { FileReply, on, paged, records, stamp, type Call } from '../core.ts'
import { attemptOf } from '../ops-biz/exams.ts'
import { trainingVideos } from './hallVideos.ts'
import { attendees, type Attendee } from '../world.ts'

/** Who learns from the recorded courses of conference 1001, and how far they are. */
interface Watched {
  seconds: number
  completedOn: string | null
  lastWatchOn?: string
}
type Progress = Map<number, Watched>

const courses = () => trainingVideos('1001')
const required = () => courses().filter(({ isRequired }) => isRequired)

/** Up to KZ-25 everybody has finished, up to KZ-35 half, with the next video begun; the others have seen none. */
const progress = records(
  () =>
    new Map<number, Progress>(
      attendees.value.map(({ id }, n) => {
        const all = required()
        const done = n < 25 ? all.length : n < 35 ? all.length / 2 : 0
        const seen: Progress = new Map(
          all
            .slice(0, done)
            .map((video) => [video.id, { seconds: video.duration, completedOn: stamp(0, '08:00:00') }]),
        )
        const begun = done ? all[done] : undefined
        if (begun) {
          const lastWatchOn = stamp(0, '08:12:00')
          seen.set(begun.id, { seconds: Math.round(begun.duration / 3), completedOn: null, lastWatchOn })
        }
        return [id, seen]
      }),
    ),
)

const minutes = (seconds: number) => Math.round(seconds / 60)
const sumOf = (videos: { duration: number }[]) => videos.reduce((sum, { duration }) => sum + duration, 0)

function entryOf(guest: Attendee) {
  const own = progress.value.get(guest.id)!
  const all = required()
  const done = all.filter(({ id }) => own.get(id)?.completedOn).length
  const seconds = [...own.values()].reduce((sum, video) => sum + video.seconds, 0)
  const studyStatus = done === all.length ? 'completed' : own.size ? 'learning' : 'not_started'
  const exam = attemptOf(guest.mobile)
  const passed = exam?.status === 2
  const examStatusCode = passed
    ? 'pass'
    : exam?.status === 3
      ? 'nopass'
      : done === all.length
        ? 'ready'
        : 'locked'
  return {
    activityUserId: guest.id,
    contact: guest.contact,
    mobile: guest.mobile,
    unit: guest.unit,
    channelName: guest.applyChannelName,
    studyStatus,
    completedCount: done,
    totalVideoCount: all.length,
    overallPercent: Math.round((100 * done) / all.length),
    ...(guest.vip && {
      qualifyMode: 'duration_pool',
      qualifyTargetText: `累计观看 ${minutes(seconds)}/${minutes(sumOf(all))} 分钟`,
    }),
    watchedTimeFormat: `${minutes(seconds)}分钟`,
    examStatusCode,
    examStatusText: '',
    bestPoints: exam?.points ?? null,
    bothQualified: passed && done === all.length,
    certificateUnlocked: passed && done === all.length,
  }
}

function ledger({ query }: Call) {
  const { activityId, contact = '', mobile = '', studyStatus = '', examStatus = '' } = query
  const all = activityId === '1001' ? attendees.value.map(entryOf) : []
  const found = all.filter(
    (one) =>
      one.contact.includes(contact) &&
      one.mobile.includes(mobile) &&
      (!studyStatus || one.studyStatus === studyStatus) &&
      (!examStatus || one.examStatusCode === examStatus),
  )
  return { all, found }
}

on('GET /place/vodtraining/summary', (call) => {
  const { all, found } = ledger(call)
  const count = (is: (one: (typeof all)[number]) => boolean) => all.filter(is).length
  return {
    kpi: {
      totalAppliedCount: all.length,
      totalVideoCount: all.length ? required().length : 0,
      passRate: null,
      allCompletedUsers: count(({ studyStatus }) => studyStatus === 'completed'),
      examPassedUsers: count(({ examStatusCode }) => examStatusCode === 'pass'),
      bothQualifiedUsers: count(({ bothQualified }) => bothQualified),
    },
    ...paged(found, call.query),
  }
})
on('GET /place/vodtraining/export', (call) => {
  const rows = ledger(call).found.map(({ contact, studyStatus }) => `${contact},${studyStatus}`)
  return new FileReply('台账.csv', rows.join('\n'), 'text/csv')
})

on('GET /place/vodtraining/userVideos', ({ query }) => {
  const own: Progress = progress.value.get(Number(query.activityUserId)) ?? new Map()
  const list = courses().map((video) => {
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
  const categories = new Map(list.map(({ categoryId, categoryName }) => [categoryId, categoryName]))
  return { list, categories: [...categories].map(([id, name]) => ({ id, name })) }
})

const meant = ({ body }: Call) => ({
  own: progress.value.get(Number(body.activityUserId))!,
  videos: body.videoId ? courses().filter(({ id }) => String(id) === String(body.videoId)) : required(),
})
on('POST /place/vodtraining/markComplete', (call) => {
  const { own, videos } = meant(call)
  for (const { id, duration } of videos) own.set(id, { seconds: duration, completedOn: stamp() })
})
on('POST /place/vodtraining/resetProgress', (call) => {
  const { own, videos } = meant(call)
  if (call.body.videoId) videos.forEach(({ id }) => own.delete(id))
  else own.clear()
})
