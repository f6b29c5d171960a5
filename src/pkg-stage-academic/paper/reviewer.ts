import { isMobile } from '@/services/format/mobile.ts'
import { flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { reviewerDefaultPassword } from '@/services/settings.ts'
import { isValidEmail } from './paperMail.ts'
import type { PaperReviewer } from './papers.ts'

/** Who reviews papers: as it is typed and sent, and what they need to sign in. */

export type ReviewerForm = ReturnType<typeof toReviewerForm>

export const toReviewerForm = (row: Row = {}) => ({
  ...textsOf(row, 'name', 'organization', 'specialty', 'phone', 'email'),
  /** A new one; the one that the record has is never shown */
  password: '',
  status: flagOf(row.status, 1),
})

export function reviewerFault(form: ReviewerForm, sent?: Row): string {
  const { name, phone, email, password } = textsOf(form, 'name', 'phone', 'email', 'password')
  const problems: [unknown, string][] = [
    [!name, '请输入专家姓名'],
    [phone && !isMobile(phone), '手机号格式不正确'],
    [email && !isValidEmail(email), '电子邮箱格式不正确'],
    [!sent && !password && !reviewerDefaultPassword, '请填写初始登录密码'],
  ]
  return firstProblem(problems)
}

/** `sent`: the record as it is now. It keeps its password unless another one was typed. */
export function reviewerPayload(form: ReviewerForm, activityId: string, sent?: Row) {
  const password = form.password.trim() || (sent ? textOf(sent.password) : reviewerDefaultPassword)
  return {
    ...(sent && { id: textOf(sent.id) }),
    activityId,
    ...textsOf(form, 'name', 'organization', 'specialty', 'email', 'phone'),
    ...(password && { password }),
    status: form.status,
  }
}

export function buildReviewerCredentialText(
  { name, phone, password }: PaperReviewer,
  activityName: string,
  reviewUrl: string,
) {
  const known = password || reviewerDefaultPassword
  return [
    `【${activityName && `${activityName} · `}审稿专家登录凭据】`,
    `专家姓名：${name || '评审专家'}`,
    `登录手机号：${phone || '待登记'}`,
    known && `初始密码：${known}`,
    reviewUrl && `审稿入口：${reviewUrl}`,
    '提示：打开入口链接后选择“密码登录”或“验证码登录”即可开始在线盲审。',
  ]
    .filter(Boolean)
    .join('\n')
}
