/*
 * Sets up what the desk later sells: room stock and prices, room types, the whitelist, hotels and
 * their numbered rooms. Most steps happen in a sheet over the page, so sheet and field confine the
 * search to the topmost dialog. What was really posted is read through sent, which includes a
 * colleague's posts made through the sandbox, so positions and lengths in that list have to allow
 * for them. The recurring rule is that a lost reply or a late answer must not change anything
 * twice or in the wrong place.
 */
import type { Page } from '@playwright/test'
import { stamp } from '../sandbox/core.ts'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const pageOf = (path: string) => `/pkg-logistics/hotel/${path}?activityId=1001`

/**
 * Dialogs can lie on top of each other; the last one in the document is taken as the one in use.
 */
const sheet = (page: Page) => page.getByRole('dialog').last()
const field = (page: Page, label: string) => sheet(page).getByLabel(label)
/** The bodies of what was sent there. */
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).filter(({ method }) => method === 'POST').map(({ body }) => body as object)

test('rooms are put on sale; a price alone leaves their number, and a lost reply adds nothing twice', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', pageOf('room-calendar'))
  // The name of a day's cell carries its figures: 余 1/20 ¥360 is 1 room left of 20 at 360 yuan.
  const tight = page.getByRole('button', { name: /标准双床房 .* 余 1\/20 ¥360/ })
  await expect(tight).toHaveCount(2)

  await tight.first().click()
  // A unit behind the number makes the input invalid; it is not cut down to 399 silently.
  await field(page, '普通整间价（元）').fill('399元')
  await press(page, '保存当日调整')
  await said(page, '请输入有效的金额或间数')
  await field(page, '普通整间价（元）').fill('399')
  const theirs = { hotelActivityRoomId: 8201, stockDate: stamp().slice(0, 10), opType: 0, price: 380 }
  // The price changes under the open sheet. The first save has to stop and show 380; the second
  // overwrites it knowingly.
  await sandbox.colleague('/hotel/hotelactivityroomstock/quickSaveCell', theirs)
  await press(page, '保存当日调整')
  await said(page, '整间价已变为「¥380.00」，请核对后再保存')
  await press(page, '保存当日调整')
  await said(page, '当日房态已更新')
  // The first entry is the colleague's, the second the page's. The bed price goes along unchanged,
  // but the number is left out: sent with a price, it could reset stock changed meanwhile.
  const [, price] = await sent(sandbox, 'quickSaveCell')
  expect(price).toMatchObject({ opType: 0, price: 399, bedPrice: 180 })
  expect(price).not.toHaveProperty('number')

  await page.getByRole('button', { name: /余 1\/20 ¥399/ }).click()
  await press(page, '+1 间')
  // Adding one is not repeatable, so the sheet closes after the lost reply and the day is read
  // again: 1/20 becomes 2/21, while a second run would give 3/22.
  await sandbox.set('fault', { path: 'quickSaveCell', lose: true })
  await press(page, '保存当日调整')
  await said(page, '网络中断，结果未确认')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByRole('button', { name: /余 2\/21 ¥399/ })).toBeVisible()

  await press(page, '批量点选')
  await page
    .getByRole('button', { name: /行政大床房 .* 未铺房/ })
    .first()
    .click()
  await press(page, '批量调控 / 改价')
  await field(page, '间数（按余量止售填 0）').fill('3')
  await press(page, '应用到已选 1 格')
  await said(page, '已批量更新 1 格')
  await expect(page.getByRole('button', { name: /行政大床房 .* 余 3\/3 ¥580/ })).toBeVisible()

  // The exact match is needed because the cells without stock have 未铺房 in their names, which
  // contains this word.
  await page.getByRole('button', { name: '铺房', exact: true }).click()
  await press(page, '一键批量铺设房态')
  await said(page, /「标准双床房、行政大床房」.*共 5 天：每日设为总量 20 间 · 整间价 ¥360/)
})

