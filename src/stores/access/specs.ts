/*
 * Declares what pages and actions demand, and finds the demand for a route. Specs by feature name
 * conference permissions, some with system permissions as an alternative; specs across conferences
 * name system permissions alone. The route table points to these or adds its own for single pages,
 * and specOf chooses between the ordinary spec and the one for a page opened across conferences.
 * Nothing here looks at a user: the result is a description for the caller to judge.
 */
import type { RoutePath } from '@/platform/routes.ts'
import type { ModuleCode, PermCode } from './rights.ts'

/** What a page or an action asks of the user. */
export interface PageAccessSpec {
  /** Names it in a refusal */
  label?: string
  /** Counts when no permission is named */
  moduleCode?: ModuleCode
  /** Any one of them will do */
  anyPermCodes?: PermCode[]
  /** So will any one of these system permissions; a "*" at the end stands for whatever follows */
  platformPerms?: string[]
  /** Works across conferences: rights in a conference don't count */
  platformOnly?: boolean
}

/**
 * Typing the codes as PermCode makes a misspelt one fail to compile. Several codes are
 * alternatives, not a sum: apply is met by core_apply:order or by core_apply:config. Specs that
 * also take system permissions spread the result and add platformPerms.
 */
const needs = (label: string, ...anyPermCodes: PermCode[]) => ({ label, anyPermCodes })

/**
 * Shared by the specs for settlement, evaluation, pay log, finance centre and finance cockpit, so
 * a pattern added here opens them together. The second pattern has no colon before the star and so
 * covers longer names that begin with activitysettle.
 */
const settling = ['price:*', 'activity:activitysettle*']
/**
 * Joined to settling for settlement, evaluation and the finance centre. The pay log and the
 * finance cockpit leave it out, so these permissions don't open them.
 */
const evaluating = ['activity:activityevaluation*', 'activity:evaluationtemplate*']
/**
 * price:* stands here and in settling, so its holder meets the demand of the audit log as well as
 * those of the finance pages.
 */
const logs = ['sys:bizoperationlog*', 'sys:log:*', 'price:*']
/**
 * For the file library within a conference this is an alternative to the core_site permissions;
 * across conferences it stands alone.
 */
const files = ['sys:oss:*']

/** By feature: the tiles of the hub use these keys. */
export const pageAccessSpecs = {
  microsite: needs('微站九宫格', 'core_site:cms', 'core_site:edit'),
  apply: needs('报名管理', 'core_apply:order', 'core_apply:config'),
  applyChannels: needs('报名通道配置', 'core_apply:config'),
  proxyApply: needs('后台代客报名', 'core_apply:order', 'core_apply:config'),
  exhibitor: needs('展商管理', 'exhibitor_biz:exhibitor'),
  exam: needs('考卷问卷', 'exam_eval:exam'),
  examScore: needs('问卷评分', 'exam_eval:exam', 'exam_eval:score', 'exam_eval:survey'),
  schedule: needs('会场日程', 'core_schedule:agenda', 'core_schedule:venue'),
  guest: needs('特邀专家', 'guest_fee:guest', 'guest_fee:trip', 'guest_fee:payout'),
  serviceFee: needs('专家劳务', 'guest_fee:payout'),
  paper: needs('学术征文', 'paper:call', 'paper:submission', 'paper:review', 'paper:stats'),
  meetingScore: needs('现场打分', 'exam_eval:score'),
  sign: needs('极速签到', 'onsite_sign:checkin'),
  meal: needs('餐票核销', 'onsite_sign:meal'),
  badge: needs('胸卡打印', 'onsite_sign:badge'),
  exception: needs('异常工单', 'onsite_sign:exception'),
  stage: needs('播控总控', 'stage_studio:basic', 'stage_studio:multi_hall'),
  liveStream: needs('视频直播', 'live_vod:live', 'live_vod:vod'),
  photoLive: needs('照片直播', 'photo_live:manage'),
  vodTraining: needs('录播培训', 'vod_training:config', 'vod_training:manage', 'vod_training:export'),
  hourLog: needs(
    '观看与学时报表',
    'live_vod:live',
    'live_vod:vod',
    'vod_training:config',
    'vod_training:manage',
    'vod_training:export',
  ),
  hotel: needs('酒店管理', 'hotel:room_stock', 'hotel:order', 'hotel:assign', 'hotel:settlement'),
  shuttle: needs('接送机', 'shuttle:dashboard', 'shuttle:fleet', 'guest_fee:trip'),
  seat: needs('会议排座', 'seat:manage'),
  staff: needs('现场人员', 'core_ops:staff'),
  invoice: needs('发票管理', 'core_apply:invoice_trip', 'core_apply:order', 'core_apply:config'),
  activitySettle: {
    ...needs('本场结算', 'core_ops:settle', 'exam_eval:survey'),
    platformPerms: [...settling, ...evaluating],
  },
  evaluation: {
    ...needs('质量评分', 'core_ops:settle', 'exam_eval:survey'),
    platformPerms: [...settling, ...evaluating],
  },
  payLog: { ...needs('支付与对账流水', 'core_ops:settle'), platformPerms: [...settling, 'sys:paylog*'] },
  financeCenter: {
    ...needs('财务对账中心', 'core_ops:settle', 'exam_eval:survey'),
    platformPerms: [...settling, ...evaluating],
  },
  messages: needs('短信通知', 'sms_mail:send', 'sms_mail:template', 'sms_mail:mail'),
  ossLibrary: { ...needs('云素材库', 'core_site:cms', 'core_site:edit'), platformPerms: files },
  auditLog: { ...needs('操作日志', 'core_ops:audit'), platformPerms: logs },
} satisfies Record<string, PageAccessSpec>

