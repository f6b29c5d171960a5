/*
 * Runs the finance center against a sandbox whose sums are known, so that each booking can be
 * followed in figures: what is owed, what a bank flow still holds, how a template's scores add up.
 * The tests act in the page, while a colleague call changes the same records behind its back and a
 * fault refuses a request or loses its reply. What the page shows afterwards is checked, often
 * together with the sandbox's log of the requests that reached it. Order matters: a colleague's
 * change comes after the page has read the old state and before the key that would act on it.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const CENTER = '/pkg-finance/finance-center/index'
const HAIJIA = 'wxdemo0000000002'
const sheet = (page: Page, name: string) => page.getByRole('dialog', { name })
/**
 * The text may stand in several entries, and a click on more than one match is an error, hence the
 * first.
 */
const entry = (page: Page, text: string) => page.locator('button.entry', { hasText: text }).first()
const radar = (page: Page, label: string) => page.getByRole('button', { name: label })

test('a bank flow pays what a conference is owed', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', CENTER)
  const spring = entry(page, '春季心血管年会')
  await expect(spring).toContainText('¥30,300.00')
  await expect(spring).toContainText('¥80,000.00 (3笔)')
  await expect(spring).toContainText('待封账')
  await said(page, '14 场会议')
  const search = page.getByPlaceholder('搜索会议名称 / 编码 / 客户 / 供应商')
  await search.fill('松岭展示')
  await said(page, '1 场会议')
  // Typed in small letters on purpose: the conference's code is written with capitals, and the
  // search has to find it all the same.
  await search.fill('ys1004')
  await expect(entry(page, '秋季年会')).toContainText(/已封账.*已结清.*已开齐/)
  await press(page, '重置')

  await expect(radar(page, '待核销流水')).toContainText('12笔')
  await radar(page, '待核销流水').click()
  await said(page, '待核销 9 笔 · 按已加载 40 / 60 笔统计')
  await entry(page, '临江生物').click()
  await press(page, '一键确认核销')
  await said(page, '将银行流水 ¥30,000.00 核销至「卫星会协议款」（拟核销 ¥30,000.00）？')
  await press(page, '确认核销')
  await said(page, '核销成功')
  // The confirmed flow leaves the count, 12 to 11, without a reload of the page.
  await expect(radar(page, '待核销流水')).toContainText('11笔')
  await radar(page, '待催尾款').click()
  // 30,300 were owed and 30,000 came from the flow, so 300 remain.
  await expect(spring).toContainText('¥300.00')
  await said(page, '1 场会议')
})

