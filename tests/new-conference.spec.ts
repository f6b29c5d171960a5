/*
 * Takes one new conference through its whole life: channel, registrations, meals, seats, door,
 * badges, a refund and the books. It is a single test because each stage uses what earlier ones
 * left behind; the counts expected later follow from who was registered, signed in or refunded
 * before. The sandbox backend runs in the test's own process, so mocking Date here moves its day.
 * The walk ends by checking that guests and hotel rooms don't leak from one conference to another.
 */
import { mock } from 'node:test'
import type { Page } from '@playwright/test'
import { stamp } from '../sandbox/core.ts'
import { attendees } from '../sandbox/world.ts'
import { routes } from '../src/platform/routes.ts'
import { expect, giveShell, openAs, press, said, scan, tab, test } from './walk.ts'

const home = '/pages/home/index'
/**
 * Results that are in the document but hidden are passed over.
 */
const result = (page: Page) => page.locator('.result:visible')
/**
 * The first ten characters of a stamp are its date, counted in days from today.
 */
const day = (days = 0) => stamp(days).slice(0, 10)

// Also runs when the test fails between enabling the clock and resetting it, so a shifted date
// can't reach the next test.
test.afterEach(() => mock.timers.reset())

async function register(page: Page, name: string, mobile: string) {
  await page.getByPlaceholder('参会人姓名').fill(name)
  // Nobody types at once: the hub loads again for whoever was away for a while
  await page.getByPlaceholder('11位手机号').pressSequentially(mobile, { delay: 250 })
  await press(page, /确认提交单人/)
  await press(page, '确定')
  await said(page, `已为「${name}」生成报名订单`)
}

