import { codeOf } from './record.ts'

/** What codes of the backend are called, and the lamp that goes with them. */

/**
 * ok: done, or running well; info: to come; warn: a job under way, or somebody has to look; danger: gone wrong, or no
 * longer valid; slate: over, or off. Never decoration. Where one page shows a shared state in another colour, it says
 * its own: `{ ...shared, tone: '…' }`.
 */
export type Tone = 'ok' | 'warn' | 'danger' | 'info' | 'slate'

/** What a state is called, and its colour */
export interface Lamp<Page extends string = never> {
  label: string
  tone: Tone
  /** What pages call it that have a word of their own */
  on?: Partial<Record<Page, string>>
}
export const wordOn = <Page extends string>({ label, on }: Lamp<Page>, page?: Page) =>
  (page && on?.[page]) ?? label

/** The choices of a filter: states by their words, in this order */
export const stateChoices = <Code>(labelOf: (code: Code) => string, codes: readonly Code[]) =>
  codes.map((value) => ({ value, label: labelOf(value) }))

// ---------- Conferences ----------

export const activityPhases = {
  UPCOMING: { label: '即将开幕', tone: 'info', on: { cockpit: '即将开始' } },
  ONGOING: { label: '进行中', tone: 'ok' },
  ENDED: { label: '已结束', tone: 'slate' },
} as const satisfies Record<string, Lamp<'cockpit'>>

// ---------- Orders ----------

type PayPage = 'tabs' | 'applyLog' | 'hotelLog'

// `status` of an order
export const UNPAID = 0
export const PAID = 1
export const CANCELLED = 2
/** Somebody wants their money back, and staff haven't answered yet */
export const REFUND_ASKED = 3
export const REFUNDED = 4
export const REFUND_FAILED = 5

const unpaid: Lamp<PayPage> = { label: '待付款', tone: 'warn', on: { tabs: '待付', hotelLog: '待支付' } }
const cancelled: Lamp = { label: '已取消', tone: 'slate' }
const refunding: Lamp = { label: '退款中', tone: 'warn' }
const refunded: Lamp<PayPage> = { label: '已退款', tone: 'slate', on: { tabs: '已退' } }

/** Of registrations and hotel rooms */
const payStatuses: Record<number, Lamp<PayPage>> = {
  [UNPAID]: unpaid,
  [PAID]: { label: '已付款', tone: 'ok', on: { tabs: '已付' } },
  [CANCELLED]: cancelled,
  [REFUND_ASKED]: refunding,
  [REFUNDED]: refunded,
  [REFUND_FAILED]: { label: '退款失败', tone: 'danger', on: { applyLog: '退款驳回', hotelLog: '已驳回' } },
}

export function payStatusLabel(value: unknown, page?: PayPage): string {
  const text = String(value ?? '').trim()
  if (!text || Number.isNaN(value)) return '未知'
  if (Number.isNaN(Number(text))) return text
  const lamp = payStatuses[Number(text)]
  return lamp ? wordOn(lamp, page) : '处理中'
}
export const payStatusTone = (value: unknown) => payStatuses[Number(value)]?.tone ?? 'slate'

/** The same words, for sentences */
export const unpaidWord = unpaid.label
export const paidWord = payStatusLabel(PAID)

type VerifyPage = 'tabs' | 'badges'

// `verifyStatus` of a registration
export const UNVERIFIED = 0
export const APPROVED = 1
export const REJECTED = 2

/** Whether staff let a registration pass */
const verifyStatuses: Record<number, Lamp<VerifyPage>> = {
  [UNVERIFIED]: { label: '待审核', tone: 'warn', on: { tabs: '待审', badges: '未审核' } },
  [APPROVED]: { label: '审核通过', tone: 'ok' },
  [REJECTED]: { label: '已驳回', tone: 'danger', on: { badges: '审核不通过' } },
}
const verifyStatusOf = (status: number) => verifyStatuses[status] ?? verifyStatuses[UNVERIFIED]!

export const verifyStatusLabel = (status: number, page?: VerifyPage) => wordOn(verifyStatusOf(status), page)
export const verifyStatusTone = (status: number) => verifyStatusOf(status).tone

const toShip: Lamp = { label: '待发货', tone: 'warn' }
const completed: Lamp = { label: '已完成', tone: 'ok' }

const mallOrderStatuses: Record<string, Lamp> = {
  WAIT_PAY: unpaid,
  UNPAID: { ...unpaid, tone: 'slate' },
  PAID: toShip,
  WAIT_SHIP: toShip,
  PENDING_SHIP: { ...toShip, tone: 'slate' },
  SHIPPED: { label: '已发货', tone: 'info' },
  DELIVERED: { label: '已签收', tone: 'ok' },
  COMPLETED: completed,
  FINISHED: completed,
  CANCELLED: cancelled,
  CANCELED: cancelled,
  CLOSED: { label: '已关闭', tone: 'slate' },
  REFUNDING: refunding,
  REFUNDED: refunded,
}

export const mallOrderStatusLabel = (code: unknown) =>
  mallOrderStatuses[codeOf(code)]?.label ?? (codeOf(code) ? '处理中' : '未知')
export const mallOrderStatusTone = (code: unknown) => mallOrderStatuses[codeOf(code)]?.tone ?? 'slate'

/** Of a single payment, as the log of payments has it */
export const payLogStates = {
  PENDING: { label: '待支付', tone: 'warn' },
  FAIL: { label: '支付失败', tone: 'danger' },
} as const satisfies Record<string, Lamp>

/** A room that was paid: waiting for its number, given, left */
export const roomAssignWords = ['待分房', '已分房', '已退房'] as const