test('nothing is booked on a suggestion that has changed, on closed books, or twice', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${CENTER}?tab=water&preset=unmatched`)
  // A function, so that the log is read anew at each check and not once at the start.
  const written = () => sandbox.log('quickConfirmMatch')
  const confirm = async () => {
    await press(page, '一键确认核销')
    await press(page, '确认核销')
  }
  await entry(page, '临江生物').click()
  // The sheet is already open with its suggestion of 30,000. Another 10,000 paid meanwhile leaves
  // only 20,000 to match, and the page has to find that out before it writes.
  await sandbox.colleague('/activity/activitysettle/pay', { id: 5002, price: 10_000 })
  await confirm()
  await said(page, '推荐匹配已有变动，请核对后再操作')
  await said(page, '拟核销 ¥20,000.00')
  await sandbox.colleague('/activity/commission/lock-settlement/1001', {})
  // A lock state that can't be read must not pass for unlocked. This fault hits the first
  // confirmation; the next one reads the real state and finds the books closed.
  await sandbox.set('fault', { path: 'settlement-lock-status', refuse: '系统繁忙' })
  await confirm()
  await said(page, '封账状态读取失败，请重试')
  await confirm()
  await said(page, '本场会议已结题封账，登记收付款已锁定，请先解除封账后再操作')
  // Three confirmations were stopped by a change, an unreadable state and closed books, and none
  // of them may have sent the write.
  expect(await written()).toHaveLength(0)

  await sandbox.colleague('/activity/commission/unlock-settlement/1001', { reason: '补记' })
  // The write reaches the backend and only its reply is lost, so the page can't know the outcome
  // and must not send it again by itself.
  await sandbox.set('fault', { path: 'quickConfirmMatch', lose: true })
  await confirm()
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(sheet(page, '银行流水详情')).toBeHidden()
  // 20,000 of the flow's 30,000 are used up, which makes it partly matched: the booking did happen
  // although no reply came.
  await expect(entry(page, '临江生物')).toContainText('部分核销')
  expect(await written()).toHaveLength(1)
})

test('money is advanced for a counterparty, and comes back', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${CENTER}?tab=transform&activityId=1001`)
  await press(page, '登记往来款')
  const form = sheet(page, '快速登记往来款')
  // Counterparty and conference are filled in from the activityId in the address.
  await expect(form.getByRole('button', { name: '往来单位' })).toHaveText('云杉印务')
  await expect(form.getByRole('button', { name: '关联会议' })).toHaveText('YS1001-春季心血管年会')
  await form.getByLabel('付款往来金额').fill('500')
  await press(page, '+ 快速新增单位')
  await page.getByPlaceholder('输入新往来单位名称').fill('云杉速递')
  // Anchored at both ends, so that no key whose longer name contains these characters can match.
  await press(page, /^保存$/)
  await said(page, '往来单位已建档')
  await expect(form.getByRole('button', { name: '往来单位' })).toHaveText('云杉速递')
  await sandbox.set('fault', { path: 'pricetransform/save', lose: true })
  await press(page, '确认登记往来款')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The first save was stored without the page hearing of it. Changing the amount and sending the
  // form again must therefore alter that record; a second record would raise the total above the 4
  // checked below.
  await form.getByLabel('付款往来金额').fill('600')
  await press(page, '确认登记往来款')
  await said(page, '修改成功') // not a second one beside it
  await said(page, '4 笔往来款')

  await entry(page, '云杉速递').click()
  await press(page, '录入付款')
  const payment = sheet(page, '录入出账付款')
  await expect(payment.getByLabel('本次付款金额')).toHaveValue('600')
  // The first row is taken to be the transfer just registered; the 400 left over further down
  // would not come out with another one.
  const [{ list }] = [(await sandbox.colleague('/price/pricetransform/list')).page]
  const { result: repeatToken } = await sandbox.colleague('/common/createToken')
  // The colleague pays 200 of the 600 while the payment sheet is open, with a token created for
  // this one request.
  await sandbox.colleague('/price/pricetransform/pay', { repeatToken, id: list[0].id, type: 0, price: 200 })
  await press(page, '确认入账')
  await said(page, '往来款已有变动，请核对后再操作')
  // 600 less the colleague's 200: the sheet stays open and offers what is still to be paid.
  await expect(payment.getByLabel('本次付款金额')).toHaveValue('400')
  await sandbox.set('fault', { path: 'pricetransform/pay', lose: true })
  await press(page, '确认入账')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(payment).toBeHidden()
  // The remaining 400 were booked in spite of the lost reply, so the transfer now waits for the
  // money to come back.
  await expect(entry(page, '云杉速递')).toContainText('待收回款')
})

test('among all accounts a transfer keeps to its own', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await said(page, '云杉医学会')
  await page.evaluate(() => localStorage.setItem('kzn_mobile_appid', 'ALL'))
  await page.goto(`/#${CENTER}?tab=transform`)
  // The goto before it changes only the hash and loads no new document; the reload makes the app
  // start with the account just stored.
  await page.reload()
  await said(page, '4 笔往来款')
  // The stored word ALL never goes out as an account: the request carries an empty appid.
  expect((await sandbox.log('pricetransform/list')).at(-1)).toMatchObject({ appid: '' })
  await press(page, '登记往来款')
  await said(page, '请先切换至具体公众号后再登记往来款')

  await entry(page, '海岬旅行社').click()
  await press(page, '录入付款')
  await sheet(page, '录入出账付款').getByRole('button', { name: '结算银行账户' }).click()
  // An array asks for exactly these cells, so an account of any other tenant in the list would
  // fail the test.
  await expect(sheet(page, '结算银行账户').locator('.cell')).toHaveText(['海岬论坛基本户'])
  await press(page, '海岬论坛基本户')
  await press(page, '确认入账')
  await said(page, '付款已入账')
  // The page still stands on all accounts, yet the payment must go out under the appid of the
  // transfer's own account.
  expect((await sandbox.log('pricetransform/pay')).at(-1)).toMatchObject({
    appid: HAIJIA,
    body: { type: 0, price: 12_000, priceBankId: '3' },
  })
})

