/*
 * Drives the mall's back office in a browser: orders, stock, saved forms, banners and the change
 * of account. The sandbox answers the page, plays a colleague who changes the same record in
 * between, and makes chosen requests fail. The delicate cases depend on order: a form or question
 * is opened first, then the record changes or a reply is lost, and only then does the page
 * confirm. What the screen can't prove, such as a request sent once or not at all, is read from
 * the sandbox's log, where a colleague's requests count too.
 */
import { expect, openAs, press, said, scan, tab, test, type Sandbox } from './walk.ts'
import type { Page } from '@playwright/test'

const mall = '/pkg-ops-biz/mall/index'
const card = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
/**
 * The pattern is anchored at both ends, so a count of 4 matches "4 待发货" but not "14 待发货".
 */
const figure = (page: Page, name: string, count: number) =>
  expect(page.getByRole('button', { name: new RegExp(`^${count}\\s*${name}$`) })).toBeVisible()
/**
 * This only asks. Whether a card, "not found" or a load error follows is left to the caller to
 * check.
 */
const lookUp = async (page: Page, code: string) => {
  await press(page, '扫码查单')
  await page.getByPlaceholder('扫入商城订单二维码或输入订单号').fill(code)
  await page.keyboard.press('Enter')
}
/** The buyer, or a colleague at another phone */
const meanwhile = (sandbox: Sandbox, path: string, body: object = {}) =>
  sandbox.colleague(`/mall/order/${path}`, body)

test('a scanned order is handed over at the counter; another one goes out by courier, once', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  await press(page, '扫一扫')
  await page.getByPlaceholder('输入或扫入二维码、核销码').fill('MALL:GM1021')
  await page.keyboard.press('Enter')
  await expect(card(page, 'GM1021')).toBeVisible()
  await expect(page.getByRole('article')).toHaveCount(1)
  await figure(page, '待发货', 4)
  expect(page.url()).not.toContain('GM1021')

  await lookUp(page, 'MALL:GM1021')
  await press(page, '现场自提')
  await expect(page.getByLabel('自提核销凭证号')).toHaveValue('SELF-GM1021')
  await press(page, '确认发货')
  await said(page, '订单发货成功')
  await figure(page, '待发货', 3)

  // Its reply is lost: nothing says that it failed, and it isn't sent again
  await scan(page, 'GM1022')
  // The sheet must be open before the next scan: from then on a scanned code fills the courier
  // number instead of looking up an order.
  await expect(page.getByLabel('快递单号')).toBeVisible()
  await scan(page, 'YD777')
  await expect(page.getByLabel('快递单号')).toHaveValue('YD777')
  // The reply gets lost after the order was shipped, so the page may claim neither success nor
  // failure. It closes the sheet and shows the courier and number that the order now has.
  await sandbox.set('fault', { path: 'order/ship', lose: true })
  await press(page, '确认发货')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByRole('dialog')).toBeHidden()
  await said(page, '顺丰速运 · YD777')

  // Two send the same parcel: the second is told when the sheet opens, or when it is sent
  await press(page, '清空')
  const ship = (page: Page, order: string) =>
    card(page, order).getByRole('button', { name: '立即发货' }).click()
  const sent = { shippingCompany: '中通快递' }
  await said(page, 'GM1020')
  // GM1020 is sent before its sheet is opened, while the card on this page still offers shipping.
  // The press itself has to find out.
  await meanwhile(sandbox, 'ship', { ...sent, orderId: 9020, shippingNo: 'ZT20' })
  await ship(page, 'GM1020')
  await said(page, '订单状态已变为「已发货」，请核对后再操作')
  await said(page, '中通快递 · ZT20')
  await ship(page, 'GM1019')
  await page.getByLabel('快递单号').fill('YD778')
  // Here the sheet is already open and filled in, so the change can only be noticed on confirming.
  await meanwhile(sandbox, 'ship', { ...sent, orderId: 9019, shippingNo: 'ZT19' })
  await press(page, '确认发货')
  await said(page, '中通快递 · ZT19')
  await expect(page.getByRole('dialog')).toBeHidden()
  // Four are GM1021, GM1022 and the colleague's two. The confirmation for GM1019 would have been a
  // fifth, so it was held back.
  expect(await sandbox.log('order/ship')).toHaveLength(4)

  await lookUp(page, 'GM9')
  await said(page, '未查到订单 GM9')
  // Nine failures outlast repeated attempts. A list that couldn't be loaded must not be reported
  // as an order that doesn't exist.
  await sandbox.set('fault', { path: 'order/list', drop: true, times: 9 })
  await lookUp(page, 'GM1018')
  await said(page, '加载失败，请检查网络后重试')
  await expect(page.getByText('未查到订单 GM1018')).toBeHidden()
})

