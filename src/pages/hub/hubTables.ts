/*
 * Holds the hub's tables: the modules in their groups, the verifier's shortcuts, the cells for
 * figures, and the links and tones of the readiness items. Module keys come from the page specs
 * and tie these tables together, so `useHub` can check one key for a tile, a figure or a readiness
 * item alike. The tables say nothing about rights; filtering happens there.
 */
import type { Kpi } from '@/components/kit/KpiStrip.vue'
import type { Tone } from '@/components/kit/tone.ts'
import type { RoutePath } from '@/platform/routes.ts'
import type { IconName } from '@/services/icons.ts'
import type { pageAccessSpecs } from '@/stores/access/specs.ts'

/**
 * Follows the page specs, so a new key there also demands an entry in `permissionsFor`. A missing
 * tile isn't caught by the types but by the test in `hubAccess.test.ts`.
 */
export type HubModuleKey = Exclude<keyof typeof pageAccessSpecs, 'examScore'>

export interface HubModuleTile {
  key: HubModuleKey
  label: string
  icon: IconName
  path: RoutePath
  /**
   * Tells apart modules that share a page: `evaluation` and `activitySettle` have the same path,
   * and only the former names a tab.
   */
  tab?: string
}

/**
 * Lets the table below be written as short rows. The labelled tuple still has each key, icon and
 * path checked; a row without a fifth entry gets an undefined `tab`.
 */
const group = (
  title: string,
  tiles: [key: HubModuleKey, label: string, icon: IconName, path: RoutePath, tab?: string][],
) => ({
  title,
  tiles: tiles.map(([key, label, icon, path, tab]): HubModuleTile => ({ key, label, icon, path, tab })),
})

/**
 * The order of groups and tiles is kept by `useHub`, which drops closed tiles and then any group
 * left empty.
 */
export const hubModuleGroups = [
  group('筹备与推广', [
    ['microsite', '微站九宫格', 'globe', 'pkg-ops-biz/microsite/index'],
    ['apply', '报名管理', 'clipboard', 'pkg-ops-biz/apply/index'],
    ['applyChannels', '报名通道', 'layers', 'pkg-activity-setup/apply-channels/index'],
    ['proxyApply', '代客报名', 'plus', 'pkg-activity-setup/proxy-apply/index'],
    ['exhibitor', '展商管理', 'store', 'pkg-ops-biz/exhibitor/index'],
    ['exam', '考卷问卷', 'edit', 'pkg-ops-biz/exam/index'],
  ]),
  group('学术与专家', [
    ['schedule', '会场日程', 'calendar', 'pkg-stage-academic/schedule/index'],
    ['guest', '特邀专家', 'award', 'pkg-stage-academic/guest-crm/index'],
    ['serviceFee', '专家劳务', 'wallet', 'pkg-stage-academic/service-fee/index'],
    ['paper', '学术征文', 'book', 'pkg-stage-academic/paper/index'],
    ['meetingScore', '现场打分', 'award', 'pkg-stage-academic/meeting-score/index'],
  ]),
  group('现场执行', [
    ['sign', '极速签到', 'check', 'pkg-onsite/sign-center/index'],
    ['meal', '餐票核销', 'utensils', 'pkg-onsite/meal-ticket/index'],
    ['badge', '胸卡打印', 'badge', 'pkg-onsite/badge-center/index'],
    ['exception', '异常工单', 'alert', 'pkg-onsite/exception-event/index'],
  ]),
  group('直播与媒体', [
    ['stage', '播控总控', 'monitor', 'pkg-stage-academic/stage-console/index'],
    ['liveStream', '视频直播', 'video', 'pkg-media/live-stream/index'],
    ['photoLive', '照片直播', 'camera', 'pkg-media/photo-live/index'],
    ['vodTraining', '录播培训', 'play', 'pkg-media/vod-training/index'],
    ['hourLog', '学时报表', 'clock', 'pkg-media/hour-log/index'],
  ]),
  group('接待与保障', [
    ['hotel', '酒店管理', 'building', 'pkg-logistics/hotel/index'],
    ['shuttle', '接送机', 'car', 'pkg-logistics/shuttle/index'],
    ['seat', '会议排座', 'seat', 'pkg-logistics/seat/index'],
    ['staff', '现场人员', 'users', 'pkg-onsite/staff-role/index'],
  ]),
  group('财务与资产', [
    ['invoice', '发票管理', 'receipt', 'pkg-finance/invoice/index'],
    ['activitySettle', '本场结算', 'wallet', 'pkg-finance/activity-settle/index'],
    ['evaluation', '质量评分', 'award', 'pkg-finance/activity-settle/index', 'evaluation'],
    ['payLog', '支付流水', 'list', 'pkg-finance/pay-log/index'],
    ['financeCenter', '财务对账', 'chart', 'pkg-finance/finance-center/index'],
    ['messages', '短信通知', 'mail', 'pkg-ops-biz/messages/index'],
    ['ossLibrary', '云素材库', 'image', 'pkg-media/oss-library/index'],
    ['auditLog', '操作日志', 'shield', 'pkg-finance/audit-log/index'],
  ]),
]

