/*
 * Opens the finance cockpit under different accounts, rights and failures and compares its figures
 * with known sums of the sandbox or with those of another page. Accounts are switched through the
 * page of one's own account, as a user would do it, and the request log shows for which account
 * was asked. Faults are placed right before the step whose requests they should hit, since their
 * number and delay decide what is on the screen when the test looks.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, test } from './walk.ts'

const COCKPIT = '/pkg-finance/finance-cockpit/index'
/**
 * The text must stand at the beginning of an element. It goes into the pattern unescaped, so
 * characters with a meaning in regular expressions don't belong in it.
 */
const figure = (page: Page, text: string) =>
  expect(page.getByText(new RegExp(`^${text.replace(' ', '\\s*')}`)).first()).toBeVisible()
const card = (page: Page, title: string) =>
  page.locator('section', { has: page.getByRole('heading', { name: title }) })
/** From the page of one's own account, where another tenant is chosen, too */
async function openFor(page: Page, account: string) {
  await press(page, /当前公众号/)
  await press(page, account)
  await press(page, /^财务驾驶舱/)
}

test('the money of all accounts or of one, whichever conference was opened last', async ({
  page,
  sandbox,
}) => {
  // Opens a conference of one account first, which must not narrow the figures for all accounts
  // afterwards.
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=2001')
  await said(page, '海岬产业论坛')
  await page.goto('/#/pages/mine/index')
  await openFor(page, '全部公众号')
  await expect(card(page, '近期会议财务')).toContainText('海岬产业论坛')
  await figure(page, '¥37万')
  const asked = (await sandbox.log()).filter(({ path }) =>
    /cockpit|financialRadar|summary\/overview|central/.test(path),
  )
  // Exactly six requests, each with an empty appid and none in the query. One that still carried
  // the account of conference 2001 would break the equality.
  expect(asked.map(({ appid, query }) => [appid, query.appid])).toEqual(Array(6).fill(['', undefined]))

  // Nothing of the other accounts stays while this one's figures are on their way
  await sandbox.set('fault', { path: 'cockpit/overview', slow: 1500 })
  await page.goBack()
  await openFor(page, '云杉医学会')
  await expect(card(page, '近期会议财务')).toContainText('秋季年会')
  // Checked while the overview is held back for 1.5 seconds: the 37万 of all accounts must be gone
  // before the 17万 of this one arrive.
  await expect(page.getByText(/^¥37/)).toHaveCount(0)
  await figure(page, '¥17万')
  await said(page, '综合健康 73 分')

  await card(page, '近期会议财务').getByRole('button', { name: '质量 88%' }).click()
  await expect(page).toHaveURL(/activity-settle\/index\?activityId=1004&tab=evaluation/)
  await sandbox.colleague('/activity/activitysettle/pay', {
    id: 5001,
    price: 300,
    payTime: '2026/12/01 00:00:00',
  })
  await page.goBack()
  await press(page, /待催缴尾款\s*1笔/)
  await expect(page).toHaveURL(/finance-center\/index\?tab=settle&preset=unpaid/)
})

test('a figure that is missing is a dash, a lost connection no lack of rights', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'financialRadar', refuse: '系统繁忙' })
  // Dropped twice, because a read without a reply is silently repeated once; a single drop would
  // never be seen. The read that 本月 causes then gets through.
  await sandbox.set('fault', { path: 'dashboard/central', drop: true, times: 2 })
  await openAs(page, sandbox, 'admin', COCKPIT)
  await said(page, '部分财务数据加载失败，显示为「–」')
  // The score is left out altogether when the read behind it was refused.
  await expect(page.getByText('综合健康')).toHaveCount(0)
  const central = card(page, '中控实时运营大盘')
  await expect(central).toContainText('加载失败，请检查网络后重试')
  await press(page, '本月')
  await expect(central).toContainText('在办 2 / 23 场')
  await press(page, '重试')
  await said(page, '综合健康 73 分')

  // From here on requests get no reply, so the refresh fails and the earlier figures have to stay,
  // with a note of how old they are.
  await sandbox.set('fault', { path: '/', drop: true, times: 99 })
  await press(page, '刷新')
  await said(page, /刷新失败，当前为 .* 的数据/)
  await figure(page, '¥17万')
})

test('finance staff see the money; what all conferences do is for administrators', async ({
  page,
  sandbox,
}) => {
  // The rights are set before the page is opened, so that it starts with them.
  await sandbox.set('rights', { username: 'limited', sysPermissions: ['price:finance:list'] })
  await openAs(page, sandbox, 'limited', COCKPIT)
  await figure(page, '¥17万')
  await said(page, '多会实时运营大盘与跨号业绩排行仅对平台总控管理员开放')
  await expect(page.getByRole('tab', { name: '排行' })).toHaveCount(0)
})

test('the income of the week is the one that its payments add up to', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', COCKPIT)
  const central = card(page, '中控实时运营大盘')
  const income = await central
    .locator('div', { hasText: /^周期实收流水/ })
    .locator('b')
    .innerText()
  // A zero on both pages would agree without proving anything, so the income has to begin with a
  // digit from 1 to 9.
  expect(income).toMatch(/^¥[1-9]/) // on whichever day the demo begins
  // The period shown in the cockpit is typed into the payment log's filter, so both sums cover the
  // same days. The empty defaults only satisfy the type of a split.
  const [from = '', to = ''] = (await central.getByText(' ~ ').innerText()).split(' ~ ')

  await page.goto('/#/pkg-finance/pay-log/index')
  await press(page, '筛选')
  await press(page, '自定义日期')
  await page.getByLabel('开始日').fill(from)
  await page.getByLabel('结束日').fill(to)
  await expect(page.locator('.figs > *', { hasText: '净收金额' }).locator('b')).toHaveText(income)
})
