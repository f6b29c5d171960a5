/*
 * Checks the way from the list of conferences to the work in one of them: changing tenant, alerts,
 * scanned codes, consent and the hub's tiles. Pages are reached by hash addresses, and the list
 * and the alerts are both counted through the same article locator. Failures are set in the
 * sandbox before the reload or tap that runs into them, and its log proves which data was not
 * asked for.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, said, test } from './walk.ts'

const hall = '/pages/home/index'
const hub = '/pages/hub/index?activityId=1001'
const cards = (page: Page) => page.getByRole('article')

/**
 * Goes through the scan sheet by typing the code instead of using a camera. Playwright's tap needs
 * a context with touch enabled. What follows the confirmation differs by code and conference, so
 * it is left to the caller.
 */
async function scan(page: Page, code: string) {
  await page.getByRole('button', { name: '扫一扫' }).tap()
  const sheet = page.getByRole('dialog', { name: '扫码核验' })
  await sheet.getByRole('textbox').fill(code)
  await sheet.getByRole('button', { name: '确认核销' }).tap()
}

test('the hall lists the conferences of one tenant, never those of another', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', hall)
  await expect(cards(page).first()).toContainText('春季心血管年会')
  await expect(cards(page).first()).toContainText('2 异常')
  const more = page.getByRole('button', { name: '加载更多（已显示 20 / 23 场）' })
  await more.scrollIntoViewIfNeeded() // the bottom is reached: no tap needed
  await said(page, '已显示全部 23 场会议')

  // Dropped twice, so that a single repeat of the request could not hide the failure. The new
  // tenant's list then stays empty: neither the cards nor the count of the old tenant may remain,
  // hence the dash before 全部.
  await sandbox.set('fault', { path: 'homeSummary', drop: true, times: 2 })
  await page.getByRole('button', { name: '云杉医学会' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '海岬论坛' }).tap()
  await said(page, '加载失败，请检查网络后重试')
  await expect(cards(page)).toHaveCount(0)
  await expect(page.getByRole('button', { name: '– 全部' })).toBeVisible()
  await sandbox.set('fault', { path: 'homeSummary', refuse: '该公众号已停用' })
  await page.getByRole('button', { name: '重新加载' }).tap()
  await said(page, '该公众号已停用')
  await page.getByRole('button', { name: '重新加载' }).tap()
  await expect(cards(page)).toHaveCount(2)
  await expect(page.getByText('春季心血管年会')).toHaveCount(0)
})

test('the red banner leads to what it counts; old lists say that they are old', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', hall)
  // Opening this conference makes it the current one, and it has no alerts. The banner must
  // therefore lead to the alerts of all conferences, or its 2 would end on an empty list.
  await cards(page).getByRole('heading', { name: '肿瘤多学科论坛' }).tap()
  await page.getByRole('button', { name: '返回' }).tap()
  await page.getByRole('button', { name: '当前有 2 条待处理现场异常工单' }).tap()
  await expect(cards(page).filter({ hasText: '春季心血管年会' }).first()).toBeVisible()
  await page.getByRole('button', { name: '当前会议 · 肿瘤多学科论坛' }).tap()
  await said(page, '本场暂无待处理告警')
  await page.getByRole('button', { name: '全部会议', exact: true }).tap()
  await expect(cards(page)).toHaveCount(5)

  // Nine failures are enough to outlast the reads of both tabs. The old data stays, marked with
  // its time on a button, and no status message may show beside it.
  await sandbox.set('fault', { path: 'mobile/admin', status: 500, times: 9 })
  for (const tab of ['大厅', '告警']) {
    await page.getByRole('navigation').getByRole('button', { name: tab }).tap()
    await expect(page.getByRole('button', { name: /^刷新失败，当前为 \d\d:\d\d 的数据/ })).toBeVisible()
    await expect(page.getByRole('status')).toBeHidden()
  }
})

test('a scanned code opens in its conference; where none is known, staff are asked', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', hall)
  // The list has to be there before scanning starts. No conference has been opened yet, so the
  // first code cannot be placed without asking.
  await expect(cards(page)).toHaveCount(20)
  await scan(page, 'MEAL:M7')
  const choice = page.getByRole('dialog', { name: '请选择所属会议' })
  await choice.getByRole('button', { name: '取消' }).tap()
  await expect(choice).toHaveCount(0)
  await expect(page).toHaveURL(`/#${hall}`)

  // Even when the dispatch request gets no answer, the choice must come up, so that the code can
  // still be used.
  await sandbox.set('fault', { path: 'scanDispatch', drop: true })
  await scan(page, 'MEAL:M7')
  await choice.getByRole('button', { name: '基层医师培训班' }).tap()
  // A string is compared with the whole address, so this would also fail if the code were carried
  // along in it.
  await expect(page).toHaveURL('/#/pkg-onsite/meal-ticket/index?activityId=1002')

  // The server knows better than the conference in use; the code itself stays out of the address
  await page.goto(`/#${hall}`)
  // Conference 1002 was chosen a moment ago, yet this code has to open in 1001.
  await scan(page, 'KZ-07')
  await expect(page).toHaveURL('/#/pkg-onsite/sign-center/index?activityId=1001')
})

