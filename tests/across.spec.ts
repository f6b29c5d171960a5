/*
 * Plays through journeys that cross pages, windows, users and servers, and checks what must
 * survive the way and what must not. Tests open the app with `openAs`, steer it by its visible
 * labels, and use `sandbox` to disturb the backend (`set`) and to read which calls reached it
 * (`log`). Windows of one `context` share localStorage, so a sign-in or a server chosen in one
 * concerns the others. Waits for an event are set up before the action that causes it.
 */
import type { Locator, Page } from '@playwright/test'
import { LOGIN, routes } from '../src/platform/routes.ts'
import { pictureOf } from './camera.ts'
import { expect, giveShell, openAs, press, said, scan, tab, test, turn, type Sandbox } from './walk.ts'

const home = '/pages/home/index'
const checkin = '/pkg-onsite/sign-center/index?activityId=1001'
const meals = '/pkg-onsite/meal-ticket/index?activityId=1001'
const conferences = (page: Page) => page.getByRole('article')
const result = (page: Page) => page.locator('.result:visible')
const deskIsReady = (page: Page) => expect(page.getByRole('button', { name: /已签/ })).toContainText('22')

async function openDesk(page: Page, sandbox: Sandbox) {
  // An init script runs ahead of the app's own scripts, and again on later loads, so the desk
  // finds its place at the first read and still has it after a reload.
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await openAs(page, sandbox, 'admin', checkin)
  await deskIsReady(page)
}

test('a ticket in a picture goes from the hall to the canteen as it stands, and only once', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', home)
  await page.getByRole('button', { name: '扫一扫' }).tap()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '相册' }).tap()
  // The prefix `MT:` is gone from what the canteen shows and sends. The rest must arrive
  // untouched: `%2B` mustn't become `+`, and the space has to stay.
  await (await chooser).setFiles(await pictureOf('MT:A%2B1 中'))
  await page.getByRole('dialog').getByRole('button', { name: '春季心血管年会' }).tap()
  await expect(result(page)).toContainText('A%2B1 中')
  await expect(page).toHaveURL(`/#${meals}`)

  await page.reload()
  await expect(page.getByText('已核销').first()).toBeVisible()
  const verified = await sandbox.log('/verify')
  expect(verified.map(({ query }) => query.scanCode).filter(Boolean)).toEqual(['A%2B1 中'])
})

test('a hand scanner serves the desk on top', async ({ page, sandbox }) => {
  async function guestIsRead(code: string, name: string) {
    await page.evaluate(`shell.scan('${code}')`)
    await expect(result(page)).toContainText(name)
  }
  await giveShell(page)
  await openDesk(page, sandbox)
  await guestIsRead('KZ-05', '苏晓棠')
  await page.goto(`/#${meals}`)
  await expect(page.getByRole('button', { name: /今日午餐/ })).toBeVisible()
  await guestIsRead('KZ-13', '顾行舟')
  await page.goBack()
  await guestIsRead('KZ-06', '何景行')
  const scans = await sandbox.log('scanSign')
  // KZ-13 was read while the canteen lay on top, so it must be missing here. A desk still
  // listening from below would have sent it.
  expect(scans.map(({ body }) => body['scanCode'])).toEqual(['KZ-05', 'KZ-06'])
})

/** The second tap comes 150 ms later, however busy the machine is, and meets what the first one has opened. */
const tapTwice = (target: Locator) =>
  target.evaluate(async (element) => {
    element.scrollIntoView({ block: 'center' })
    const { x, y } = element.getBoundingClientRect()
    // Fixed once, before the first tap: with the target's corner at (100, 300) both taps fall on
    // (120, 310), even if the target has moved or gone by then.
    const spot = { clientX: x + 20, clientY: y + 10 }
    const below = () => document.elementFromPoint(spot.clientX, spot.clientY)!
    const tap = (timeStamp: number) => {
      const click = new MouseEvent('click', { ...spot, detail: 1, bubbles: true, cancelable: true })
      // `timeStamp` is read-only on events, so an own property hides the inherited one. `below()`
      // is asked anew for each tap, which sends the second to whatever lies there by then.
      below().dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: timeStamp }))
    }
    const [before, now] = [below(), performance.now()]
    tap(now)
    // Frames pass until another element lies at the spot. How long that really takes doesn't
    // matter, as the second tap claims `now + 150` anyway; if nothing ever changes, the test runs
    // into its timeout.
    while (below() === before) await new Promise(requestAnimationFrame)
    tap(now + 150)
  })

