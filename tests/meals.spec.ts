/*
 * Plays the counter where meal tickets are scanned, from the plain pass to refused, lost and
 * undone scans, replacement tickets and a weak network. A scan leads to a result panel or, with
 * several tickets, to a choice, and the count of used tickets shows whether it took effect. Cases
 * that check this count wait for its starting value first, so that a later change can be told from
 * a page still loading. The log settles which codes were sent and with what reason a scan was
 * taken back.
 */
import type { Page, Route } from '@playwright/test'
import { expect, openAs, press, said, scan, tab, test } from './walk.ts'

const desk = '/pkg-onsite/meal-ticket/index?activityId=1001'
const result = (page: Page) => page.locator('.result')
const used = (page: Page, count: number) =>
  expect(page.locator('.figs > *', { hasText: '已核销' })).toContainText(String(count))

test('a guest gets one meal; a wrong one is taken back, a refused one reported', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', desk)
  await press(page, /今日午餐/)
  await used(page, 48)
  // Adds an answer of "0" for "needs a choice" to the real reply. It comes before the spread, so a
  // value in the reply itself wins. As a non-empty string "0" counts as true in JavaScript, so a
  // bare truth test would ask for a choice here.
  const sayNoChoice = async (route: Route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { needSelect: '0', ...reply } })
  }
  // The route must be set before the scan, and it changes one reply only.
  await page.route('**/web/activitymealticket/verify?*', sayNoChoice, { times: 1 })
  await scan(page, 'KZ-02')
  for (const text of ['餐票核销通过', '林知远', '今日午餐']) await expect(result(page)).toContainText(text)
  await press(page, '收起')
  await used(page, 49)
  // The result was put away, so the scan is undone from its line in the list.
  await page.getByText('林知远 · 今日午餐').click()
  await press(page, '撤销本次核销')
  await press(page, '误扫错人')
  await press(page, '确认撤销核销')
  await said(page, '已撤销核销并恢复次数')
  await expect(result(page)).toBeHidden()
  // Taking the scan back returns the count from 49 to 48.
  await used(page, 48)
  expect((await sandbox.log('revoke'))[0]!.query).toMatchObject({ activityId: '1001', reason: '误扫错人' })

  await scan(page, 'KZ-31')
  for (const text of ['餐票核销失败', '该餐票已核销']) await expect(result(page)).toContainText(text)
  await press(page, '转餐票异常工单')
  // The report starts with the reason and the scanned code, so nobody has to copy them by hand.
  await expect(page.getByLabel('详细说明')).toHaveValue('餐票核销失败：该餐票已核销（码：KZ-31）')
})

test('a lost reply is neither yes nor no, and "busy" is no refusal', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', desk)
  await used(page, 48)
  await sandbox.set('fault', { path: 'activitymealticket/verify', status: 429, refuse: '请求过于频繁' })
  await scan(page, 'KZ-05')
  // The request was turned away before it did anything, so the page can say firmly that the ticket
  // is unused. It doesn't offer a replacement, which is no cure for being busy.
  await expect(result(page)).toContainText('餐票尚未核销')
  await expect(page.getByRole('button', { name: '去补发并核销' })).toBeHidden()
  await sandbox.set('fault', { path: 'activitymealticket/verify', lose: true })
  // The list can't be read either, so for now nothing on the page can settle whether the scan
  // counted.
  await sandbox.set('fault', { path: '/verifyLog', times: 2, drop: true })
  await scan(page, 'KZ-13')
  await expect(result(page)).toContainText('核销结果未确认')
  await expect(page.getByRole('button', { name: '去补发并核销' })).toBeHidden()
  await press(page, '查看核销流水')
  await said(page, '刷新失败，当前为') // the guest isn't in it, whatever was done
  await press(page, '重试')
  // Once the list loads, the guest is at its top: the scan had counted although its reply was
  // lost. Entering the code again is then refused as already used.
  await expect(page.locator('.entry').first()).toContainText('顾行舟')
  await page.getByPlaceholder('扫码枪直扫').fill('KZ-13')
  await page.keyboard.press('Enter')
  await expect(result(page)).toContainText('该餐票已核销')
})

