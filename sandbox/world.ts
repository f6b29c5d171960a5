import { daysBetween, daysLater, records, Refusal, stamp } from './core.ts'
import { hallFields } from './hallFields.ts'

/** The demo conferences, and who works and takes part in them. Dates are relative to the day on which the demo began. */
export const YUNSHAN = 'wxdemo0000000001'
export const HAIJIA = 'wxdemo0000000002'

export const tenants = [
  { appid: YUNSHAN, name: '云杉医学会', type: 1, baseUrl: 'https://yunshan.example/h5' },
  { appid: HAIJIA, name: '海岬论坛', type: 1, baseUrl: '' },
]

export const PASSWORD = 'demo'
export const SMS_CODE = '246810'

export interface User {
  userId: number
  username: string
  realName: string
  mobile: string
  appid: string
  identityType: string
  isSuperAdmin: boolean
  authMode: 'LEGACY' | 'ENFORCE'
  moduleCodes: string[]
  permCodes: string[]
  /** Older permission texts: they count where the rights of a conference aren't enforced */
  permissions: string[]
  /** Rights across conferences, such as "price:finance:list" */
  sysPermissions: string[]
  /** Conferences that are closed to this user */
  noAccess: string[]
  isVerifier: boolean
  appids: string[]
}

export const user = (userId: number, username: string, mobile: string, rest: Partial<User> = {}): User => ({
  userId,
  username,
  realName: '',
  mobile,
  appid: YUNSHAN,
  identityType: 'STAFF',
  isSuperAdmin: false,
  authMode: 'ENFORCE',
  moduleCodes: [],
  permCodes: [],
  permissions: [],
  sysPermissions: [],
  noAccess: [],
  isVerifier: false,
  appids: [YUNSHAN],
  ...rest,
})

const checking = ['onsite_sign:checkin', 'onsite_sign:meal', 'onsite_sign:badge', 'onsite_sign:exception']
const partTime = [
  '沈听澜',
  '陆知夏',
  '江予安',
  '周晚舟',
  '许星阑',
  '何以宁',
  '宋南乔',
  '唐一苇',
  '苏牧野',
  '顾清欢',
  '叶初晴',
  '方砚秋',
  '白鹿鸣',
  '秦松月',
  '林渡川',
]

/** They sign in with their numbers, from 13900000003 on. */
const workers: [realName: string, rights?: Partial<User>][] = [
  ['孟川', { moduleCodes: ['onsite_sign', 'hotel'] }],
  ['纪南星', { permissions: ['activity:activityusersign:list', 'news:news:list'] }],
  ['', { moduleCodes: ['onsite_sign'], permCodes: checking }],
  ['', { moduleCodes: ['onsite_sign'], permCodes: checking }],
  [
    '程亦可',
    { moduleCodes: ['guest_fee'], permCodes: ['guest_fee:guest', 'guest_fee:trip', 'guest_fee:payout'] },
  ],
  ['卢远帆', { moduleCodes: ['seat'], permCodes: ['seat:manage'], noAccess: ['1001'] }],
  ...[...partTime, '贺知行', '温书言', '秦朗月'].map((name): [string, Partial<User>] => [
    name,
    { moduleCodes: ['onsite_sign'], permCodes: checking },
  ]),
]

export const users = records<User[]>(() => [
  user(1, 'admin', '13800000000', {
    identityType: 'SUPER_ADMIN',
    isSuperAdmin: true,
    authMode: 'LEGACY',
    moduleCodes: ['*'],
    permCodes: ['*'],
    permissions: ['*'],
    sysPermissions: ['*'],
    appids: [YUNSHAN, HAIJIA],
  }),
  user(2, 'limited', '13800000001', {
    moduleCodes: ['core_apply'],
    permCodes: ['core_apply:order', 'core_apply:config'],
    noAccess: ['1002'],
  }),
  user(3, 'canteen', '13800000001', {
    isVerifier: true,
    moduleCodes: ['onsite_sign'],
    permCodes: ['onsite_sign:meal'],
  }),
  ...workers.map(([realName, rights], n) => {
    const mobile = String(13900000003 + n)
    return user(4 + n, mobile, mobile, { realName, ...rights })
  }),
])

/** A hall. One record for agenda, check-in, live room and training, each with fields of its own. */
export interface Place extends Record<string, unknown> {
  id: number
  name: string
}