test('a double tap counts once, whatever lies there after the first tap', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', home)
  await expect(conferences(page)).toHaveCount(20)
  await tapTwice(page.getByRole('button', { name: '云杉医学会' }))
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await tapTwice(conferences(page).first().getByRole('heading'))
  await expect(page.getByRole('button', { name: '26 已签 / 45' })).toBeVisible()
  await page.goBack()
  await expect(conferences(page)).toHaveCount(20)

  // The row goes, and the next one moves under the finger
  await page.evaluate(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await page.goto(`/#${checkin}`)
  await tab(page, '数据看板')
  await tapTwice(page.getByRole('button', { name: '代签', exact: true }).first())
  await said(page, /^已为「.+」代签$/)
  const calls = await sandbox.log('activityusersign/sign')
  // The log is searched by a part of the path, which longer paths can contain too; `endsWith`
  // keeps the sign call itself. Two entries would mean that the row which moved up was signed as
  // well.
  expect(calls.filter(({ path }) => path.endsWith('/sign'))).toHaveLength(1)
})

test('a tab with something half-written is not closed unasked', async ({ page, sandbox }) => {
  const asked: string[] = []
  page.on('dialog', async (dialog) => {
    asked.push(dialog.type())
    await dialog.accept()
  })
  // `rules` is declared further down. That works because test bodies run after the whole module
  // has been evaluated.
  await openAs(page, sandbox, 'admin', rules)
  await press(page, '新建餐次')
  await expect(page.getByLabel('餐票名称')).toBeVisible()
  await page.reload()
  expect(asked).toEqual([])
  await press(page, '新建餐次')
  await page.getByLabel('餐票名称').fill('志愿者夜宵')
  // The source of this function is pasted into the script text below and run in the page, so it
  // can use nothing from the test around it.
  const call = () => Object.assign(document.createElement('a'), { href: 'tel:10086' })
  await page.evaluate(`document.body.appendChild((${call})()).click()`) // another app takes it
  expect(asked).toEqual([])
  await page.waitForTimeout(1000)
  // The `tel:` link left the page where it was, so the text is still at stake. Passing that link
  // unasked mustn't extend to this reload a second later.
  await page.reload()
  expect(asked).toEqual(['beforeunload'])
})

/** The app goes to the back, and comes to the front again. */
async function lookAway(page: Page) {
  for (const state of ['hidden', 'visible'] as const) await turn(page, state)
}

/**
 * Returns without waiting for the outcome. Callers have to follow it with an expectation about
 * what should appear, or their next step races the sign-in.
 */
async function signIn(page: Page, username: string) {
  await page.getByLabel('账号').fill(username)
  await page.getByLabel('密码').fill('demo')
  await page.getByLabel('密码').press('Enter')
}
const rules = '/pkg-onsite/meal-ticket/index?activityId=1001&tab=rules'

test('what was half-written outlasts a new sign-in, but not another user', async ({ page, sandbox }) => {
  const title = page.getByLabel('餐票名称')
  async function beginMeal() {
    await press(page, '新建餐次')
    await title.fill('志愿者夜宵')
    await sandbox.set('expire')
    await press(page, '仅保存')
    await expect(page.getByText('会话已失效，请重新登录')).toBeVisible()
  }
  await openAs(page, sandbox, 'admin', rules)
  await beginMeal()
  await signIn(page, 'admin')
  await expect(title).toHaveValue('志愿者夜宵')
  await expect(page.getByRole('dialog')).toBeFocused()
  await press(page, '仅保存')
  await expect(page.getByRole('article').filter({ hasText: '志愿者夜宵' })).toHaveCount(1)

  await page.waitForTimeout(1500) // a second end within this time counts as the first
  await beginMeal()
  await signIn(page, 'limited')
  await expect(page.getByRole('heading', { name: '会务大厅' })).toBeVisible()
  await expect(title).toHaveCount(0)
})

test('the same id on another server is somebody else, also where a second window has set it', async ({
  page,
  context,
  sandbox,
}) => {
  const title = page.getByLabel('餐票名称')
  async function saveTooLate() {
    await sandbox.set('expire')
    await press(page, '仅保存')
    await expect(page.getByLabel('账号')).toBeVisible()
  }
  async function setServer(window: Page, address: string) {
    await window.getByRole('button', { name: /节点/ }).click()
    await window.getByLabel(/自定义服务地址/).fill(address)
    await press(window, '保存')
  }
  await openAs(page, sandbox, 'admin', rules)
  await press(page, '新建餐次')
  await title.fill('志愿者夜宵')
  await saveTooLate()
  await setServer(page, 'https://typo.example')
  // Back from a mistyped address, now with a closing slash. That must still count as the server on
  // which the text was written, so the form returns.
  await setServer(page, `${sandbox.url}/`)
  await signIn(page, 'admin')
  await expect(title).toHaveValue('志愿者夜宵')

  await page.waitForTimeout(1500) // a second end within this time counts as the first
  await saveTooLate()
  const other = await context.newPage()
  await other.goto('/#/pages/login/index')
  // Same backend, other address: `admin` has the same id there, and just the address tells the two
  // apart. This relies on `sandbox.url` containing `localhost`, else nothing would change. The
  // choice is made in `other` while `page` already shows its login form.
  await setServer(other, sandbox.url.replace('localhost', '127.0.0.1')) // its users have the same ids
  await signIn(page, 'admin')
  await expect(page.getByRole('heading', { name: '会务大厅' })).toBeVisible()
  await expect(title).toHaveCount(0)
  await expect(page.getByText('春季心血管年会')).toHaveCount(1)
})