/**
 * Built once, when the module loads. It has to stand above `verifierQuickActions`, which looks up
 * its tiles straight away.
 */
const tiles = new Map(hubModuleGroups.flatMap((group) => group.tiles).map((tile) => [tile.key, tile]))
/**
 * The assertion holds as long as each key has a tile. For a key without one this returns
 * undefined, and `openModule` would fail on taking the path from it.
 */
export const tileOf = (key: HubModuleKey) => tiles.get(key)!

/** All that somebody sees who only verifies tickets. */
export const verifierQuickActions: HubModuleTile[] = [
  tileOf('sign'),
  tileOf('meal'),
  tileOf('badge'),
  { ...tileOf('exception'), label: '上报异常' },
]

// ---------- Figures ----------

export interface HubKpi {
  /**
   * Shown in the label beside the signed count: 30 signed of 50 gives the value 30 and "已签 / 50".
   * A dash takes its place while it is unknown; `mealIssuedCount` is treated the same way.
   */
  applyCount?: number
  signedCount?: number
  /**
   * Already a percentage, not a fraction: 85 is shown as "85%". Missing, it stays undefined and
   * gets no bare percent sign.
   */
  signRate?: number
  mealIssuedCount?: number
  mealUsedCount?: number
  /**
   * Any count other than 0 turns the cell's tone to "bad"; 0 and a missing count leave it without
   * one.
   */
  pendingExceptionCount?: number
  /**
   * Has no cell below; `useHub` hands it out separately, as 0 when missing.
   */
  stageOvertimeHalls?: number
}

/** Each belongs to a module, and opens it. */
export const hubKpiCells = (kpi: HubKpi): (Kpi<string> & { module: HubModuleKey })[] => [
  { key: 'signed', module: 'sign', value: kpi.signedCount, label: `已签 / ${kpi.applyCount ?? '–'}` },
  {
    key: 'signRate',
    module: 'sign',
    value: kpi.signRate?.toString().concat('%'),
    label: '签到率',
    tone: 'blue',
  },
  { key: 'meal', module: 'meal', value: kpi.mealUsedCount, label: `餐票 / ${kpi.mealIssuedCount ?? '–'}` },
  {
    key: 'exception',
    module: 'exception',
    value: kpi.pendingExceptionCount,
    label: '待处异常',
    tone: kpi.pendingExceptionCount ? 'bad' : undefined,
  },
]

// ---------- Readiness ----------

export interface HubReadinessItem {
  /**
   * Looked up in `readinessRouteMap`, where names may differ: "onsite" leads to the module `sign`.
   * An item with an unlisted key is still shown, and one whose module is closed is left out.
   */
  key: string
  label: string
  desc?: string
  status?: string
}

/** The module that an item leads to; others only tell. */
export const readinessRouteMap: Partial<Record<string, HubModuleKey>> = {
  microsite: 'microsite',
  schedule: 'schedule',
  guest: 'guest',
  onsite: 'sign',
  exception: 'exception',
  stage: 'stage',
}

/**
 * Statuses are put in lower case before the lookup, so "WARN" finds `warn`. A missing or unlisted
 * status ends up as "slate".
 */
const tones: Partial<Record<string, Tone>> = { ok: 'ok', warn: 'warn', danger: 'danger' }
export const readinessTone = ({ status }: HubReadinessItem): Tone =>
  tones[status?.toLowerCase() ?? ''] ?? 'slate'
