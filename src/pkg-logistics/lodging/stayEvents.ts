import { joined } from '@/services/format/facts.ts'
import { textOf, type Row } from '@/services/format/record.ts'

const labels: Record<string, string> = {
  ASSIGN: '分配房号',
  ASSIGNED: '分配房号',
  CHANGE: '更换房号',
  CHANGED: '更换房号',
  CANCEL: '释放房号',
  CANCELLED: '释放房号',
  RELEASE: '释放房号',
  CHECK_IN: '办理入住',
  CHECK_OUT: '办理退房',
  STATUS_CHANGE: '房态变更',
  LOCKED: '锁定保留',
  MAINTENANCE: '维修停用',
  NORMAL: '恢复可用',
}

/** What has happened in a room or to an order, as a `TimeLine` shows it: a room's history names guests, an order's rooms. */
export const stayEventsOf = (rows: Row[], whose: 'room' | 'order') =>
  rows.map((row) => {
    const type = textOf(row.eventType).toUpperCase()
    const [number, contact] = [textOf(row.roomNumber), textOf(row.contact)]
    const subject = whose === 'room' ? contact : number && `房号 ${number}`
    return {
      time: textOf(row.eventTime || row.createOn),
      text: labels[type] ?? (type || '房态事件'),
      note: joined(subject, textOf(row.operatorName), textOf(row.remarks || row.description)),
    }
  })
