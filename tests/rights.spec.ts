/*
 * These tests check which pages and buttons open under which rights, and what happens while those
 * rights are late, missing or out of date. Two endpoints tell the app about them, the context of
 * the account and the entitlement of a conference, and the tests slow down, refuse or rewrite
 * either one. Some cases rely on rights remembered from an earlier visit, others on an app that
 * started without network. Two rules run through the tests: a failed answer is not a refusal, and
 * a late refusal waits for unsaved input. The later ones check that calls for a conference use its
 * own tenant.
 */
import type { BrowserContext, Locator, Page, Route } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

test('a signed-in user is still there after a reload', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/mall/index')
  const heading = page.getByRole('heading', { name: '伴手礼商城' })
  await expect(heading).toBeVisible()
  await page.reload()
  await expect(heading).toBeVisible()
  await expect(page.getByText('暂无全局经营权限')).toBeHidden()

  // Ends the session at the backend. The next reload has to lead to the login page and not to a
  // message about missing rights.
  await sandbox.set('expire')
  await page.reload()
  await expect(page.getByPlaceholder('密码')).toBeVisible()
})

const refusalOn = (page: Page) => page.getByRole('heading', { name: '暂无本场会议此项权限' })
/**
 * Answers in place of the backend, so a request matched by this handler doesn't reach the sandbox
 * or its log.
 */
const busy = (route: Route) => route.fulfill({ status: 503, json: { code: 503, msg: '权限服务繁忙' } })

test('whoever signs in on a busy backend is not told that they have no rights', async ({ page, sandbox }) => {
  await page.route('**/auth/context*', busy)
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/mall/index')
  await said(page, '权限读取失败')
  await expect(page.getByText('暂无全局经营权限')).toBeHidden()
  await page.unrouteAll()
  await press(page, '刷新权限')
  await said(page, '订单管理')
})

test('who may not check guests in sees why, and gets in once it is granted', async ({
  page,
  sandbox,
  context,
}) => {
  await openAs(page, sandbox, 'limited', '/pkg-onsite/sign-center/index?activityId=1001')
  const refusal = refusalOn(page)
  const refresh = page.getByRole('button', { name: '刷新权限' })
  await expect(refusal).toBeVisible()

  await context.setOffline(true)
  await refresh.click()
  await said(page, '刷新权限失败，请稍后重试')
  await expect(refusal).toBeVisible()
  await context.setOffline(false)
  // A refused page must not load its data behind the refusal either.
  expect(await sandbox.log('activityusersign')).toEqual([])

  await sandbox.set('rights', { username: 'limited', permCodes: ['onsite_sign:checkin'] })
  await refresh.click()
  await said(page, '权限状态已刷新')
  await expect(refusal).toBeHidden()
})

test('while the backend is too busy to name any rights, what was refused stays closed', async ({
  page,
  sandbox,
  context,
}) => {
  const refusal = refusalOn(page)
  await openAs(page, sandbox, 'limited', '/pkg-onsite/sign-center/index?activityId=1001')
  await expect(refusal).toBeVisible()
  // The route is set on the context because a second tab is opened below, and a route on `page`
  // wouldn't cover that one.
  await context.route(/entitlement|auth\/context/, busy)
  const asked = page.waitForResponse(/auth\/context/)
  const { token } = await sandbox.signIn('limited')
  const other = await context.newPage()
  await other.goto('/#/pages/login/index')
  // Browsers report a change of `localStorage` to the other tabs, not to the one that made it. The
  // first page therefore learns of the new sign-in and asks for its context again.
  await other.evaluate((text) => localStorage.setItem('kzn_mobile_token', text), token) // signed in again there
  await asked
  // Leaves the page time to act on the failed reply. Checking at once would pass even if the
  // refusal were about to vanish.
  await page.waitForTimeout(500)
  await expect(refusal).toBeVisible()

  await context.unrouteAll()
  await context.route(/entitlement/, busy)
  await context.route(/auth\/context/, async (route) => {
    // Keeps the rest of the real reply and takes out the part about the conference; JSON drops a
    // field that is `undefined`. With the entitlement busy too, no source names the rights, so the
    // refresh must count as failed.
    const { data, ...reply } = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...data, activityContext: undefined } } })
  })
  await press(page, '刷新权限')
  await said(page, '刷新权限失败，请稍后重试')

  // The entitlement stays busy, so the context alone has to open the page.
  await context.unroute(/auth\/context/) // it knows them, too
  await sandbox.set('rights', { username: 'limited', permCodes: ['onsite_sign:checkin'] })
  await press(page, '刷新权限')
  await said(page, '权限状态已刷新')
  await expect(page.getByPlaceholder('扫码枪直扫')).toBeVisible()
})

