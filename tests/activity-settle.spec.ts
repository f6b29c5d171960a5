/*
 * Walks the settlement books of one activity through a browser: batch invoices, a receipt, edits,
 * a new sheet, closing and the letters about debts. The page acts as one user, while
 * `sandbox.colleague` changes the same records behind its back and `sandbox.set('fault', …)`
 * spoils a request or its reply. Every test begins with `openBooks`; what follows is checked on
 * the page and, where a request matters, in the sandbox's log or stored record. The log holds the
 * colleague's requests too, so counts taken from it include them.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, test } from './walk.ts'

const address = '/pkg-finance/activity-settle/index?activityId=1001'
const api = '/activity/activitysettle'

const card = (page: Page, name: string) => page.locator('main .entry', { hasText: name })
const figure = (page: Page, label: string) => page.locator('.figs > *', { hasText: label })
const sheet = (page: Page, name: string | RegExp) => page.getByRole('dialog', { name })

/**
 * Waits for a figure, so that no step starts before the books have loaded. The later sums rest on
 * these starting amounts.
 */
async function openBooks(page: Page, sandbox: Sandbox) {
  await openAs(page, sandbox, 'admin', address)
  await expect(figure(page, '合同应收')).toContainText('¥11万')
}
/**
 * The name must fit one entry alone, as Playwright refuses to click a locator that matches
 * several.
 */
async function openSheet(page: Page, name: string) {
  await card(page, name).getByRole('button').click()
  await said(page, '收付款流水')
}
/**
 * Reads the record past the page, so it tells what was stored rather than what is displayed.
 */
const stored = async (sandbox: Sandbox, id: number) =>
  (await sandbox.colleague(`${api}/info/${id}`)).activitySettle

test('the books add up, and several invoices are registered together', async ({ page, sandbox }) => {
  await openBooks(page, sandbox)
  for (const [label, yuan] of Object.entries({ 实际到账: '¥8万', 成本支出: '¥6万', 含税预估利润: '¥2.5万' }))
    await expect(figure(page, label)).toContainText(yuan)
  await said(page, '回款率 72%')
  await press(page, '筛选')
  await press(page, '未结清')
  await expect(page.locator('main .entry')).toHaveCount(3)
  await press(page, '全部结清')

  await press(page, '批量开票/收票')
  for (const name of ['主会场冠名', '卫星会协议款', '服务费']) await card(page, name).click()
  // Neither of the next two may join: one runs in the other direction, the other is fully invoiced
  // or void. The total of ¥80,000.00 shows that the three chosen before stay as they were.
  await card(page, '舞台搭建').click()
  await said(page, '批量操作仅支持同方向结算单（当前已选收入开票）')
  await card(page, '展位款').click()
  await said(page, '该结算单已全额开票或已作废，不可参与批量开票')
  await said(page, '可开合计 ¥80,000.00')
  await press(page, '去批量开票')

  // A colleague gives one of the invoices first
  await sandbox.colleague(`${api}/invoice`, { id: 5001, price: 10_000, invoiceType: 1, taxRate: 6 })
  // The form was filled before the colleague's 10,000, so this confirmation must end in a message.
  // The empty log below proves that nothing was sent.
  await press(page, /^确认批量开票/)
  await press(page, '确定')
  await said(page, '结算单已有变动，请核对后再操作')
  await said(page, '可开余额 ¥20,000.00')
  expect(await sandbox.log('batchInvoice')).toEqual([])
  // The first sheet had 30,000 open and now has 20,000. With the 50,000 of the other two that
  // makes the 70,000 on the button.
  await page.getByLabel('本次金额').first().fill('20000')
  await press(page, /^确认批量开票 \(¥70,000.00\)/)
  await press(page, '确定')
  await said(page, '已登记 3 笔发票')
  await expect(figure(page, '含税预估利润')).toContainText('¥2.2万')
})

test('a receipt whose reply is lost counts once', async ({ page, sandbox }) => {
  await openBooks(page, sandbox)
  await openSheet(page, '卫星会协议款')
  await press(page, '登记收款')
  await page.getByLabel('本次金额').fill('12000')
  // `lose` lets the request take effect and withholds the reply. So the sheet shows 30,000 −
  // 12,000 = 18,000 open, and the receipts rise from 8万 to 9.2万.
  await sandbox.set('fault', { path: `${api}/pay`, lose: true })
  await press(page, '确认登记')
  await said(page, /确认为「卫星会协议款」登记收款 ¥12,000.00？\s*银行账户：云杉医学会基本户/)
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(sheet(page, '登记收款核销')).toBeHidden()
  await expect(sheet(page, '卫星会协议款')).toContainText('18,000.00')
  await said(page, '收付款流水 (1)')
  await expect(figure(page, '实际到账')).toContainText('¥9.2万')

  // What the next one begins with is old by now
  await press(page, '登记收款')
  await sandbox.colleague(`${api}/pay`, { id: 5002, price: 18_000 })
  await press(page, '确认登记')
  await press(page, '确定')
  await said(page, '结算单已有变动，请核对后再操作')
  await expect(page.getByLabel('本次金额')).toHaveValue('') // nothing is left: a second press registers nothing
  // One is the receipt whose reply was lost, the other the colleague's. The stale second attempt
  // sent none.
  expect(await sandbox.log(`${api}/pay`)).toHaveLength(2)
})