test('a badge with several tickets asks which one; whoever comes next waits', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', desk)
  await used(page, 48)
  await scan(page, 'KZ-06')
  const tickets = page.getByRole('dialog', { name: '选择要核销的餐票' })
  await expect(tickets).toContainText('会期茶歇')
  // The first guest's choice is still open, so this scan has to wait its turn and must not replace
  // the question.
  await scan(page, 'KZ-07')
  await tickets.getByRole('button', { name: /今日午餐/ }).click()
  await expect(result(page)).toContainText('何景行')
  await expect(tickets).toContainText('宋时雨')
  // The first result gives way as soon as the second guest's choice is up, so the two aren't
  // mixed.
  await expect(result(page)).toBeHidden()
  await tickets.getByRole('button', { name: '关闭' }).click()
  // The second choice was closed without picking a ticket, so only the first guest was counted: 48
  // becomes 49.
  await used(page, 49)

  await press(page, '查人补发')
  await scan(page, 'KZ-11') // a form is open: only the tone answers
  await press(page, '关闭')
  await tab(page, '餐票台账')
  await scan(page, 'KZ-45')
  await expect(result(page)).toContainText('没有可核销的餐票')
  // The path also matches requests without a scanned code; these are left out.
  const codes = (await sandbox.log('/verify')).map(({ query }) => query.scanCode).filter(Boolean)
  // KZ-11 is missing because a form was open when it was scanned.
  expect(codes).toEqual(['KZ-06', 'KZ-07', 'KZ-45'])
})

test('a voided ticket is replaced at the door', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'activitymealticket/list', status: 503, refuse: '服务繁忙', times: 2 })
  await openAs(page, sandbox, 'admin', desk)
  await press(page, '查人补发')
  const sheet = page.getByRole('dialog', { name: '查人补发并核销' })
  await expect(sheet).toContainText('服务繁忙') // not "no meals"
  await sheet.getByRole('button', { name: '重新加载' }).click()
  // Once the meals load, today's lunch is already picked.
  await expect(sheet.getByRole('button', { name: '今日午餐', pressed: true })).toBeVisible()
  await sheet.getByRole('button', { name: '关闭' }).click()
  await press(page, /今日午餐/)
  await tab(page, '人工查票')
  await page.getByPlaceholder('查找已有餐票').fill('陈一诺')
  await press(page, '搜索')
  await press(page, '作废')
  await press(page, '确认作废')
  await said(page, '已作废 1 张餐票')
  await said(page, '已作废不可核销')

  await press(page, '查人补发')
  await page.getByPlaceholder('姓名 / 手机号 / 尾号').fill('陈一诺')
  await press(page, '查人')
  await said(page, '已作废可重发')
  // The first press opens a question; the next one confirms it and both issues and uses the
  // ticket.
  await press(page, '补发并立即核销')
  await press(page, '补发并核销')
  await said(page, '通过 · 陈一诺 · 今日午餐')
  await said(page, '已核销完毕')
})

test('verifiers have the desk alone, and so have managers while the network is weak', async ({
  page,
  sandbox,
  browser,
}) => {
  await sandbox.set('fault', { path: '/activity/activitymealticket/list', drop: true })
  await openAs(page, sandbox, 'admin', `${desk}&tab=ledger`)
  await said(page, '弱网暂以现场核销视图加载')
  // A dropped request leaves the page guessing, while a refusal is an answer, so its own words are
  // shown instead of the weak network notice.
  await sandbox.set('fault', { path: '/activity/activitymealticket/list', refuse: '系统繁忙' })
  await press(page, '重试')
  await said(page, '系统繁忙')
  // Scanning must go on working while the full view can't be loaded.
  await scan(page, 'KZ-02')
  await expect(result(page)).toContainText('林知远')
  await press(page, '收起')
  await expect(page.getByRole('tab', { name: '餐票台账' })).toBeVisible() // the reload after a scan asks again

  // A page opened from the browser has a context of its own, so this sign-in doesn't disturb the
  // manager's. It also takes no settings from the test, hence the address here and the closing at
  // the end.
  const canteen = await browser.newPage({ baseURL: sandbox.url })
  await openAs(canteen, sandbox, 'canteen', desk)
  await expect(canteen.getByText('当前为现场核销工作台视角')).toBeVisible()
  await expect(canteen.getByRole('tab', { name: '餐票台账' })).toBeHidden()
  await scan(canteen, 'KZ-05')
  await press(canteen, '撤销本次核销')
  await press(canteen, '确认撤销')
  await expect(canteen.getByText('已撤销核销并恢复次数')).toBeVisible()
  // No reason was picked in this view, so a standard one is sent along.
  expect((await sandbox.log('revoke'))[0]).toMatchObject({
    path: '/web/activitymealticket/revoke',
    query: { reason: '移动端现场撤销核销' },
  })
  await canteen.close()
})
