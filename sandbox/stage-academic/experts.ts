import { records, stamp } from '../core.ts'
import { copyRecords } from '../keep.ts'
import { pathOfFile } from '../media/files.ts'
import { attendees } from '../world.ts'

type MoreText =
  | ('englishName' | 'assistantMobile' | 'email' | 'avatar' | 'specialMark' | 'invitationUrl')
  | ('payRemark' | 'serviceSign' | 'serviceSignTime' | 'idCardZheng' | 'idCardFan' | 'idCardVerifyMsg')
  | ('inNumber' | 'inDate' | 'inStartPlace' | 'inEndPlace' | 'inEndDate')
  | ('outNumber' | 'outDate' | 'outStartPlace' | 'outEndPlace' | 'outStartDate')
  | ('serviceFeeInvoice' | 'invoiceNo' | 'invoiceBuyerName' | 'invoiceBuyerTaxNo' | 'invoiceVerifyMsg')

/** Whom the conferences have invited. What follows from these records and from others, `expertDesk.ts` computes. */
export interface Expert extends Partial<Record<MoreText, string>> {
  id: number
  activityId: string
  name: string
  mobile: string
  unit: string
  duties: string
  expertType: string
  categoryId: number | null
  /** 1 comes, null hasn't answered; who doesn't come, `hasDeclined` knows */
  isAttend: 0 | 1 | 2 | null
  /** The introduction; with it the profile is complete */
  content: string
  serviceFee: number
  /** 1: the fee is paid, and what it was paid for stays as it is. 2 failed, 3 waived */
  payStatus: number
  isServiceSign: number
  kaihuhang: string
  bank: string
  idCard: string
  /** 1 passed, 2 abnormal */
  idCardVerifyStatus: number
  needHotel: number
  invoiceAmount?: number
  /** 1 passed, 2 abnormal */
  invoiceVerifyStatus?: number
}

export const newExpert = (fields: Partial<Expert>): Expert => ({
  id: 0,
  activityId: '',
  name: '',
  mobile: '',
  unit: '',
  duties: '',
  expertType: '大陆专家',
  categoryId: null,
  isAttend: null,
  content: '',
  needHotel: 1,
  specialMark: '',
  serviceFee: 0,
  payStatus: 0,
  isServiceSign: 0,
  kaihuhang: '',
  bank: '',
  idCard: '',
  idCardVerifyStatus: 0,
  ...fields,
})

/** A picture that shows these words */
export const pictureOf = (words: string) => `/wx/expert/picture/${encodeURIComponent(words)}`

const payee = (name: string, n: number) => ({
  kaihuhang: '云杉银行城东支行',
  bank: `622200000000${1000 + n}`,
  idCard: `33010219700101${1000 + n}`,
  idCardVerifyStatus: 1,
  idCardZheng: pictureOf(`${name} 人像面`),
  idCardFan: pictureOf(`${name} 国徽面`),
})
const noPayee = { kaihuhang: '', bank: '', idCard: '', idCardVerifyStatus: 0, idCardZheng: '', idCardFan: '' }

const signed = () => ({
  isServiceSign: 1,
  serviceSignTime: stamp(-2, '20:15:00'),
  serviceSign: pathOfFile('春季心血管年会-会议通知.pdf'),
})
/** What the tax office wrote for the expert, in whose name it should be */
const invoice = (invoiceAmount: number, invoiceNo: string) => ({
  serviceFeeInvoice: pathOfFile('春季心血管年会-会议通知.pdf'),
  invoiceNo,
  invoiceAmount,
  invoiceBuyerName: '云杉医学会',
  invoiceBuyerTaxNo: '51330100YS1001001X',
  invoiceVerifyStatus: 1,
  invoiceVerifyMsg: '抬头与税号一致',
})

/** As it was kept before there were trips */
const arrival = (day = -1, time = '13:40:00') => ({
  inNumber: 'G7312',
  inDate: stamp(day, '00:00:00'),
  inStartPlace: '临江站',
  inEndPlace: '云杉南站',
  inEndDate: stamp(day, time),
})
const wayHome = () => ({
  outNumber: 'G7325',
  outDate: stamp(1, '00:00:00'),
  outStartPlace: '云杉南站',
  outEndPlace: '临江站',
  outStartDate: stamp(1, '18:20:00'),
})
/** Guests 4 to 9 have trips */
const arrivalOf = (n: number) => (n === 10 ? arrival(0, '15:10:00') : n > 3 && n < 10 ? {} : arrival())

const CHAIR = 41
const SPEAKER = 42
const ANNUAL = '1001'

