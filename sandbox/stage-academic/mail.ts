/*
 * Imitates a mail service with a quota: it reports the balance, offers templates, fills in
 * previews and accepts mailings. Sending lowers the quota and stores a task, and asking after that
 * task moves it on, so progress depends on the number of requests and not on time.
 */
import { on, records, Refusal } from '../core.ts'
import { oneOf } from '../keep.ts'

/** Mails that nobody gets: they only use up the quota. */
const left = records(() => 30)

interface Task {
  id: number
  totalCount: number
  /** How often it was asked after */
  asked: number
}
const tasks = records<Task[]>(() => [])

on('GET /mail/config/effective', ({ appid }) => ({
  hasEffectiveConfig: true,
  balance: left.value,
  unitPrice: '0.01',
  appid,
  config: { replyToEmail: 'papers@yunshan.example' },
}))
on('GET /mail/template/sceneList', () => ({
  list: [
    {
      sceneCode: 'PAPER_SUBMIT_CONFIRM',
      defaultSubject: '【收稿回执】《${paperTitle}》已收到',
      defaultHtml: '<p>${name} 老师：</p><p>您的稿件《${paperTitle}》已收到，评审结果将另行通知。</p>',
    },
  ],
}))
on('GET /mail/template/availableList', ({ query: { sceneCode } }) => ({
  list:
    sceneCode === 'PAPER_REVISION'
      ? [
          {
            id: 71,
            templateName: '年会退修通知',
            themeStyle: 'gov_red',
            subjectTemplate: '【请修改】《${paperTitle}》的评审意见',
            htmlContent:
              '<p>${name} 老师：</p><p>评审意见：${reviewComment}</p><p>请于两周内修改后重新提交。</p>',
          },
        ]
      : [],
}))

/**
 * Replaces each ${name} by its parameter; one that isn't given becomes empty text.
 */
const fill = (text = '', params: Record<string, string> = {}) =>
  text.replace(/\$\{(\w+)\}/g, (_, name: string) => params[name] ?? '')
on('POST /mail/template/preview', ({ body: { subject, htmlContent, params } }) => ({
  subject: fill(subject, params),
  html: fill(htmlContent, params),
}))

on('POST /mail/task/sendManual', ({ body: { rows, subject } }) => {
  // Both refusals come before the quota is touched, so a refused mailing costs nothing.
  if (!subject || !rows?.length) throw new Refusal('收件人与主题不能为空')
  if (rows.length > left.value) throw new Refusal('邮件额度不足')
  left.value -= rows.length
  // Tasks are never removed, so the length yields a fresh id: 7300, 7301 and so on.
  const task = { id: 7300 + tasks.value.length, totalCount: rows.length, asked: 0 }
  tasks.value.push(task)
  return { taskId: task.id, totalCount: task.totalCount, balance: left.value }
})
on('GET /mail/task/info/:id', (_call, id) => {
  const task = oneOf(tasks.value, id)
  // The old value of asked counts, so the replies run 0, 1, 2 and then stay at 2. A mailing of 5
  // reports 0, 2 and 5 successes.
  const status = Math.min(2, task.asked++)
  const successCount = Math.floor((task.totalCount * status) / 2)
  return { task: { ...task, status, successCount, failedCount: 0, errorMessage: '' } }
})
