/*
 * Plays an editor of the service fee page against data that moves underneath it, and checks both
 * the text shown and the requests sent. Each test opens the page with openAs and then mixes
 * presses on it with calls on the sandbox: colleague changes records from outside the page, set
 * plants a fault or alters rights, and log gives back the requests received. Order carries the
 * meaning, since a colleague's change has to land after the page has read its figures and before
 * the confirming press. Moved elsewhere, the same lines would no longer test stale data.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const FEES = '/pkg-stage-academic/service-fee/index?activityId=1001'
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const sheet = (page: Page, name: string | RegExp) => page.getByRole('dialog', { name })
/**
 * The log holds a colleague's calls as well as the page's, so an index into this list has to count
 * both.
 */
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)
const change = (sandbox: Sandbox, id: number, fields: object) =>
  sandbox.colleague('/activity/activityguest/update', { id, activityId: '1001', ...fields })

test('those who have signed are paid, by what is true now', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', FEES)
  await expect(page.getByRole('tab', { name: '劳务台账 (32)' })).toBeVisible()
  await press(page, '批量')
  await press(page, '全选当前')
  await press(page, '批量核发')
  const pay = (what: string) => page.getByRole('button', { name: `确认标记 ${what}` }).click()

  // A fault without times is used up by one request. The first press therefore stops at the
  // refused list, and the same press further down gets through.
  await sandbox.set('fault', { path: 'activityguest/list', refuse: '系统繁忙' })
  await pay('2 人已打款（¥3,500.00）')
  await said(page, '系统繁忙')
  // The button still promises 2 people and ¥3,500, but the question must count afresh: without
  // this guest's ¥500, one person and ¥3,000 remain.
  await change(sandbox, 40022, { payStatus: 3 })
  await pay('2 人已打款（¥3,500.00）')
  await said(page, '即将把 1 位已签字专家「陈一诺」标记为已打款，合计 ¥3,000.00，确认执行？')
  // Changed back while the question is open, so the answer given next belongs to outdated numbers
  // and must pay nobody.
  await change(sandbox, 40022, { payStatus: 2 })
  await press(page, '确定')
  await said(page, '专家劳务刚有更新，请核对后再操作')
  expect(await sandbox.log('updatePayStatus')).toHaveLength(0)

  // Nobody is ticked again, so the selection has to outlive both the refusal and the outdated
  // question.
  await pay('2 人已打款（¥3,500.00）')
  await press(page, '确定')
  await said(page, '已更新 2 人为已打款')
  await expect(page.getByRole('button', { name: '待打款' })).toContainText('¥2,500')
  expect(await sent(sandbox, 'updatePayStatus')).toEqual([{ ids: ['40001', '40022'], payStatus: 1 }])
})

test('an amount is never added twice, and a search hides nobody who is ticked', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', FEES)
  await press(page, '批量')
  await card(page, '方思齐').getByRole('checkbox').check()
  await page.getByRole('search').getByRole('textbox').fill('孟子涵')
  await page.keyboard.press('Enter')
  // The first guest ticked is now filtered out of sight, yet the sheet below must still count and
  // name both.
  await expect(page.getByRole('article')).toHaveCount(1)
  await card(page, '孟子涵').getByRole('checkbox').check()
  await press(page, '批量设费')
  await expect(sheet(page, '批量设定劳务费（2 人）')).toContainText('「方思齐、孟子涵」')
  await press(page, '确认设定劳务费')
  await said(page, '请输入有效的非负劳务金额')

  await press(page, '在原金额上累加')
  await page.getByLabel('劳务金额').fill('200')
  // With lose the sandbox carries the request out and only the reply goes missing. The card then
  // shows ¥1,200, which is 1,000 plus 200 added once. The sheet has to close, because another
  // press in this mode would make it 1,400.
  await sandbox.set('fault', { path: 'batchSetServiceFee', lose: true })
  await press(page, '确认设定劳务费')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(sheet(page, '批量设定劳务费（2 人）')).toBeHidden()
  await expect(card(page, '孟子涵')).toContainText('¥1,200.00')
  expect(await sent(sandbox, 'batchSetServiceFee')).toMatchObject([
    { guestIds: ['40011', '40020'], serviceFee: 200, mode: 'add' },
  ])

  await press(page, /^完成$/)
  await card(page, '孟子涵').getByRole('button', { name: '···' }).click()
  await press(page, /^调整劳务费金额/)
  await expect(page.getByLabel('劳务金额')).toHaveValue('1200')
  // Switching to adding must empty the field: the prefilled 1200 is the whole present fee, and
  // adding it would double the amount to 2,400.
  await press(page, '在原金额上累加')
  await expect(page.getByLabel('劳务金额')).toHaveValue('')
})