/** Those whom staff look after one by one; nothing else is missing of them. */
const vips = (): Record<number, Partial<Expert>> => ({
  1: {
    isAttend: 1,
    categoryId: CHAIR,
    serviceFee: 3000,
    ...signed(),
    specialMark: '需轮椅通道',
    englishName: 'Chen Yinuo',
    assistantMobile: '13600000001',
    invitationUrl: pathOfFile('春季心血管年会-会议通知.pdf'),
  },
  2: {
    isAttend: 1,
    categoryId: SPEAKER,
    serviceFee: 2000,
    ...signed(),
    payStatus: 1,
    ...arrival(),
    ...wayHome(),
    ...invoice(2000, '26332000000012340002'),
  },
  11: { isAttend: null, serviceFee: 1500, content: '', ...noPayee },
  20: {
    isAttend: null,
    categoryId: SPEAKER,
    serviceFee: 1000,
    idCardVerifyStatus: 2,
    idCardVerifyMsg: '人像面四角不完整，请重新拍摄',
  },
  21: { isAttend: 0, serviceFee: 1000, payStatus: 3, payRemark: '专家放弃领取', ...noPayee },
  22: {
    isAttend: 1,
    serviceFee: 500,
    ...signed(),
    payStatus: 2,
    payRemark: '银行退汇',
    ...invoice(500, '26332000000012340022'),
    invoiceBuyerName: '云杉医院',
    invoiceVerifyStatus: 2,
    invoiceVerifyMsg: '抬头与主办单位不一致',
  },
})

const duties = ['主任医师', '副主任医师', '教授', '主任护师']

/** The guest whose check-in code is "KZ-01" is number 1. */
function ofGuest(n: number, more: Partial<Expert> = { isAttend: 1, ...paid(), ...arrivalOf(n) }) {
  const { contact: name, mobile, unit } = attendees.value[n - 1]!
  return newExpert({
    id: 40_000 + n,
    activityId: ANNUAL,
    name,
    mobile,
    unit,
    duties: duties[n % duties.length]!,
    email: `kz${n}@yunshan.example`,
    content: `${name}，长期从事心血管临床与教学工作。`,
    ...payee(name, n),
    ...more,
  })
}
const paid = () => ({ serviceFee: 500, ...signed(), payStatus: 1 })

const surnames = [...'赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦尤许何吕施']
const given = ['文博', '思远', '雨桐', '嘉禾', '景行', '清扬', '若水', '知秋', '云起', '书言']

export const experts = records<Expert[]>(() => {
  const known = vips()
  return [
    ...Object.entries(known).map(([n, more]) => ofGuest(Number(n), more)),
    ...Array.from({ length: 32 }, (_, n) => n + 1).flatMap((n) => (known[n] ? [] : [ofGuest(n)])),
    // Paid twice in one month: taxes are due on both together
    { ...ofGuest(2, { isAttend: 1, serviceFee: 3000, ...signed() }), id: 42_000, activityId: '1002' },
    // A congress with more of them than a page holds
    ...surnames.flatMap((surname, family) =>
      given.map((name, n) =>
        newExpert({
          id: 43_000 + family * given.length + n,
          activityId: '1003',
          name: surname + name,
          mobile: String(13_700_000_000 + family * given.length + n),
          unit: `临江市第${'一二三四五'[n % 5]}医院`,
          duties: duties[n % duties.length]!,
          isAttend: 1,
        }),
      ),
    ),
  ]
})

export const expertOf = (id: unknown) => experts.value.find((expert) => String(expert.id) === String(id))

/** As whom somebody was invited to a conference; without a number nobody knows. */
export const invitedAs = ({ activityId, mobile }: Pick<Expert, 'activityId' | 'mobile'>) =>
  mobile
    ? experts.value.find((expert) => expert.activityId === activityId && expert.mobile === mobile)
    : undefined

/** The list of experts writes 0 for no, the dossier 2. */
export const hasDeclined = ({ isAttend }: Pick<Expert, 'isAttend'>) => isAttend === 0 || isAttend === 2

export const unanswered = (activityId: string) =>
  experts.value.filter((expert) => expert.activityId === activityId && expert.isAttend === null).length

/** What somebody is, whichever conference invites them */
const profile = [
  'name',
  'englishName',
  'mobile',
  'assistantMobile',
  'email',
  'unit',
  'duties',
  'expertType',
  'avatar',
  'content',
  'specialMark',
  'kaihuhang',
  'bank',
  'idCard',
  'idCardZheng',
  'idCardFan',
  'idCardVerifyStatus',
  'idCardVerifyMsg',
] as const
export const copyExperts = (from: string, to: string) =>
  copyRecords(experts, from, to, (expert) => {
    const known = profile.map((field) => [field, expert[field]])
    return newExpert(Object.fromEntries(known) as Partial<Expert>)
  })

/** Experts of earlier conferences */
export const archive = records(() => [
  {
    id: 88_001,
    name: '方思齐',
    mobile: '13700001111',
    unit: '松岭大学附属医院',
    duties: '副教授',
    email: '',
    avatar: '',
    bank: '',
    idCard: '',
  },
  {
    id: 88_002,
    name: '卫明川',
    mobile: '13700002222',
    unit: '',
    duties: '',
    ...payee('卫明川', 800),
    email: 'weimc@songling.example',
    avatar: pictureOf('卫明川'),
  },
  {
    id: 88_003,
    name: '卫明夏',
    mobile: '',
    unit: '松岭大学附属医院',
    duties: '',
    email: '',
    avatar: '',
    bank: '',
    idCard: '',
  },
])

export const categories = records(() =>
  ['大会主席', '会议讲者'].map((name, n) => ({
    id: CHAIR + n,
    activityId: ANNUAL,
    name,
    orderBy: (n + 1) * 10,
    posterCols: 3,
    isShowPoster: 1,
  })),
)
