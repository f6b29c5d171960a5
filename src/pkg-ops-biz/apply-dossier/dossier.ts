import { normalizeId } from '@/services/format/id.ts'
import { countOf, isOne, rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { toOrder } from '../apply-orders/applyOrders.ts'
import { buildFormAnswerFields, sortAnswers, toAnswerDrafts } from './formAnswers.ts'
import { toDossierInvoice } from './invoice.ts'
import { toServices } from './relatedServices.ts'

/** All that a conference knows of one registration. */
export type Dossier = ReturnType<typeof toDossier>

const filled = (row: Row) => Object.fromEntries(Object.entries(row).filter(([, value]) => textOf(value)))

/**
 * Order and attendee hold copies of one another's fields. The attendee's own count first; for what the desk writes on
 * the order, that is sign number, remark, check-in and vouchers, the order's.
 */
export function toDossier(data: Row, { isWhole }: { isWhole: boolean }) {
  const order = Object(data.order) as Row
  const person = Object(data.activityUser) as Row
  const own = { ...filled(order), ...filled(person) }
  const kept = { ...filled(person), ...filled(order) }
  const hasOrder = !!normalizeId(order.id)
  const hasPerson = !!normalizeId(person.id)
  const profile = textsOf(
    own,
    'contact',
    'mobile',
    'gender',
    'age',
    'idCard',
    'unit',
    'office',
    'duties',
    'job',
    'area',
    'email',
    'isHotel',
    'attend',
    'hours',
    'basic',
    'twelve',
    'inviteCode',
  )
  const { contact, mobile } = profile
  const desk = textsOf(kept, 'signNo', 'remarks', 'signTime')
  return {
    activityId: normalizeId(order.activityId) || normalizeId(person.activityId),
    orderId: normalizeId(order.id) || normalizeId(person.orderId),
    attendeeId: normalizeId(person.id) || normalizeId(order.activityUserId),
    hasOrder,
    hasPerson,
    isWhole,
    /** Without it, what can be decided about an order isn't known */
    order: toOrder({
      ...order,
      ...desk,
      contact,
      mobile,
      creditAiTask: data.creditAiTask,
      ...(hasOrder && { credit: kept.credit }),
    }),
    profile: { ...profile, areaName: textOf(person.areaName) },
    ...desk,
    /** 1 checked in, 2 checked out */
    signType: Number(kept.signType ?? 0),
    /** Each copy, as it is stored; undefined: not loaded */
    stored: {
      order: hasOrder ? textsOf(order, 'signNo', 'remarks') : undefined,
      person: hasPerson ? textsOf(person, 'signNo', 'remarks') : undefined,
    },
    invoice: toDossierInvoice(own),
    answers: buildFormAnswerFields(sortAnswers(data.extraAnswers, textOf(own.extra)), data.formConfigs),
    services: toServices(hasOrder ? order : undefined, isWhole ? data : undefined),
    isGroup: isOne(order.isProxyOrder) || !!textOf(order.batchNo),
    /** How many registered together; undefined: not loaded */
    batchSize: isWhole ? countOf(data.batchSiblingsCount) : undefined,
    logs: { biz: rowsOf(data.bizLogs), pay: rowsOf(data.payLogs) },
  }
}

/** 4 digits at each end */
export function maskAttendeeIdCard(number: string): string {
  if (number.length < 10) return `${number.slice(0, 2)}****`
  return `${number.slice(0, 4)}${'*'.repeat(Math.max(4, number.length - 8))}${number.slice(-4)}`
}

// ---------- The profile ----------

type AttendeeProfileForm = ReturnType<typeof toProfileForm>

export const toProfileForm = ({ profile, remarks, answers }: Dossier) => ({
  ...textsOf(profile, 'contact', 'mobile', 'gender', 'age', 'idCard', 'unit', 'office', 'duties', 'job'),
  ...textsOf(profile, 'email', 'isHotel', 'attend'),
  remarks,
  answers: toAnswerDrafts(answers),
})

export function profileFault({ contact, mobile }: AttendeeProfileForm): string {
  if (!contact.trim()) return '请填写参会人姓名'
  return mobile.trim() ? '' : '请填写手机号'
}