export interface Activity {
  id: string
  appid: string
  /** Nobody else's; people search conferences by it */
  code: string
  name: string
  startTime: string
  endTime: string
  provinceId: string
  cityId: string
  address: string
  /** Of its series; "" for none */
  groupId: string
  places: Place[]
}

export const codeOf = (appid: string, id: number | string) => (appid === YUNSHAN ? 'YS' : 'HJ') + id

/** Which conferences a series begins with */
const groupsBegin: Record<string, number[]> = { 61: [1001, 1004], 62: [1002] }

function activity(
  id: number,
  appid: string,
  name: string,
  from: number,
  to: number,
  address: string,
  halls: string[],
) {
  return {
    id: String(id),
    appid,
    code: codeOf(appid, id),
    name,
    startTime: stamp(from, '09:00:00'),
    endTime: stamp(to, '17:30:00'),
    provinceId: '330000',
    cityId: '330100',
    address,
    groupId: String(Object.entries(groupsBegin).find(([, ids]) => ids.includes(id))?.[0] ?? ''),
    places: halls.map((name, n) => ({ ...hallFields()[id * 10 + n + 1], id: id * 10 + n + 1, name })),
  }
}

const topics = [
  '心律失常',
  '内分泌',
  '神经重症',
  '呼吸介入',
  '儿科急救',
  '检验质控',
  '护理管理',
  '药学服务',
  '影像诊断',
]

export const activities = records<Activity[]>(() => [
  activity(1001, YUNSHAN, '春季心血管年会', -1, 1, '云杉会议中心', ['主会场', '影像分会场', '护理分会场']),
  activity(1002, YUNSHAN, '基层医师培训班', 0, 0, '青禾县人民医院学术厅', ['培训教室']),
  activity(
    1003,
    YUNSHAN,
    '肿瘤多学科论坛',
    25,
    27,
    '临江会展中心 3 层',
    [1, 2, 3, 4, 5, 6, 7, 8].map((n) => `第${n}会议室`),
  ),
  activity(1004, YUNSHAN, '秋季年会', -170, -168, '云杉会议中心', ['主会场']),
  // 7 to come and 12 over: with the ones above, 2 under way, 8 to come and 13 over
  ...Array.from({ length: 19 }, (_, n) => {
    const days = n < 7 ? 40 + n * 11 : -30 - n * 13
    const name = `${topics[n % topics.length]}${n < 7 ? '研讨会' : '学术沙龙'}`
    return activity(1005 + n, YUNSHAN, name, days, days + 1, '云杉会议中心', ['主会场'])
  }),
  activity(2001, HAIJIA, '海岬产业论坛', -1, 2, '海岬国际酒店', ['海风厅']),
  activity(2002, HAIJIA, '青年学者沙龙', 12, 12, '海岬大学礼堂', []),
])

export function activityOf(id: unknown): Activity {
  const found = activities.value.find((one) => one.id === String(id))
  if (!found) throw new Refusal('会议不存在或已删除')
  return found
}

/** Each day of a conference */
export const daysOf = ({ startTime, endTime }: Activity) =>
  Array.from({ length: daysBetween(startTime, endTime) + 1 }, (_, n) => daysLater(startTime.slice(0, 10), n))

export const placesOf = (activityId: unknown): Place[] =>
  activities.value.find(({ id }) => id === String(activityId))?.places ?? []

export interface Attendee {
  /** `activityUserId` */
  id: number
  activityId: string
  /** Empty: door, canteen and badges don't know them */
  code: string
  contact: string
  mobile: string
  unit: string
  office?: string
  duties?: string
  signNo: string
  remarks: string
  vip: boolean
  channelId: number
  applyChannelName: string
  applyOrderId: number
  orderSn: string
}

