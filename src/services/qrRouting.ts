import { push } from '@/platform/pages.ts'
import { addressOf, decode, parseAddress, type Query, type RoutePath } from '@/platform/routes.ts'
import { normalizeId } from './format/id.ts'
import { inviteCodeOf } from './format/inviteCode.ts'

interface Scanned {
  raw: string
  /** The code's own parameters, when it is a link */
  q: Record<string, string>
}

type QrType =
  'STAFF_INVITE' | 'MEAL_TICKET' | 'STAGE_PAIR' | 'SHUTTLE_DRIVER' | 'MALL_PICKUP' | 'BADGE_GUEST' | 'CHECKIN'

interface CodeKind {
  qrType: QrType
  title: string
  page: RoutePath
  is: (code: Scanned) => boolean
  /** What the code stands for, under this name in the payload and, unless `param` says otherwise, in the address */
  name: string
  value: (code: Scanned) => string
  param?: string
  /** The page works without a conference */
  anywhere?: boolean
}

/** The first kind that fits wins; whatever is left is somebody who wants to check in. */
const kinds: CodeKind[] = [
  {
    qrType: 'STAFF_INVITE',
    title: '工作人员扫码入组',
    page: 'pages/invite/join',
    is: ({ raw }) => /^KZN_STAFF_INVITE:/i.test(raw) || (/^STF/i.test(raw) && raw.length === 11),
    name: 'inviteCode',
    value: ({ raw }) => inviteCodeOf(raw).toUpperCase(),
    param: 'code',
    anywhere: true,
  },
  {
    qrType: 'MEAL_TICKET',
    title: '餐票核销码',
    page: 'pkg-onsite/meal-ticket/index',
    is: ({ raw, q }) => !!q.mealToken || /^(MT|MEAL):|mealticket/i.test(raw),
    name: 'mealToken',
    value: ({ raw, q }) => q.mealToken || q.token || raw.replace(/^(MT|MEAL):/i, ''),
    param: 'scanCode',
  },
  {
    qrType: 'STAGE_PAIR',
    title: '桌面播控台无线联动',
    page: 'pkg-stage-academic/stage-console/index',
    is: ({ raw }) => /:8899|\/lectern|\/chair/.test(raw) || /^KZN_STAGE:/i.test(raw),
    name: 'lanUrl',
    value: ({ raw }) => raw,
  },
  {
    qrType: 'SHUTTLE_DRIVER',
    title: '接送机车队调度任务',
    page: 'pkg-logistics/shuttle/index',
    is: ({ raw }) => raw.includes('/shuttle/') || /^SHUTTLE:/i.test(raw),
    name: 'taskToken',
    value: ({ raw, q }) => q.token || raw.replace(/^SHUTTLE:/i, ''),
  },
  {
    qrType: 'MALL_PICKUP',
    title: '伴手礼订单核销',
    page: 'pkg-ops-biz/mall/index',
    is: ({ raw }) => /^MALL:/i.test(raw) || raw.includes('/mall/order'),
    name: 'orderSn',
    value: ({ raw, q }) => q.orderSn || raw.replace(/^MALL:/i, ''),
    anywhere: true,
  },
  {
    qrType: 'BADGE_GUEST',
    title: '专家胸卡档案',
    page: 'pkg-stage-academic/guest-dossier/index',
    is: ({ raw, q }) => !!q.guestId || /^\{.*guestId/s.test(raw),
    name: 'guestId',
    value: ({ raw, q }) => normalizeId(q.guestId) || guestOfBadge(raw),
  },
  {
    qrType: 'CHECKIN',
    title: '参会签到核销码',
    page: 'pkg-onsite/sign-center/index',
    is: () => true,
    name: 'scanCode',
    value: ({ raw }) => raw,
  },
]

export interface ScanRoute {
  qrType: QrType
  title: string
  /** To be opened with `openScanTarget` */
  targetPage: string
  rawCode: string
  payload: Record<string, string>
}

/** Tells by the text alone what a scanned code is and which page handles it. */
export function routeScannedCode(text: string, conference = ''): ScanRoute {
  const raw = text.trim()
  const q = parseCodeQuery(raw)
  const { qrType, title, page, name, value, param, anywhere } = kinds.find((kind) => kind.is({ raw, q }))!
  const found = value({ raw, q })
  const context: Record<string, string> = anywhere
    ? {}
    : { activityId: normalizeId(q.activityId || conference) }
  return {
    qrType,
    title,
    targetPage: addressOf(page, { ...context, [param ?? name]: found }),
    rawCode: raw,
    payload: { ...context, [name]: found },
  }
}

/** The parameters of a link, wherever it stands in the text; of two alike the last. */
const parseCodeQuery = (text: string): Record<string, string> =>
  Object.fromEntries(
    [...text.matchAll(/[?&](\w+)=([^&#]+)/g)].map(([, name, value]) => [name, decode(value!)]),
  )

function guestOfBadge(raw: string): string {
  try {
    return normalizeId(JSON.parse(raw).guestId)
  } catch {
    return ''
  }
}

/** What was read off a code, by the names that pages know it by */
const ofCode = ['code', 'scanCode', 'lanUrl', 'taskToken', 'orderSn']

/**
 * Opens the page of a code, whether we or the server named it. The code travels in memory: a reload must not check
 * anyone in again, and no history keeps a token. False: there is no such page.
 */
export function openScanTarget(targetPage: string): boolean {
  const { route, query } = parseAddress(targetPage)
  if (!route) return false
  const handed: Query = {}
  for (const name of ofCode) {
    if (query[name]) handed[name] = query[name]
    delete query[name]
  }
  return push(addressOf(route.path, query), handed)
}
