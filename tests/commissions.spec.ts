/*
 * Settles the commissions of activity 1001 on the page while a colleague changes the same records
 * by direct calls to the sandbox. The colleague's call usually falls between what the page shows
 * and the user's next confirmation, which has to notice it. Faults refuse a request or lose its
 * reply, and the sandbox's log tells what was sent. The log holds the colleague's calls too, so
 * the expected counts and positions include them.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, test, type Sandbox } from './walk.ts'

const COMMISSIONS = '/pkg-finance/activity-settle/index?activityId=1001&tab=commission'
const member = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const key = (page: Page, name: string, text: string) => member(page, name).getByRole('button', { name: text })
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)
const figures = (page: Page) => page.locator('.figs').filter({ hasText: '可计提业绩' })

/**
 * Reads the list anew at each call, so an update built on the result carries the current record.
 * An unknown name gives undefined: taking the id from it throws, but spreading it adds nothing and
 * would send a rule without an id.
 */
async function roleOf(sandbox: Sandbox, name: string) {
  const { page } = await sandbox.colleague('/activity/activityrole/list?activityId=1001&limit=99')
  return page.list.find(({ realName }: { realName: string }) => realName === name)
}
async function payAsColleague(sandbox: Sandbox, username: string) {
  const { id } = await roleOf(sandbox, username)
  // Pays a flat 100 whatever share the page has worked out, which is why ¥100.00 shows up later
  // for a member paid this way.
  const payment = { activityId: '1001', roleId: String(id), username, actualPayment: 100 }
  await sandbox.colleague('/activity/commission/pay-individual', payment)
}

test('nobody is paid twice, whoever was faster and whichever reply was lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', COMMISSIONS)
  // The last three figures belong together: 6,960 due less 2,340 paid leaves 4,620.
  await expect(figures(page)).toHaveText('¥7,800可计提业绩¥6,960应发提成¥2,340已发提成¥4,620待发提成')
  await key(page, '程亦可', '确认发放').click()
  await press(page, '确认标记发放')
  await said(page, '请填写发放备注以便财务留痕')
  await page.getByLabel('发放备注').fill('结题核发')
  await payAsColleague(sandbox, '程亦可')
  await press(page, '确认标记发放')
  await said(page, '「程亦可」的提成刚已发放，不再重复发放')
  await expect(key(page, '程亦可', '查看发放详情')).toBeVisible()

  await key(page, '沈听澜', '确认发放').click()
  await page.getByLabel('发放备注').fill('结题核发')
  await press(page, '确认标记发放')
  await press(page, '确认特批放行')
  // This time the payment comes one step later, with the last question already open, so a check
  // made only when the form is submitted would miss it.
  await payAsColleague(sandbox, '沈听澜')
  await press(page, '确认发放')
  await said(page, '「沈听澜」的提成刚已发放，不再重复发放')
  await expect(member(page, '沈听澜')).toContainText('¥100.00')

  await key(page, '纪南星', '确认发放').click()
  await page.getByLabel('发放备注').fill('结题核发')
  await press(page, '确认标记发放')
  await said(page, /质量评分尚在进行中（当前 64.0%）/)
  await press(page, '确认特批放行')
  await said(page, '确认为「纪南星」标记发放提成 ¥1,500.00？发放后该人员分成规则将锁定。')
  // The payment is made but its reply never arrives. The page may neither call it failed nor send
  // it again; it has to show the member as paid.
  await sandbox.set('fault', { path: 'pay-individual', lose: true })
  await press(page, '确认发放')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await key(page, '纪南星', '查看发放详情').click()
  await expect(page.getByRole('dialog', { name: '提成发放详情' })).toContainText('实际发放¥1,500.00')
  // Two payments by the colleague and one by the page; a repeat after the lost reply would make
  // four.
  expect(await sandbox.log('pay-individual')).toHaveLength(3)
})

