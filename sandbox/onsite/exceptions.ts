/*
 * Keeps the work orders about trouble on site, with sample data, and serves them under two paths
 * that share one list and the same handlers for listing and changing. A report enters at the head
 * of the list as pending; change then edits it in place and sets its closing time from the
 * resulting status. Other modules can read the list itself or ask openExceptions for what is still
 * unsettled.
 */
import { userOf } from '../account.ts'
import { on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { pathOfFile } from '../media/files.ts'
import { keep, matching, oneOf } from '../keep.ts'

/** Work orders for what went wrong on site. */
export interface ExceptionEvent {
  /**
   * Digits as text: save turns them into numbers to find the next one, so an id that isn't numeric
   * would break the numbering.
   */
  id: string
  activityId: string
  type: string
  level: 'normal' | 'important' | 'urgent'
  status: 'pending' | 'processing' | 'resolved' | 'closed' | 'ignored'
  title: string
  description: string
  relatedName: string
  relatedMobile: string
  /** JSON of a list */
  attachmentUrls?: string
  handleResult?: string
  placeName: string
  reportUserName: string
  handlerUserName?: string
  createOn: string
  updateOn?: string
  closedOn?: string
}

/** What went wrong yesterday: type, title, and how it was put right */
const solved = [
  ['签到异常', '报名信息与证件姓名不符', '核对身份证后更正姓名，已补签'],
  ['设备异常', '无线麦克风断续', '更换电池与频点'],
  ['酒店异常', '房卡无法开门', '前台重新制卡'],
  ['会场异常', '空调温度过低', '工程部已调高 2 度'],
  ['支付异常', '重复支付注册费', '已提交原路退款'],
]

/** Conference 1001 has two open ones. */
export const exceptions = records<ExceptionEvent[]>(() => [
  {
    id: '6001',
    activityId: '1001',
    type: '签到异常',
    level: 'urgent',
    status: 'pending',
    title: '主会场入口扫码枪无法识别胸卡',
    description: '2 号通道连续多人扫码无响应，已改用手机扫码，队伍较长。',
    relatedName: '',
    relatedMobile: '',
    attachmentUrls: JSON.stringify(
      ['春季心血管年会-主视觉.svg', '春季心血管年会-日程长图.svg'].map(pathOfFile),
    ),
    placeName: '主会场',
    reportUserName: 'canteen',
    createOn: stamp(0, '08:42:10'),
  },
  {
    id: '6002',
    activityId: '1001',
    type: '餐票异常',
    level: 'important',
    status: 'processing',
    title: '嘉宾餐票未发放',
    description: '特邀嘉宾的午餐票未到账，需要现场补发。',
    relatedName: '陈一诺',
    relatedMobile: '13800000001',
    placeName: '',
    reportUserName: 'canteen',
    createOn: stamp(0, '09:15:32'),
  },
  {
    id: '6003',
    activityId: '1001',
    type: '设备异常',
    level: 'normal',
    status: 'resolved',
    title: '护理分会场投影偏色',
    description: '',
    relatedName: '',
    relatedMobile: '',
    placeName: '护理分会场',
    reportUserName: 'admin',
    createOn: stamp(-1, '16:20:05'),
  },
  ...Array.from({ length: 20 }, (_, n): ExceptionEvent => {
    const [type, title, handleResult] = solved[n % solved.length]!
    // Three to an hour, going backwards: n = 0, 1, 2 give 15:40, 15:30 and 15:20, and n = 3 gives
    // 14:40. Closing at minute 55 of the same hour always falls after the creation.
    const clock = (minute: string) => stamp(-1, `${15 - Math.floor(n / 3)}:${minute}:00`)
    return {
      id: String(6023 - n),
      activityId: '1001',
      type: type!,
      level: n % 4 ? 'normal' : 'important',
      status: 'resolved',
      title: title!,
      description: '',
      relatedName: '',
      relatedMobile: '',
      handleResult,
      placeName: '',
      reportUserName: 'canteen',
      handlerUserName: 'admin',
      createOn: clock(`${4 - (n % 3)}0`),
      updateOn: clock('55'),
      closedOn: clock('55'),
    }
  }),
])

/**
 * Resolved, closed and ignored all count as settled; change relies on this to decide about
 * closedOn.
 */
const isOpen = ({ status }: ExceptionEvent) => ['pending', 'processing'].includes(status)

export const openExceptions = (activityId: string) =>
  exceptions.value.filter((event) => event.activityId === activityId && isOpen(event))

function list({ query }: Call) {
  // The figures come from all of the conference's orders, before the query's filters, so they stay
  // put while someone searches. Urgent ones are counted whatever their status and overlap with the
  // other counts.
  const all = exceptions.value.filter(({ activityId }) => activityId === query.activityId)
  const count = (is: (event: ExceptionEvent) => boolean) => all.filter(is).length
  return {
    ...paged(matching(all, query), query),
    stats: {
      totalCount: all.length,
      pendingCount: count(({ status }) => status === 'pending'),
      processingCount: count(({ status }) => status === 'processing'),
      resolvedCount: count(({ status }) => status === 'resolved'),
      urgentCount: count(({ level }) => level === 'urgent'),
    },
  }
}

/** Whoever changes one has handled it. */
function change(call: Call) {
  const { id, handleResult } = call.body
  const event = oneOf(exceptions.value, id, '工单不存在或已删除')
  if (!handleResult) throw new Refusal('请填写处置结果')
  const updateOn = stamp()
  // The last object wins over the body, so a client can't alter the id or choose the handler or
  // the time of change.
  Object.assign(event, call.body, { id: event.id, handlerUserName: userOf(call).username, updateOn })
  // Has to follow the assignment, as isOpen must see the new status. Reopening clears the closing
  // time; editing an order closed at 10:00 again at 11:00 leaves it at 10:00.
  event.closedOn = isOpen(event) ? undefined : (event.closedOn ?? updateOn)
}

const [forAll, forManagers] = ['/web/activityexceptionevent', '/activity/activityexceptionevent']

keep(forManagers, exceptions, { one: 'event' }, { 'GET /list': list, 'POST /update': change })
on(`GET ${forAll}/list`, list)
on(`POST ${forAll}/handle`, change)
on(`POST ${forAll}/save`, (call) => {
  // One above the highest id, wherever it stands in the list: 6024 with the sample data.
  const id = String(Math.max(...exceptions.value.map((event) => Number(event.id))) + 1)
  // The fields after the spread override what the client sent, so each report starts out pending
  // under a new id.
  const report = { ...(call.body as ExceptionEvent), id, status: 'pending' as const, placeName: '' }
  exceptions.value.unshift({ ...report, reportUserName: userOf(call).username, createOn: stamp() })
})
