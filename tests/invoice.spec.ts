/*
 * Tests the invoice page of activity 1001: uploading invoices, completing titles, the collection
 * pool, the title library and the restricted view of a clerk. Most tests narrow the list to one
 * card with `find`, act on that card and read the result from the counters. Between opening a form
 * and saving it, a colleague may change the same record, or a fault may swallow the reply; the
 * checks then show what the page kept, refused or sent. Counts such as 26, 35 and 34 carry on from
 * step to step, so the order of steps matters.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'
import type { Page } from '@playwright/test'

const invoices = '/pkg-finance/invoice/index?activityId=1001'
const card = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
/**
 * Unlike the helper for cards, this one asserts. The pattern is anchored at the start, so a count
 * of 4 isn't satisfied by 14.
 */
const figure = (page: Page, name: string, count: number | string) =>
  expect(page.getByRole('button', { name: new RegExp(`^${count}\\s*${name}$`) })).toBeVisible()
async function find(page: Page, text: string) {
  await page.getByPlaceholder(/^搜索/).fill(text)
  await page.waitForTimeout(50) // any sooner after the last one, it would pass for a hand scanner's
  await page.keyboard.press('Enter')
  // Waiting for exactly one card shows that the search has taken effect. It therefore works only
  // with a text that fits a single record.
  await expect(page.getByRole('article')).toHaveCount(1)
}
/**
 * Takes the promise of a log and returns the body of its last entry. An empty log makes it throw,
 * which fails the test.
 */
const bodyOf = async (log: Promise<{ body: object }[]>) => (await log).at(-1)!.body
const invoice = { name: '发票.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') }

test('an invoice reaches its attendee, though the reply is lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', invoices)
  for (const [name, count] of Object.entries({ 需开票: 12, 待开票: 8, 已上传PDF: 4, 其中专票: 3 }))
    await figure(page, name, count)
  await find(page, '唐嘉木')
  await expect(card(page, '唐嘉木')).toContainText('关联收集池')
  await find(page, '宋时雨')
  await expect(card(page, '宋时雨')).toContainText('未填写发票抬头')
  await press(page, '清空')

  await tab(page, '待开票')
  await expect(page.getByRole('article')).toHaveCount(8)
  // The listener has to stand before the press that opens the chooser, and it answers one chooser
  // only.
  page.once('filechooser', (chooser) => chooser.setFiles(invoice))
  await sandbox.set('fault', { path: 'uploadInvoice', lose: true })
  await card(page, '许文博').getByRole('button', { name: '上传电子票' }).click()
  await expect(page.getByRole('dialog')).toContainText('许文博')
  await press(page, /上传本地/)
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The tab lists those still waiting, so the card leaves it once the upload is known to have
  // arrived. That also raises the uploaded ones from 4 to 5, while the special ones stay at 3.
  await expect(card(page, '许文博')).toBeHidden()
  await figure(page, '已上传PDF', 5)
  await figure(page, '其中专票', 3)
})

test('a missing title comes out of the library; only what is new is sent', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', invoices)
  await find(page, '宋时雨')
  await card(page, '宋时雨').getByRole('button', { name: '补录' }).click()
  await press(page, '增值税专用发票')
  const title = page.getByPlaceholder('请输入单位/个人发票抬头')
  await title.fill('云杉市第一')
  await press(page, /^云杉市第一人民医院/)
  await expect(page.getByLabel('银行账户')).not.toHaveValue('')
  await title.fill('中医院')
  await press(page, '抬头库联想秒填')
  await press(page, /^云杉市中医院/)
  // The second title has no bank account, so the one filled in by the first must go. Otherwise the
  // account of one hospital would be saved under the name of another.
  await expect(page.getByLabel('银行账户')).toHaveValue('')

  // Name and number are those on the badge
  await page.getByLabel('收票人 / 联系人').fill('宋时雨')
  await page.getByLabel('联系手机号').fill('13700000099')
  // The colleague changes the remark and the title while the form is open. Only the title clashes
  // with what was edited here: saving stops on it, while the remark is simply kept.
  await sandbox.colleague('/activity/activityuser/update', {
    id: 5007,
    invoiceRemark: '月底前',
    invoiceName: '海岬医院',
    invoiceCode: 'HJ1',
  })
  await press(page, '保存修改')
  await press(page, '确定')
  await said(page, '开票资料已有变动，现为「海岬医院 HJ1」，请核对后再保存')
  await press(page, '保存修改')
  await said(page, '参会人姓名和手机号将同时改为「宋时雨 13700000099」，确认继续？')
  await press(page, '确定')
  await said(page, '开票抬头已保存')
  await expect(card(page, '宋时雨')).toContainText('月底前')
  // toEqual allows no further fields. The mobile is sent because it changed; the guest's name,
  // typed as it already was, and the colleague's remark are absent, so the save can't overwrite
  // them.
  expect(await bodyOf(sandbox.log('activityuser/update'))).toEqual({
    id: '5007',
    activityId: '1001',
    mobile: '13700000099',
    invoiceNature: '增值税专用发票',
    invoiceName: '云杉市中医院',
    invoiceCode: '12330100YS1001022X',
  })
})