test('whoever signs in anywhere finds their own pages, and nothing of somebody else in any window', async ({
  page,
  context,
  sandbox,
}) => {
  const title = page.getByLabel('餐票名称')
  const hall = (window: Page) => expect(window.getByRole('heading', { name: '会务大厅' })).toBeVisible()
  const other = await context.newPage()
  async function signInElsewhere(username: string) {
    await other.goto('/#/pages/login/index')
    await signIn(other, username)
    await hall(other)
  }
  async function beginMeal() {
    await page.goto(`/#${rules}`)
    await press(page, '新建餐次')
    await title.fill('志愿者夜宵')
  }
  await openAs(page, sandbox, 'admin', rules)
  await beginMeal()
  await other.goto('/#/pages/mine/index')
  await other.getByRole('button', { name: '退出当前设备登录' }).click()
  await other.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
  await signIn(page, 'admin')
  await expect(title).toBeVisible()
  await expect(title).toHaveValue('志愿者夜宵')

  await sandbox.set('expire')
  await press(page, '仅保存')
  await expect(page.getByLabel('账号')).toBeVisible()
  await signInElsewhere('limited')
  // Coming to the front gives `page` an occasion to notice that `limited` has signed in meanwhile.
  // It must neither leave its login form nor drop what `admin` wrote.
  await lookAway(page)
  await signIn(page, 'admin')
  await expect(title).toHaveValue('志愿者夜宵')

  await page.waitForTimeout(1500) // a second end within this time counts as the first
  await sandbox.set('expire')
  await press(page, '仅保存')
  await expect(page.getByLabel('账号')).toBeVisible()
  await signInElsewhere('limited')
  await signIn(page, 'limited')
  await hall(page)
  await expect(title).toHaveCount(0)

  // From here on `page` isn't asked to sign in again. It follows the other window, first from
  // `limited` to `admin`, then back.
  await signInElsewhere('admin')
  await said(page, '已在其他窗口切换账号')
  await beginMeal()
  await signInElsewhere('limited')
  await hall(page)
  await expect(title).toHaveCount(0)
})

test('pages that wait for their user load nothing for whoever signs in in another window', async ({
  page,
  context,
  sandbox,
}) => {
  const tokens: (string | undefined)[] = []
  await openAs(page, sandbox, 'admin', '/pages/copilot/index')
  await page.getByPlaceholder('问签到进度').fill('明早谁在签到台？')
  await sandbox.set('fault', { path: 'bff/alerts', refuse: '系统繁忙' })
  await press(page, '告警')
  await said(page, '系统繁忙')
  await sandbox.set('expire')
  await lookAway(page)
  await expect(page.getByLabel('账号')).toBeVisible()
  const other = await context.newPage()
  await other.goto('/#/pages/login/index')
  await signIn(other, 'limited')
  await expect(other.getByRole('heading', { name: '会务大厅' })).toBeVisible()

  // Listening starts after `limited` has signed in, and `page.on` hears this window alone, so the
  // calls of `other` don't count.
  page.on('request', (call) => call.url().includes('bff/alerts') && tokens.push(call.headers().token))
  await context.setOffline(true)
  // The page must have noticed that it is offline; switching back at once could leave it without
  // any change to react to.
  await page.waitForFunction(() => !navigator.onLine)
  await context.setOffline(false)
  await signIn(page, 'admin')
  await expect(page.getByRole('article').first()).toBeVisible()
  const admin = await page.evaluate(() => localStorage.getItem('kzn_mobile_token'))
  // Comparing sets asks for two things: at least one call was made, and none bore another token. A
  // call for `limited`, or one without a token (`undefined`), would add a second member.
  expect(new Set(tokens)).toEqual(new Set([admin]))
})

