import type { DeskResult } from '../desk/result.ts'
import { mealHolder, type MealTicketUser } from './mealTickets.ts'

/** A result, and what can be done with it. */
export interface MealResultCard extends DeskResult {
  /** Names the verification, so that it can be taken back */
  logId?: string
  about: MealSubject
}

/** What is verified. */
export interface MealSubject {
  /** As it was read; absent for a ticket that was found by name */
  code?: string
  /** The ticket, where it is known before */
  ticket?: string
  /** The meal that the desk is locked to */
  place?: string
  /** "HH:mm:ss" */
  time: string
}

type Holder = Pick<MealTicketUser, 'contact' | 'distributionType' | 'ticketName'>

const subjectOf = ({ code, ticket }: MealSubject) => code || ticket || ''
const frame = (about: MealSubject) => ({ about, place: about.place, time: about.time })

export const cardOfMeal = (about: MealSubject, held: Holder, logId: string): MealResultCard => ({
  kind: 'passed',
  title: '餐票核销通过',
  name: mealHolder(held),
  unit: held.ticketName,
  line: `${mealHolder(held)} · ${held.ticketName}`,
  logId,
  ...frame(about),
})

export const cardOfRefusal = (about: MealSubject, reason: string): MealResultCard => ({
  kind: 'refused',
  title: '餐票核销失败',
  name: reason,
  line: `${subjectOf(about)} · ${reason}`,
  unit: subjectOf(about),
  ...frame(about),
})

/** Perhaps it was done: whoever scans again at once might take a second meal. */
export const cardOfLostReply = (about: MealSubject): MealResultCard => ({
  kind: 'unknown',
  title: '核销结果未确认',
  name: '网络中断，请先查看核销流水，再决定重扫',
  line: subjectOf(about),
  unit: subjectOf(about),
  ...frame(about),
})

/** The call never got there: nobody has said no to this guest. */
export const cardOfBusy = (about: MealSubject): MealResultCard => ({
  kind: 'busy',
  title: '餐票尚未核销',
  name: '系统繁忙，请重试',
  line: `${subjectOf(about)} · 尚未核销，请重试`,
  unit: subjectOf(about),
  ...frame(about),
})

export const cardOfWait = (about: MealSubject): MealResultCard => ({
  kind: 'checking',
  title: '正在核验，请稍候',
  name: subjectOf(about),
  ...frame(about),
})

/** What the incident's report begins with. */
export const mealExceptionText = ({ name, about }: MealResultCard) =>
  `餐票核销失败：${name}（${about.code ? `码：${about.code}` : about.ticket}）`
