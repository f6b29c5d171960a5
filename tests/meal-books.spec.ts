/*
 * Walks through the planning side of meal tickets: meals are set up, issued, copied and deleted,
 * tickets are voided and given anew, and the caterer's bill is drawn up. The cases start on a tab
 * of the same conference page and follow counts and amounts from one view to the next. Refused,
 * lost or slow requests are arranged just before the press they should meet. The request log then
 * shows what was really sent, including prices, times and the number of attempts.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, scan, tab, test } from './walk.ts'

/**
 * The tab in the address decides which view opens first. The parameter hides the imported helper
 * of the same name inside this function.
 */
const books = (tab: string) => `/pkg-onsite/meal-ticket/index?activityId=1001&tab=${tab}`
const card = (page: Page, name: string | RegExp) => page.locator('.entry', { hasText: name })
/** A quicker one at the same place counts as a slip. */
const nextTap = (page: Page) => page.waitForTimeout(300)
const write = '/activity/activitymealticket/'

test('a meal is planned, issued, copied to the next day and deleted', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', books('rules'))
  await press(page, '新建餐次')
  await press(page, '晚餐')
  await page.getByLabel('餐标单价').fill('68.5')
  await press(page, '保存并发放')
  await said(page, '保存成功，新增发放 45 张')
  // This is looked up again at each use. Once the copy exists too, it still has to mean the upper
  // of the two, which the name in the delete question confirms.
  const dinner = card(page, / 晚餐/).first()
  await expect(dinner).toContainText('晚餐 · 按报名人 · 手动发放 · 需签到 · ¥68.50/人')
  await expect(dinner).toContainText('已核销 0 / 45 次')

  // The name was filled in by the form, so it is read from the card for the comparisons further
  // down.
  const name = await dinner.locator('.who span').first().innerText()
  await dinner.getByRole('button', { name: '次日复制' }).click()
  // Waiting for a different name makes sure that the copy's form is filled before it is saved.
  await expect(page.getByLabel('餐票名称')).not.toHaveValue(name)
  await press(page, '仅保存')
  await said(page, '餐次创建成功')
  const [first, copy] = (await sandbox.log(`${write}save`)).map(({ body }) => body as { startTime: string })
  // The copy starts exactly 24 hours after the first meal, counted in milliseconds.
  expect(Date.parse(copy!.startTime) - Date.parse(first!.startTime)).toBe(24 * 3600_000)

  await dinner.getByRole('switch').click()
  await said(page, '已停用餐次')
  await expect(dinner).toContainText('已停用')
  await dinner.getByRole('button', { name: '台账' }).click()
  await said(page, '餐票台账（共 45 张）')
  await tab(page, '餐次发券')
  await dinner.getByRole('button', { name: '删除' }).click()
  await expect(page.getByText(`确定删除「${name}」？将同步级联删除已发放的 45 张餐票`)).toBeVisible()
  await press(page, '确认删除')
  await expect(page.getByText(name, { exact: true })).toBeHidden()
  await tab(page, '餐票台账')
  await said(page, '餐票台账（共 113 张）') // its filter went with the meal
})

test('an edit begins with the rule as it is, and keeps its window', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', books('rules'))
  const tea = card(page, '会期茶歇')
  await expect(tea).toBeVisible()
  // The form reads the rule again before editing. While that read has failed, saving stays
  // disabled, so nothing half-loaded can overwrite the rule.
  await sandbox.set('fault', { path: '/info/', refuse: '餐次不存在' })
  await tea.getByRole('button', { name: '编辑' }).click()
  await said(page, '餐次加载失败，请重试')
  await expect(page.getByRole('button', { name: '仅保存' })).toBeDisabled()
  await press(page, '重新加载')
  await page.getByLabel('餐标单价').fill('-1')
  await press(page, '仅保存')
  await said(page, '餐标单价不能为负数')
  await page.getByLabel('餐标单价').fill('30')
  await page.getByLabel('备注说明').fill('清真另备')
  await sandbox.set('fault', { path: '/update', refuse: '当前餐次已锁定' })
  await press(page, '仅保存')
  await said(page, '当前餐次已锁定')
  // The refused request still stands in the log. Its body is a complete rule, which the colleague
  // sends with just the price and the remark changed.
  const [refused] = await sandbox.log(`${write}update`)
  await sandbox.colleague(`${write}update`, {
    ...(refused!.body as object),
    unitPrice: 28,
    remark: '素食三份',
  })
  await press(page, '仅保存')
  await said(page, '餐标单价已变为「¥28.00」；备注说明已变为「素食三份」，请核对后再保存')
  // The first press only reported both changes. The second one, made with them in view, saves the
  // typed ¥30.
  await press(page, '仅保存')
  await expect(tea).toContainText('¥30.00/人')
  // The meal's time window wasn't touched and must come through the edit unchanged.
  await expect(tea).toContainText(/00:00 ~ .* 23:59/)
})

test('general codes are made up to the new stock', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', books('rules'))
  await card(page, '工作餐券').getByRole('button', { name: '生成券码' }).click()
  // The form suggests 70. "+50张" replaces that figure instead of adding to it: 50 new codes and
  // the 30 already made give a stock of 80.
  await expect(page.getByLabel('本次新增生成张数')).toHaveValue('70')
  await press(page, '+50张')
  await said(page, '总库存同步为 80 张')
  await press(page, '确认生成')
  await said(page, '已生成 50 张通用券码')
  await expect(card(page, '工作餐券')).toContainText('已发 80 张 · 库存 80 张')
})