test('an old amount is not written back over what a colleague has set', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', FEES)
  await card(page, '孟子涵').getByRole('button', { name: '···' }).click()
  await press(page, /^调整劳务费金额/)
  // Set after the sheet has read the old fee. Only the remark is edited below, but the save
  // carries the amount too and would undo these 3,000.
  const theirs = { activityId: '1001', guestIds: ['40020'], mode: 'overwrite', serviceFee: 3000 }
  await sandbox.colleague('/activity/activityguest/batchSetServiceFee', theirs)
  await page.getByLabel('调整备注').fill('主旨报告')
  await press(page, '确认设定劳务费')
  await said(page, '劳务金额已变为「¥3,000.00」，请核对后再保存')
  await expect(page.getByLabel('劳务金额')).toHaveValue('3000')
  await press(page, '确认设定劳务费')
  await said(page, '已更新 1 人劳务费')
  // Index 0 is the colleague's own write, index 1 the page's.
  expect((await sent(sandbox, 'batchSetServiceFee'))[1]).toMatchObject({
    serviceFee: 3000,
    remark: '主旨报告',
  })

  // Whoever may not read the record sets it all the same
  await sandbox.set('fault', { path: 'activityguest/info', refuse: '无权限', times: 9 })
  await card(page, '孟子涵').getByRole('button', { name: '···' }).click()
  await press(page, /^调整劳务费金额/)
  // Typed with currency sign and thousands comma, which the page has to read as 2500.
  await page.getByLabel('劳务金额').fill('¥2,500.00')
  await press(page, '确认设定劳务费')
  await expect(card(page, '孟子涵')).toContainText('¥2,500.00')
})

test('the tools say how many they have filled in, and lead to all wrong documents', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', FEES)
  // The search is left standing on purpose: the list of wrong documents can show another guest at
  // the end only if this filter is dropped on the way.
  await page.getByRole('search').getByRole('textbox').fill('方思齐')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('article')).toHaveCount(1)
  await tab(page, 'AI 巡检与规则')
  const json = { code: 200, result: { updatedCount: 3 } } // as some backends count
  // Answered here, so the sandbox never sees the request. The count sits under result, and the
  // page has to find the 3 there.
  await page.route('**/batchFillFromArchive', (route) => route.fulfill({ json }))
  await press(page, '立即补齐')
  await press(page, '确定')
  await said(page, '成功补齐 3 位专家')
  await press(page, '知道了')
  await press(page, '看异常名单')
  await expect(card(page, '孟子涵')).toBeVisible()
})

test('a new rule is looked at before any fee changes; the question counts anew', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${FEES}&tab=tools`)
  // Planted before the sheet opens, so there are no rules to show and the save button must be
  // absent until they are loaded again.
  await sandbox.set('fault', { path: 'venueFeeRules', refuse: '系统繁忙' })
  await press(page, /会场 6 角色差异化设费/)
  const rules = sheet(page, '会场 6 角色设费与预览重算')
  await expect(rules.getByRole('button', { name: '仅保存规则' })).toHaveCount(0)
  await press(page, '重新加载')
  await press(page, '影像分会场')
  await page.getByLabel('讲题讲者').fill('1500')
  await press(page, '预览重算差异')
  await expect(rules).toContainText(/原总额¥4,500.00新总额¥5,000.00/)
  // Changed after the preview, so the button still speaks of 1 person while the question, counted
  // with the new rate, speaks of 2.
  await page.getByLabel('讲题主持').fill('600')
  await press(page, '确认保存规则并重算 1 位专家')
  await said(page, '正在安全重算...')
  await said(page, /重算 2 位专家劳务费/)
  await press(page, '取消')
  // The default rules are read and sent back as they were, so the colleague's write differs in one
  // hall's rate alone.
  const { defaultRules } = await sandbox.colleague(`/activity/activityguest/venueFeeRules/1001`)
  await sandbox.colleague('/activity/activityguest/venueFeeRules/1001', {
    defaultRules,
    venueFeeRules: { 10012: { scheduleGuest: 1800 } },
  })
  await press(page, /^确认保存规则并重算/)
  await said(page, '「影像分会场」讲题讲者费率已变为「¥1,800.00」，请核对后再保存')
  await press(page, '仅保存规则')
  await said(page, '费率规则已保存（未重算）')

  // The read behind the save fails: what was saved here is no colleague's news
  let calls = ''
  // Lets requests through and notes their methods until the last one noted is a POST, then fails
  // the next one and notes " lost". That mark ends the condition, so exactly one read fails after
  // each save: GET, POST, lost, GET.
  await page.route('**/venueFeeRules/1001', (route) => {
    const isLost = calls.endsWith('POST')
    calls += isLost ? ' lost' : route.request().method()
    return isLost ? route.fulfill({ json: { code: 500, msg: '系统繁忙' } }) : route.continue()
  })
  await page.getByLabel('讲题讲者').fill('1600')
  await press(page, '仅保存规则')
  // Without this wait the next rate could be typed before the failing read has happened.
  await expect.poll(() => calls).toContain('lost')
  await page.getByLabel('讲题讲者').fill('1500')
  await press(page, /^确认保存规则并重算/)
  await said(page, /重算 2 位专家劳务费/)
  await press(page, '取消')
  expect(await sandbox.log('applyServiceFeeRebuild')).toHaveLength(0)
  // The question was cancelled, so the total is asked of the backend itself and not read off the
  // page.
  const { totalAmount } = (
    await sandbox.colleague('/activity/activityguest/serviceFeeSummary?activityId=1001')
  ).summary
  expect(totalAmount).toBe(22_000)
})

test('bank cards and taxes stay closed where a conference is open to everybody', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('rights', { username: 'limited', authMode: 'LEGACY', permissions: [] })
  await openAs(page, sandbox, 'limited', FEES)
  await said(page, '无劳务与财税查看权限')
  // Hiding the figures is not enough: without the right, the guests may not even be requested.
  expect(await sandbox.log('activityguest')).toHaveLength(0)
  const permissions = ['activity:activityguest:servicefee']
  await sandbox.set('rights', { username: 'limited', authMode: 'LEGACY', permissions })
  await press(page, '刷新权限')
  await expect(card(page, '陈一诺')).toContainText('卡尾号 1001')
})
