import { normalizeId } from '@/services/format/id.ts'
import { NOT_LIVE, playStatusLabel, stateChoices } from '@/services/format/labels.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { countOf, firstTextOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { buildSiteLink } from '@/services/siteLinks.ts'
import { LOCKS_OUT } from './signGate.ts'

/** The live rooms of a conference: what viewers see, and what the encoder is fed with. */

export const playStatusOptions = stateChoices(playStatusLabel, [0, 1, 2])
const statusOf = (value: unknown) => ([1, 2].includes(Number(value)) ? Number(value) : 0)

export type LiveHall = ReturnType<typeof toLiveHall>

export const toLiveHall = (row: Row) => ({
  ...textsOf(row, 'advice', 'liveTime', 'pushKey', 'pushExpiredTime'),
  ...textsOf(row, 'pushWhipUrl', 'pushArtcUrl', 'playArtcUrl'),
  id: normalizeId(row.id),
  name: textOf(row.name).replace(/\s+/g, ' ') || '直播间',
  isLive: isOne(row.isLive),
  playStatus: statusOf(row.playStatus),
  /** ARTC: less than a second behind */
  isUltra: isOne(row.liveType),
  gate: isOne(row.signPopupEnabled)
    ? { hard: Number(row.signPopupMode) === LOCKS_OUT, grace: countOf(row.signPopupGraceSeconds ?? 60) }
    : undefined,
  ...feedOf(row),
  /** For players that aren't ours */
  pullAddress: firstTextOf(row, 'playUrl', 'pullUrl', 'playFlvUrl', 'playRtmpUrl', 'playArtcUrl'),
  /** The server's own counts, where there is no dashboard */
  counts: {
    online: toNumberOr(row.realityOnline, undefined),
    peak: toNumberOr(row.maxViewerCount, undefined),
    views: countOf(row.pvCount) + countOf(row.virtualPvCount),
    viewers: countOf(row.uvCount),
    traffic: countOf(row.totalTrafficGb),
  },
})

/** Server and stream key, as an encoder wants them, and both in one. The same letters may occur in the host's name. */
function feedOf(row: Row) {
  const [pushUrl, pushKey] = [textOf(row.pushUrl), textOf(row.pushKey)]
  const path = pushUrl.indexOf('/', pushUrl.indexOf('//') + 2)
  const found = pushKey ? pushUrl.indexOf(`/${pushKey}`, path) : -1
  const start = pushKey && pushUrl.startsWith(pushKey) ? 0 : found < 0 ? -1 : found + 1
  const obsPushServer = textOf(row.obsPushUrl) || (start > 0 ? pushUrl.slice(0, start) : '')
  const obsStreamKey = textOf(row.obsPushSecretKey) || (start >= 0 ? pushUrl.slice(start) : pushKey)
  const joined = obsPushServer && `${obsPushServer.replace(/\/$/, '')}/${obsStreamKey}`
  return { obsPushServer, obsStreamKey, pushAddress: pushUrl || joined || textOf(row.pushArtcUrl) }
}

// ---------- For viewers ----------

export const buildLiveViewerLink = (siteBase: string, activityId: string, hallId: string) =>
  buildSiteLink(
    siteBase,
    `lives/detail?detailId=${encodeURIComponent(hallId)}&id=${encodeURIComponent(activityId)}`,
  )

const invitations = ['即将开播', '正在火热直播中', '精彩回放已开放']

export function buildLiveShareText(conference: string, hall: LiveHall, url: string): string {
  const { name, playStatus, liveTime } = hall
  return [
    `【${conference.trim() || '学术会议'}】${name} · ${invitations[playStatus]}`,
    playStatus === NOT_LIVE && liveTime && `开播时间：${liveTime.slice(0, 16)}`,
    `点击链接直达直播间：${url}`,
  ]
    .filter(Boolean)
    .join('\n')
}
