/*
 * Carries a group from a backend row to an editable form and back to a request body. The sort
 * weight is a number in the group and text in the form, so it is read again both for checking and
 * for sending. The payload checks nothing itself, so the form has to pass groupFault first.
 */
import { cleanFormId } from '@/services/format/id.ts'
import { readNumber, toNumberOr } from '@/services/format/number.ts'
import { countOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { activityGroupColors } from './setupTables.ts'

/** A series of conferences of one account. */
export const toActivityGroup = (row: Row) => ({
  ...textsOf(row, 'name', 'code', 'description'),
  id: cleanFormId(row.id),
  color: textsOf(row, 'color').color || activityGroupColors[0]!,
  /** The smallest comes first */
  sort: toNumberOr(row.sort, 0),
  status: toNumberOr(row.status, 1) === 0 ? 0 : 1,
  activityCount: countOf(row.activityCount),
})
export type ActivityGroup = ReturnType<typeof toActivityGroup>

export type GroupForm = ReturnType<typeof toGroupForm>
export const toGroupForm = ({ name, code, color, sort, status, description }: ActivityGroup) => ({
  name,
  code,
  color,
  sortText: String(sort),
  status,
  description,
})

/** Goes behind those that are there. */
export const newGroupForm = (others: number) => toGroupForm(toActivityGroup({ sort: 10 * (others + 1) }))

const sortOf = (form: GroupForm) => readNumber(form.sortText, { whole: true })

export function groupFault(form: GroupForm): string {
  // Text that gives no number becomes -1, which fails the range test below and gets the same
  // message as 10000.
  const sort = sortOf(form) ?? -1
  const problems: [unknown, string][] = [
    [!form.name.trim(), '请输入分组名称'],
    [form.name.trim().length > 50, '分组名称不能超过 50 个字符'],
    [form.code.trim().length > 50, '分组编码不能超过 50 个字符'],
    [!/^#[\da-f]{6}$/i.test(form.color), '色值格式无效，请选择预设颜色'],
    [!(sort >= 0 && sort <= 9999), '排序权重需为 0~9999 的整数'],
  ]
  return firstProblem(problems)
}

/**
 * With an empty or missing id the spread adds nothing, so the key is absent from the body instead
 * of being sent blank.
 */
export const groupPayload = (form: GroupForm, appid: string, id?: string) => ({
  ...(id && { id }),
  appid,
  ...textsOf(form, 'name', 'code', 'description'),
  color: form.color,
  sort: sortOf(form),
  status: form.status,
})
