import { records } from './core.ts'
import { keep } from './keep.ts'
import { attendees } from './world.ts'

/** Whom the conferences have invited. */
export interface Expert {
  id: number
  activityId: string
  name: string
  mobile: string
  unit: string
  duties: string
  /** 1 comes, 0 doesn't, null hasn't answered */
  isAttend: 1 | 0 | null
  /** 1: the fee is paid, and what it was paid for stays as it is */
  payStatus: number
}

const ANNUAL = '1001'
const vips = [1, 2, 11, 20, 21, 22]
const unanswered = ['方思齐', '孟子涵']
const duties = ['主任医师', '副主任医师', '教授', '主任护师']

const surnames = [...'赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦尤许何吕施']
const given = ['文博', '思远', '雨桐', '嘉禾', '景行', '清扬', '若水', '知秋', '云起', '书言']

/** The guest whose check-in code is "KZ-01" is number 1. */
function ofGuest(n: number): Expert {
  const { contact: name, mobile, unit } = attendees.value[n - 1]!
  return {
    ...{ id: 40_000 + n, activityId: ANNUAL, name, mobile, unit, duties: duties[n % duties.length]! },
    isAttend: unanswered.includes(name) ? null : name === '罗敬之' ? 0 : 1,
    payStatus: name === '林知远' ? 1 : 0,
  }
}

export const experts = records<Expert[]>(() => [
  ...vips.map(ofGuest),
  ...attendees.value.flatMap((_, n) => (n >= 32 || vips.includes(n + 1) ? [] : [ofGuest(n + 1)])),
  // A congress with more of them than a page holds
  ...surnames.flatMap((surname, family) =>
    given.map((name, n): Expert => ({
      id: 43_000 + family * given.length + n,
      activityId: '1003',
      name: surname + name,
      mobile: String(13_700_000_000 + family * given.length + n),
      unit: `临江市第${'一二三四五'[n % 5]}医院`,
      duties: duties[n % duties.length]!,
      isAttend: 1,
      payStatus: 0,
    })),
  ),
])

export const expertOf = (id: unknown) => experts.value.find((expert) => String(expert.id) === String(id))

keep('/activity/activityguest', experts, { one: 'activityGuest' })
