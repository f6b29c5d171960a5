/*
 * Builds the texts shown before experts are deleted; it neither asks the server nor deletes
 * anything itself. The reply to the task check becomes a list of task holders, and their ids split
 * the chosen experts into those still on the agenda and the rest. The notice about payments is a
 * separate text that ends in a blank line, so it can be put in front of the question.
 */
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { yuan } from '@/services/format/number.ts'
import { rowsOf, textOf, type Row } from '@/services/format/record.ts'
import { FEE_PAID, type Expert } from './expert.ts'

export type LeavingExpert = Pick<Expert, 'id' | 'name'>

interface TaskHolder {
  id: string
  name: string
  /** What they do in the agenda */
  taskTypes: string[]
}

/** Who of the experts is still on the agenda. */
export function parseGuestTaskCheck(reply: { data?: Row } & Row): TaskHolder[] {
  // Ids are normalized as in `toExpert`, because the question compares the two with `===`.
  return rowsOf((reply.data ?? reply).guestsWithTasks).map((row) => ({
    id: normalizeId(row.id),
    name: textOf(row.name) || '未命名专家',
    taskTypes: (Array.isArray(row.taskTypes) ? row.taskTypes : []).map(textOf).filter(Boolean),
  }))
}

const named = (experts: { name: string }[]) =>
  namesInQuestion(
    experts.map(({ name }) => name || '未命名专家'),
    '位',
  )

/** Their payments go with them. Not everybody may see how much it was. */
export function paidNotice(
  experts: Pick<Expert, 'name' | 'payStatus' | 'serviceFee'>[],
  maySeeFees: boolean,
): string {
  const paid = experts.filter(({ payStatus }) => payStatus === FEE_PAID)
  // Adds up `serviceFee`, the amount before tax, not `netFee`.
  const sum = paid.reduce((total, { serviceFee }) => total + serviceFee, 0)
  return paid.length
    ? `${named(paid)}已打款${maySeeFees ? ` ${yuan(sum)}` : ''}，删除后劳务台账不再有此记录。\n\n`
    : ''
}

/** The question before experts are deleted: it names them all. */
export function buildGuestDeleteConfirm(experts: LeavingExpert[], busy: TaskHolder[]) {
  const key = { confirmText: '确认永久删除', tone: 'danger' as const }
  if (busy.length) {
    const lines = busy.map(({ name, taskTypes }) => `• ${name}：${taskTypes.join('、') || '已关联日程任务'}`)
    // With 甲 busy out of 甲, 乙 and 丙, this leaves 乙 and 丙, who get a sentence of their own.
    const others = experts.filter(({ id }) => !busy.some((one) => one.id === id))
    const content = [
      '以下专家在会议日程中仍有绑定任务，删除后将同步移除其相关日程排班与档案资料：',
      lines.join('\n'),
      ...(others.length ? [`同时删除无日程任务的专家${named(others)}。`] : []),
      '确定仍要永久删除吗？',
    ]
    return { ...key, title: '排期占用高危删除确认', content: content.join('\n\n') }
  }
  // An empty list falls through to the last text, with a count of 0.
  const [only, ...more] = experts
  if (only && !more.length) {
    const what = `确定永久删除专家【${only.name || '未命名专家'}】吗？`
    const rest = '删除后该专家在本场会议的档案、行程及关联记录将一并清除，不可恢复。'
    return { ...key, title: '永久删除专家确认', content: what + rest }
  }
  const what = `确定永久删除已选中的 ${experts.length} 位专家${named(experts)}吗？`
  const rest = '删除后相关日程与档案资料将一并清除，不可恢复。'
  return { ...key, title: '批量删除专家确认', content: what + rest }
}