test('an edit leaves what colleagues registered meanwhile', async ({ page, sandbox }) => {
  await openBooks(page, sandbox)
  // Kept for two uses: its price is typed back in later, and its other fields must come through
  // the edit unchanged.
  const before = await stored(sandbox, 5006)
  await openSheet(page, '舞台搭建')
  await press(page, '编辑结算单')
  await expect(page.getByLabel('摘要名称')).toHaveValue('舞台搭建')
  await page.getByLabel('摘要名称').fill('舞台与灯光')
  await page.getByLabel('应付金额').fill('21000')
  await sandbox.colleague(`${api}/pay`, { id: 5006, price: 15_000 })
  await sandbox.colleague(`${api}/update`, { id: 5006, price: 22_000 })
  // The form says 21,000 and the colleague has stored 22,000, so the save is held back instead of
  // overwriting what the user hasn't seen.
  await press(page, '保存修改')
  await said(page, '结算金额已变为「¥22,000.00」，请核对后再保存')
  await page.getByLabel('应付金额').fill(String(before.price))
  await press(page, '保存修改')
  await said(page, '结算单已更新')
  // The name comes from the form, while the 20,000 includes the colleague's 15,000, paid with the
  // form open.
  const changed = { name: '舞台与灯光', arrivePrice: 20_000, priceStatus: 2 }
  // Compared as text, so 20000 and '20000' count as equal. `arrayContaining` lets the stored
  // record have further fields.
  const textsOf = (record: object) => Object.entries(record).map(([field, value]) => `${field}: ${value}`)
  expect(textsOf(await stored(sandbox, 5006))).toEqual(
    expect.arrayContaining(textsOf({ ...before, ...changed })),
  )

  await openSheet(page, '舞台与灯光')
  await press(page, '改客户付')
  await page.getByRole('textbox', { name: '客户付金额' }).fill('500')
  await sandbox.colleague(`${api}/onlyUpdate`, { id: 5006, clientPrice: 700 })
  await press(page, '确认修改')
  await said(page, '客户付金额已变为「¥700.00」，请核对后再保存')
})

test('a cancelled sheet is asked about; a new one is there once, though its reply was lost', async ({
  page,
  sandbox,
}) => {
  await openBooks(page, sandbox)
  await openSheet(page, '展位款')
  await press(page, '编辑结算单')
  await expect(page.getByLabel('摘要名称')).toHaveValue('展位款')
  await press(page, '保存修改')
  await said(page, '该单当前为「已取消」，保存后状态将重新计算，确认继续？')
  await press(page, '取消')
  await press(page, '取消')
  expect(await sandbox.log(`${api}/update`)).toEqual([])

  await press(page, '新增结算单')
  await press(page, '服务费')
  await page.getByLabel('应收金额').fill('800')
  await page.getByLabel('摘要名称').fill('会务服务')
  await sandbox.set('fault', { path: `${api}/save`, lose: true })
  await press(page, '确认新增')
  await said(page, '网络中断，结果未确认')
  // Pressed again with the same entries, since the lost reply left the outcome open. One card at
  // the end means that two presses made one sheet.
  await press(page, '确认新增')
  await said(page, '结算单已更新')
  await expect(card(page, '会务服务')).toHaveCount(1)
})

test('closed books take nothing, also when a colleague closed them a moment ago', async ({
  page,
  sandbox,
}) => {
  await openBooks(page, sandbox)
  await openSheet(page, '舞台搭建')
  // The sheet is already open, so the page still offers to delete it. The closing must be noticed
  // between the press and the request.
  await sandbox.colleague('/activity/commission/lock-settlement/1001', {})
  await press(page, '删除结算单')
  await press(page, '确定')
  await said(page, '本场会议已结题封账，删除结算单已锁定，请先解除封账后再操作')
  expect(await sandbox.log(`${api}/delete`)).toEqual([])
  await expect(page.getByRole('button', { name: '登记付款' })).toBeDisabled()
  await press(page, '关闭')
  await said(page, '本场已结题封账，全部结算与提成写操作已锁定')
  await expect(page.getByRole('button', { name: '新增结算单' })).toBeDisabled()
  await press(page, '解除封账')
  await press(page, '确认解除封账')
  await said(page, '请填写解除封账原因')
  await page.getByLabel('解除封账原因').fill('补录尾款发票')
  await press(page, '确认解除封账')
  await said(page, '解除封账原因：「补录尾款发票」。确认恢复本场结算台账可编辑状态？')
  await press(page, '确定')
  await expect(page.getByRole('button', { name: '新增结算单' })).toBeEnabled()

  // When the lock can't be read, no payment may be sent on a guess. Several failures in a row keep
  // a repeated read from getting through.
  await sandbox.set('fault', { path: 'settlement-lock-status', drop: true, times: 9 })
  await openSheet(page, '舞台搭建')
  await press(page, '登记付款')
  await press(page, '确认登记')
  await press(page, '确定')
  await said(page, '封账状态读取失败，请重试')
  expect(await sandbox.log(`${api}/pay`)).toEqual([])
})

test('each client gets a letter about its own debt', async ({ page, sandbox }) => {
  await openBooks(page, sandbox)
  await press(page, '工具')
  await press(page, '对账函')
  // With .00 right after 300, this text can't be found within the ¥30000.00 of the other client.
  await said(page, '待结应付尾款：¥300.00')
  await press(page, '临江生物')
  await said(page, '待结应付尾款：¥30000.00')

  await press(page, '关闭')
  // Without a client the 30,000 of this sheet belongs to nobody's letter, so it has to be named
  // apart.
  await sandbox.colleague(`${api}/update`, { id: 5002, clientId: null })
  await press(page, '工具')
  await press(page, '对账函')
  await said(page, '含 1 笔未填客户单位的结算单，应收 ¥30,000.00，请核对')
})
