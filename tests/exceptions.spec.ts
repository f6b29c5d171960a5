/*
 * Follows on-site incidents from report to closure, and checks that the list, the counters, the
 * hub and the alerts agree. Helpers find a counter by its label and a card by its title; the tests
 * then compare figures before and after a step. Colleagues' writes are placed between opening a
 * sheet and confirming it, so a save has to notice what changed meanwhile. Lost replies and
 * limited rights are tried on the same flows.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, scan, test } from './walk.ts'

const list = '/pkg-onsite/exception-event/index?activityId=1001'
/**
 * The button is found by its label whatever number it shows, and the figure is checked afterwards.
 * The check can thus wait for the number to change, and a failure tells which number was there.
 */
const count = (page: Page, label: string, figure: string) =>
  expect(page.getByRole('button', { name: new RegExp(`^\\d+ ?${label}$`) })).toContainText(figure)
const card = (page: Page, title: string) => page.locator('article', { hasText: title })

test('a refused meal is reported from where it was refused, once', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/meal-ticket/index?activityId=1001')
  await said(page, '已核销')
  await scan(page, 'KZ-31')
  await press(page, '转餐票异常工单')
  const form = page.getByRole('dialog', { name: '上报现场异常工单' })
  await expect(form.getByLabel('异常标题')).toHaveValue('餐票异常现场待处理')
  // Opening the prefilled form must store nothing: the counter stays at 1 until the report is
  // confirmed, then goes to 2.
  await count(page, '待处理', '1')
  await press(page, '提交工单')
  await press(page, '确认提交')
  await said(page, '异常工单已提交')
  await count(page, '待处理', '2')
  await page.reload()
  // A reload must neither send the report again nor reopen its form. The counter is awaited first,
  // so that the form isn't found hidden merely because the page is still loading.
  await count(page, '待处理', '2')
  await expect(form).toBeHidden()
})

test('an incident that was dealt with is gone from hub and alerts', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=1001')
  await page.getByRole('button', { name: '2 待处异常' }).click()
  await count(page, '待处理', '1')
  const byColleague = { id: '6001', level: 'important', handleResult: '已派人' }
  await sandbox.colleague('/activity/activityexceptionevent/update', byColleague)
  await card(page, '主会场入口扫码枪无法识别胸卡').getByRole('button', { name: '立即处置' }).click()
  const result = page.getByLabel('处置过程与结果')
  // The colleague's note may already fill the field, so it is emptied to show that a blank result
  // is refused.
  await result.fill('')
  await press(page, '保存处置结果')
  await said(page, '请填写处置结果')
  // Nobody types at once: the hub loads again for whoever was away for a while
  await result.pressSequentially('已更换扫码枪', { delay: 400 })
  await press(page, '保存处置结果')
  await expect(page.getByRole('alertdialog')).not.toContainText('等级') // nobody here has changed it
  // This lands while the confirmation is already open, so the record has to be compared after
  // 确认保存, not when the sheet was opened. The first try ends in a warning; the second, made with
  // the change in view, is saved.
  await sandbox.colleague('/activity/activityexceptionevent/update', { id: '6001', handleResult: '已充电' })
  await press(page, '确认保存')
  await said(page, '处置结果已变为「已充电」')
  await press(page, '保存处置结果')
  await press(page, '确认保存')
  await said(page, '处置结果已保存')
  await count(page, '待处理', '0')
  await page.goBack()
  // The hub showed 2 before; coming back must show the new figure rather than the one it was left
  // with.
  await expect(page.getByRole('button', { name: '1 待处异常' })).toBeVisible()
  await page.goto('/#/pages/alerts/index')
  // The other incident is awaited first, so the absence checked next is that of a loaded list.
  await said(page, '嘉宾餐票未发放')
  await expect(page.getByText('主会场入口扫码枪无法识别胸卡')).toBeHidden()
})

test('a report whose reply was lost is there once, however often it is sent', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', list)
  await press(page, '上报异常')
  const title = page.getByLabel('异常标题')
  await title.fill('2 号门玻璃破裂')
  await page.getByLabel('手机号', { exact: true }).fill('+44 7911 123456') // longer than any here
  await sandbox.set('fault', { path: 'exceptionevent/save', lose: true })
  await press(page, '提交工单')
  await press(page, '确认提交')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(title).toHaveValue('2 号门玻璃破裂')
  await press(page, '提交工单')
  await press(page, '确认提交')
  await said(page, '异常工单已提交')
  await expect(card(page, '2 号门玻璃破裂')).toHaveCount(1)
})