test('nothing is loaded before consent, wherever one begins; then comes the page that was wanted', async ({
  page,
  sandbox,
}) => {
  const navigation = page.getByRole('navigation')
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  // An agreement stored for version 1 must not count: the question is still put on the next page.
  await page.evaluate(() =>
    localStorage.setItem('kzn_privacy_consent_state', '{"agreed":true,"version":"1"}'),
  )
  await page.goto('/#/pkg-onsite/sign-center/index?activityId=1001')
  await page.getByRole('button', { name: '暂不同意' }).tap()
  await page.getByRole('button', { name: '暂不同意，稍后再说' }).tap()
  for (const address of ['/pkg-stage-academic/stage-console/index?activityId=1001', hall]) {
    await page.goto(`/#${address}`)
    // Pages left behind may stay in the document with the same text; without the filter, more than
    // one match would break Playwright's strict mode.
    await expect(page.getByText('需同意协议与隐私政策后方可使用').filter({ visible: true })).toBeVisible()
  }
  await navigation.getByRole('button', { name: '我的' }).tap() // refusing is no dead end
  await expect(page.getByRole('button', { name: '退出当前设备登录' })).toBeVisible()
  // This has to be read before consent is given below, since these requests are allowed from then
  // on.
  for (const path of ['homeSummary', 'entitlement', 'signStats', 'publicMeta'])
    expect(await sandbox.log(path)).toEqual([])

  await navigation.getByRole('button', { name: '告警' }).tap()
  await page.getByRole('button', { name: '查看协议' }).tap()
  await page.getByRole('button', { name: '同意并继续' }).tap()
  await expect(cards(page)).toHaveCount(5)
  await navigation.getByRole('button', { name: '大厅' }).tap()
  await expect(cards(page)).toHaveCount(20)
})

test("the hub's figures move with the next check-in", async ({ page, sandbox }) => {
  // The clock is installed before the page loads, so that the page's timers and times follow the
  // jump made further down.
  await page.clock.install()
  await openAs(page, sandbox, 'admin', hub)
  await expect(page.getByRole('button', { name: '26 已签 / 45' })).toBeVisible()
  await page.getByRole('button', { name: '极速签到' }).tap()
  await page.getByRole('group', { name: '会场' }).getByRole('button', { name: '主会场' }).tap()
  const field = page.getByPlaceholder('扫码枪直扫或输入核销码/手机号，回车核销')
  await field.fill('KZ-10')
  await field.press('Enter')
  await expect(page.getByText('通过', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '收起' }).tap()
  await page.clock.fastForward(2500) // a glance at another page reloads nothing
  await page.getByRole('button', { name: '返回' }).tap()
  await expect(page.getByRole('button', { name: '27 已签 / 45' })).toBeVisible()

  // The error is itself the button that loads again. Both drops have to be used up before its
  // press can bring the 27 back.
  await sandbox.set('fault', { path: 'activityHub', drop: true, times: 2 })
  await page.reload()
  await page.getByRole('button', { name: '加载失败，请检查网络后重试' }).tap()
  await expect(page.getByRole('button', { name: '27 已签 / 45' })).toBeVisible()

  // Whoever stands at the door gets there all the same
  await sandbox.set('fault', { path: 'activityHub', refuse: '系统繁忙' })
  await page.reload()
  await expect(page.getByRole('button', { name: '系统繁忙' })).toBeVisible()
  await expect(page.getByRole('button', { name: '极速签到' })).toBeVisible()
  // Unlike a busy server, a conference that does not exist takes the tiles away.
  await sandbox.set('fault', { path: 'activityHub', refuse: '会议不存在' })
  await page.reload()
  await said(page, '会议不存在')
  await expect(page.getByRole('button', { name: '极速签到' })).toHaveCount(0)
})

test('the hub shows each member of staff what is theirs', async ({ page, sandbox }) => {
  const tile = (name: string) => page.getByRole('button', { name, exact: true })
  await openAs(page, sandbox, 'limited', hub)
  // The tile that must show is awaited first: a count of 0 would also hold on a page that has not
  // loaded yet.
  await expect(tile('报名管理')).toBeVisible()
  await expect(tile('极速签到')).toHaveCount(0)
  await expect(tile('编辑资料')).toHaveCount(0)

  await page.goto('/#/pages/hub/index?activityId=1002')
  await expect(page.getByRole('heading', { name: '基层医师培训班' })).toBeVisible()
  await expect(page.getByRole('heading', { name: '暂无本场会议访问权限' })).toBeVisible()
})