/**
 * Leaves out permission codes and sets platformOnly. A grant such as core_ops:settle, which is
 * enough for payLog within one conference, therefore doesn't meet the spec of the same name built
 * here.
 */
const platform = (label: string, platformPerms: string[]) => ({ label, platformPerms, platformOnly: true })

/** Pages that work across conferences. */
export const platformAccessSpecs = {
  financeCockpit: platform('财务驾驶舱', settling),
  financeCenter: platform('财务对账中心', [...settling, ...evaluating]),
  payLog: platform('支付与对账流水', [...settling, 'sys:paylog*']),
  mall: platform('伴手礼商城', ['mall:*']),
  ossLibrary: platform('云素材库', files),
  auditLog: platform('全局审计', [...logs, 'activity:activitysettle*']),
  newActivity: platform('新建会议', ['activity:activity:save']),
} satisfies Record<string, PageAccessSpec>

/**
 * Routes take these objects by reference, so changing a feature's spec changes the demand of its
 * route too. Where just the title differs, as for exam questions and results, the spec is copied
 * with another label.
 */
const page = pageAccessSpecs
/** Open to everybody who is signed in, or to everybody */
type OpenRoute = Exclude<Extract<RoutePath, `pages/${string}`>, 'pages/copilot/index'>

/**
 * Record makes the table complete: a path added to RoutePath outside pages/ doesn't compile until
 * it has a spec here. Paths under pages/ are left out, except the copilot page, which needs a
 * permission. The mall has its cross-conference spec even here, so a right within a conference
 * doesn't open it.
 */