test('stock that did not load is not missing; a colleague may have made the day meanwhile', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('fault', { path: 'roomstock/list', refuse: '系统繁忙' })
  await openAs(page, sandbox, 'admin', pageOf('room-calendar'))
  await said(page, '系统繁忙')
  // Stock that could not be read must not be shown as stock that was never set, or staff would
  // create it over what exists.
  await expect(page.getByText('未铺房')).toHaveCount(0)
  await press(page, '重新加载')
  await said(page, '未铺房')

  const blank = page.getByRole('button', { name: /标准双床房 .* 未铺房/ }).first()
  await blank.click()
  await expect(field(page, '初始总库存间数')).toHaveValue('10')
  const stockDate = stamp(4).slice(0, 10) // the first without stock
  await sandbox.colleague('/hotel/hotelactivityroomstock/quickSaveCell', {
    hotelActivityRoomId: 8201,
    stockDate,
    opType: 1,
    number: 6,
    price: 300,
    remark: '',
  })
  // The sheet still offers to create the day, with 10 rooms proposed. The page has to notice the
  // colleague's 6 and show them as 0/6 instead.
  await press(page, '创建当日库存')
  await said(page, '当日库存刚刚已补建，请核对后再操作')
  await expect(sheet(page)).toContainText('0/6')
  // The one post is the colleague's: the page sent none.
  expect(await sent(sandbox, 'quickSaveCell')).toHaveLength(1)
})

test('a new room type whose reply was lost is made once', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', pageOf('room-calendar'))
  await said(page, '行政大床房')
  await page.getByRole('button', { name: '房型', exact: true }).click()
  await field(page, '房型名称').fill('家庭套房')
  await field(page, '整间默认价（元/晚）').fill('880')
  await sandbox.set('fault', { path: 'hotelactivityroom/save', lose: true })
  await press(page, '确认新增房型')
  await said(page, '网络中断，结果未确认')
  // By now the button may carry either label. Whichever it is, pressing it must not save a second
  // time: one post is logged and the tab counts 3 types.
  await press(page, /确认新增房型|保存房型/)
  await said(page, '房型已更新')
  expect(await sent(sandbox, 'hotelactivityroom/save')).toHaveLength(1)
  await tab(page, '房型配置 (3)')
})

test('a pasted list fills the whitelist, and another one names whom it takes off', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', pageOf('whitelist'))
  await said(page, '全部 (6)')
  await press(page, '粘贴名单加白')
  // Five lines in the forms people paste: numbered in two ways, with a spaced phone, with a plain
  // one, and names made of several words. Splitting at blanks would break the last two.
  await sheet(page)
    .getByRole('textbox')
    .fill('1. 许文博 138 0000 0004 讲者\n2、何景行\n陈一诺 13800000001\nMaria Fernanda da Silva\nMaria Lopez')
  await press(page, '确认导入 5 人')
  await said(page, '新增 4 人，跳过 1')
  const maria = page.getByText('Maria Fernanda da Silva')
  // The content is no wider than its box, so the long name is not cut off.
  expect(await maria.evaluate((name) => name.scrollWidth - name.clientWidth)).toBe(0)

  await press(page, '文本删白')
  await sheet(page).getByRole('textbox').fill('1、许文博\n2、何景行\nMaria Lopez')
  await press(page, '匹配并删除')
  await said(page, /「许文博、何景行、Maria Lopez」/)
  await press(page, '确认移除')
  await said(page, '已移除 3 条白名单')

  const choosing = page.waitForEvent('filechooser')
  await press(page, '导入表格')
  const buffer = Buffer.from('姓名,手机号,备注\n程砚秋,13900000001,讲者')
  await (await choosing).setFiles({ name: '名单.csv', mimeType: 'text/csv', buffer })
  await said(page, '表格导入成功')
  await said(page, '程砚秋')

  await press(page, '从报名人勾选')
  await sheet(page).getByText('周可心').click()
  // The search replaces the list, and the tick set before it has to survive: 1 from the full list
  // and 1 from the result make 2.
  await sheet(page).getByPlaceholder('搜报名人姓名').fill('许文博')
  await press(page, '搜索')
  await expect(sheet(page).getByText('周可心')).toHaveCount(0)
  await sheet(page).getByText('许文博').click()
  await press(page, '批量加白 (2人)')
  await said(page, '已加白 2 人')
})