test('another account begins anew', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${CENTER}?tab=transform`)
  await press(page, '筛选')
  await press(page, '松岭物流')
  await said(page, '1 笔往来款')
  await tab(page, '跨会总结算')
  await entry(page, '春季心血管年会').click()
  await said(page, '本场结算')
  // A window gets no storage event for its own change, so the page has to notice the new account
  // when it is shown again.
  await page.evaluate((appid) => localStorage.setItem('kzn_mobile_appid', appid), HAIJIA) // in another window
  await press(page, '返回')
  await expect(entry(page, '海岬产业论坛')).toContainText('¥80,000.00')
  await said(page, '1 场会议')
  await tab(page, '往来款待办')
  await expect(entry(page, '海岬旅行社')).toBeVisible()
  // The filter on 松岭物流 was set under the former account. Had it stayed, 海岬旅行社 would not be listed.
  await said(page, '1 笔往来款')
  await expect(radar(page, '待核销流水')).toContainText('1笔')
})

test('a template for scores is made once, and its total follows its criteria', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${CENTER}?tab=dict`)
  await press(page, '复制卡号')
  await said(page, '银行卡号已复制')
  await tab(page, '评价模板(3)')
  await said(page, '启用 3/3 大项 · 启用满分合计 100 分')
  await press(page, '新增模板')
  await page.getByLabel('评估大项名称').fill('会议宣传')
  await page.getByLabel('评估标准').fill('新闻稿')
  await press(page, '添加细项')
  await expect(page.getByLabel('大项总分')).toHaveValue('10')
  await page.getByLabel('评估标准').last().fill('海报')
  await sandbox.set('fault', { path: 'evaluationtemplate/save', lose: true })
  await press(page, '确认新增模板')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // Pressed again after the lost reply, the key must find the template that was stored and not
  // save a second one; the log below has to hold one save.
  await press(page, '确认新增模板')
  await said(page, '评价模板已更新')
  // The new item adds its 10 points to the 100 of the three that were there.
  await said(page, '启用 4/4 大项 · 启用满分合计 110 分')
  expect(await sandbox.log('evaluationtemplate/save')).toHaveLength(1)

  // Exact, since a name is otherwise matched as a part of longer ones.
  await page.getByRole('button', { name: '编辑', exact: true }).first().click()
  await page.getByLabel('最高分').last().fill('25')
  // The colleague reads the whole record, raises the first criterion to 30 and writes it back
  // while the form still holds the old one.
  const { evaluationTemplate } = await sandbox.colleague('/activity/evaluationtemplate/info/1')
  evaluationTemplate.criteriaList[0].maxScore = 30
  await sandbox.colleague('/activity/evaluationtemplate/update', evaluationTemplate)
  await press(page, '保存修改')
  await said(page, '细项已有变动，请核对大项总分')
  // The colleague's 30 and the 25 typed here make 55. Both changes have to survive, and the total
  // is taken over only with this key.
  await press(page, '同步启用合计(55)')
  await press(page, '保存修改')
  // The total rises by 15, from 110 to 125, so the item stood at 40 before it became 55.
  await said(page, '启用 4/4 大项 · 启用满分合计 125 分')

  await page.getByRole('switch', { name: '会议宣传' }).click()
  // Switching the item off takes its 10 points out of the total, 125 to 115, but leaves it among
  // the four.
  await said(page, '启用 3/4 大项 · 启用满分合计 115 分')
})

test('quality stands beside profit; without books there are no figures', async ({ page, sandbox }) => {
  // Some servers answer with all conferences
  await page.route('**/activityevaluationsummary/page?*', (route) =>
    route.continue({
      url: route
        .request()
        .url()
        .replace(/activityId=\d+&?/, ''),
    }),
  )
  await openAs(page, sandbox, 'admin', `${CENTER}?tab=evaluation&activityId=1002`)
  const summary = page.locator('article.entry')
  await expect(summary).toHaveCount(1)
  await expect(summary).toContainText('基层医师培训班')
  await expect(summary).toContainText('待评定')
  // Without books the profit is a dash; a zero would pass for a result.
  await expect(summary).toContainText('测算净利润–')
  await press(page, '查看全部会议')
  await expect(summary).toHaveCount(2)
  await press(page, '筛选')
  await press(page, '标杆优质')
  await expect(summary).toContainText(/秋季年会.*88.0% \(88\/100\)/)
  await press(page, '评分排行榜')
  await sheet(page, '会务质量评分排行榜').getByRole('button', { name: '秋季年会' }).click()
  await expect(page).toHaveURL(/activity-settle\/index\?activityId=1004.*tab=evaluation/)
})
