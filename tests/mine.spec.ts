/*
 * Follows staff through the alerts and through their own page, where they change tenant and set up
 * a printer and a local console. The tests lean on what stays after a change: a settled reminder
 * is gone from the list, another tenant has no alerts, and the device settings are still there
 * after a reload.
 */
import type { Page } from '@playwright/test'
import { expect, giveShell, openAs, press, test } from './walk.ts'

/**
 * The button on the card and the one in the dialog can share a name, as 标记已处理 does, so the search
 * is confined to the dialog.
 */
const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name }).click()
/**
 * Looks for the text in status messages, so the same words elsewhere on the page don't count.
 */
const said = (page: Page, text: string) =>
  expect(page.getByRole('status').filter({ hasText: text })).toBeVisible()

test('staff see what needs attention, and settle reminders', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/alerts/index')
  const alerts = page.getByRole('article')
  await expect(alerts).toHaveCount(5)
  await expect(page.getByText('1 条紧急')).toBeVisible()

  await press(page, '重新扫描')
  await said(page, '已完成重新扫描')
  // The second scan follows at once on purpose: it is turned down, and the cached list is shown
  // instead.
  await press(page, '重新扫描')
  await said(page, '扫描过于频繁，请稍后再试（已展示最新缓存）')

  const reminder = alerts.filter({ hasText: '特邀嘉宾尚未到齐' })
  await reminder.getByRole('button', { name: '标记已处理' }).click()
  await answer(page, '标记已处理')
  await said(page, '已标记为已处理')
  await expect(alerts).toHaveCount(4)

  await page.getByText('嘉宾餐票未发放').click()
  await expect(page).toHaveURL(/exception-event\/index\?activityId=1001/)
  await page.goBack()
  // Coming back from the event, the list keeps its focus on the conference that the alert belonged
  // to.
  await expect(page.getByText('当前聚焦：春季心血管年会')).toBeVisible()
})

test('another tenant shows nothing of this one; without network nobody hears that all is well', async ({
  page,
  context,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await press(page, /云杉医学会/)
  await page.getByLabel('搜索公众号名称').fill('海岬')
  await press(page, '海岬论坛')
  await said(page, '已切换：海岬论坛')
  await press(page, '告警')
  await expect(page.getByText('当前暂无待处理告警，一切运行正常')).toBeVisible()
  await context.setOffline(true)
  await press(page, '刷新')
  await expect(page.getByText('加载失败，请检查网络后重试')).toBeVisible()
  // 运行 is part of the message that all is well, so finding it nowhere proves that a failed load
  // isn't passed off as an empty list.
  await expect(page.getByText('运行')).toHaveCount(0)
  await context.setOffline(false) // it loads by itself
  await expect(page.getByText('当前暂无待处理告警，一切运行正常')).toBeVisible()
})

test('the badge printer and the addresses of this phone survive a restart', async ({ page, sandbox }) => {
  // The shell and the console's answer are set up before the page opens, so that they are there
  // from its first call on.
  await giveShell(page)
  await page.route('http://10.0.0.5:8899/api/state', (route) =>
    route.fulfill({ json: { hallName: '一号厅' } }),
  )
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await press(page, '测试打印')
  await said(page, '请先扫描并绑定蓝牙打印机')
  await press(page, '扫描设备')
  await press(page, /QR-380/)
  await press(page, 'UTF-8')
  await press(page, /局域网播控直连/)
  // Typed with spaces around it and a slash at the end. The test call must still reach the route
  // above, and after the reload the address is shown without either.
  await page.getByLabel('播控台地址').fill(' http://10.0.0.5:8899/ ')
  await press(page, '测速并保存')
  await expect(page.getByText('已连通并保存：一号厅')).toBeVisible()

  await page.reload()
  await expect(page.getByText('http://10.0.0.5:8899', { exact: true })).toBeVisible()
  await page.evaluate(`shell.fail('write')`) // it is tried once more
  await press(page, '测试打印')
  await said(page, '(UTF8)')
  // Reading the printed bytes as UTF-8 gives legible Chinese only if the encoding chosen before
  // the reload is still in use. The pattern also wants the label whole, from its first line to
  // PRINT, although one write failed; [^]* runs across line breaks.
  expect(await page.evaluate(`shell.printed('utf8')`)).toMatch(
    /^! 0 200 [^]*Velmora测试标签[^]*\r\nPRINT\r\n$/,
  )
  await press(page, '解绑打印机')
  await answer(page, '确认解绑')
  await expect(page.getByText('未绑定设备')).toBeVisible()
})