// ---------- Meal tickets ----------

const voidTicket: Lamp = { label: '已作废', tone: 'danger' }

// `status` of a ticket
export const UNUSED = 0
export const USED = 1
export const VOIDED = 2

/** At the counter: whether it's still good. `partly`: for some of its meals */
export const mealTicketStatuses = {
  [UNUSED]: { label: '未使用', tone: 'ok' },
  [USED]: { label: '已使用', tone: 'slate' },
  [VOIDED]: voidTicket,
  partly: { label: '部分使用', tone: 'warn' },
} as const satisfies Record<string, Lamp>

/** In a guest's dossier: whether they have eaten */
export const guestMealStatuses: Record<number, Lamp> = {
  [UNUSED]: { label: '待核销', tone: 'warn' },
  [USED]: { label: '已核销', tone: 'ok' },
  [VOIDED]: { ...voidTicket, tone: 'slate' },
}

// ---------- Jobs ----------

/** What the backend makes by itself, while staff wait */
export const jobStates = {
  queued: { label: '排队中', tone: 'warn' },
  generating: { label: '生成中', tone: 'warn' },
  packing: { label: '打包中', tone: 'warn' },
  parsing: { label: '解析中', tone: 'warn' },
  generated: { label: '已生成', tone: 'ok' },
  failed: { label: '失败', tone: 'danger' },
  expired: { label: '已过期', tone: 'slate' },
} as const satisfies Record<string, Lamp>

// ---------- Live rooms ----------

// `playStatus` of a hall
export const NOT_LIVE = 0
export const ON_AIR = 1
export const ON_REPLAY = 2

type PlayPage = 'newHall' | 'log' | 'loggedField'

const playStatuses: Record<number, Lamp<PlayPage>> = {
  [NOT_LIVE]: { label: '未开播', tone: 'slate', on: { newHall: '未开播预告', log: '预告' } },
  [ON_AIR]: { label: '直播中', tone: 'danger' },
  [ON_REPLAY]: {
    label: '已结束/回放',
    tone: 'info',
    on: { newHall: '录播回放', log: '录播回放', loggedField: '已结束' },
  },
}
const playStatusOf = (value: unknown) => playStatuses[Number(value)] ?? playStatuses[NOT_LIVE]!

export const playStatusLabel = (value: unknown, page?: PlayPage) => wordOn(playStatusOf(value), page)
export const playStatusTone = (value: unknown) => playStatusOf(value).tone

// ---------- Check-ins kept on the device ----------

export const keptStates: Record<'CONFLICT' | 'PENDING' | 'SYNCED', Lamp<'tabs'>> = {
  CONFLICT: { label: '同步冲突', tone: 'danger', on: { tabs: '冲突' } },
  PENDING: { label: '待补传', tone: 'warn' },
  SYNCED: { label: '已同步', tone: 'ok' },
}

// ---------- Stage and staff ----------

/** What a venue's playback console shows on the big screen */
const stageScreenModeLabels: Record<string, string> = {
  PRE_SHOW: '会议即将开始',
  KV: '大会主视觉',
  INTERMISSION: '会议进行中',
  AGENDA: '本时段议程屏',
  SPEAKER_CARD: '专家出场卡',
  PPT: 'PPT 放映中',
  DISCUSSION: '专题讨论屏',
  BREAK_TIMER: '茶歇倒计时',
  MEDIA_LOCAL: '本地媒体播放',
  LIVE_SOURCE: '实时信号源',
  COMPOSITE: '画中画包装',
  CLOSING: '会议结束',
  BLACK: '应急黑屏',
  COUNTDOWN: '开场倒计时',
  WELCOME: '欢迎主画面',
  LOGO: '大会 Logo 屏',
  VIDEO: '视频播放中',
  LIVE: '实时直播信号',
  CAMERA: '现场机位画面',
  NOTICE: '会场通知屏',
  STANDBY: '候场待机',
  SPEAKER_LIVE: 'PPT 放映中',
  PLAYING: '正在放映',
  PPT_LIVE: 'PPT 放映中',
  READY: '就绪待机',
  IDLE: '待机中',
  INTRO: '开场垫片',
  BREAK: '茶歇垫片',
  OFFLINE: '离线',
}

/** A code that we don't know says no more than that the console is there; words are shown as they came. */
export function stageScreenModeLabel(mode: string | null | undefined, online = true): string {
  if (!online) return '离线'
  const code = codeOf(mode)
  return stageScreenModeLabels[code] ?? (/^\w*$/.test(code) ? '在线运行' : mode!)
}

interface StaffRolePreset {
  roleId: number
  label: string
  desc: string
}

export const staffRolePresets: readonly StaffRolePreset[] = [
  { roleId: 0, label: '会议主控', desc: '全会场最高调度与审批权限' },
  { roleId: 1, label: '学员管理', desc: '报名审核、签到、发票与学员接待' },
  { roleId: 2, label: '专家管理', desc: '特邀嘉宾、行程接送、PPT与劳务' },
  { roleId: 3, label: '现场技术', desc: '播控监看、直播控场与设备保障' },
  { roleId: 4, label: '招商业务', desc: '展商接待、订单与商务跟进' },
  { roleId: 5, label: '现场兼职', desc: '引导签到、异常处理与基础核销' },
  { roleId: 6, label: '现场核销员', desc: '极速签到、餐票核销与胸卡打印' },
]

export const staffRoleLabel = (roleId: unknown) =>
  staffRolePresets.find((preset) => preset.roleId === roleId)?.label ?? '工作人员'