test('a new conference is lived from its first channel to its books, with its own two guests', async ({
  page,
  sandbox,
}) => {
  // Triples the time limit, as the walk passes through nearly the whole app.
  test.slow()
  await giveShell(page)
  await openAs(page, sandbox, 'admin', home)
  await press(page, '新建会议')
  await page.getByLabel('会议名称（中文）').fill('冬季护理论坛')
  await page.getByLabel('结束日期与时间', { exact: true }).fill(day(2)) // it begins tomorrow
  for (const name of ['会议省市', '云岭省', '云杉市', '立即快速建站', '立即进入会议总控台'])
    await press(page, name)
  const hub = page.url()
  // Every stage starts again from the hub, so it doesn't matter where the one before ended.
  const open = async (tile: string) => {
    await page.goto(hub)
    await press(page, tile)
  }

  await press(page, '报名通道')
  await press(page, '立即创建首个报名通道')
  await page.getByRole('dialog').getByLabel('通道名称').fill('护理代表')
  await page.getByRole('dialog').getByLabel('报名金额').fill('300')
  await press(page, '创建报名通道')
  await page.getByRole('article').getByRole('button', { name: '代客报名' }).click()
  await register(page, '顾一舟', '13912340002')
  // 程望舒 comes second, so the order opened next, and signed in, is hers. The stages below rely on
  // that: KZ-51 is signed in and KZ-50, 顾一舟, is not.
  await register(page, '程望舒', '13912340001')
  await press(page, '查看订单详情')
  await press(page, '快捷签到')
  await press(page, '确定')
  await expect(page.getByText('已签到')).toBeVisible()
  // Going back must pass the pages in the reverse of the order in which they were opened.
  for (const title of ['后台代客报名', '报名通道配置', '会议总控']) {
    await page.goBack()
    await expect(page.getByRole('heading', { name: title })).toBeVisible()
  }
  await expect(page.getByRole('button', { name: '1 已签 / 2' })).toBeVisible()

  await open('会场日程')
  for (const hall of ['主会场', '分会场']) {
    await press(page, '日程快捷操作')
    await press(page, /新建分会场/)
    await page.getByLabel('会场名称').fill(hall)
    await press(page, '创建会场')
    await said(page, `会场「${hall}」已创建`)
  }

  await open('餐票核销')
  await tab(page, '餐次发券')
  await press(page, '新建餐次')
  await page.getByLabel('用餐日期').fill(day())
  // The meal lasts all day, so the test passes at whatever hour it runs.
  await page.getByLabel('起', { exact: true }).fill('00:00')
  await page.getByLabel('止', { exact: true }).fill('23:59')
  await press(page, '保存并发放')
  await said(page, '保存成功，新增发放 2 张')
  await tab(page, '极速核销')
  // One scan for each outcome: signed in and served, registered but not signed in, and not of this
  // conference.
  for (const [code, text] of [
    ['KZ-51', '程望舒'],
    ['KZ-50', '请先签到，再核销餐票'],
    ['KZ-02', '未识别到有效餐票或参会人'], // somebody else's guest
  ] as const) {
    await scan(page, code)
    await expect(result(page)).toContainText(text)
  }

  await open('会议排座')
  await press(page, '按模板新建排座厅')
  await press(page, '立即生成 3D 排座厅')
  await press(page, '智能自动排座')
  await press(page, '确认执行落座')
  await press(page, '确认落座')
  await said(page, '已成功自动排座 2 人')

  // Waiting for the count makes sure the guests are loaded before a code is scanned. One has
  // signed in at both points where this is used.
  const openDoor = async () => {
    await open('极速签到')
    await expect(page.getByRole('button', { name: /已签/ })).toContainText('1')
  }
  await openDoor()
  // The guest enters two halls, once by code and once by phone number, and must be shown the same
  // row at both.
  for (const [hall, code] of [
    ['主会场', 'KZ-50'],
    ['分会场', '13912340002'], // the same code again at once would be a slip
  ] as const) {
    await press(page, hall)
    await scan(page, code)
    await expect(result(page)).toContainText(/入场签到成功.*顾一舟.*3排\d+座/s) // behind the VIPs
    await press(page, '收起')
  }

  // The next morning nobody is there yet; who is taken back then was there yesterday all the same
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 86_400_000 }) // the backend's: it runs in here
  await open('极速签到')
  await said(page, '今日签到 0/2')
  await scan(page, 'KZ-51')
  await expect(result(page)).toContainText('入场签到成功')
  // Takes back the entry of the new day. Back on the real day both guests must still count as
  // signed in, so the withdrawal may not reach further than its own day.
  for (const name of ['撤销', '确认撤销']) await press(page, name)
  await said(page, '今日签到 0/2')
  mock.timers.reset()
  await open('极速签到')
  await expect(page.getByRole('button', { name: /已签/ })).toContainText('2')

  await open('胸卡打印')
  // The list shrinks as badges are made: two at first, one after the Bluetooth print, none once
  // the PDF is confirmed as handed out.
  await said(page, '命中 2 人')
  await page.getByRole('button', { name: '蓝牙打印' }).first().click()
  await press(page, '扫描蓝牙')
  await press(page, /QR-380/)
  await press(page, '蓝牙打印')
  await said(page, '胸卡已打印并记录')
  await said(page, '命中 1 人')
  for (const name of ['配置并导出 PDF', '确认提交 PDF 任务', '刷新进度']) await press(page, name)
  await said(page, '已生成')
  await tab(page, '打印记录')
  // The anchors keep 刷新 from also matching a longer name such as 刷新进度.
  for (const name of [/^刷新$/, /确认\/明细/, '确认已出卡', '确认出卡', '关闭']) await press(page, name)
  await tab(page, '制证名单')
  await said(page, '当前筛选条件下暂无参会人员')

  await open('报名管理')
  await page.getByRole('article').filter({ hasText: '顾一舟' }).getByRole('button', { name: '更多' }).click()
  for (const name of [/^退款$/, '确认原路退款', '确定']) await press(page, name)
  await said(page, '退款成功')
  await open('代客报名')
  // The same name and phone number again, now with a refunded order behind them. The scan by phone
  // must find the new registration and not the old one.
  await register(page, '顾一舟', '13912340002')
  await openDoor()
  await scan(page, '13912340002')
  await expect(result(page)).toContainText('入场签到成功')
  await open('会议排座')
  // Two were seated. The refund has freed one place, and registering again doesn't give it back.
  await said(page, '开幕式主会场 (1/160)')

  await open('本场结算')
  await press(page, '新增结算单')
  await press(page, '收入（应收款）')
  await page.getByLabel('摘要名称').fill('展台赞助')
  await page.getByLabel('应收金额').fill('10300')
  await press(page, '确认新增')
  await page.locator('main .entry', { hasText: '展台赞助' }).getByRole('button').click()
  await press(page, '登记收款')
  await page.getByLabel('本次金额').fill('10300')
  await press(page, '确认登记')
  await press(page, '确定')
  await said(page, '收付款流水 (1)')
  await page.goto('/#/pkg-finance/finance-cockpit/index')
  // 10,300 + 79,700 + 60,000 = 150,000, which is shown as 15万.
  await said(page, '实收 ¥15万') // with 79,700 and 60,000 of others

  // All of its pages know its guests, and nobody else's; these belong to the account
  const ofAccount = /mall|oss-library|finance-c/
  const pages = routes.filter(({ path }) => path.startsWith('pkg-') && !ofAccount.test(path))
  for (const { path, title } of pages.filter(({ path }) => !path.includes('exam-score'))) {
    // Changing the hash moves between pages without loading the app anew, so whatever it still
    // remembers of other conferences has a chance to show up.
    await page.evaluate((hash) => void (location.hash = hash), `/${path}?activityId=3001`)
    await expect(page).toHaveTitle(title)
  }
  // Nothing may still be loading when the names are counted, or a missing name would prove
  // nothing.
  await expect(page.locator('.wait')).toHaveCount(0)
  const naming = (names: string[]) => page.locator('.read', { hasText: new RegExp(names.join('|')) })
  // Comes before the check for strangers: pages that showed no names at all would pass that one
  // too.
  await expect(naming(['程望舒', '顾一舟'])).not.toHaveCount(0)
  await expect(naming(attendees.value.map(({ contact }) => contact))).toHaveCount(0)

  // A hotel that another conference gives up takes no room along
  const room = { activityId: '1003', hotelActivityRoomId: 8301, roomNumbers: ['1001'], number: 1, price: 0 }
  const stay = { contact: '程望舒', mobile: '13912340001', inDate: day(25), outDate: day(26), status: 1 }
  await sandbox.colleague('/hotel/hotelorder/createAndAssign', { ...room, ...stay, requestId: '1' })
  // The order's id is given by the backend, so it has to be looked up before the order can be
  // cancelled.
  const { page: booked } = await sandbox.colleague('/hotel/hotelorder/list?activityId=1003')
  await sandbox.colleague(`/hotel/hotelorder/cancel?orderId=${booked.list[0].id}`, {})
  await sandbox.colleague('/hotel/hotelactivity/delete', [8103])
  await page.goto('/#/pkg-logistics/hotel/index?activityId=1001')
  await tab(page, '分房')
  // Conference 1001 must still have its 19 assigned rooms after 1003 has cancelled its stay and
  // dropped its hotel.
  await tab(page, '已分房管理 (19)')
  await said(page, '陈一诺')
})