test('a photo shows as small as it is sent, and a long screenshot can still be read', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', list)
  await press(page, '上报异常')
  // This runs in the browser, where a canvas can make a real JPEG. It returns the base64 part
  // after the comma, since a Buffer can't cross from the page to the test.
  const draw = ([width, height]: number[]) => {
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    canvas.getContext('2d')!.fillRect(0, 0, 99, 99)
    return canvas.toDataURL('image/jpeg').split(',')[1]!
  }
  // The photo is halved so that its longer side is 2048. The same limit would shrink the
  // screenshot to about 246 pixels in width, too narrow to read, so it has to keep its full size.
  const cases = [
    { made: [4096, 3072], sent: [2048, 1536] },
    { made: [1080, 9000], sent: [1080, 9000] },
  ]
  for (const { made, sent } of cases) {
    const buffer = Buffer.from(await page.evaluate(draw, made), 'base64')
    // With the upload dropped, the sheet goes on showing the local picture, whose natural size can
    // then be measured.
    await sandbox.set('fault', { path: 'web/upload', drop: true })
    // The handler must be there before the key opens the chooser. `once` removes it after use, so
    // the next round's chooser isn't answered by two handlers.
    page.once('filechooser', (chooser) => chooser.setFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer }))
    await press(page, '拍照/选图')
    await said(page, '未上传，重试')
    const shown = page.getByRole('dialog').locator('img')
    expect(await shown.evaluate((img: HTMLImageElement) => [img.naturalWidth, img.naturalHeight])).toEqual(
      sent,
    )
    // The picture is removed because the `img` locator must match a single element in the next
    // round.
    await press(page, '移除未上传的凭证')
  }
})

test('the urgent ones show in whatever state they are, unless staff narrow them', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', list)
  const urgent = page.getByRole('button', { name: /^1 ?紧急$/ })
  await press(page, /^21 ?已解决$/)
  await expect(card(page, '主会场入口扫码枪')).toBeHidden()
  // Pressing 紧急 lifts the earlier choice of 已解决, so the open incident appears. A state picked in
  // the filter afterwards does narrow the urgent ones, until 紧急 is pressed again.
  await urgent.click()
  await expect(card(page, '主会场入口扫码枪')).toBeVisible()
  await press(page, '筛选')
  await press(page, '已关闭')
  await said(page, '暂无符合条件的异常工单')
  await urgent.click()
  await expect(card(page, '主会场入口扫码枪')).toBeVisible()
})

test('a list that fails looks failed, and what is counted elsewhere still counts', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('fault', { path: 'web/activityexceptionevent/list', status: 500 })
  await openAs(page, sandbox, 'admin', list)
  await said(page, '加载工单失败')
  // The list request has failed, yet the counter must show 23, so it can't be taken from the rows
  // on the page.
  await count(page, '全部', '23')
  await press(page, '重新加载')
  await said(page, '嘉宾餐票未发放')
})

test('who may not write a whole record handles what is open, and reopens nothing', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('rights', { username: 'canteen', authMode: 'LEGACY' })
  await openAs(page, sandbox, 'canteen', list)
  const closed = card(page, '护理分会场投影偏色')
  await expect(closed.getByRole('button', { name: '详情' })).toBeVisible()
  await expect(closed.getByRole('button')).toHaveCount(2) // the card itself, and 详情

  const open = card(page, '嘉宾餐票未发放')
  await open.getByRole('button', { name: '立即处置' }).click()
  const form = page.getByRole('dialog', { name: '处置工单' })
  await form.getByLabel('处置过程与结果').fill('已补发')
  await expect(form.getByRole('button', { name: '重开待处理' })).toBeHidden()

  // The record is closed through the page's own session, using the token the app keeps in storage,
  // while the sheet still shows it as open.
  const byColleague = JSON.stringify({ id: '6002', status: 'closed', handleResult: '已由会务组补发' })
  await page.evaluate((body) => {
    const headers = { token: localStorage.getItem('kzn_mobile_token')! }
    return fetch('/wx/web/activityexceptionevent/handle', { method: 'POST', headers, body })
  }, byColleague)
  await press(page, '保存处置结果')
  await press(page, '确认保存')
  await said(page, '工单状态已变为「已关闭」，请核对后再操作')
  await said(page, '工单已关闭，当前账号无权重开或更新')
  // The one call in the log is the `fetch` made above: the page must see the changed status before
  // it sends its own.
  expect(await sandbox.log('exceptionevent/handle')).toHaveLength(1)
  await press(page, '取消')
  await press(page, '放弃')

  await card(page, '主会场入口扫码枪').getByRole('button', { name: '立即处置' }).click()
  await form.getByLabel('处置过程与结果').fill('已更换')
  // Here a lost reply must end in success without a second try, so the page has to find out for
  // itself that the result was stored.
  await sandbox.set('fault', { path: 'exceptionevent/handle', lose: true })
  await press(page, '保存处置结果')
  await press(page, '确认保存')
  await said(page, '处置结果已保存')
  await expect(form).toBeHidden()
})
