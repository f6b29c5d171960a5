/*
 * Covers a conference's messages: notices, text messages, replies and pushes to followers. Sending
 * is the costly part, so the cases follow a message from its template and recipients through the
 * question to the task list, and check what happens when the answer is lost. Others check that
 * typed values outlast a new sign-in or a change of account, and that results belong to the filter
 * they were counted for. Faults are set right before the request they should hit, and the log
 * tells how often something was sent.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const messages = '/pkg-ops-biz/messages/index?activityId=1001'
/**
 * The buttons carry more text than the template's name, so only the beginning is matched.
 */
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
  // There are 24 unread notices and 20 on the first page. Marking one moves the rest up by a
  // place, so asking for the second page by its number alone would skip one.
  await notices.filter({ hasText: 'KN1203' }).getByRole('button', { name: '标为已读' }).click()
  await expect(page.getByText('KN1203')).toBeHidden()
  // Reaching the bottom loads more, too
  await expect(async () => {
    // The button may vanish between the look and the click, because scrolling loads more as well.
    // Short time limits let the whole block be tried again until 19 and 4 make 23.
    const more = page.getByRole('button', { name: '加载更多' })
    if (await more.isVisible()) await more.click({ timeout: 500 })
    await expect(notices).toHaveCount(23, { timeout: 500 })
  }).toPass()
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
  const unsubscribed = '13800000045'
  // The numbers are parted by a full-width and a plain comma, and one has spaces inside. All three
  // must be recognised, and the last is left out of the sending.
  await recipients.fill(`138 0000 0001，13800000002，${unsubscribed}`)
  await said(page, '19 字 · 1 条/人')
  await press(page, /核对并发送/)
  await press(page, '确认发送')
  await said(page, '已提交 2 人短信任务，另 1 人未发送')
  await said(page, '余量 28')
  await tab(page, '记录')
  // The s flag lets the dot run across line breaks between the template's name and the total.
  await expect(page.getByRole('article').first()).toContainText(/会场通知.*总计 2/s)

  await tab(page, '发短信')
  await recipients.fill('13800000003')
  await sandbox.set('fault', { path: 'manualSend', lose: true })
  await press(page, /核对并发送/)
  await press(page, '确认发送')
  // The balance falls from 28 to 27, so the message did go out although its reply was lost.
  await said(page, '余量 27')
  await page.reload()
  await tab(page, '发短信')
  await choose(page, '会场通知')
  await recipients.fill('13800000003')
  await press(page, /核对并发送/)
  // The warning still comes after a reload, so the unconfirmed sending is remembered beyond the
  // open page.
  await said(page, /上次提交结果未确认，可能已经发出。/)
  await press(page, '取消')
  // Two sendings, the lost one included; cancelling after the warning added none.
  expect(await sandbox.log('manualSend')).toHaveLength(2)
})

test('"later" from a gateway is no refusal: a paid SMS may have gone out', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '发短信')
  await choose(page, '会场通知')
  await page.getByLabel('接收人手机号').fill('13800000001')
  // The fault is set for each sending anew, with the gateway's answer mixed in.
  const send = async (gateway: object) => {
    await sandbox.set('fault', { path: 'manualSend', ...gateway })
    await press(page, /核对并发送/)
    await press(page, '确认发送')
  }
  const warning = page.getByText('上次提交结果未确认，可能已经发出。')

  await send({ status: 429, refuse: '请求过于频繁' })
  await said(page, '请求过于频繁')
  await press(page, /核对并发送/)
  // The question must be on screen first, or the absence of the warning would prove nothing.
  await expect(page.getByRole('button', { name: '确认发送' })).toBeVisible()
  await expect(warning).toBeHidden() // it never got there
  await press(page, '取消')

  // With 504 the request may have been passed on before the gateway gave up, so unlike 429 it
  // counts as unconfirmed.
  await send({ status: 504, refuse: '网关超时', lose: true })
  await said(page, '网络中断，结果未确认')
  await press(page, /核对并发送/)
  await expect(warning).toBeVisible()
})