/** A page opens at once by the rights that are known from before; that they were taken away is told 2 s later. */
async function openOnOldRights(sandbox: Sandbox, right: string, address: string, loaded: Locator) {
  const page = loaded.page()
  // The clock must be installed before the first visit, since `askAnew` moves it forward later.
  await page.clock.install()
  await sandbox.set('rights', { username: 'limited', permCodes: [right] })
  await openAs(page, sandbox, 'limited', address)
  await expect(loaded).toBeVisible()
  await page.goBack()
  await sandbox.set('rights', { username: 'limited', permCodes: [] })
  const isTold = await askAnew(page, sandbox)
  // Changing just the hash keeps the running app and the rights it remembers.
  await page.evaluate((hash) => void (location.hash = hash), address)
  return isTold
}
/**
 * Makes the rights stale, delays their next answer by two seconds and starts to listen for it. The
 * caller gets a function and not the promise itself, because awaiting `askAnew` would otherwise
 * wait for the answer as well. The caller can type in the meantime and then call the function to
 * let the refusal arrive.
 */
async function askAnew(page: Page, sandbox: Sandbox) {
  await page.clock.fastForward(31_000)
  await sandbox.set('fault', { path: 'entitlement', slow: 2000 })
  const answer = page.waitForResponse(/entitlement/)
  return async () => {
    await answer
    await page.waitForTimeout(500)
  }
}

test('a late "no" closes a page, but not over what was typed meanwhile', async ({ page, sandbox }) => {
  const refusal = refusalOn(page)
  const name = page.getByLabel('会议名称（中文）')
  const form = '/pkg-activity-setup/activity-form/index?mode=edit&activityId=1001'
  let isTold = await openOnOldRights(sandbox, 'core_site:edit', form, name)
  await name.fill('春季年会')
  // The refusal is known by now, but the changed name is unsaved, so the form has to stay open.
  await isTold()
  await expect(name).toHaveValue('春季年会')

  isTold = await askAnew(page, sandbox)
  // This is the name the record came with, so the form counts as unchanged. Typing again before
  // the delayed answer arrives protects the form once more.
  await name.fill('春季心血管年会')
  await page.waitForTimeout(500) // nothing is half-written: the rights are asked for once more
  await name.fill('春季大会')
  await isTold()
  await expect(name).toHaveValue('春季大会')
  // With the original name back nothing would be lost, and the refusal may take over the page.
  await name.fill('春季心血管年会')
  await expect(refusal).toBeVisible()

  await page.goto('/#/pages/copilot/index')
  await expect(refusal).toBeVisible()
  // The refusal belongs to one conference. The view across several isn't bound by it, and
  // switching back brings it up again.
  await press(page, '多会视角')
  await expect(refusal).toBeHidden()
  await press(page, '当前单会')
  await expect(refusal).toBeVisible()
})

for (const [what, right, address, key] of [
  ['a work order', 'onsite_sign:exception', '/pkg-onsite/exception-event/index?activityId=1001', '详情'],
  ['a question', 'onsite_sign:exception', '/pkg-onsite/exception-event/index?activityId=1001', '删除'],
  ['a list of actions', 'exam_eval:exam', '/pkg-ops-biz/exam/index?activityId=1001', '更多'],
] as const)
  test(`a late "no" closes ${what} that lies open on the page`, async ({ page, sandbox }) => {
    const opener = page.getByRole('button', { name: key }).first()
    await openOnOldRights(sandbox, right, address, opener)
    // Matches both `dialog` and `alertdialog`, since the cases open sheets as well as questions.
    const dialog = page.locator('[role$=dialog]')
    await opener.click()
    await expect(dialog).toBeVisible()
    // The function that `openOnOldRights` returns isn't needed here, as the refusal itself shows
    // that the answer has come.
    await expect(refusalOn(page)).toBeVisible()
    await expect(dialog).toBeHidden()
    await expect(page.getByRole('status')).toContainText('当前账号缺少本场会议') // by ear, the page has just gone
  })

