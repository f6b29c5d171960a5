/*
 * Holds two logs and serves them: operations done on conferences, orders and books, and calls of
 * server methods. The operation log starts from a seeded history, partly built from a real order
 * of the data set, and grows when other modules call the exported note functions. These go through
 * one function that works out tenant, operator and id. Readers get the operations sorted anew at
 * each request; the method log is seeded and only read here.
 */
import { userOf } from '../account.ts'
import { orders, personOf, type ApplyOrder } from '../ops-biz/applyOrders.ts'
import { on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { finds, matching } from '../keep.ts'
import { activities, HAIJIA, YUNSHAN } from '../world.ts'

/** Who did what, and which methods of the server ran for whom. */
interface Operation {
  createOn: string
  bizType: string
  actionName: string
  bizId?: string
  operatorName?: string
  [field: string]: unknown
}

/**
 * Fields are spread last, so they replace any default, the tenant, time and operator included.
 * They also win over diffContent made from changes, which lets an entry bring its own text there.
 * Without changes or such a text, the entry has no diffContent at all.
 */
const operation = (
  day: number,
  bizType: string,
  actionName: string,
  fields: object = {},
  changes?: object,
): Operation => ({
  appid: YUNSHAN,
  activityId: '1001',
  bizType,
  bizId: '0',
  actionName,
  createOn: stamp(day, '10:20:00'),
  operatorName: 'admin',
  operatorType: 'ADMIN',
  clientIp: '10.20.0.8',
  ...(changes && { diffContent: JSON.stringify(changes) }),
  ...fields,
})

const manager = { operatorName: '孟川', operatorMobile: '13900000003', operatorRoleNames: ['会议主控'] }
const byItself = { operatorName: '', operatorType: 'SYSTEM', clientIp: '' }
const opened = { fromStatus: 0, toStatus: 1 }

/**
 * The id becomes a string because listByBiz compares bizId strictly with text from the query; a
 * number would never match.
 */
const ofOrder = ({ id, activityId, orderSn }: ApplyOrder) => ({
  bizType: 'APPLY',
  bizId: String(id),
  activityId,
  orderSn,
})

function ofRegistrations() {
  // The times, amount and reason are read from this guest's order, so the log agrees with what the
  // order itself says. The data must hold such an order, or the next line throws.
  const order = orders.value.find((one) => personOf(one).contact === '祝云帆')!
  const { payTime, refundApplyTime, refundTime, refundAmount, refundReason } = order
  const guest = { ...ofOrder(order), operatorName: '祝云帆', operatorType: 'USER' }
  // Written by hand: a payment's number is longer than a JavaScript number
  const refund = `{"status":{"old":3,"new":4},"refundAmount":${refundAmount},"tradeNo":4200001234567890123}`
  return [
    operation(0, 'APPLY', '支付成功', { ...guest, ...opened, createOn: payTime }),
    operation(0, 'APPLY', '申请退款', {
      ...guest,
      fromStatus: 1,
      toStatus: 3,
      createOn: refundApplyTime,
      remark: refundReason,
    }),
    operation(0, 'APPLY', '原路退款', {
      ...ofOrder(order),
      action: 'REFUND',
      fromStatus: 3,
      toStatus: 4,
      createOn: refundTime,
      changeSummary: '退款状态从null变更为已退款',
      remark: refundReason,
      diffContent: refund,
    }),
  ]
}

/**
 * Ids follow the position in this list, not the time: the last two entries lie 40 and 2 days back
 * but have the highest ids.
 */
const operations = records(() =>
  [
    operation(-30, 'ACTIVITY', '创建会议', {}, { activityName: '春季心血管年会' }),
    ...['正式代表', '基层代表', '特邀嘉宾'].map((name) =>
      operation(-29, 'CHANNEL', '新增报名通道', {}, { name }),
    ),
    operation(-28, 'ACTIVITY', '开放会议访问', opened, { status: { old: 0, new: 1 } }),
    operation(-27, 'SYSTEM_AUTH', '分配本场权限', {}, { realName: '孟川', roleIds: [1, null, 3] }),
    operation(-26, 'ACTIVITY_CONFIG', '修改会议配置', {}, { signRadius: { old: null, new: 500 } }),
    operation(-25, 'HOTEL', '调整房价', manager, { normalPrice: { old: 480, new: 520 } }),
    operation(-24, 'GUEST', '邀请特邀专家', manager, { name: '陈一诺' }),
    operation(-23, 'GUEST', '邀请特邀专家', manager, { name: '林知远' }),
    operation(-22, 'MALL', '上架伴手礼', {}, { name: '会议纪念徽章', price: 39.9 }),
    operation(-16, 'SEAT', '保存座位图', { ...manager, changeSummary: '更新 120 个座位' }),
    operation(-14, 'SHUTTLE', '改派车辆', { ...manager, remark: '航班提前' }, { contact: '林知远' }),
    operation(-12, 'ROOM_ASSIGN', '前台分房', { ...manager, ...opened }, { newRoomNumber: '0812' }),
    operation(-11, 'LIVE', '生成推流地址', {}, { pushExpiredTime: 1_790_000_000_000, node: 'cn-east' }),
    operation(-10, 'LIVE', '开启直播', opened, { isLive: true, playStatus: { old: 0, new: 1 } }),
    ...['顾行舟', '程以安', '江晚晴', '白予墨'].map((contact) =>
      operation(-9, 'INVOICE', '开具电子发票', {}, { contact }),
    ),
    operation(-8, 'PARTICIPANT', '同步参会名单', byItself, { updatedCount: 45, deletedUserCount: 0 }),
    operation(-7, 'SYSTEM', '清理过期会话', { ...byItself, diffContent: '共清理 12 条' }),
    ...ofRegistrations(),
    operation(-5, 'SYSTEM_AUTH', '停用账号', { activityId: '', fromStatus: 1, toStatus: 0 }),
    ...[-40, -2].map((day) =>
      operation(day, 'ACTIVITY_CONFIG', '修改会议配置', { appid: HAIJIA, activityId: '2001' }),
    ),
  ].map((one, n) => ({ id: 90_001 + n, ...one })),
)

/** What somebody has just done in a conference. */
function add(
  call: Call,
  actionName: string,
  fields: { bizType: string; activityId: string; remark: unknown },
) {
  const { realName, username } = userOf(call)
  // The tenant is that of the conference, not of the caller. For an unknown conference it is
  // undefined, and this replaces the default tenant when the fields are spread.
  const appid = activities.value.find(({ id }) => id === fields.activityId)?.appid
  // The username stands in for an empty real name. The remark may be of any type, so null and
  // undefined become empty text and the rest is turned into a string.
  const done = { ...fields, appid, operatorName: realName || username, remark: String(fields.remark ?? '') }
  // Continues the seeded ids by the length of the list, which stays unique as long as entries are
  // added and not removed.
  const id = 90_001 + operations.value.length
  // Passing createOn replaces the fixed 10:20:00 of the seeds with the present time.
  operations.value.push({ id, ...operation(0, fields.bizType, actionName, { ...done, createOn: stamp() }) })
}
/** A desk notes what was done with an order. */
export const note = (call: Call, order: ApplyOrder, actionName: string, remark: unknown = '') =>
  add(call, actionName, { ...ofOrder(order), remark })
/**
 * No bizId is given, so the entry keeps the default '0' and is found through its activityId.
 */
export const noteNew = (call: Call, activityId: string) =>
  add(call, '创建会议', { bizType: 'ACTIVITY', activityId, remark: '' })
/** And what was done with the books */
export const noteBooks = (call: Call, activityId: string, actionName: string, remark: unknown = '') =>
  add(call, actionName, { bizType: 'FINANCE', activityId, remark })

/**
 * Entries of the same time are ordered by id, so the one added later comes first.
 */
const newestFirst = () =>
  operations.value.toSorted((a, b) => b.createOn.localeCompare(a.createOn) || b.id - a.id)

on('GET /sys/bizoperationlog/page', ({ query }) => {
  // Times are compared as text: the empty string sorts before any of them and '9' after those that
  // start with a year such as 2030. Both bounds leave rest, so matching doesn't take them for
  // fields of an entry.
  const { startTime = '', endTime = '9', ...rest } = query
  const inTime = newestFirst().filter(({ createOn }) => createOn >= startTime && createOn <= endTime)
  return paged(matching(inTime, rest), query)
})
// A missing limit gives NaN and a limit of 0 is falsy too; both become undefined, and slice then
// returns the whole list.
on('GET /sys/bizoperationlog/listByBiz', ({ query: { bizType, bizId, limit } }) => ({
  list: newestFirst()
    .filter((one) => one.bizType === bizType && one.bizId === bizId)
    .slice(0, Number(limit) || undefined),
}))

// ---------- Methods of the server ----------

const methods: [operation: string, method: string, time: number, params?: object][] = [
  ['查询报名订单', 'ApplyOrderController.list', 86, { activityId: 1001, page: 1 }],
  ['导出签到台账', 'SignLedgerController.export', 1840, { activityId: 1001 }],
  ['刷新首页概览', 'WorkbenchController.homeSummary', 420],
]
/**
 * Newest first, ten calls a day. For n = 12 the id is 95018, the method is the first of the three
 * (12 % 3 is 0), the time 86 + 12 = 98, and the day yesterday.
 */
const systemCalls = records(() =>
  Array.from({ length: 30 }, (_, n) => {
    const [operation, method, time, params] = methods[n % methods.length]!
    return {
      id: 95_030 - n,
      username: n % 4 ? 'admin' : '13900000003',
      ip: '10.20.0.8',
      operation,
      method: `com.demo.console.controller.${method}`,
      time: time + n,
      params: params && JSON.stringify(params),
      createDate: stamp(-Math.floor(n / 10), '09:12:30'),
    }
  }),
)
on('GET /sys/log/list', (call) => {
  if (!userOf(call).isSuperAdmin) throw new Refusal('没有权限，请联系管理员授权', 403)
  // The key is looked for in the username alone, not in the operation or the method.
  const { key } = call.query
  return paged(
    systemCalls.value.filter(({ username }) => finds(key, username)),
    call.query,
  )
})