test('an order that its buyer has paid isn’t closed; a note is kept while it is typed', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', mall)
  await press(page, '待付款')
  await expect(page.getByRole('article')).toHaveCount(2)
  await card(page, 'GM1023').getByRole('button', { name: '关闭订单' }).click()
  await said(page, '确定关闭订单「GM1023」？关闭后将释放锁定库存且买家无法再付款。')
  // The order changes while the question is open, so the answer given to it rests on a state that
  // is gone.
  await meanwhile(sandbox, 'close?id=9023')
  await press(page, '确定')
  await said(page, '订单状态已变为「已取消」，请核对后再操作')
  // The one entry is the colleague's own; the page sent no second close.
  expect(await sandbox.log('order/close')).toHaveLength(1)
  await expect(page.getByRole('article')).toHaveCount(1)

  await card(page, 'GM1024').click()
  await page.getByLabel('后台备注').fill('等财务确认')
  await press(page, '关闭待付单')
  // Backing out of the close question must leave the unsaved note in its field.
  await press(page, '取消')
  await expect(page.getByLabel('后台备注')).toHaveValue('等财务确认')
  await meanwhile(sandbox, 'remark', { orderId: 9024, adminRemark: '已致电' })
  // A function rather than a value, so that polling reads the log afresh each time.
  const reads = () => sandbox.log('order/info')
  const before = (await reads()).length
  // The colleague's note arrived after this one was typed, so the save stops and names it. Both
  // reads that follow are awaited, or a late one could use up a fault set below.
  await page.getByRole('button', { name: '保存' }).click()
  await said(page, '后台备注已变为「已致电」，请核对后再保存')
  await expect.poll(reads).toHaveLength(before + 2)
  // The read behind the save fails: what was written here is no colleague's news
  await sandbox.set('fault', { path: 'order/info', slow: 1 })
  // The faults are taken in order: the one above merely delays the check before the save, and this
  // one refuses the read after it.
  await sandbox.set('fault', { path: 'order/info', refuse: '系统繁忙' })
  for (const [n, text] of ['已致电，等财务确认', '已致电，周一寄出'].entries()) {
    await page.getByLabel('后台备注').fill(text)
    await page.getByRole('button', { name: '保存' }).click()
    // The colleague's note is the first entry, so the two rounds wait for 2 and 3. The second save
    // must go through although the read after the first one failed.
    await expect.poll(() => sandbox.log('order/remark')).toHaveLength(n + 2)
  }
  await press(page, '关闭')
  await said(page, '后台备注：已致电，周一寄出')
})

