import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const messages = '/pkg-ops-biz/messages/index?activityId=1001'
const choose = async (page: Page, template: string) => {
  await press(page, '短信模板')
  await press(page, new RegExp(`^${template}`))
}

test('a notice that was read leaves the unread ones, and none is skipped', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await said(page, '会务变更通知 · 共 45 条')
  await press(page, '未读')
  const notices = page.getByRole('article')
  await expect(notices).toHaveCount(20)
  await notices.filter({ hasText: 'KN1203' }).getByRole('button', { name: '标为已读' }).click()
  await expect(page.getByText('KN1203')).toBeHidden()
  await press(page, /加载更多（已显示 19/)
  await press(page, /加载更多（已显示 20/)
  await expect(notices).toHaveCount(23)
  await press(page, '全部已读')
  await said(page, '确定将当前会议全部 23 条未读通知标记为已读吗？')
  await press(page, '确认已读')
  await said(page, '暂无未读通知')
})

test('what the question showed is sent once, and stands among the tasks', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '记录')
  await press(page, '群发任务')
  await expect(page.getByRole('article')).toHaveCount(1)
  await tab(page, '发短信')
  await choose(page, '会场通知')
  const recipients = page.getByLabel('接收人手机号')
  await recipients.fill('138 0000 0001，13800000002')
  await said(page, '19 字 · 1 条/人')
  await press(page, /核对并发送/)
  await press(page, '确认发送')
  await said(page, '已提交 2 人短信任务')
  await said(page, '余量 28')
  await tab(page, '记录')
  await expect(page.getByRole('article').first()).toContainText(/会场通知.*总计 2/s)

  await tab(page, '发短信')
  await recipients.fill('13800000003')
  await sandbox.set('fault', { path: 'manualSend', lose: true })
  await press(page, /核对并发送/)
  await press(page, '确认发送')
  await said(page, '余量 27')
  await press(page, /核对并发送/)
  await said(page, /上次提交结果未确认，可能已经发出。/)
  await press(page, '取消')
  expect(await sandbox.log('manualSend')).toHaveLength(2)
})