test("the whitelist's terms are those of the hotel that shows", async ({ page, sandbox }) => {
  await sandbox.colleague('/hotel/hotelactivitywhitelist/applyMode', {
    hotelActivityId: 8101,
    whitelistStockMode: 2,
  })
  // Keeps the first hotel's terms on their way while the page already changes to 湖畔酒店.
  await sandbox.set('fault', { path: 'modeInfo', slow: 1500, times: 2 })
  await openAs(page, sandbox, 'admin', pageOf('whitelist'))
  await press(page, '湖畔酒店')
  await said(page, '不启用')
  // Longer than the 1500 ms delay, so the late answer has arrived by now and would show if it had
  // replaced the terms of the hotel on screen.
  await page.waitForTimeout(1800)
  await expect(page.getByText('免校验仍扣(可负)')).toHaveCount(0)
  await press(page, '展开')
  await press(page, /免校验免扣/)
  await press(page, '将当前策略一键下发到全部房型')
  await said(page, '已下发至 1 个房型')
  // The colleague's post is in the same list, so the wanted one is looked for at any position. It
  // must name hotel 8102, the one shown.
  expect(await sent(sandbox, 'applyMode')).toContainEqual({ hotelActivityId: '8102', whitelistStockMode: 1 })
})

test('a hotel joins the conference once, opens for guests, and gets its rooms', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', pageOf('index'))
  await tab(page, '酒店 (2)')
  await press(page, '添加 / 快建合作酒店')
  await field(page, '酒店名称').fill('青禾客栈')
  await sandbox.set('fault', { path: 'quickCreateAndBind', lose: true })
  await press(page, '一键创建并绑定')
  await said(page, '网络中断，结果未确认')
  // The hotel already exists from the first press. The second has to find it and report success
  // without another post, as the single entry below proves.
  await press(page, '一键创建并绑定')
  await said(page, '合作酒店已保存')
  await tab(page, '酒店 (3)')
  expect(await sent(sandbox, 'quickCreateAndBind')).toHaveLength(1)

  const lake = page.locator('article', { hasText: '湖畔酒店' })
  await lake.getByRole('switch').click()
  await said(page, '已开启前台销售')
  await expect(lake).toContainText('售卖中')
  await lake.getByRole('button', { name: '编辑/定位' }).click()
  await field(page, '经度').fill('120.99')
  // The handler is registered before the upload is pressed, and once removes it after the first
  // chooser.
  page.once('filechooser', (chooser) =>
    chooser.setFiles({ name: '地图.png', mimeType: 'image/png', buffer: Buffer.from('x') }),
  )
  // Slowed down so that the time of the upload can be observed: until the picture is there, saving
  // has to stay disabled.
  await sandbox.set('fault', { path: 'oss/upload', slow: 700 })
  await press(page, /上传/)
  await expect(page.getByRole('button', { name: '保存配置' })).toBeDisabled()
  await said(page, '图片上传成功')
  // Settings and location are saved by separate requests, so one can succeed without the other.
  // The message has to say so, and the typed longitude must stay for the next try.
  await sandbox.set('fault', { path: 'quickUpdateHotelLocation', refuse: '位置服务繁忙' })
  await press(page, '保存配置')
  await said(page, '配置已保存，但位置与导航图可能未保存')
  await expect(field(page, '经度')).toHaveValue('120.99')
  await press(page, '保存配置')
  await said(page, '合作酒店配置已保存')

  await lake.getByRole('button', { name: '白名单' }).click()
  await press(page, '展开')
  await press(page, /免校验免扣/)
  await press(page, '将当前策略一键下发到全部房型')
  await said(page, '已下发至 1 个房型')
  // The terms were changed on another page, so the card has to show the new ones on return, not
  // those it was left with.
  await page.goBack()
  await expect(lake).toContainText('白名单：免校验免扣')

  await press(page, '湖畔酒店')
  await tab(page, '分房')
  await tab(page, /^物理房态网格/)
  await press(page, '工具')
  await press(page, /批量录房号段/)
  // Both ends count: 301 to 308 gives 8 rooms.
  await sheet(page).getByRole('textbox').fill('301-308')
  await press(page, '批量创建 8 个房号')
  await said(page, '已批量录入 8 个房号')
  await press(page, /^308/)
  await press(page, '锁定保留')
  await press(page, '更新房号状态')
  await said(page, '物理房态已更新')
  await expect(page.getByRole('button', { name: /^308/ })).toContainText('已锁房')
})