test('an ended session is said once; whoever signs in again goes on, and no key leads back', async ({
  page,
  sandbox,
}) => {
  const said = page.getByText('会话已失效，请重新登录')
  // Fills in the password alone, and shadows the `signIn` above. The account is typed by the test
  // beforehand, so a late reply that wiped it would make this sign-in fail.
  async function signIn() {
    await page.getByLabel('密码').fill('demo')
    await page.getByLabel('密码').press('Enter')
    await expect(conferences(page)).toHaveCount(20)
  }
  await openDesk(page, sandbox)
  await sandbox.set('expire')
  await sandbox.set('fault', { path: 'auth/context', slow: 2500, times: 9 })
  const late = page.waitForResponse(/auth\/context/)
  await page.reload() // asks for much at once
  await expect(said).toBeVisible()
  await page.getByLabel('账号').fill('admin')
  await late
  await page.waitForTimeout(500) // longer than the way to the login page takes
  await expect(said).toBeHidden()
  await signIn()

  await page.goto(`/#${checkin}`)
  await deskIsReady(page)
  await sandbox.set('expire')
  await scan(page, 'KZ-05')
  await page.getByLabel('账号').fill('admin')
  await signIn()
  await conferences(page).first().getByRole('heading').click()
  // The double-tap test reads 26 at this button, and KZ-05 makes it 27. So the scan that met the
  // ended session wasn't lost, and counted once.
  await expect(page.getByRole('button', { name: '27 已签 / 45' })).toBeVisible()
  await page.goBack()
  await page.goBack()
  // One step leads back to the hall, the next out of the app to the tab's blank start. A login
  // page left in the history would show up instead.
  await expect(page).toHaveURL('about:blank')
})

test('signed out in one window, the others show no guest; what is typed to sign in stays', async ({
  page,
  context,
  sandbox,
}) => {
  await openDesk(page, sandbox)
  const [mine, login] = [await context.newPage(), await context.newPage()]
  await login.goto('/#/pages/login/index')
  await login.getByLabel('账号').fill('limited')
  await mine.goto('/#/pages/mine/index')
  await mine.getByRole('button', { name: '退出当前设备登录' }).click()
  await mine.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('登录已在其他窗口结束，请重新登录')).toBeVisible()
  await expect(page.getByLabel('账号')).toBeVisible()
  await expect(login.getByLabel('账号')).toHaveValue('limited')
})

test('a figure leads to all that it counts, whatever was looked for before', async ({ page, sandbox }) => {
  const search = async (placeholder: string, text: string) => {
    await page.getByPlaceholder(placeholder).fill(text)
    await page.keyboard.press('Enter')
  }
  await openAs(page, sandbox, 'admin', '/pkg-stage-academic/paper/index?activityId=1001')
  await search('标题 / 作者', '没有这一篇')
  await said(page, '未找到符合当前筛选条件的稿件')
  await tab(page, '盲审专家')
  // The search before left an empty list. The figure says 5, so the click has to drop that search,
  // or the list would still show none.
  await page.getByRole('button', { name: '已分配稿件 5' }).first().click()
  await said(page, '已显示全部 5 篇投稿')

  await page.goto('/#/pkg-ops-biz/apply/index?activityId=1001')
  await search('搜索姓名', '郁北辰')
  await said(page, '已加载全部 1 条报名订单')
  await tab(page, /团组成员/)
  await press(page, /3\s*待审核/)
  await said(page, '已加载全部 3 条报名订单')
  await expect(page.getByPlaceholder('搜索姓名')).toHaveValue('')

  // One conference's page counts what is open in all of them, and says so
  await page.goto('/#/pkg-finance/finance-center/index?activityId=1002')
  await said(page, '当前聚焦本场会议结算')
  await said(page, '本号全部会议')
  await press(page, /2笔\s*待催尾款/)
  await said(page, '春季心血管年会')
})

test('where the backend has nothing, no page speaks of a failure', async ({ page, sandbox }) => {
  test.slow()
  const faults: string[] = []
  page.on('pageerror', ({ message }) => faults.push(message))
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await expect(page.getByRole('heading', { name: 'admin' })).toBeVisible()
  const nothing = { code: 200, data: null, result: null, list: null, page: null }
  // The look-ahead spares the paths under `mobile/admin/auth`, so the user stays signed in while
  // other backend calls get a success with nothing in it.
  await page.route(/\/wx\/(?!mobile\/admin\/auth)/, (route) => route.fulfill({ json: nothing }))
  const pages = routes.filter(({ path }) => path !== LOGIN && !path.includes('exam-score')) // it only leads on
  for (const { path, title } of pages) {
    await page.evaluate((hash) => void (location.hash = hash), `/${path}?activityId=1001&mode=create`)
    await expect(page).toHaveTitle(title)
  }
  // Those below the last one are alive, too
  await expect(page.locator('.read')).toHaveCount(pages.length)
  // Loading must be over before the next check: that a text is absent proves nothing while a
  // request is still pending.
  await expect(page.locator('.wait')).toHaveCount(0)
  await expect(page.getByText(/(加载|读取|操作)失败/)).toHaveCount(0)
  expect(faults).toEqual([])
})
