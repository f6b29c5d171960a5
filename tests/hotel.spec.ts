/*
 * Drives the hotel page of activity 1001 in a browser and covers room assignment, order changes,
 * refunds, switching between hotels and clashes with another user. The tests act through buttons
 * and cards, then read the outcome from counters, messages and dialogs. The sandbox stands for the
 * rest of the world: a fault disturbs a coming request, `colleague` sends a request beside the
 * page, and `log` returns what was sent to a path. Steps within a test build on one another, so an
 * expected count follows from the steps before it, and a colleague's change has to fall between
 * opening a form and confirming it.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const hotels = '/pkg-logistics/hotel/index?activityId=1001'
/**
 * The accessible name has a space between number and label, while the text compared by toHaveText
 * has none: '21 有效订单' against '21有效订单'. The number is left open so that the locator still fits
 * after the count has changed.
 */
const figure = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^\\d+ ${name}$`) })
const card = (page: Page, name: string) => page.locator('article', { hasText: name })
const choose = (page: Page, hotel: string) => page.getByRole('button', { name: hotel, exact: true }).click()
const question = (page: Page) => page.getByRole('alertdialog')
/**
 * With several dialogs open, the last one in the document is read.
 */
const sheet = (page: Page) => page.getByRole('dialog').last()

test('two guests share a room, once, however often the reply is lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', hotels)
  for (const [name, count] of Object.entries({ 有效订单: 21, 今日已占: 19, 待分房: 3, 房态风险: 2 }))
    await expect(figure(page, name)).toHaveText(`${count}${name}`)

  await figure(page, '待分房').click()
  await press(page, '多单同房拼床')
  await card(page, '许文博').click()
  await card(page, '孟子涵').click()
  await said(page, '同房拼床需选择同一酒店同一房型订单')
  // What is picked stays picked while one looks for the next
  await page.getByPlaceholder('搜入住人').fill('何景行')
  await press(page, '搜索')
  await expect(card(page, '许文博')).toBeHidden()
  await card(page, '何景行').click()
  // The 2 stands for 许文博, whom the search has just hidden, and 何景行. 孟子涵 isn't counted, since that
  // pick was refused.
  await press(page, '合并排入同一房号 (2单)')

  await press(page, /^801/)
  await said(page, '该房号已满房或维修/锁定')
  await press(page, /^819/)
  // The fault meets one request only, so the first press ends in doubt and the second gets its
  // answer.
  await sandbox.set('fault', { path: 'batchAssign', lose: true })
  await press(page, '确认排入同一房号')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认排入同一房号')
  await said(page, '已将 2 单排入 819')
  // Of the 3 that were waiting, 2 orders went into room 819, which leaves 1.
  await expect(figure(page, '待分房')).toHaveText('1待分房')
  // Bodies become strings because a Set compares objects by identity. Two requests must have gone
  // out with one and the same content; a retry that carried a new request id would make the set's
  // size 2.
  const sent = (await sandbox.log('batchAssign')).map(({ body }) => JSON.stringify(body))
  expect([sent.length, new Set(sent).size]).toEqual([2, 1])
})

test('a guest moves to a free room, and gives it back', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', hotels)
  await figure(page, '待分房').click()
  await tab(page, '已分房管理 (19)')
  await page.getByPlaceholder('搜房号').fill('801')
  await press(page, '换房')
  await press(page, /^803 已满房/)
  await said(page, '房号 803 当前已满房')
  await press(page, /^820/)
  await press(page, '确认更换房号')
  await expect(question(page)).toContainText('将「林知远」从房号 801 更换至房号 820')
  await press(page, '确定')
  await said(page, '已换房至 820')

  // The stay is now filed under 820, so the earlier search for 801 wouldn't find it any more.
  await page.getByPlaceholder('搜房号').fill('820')
  await press(page, '释放房号')
  await press(page, '确定')
  await said(page, '已释放房号')
  // Giving the room back returns the guest to the queue: 3 + 1 = 4.
  await expect(figure(page, '待分房')).toHaveText('4待分房')
})

test('an order changes only where it was touched', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', hotels)
  await tab(page, '订单 (23)')
  await card(page, '林知远').click()
  await press(page, '编辑')
  await page.getByRole('textbox', { name: '订单备注' }).fill('高层无烟')
  const remark = { orderId: '81002', contact: '林知远', mobile: '13800000002', remarks: '晚到 23 点' }
  // The colleague writes another remark while the form still holds an unsaved one, so the first
  // save must stop and name the new value.
  await sandbox.colleague('/hotel/hotelorder/updateContact', remark)
  await press(page, '保存联系信息')
  await said(page, '订单备注已变为「晚到 23 点」')
  await press(page, '保存联系信息')
  await said(page, '联系信息已保存')
  // An array has to match in length, too. Two entries, the colleague's and one of the page's,
  // prove that the first press on save sent no update.
  expect(await sandbox.log('updateContact')).toMatchObject([
    { body: remark },
    { body: { contact: '林知远', remarks: '高层无烟', syncToAssignments: false } },
  ])
  await tab(page, '分房/履历 (2)')
  await expect(sheet(page)).toContainText('周可心')
  await press(page, '关闭')

  await card(page, '许文博').click()
  await press(page, '改单')
  await press(page, '增加')
  const number = page.getByRole('textbox', { name: '预订数量' })
  await number.fill('')
  await press(page, '保存改单并重算库存')
  await said(page, '请输入有效的预订数量')
  // An empty number is refused, but a unit typed after the digit is tolerated: '2床' gets past the
  // check.
  await number.fill('2床')
  const { page: booked } = await sandbox.colleague('/hotel/hotelorder/list?activityId=1001&keyword=许文博')
  // The listing calls the field `id`, the update takes it as `detailId`. The rest of the line goes
  // back as it was read, with only the number changed to 3.
  const [{ id: detailId, ...line }] = booked.list[0].hotelOrderDetailEntities
  await sandbox.colleague('/hotel/hotelorder/updateDetail', { ...line, detailId, number: 3 })
  await press(page, '保存改单并重算库存')
  await press(page, '确认改单')
  await said(page, '预订数量已变为「3」，请核对后再保存')
  // The first confirmation reported the colleague's 3 and saved nothing. Going through both steps
  // again is what puts the page's own number over it.
  await press(page, '保存改单并重算库存')
  await press(page, '确认改单')
  await said(page, '改单成功，库存已更新')
  await expect(sheet(page)).toContainText('¥720.00')
  // The order's total has risen to ¥720.00, but what was paid stays at ¥360.00. The deletion below
  // has to name the paid amount, not the total.
  await expect(card(page, '许文博')).toContainText('实付 ¥360.00')
  await press(page, '删除订单')
  await expect(question(page)).toContainText(
    '已付 ¥360.00 不会退回，需要退款请先办理退款。「许文博」的订单 HT2026081003',
  )
  await press(page, '确认删除')
  await tab(page, '订单 (22)')
})

test('a refund names the guest and the amount; a refused one leaves the order paid', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', hotels)
  await tab(page, '订单 (23)')
  await press(page, '退款中')
  await press(page, '拒绝退款')
  await page.getByPlaceholder('请输入拒绝退款说明').fill('已超过免费取消时间')
  await press(page, '确认拒绝退款')
  await said(page, '已拒绝退款申请')
  await said(page, '暂无符合条件的酒店订单')
  // A refused refund makes the order count as valid again: 21 + 1 = 22.
  await expect(figure(page, '有效订单')).toHaveText('22有效订单')
  await press(page, '清空筛选')
  // The refund is carried out and only its reply is lost. The card must come to say 已退款 without a
  // second press.
  await sandbox.set('fault', { path: 'refundOrder', lose: true })
  await card(page, '孟子涵').getByRole('button', { name: '发起退款' }).click()
  await expect(question(page)).toContainText('「孟子涵」办理退款（金额 ¥1,160.00）')
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(card(page, '孟子涵')).toContainText('已退款')
})

test('a slow hotel never shows under the name of another; what failed is not empty', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', hotels)
  // Wait until the first load is done, or it could use up the delays that are meant for the next
  // hotel.
  await expect(figure(page, '有效订单')).toHaveText('21有效订单')
  for (const path of ['dashboard/overview', 'dashboard/risks'])
    await sandbox.set('fault', { path, slow: 1500 })
  // The two choices follow each other at once, so the delayed answers for 云杉宾馆 arrive when 湖畔酒店 is
  // already shown.
  await choose(page, '云杉宾馆')
  await choose(page, '湖畔酒店')
  await expect(figure(page, '有效订单')).toHaveText('0有效订单')
  await said(page, '当前无待处理的酒店风控待办')
  // Longer than the delay of 1500 ms: by now the late answers have come in, and the figure is
  // checked once more.
  await page.waitForTimeout(1600)
  await expect(figure(page, '有效订单')).toHaveText('0有效订单')

  // A failed reading must show its own message and a way to repeat it, not the text for an empty
  // list seen above.
  await sandbox.set('fault', { path: 'dashboard/risks', status: 500 })
  await choose(page, '全部酒店')
  await said(page, '酒店风控待办加载失败')
  await press(page, '重新加载')
  await press(page, /待分房订单积压/)
  await said(page, '已定位至待分房队列')
  await expect(card(page, '许文博')).toBeVisible()
})

test('where a colleague was faster, nobody loses a room or their money', async ({ page, sandbox }) => {
  // Reads the order afresh from the backend at each call, because the test needs its state at that
  // moment. The first hit for the guest's name is taken.
  const orderOf = async (guest: string) => {
    const { page: found } = await sandbox.colleague(`/hotel/hotelorder/list?activityId=1001&keyword=${guest}`)
    return found.list[0]
  }
  const rooms = '/hotel/hotelactivityroom'
  await openAs(page, sandbox, 'admin', hotels)
  await figure(page, '待分房').click()
  await press(page, '多单同房拼床')
  await card(page, '许文博').click()
  await card(page, '何景行').click()
  await press(page, '合并排入同一房号 (2单)')
  await press(page, /^819/)
  // Where nobody can tell what was booked, nobody is said to have a room
  for (const path of ['batchAssign', 'hotelorder/list', 'hotelorder/list'])
    await sandbox.set('fault', { path, refuse: '系统繁忙' })
  await press(page, '确认排入同一房号')
  await said(page, '系统繁忙')
  const { id: orderDetailId, hotelActivityRoomId } = (await orderOf('许文博')).hotelOrderDetailEntities[0]
  const placed = { orderDetailId, hotelActivityRoomId, roomNumber: ['819'], requestId: 'colleague-1' }
  // 许文博 gets room 819 from the colleague. The next press must drop him from the selection, which
  // leaves 1 order, and from the queue.
  await sandbox.colleague(`${rooms}number/assignBatch`, placed)
  await press(page, '确认排入同一房号')
  await said(page, '「许文博」已分房或已退单，请核对后再操作')
  await said(page, '合并排入同一房号 (1单)')
  await expect(card(page, '许文博')).toHaveCount(0)

  // The 19 assigned at the start and the colleague's one make 20.
  await tab(page, '已分房管理 (20)')
  await card(page, '许文博').getByRole('button', { name: '释放房号' }).click()
  await expect(question(page)).toContainText('释放「许文博」的房号（819）')
  const { page: assigns } = await sandbox.colleague(`${rooms}assign/list?activityId=1001&keyword=许文博`)
  // The question on screen still speaks of 819 while the record moves to 820. Confirming it must
  // be refused, or the guest would lose a room that the question didn't name.
  const moved = { ...assigns.list[0], roomNumber: '820', requestId: 'colleague-2' }
  await sandbox.colleague(`${rooms}assign/change`, moved)
  await press(page, '确定')
  await said(page, '该分房记录刚有变动，请核对后再操作')
  await expect(card(page, '许文博')).toContainText('820')

  await tab(page, '订单 (23)')
  await card(page, '苏晓棠').click()
  await press(page, '取消订单')
  // The payment arrives while the cancellation is being confirmed. The page must stop there, then
  // ask again with the paid amount.
  await sandbox.colleague(`/hotel/hotelorder/syncWechatPay?id=${(await orderOf('苏晓棠')).id}`, {})
  await press(page, '确认取消')
  await said(page, '订单状态已变为「已付款」，请核对后再操作')
  await press(page, '取消订单')
  await expect(question(page)).toContainText('已付 ¥1,160.00 不会退回，需要退款请先办理退款。')
  await press(page, '确认取消')
  await said(page, '订单已取消')
  await card(page, '苏晓棠').click()
  await press(page, '删除订单')
  await expect(question(page)).toContainText('已付 ¥1,160.00 尚未退回。「苏晓棠」的订单')
  // Exact, since longer names that contain 取消 would match as well.
  await question(page).getByRole('button', { name: '取消', exact: true }).click()
  await press(page, '关闭')

  await tab(page, '交接结算')
  await press(page, '确认交接')
  await press(page, '确定')
  // The handover settles one of the 2 risks.
  await expect(figure(page, '房态风险')).toHaveText('1房态风险')
})

test('a bill that was imported on the page above shows where one comes back to', async ({
  page,
  sandbox,
}) => {
  const days = { startDate: '2020-01-01', endDate: '2099-12-31', requestId: 'colleague-1' }
  // Created before the page opens, so the first load already contains the settlement.
  await sandbox.colleague('/hotel/settlement/create', { activityId: 1001, hotelActivityId: 8101, ...days })
  await openAs(page, sandbox, 'admin', hotels)
  await tab(page, '交接结算')
  await press(page, '明细/导入账单')
  // Waiting starts before the press that opens the chooser; started afterwards, it could miss the
  // event.
  const choosing = page.waitForEvent('filechooser')
  await sandbox.set('fault', { path: 'importBill', lose: true })
  await press(page, '导入酒店账单')
  await (await choosing).setFiles({ name: '账单.csv', mimeType: 'text/csv', buffer: Buffer.from('801,720') })
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await said(page, '14,700.00')
  // The import changed the bill on the page above, so the list must show the new amount on return
  // and not the one it was left with.
  await page.goBack()
  await expect(page.getByRole('button', { name: '发起对账' })).toBeVisible()
  await expect(page.getByRole('article').filter({ hasText: '发起对账' })).toContainText('580.00')
})
