/*
 * Follows the hotel desk from booking a guest to handing over lists and settling the bill. Again
 * and again a reply is lost, a read is refused or a colleague gets in first, and the page must
 * neither act twice nor show a failure as an empty result. Questions asked before sending are
 * compared in full, because they are the last place where wrong figures can be stopped. Expected
 * days come from stamp, counted from today, so the tests do not depend on the calendar.
 */
import type { Page } from '@playwright/test'
import { stamp } from '../sandbox/core.ts'
import { expect, openAs, press, said, tab, test, turn } from './walk.ts'

const SETTLE = '/pkg-logistics/hotel/handover-settle?activityId=1001'
const LOST = '网络中断，结果未确认，请核对后再操作'
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })

async function importBill(page: Page) {
  // The wait starts before the press, or the event could be missed, and is awaited after it, since
  // nothing would open the chooser otherwise.
  const choosing = page.waitForEvent('filechooser')
  await press(page, '导入酒店账单')
  await (await choosing).setFiles({ name: '账单.csv', mimeType: 'text/csv', buffer: Buffer.from('801,720') })
}

test('a hotel is paid once, and only what was explained', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${SETTLE}&tab=settle`)
  await press(page, '预览结算明细')
  await said(page, '预览命中 19 条记录')
  // The statement is made, but the page cannot know that. Staff press again, and the 1 on the tab
  // shows that the repeat added no second one.
  await sandbox.set('fault', { path: 'settlement/create', lose: true })
  await press(page, '生成结算单 (19条)')
  await said(page, /云杉宾馆.*系统合计 ¥14,120.00，确定继续吗？/)
  await press(page, '确认生成')
  await said(page, LOST)
  await press(page, '生成结算单 (19条)')
  await press(page, '确认生成')
  await said(page, '结算单已生成')
  await expect(page.getByRole('tab', { name: '退房对账结算 (1)' })).toBeVisible()

  await importBill(page)
  await said(page, '酒店账单已导入并自动对账')
  await press(page, '完成对账')
  await press(page, '确定')
  await said(page, '已进入待确认')
  // With ¥580.00 unexplained, the confirmation goes as far as the question and is then refused. It
  // passes further down, once the difference has a written reason.
  await press(page, '确认结算')
  await said(page, /（差异 ¥580.00）/)
  await press(page, '确定')
  await said(page, '仍有 1 项差异未填写裁决说明')

  await press(page, '逐房明细/差异')
  await press(page, '填写差异裁决说明')
  await press(page, '保存裁决')
  await said(page, '请填写差异处理说明')
  await page.getByLabel('差异裁决说明').fill('延迟退房，按协议价结算')
  await press(page, '保存裁决')
  await said(page, '裁决说明：延迟退房，按协议价结算')
  await press(page, '关闭')
  await press(page, '确认结算')
  await press(page, '确定')
  await said(page, '结算单已确认')
  await expect(page.getByRole('button', { name: '确认结算' })).toHaveCount(0)
})

test('a hotel learns who comes, and what has changed since', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', SETTLE)
  // A failed comparison must not look like one that found no changes.
  await sandbox.set('fault', { path: 'changes', refuse: '系统繁忙' })
  await press(page, '变更Diff')
  await said(page, '系统繁忙')
  await expect(page.getByText('完全一致')).toHaveCount(0)
  await press(page, '重新加载')
  await said(page, '房号由 819 变更为 803')
  await press(page, '关闭')

  await press(page, '确认已接收')
  // The colleague confirms while the question is open. The answer must then be refused and the
  // card show the new state, instead of confirming a second time.
  await sandbox.colleague('/hotel/handover/acknowledge?id=89001', {})
  await press(page, '确定')
  await said(page, '记录刚有更新，请核对后再操作')
  await expect(card(page, 'JJ2026001')).toContainText('酒店已确认')

  await press(page, '预览交接名单')
  await said(page, '预览命中 19 条记录')
  // Changing a day drops the preview, because its 19 records belonged to the earlier range. The
  // end now lies before the start, which the next preview refuses.
  await page.getByLabel('结束日期').fill('2020-01-01')
  await expect(page.getByText('预览命中')).toHaveCount(0)
  await press(page, '预览交接名单')
  await said(page, '请选择正确的日期区间')
  await press(page, '湖畔酒店')
  await said(page, '暂无交接批次，可在上方预览后生成')
  await tab(page, /退房对账结算/)
  await said(page, '暂无结算单，可在上方预览后生成')
})

const BOOK = '/pkg-logistics/hotel/create-order?activityId=1001'

test('a guest without a room has an order and a key in one step, and only once', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-logistics/hotel/index?activityId=1001')
  await press(page, '代客录单')
  await said(page, '区间最低余房 1 间')
  const total = page.getByLabel('订单总额')
  // The total follows the price of what is chosen: 360 for the room, 180 for a bed, until someone
  // types their own.
  await expect(total).toHaveValue('360')
  await press(page, '男床位')
  await expect(total).toHaveValue('180')
  await press(page, '整间')

  await press(page, '从报名/白名单选人')
  await page.getByPlaceholder('搜姓名或手机号').fill('唐嘉木')
  await sandbox.set('fault', { path: 'whitelist/candidates', refuse: '名单维护中' })
  await press(page, '搜')
  await said(page, '名单维护中')
  await press(page, '重新加载')
  await press(page, /唐嘉木.*已报名/)
  await page.getByRole('switch', { name: '下单同时立即分配房号' }).click()
  // Assigning a room at once requires a paid order, so this choice is turned down. The next
  // complaint is about the missing room number, not the status.
  await press(page, '待付款')
  await said(page, '开启快速分房时需为已付款状态')
  await press(page, '确认建单并立即分房')
  await said(page, '快速分房需精确选择 1 个房号')
  await press(page, /^820/)
  await sandbox.set('fault', { path: 'createAndAssign', lose: true })
  await press(page, '确认建单并立即分房')
  // The s flag lets the dots run across line breaks, as the question is spread over several lines.
  await said(page, /唐嘉木（138\d+）.*1晚 · 1间.*总额：¥360.*立即落房：820/s)
  await press(page, '确认提交')
  await said(page, LOST)
  const guest = page.getByLabel('入住人姓名')
  await guest.fill('')
  await press(page, '确认建单并立即分房')
  await said(page, '请填写入住人姓名与 11 位手机号') // before any question
  await guest.fill('唐嘉木')
  await press(page, '确认建单并立即分房')
  await press(page, '确认提交')
  await said(page, '录单并分房成功（820）')
  await expect(page.getByRole('button', { name: '有效订单' })).toContainText('22')
  // The name was cleared and typed again in between, yet the repeat has to equal the first request
  // in every field, so that both stand for the same order.
  const [first, again] = (await sandbox.log('createAndAssign')).map(({ body }): object => body)
  expect(again).toEqual(first)
})

test('a day can be typed with a keyboard', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', BOOK)
  const leaves = page.getByLabel('退房日期')
  // The proposed day has to arrive first; coming later, it could overwrite what is typed.
  await expect(leaves).not.toHaveValue('')
  const day = stamp(9).slice(0, 10)
  await leaves.focus()
  // Turns YYYY-MM-DD into MMDDYYYY, the order in which the field takes its parts. Unfinished years
  // pass through the field on the way, and the page must not correct them.
  await page.keyboard.type(day.slice(5).replace('-', '') + day.slice(0, 4)) // the year comes digit by digit
  await expect(leaves).toHaveValue(day)
})

test('the next night is proposed, also on a page that stayed open overnight', async ({ page, sandbox }) => {
  await page.clock.install()
  await openAs(page, sandbox, 'admin', BOOK)
  const arrival = page.getByLabel('入住日期')
  const proposed = (days: number) => expect(arrival).toHaveValue(stamp(days).slice(0, 10))
  await proposed(0)
  await expect(page.getByLabel('订单总额')).not.toHaveValue('')
  // Moves the page's date on by one day (86,400,000 ms) without running its timers, so the new
  // proposal has to come from waking up. Node's own clock stays, which is why the new day is
  // stamp(1).
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  const wake = async () => {
    for (const state of ['hidden', 'visible'] as const) await turn(page, state)
  }
  await wake()
  await proposed(1)

  // A day chosen by hand survives the same waking that moved the untouched field from 0 to 1.
  await arrival.fill(stamp(2).slice(0, 10))
  await wake()
  await proposed(2)
})

test('a price that nobody knows yet is not free of charge', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'roomstock/list', refuse: '系统繁忙' })
  await openAs(page, sandbox, 'admin', BOOK)
  await said(page, '余房与价格加载失败')
  await expect(page.getByText('未铺设库存')).toHaveCount(0)
  await page.getByLabel('入住人姓名').fill('唐嘉木')
  await page.getByLabel('联系手机号').fill('+86 138 0000 0008')
  // Without prices the total is empty, and that must stop the order instead of counting as 0.
  await press(page, '确认创建酒店订单')
  await said(page, '请输入有效的订单总额（0 表示免单）')
  await press(page, '重新加载')
  await expect(page.getByLabel('订单总额')).toHaveValue('360')
  // The price rises to 500 after the page has read 360. The question has to name both, so the
  // stock must be read again before asking.
  const night = { hotelActivityRoomId: 8201, stockDate: stamp().slice(0, 10), price: 500 }
  await sandbox.colleague('/hotel/hotelactivityroomstock/quickSaveCell', { ...night, opType: 0 })
  await press(page, '确认创建酒店订单')
  await said(page, /唐嘉木（13800000008）.*总额：¥360\s*与参考价 ¥500 不同/s)
  await press(page, '取消')
  // Now that prices are known, a total emptied by hand goes into the question as ¥0, for staff to
  // confirm or cancel.
  await page.getByLabel('订单总额').fill('')
  await press(page, '确认创建酒店订单')
  await said(page, /唐嘉木（13800000008）.*总额：¥0/s)

  // Takes the last room while the question is open, so the answer fails and the lowest number left
  // falls from 1 to 0.
  await sandbox.colleague('/hotel/hotelorder/createOrder', {
    activityId: 1001,
    hotelActivityRoomId: 8201,
    roomType: 0,
    number: 1,
    price: 360,
    status: 1,
    inDate: stamp().slice(0, 10),
    outDate: stamp(1).slice(0, 10),
    contact: '沈星河',
    requestId: '1',
  })
  await press(page, '确认提交')
  await said(page, '库存不足')
  await said(page, '区间最低余房 0 间')
})

test('whoever only settles with hotels finds that, and no more', async ({ page, sandbox }) => {
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['hotel'],
    permCodes: ['hotel:settlement'],
  })
  // The rights are set before signing in, so that the page starts with them.
  await openAs(page, sandbox, 'limited', '/pkg-logistics/hotel/index?activityId=1001')
  await tab(page, '交接结算')
  await said(page, '已发送待确认')
  await tab(page, '总览')
  await said(page, '订房码')
  // 订房码 was awaited first, so the missing buttons are not just a page still loading.
  for (const name of ['代客录单', '控房日历']) await expect(page.getByRole('button', { name })).toHaveCount(0)
})