/** The app itself starts from the device. */
async function openWithoutNetwork(page: Page, sandbox: Sandbox, username: string, address: string) {
  // Aborts the calls to the backend but not the files of the app, so it starts and finds no data.
  await page.route('**/wx/**', (route) => route.abort())
  await openAs(page, sandbox, username, address)
}
/**
 * Going offline and online again makes the browser announce the connection; removing the routes
 * alone would tell the app nothing. They are removed while it is offline, so no request gets
 * through early.
 */
async function bringNetwork(page: Page, context: BrowserContext) {
  await context.setOffline(true)
  await page.unrouteAll()
  await context.setOffline(false)
}

test('opened without network, the console learns who its user is once that is back', async ({
  page,
  sandbox,
  context,
}) => {
  await openWithoutNetwork(page, sandbox, 'admin', '/pkg-ops-biz/mall/index')
  await said(page, '权限读取失败')
  await bringNetwork(page, context)
  await said(page, '云杉医学会')
  await expect(page.getByRole('article').first()).toBeVisible()
  // The rights arriving late must not load the list a second time.
  expect(await sandbox.log('mall/order/list')).toHaveLength(1)
})

for (const [who, silent] of [
  ['the context', /entitlement/],
  ['the conference', /auth\/context/],
] as const)
  test(`a page opened before ${who} told the rights closes to whoever has none, once nothing is half-written`, async ({
    page,
    sandbox,
    context,
  }) => {
    const refusal = refusalOn(page)
    // This route sits on the context, so it survives `bringNetwork`, which clears the routes of
    // the page. One of the two sources stays busy after the network is back, and the other has to
    // be enough.
    await context.route(silent, busy)
    await openWithoutNetwork(page, sandbox, 'limited', '/pkg-ops-biz/exam/index?activityId=1001')
    await press(page, '新建')
    await page.getByLabel('考卷名称').fill('闭幕竞赛')
    // Listens for the source that does answer, as the silent one replies with 503 and isn't `ok`.
    // It must be set up before the network returns.
    const told = page.waitForResponse((reply) => /entitlement|auth\/context/.test(reply.url()) && reply.ok())
    await bringNetwork(page, context)
    await told
    await page.waitForTimeout(500)
    await expect(page.getByLabel('考卷名称')).toHaveValue('闭幕竞赛')
    await page.goBack()
    // Giving up the draft is what lets the refusal through; until then the typed title was kept.
    await press(page, '放弃')
    await expect(refusal).toBeVisible()
  })

test('a late answer gives nobody the rights of whoever was signed in before', async ({
  page,
  sandbox,
  context,
}) => {
  await sandbox.set('fault', { path: 'activityHub', slow: 2000 })
  const late = page.waitForResponse(/activityHub/)
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=1001')
  // Tabs of one context share their storage, so signing in here also replaces the account of the
  // first page.
  const other = await context.newPage()
  await other.goto('/#/pages/login/index')
  await other.getByLabel('账号').fill('limited')
  await other.getByLabel('密码').fill('demo')
  await other.getByLabel('密码').press('Enter')
  await said(page, '已在其他窗口切换账号')
  // The admin's reply arrives after the switch. If it were still applied, the next page would open
  // for somebody who has no right to it.
  await late
  await page.goto('/#/pkg-onsite/sign-center/index?activityId=1001')
  await said(page, '暂无本场会议此项权限')
})

test('a weak network holds up nobody who has been here before', async ({ page, sandbox }) => {
  const desk = '/pkg-onsite/sign-center/index?activityId=1001'
  const field = page.getByPlaceholder('扫码枪直扫')
  await page.clock.install()
  await openAs(page, sandbox, 'admin', desk)
  await expect(field).toBeVisible()
  await page.goBack()
  await page.clock.fastForward(31_000) // by now the rights are asked for anew
  await sandbox.set('fault', { path: 'entitlement', slow: 8000 })
  await page.evaluate((hash) => void (location.hash = hash), desk)
  // The answer takes 8 seconds and the field must show within 3, so the page can't be waiting for
  // it.
  await expect(field).toBeVisible({ timeout: 3000 })
  // One request is from the first visit and one from the second. Opening on remembered rights
  // doesn't skip the new check.
  expect(await sandbox.log('entitlement/1001')).toHaveLength(2)
})

/**
 * The script runs before the app on each load, so the app starts with the other tenant already
 * chosen.
 */
const chooseOtherTenant = (page: Page) =>
  page.addInitScript(() => sessionStorage.setItem('kzn_mobile_appid', 'wxdemo0000000002'))