test('the pool is corrected over what attendees have changed, and filled from registrations', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${invoices}&tab=collect`)
  await figure(page, '总登记', 26)
  await card(page, '纪明朗').getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('开票内容').fill('会务费')
  const { page: pool } = await sandbox.colleague('/activity/activityinvoicecollect/list?activityId=1001')
  const { id } = pool.list.find(({ contact }: { contact: string }) => contact === '纪明朗')
  // The colleague touches the title, the form only the content. As the two don't overlap, saving
  // goes through at once and both changes remain.
  await sandbox.colleague('/activity/activityinvoicecollect/update', { id, invoiceName: '青禾县中心医院' })
  await press(page, '保存修改')
  await said(page, '开票资料已保存')
  await expect(card(page, '纪明朗')).toContainText('青禾县中心医院')
  await expect(card(page, '纪明朗')).toContainText('会务费')

  await press(page, '从报名表同步')
  await press(page, '立即同步')
  await said(page, '同步完成：新增 9 · 补全 0 · 跳过 1')
  // 26 registered plus 9 new ones make 35; the one that was skipped adds nothing. The deletion
  // below brings it to 34.
  await figure(page, '总登记', 35)

  await find(page, '纪明朗')
  await press(page, '更多')
  await press(page, '删除')
  // The question names the title that the colleague entered, not the one the form was opened with.
  await said(page, '确定要删除「青禾县中心医院」的独立收集记录吗？删除后无法恢复。')
  await press(page, '确认删除')
  await figure(page, '总登记', 34)
})

test('a title is kept once, though its reply is lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${invoices}&tab=titles`)
  await press(page, '新增抬头')
  await page.getByPlaceholder('请输入企业/医院/协会完整发票抬头').fill('海棠药业')
  await press(page, '保存抬头')
  await said(page, '请输入纳税人识别码（税号）')
  await page.getByLabel('纳税人识别码（税号）').fill('91330100HT')
  await sandbox.set('fault', { path: 'invoice/save', lose: true })
  await press(page, '保存抬头')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The first save had arrived although its reply was lost. Saving again must close the dialog
  // without creating a second entry, which the single card confirms.
  await press(page, '保存抬头')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(card(page, '海棠药业')).toHaveCount(1)
  await said(page, '常用发票抬头库 · 共 25 条')
  await card(page, '海棠药业').getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('开户银行').fill('临江银行')
  await press(page, '保存抬头')
  await said(page, '常用抬头已更新')
  await expect(card(page, '海棠药业')).toContainText('临江银行')
})

test('a clerk for registrations looks titles up', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'limited', '/pages/hub/index?activityId=1001')
  await expect(page.getByRole('button', { name: /支付流水|财务对账|本场结算|操作日志/ })).toHaveCount(0)
  await press(page, '发票管理')
  await tab(page, /抬头库/)
  await said(page, '当前账号为抬头检索模式')
  await said(page, '请输入单位/医院名称关键词查询发票抬头')
  await page.getByPlaceholder('搜索公司/医院发票抬头、税号或开户行').fill('中医院')
  await press(page, '搜索')
  await said(page, '全库联想匹配到 1 条抬头')
  // The clerk's search has found its title without a request to these paths, so it must be served
  // from elsewhere.
  expect(await sandbox.log('/invoice/invoice/')).toEqual([])
  await expect(page.getByRole('button', { name: /^(编辑|删除|新增抬头)$/ })).toHaveCount(0)
})