test('values outlast a new sign-in; once sent, nobody asks about them', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '发短信')
  await choose(page, '讲者提醒')
  for (const name of ['姓名/称呼', '变量 topic', '时间', '地点/会场']) await page.getByLabel(name).fill('甲')
  // The sign-in runs out with the form half filled; the refresh is what brings up the sign-in
  // page.
  await sandbox.set('expire')
  await press(page, /^刷新$/)
  await page.getByLabel('账号').fill('admin')
  await page.getByLabel('密码').fill('demo')
  await page.getByLabel('密码').press('Enter')
  await expect(page.getByLabel('变量 topic')).toHaveValue('甲')
  await press(page, '返回')
  await said(page, '放弃已填写的模板变量')
  await press(page, '继续填写')

  await page.getByLabel('接收人手机号').fill('13800000001')
  await press(page, /核对并发送/)
  await press(page, '确认发送')
  await said(page, '已提交 1 人短信任务')
  // The values stay for a next message, but they have been used, so leaving no longer asks about
  // them.
  await expect(page.getByLabel('变量 topic')).toHaveValue('甲')
  await press(page, '返回')
  await expect(page).toHaveURL(/pages\/home/)
})

test('whoever ticks all guests that show is told of the others', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '发短信')
  await press(page, '选参会人')
  const others = page.getByText('仅列出前 40 人，其余请搜索，或用「AI 精准圈人」')
  await expect(others).toBeVisible()
  await page.getByPlaceholder('搜索姓名或手机号').fill('陈一诺')
  await press(page, '搜索')
  // The search leaves fewer guests than the limit, so ticking the whole page now really means
  // everyone found.
  await expect(others).toBeHidden()
  await press(page, '全选本页')
  await press(page, '加入 (1 人)')
  await expect(page.getByLabel('接收人手机号')).toHaveValue('13800000001')
})

test('an AI finds whom a text concerns; a changed condition drops the result', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '发短信')
  await press(page, 'AI 精准圈人')
  await press(page, /^开始精准圈人/)
  await said(page, '可发 17 人')
  await said(page, /^赵世杰（/)
  await press(page, /^特邀专家与讲者/)
  // The count was made for the old condition, and using it now would reach the wrong people.
  await expect(page.getByText(/^可发/)).toBeHidden()
  await press(page, '关闭')

  await choose(page, '讲者提醒')
  await press(page, 'AI 精准圈人')
  await press(page, /^开始精准圈人/)
  await press(page, '一键回填 4 人')
  await said(page, /林知远老师，您的报告《心衰诊疗新进展》将于/)
  await page.getByLabel('接收人手机号').press('End')
  // A number added by hand has no guest behind it, so the page can't fill in a name and asks for a
  // fallback value.
  await page.getByLabel('接收人手机号').pressSequentially('\n13900000009')
  await said(page, /接收列表含 1 位非圈人号码，请补全固定兜底变量：\$\{name\}/)
  await choose(page, '会议签到提醒')
  await said(page, /^尚有 2 个变量未填写/)

  // What was typed for all can still be corrected
  await choose(page, '讲者提醒')
  await page.getByLabel('变量 topic').fill('开幕式')
  await page.getByLabel('时间').fill('08:00')
  await press(page, 'AI 精准圈人')
  await press(page, /^已报名未签到/)
  await press(page, /^开始精准圈人/)
  await press(page, '一键回填 17 人')
  // The values typed for everybody were entered before the guests were filled in. Changing the
  // time afterwards must still reach the preview, while the names stay each guest's own.
  await page.getByLabel('时间').fill('09:30')
  await said(page, /陈一诺老师，您的报告《开幕式》将于09:30/)
})