test('a payment to all goes by the ratio that was read or typed, and by open books', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', COMMISSIONS)
  await page.getByLabel('本场利润计提比例').fill('35')
  // 9,100 is 35% of 26,000, the same sum of which the 7,800 of the first test is 30%. The typed
  // ratio counts before it is saved.
  await expect(figures(page)).toContainText('¥9,100')
  const payAll = async (count: number) => {
    // The count is part of the button's name, so the later call with 20 also shows that the member
    // paid meanwhile has left the batch.
    await press(page, `一键批量发放 (${count}人)`)
    await page.getByLabel('发放备注').fill('结题核发')
  }
  await payAll(21)
  // The ratio may have changed on the server, so the payment stops when the activity can't be
  // read. The fault hits once, and the second press goes on from the same form with its note still
  // there.
  await sandbox.set('fault', { path: 'activity/info/1001', refuse: '系统繁忙' })
  await press(page, '确认标记发放')
  await said(page, '系统繁忙')
  await press(page, '确认标记发放')
  await press(page, '确认特批放行')
  await said(
    page,
    /^利润分配比例 35% 尚未保存，本次按此计算。.* 21 名.*合计 ¥5,140.00，其中 19 人实发 ¥0.00？$/,
  )
  // The question named 21 people and ¥5,140.00. With one of them paid, that consent no longer
  // fits; the next round asks about 20 and ¥3,640.00, less by this member's 1,500.
  await payAsColleague(sandbox, '纪南星')
  await press(page, '确认发放')
  await said(page, '提成数据刚有变动，请核对后再发放')

  await payAll(20)
  await press(page, '确认标记发放')
  await press(page, '确认特批放行')
  await said(page, / 20 名.*合计 ¥3,640.00/)
  await sandbox.colleague('/activity/commission/lock-settlement/1001', {})
  await press(page, '确认发放')
  await said(page, '本场会议已结题封账，提成发放已锁定，请先解除封账后再操作')
  // Both rounds were stopped at the last confirmation, so no batch payment may have gone out at
  // all.
  expect(await sandbox.log('direct-pay')).toHaveLength(0)
})

test('a rule is saved without touching what its member may do', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', COMMISSIONS)
  const scheme = async (name: string) => {
    await press(page, '套用方案模板')
    await press(page, name)
  }
  await scheme('标准会务')
  await said(page, '比例超标')
  await expect(page.getByRole('button', { name: '保存全部规则' })).toBeDisabled()
  await scheme('全员平分')
  await key(page, '程亦可', '配置规则').click()
  await page.getByLabel('分成比例').fill('2')
  await press(page, '保存规则')
  await expect(member(page, '程亦可')).toContainText('比例分成 2.0%')
  await press(page, '保存全部规则')
  await said(page, '已保存 20 人提成规则')
  const saved = await sent(sandbox, 'activityrole/update')
  // One update comes from the member's own form and 20 from saving all: the rule that was saved by
  // itself is not sent again with the template.
  expect(saved).toHaveLength(21)
  // The member is found by the permissions in the update, and toEqual allows no other fields. An
  // equal split gives 0.0333 because 2,340 of the 7,800 is already paid: the other 70% goes to 21
  // people, 0.7 / 21, cut to four places.
  expect(saved.find(({ permissionMenuIds }) => String(permissionMenuIds) === '301,305')).toEqual({
    id: expect.any(Number),
    activityId: '1001',
    status: 1,
    workPlace: '',
    better: '',
    commissionType: 0,
    rate: 0.0333,
    fixedAmount: 0,
    permissionMenuIds: [301, 305],
  })

  const rule = { commissionType: 0, rate: 0.02, fixedAmount: 0 }
  await sandbox.colleague('/activity/activityrole/update', { ...(await roleOf(sandbox, '纪南星')), ...rule })
  await key(page, '纪南星', '配置规则').click()
  await press(page, '暂不参与')
  await press(page, '保存规则')
  await said(page, '「纪南星」的本场工作权限将同时停用，确认继续？')
  await sandbox.set('fault', { path: 'activityrole/permissions', refuse: '读取授权失败' })
  await press(page, '确定')
  await said(page, '读取授权失败')
  // The 21 updates from before and the colleague's one. While the member's permissions can't be
  // read nothing is sent, as the update could not carry them along.
  expect(await sandbox.log('activityrole/update')).toHaveLength(22)
  await press(page, '保存规则')
  await press(page, '确定')
  await expect(member(page, '纪南星')).toContainText('不参与 · 比例分成 2.0%')
  // Index 21 is the colleague's update and 22 the page's. Only the participation was changed in
  // the form, so the rate has to be the colleague's 0.02 and not an older one.
  expect((await sent(sandbox, 'activityrole/update'))[22]).toMatchObject({ status: 0, rate: 0.02 })

  await key(page, '程亦可', '配置规则').click()
  await page.getByLabel('分成比例').fill('3')
  // Here both sides changed the rate itself, 3% in the form against 5% on the server, so the page
  // must tell instead of choosing one.
  const theirs = { ...(await roleOf(sandbox, '程亦可')), ...rule, rate: 0.05 }
  await sandbox.colleague('/activity/activityrole/update', theirs)
  await press(page, '保存规则')
  await said(page, '分成规则已变为「比例分成 5.0%」，请核对后再保存')
})

