/*
 * Holds the home page's rules as plain functions and tables, without state or requests. Server
 * items are filled up into complete cards and counts, shortcuts are described by the rights that
 * open them, and a scanned code is merged from two sources into one route. `mergeScanRoute` comes
 * first, and `inConference` then writes the chosen conference into the page's address.
 */
import { addressOf, parseAddress, type RoutePath } from '@/platform/routes.ts'
import { normalizeId } from '@/services/format/id.ts'
import { activityPhases, type Lamp } from '@/services/format/labels.ts'
import type { IconName } from '@/services/icons.ts'
import { routeScannedCode, type ScanRoute } from '@/services/qrRouting.ts'

// ---------- Conferences ----------

export interface HomeActivityCard {
  id: string
  appid: string
  name: string
  phase: string
  startTime: string
  endTime: string
  address: string
  /**
   * Made a number by `toActivityCard`, with 0 for a missing value, so the shortcut for exceptions
   * can compare it with 0.
   */
  pendingExceptionCount: number
}

export interface HomeSummaryCounts {
  totalCount: number
  ongoingCount: number
  upcomingCount: number
  endedCount: number
  pendingExceptionCount: number
}

export interface HomeSummaryData {
  items?: Partial<HomeActivityCard>[]
  total?: number
  hasMore?: boolean
  summary?: Partial<HomeSummaryCounts>
  totalAll?: number
}

/**
 * Gaps become empty strings, so users of a card needn't check for undefined. The id is normalised
 * because the list uses it as its key.
 */
export const toActivityCard = (item: Partial<HomeActivityCard>): HomeActivityCard => ({
  id: normalizeId(item.id),
  appid: item.appid?.trim() ?? '',
  name: item.name ?? '',
  phase: item.phase ?? '',
  startTime: item.startTime ?? '',
  endTime: item.endTime ?? '',
  address: item.address ?? '',
  pendingExceptionCount: Number(item.pendingExceptionCount ?? 0),
})

/**
 * The total falls back step by step to the number of items received. `??` keeps a real 0: a
 * summary total of 0 stays 0 even if `total` is 5.
 */
export const toCounts = ({ summary, totalAll, total, items }: HomeSummaryData): HomeSummaryCounts => ({
  totalCount: summary?.totalCount ?? totalAll ?? total ?? items?.length ?? 0,
  ongoingCount: summary?.ongoingCount ?? 0,
  upcomingCount: summary?.upcomingCount ?? 0,
  endedCount: summary?.endedCount ?? 0,
  pendingExceptionCount: summary?.pendingExceptionCount ?? 0,
})

/** What is to come is asked for as "FUTURE", and answered as "UPCOMING". */
export const timeScopes = [
  { key: 'ALL', label: '全部', count: 'totalCount' },
  { key: 'ONGOING', label: activityPhases.ONGOING.label, count: 'ongoingCount' },
  { key: 'FUTURE', label: activityPhases.UPCOMING.label, count: 'upcomingCount' },
  { key: 'ENDED', label: activityPhases.ENDED.label, count: 'endedCount' },
] as const
/**
 * Derived from the table, so a new entry there widens the type by itself.
 */
export type TimeScope = (typeof timeScopes)[number]['key']

/**
 * Any phase but the two named ones, the empty one included, gets the lamp of an ended conference.
 */
export const phaseLamp = (phase: string): Lamp =>
  activityPhases[phase === 'ONGOING' || phase === 'UPCOMING' ? phase : 'ENDED']

// ---------- Shortcuts into a conference ----------

export interface CardShortcut {
  key: string
  label: string
  icon: IconName
  path: RoutePath
  /** Any of these opens it, or any right that begins like one of `family` */
  perms: string[]
  family: string[]
  /** Only on such conferences */
  on?: (card: HomeActivityCard) => boolean
}

/**
 * The order counts: `useHome` filters this list by the user's rights and keeps the sequence.
 */
export const cardShortcuts: CardShortcut[] = [
  {
    key: 'sign',
    label: '签到',
    icon: 'check',
    path: 'pkg-onsite/sign-center/index',
    perms: ['activity:activityusersign:list', 'activity:activityusersign:sign'],
    family: ['activity:activityusersign*'],
  },
  {
    key: 'apply',
    label: '报名',
    icon: 'clipboard',
    path: 'pkg-ops-biz/apply/index',
    perms: ['activity:activityuserapplyorder:list'],
    family: ['activity:activityuserapplyorder*', 'apply:*'],
  },
  {
    key: 'schedule',
    label: '日程',
    icon: 'calendar',
    path: 'pkg-stage-academic/schedule/index',
    perms: ['place:placeactivitytopicschedule:list', 'place:placeactivity:list'],
    family: ['place:*'],
  },
  {
    key: 'stage',
    label: '播控',
    icon: 'monitor',
    path: 'pkg-stage-academic/stage-console/index',
    perms: ['place:stage:review', 'place:placeactivity:list'],
    family: ['place:*'],
    on: ({ phase }) => phase === 'ONGOING',
  },
  {
    key: 'exception',
    label: '异常',
    icon: 'alert',
    path: 'pkg-onsite/exception-event/index',
    perms: ['activity:activityexceptionevent:list'],
    family: ['activity:activityexceptionevent*'],
    on: ({ pendingExceptionCount }) => pendingExceptionCount > 0,
  },
]

// ---------- Scanned codes ----------

const anywhere: string[] = ['STAFF_INVITE', 'MALL_PICKUP']

/** What the server says of a code comes first, then what its text says; `current` is the conference in use. */
export function mergeScanRoute(code: string, server: Partial<ScanRoute> | undefined, current: string) {
  // Worked out even when the server has answered, because each field missing there is filled from
  // here.
  const local = routeScannedCode(code)
  // `||` lets an empty type from the server fall through to the local one. "S7" alone needs a
  // conference, but not once the server calls it MALL_PICKUP.
  const needsConference = !anywhere.includes(server?.qrType || local.qrType)
  // For the conference, a server id of 3 beats 2 in the text, which beats 1 in use. The one in use
  // counts only for codes that need a conference; for the others the id may stay empty.
  return {
    title: server?.title || local.title,
    needsConference,
    activityId:
      normalizeId(server?.payload?.activityId) ||
      normalizeId(local.payload.activityId) ||
      (needsConference ? current : ''),
    /** The server's page, if there is such a page */
    targetPage: parseAddress(server?.targetPage ?? '').route ? server!.targetPage! : local.targetPage,
  }
}

/** The same page, for this conference. */
export function inConference(targetPage: string, activityId: string): string {
  // The page must be a known one: without a route, reading its path throws.
  const { route, query } = parseAddress(targetPage)
  // The id replaces one already in the query. An empty id leaves the query as it was, including
  // any conference named there.
  return addressOf(route!.path, activityId ? { ...query, activityId } : query)
}
