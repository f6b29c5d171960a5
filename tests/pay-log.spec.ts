/*
 * These tests check the payment ledger, first for one conference and then across all official
 * accounts. They follow a payment from the list to its detail sheet, ask the payment channel about
 * it, and compare the result with the totals, the registration page and the sandbox log. Replies
 * are lost, refused or held back on purpose, since the page has to tell an unknown result from a
 * real zero and one payer's answer from another's. The amounts depend on the fee rate in force,
 * which one test changes and another reads from the export.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const ofConference = '/pkg-finance/pay-log/index?activityId=1001'

const entry = (page: Page, name: string) => page.locator('.entry', { hasText: name })
const sheet = (page: Page) => page.getByRole('dialog', { name: '全息支付对账详情' })

test('a payment whose notice never came is found at the channel, and registration management has it', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', ofConference)
  for (const text of ['60 笔收款', '-¥800', '-¥118.68', '交易流水明细 (61)']) await said(page, text)

  await tab(page, '待支付')
  await entry(page, '宁见山').click()
  await expect(sheet(page)).toContainText('待付款未清算')
  await sandbox.set('fault', { path: 'syncWechatPay', lose: true })
  await press(page, '补查渠道状态')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // It was done, and the sheet says so
  for (const text of ['收款成功', '420000202607046']) await expect(sheet(page)).toContainText(text)
  await press(page, '补查渠道状态')
  await said(page, '渠道状态同步完成')
  // The first check had already settled the payment, and asking again must not count it twice: 60
  // has become 61.
  await expect(page.getByText('61 笔收款')).toHaveCount(1)

  await press(page, '报名单溯源')
  await said(page, '已付款')
  await page.goBack()
  // The tab of pending payments is still chosen after going back. The settled payment has left it
  // while the other one is still waiting.
  await expect(entry(page, '宁见山')).toHaveCount(0)
  await expect(entry(page, '苏晓棠')).toBeVisible()
})

test('the channel is asked about one payment at a time: a hotel’s by its own order, not by the guest’s registration', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', ofConference)
  await press(page, /费率/)
  await press(page, '0.6%')
  await tab(page, '待支付')
  // Taking `resolve` out of the promise lets the test decide when the channel answers. The empty
  // function is a placeholder until then.
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  // Requests wait here until `answer()` is called. After that the promise stays resolved, so the
  // second check passes without delay.
  await page.route('**/syncWechatPay?*', (route) => answered.then(() => route.continue()))
  await entry(page, '宁见山').click()
  await press(page, '补查渠道状态')
  await press(page, '关闭')
  await entry(page, '苏晓棠').click()
  // The first answer is let go while another person's sheet is open. The message has to carry the
  // name of the payer it belongs to.
  answer()
  await said(page, '「宁见山」渠道状态同步完成') // not hers
  await expect(sheet(page).getByRole('button', { name: '报名单溯源' })).toHaveCount(0)
  await press(page, '补查渠道状态')
  // The rate of 0.6% chosen at the start applies here: ¥6.96 is what it takes from ¥1,160.
  for (const text of ['收款成功', '(0.6%)-¥6.96']) await expect(sheet(page)).toContainText(text)
  const { page: found } = await sandbox.colleague('/hotel/hotelorder/list?activityId=1001&keyword=苏晓棠')
  expect(await sandbox.log('syncWechatPay')).toMatchObject([
    { path: '/activity/activityuserapplyorder/syncWechatPay' },
    { path: '/hotel/hotelorder/syncWechatPay', query: { id: String(found.list[0].id) } },
  ])
})

test('figures that didn’t come are dashes, and an empty list is one that has loaded', async ({
  page,
  sandbox,
}) => {
  // The fault is spent after two refusals, so the reload finds a working service.
  await sandbox.set('fault', { path: '/sys/paylog/', refuse: '对账服务维护中', times: 2 })
  await openAs(page, sandbox, 'admin', ofConference)
  await said(page, '对账服务维护中')
  await said(page, '– 笔收款')
  await press(page, '重新加载')
  await expect(entry(page, '祝云帆').first()).toBeVisible()
  await said(page, '60 笔收款')

  await press(page, '筛选')
  await press(page, '伴手礼商城')
  // This zero was really loaded for the chosen filter, unlike the dash above.
  await said(page, '0 笔收款')
  await press(page, '收起 1')
  await press(page, '清空筛选查看全部')
  await said(page, '交易流水明细 (61)')
})

test('an account’s payments are found by name, day and conference, and exported as they show', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await press(page, /云杉医学会/)
  await press(page, '全部公众号')
  await press(page, '支付与对账流水')
  await said(page, '全部公众号 · 跨会支付与 T+1 清算对账')
  await said(page, '60 笔收款')
  // Looking across all accounts must not narrow the query, neither by the account sent along with
  // the call nor by a conference.
  for (const { appid, query } of await sandbox.log('/sys/paylog/'))
    expect([appid, query['appid'], query['activityId']]).toEqual(['', undefined, undefined])

  // The number is typed with spaces, as people write it, and must still match.
  await page.getByPlaceholder('搜索订单号').fill('138 0000 0048')
  await press(page, '查账')
  await said(page, '已显示全部 2 笔对账流水')
  await press(page, '导出')
  await said(page, '姓名/手机号/单位检索不适用于服务端报表，将导出当前筛选下的全部流水')
  const arrives = page.waitForEvent('download')
  await press(page, /^综合对账表/)
  expect((await arrives).suggestedFilename()).toMatch(/^综合对账表_T1_全部公众号_[\d-]+\.xlsx$/)
  // The export has to carry the view and the fee rate shown on screen. Values in a logged query
  // are strings, hence '0.3'.
  const [report] = await sandbox.log('exportCombined')
  expect(report!.query).toMatchObject({ viewType: 'PAY_SUCCESS', onlyActive: '1', feeRate: '0.3' })
  await press(page, '关闭')

  await press(page, '清空')
  await tab(page, /批次汇总/)
  // ¥797.60 is ¥800 less a fee of 0.3%, which is ¥2.40.
  await page.locator('.entry', { hasText: '-¥797.60' }).click()
  await said(page, '已显示全部 1 笔对账流水')
  await press(page, '筛选 1')
  await page.getByRole('button', { name: '会议' }).click()
  await press(page, /海岬产业论坛/)
  await said(page, '0 笔退款')
})