/** Calls for the conference in another tenant than its own */
async function straysOf(sandbox: Sandbox) {
  // Calls about the account or the app version aren't tied to the conference and may carry another
  // tenant.
  const ofAccount = /\/auth\/|\/version\/|entitlement/i
  const calls = (await sandbox.log()).filter(({ path }) => !ofAccount.test(path))
  // Without any calls the list of strays would be empty as well, and the test would pass without
  // having checked anything.
  expect(calls.length).toBeGreaterThan(0)
  return calls.filter(({ appid }) => appid !== 'wxdemo0000000001').map(({ path }) => path)
}

test('opened without network, a page loads in the tenant of its conference, not the chosen one', async ({
  page,
  sandbox,
  context,
}) => {
  await chooseOtherTenant(page)
  await openWithoutNetwork(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=1001')
  // The first load has to fail before the network returns, or the retry wouldn't be tested.
  await said(page, '重新加载')
  await bringNetwork(page, context)
  await expect(page.getByRole('article').first()).toBeVisible()
  expect(await straysOf(sandbox)).toEqual([])
})

test('with another tenant chosen, the desks of a conference ask for it in its own', async ({
  page,
  sandbox,
}) => {
  await chooseOtherTenant(page)
  await openAs(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=1001')
  await expect(page.getByRole('article').first()).toBeVisible()
  // Opening the tabs makes them send their requests, which `straysOf` examines at the end.
  for (const name of ['打印记录', 'PDF 任务']) await tab(page, name)
  await page.goto('/#/pkg-onsite/meal-ticket/index?activityId=1001')
  await expect(page.getByRole('button', { name: /今日午餐/ })).toBeVisible()
  for (const name of ['餐次发券', '餐票台账', '对账导出']) await tab(page, name)
  await page.goto('/#/pkg-onsite/sign-center/index?activityId=1001')
  await expect(page.getByRole('button', { name: /已签/ })).toContainText('26')
  // The last tab loads its settings on its own. The log is read after that reply, or a call in the
  // wrong tenant could be missed.
  const settings = page.waitForResponse(/locationConfig/)
  for (const name of ['数据看板', '3D 热力', '台账流水', '发码配置']) await tab(page, name)
  await settings

  expect(await straysOf(sandbox)).toEqual([])
})

test('what was opened without network reads the window of its shuttles, and checks its invite, once that is back', async ({
  page,
  sandbox,
  context,
}) => {
  // A window of 45 minutes is stored first, so the page has to read it from the configuration
  // before it can ask correctly.
  await sandbox.colleague('/activity/shuttle/config/saveOrUpdate', {
    activityId: '1001',
    clusterWindowMinutes: 45,
  })
  await openWithoutNetwork(page, sandbox, 'admin', '/pkg-logistics/shuttle/index?activityId=1001')
  await tab(page, /拼车/)
  await said(page, '重新加载')
  await bringNetwork(page, context)
  const windows = async () =>
    (await sandbox.log('dashboard/suggestions')).map(({ query }) => query.timeWindowMinutes)
  // Expects a single request, and with 45. An earlier one with some other window would show up as
  // an additional entry.
  await expect.poll(windows).toEqual(['45'])

  // `bringNetwork` has removed the routes, so the network is cut off again for the invite.
  await openWithoutNetwork(page, sandbox, 'admin', '/pages/invite/join?code=STF8K2M4Q7A')
  const banner = page.getByText('网络连接失败')
  await expect(banner).toBeVisible()
  await bringNetwork(page, context)
  await said(page, '剩余名额 3')
  await expect(banner).toBeHidden()
})

test('where the rights name no tenant, the first page waits until the record has, and no other does', async ({
  page,
  sandbox,
}) => {
  await page.route(/entitlement\/1001|auth\/context/, async (route) => {
    const reply = await route.fetch()
    // Empties the tenant next to conference 1001 in both replies about rights. The record of the
    // conference is then the source left to name it.
    const body = (await reply.text()).replace(/("activityId":"1001","appid":)"\w+"/, '$1""')
    await route.fulfill({ response: reply, body })
  })
  await chooseOtherTenant(page)
  await sandbox.set('fault', { path: 'activity/info/1001', slow: 1000 })
  await openAs(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=1001')
  await expect(page.getByRole('article').first()).toBeVisible()
  // The record now takes 5 seconds, but the second page has 3 to show its content. It must use the
  // tenant learned on the first page.
  await sandbox.set('fault', { path: 'activity/info/1001', slow: 5000 })
  await page.evaluate(() => void (location.hash = '#/pkg-onsite/meal-ticket/index?activityId=1001'))
  await expect(page.getByRole('button', { name: /今日午餐/ })).toBeVisible({ timeout: 3000 })
  // The record itself is the one call that may go out in the chosen tenant, as the right one isn't
  // known before it is read.
  expect(await straysOf(sandbox)).toEqual(['/activity/activity/info/1001'])
})

test('the hub asks for the rights that neither its own reply nor the context names', async ({
  page,
  sandbox,
}) => {
  await page.route(/activityHub|auth\/context/, async (route) => {
    const reply = await route.fetch()
    // Cuts both lists of codes out of the replies, together with the comma after them so that the
    // JSON stays valid. The entitlement isn't touched, which leaves it for the hub to ask.
    const body = (await reply.text()).replace(/"(module|perm)Codes":\[.*?\],/g, '')
    await route.fulfill({ response: reply, body })
  })
  await openAs(page, sandbox, 'limited', '/pages/hub/index?activityId=1001')
  await said(page, '代客报名')
  // The other key is visible by now, so this one is missing for want of rights and not because the
  // hub is still loading.
  await expect(page.getByText('极速签到')).toBeHidden()
})

test('where the rights in a conference are not enforced, whoever works there may copy it', async ({
  page,
  sandbox,
}) => {
  const copy = '/pkg-activity-setup/activity-form/index?mode=copy&activityId=1001&sourceActivityId=1001'
  await sandbox.set('rights', { username: 'limited', authMode: 'LEGACY' })
  await openAs(page, sandbox, 'limited', copy)
  await said(page, '一键克隆新会议')
})

test('no key leads to a page that would refuse its user', async ({ page, sandbox }) => {
  const dossier = '/pkg-stage-academic/guest-dossier/index?activityId=1001&id=40001'
  // Names four keys that could lead away from the dossier. This user may see one of them, which
  // also lets `doors.click()` work, as Playwright refuses a click that matches several elements.
  const doors = page.getByRole('button', { name: /^(接送机|酒店工作台|播控总控|会场日程)$/ })
  await openAs(page, sandbox, '13900000007', dossier)
  await expect(page.getByText('云杉宾馆')).toBeVisible()
  await expect(doors).toHaveText(['接送机'])
  await doors.click()
  await expect(page.getByRole('tab', { name: /派车批次/ })).toBeVisible()
})

test('an alert leads only those to its page who may open it', async ({ page, sandbox }) => {
  await sandbox.set('rights', { username: 'limited', permCodes: ['onsite_sign:exception'] })
  await openAs(page, sandbox, 'limited', '/pages/alerts/index')
  // The three alerts stay visible with their keys disabled, while the one that fits the right
  // leads to its page.
  await expect(page.getByRole('button', { name: '去处理', disabled: true })).toHaveCount(3)
  await page.getByRole('button', { name: '查看异常工单' }).first().click()
  await expect(page.getByRole('heading', { name: '异常工单' })).toBeVisible()
})

test('whoever may only hold exams is not led to the training ledger', async ({ page, sandbox }) => {
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['exam_eval'],
    permCodes: ['exam_eval:exam'],
  })
  await openAs(page, sandbox, 'limited', '/pkg-ops-biz/exam/index?activityId=1001')
  const exam = page.getByRole('article').filter({ hasText: '录播完课门禁' })
  await exam.getByRole('button', { name: '更多' }).click()
  await expect(page.getByRole('button', { name: /复制作答链接/ })).toBeVisible()
  // The link above proves that the menu is open, so the missing entry isn't just a menu that
  // hasn't appeared.
  await expect(page.getByRole('button', { name: /录播培训台账/ })).toHaveCount(0)
})

test('flags that come as "1" and "0" open and close the same', async ({ page, sandbox }) => {
  await page.route('**/wx/mobile/admin/**', async (route) => {
    const reply = await route.fetch()
    // Turns the flags in the admin replies into strings. In JavaScript the string "0" counts as
    // true, so a plain truth test would turn a no into a yes, and the update dialog checked below
    // would open.
    const body = (await reply.text()).replace(/:true\b/g, ':"1"').replace(/:false\b/g, ':"0"')
    await route.fulfill({ response: reply, body })
  })
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=1001')
  await page.getByRole('button', { name: '报名管理' }).click()
  await expect(page.getByRole('heading', { name: '报名管理' })).toBeVisible()
  await page.goto('/#/pages/mine/index')
  await said(page, '平台管理员')
  await expect(page.getByRole('dialog')).toBeHidden() // no update is offered
})