test('goods are found by category; stock is counted once, and saved forms keep what others have changed', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', mall)
  await tab(page, /商品与库存/)
  await press(page, '学术书籍')
  await said(page, '当前分类匹配 12 件商品')
  await press(page, '全部分类')

  const badge = card(page, '纪念徽章')
  await badge.click()
  await press(page, /^珍藏款/)
  await press(page, /扣减库存/)
  // The stock is 10 with 4 locked. Taking 7 would leave 3, below what is locked; taking 6 leaves
  // exactly 4, which is allowed.
  await page.getByLabel('变动数量').fill('7')
  await said(page, '不能小于已锁定库存 4')
  await expect(page.getByRole('button', { name: '确认调整库存' })).toBeDisabled()
  await page.getByLabel('变动数量').fill('6')
  await sandbox.set('fault', { path: 'adjust-stock', lose: true })
  await press(page, '确认调整库存')
  await said(page, '确定将「珍藏款」库存调整 -6（由 10 变更为 4）吗？')
  await press(page, '确认调整')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The emptied field keeps a second press from taking another 6 off. The stock line shows that
  // the first attempt did count.
  await expect(page.getByLabel('变动数量')).toHaveValue('')
  await said(page, /总库存 4 · 锁定 4 · 可售 0/)

  // Two have counted the same parcel
  const count = (skuId: number, amount: number) =>
    sandbox.colleague('/mall/sku/adjust-stock', { skuId, amount })
  await press(page, /增加库存/)
  await page.getByLabel('变动数量').fill('10')
  await press(page, '确认调整库存')
  await said(page, /（由 4 变更为 14）吗？/)
  // The question promised 4 to 14, and the colleague has just made it 14. Confirming now would
  // give 24, so the page stops. The total of 54 is 40 for the other kind plus these 14.
  await count(5012, 10)
  await press(page, '确认调整')
  await said(page, '库存已由 4 变为 14，请核对后再操作')
  await press(page, '关闭')
  await said(page, /总库存 54 · 2 个规格/)

  await badge.getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('商品副标题').fill('年会限定')
  await page.getByLabel('总库存').first().fill('50')
  // The second kind goes from 14 to 24 and the first from 40 to 39. Only the first was edited in
  // the open form, so only that one is reported as a conflict.
  await count(5012, 10)
  await count(5011, -1)
  await press(page, '保存商品修改')
  await said(page, '第 1 个规格的库存已由 40 变为 39，请核对后再保存')
  await page.getByLabel('总库存').first().fill('49')
  await press(page, '保存商品修改')
  await said(page, '商品已更新')
  const [saved] = (await sandbox.log('product/save')) as unknown as { body: { skus: { stock: number }[] } }[]
  // 49 is what was typed after the warning. 24 is the colleague's figure for the untouched kind;
  // the form's older 14 would have undone that count.
  expect(saved!.body.skus.map(({ stock }) => stock)).toEqual([49, 24])

  await press(page, '打烊')
  await said(page, '确定将「云杉年会伴手礼」设为打烊状态吗？打烊后前台将暂停展示商城商品。')
  const { result } = await sandbox.colleague('/mall/config/info')
  // The freight changes while the closing question is open. Closing the shop must change its state
  // alone and leave the ¥15 standing.
  await sandbox.colleague('/mall/config/save', { ...result, freightAmount: 15 })
  await press(page, '确认打烊')
  await said(page, '商城已打烊')
  await said(page, /运费 ¥15\.00/)

  await press(page, '店铺配置')
  await page.getByLabel('固定运费').fill('12')
  await sandbox.colleague('/mall/config/save', { ...result, freightAmount: 18 })
  await press(page, '保存店铺配置')
  await said(page, '固定运费已变为「¥18.00」，请核对后再保存')
  // The warning has shown the colleague's ¥18, so pressing again is a decision, and the typed ¥12
  // is saved.
  await press(page, '保存店铺配置')
  await said(page, /运费 ¥12\.00/)
})

test('a picture that did not get through is not left out without a word', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${mall}?tab=products`)
  await card(page, '纪念徽章').getByRole('button', { name: '编辑' }).click()
  await sandbox.set('fault', { path: 'oss/upload', drop: true, times: 1 })
  const picture = { name: '背面.png', mimeType: 'image/png', buffer: Buffer.from('png') }
  // The listener has to be in place before the press that opens the chooser. It serves once, so
  // the later retry must reuse the picture already chosen.
  page.once('filechooser', (chooser) => chooser.setFiles(picture))
  await press(page, '拍照/选图')
  await expect(page.getByRole('button', { name: '未上传，重试' })).toBeVisible()
  await press(page, '保存商品修改')
  await said(page, '有图片未上传，请重试或移除')
  // The save is stopped in the page before any request goes out.
  expect(await sandbox.log('product/save')).toHaveLength(0)
  await press(page, '未上传，重试')
  await said(page, '图片已上传')
  await press(page, '保存商品修改')
  await said(page, '商品已更新')
})

test('a banner keeps a kind of link that the console doesn’t know', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${mall}?tab=products`)
  await press(page, '首页轮播')
  await card(page, '会场导览').getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('轮播图名称').fill('展区导览')
  await press(page, '保存轮播修改')
  await said(page, '轮播图已更新')
  const [saved] = await sandbox.log('banner/save')
  // Only the title was edited; the link's kind and target must be sent back just as they came.
  expect(saved?.body as unknown).toMatchObject({ title: '展区导览', linkType: 'article', linkId: 77 })
})

test('another account has its own shop, and nothing of the first stays open', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', mall)
  await said(page, 'GM1024')
  const search = page.getByPlaceholder('搜索订单号、收货人或手机号')
  await search.fill('138')
  await search.press('Enter')
  await press(page, '切换公众号')
  await expect(page.getByRole('dialog').getByText('全部公众号')).toBeHidden()
  await press(page, /海岬论坛/)
  await said(page, '已切换公众号')
  await said(page, 'HJ2001')
  await expect(page.getByRole('article')).toHaveCount(1)
  // The search text outlasts the change of account, while the orders and the shop's state are the
  // new account's.
  await expect(search).toHaveValue('138')
  await tab(page, /商品与库存/)
  await said(page, '已打烊')
  await said(page, '海岬帆布袋')
})