test('a push goes to those who were counted for its own filter', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '微信模板')
  await page
    .getByRole('article')
    .filter({ hasText: '会议提醒' })
    .getByRole('button', { name: '选粉丝群发' })
    .click()
  await said(page, '预计发送 320 人')
  await page.getByLabel('备注关键词').fill('KZ-')
  // This leaves the cursor in the field. The click below is dispatched without moving it, as a
  // touch would.
  await page.getByLabel('time2').fill('今天 09:00')
  // An iPhone leaves the keyboard where it was
  await page.getByRole('button', { name: '核对并批量群发' }).dispatchEvent('click')
  await said(page, /预计向 45 位/)
  // With the question open, the stray key must not reach the field behind it, or the push would
  // differ from what was confirmed.
  await page.keyboard.type('9')
  await press(page, '确认群发')
  await said(page, '累计 45 条')
  await expect(page.getByText('今天 09:009')).toHaveCount(0)
})

test('a closed push asks for nothing once the network is back', async ({ page, context, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await tab(page, '微信模板')
  await sandbox.set('fault', { path: 'wxUser/list', refuse: '系统繁忙' })
  await page.getByRole('button', { name: '选粉丝群发' }).first().click()
  // The count couldn't be read, so something other than a digit must stand in its place; a 0 would
  // look like a real answer.
  await said(page, /^预计发送 \D 人/)
  await press(page, '关闭')
  await context.setOffline(true)
  await press(page, '查询')
  await said(page, '刷新失败')
  await context.setOffline(false)
  await expect(page.getByText('刷新失败')).toBeHidden()
  expect(await page.getByText('操作失败').count()).toBe(0)
  // The single entry is the refused read. The closed sheet must not repeat it when the network
  // returns, though the page behind it refreshes itself.
  expect(await sandbox.log('wxUser/list')).toHaveLength(1)
})

test('whoever may only see templates sends nothing', async ({ page, sandbox }) => {
  // The account may enter the module but holds the right to templates alone, so records can be
  // read while sending and retrying are withheld.
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['sms_mail'],
    permCodes: ['sms_mail:template'],
  })
  await openAs(page, sandbox, 'limited', messages)
  await tab(page, '发短信')
  await expect(page.getByRole('button', { name: '暂无群发短信权限' })).toBeDisabled()
  await tab(page, '记录')
  await press(page, '群发任务')
  await expect(page.getByRole('article')).toHaveCount(1)
  await expect(page.getByRole('button', { name: /失败重试/ })).toBeHidden()
})

test('another account brings its own signs and records, and keeps what was typed', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', messages)
  // The stored choice is read when the page loads, hence the reload. Templates belong to one
  // account, so "all" can't work there.
  await page.evaluate(() => localStorage.setItem('kzn_mobile_appid', 'ALL'))
  await page.reload()
  await tab(page, '微信模板')
  await said(page, '请先选定单个公众号操作微信模板')
  await tab(page, '发短信')
  await page.getByLabel('接收人手机号').fill('13800000001')
  await press(page, '切公众号')
  await press(page, /海岬论坛/)
  await said(page, '【海岬论坛】')
  await said(page, '余量 500')
  await expect(page.getByLabel('接收人手机号')).toHaveValue('13800000001')
  await tab(page, '微信模板')
  await said(page, '论坛通知')
  await tab(page, '通知')
  await said(page, '会务变更通知 · 共 45 条')
})

test('without the AI all replies show, and the page says so', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', messages)
  await sandbox.set('fault', { path: 'up/enrich', refuse: '服务繁忙' })
  await tab(page, '回复')
  await press(page, '请假/缺席')
  await expect(page.getByRole('article')).toHaveCount(1)
  // The first fault has been used up, so it is set again for this press.
  await sandbox.set('fault', { path: 'up/enrich', refuse: '服务繁忙' })
  await press(page, 'AI 穿透')
  await said(page, '智能识别暂不可用，显示全部回复')
  // With the recognition down, the filter is given up and all four replies show, so that none is
  // hidden by a guess.
  await expect(page.getByRole('article')).toHaveCount(4)
  await press(page, 'AI 穿透')
  await said(page, '已完成参会人身份穿透与意图刷新')
  await press(page, '标记已处理')
  await said(page, '已标记为已处理')
})