test('a ratio or rule that a colleague has changed is told before it is written over', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', COMMISSIONS)
  const ratio = page.getByLabel('本场利润计提比例')
  await ratio.fill('35')
  await sandbox.colleague('/activity/activity/updatestatus', { id: '1001', rate: 0.25 })
  await press(page, '重新核算')
  // Saving waits until the recalculation is over. Even then the colleague's 25% has to be told
  // first, and the typed 35 stays in the field.
  await expect(page.getByRole('button', { name: '重新核算' })).toBeEnabled()
  await press(page, '保存比例')
  await said(page, '利润分配比例已变为「25%」，请核对后再保存')
  await expect(ratio).toHaveValue('35')
  const ratios = async () => (await sent(sandbox, 'updatestatus')).map(({ rate }) => rate)
  await sandbox.set('fault', { path: 'payment-logs', refuse: '系统繁忙' }) // so the page doesn't load what it has saved
  await press(page, '保存比例')
  await expect.poll(ratios).toEqual([0.25, 0.35])
  // With the reload refused, the page must remember its own 35% as the last known ratio, or this
  // save would report it as somebody else's change.
  await ratio.fill('40')
  await press(page, '保存比例')
  await expect.poll(ratios).toEqual([0.25, 0.35, 0.4])

  await press(page, '套用方案模板')
  await press(page, '全员平分')
  const theirs = { commissionType: 1, rate: 0, fixedAmount: 1800 }
  await sandbox.colleague('/activity/activityrole/update', {
    ...(await roleOf(sandbox, '纪南星')),
    ...theirs,
  })
  await press(page, '保存比例') // the page knows it by now, and shows the preview
  await expect(page.getByRole('button', { name: '保存比例' })).toBeVisible()
  await press(page, '套用方案模板')
  await press(page, '全员平分')
  await press(page, '保存全部规则')
  await said(page, '「纪南星」的分成规则已变为「固定包干 ¥1,800.00」，请核对后再操作')
  // The one update is the colleague's. The rule became known to the page before the template was
  // applied again, but the user had not been told, so the first save only tells.
  expect(await sandbox.log('activityrole/update')).toHaveLength(1)
  await sandbox.set('fault', { path: 'payment-logs', refuse: '系统繁忙' })
  await press(page, '保存全部规则')
  await said(page, '已保存 21 人提成规则')
  await press(page, '套用方案模板')
  await press(page, '固定包干')
  await press(page, '保存全部规则')
  // One update by the colleague and two full saves of 21. The second save passes without a warning
  // although the first could not be loaded back.
  await expect.poll(async () => (await sandbox.log('activityrole/update')).length).toBe(43)
})

test('whoever was paid, taken off and added again is paid once more only knowingly; so is more than there is', async ({
  page,
  sandbox,
}) => {
  const { id, mobile } = await roleOf(sandbox, '孟川')
  // Deleting and inviting again gives the member a new, unpaid role, while the 2,340 paid under
  // the old one still counts.
  await sandbox.colleague('/web/activityrole/delete', [id])
  await sandbox.colleague('/web/activityrole/batchInviteStaff', { activityId: '1001', mobiles: [mobile] })
  await openAs(page, sandbox, 'admin', COMMISSIONS)
  await press(page, '套用方案模板')
  await press(page, '全员平分')
  await expect(member(page, '孟川')).toContainText('待发放')
  const ask = async () => {
    await page.getByLabel('发放备注').fill('结题核发')
    await press(page, '确认标记发放')
    await press(page, '确认特批放行')
  }
  await key(page, '孟川', '确认发放').click()
  await ask()
  // An equal split among 22 is 1/22, cut to 0.0454, and 7,800 × 0.0454 is 354.12.
  await said(page, /^「孟川」移出本场前已发放 ¥2,340.00。确认为「孟川」标记发放提成 ¥354.12？.*锁定。$/)
  await press(page, '取消')
  await press(page, '取消')
  await press(page, '放弃')

  await press(page, '一键批量发放 (22人)')
  await ask()
  const sums = '合计 ¥7,790.64？发放后将超出利润池 ¥2,330.64。' // 22 × 354.12, and 2,340 before, out of 7,800
  await said(page, new RegExp(`^「孟川」移出本场前已发放 ¥2,340.00。确认向本场 22 名.*${sums}$`))
})

test('whoever only keeps the books sees no commissions', async ({ page, sandbox }) => {
  const rights = { moduleCodes: ['core_ops'], permCodes: ['core_ops:settle'] }
  await sandbox.set('rights', { username: 'limited', ...rights })
  await openAs(page, sandbox, 'limited', COMMISSIONS)
  // Waits for content of the page first, since the checks for absence below would also pass on a
  // page that is still empty.
  await said(page, '主会场冠名')
  await expect(page.getByRole('tab', { name: /^提成/ })).toHaveCount(0)
  expect(await sandbox.log('activityrole')).toHaveLength(0)
  expect(await sandbox.log('payment-logs')).toHaveLength(0)
})