const names = [
  '陈一诺',
  '林知远',
  '周可心',
  '许文博',
  '苏晓棠',
  '何景行',
  '宋时雨',
  '唐嘉木',
  '沈星河',
  '陆清扬',
  '方思齐',
  '叶知秋',
  '顾行舟',
  '程以安',
  '江晚晴',
  '白予墨',
  '秦书言',
  '纪明朗',
  '温如玉',
  '孟子涵',
  '罗敬之',
  '袁若琳',
  '梁栋材',
  '韩雪松',
  '周以宁',
  '周以㛃',
  '谢长风',
  '曹雨薇',
  '彭泽宇',
  '潘玉兰',
  '丁浩然',
  '魏来安',
  '薛慕白',
  '贺兰芝',
  '邹立群',
  '龚学文',
  '万里云',
  '段青峰',
  '汪若水',
  '田园慧',
  '宋时清',
  '许清和',
  '顾南舟',
  '沈嘉禾',
  '赵世杰',
]
const units = [
  '云杉市第一人民医院',
  '临江医科大学附属医院',
  '青禾县人民医院',
  '云杉市中医院',
  '松岭区社区卫生服务中心',
]
/** A price holds until a time, or until so many places are taken; null: for good */
interface PriceStage {
  name: string
  price: number
  endTime: string | null
  maxNumber: number | null
}

/** What people register by. Its calls stand in `applyChannels.ts` */
export interface ApplyChannel extends Record<string, unknown> {
  id: number
  activityId: string
  name: string
  /** Who is registered, as the server has counted */
  currentNumber: number
  isNeedInvite: number
  /** Null: registration ends with the conference */
  deadline: string | null
  /** When the first stage ends */
  priceSwitchAt: string | null
  priceTiers: PriceStage[] | null
  signTimeLimits: { name: string }[]
}
const channel = (id: number, name: string, currentNumber: number, rest: object): ApplyChannel => ({
  id,
  activityId: '1001',
  name,
  currentNumber,
  isNeedInvite: 0,
  signTimeLimits: [],
  description: '',
  pid: null,
  priceMode: 0,
  price: 0,
  priceSwitchAt: null,
  priceTiers: null,
  maxNumber: null,
  deadline: null,
  isShow: 1,
  paixu: id - 10,
  isSms: 1,
  isInvoice: 0,
  createOn: stamp(-60, '09:00:00'),
  ...rest,
})
const paying = { isWechatPay: 1, wxPayProvider: 0, isInvoice: 1, invoiceContents: '会议费,会务费' }
const byCode = { isNeedInvite: 2, maxNumber: 200 }
export const channels = records<ApplyChannel[]>(() => [
  channel(11, '正式代表', 27, {
    ...paying,
    isBankTransfer: 1,
    isCreditRequired: 1,
    bankTransferNotify: '转账请备注「姓名+手机号」，并上传付款凭证',
    isVerify: 1,
    isVerifyRequired: 1,
    verifyName: '职称证明',
    applyNotify: '报名成功后凭参会码签到，请携带身份证',
    refundPolicy: '会前 7 天可全额退款，之后收取 20% 手续费',
    description: '含会议资料与午餐，支持开具会议费发票',
    priceMode: 1,
    price: 600,
    normalPrice: 1000,
    priceSwitchAt: stamp(-30, '23:59:59'),
    priceTiers: [
      { name: '早鸟价', price: 600, endTime: stamp(-30, '23:59:59'), maxNumber: null },
      { name: '标准价', price: 800, endTime: null, maxNumber: 28 },
      { name: '现场价', price: 1000, endTime: null, maxNumber: null },
    ],
    signTimeLimits: [{ name: '上午' }, { name: '下午' }],
  }),
  // One too few: somebody was registered while the server counted
  channel(12, '基层代表', 13, { ...paying, ...byCode, price: 400, description: '县区及基层医疗机构' }),
  channel(13, '特邀嘉宾', 6, { ...byCode, isShow: 0, signTimeLimits: [{ name: '全天' }] }),
])

const vips = new Set([1, 2, 11, 20, 21, 22])

/** KZ-01 to KZ-45 of conference 1001, for the records that a demo begins with. All others ask `guestsOf`. */
export const attendees = records<Attendee[]>(() =>
  names.map((contact, index) => {
    const n = index + 1
    const vip = vips.has(n)
    const channel = channels.value[vip ? 2 : n % 3 === 0 ? 1 : 0]!
    return {
      id: 5000 + n,
      activityId: '1001',
      code: `KZ-${String(n).padStart(2, '0')}`,
      contact,
      mobile: `138000000${String(n).padStart(2, '0')}`,
      unit: units[index % units.length]!,
      signNo: String(1000 + n),
      remarks: n === 1 ? '需轮椅通道' : '',
      vip,
      channelId: channel.id,
      applyChannelName: channel.name,
      applyOrderId: 7000 + n,
      orderSn: `BM20260${7000 + n}`,
    }
  }),
)