test('many days are planned at once; what exists is left out', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: '/activity/activity/info/', refuse: '服务繁忙' })
  const asked = () => page.waitForResponse(/\/activity\/activity\/info\//)
  // The wait for the response must begin before the page is opened, or a quick answer would be
  // missed. This first read is refused; the refresh below makes the one that succeeds.
  await Promise.all([asked(), openAs(page, sandbox, 'admin', books('rules'))])
  await Promise.all([asked(), press(page, '刷新')]) // the conference's days
  await press(page, '按会期快捷建券')
  await page.getByLabel('统一用餐地点').fill('B1 食堂')
  // Going back with a form begun asks first, and staying keeps what was filled in.
  await page.goBack()
  await press(page, '继续填写')
  // A price with a unit behind it is turned down before anything is sent, while "¥68.00" is
  // understood as 68.
  await page.getByLabel('统一餐标').fill('35元')
  await press(page, '生成 4 个餐次并立即发券')
  await said(page, '餐标单价须为大于等于 0 的金额')
  await page.getByLabel('统一餐标').fill('¥68.00')
  await sandbox.set('fault', { path: '/save', refuse: '保存失败' })
  await press(page, '生成 4 个餐次并立即发券')
  // One of the four saves is refused. The other three bring 45 tickets each, which makes 135.
  await said(page, '已建 3 餐次并新增发券 135 张，1 项失败')
  const prices = (await sandbox.log('/save')).map(({ body }) => body['unitPrice'])
  // Exactly four requests: the refused one is among them, and the attempt with the bad price sent
  // none.
  expect(prices).toEqual([68, 68, 68, 68])

  await press(page, '按会期快捷建券')
  // The days just planned now count as existing, so one meal is left to make.
  await said(page, '自动跳过 5 个已存在')
  await page.getByRole('switch', { name: '创建后立即发放' }).click()
  await sandbox.set('fault', { path: '/save', lose: true })
  await press(page, '仅生成 1 个餐次')
  await said(page, '网络中断，结果未确认')
  // The reply was lost, so the outcome is read from the list and its count instead of being
  // guessed.
  await said(page, '餐次配置（9）')
})

test('tickets are found, voided together, and given anew', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', books('rules'))
  await card(page, '今日午餐').getByRole('button', { name: '台账' }).click()
  await said(page, '餐票台账（共 39 张）')
  await press(page, '批量作废')
  await page.getByText('陈一诺').click()
  await page.getByText('林知远').click()
  await press(page, '作废(2)')
  await said(page, '2 张未使用餐票「陈一诺、林知远」')
  // The confirming button comes up where the last tap was, so without the pause this tap would be
  // ignored as a slip.
  await nextTap(page)
  await press(page, '确认作废')
  await said(page, '已作废 2 张餐票')

  await tab(page, '已作废')
  await said(page, '餐票台账（共 3 张）')
  await card(page, '陈一诺').getByRole('button', { name: '激活重发新码' }).click()
  await press(page, '激活换发新码')
  await said(page, '已为 陈一诺 换发新码')
  // Of the three voided tickets one has been replaced, and the filter for voided ones now shows
  // two.
  await said(page, '餐票台账（共 2 张）')

  await nextTap(page)
  await press(page, '批量补发 / 特批')
  const guests = page.getByRole('dialog', { name: '批量补发' })
  await guests.getByText('林知远').click()
  await guests.getByRole('switch').click()
  // The list is asked for again after the switch, so the latest request is polled until it carries
  // the new setting.
  await expect
    .poll(async () => (await sandbox.log('reissueCandidates')).at(-1)?.query.ignoreChannel)
    .toBe('true')
  await guests.getByText('周可心').click()
  await expect(guests).toContainText('已选 2 人')
  await guests.getByRole('switch').click()
  // Turning the switch off drops 周可心, who was ticked under it. The next tap therefore ticks her
  // again, and the count returns to 2; had she still been ticked, it would have removed her.
  await expect(guests).toContainText('已选 1 人')
  await guests.getByText('周可心').click()
  await press(page, '确认补发 / 重发（2 人）')
  await press(page, '确认补发')
  // The one reactivated is 林知远, whose ticket was voided above.
  await said(page, '成功补发 2 人（含重发激活 1 人）')
})

test('the caterer is paid for what was eaten', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', books('settlement'))
  const total = (amount: string) => expect(page.getByText(amount, { exact: true })).toBeVisible()
  await total('¥2,121.50')
  await press(page, '未设餐标 · 去设置')
  await page.getByLabel('餐标单价').fill('10')
  await press(page, '仅保存')
  // The total rises by ¥50, which is five meals eaten at the new price of ¥10.
  await total('¥2,171.50')

  await sandbox.set('fault', { path: '/settlement', times: 2, drop: true })
  await press(page, '刷新对账')
  await said(page, /刷新失败，当前为 \d\d:\d\d 的数据/)
  // A failed refresh keeps the last good amounts and says from when they are.
  await total('¥2,171.50')
  await press(page, '重试')
  await expect(page.getByText('刷新失败')).toBeHidden()

  await press(page, '今日午餐')
  // The wait is started before the click and awaited later, so the download can't slip by
  // unnoticed.
  const file = page.waitForEvent('download')
  await sandbox.set('fault', { path: 'exportUsers', slow: 2000 })
  // The reply takes a while, so the second click falls into a running download. The log must show
  // a single request for it.
  await page.getByRole('button', { name: '餐票名单' }).dblclick()
  await said(page, '正在下载文件...')
  await scan(page, 'KZ-02') // whoever stands at the counter doesn't wait for it
  await expect(page.locator('.result')).toContainText('餐票核销通过')
  expect((await file).suggestedFilename()).toBe('今日午餐_餐票名单.xlsx')
  expect((await sandbox.log('exportUsers')).map(({ query }) => query)).toEqual([
    { activityId: '1001', ticketId: '402' },
  ])
})
