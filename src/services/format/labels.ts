/** What codes of the backend are called, and the lamp that goes with them. */
type Lamp = readonly [label: string, tone: 'ok' | 'warn' | 'danger' | 'info' | 'slate']

const payStatuses: Record<number, Lamp> = {
  0: ['待付款', 'warn'],
  1: ['已付款', 'ok'],
  2: ['已取消', 'slate'],
  3: ['退款中', 'warn'],
  4: ['已退款', 'slate'],
  5: ['退款失败', 'danger'],
}

export function payStatusLabel(value: unknown): string {
  const text = String(value ?? '').trim()
  if (!text || Number.isNaN(value)) return '未知'
  return Number.isNaN(Number(text)) ? text : (payStatuses[Number(text)]?.[0] ?? '处理中')
}
export const payStatusTone = (value: unknown) => payStatuses[Number(value)]?.[1] ?? 'slate'

const mallOrderStatuses: Record<string, Lamp> = {
  WAIT_PAY: ['待付款', 'warn'],
  UNPAID: ['待付款', 'slate'],
  PAID: ['待发货', 'warn'],
  WAIT_SHIP: ['待发货', 'warn'],
  PENDING_SHIP: ['待发货', 'slate'],
  SHIPPED: ['已发货', 'info'],
  DELIVERED: ['已签收', 'ok'],
  COMPLETED: ['已完成', 'ok'],
  FINISHED: ['已完成', 'ok'],
  CANCELLED: ['已取消', 'slate'],
  CANCELED: ['已取消', 'slate'],
  CLOSED: ['已关闭', 'slate'],
  REFUNDING: ['退款中', 'warn'],
  REFUNDED: ['已退款', 'slate'],
}
const codeOf = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toUpperCase()

export const mallOrderStatusLabel = (code: unknown) =>
  mallOrderStatuses[codeOf(code)]?.[0] ?? (codeOf(code) ? '处理中' : '未知')
export const mallOrderStatusTone = (code: unknown) => mallOrderStatuses[codeOf(code)]?.[1] ?? 'slate'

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