export const routeAccessSpecs: Record<Exclude<RoutePath, OpenRoute>, PageAccessSpec> = {
  'pages/copilot/index': needs('AI 会务智能助手', 'ai_copilot:assistant'),
  'pkg-onsite/sign-center/index': page.sign,
  'pkg-onsite/meal-ticket/index': page.meal,
  'pkg-onsite/badge-center/index': page.badge,
  'pkg-onsite/exception-event/index': page.exception,
  'pkg-onsite/staff-role/index': page.staff,
  'pkg-stage-academic/stage-console/index': page.stage,
  'pkg-stage-academic/schedule/index': page.schedule,
  'pkg-stage-academic/schedule/ai-import': needs('AI 智能识图导入日程', 'core_schedule:agenda'),
  'pkg-stage-academic/guest-crm/index': page.guest,
  'pkg-stage-academic/service-fee/index': page.serviceFee,
  'pkg-stage-academic/guest-dossier/index': { ...page.guest, label: '特邀专家全息档案' },
  'pkg-stage-academic/paper/index': page.paper,
  'pkg-stage-academic/meeting-score/index': page.meetingScore,
  'pkg-logistics/hotel/index': page.hotel,
  'pkg-logistics/hotel/room-calendar': needs('房型与控房日历', 'hotel:room_stock'),
  'pkg-logistics/hotel/whitelist': needs('酒店白名单管理', 'hotel:room_stock', 'hotel:order'),
  'pkg-logistics/hotel/create-order': needs('代客录单与快速分房', 'hotel:order', 'hotel:assign'),
  'pkg-logistics/hotel/handover-settle': needs('酒店交接与结算', 'hotel:settlement'),
  'pkg-logistics/shuttle/index': page.shuttle,
  'pkg-logistics/seat/index': page.seat,
  'pkg-ops-biz/microsite/index': page.microsite,
  'pkg-ops-biz/microsite/cms-editor': needs('编辑九宫格栏目', 'core_site:cms'),
  'pkg-ops-biz/apply/index': page.apply,
  'pkg-ops-biz/apply/detail': needs(
    '报名完整档案',
    'core_apply:order',
    'core_apply:config',
    'core_apply:refund',
  ),
  'pkg-ops-biz/exhibitor/index': page.exhibitor,
  'pkg-ops-biz/exam/index': page.exam,
  'pkg-ops-biz/exam/questions': { ...page.exam, label: '题目编排' },
  'pkg-ops-biz/exam/results': { ...page.exam, label: '作答成绩与统计' },
  'pkg-ops-biz/exam-score/index': page.examScore,
  'pkg-ops-biz/mall/index': platformAccessSpecs.mall,
  'pkg-ops-biz/messages/index': page.messages,
  'pkg-media/photo-live/index': page.photoLive,
  'pkg-media/live-stream/index': page.liveStream,
  'pkg-media/vod-training/index': page.vodTraining,
  'pkg-media/oss-library/index': page.ossLibrary,
  'pkg-media/hour-log/index': page.hourLog,
  'pkg-finance/finance-cockpit/index': platformAccessSpecs.financeCockpit,
  'pkg-finance/activity-settle/index': page.activitySettle,
  'pkg-finance/invoice/index': page.invoice,
  'pkg-finance/audit-log/index': page.auditLog,
  'pkg-finance/pay-log/index': page.payLog,
  'pkg-finance/finance-center/index': page.financeCenter,
  'pkg-activity-setup/activity-form/index': {
    ...needs('会议配置', 'core_site:edit'),
    platformPerms: ['activity:activity:save', 'activity:activity:update', 'activity:activityconfig:update'],
  },
  'pkg-activity-setup/apply-channels/index': page.applyChannels,
  'pkg-activity-setup/proxy-apply/index': page.proxyApply,
}

/** What these pages ask when they are opened for all conferences at once. */
const withoutConference: Partial<Record<RoutePath, PageAccessSpec>> = {
  'pkg-media/oss-library/index': platformAccessSpecs.ossLibrary,
  'pkg-finance/audit-log/index': platformAccessSpecs.auditLog,
  'pkg-finance/pay-log/index': platformAccessSpecs.payLog,
  'pkg-finance/finance-center/index': platformAccessSpecs.financeCenter,
  'pkg-activity-setup/activity-form/index': platformAccessSpecs.newActivity,
}

/**
 * The same object under a wider type: routeAccessSpecs can't be indexed by an open route, while
 * here that gives undefined and lets specOf go on to its default.
 */
const byRoute: Partial<Record<RoutePath, PageAccessSpec>> = routeAccessSpecs

/**
 * Tries the cross-conference spec, then the ordinary one, then an empty spec that asks for
 * nothing. For pkg-finance/pay-log/index, true gives the spec with platformOnly and false the one
 * that core_ops:settle meets. pkg-logistics/hotel/index has no cross-conference spec and gets its
 * ordinary one either way, so a page whose demand differs across conferences has to be named in
 * withoutConference.
 */
export const specOf = (route: RoutePath, acrossConferences: boolean): PageAccessSpec =>
  (acrossConferences && withoutConference[route]) || byRoute[route] || {}
