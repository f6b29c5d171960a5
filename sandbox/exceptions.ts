/*
 * Holds the incidents reported at conferences as seeded records, with times set relative to today,
 * and picks out those still to be dealt with. Read `exceptions.value` anew for each question,
 * because a reset swaps the array for a new one.
 */
import { records, stamp } from './core.ts'

/** Work orders for what went wrong on site. */
export interface ExceptionEvent {
  id: string
  activityId: string
  type: string
  level: 'normal' | 'important' | 'urgent'
  status: 'pending' | 'processing' | 'resolved' | 'closed' | 'ignored'
  title: string
  description: string
  relatedName: string
  relatedMobile: string
  placeName: string
  reportUserName: string
  createOn: string
}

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
])

/**
 * For "1001" the seeds give 6001 and 6002, but not the resolved 6003. Ids are compared as text,
 * and the events returned are the stored objects, so changing one changes the record.
 */
export const openExceptions = (activityId: string) =>
  exceptions.value.filter(
    (event) => event.activityId === activityId && ['pending', 'processing'].includes(event.status),
  )
