/*
 * Runs the check-in desk of activity 1001 through scans, check-ins by hand, undoing, exports and
 * bad networks. An answer to a scan appears on the `.result` card; tests read it there, or sample
 * its name tag over time where order and duration matter, and then compare with the requests in
 * the sandbox's log. Delays, refusals and lost replies come from sandbox faults or from
 * `page.route`, and have to be in place before the request they should hit. Many tests begin with
 * `openAtHall`, which settles the venue, so that no scan stops to ask for it.
 */
import type { Page, Route } from '@playwright/test'
import { giveCamera, hang, holdUp } from './camera.ts'
import { expect, giveShell, openAs, press, said, type Sandbox, scan, tab, test, turn } from './walk.ts'

const desk = '/pkg-onsite/sign-center/index?activityId=1001'

const result = (page: Page) => page.locator('.result')
/**
 * The name may end in 已签 or, say, in 已签 +2; without the optional part the locator would lose the
 * button while such a count stands there.
 */
const signed = (page: Page) => page.getByRole('button', { name: /已签( \+\d+)?$/ })
/**
 * Puts the result card away, which has to happen before the tabs and keys of the desk are used
 * again.
 */
const unfold = (page: Page) => press(page, '收起')

async function openAtHall(page: Page, sandbox: Sandbox) {
  // The key ends in the activity's id and the value is the venue's. It must be stored before the
  // page loads; the wait for 22 then shows that the venue was taken up and its figures are in,
  // since without a venue the desk counts 26.
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await openAs(page, sandbox, 'admin', desk)
  await expect(signed(page)).toContainText('22')
}

/** 1 in, 2 out, scanned or by hand: as they came to the backend */
const signTypes = async (sandbox: Sandbox) =>
  (await sandbox.log('activityusersign/s'))
    .filter(({ path }) => /\/(scanSign|sign)$/.test(path))
    .map(({ body, query }) => Number(query.type ?? (body as { type: number }).type))

/** Guests, each as often as the backend was asked to check them in */
const signedByHand = async (sandbox: Sandbox) =>
  (await sandbox.log('activityusersign/sign'))
    .filter(({ path }) => path.endsWith('/sign'))
    .map(({ query }) => query.activityUserId)

/** Notes now, and every 50 ms, what stands on the name tag. */
async function watchTag(page: Page) {
  await page.evaluate(() => {
    const tag = () => document.querySelector('.result h2')!.textContent
    // The list hangs on the page's global object so that later `evaluate` calls can reach it; a
    // reload would lose it. The card's heading must already be in the document, and reads "-"
    // before the first guest. Some 20 samples make a second.
    const seen: string[] = (Object(globalThis).seen = [tag()])
    setInterval(() => seen.push(tag()), 50)
  })
  return () => page.evaluate((): string[] => Object(globalThis).seen)
}

test('a guest is checked in at the venue that staff name first', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', desk)
  await expect(signed(page)).toContainText('26')
  const field = page.getByPlaceholder('扫码枪直扫')
  const venues = page.getByRole('dialog', { name: '选择核销所属会场' })

  await field.fill('138 0000 0001') // out of a chat
  await field.press('Enter')
  await venues.getByRole('button', { name: '取消' }).click()
  await said(page, '核销前请先指定具体签到会场')
  expect(await sandbox.log('scanSign')).toEqual([])

  // The field isn't filled again: the number has to survive the cancelled choice of venue, and
  // only now is it sent.
  await press(page, '核销')
  await venues.getByRole('button', { name: '主会场' }).click()
  for (const text of ['入场签到成功', '陈一诺', '备注提醒：需轮椅通道', '主会场'])
    await expect(result(page)).toContainText(text)
  await unfold(page)
  await expect(page.getByRole('button', { name: '通过 · 陈一诺' })).toBeFocused()
  await tab(page, '数据看板')
  await tab(page, '极速核销')
  await said(page, '本台最新核销')
  await expect(signed(page)).toContainText('23') // at this venue: 22 before

  await scan(page, 'KZ-04')
  await expect(result(page)).toContainText('网络报名请到服务台换证')
  await unfold(page)
  // A refusal by the backend is a final answer, not a scan waiting for network, so the offline
  // list stays empty.
  await press(page, '离线')
  await said(page, '当前分类暂无离线记录')
})

test('of two badges before the camera the one in the middle counts, the other one once it has gone', async ({
  page,
  sandbox,
}) => {
  // The camera is an init script too, so it has to be given before the page is opened.
  await giveCamera(page)
  await openAtHall(page, sandbox)
  await hang(page, 'KZ-16')
  await holdUp(page, 'KZ-14')
  // After this key, a single press on 极速扫码签到 serves one code after the other. The next test leaves
  // the key alone and has to press for each guest.
  await press(page, '单次扫码')
  await press(page, '极速扫码签到')
  const codes = async () => (await sandbox.log('scanSign')).map(({ body }) => body['scanCode'])
  await expect.poll(codes, { timeout: 15_000 }).toEqual(['KZ-14']) // the reader loads first
  // The code at the edge is in the picture all this time. Two seconds without a second request
  // show that it is held back, not just read later.
  await page.waitForTimeout(2000)
  expect(await codes()).toEqual(['KZ-14'])
  await holdUp(page)
  await expect.poll(codes).toEqual(['KZ-14', 'KZ-16'])
  await expect(page.getByRole('dialog').getByRole('status')).toHaveText(/^通过，白予墨/)

  // The token is 120 characters long, which makes a much denser code than a short badge number. It
  // must be read all the same, and then be answered as a code that belongs to no guest.
  await holdUp(page, `https://example.com/checkin?activityId=1001&placeId=10011&token=${'ab12'.repeat(30)}`)
  await said(page, /未找到该参会人/)
  await expect(page.locator('video')).toBeInViewport({ ratio: 1 })
})

test('beside a poster each guest is checked in at one press, and a badge held still has an answer at each', async ({
  page,
  sandbox,
}) => {
  await giveCamera(page)
  await openAtHall(page, sandbox)
  await holdUp(page, 'https://example.com/poster')
  await press(page, '极速扫码签到')
  await expect(result(page)).toContainText('未找到该参会人', { timeout: 15_000 }) // the reader loads first

  // The poster is still before the camera at this press. It must not use up the press, or the
  // badge that follows a second later would find no reader waiting.
  await press(page, '极速扫码签到')
  await page.waitForTimeout(1000) // the guest takes out the badge
  await holdUp(page, 'KZ-05')
  await expect(result(page)).toContainText('入场签到成功')
  // Poster and first badge made two requests, so the two repeats bring the log to 3 and 4. Had the
  // poster been sent again, the count would be too high.
  for (const answers of [3, 4]) {
    await press(page, '极速扫码签到')
    await said(page, '此码刚扫过，稍候再次识别')
    await expect.poll(() => sandbox.log('scanSign')).toHaveLength(answers)
    await expect(result(page)).toContainText('重复扫码')
  }
})

test('without network scans are kept, and get their answer when it is back', async ({
  page,
  sandbox,
  context,
}) => {
  // Both pages belong to one context and so share `localStorage`, where the offline queue is kept.
  // Whichever page uploads, each has to show the answer to its own scan: a success here, a refusal
  // there.
  const other = await context.newPage()
  for (const desk of [page, other]) await openAtHall(desk, sandbox)
  await context.setOffline(true)
  for (const [desk, code] of [
    [page, 'KZ-05'],
    [other, 'KZ-03'],
  ] as const) {
    await scan(desk, code)
    await expect(result(desk)).toContainText(code)
    await expect(result(desk)).toContainText('弱网已暂存至离线队列（联网自动补传）')
  }
  await context.setOffline(false)
  await expect(result(page)).toContainText('补传成功')
  await expect(result(other)).toContainText('该报名尚未付款')
  await unfold(page)
  await tab(page, '台账流水')
  await expect(page.locator('.entry', { hasText: '苏晓棠' })).toBeVisible()
})

test('whoever leaves while their sign-in still waits has left', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  const types: number[] = []
  let isBusy = true
  await page.route('**/scanSign', (route) => {
    types.push(route.request().postDataJSON().type)
    // 429 stands for a backend that is reached but too busy, so the sign-in stays in the queue and
    // is tried again.
    return isBusy ? route.fulfill({ status: 429 }) : route.continue()
  })
  await scan(page, 'KZ-05')
  await expect.poll(() => types.length).toBe(4) // the next upload takes another 2 s
  isBusy = false
  await unfold(page)
  await press(page, '离场签退')
  // The backend would take this scan now, but the sign-in still waits. Sent at once, the sign-out
  // would overtake it, so it has to join the queue behind it.
  await scan(page, 'KZ-05')
  await expect(result(page)).toContainText('弱网已暂存至离线队列（联网自动补传）')
  await expect(result(page)).toContainText('补传成功')
  // The first four entries are the uploads that got 429. What follows is the sign-in that
  // succeeds, and only then the sign-out.
  expect(types.slice(4)).toEqual([1, 2])
})

test('nobody leaves before they came, though the sign-in was still being asked about, by scan or by hand', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  let asked: Route | undefined
  // The first request is caught and left without a reply; while `asked` is set, later ones pass.
  // `ask` clears it to catch the next guest's request.
  await page.route('**/scanSign', (route) => (asked ? route.continue() : void (asked = route)))
  async function ask(code: string) {
    asked = undefined
    await scan(page, code)
    await expect.poll(() => asked).toBeDefined()
    await expect(result(page)).toContainText('正在核验')
    await unfold(page)
  }
  await ask('KZ-05')
  await press(page, '离场签退')
  await page.waitForTimeout(1000) // sooner, a reader has seen the same code twice
  await scan(page, 'KZ-05')
  // An aborted request never reaches the sandbox and so isn't in its log. The sign-in is counted
  // when it is sent again, and the sign-out has to come after it.
  await asked!.abort()
  await expect.poll(() => signTypes(sandbox)).toEqual([1, 2])

  await expect(result(page)).toContainText('补传成功')
  await unfold(page)
  await press(page, '入场签到')
  await ask('KZ-06')
  await tab(page, '人工快搜补签')
  await press(page, /^何景行/)
  // The same order is asked of a sign-out by hand, which goes through another endpoint: it may not
  // run ahead of the scan of 何景行 that is still held.
  await press(page, '确认离场签退')
  await asked!.abort()
  await expect.poll(() => signTypes(sandbox)).toEqual([1, 2, 1, 2])
  await expect(result(page)).toContainText('KZ-06')
})

test('whom the queue has refused is no longer missing once 「离线」 has sent them again', async ({
  page,
  sandbox,
  context,
}) => {
  await openAtHall(page, sandbox)
  await context.setOffline(true)
  await scan(page, 'KZ-06')
  await expect(result(page)).toContainText('弱网已暂存')
  // Set while the phone is still offline, so that the first upload after the network returns is
  // the one refused.
  await sandbox.set('fault', { path: 'scanSign', refuse: '签到尚未开始' })
  await context.setOffline(false)
  await expect(result(page)).toContainText('签到尚未开始')
  await unfold(page)
  await tab(page, '台账流水')
  await press(page, /^未签名单/)
  const missing = page.getByRole('button', { name: '何景行' })
  await expect(missing).toBeVisible()
  await press(page, '离线')
  await press(page, '重试同步')
  await said(page, '重试补传成功')
  // The list of the missing is not opened anew: it has to drop the guest by itself once the retry
  // has succeeded.
  await expect(missing).toBeHidden()
})

test('a slow reply holds nobody else up, and each answer stands until it could be read', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  const tags = await watchTag(page)
  // KZ-05 waits 2.5 seconds for her reply, while the two guests after her are answered and shown.
  await sandbox.set('fault', { path: 'scanSign', slow: 2500 })
  await scan(page, 'KZ-05')
  await expect(result(page)).toContainText('正在核验')
  for (const code of ['KZ-04', 'KZ-07']) await scan(page, code)
  await expect(result(page)).toContainText('还有 1 位待核验')
  await expect(result(page)).toContainText('苏晓棠')
  await expect(page.getByRole('status')).toHaveText(/^通过，宋时雨，座位：/) // said in one piece
  const seen = await tags()
  const order = ['KZ-05', '网络报名请到服务台换证', '宋时雨']
  // A set keeps the order of first appearance. The slice leaves out the "-" from before the scans;
  // KZ-05 is listed by code, as no name is known until the reply.
  expect([...new Set(seen)].slice(1, 4)).toEqual(order)
  // At 50 ms a sample, at least 13 of them mean that each answer stood for about 0.6 seconds.
  for (const name of order.slice(1)) expect(seen.filter((tag) => tag === name).length).toBeGreaterThan(12)
})

test('guests get their answers while the network sets a wrong clock right', async ({ page, sandbox }) => {
  await page.clock.install({ time: Date.now() + 3_600_000 })
  await openAtHall(page, sandbox)
  await scan(page, 'KZ-05')
  await expect(result(page)).toContainText('苏晓棠')
  // Sets the time back by an hour without waiting. Anything that measured a pause by the wall
  // clock would now get a negative span of 3,600,000 ms and could hold the next answer for an
  // hour.
  await page.clock.setSystemTime(Date.now())
  await scan(page, 'KZ-03')
  await expect(result(page)).toContainText('该报名尚未付款')
})

test("an earlier guest's late pass doesn't stand for the one who is refused", async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  await sandbox.set('fault', { path: 'scanSign', slow: 1500 })
  for (const code of ['KZ-05', 'KZ-03']) await scan(page, code)
  await expect(result(page)).toContainText('该报名尚未付款')
  // The tap that was on its way is meant for nobody else
  await page.getByRole('button', { name: '上报异常' }).evaluate(async (key: HTMLElement) => {
    // The wait runs inside the page, frame by frame, so that the tap falls right after the card
    // has changed to the late guest. From outside, it would come too late to test anything.
    const tag = document.querySelector('.result h2')!
    while (tag.textContent !== '苏晓棠') await new Promise(requestAnimationFrame)
    key.click()
  })
  // The refused guest has to return after the late pass, and still be there 1.5 seconds on. A tap
  // that was heard would have led away from the card.
  await expect(result(page)).toContainText('该报名尚未付款')
  await page.waitForTimeout(1500)
  await expect(result(page)).toContainText('该报名尚未付款')
})

test('a late answer brings back nobody whose check-in was taken back meanwhile', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  await sandbox.set('fault', { path: 'scanSign', slow: 2000 })
  for (const code of ['KZ-05', 'KZ-06']) await scan(page, code)
  await expect(result(page)).toContainText('何景行')
  await press(page, '撤销')
  await press(page, '确认撤销') // waits for that answer
  await said(page, '已撤销签到')
  // The samples begin after the undoing. For 1.2 seconds they may show nobody but 苏晓棠, whose late
  // answer took the place of the guest who was taken back.
  const tags = await watchTag(page)
  await page.waitForTimeout(1200)
  expect(new Set(await tags())).toEqual(new Set(['苏晓棠']))
})

test('a refusal can be read, whoever comes next, and whatever became of its reply', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  const tags = await watchTag(page)
  await scan(page, 'KZ-03')
  await expect(result(page)).toContainText('该报名尚未付款')
  await scan(page, 'KZ-05')
  await expect(result(page)).toContainText('苏晓棠')

  await sandbox.set('fault', { path: 'scanSign', slow: 1000 })
  await sandbox.set('fault', { path: 'scanSign', drop: true })
  for (const code of ['KZ-06', 'KZ-04', 'KZ-07']) await scan(page, code)
  await expect(result(page)).toContainText('何景行')
  const seen = await tags()
  // More than 15 samples are about 0.8 seconds for each refusal. That holds for the one followed
  // by another scan as well as for the one sent while replies are slowed and dropped.
  for (const refusal of ['该报名尚未付款', '网络报名请到服务台换证'])
    expect(seen.filter((name) => name === refusal).length).toBeGreaterThan(15)
})

test('whoever is refused waits for nobody who got no answer, and stands there again between them', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  const asked: string[] = []
  await page.route('**/scanSign', async (route) => {
    const { scanCode } = route.request().postDataJSON()
    asked.push(scanCode)
    if (scanCode === 'KZ-03') return route.continue()
    // Until KZ-05 is asked about a second time, every request but that for KZ-03 fails. So three
    // guests go unanswered, and the refusal overtakes them.
    if (asked.filter((code) => code === 'KZ-05').length < 2) return route.abort()
    await new Promise((resolve) => setTimeout(resolve, 600)) // the card that stands learns more
    return scanCode === 'KZ-05' ? route.continue() : route.abort()
  })
  const tags = await watchTag(page)
  for (const code of ['KZ-05', 'KZ-06', 'KZ-07', 'KZ-03']) await scan(page, code)
  // Keeps a sample only where it differs from the one before: "-", "-", KZ-05, red, red gives "-",
  // KZ-05, red. Unlike a set, this still shows a card that comes back.
  const turns = async () => (await tags()).filter((tag, n, all) => tag !== all[n - 1])
  const red = '该报名尚未付款'
  // The refusal appears twice: after KZ-05, and again after KZ-06 has had a turn. KZ-07 gets no
  // card, and is found as a button further down.
  await expect.poll(turns, { timeout: 10_000 }).toEqual(['-', 'KZ-05', red, 'KZ-06', red])
  expect((await tags()).filter((tag) => tag === 'KZ-05').length).toBeLessThan(22) // a second
  await page.waitForTimeout(600) // a card that has just come back takes no tap
  await unfold(page) // something has to be done by hand: nobody's late answer lies over it
  await expect(page.getByRole('button', { name: /KZ-07/ })).toBeVisible()
  await expect(result(page)).toBeHidden()
})

test('answers that come while the phone is in a pocket are read one by one, and nobody is asked about twice', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  await sandbox.set('fault', { path: 'scanSign', slow: 300, times: 3 })
  for (const code of ['KZ-05', 'KZ-06', 'KZ-07']) await scan(page, code)
  await turn(page, 'hidden')
  // Five times the delay of 300 ms, so the replies have come in while nobody could see them.
  await page.waitForTimeout(1500)
  // Sampling starts before the page is shown again; otherwise the first of the three answers might
  // be missed.
  const tags = await watchTag(page)
  await turn(page, 'visible')
  await expect
    .poll(async () => [...new Set(await tags())].sort())
    .toEqual(['-', '何景行', '宋时雨', '苏晓棠'])
  // Coming back to the page must not send again what was already answered: three scans, three
  // requests.
  expect(await sandbox.log('scanSign')).toHaveLength(3)
})

test('whoever is refused once the next guest stands there comes back in red', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  let isLost = true
  await page.route('**/scanSign', async (route) => {
    if (!route.request().postData()!.includes('KZ-03')) return route.continue()
    // The first request for KZ-03 fails and puts the scan into the queue. The second is held until
    // 苏晓棠 is on the card, so the refusal is sure to arrive while someone else stands there.
    if (isLost) await route.abort()
    else
      await expect(result(page))
        .toContainText('苏晓棠')
        .then(() => route.continue())
    isLost = false
  })
  await scan(page, 'KZ-03')
  await expect(result(page)).toContainText('弱网已暂存')
  await scan(page, 'KZ-05')
  for (const text of ['离线签到被拒绝', '该报名尚未付款', 'KZ-03'])
    await expect(result(page)).toContainText(text)
  // The refusal belongs on the card, where it waits to be read; a toast would pass.
  await expect(page.locator('.toast')).toBeHidden()
})

test('a lost reply costs nobody else an answer; a closed page keeps whoever waits', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  const tags = await watchTag(page)
  // `route.fetch` lets the backend do its work, but as the route is never fulfilled the page hears
  // nothing. Sent again, the scan is answered as already signed, 已签到（幂等同步）.
  const unheard = (route: Route) => void route.fetch()
  await page.route('**/scanSign', unheard, { times: 1 })
  for (const code of ['KZ-05', 'KZ-06']) await scan(page, code)
  await expect(result(page)).toContainText('已签到（幂等同步）')
  await expect.poll(async () => [...new Set(await tags())].slice(1)).toEqual(['何景行', 'KZ-05'])

  await sandbox.set('fault', { path: 'scanSign', slow: 500, times: 2 })
  for (const code of ['KZ-08', 'KZ-09']) await scan(page, code)
  // Leaves while KZ-08 and KZ-09 are still without a reply.
  await page.goBack()
  const asked = async () => new Set((await sandbox.log('scanSign')).map(({ body }) => body['scanCode']))
  // Four different codes in all, two from before and two from after. A set is counted because a
  // scan may be sent more than once.
  await expect.poll(async () => (await asked()).size).toBe(4)
})

test('an ended session keeps the scan; the venues known to the phone are asked for without the backend', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', desk)
  await expect(signed(page)).toContainText('26')
  // The first visit has stored the venues on the phone. After the reload their list is refused up
  // to nine times, so the choice of venue further down can only come from that store.
  await sandbox.set('fault', { path: 'findByActivityId', refuse: '系统繁忙', times: 9 })
  await page.reload()
  await expect(signed(page)).toContainText('26')
  await sandbox.set('fault', { path: 'scanSign', status: 401 })
  await scan(page, 'KZ-05')
  await page.getByRole('dialog').getByRole('button', { name: '主会场' }).click()
  await expect(page.getByPlaceholder('密码')).toBeVisible()
  const queue = await page.evaluate(() => localStorage.getItem('kzn_mobile_offline_checkin_queue'))
  // The 401 leads to the login, yet the entry must remain, with its venue and still PENDING, to be
  // sent after the next login.
  expect(JSON.parse(queue!)).toMatchObject([{ scanCode: 'KZ-05', placeId: '10011', status: 'PENDING' }])
})

test('an export that takes its time holds nobody at the door, and comes once', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  // The wait is begun before anything is pressed and awaited only at the end, so the download
  // can't slip by in between.
  const file = page.waitForEvent('download')
  await sandbox.set('fault', { path: 'activityusersign/exportFull', slow: 6000 })
  const exports = async () => {
    await tab(page, '台账流水')
    await press(page, '导出本场报表')
    await press(page, /导出签到完整报表/)
    await expect(page.locator('.toast')).toHaveText('正在下载文件...')
  }
  await exports()
  await page.goBack()
  await tab(page, '数据看板')
  // The first export is still running, as its reply takes 6 seconds. The second request has to
  // join it: the log holds one call at the end.
  await exports() // by mistake, or since nobody knows whether it goes on
  await scan(page, 'KZ-05')
  await expect(result(page)).toContainText('苏晓棠')
  await unfold(page)
  expect((await file).suggestedFilename()).toBe('签到完整报表.xlsx')
  expect(await sandbox.log('exportFull')).toHaveLength(1)
})

test('a repeated guest can be forced or taken back where they were scanned', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  await scan(page, 'KZ-02')
  await expect(result(page)).toContainText('重复扫码（此前已签到）')
  await press(page, '强制再次签到')
  await press(page, '确认强签')
  await expect(result(page)).toContainText('已强制再次签到')
  await press(page, '撤销')
  await press(page, '确认撤销')
  await said(page, '已撤销签到')
  await expect(result(page)).toBeHidden()
  expect(await sandbox.log('cancelSign')).toMatchObject([
    {
      body: {
        activityId: '1001',
        activityUserId: '5002',
        placeId: '10011',
      },
    },
  ])
})

test('「代签」 is heard once, for the guest under the finger; then soon for the next one', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  await tab(page, '数据看板')
  const key = page.getByRole('button', { name: '代签', exact: true })
  await expect(key).toHaveCount(3)
  // Holds each request for 120 ms, so that taps can come before the list has learnt of the last
  // one.
  await page.route('**/wx/**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 120))
    await route.continue()
  })
  /** Taps the same spot at these times, in milliseconds, whatever lies there by then. */
  const tapAt = (...times: number[]) =>
    key.first().evaluate(async (element, times) => {
      // The spot is measured once. Later taps go to whatever `elementFromPoint` finds there, which
      // may be the next guest once the list has moved up.
      element.scrollIntoView({ block: 'center' })
      const { x, y } = element.getBoundingClientRect()
      const spot = { clientX: x + 10, clientY: y + 10 }
      const start = performance.now()
      for (const time of times) {
        // Times count from the common start, so a late timer doesn't push the following taps back.
        await new Promise((resolve) => setTimeout(resolve, start + time - performance.now()))
        const click = new MouseEvent('click', { ...spot, detail: 1, bubbles: true, cancelable: true })
        document.elementFromPoint(spot.clientX, spot.clientY)!.dispatchEvent(click)
      }
    }, times)
  const guests = () => signedByHand(sandbox)

  // Three taps within 550 ms may check in one guest only, though another one moves under the
  // finger.
  await tapAt(0, 350, 550)
  await expect(key).toHaveCount(2)
  await page.waitForTimeout(600)
  expect(await guests()).toHaveLength(1)
  await tapAt(0, 450)
  await expect(key).toHaveCount(1)
  // As many different guests as requests: the second round reached the next guest, and neither was
  // sent twice.
  expect(new Set(await guests()).size).toBe(2)
  expect(await guests()).toHaveLength(2)

  // The list that still shows them is old
  await sandbox.set('fault', { path: 'signStats', drop: true, times: 2 })
  // With the figures dropped, the list keeps showing whoever was just checked in. Of two taps 2
  // seconds apart, only the first may count, which makes three requests in all.
  await tapAt(600, 2600)
  await press(page, '重试')
  await said(page, '嘉宾均已签到落座')
  expect(await guests()).toHaveLength(3)
})

test("on another period's list nobody is checked in by hand", async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  const key = page.getByRole('button', { name: '代签', exact: true })
  await press(page, /^明日签到/)
  await tab(page, '人工快搜补签')
  await press(page, /何景行.*未签到/)
  await press(page, '确认入场签到')
  await said(page, '「今日签到」已开始，请先切换')
  await expect(page.getByRole('dialog')).toBeHidden()

  await tab(page, '数据看板')
  await expect(key).toHaveCount(6)
  await page.waitForTimeout(500) // the list has just moved
  await key.first().click()
  await said(page, '「今日签到」已开始，请先切换')
  // The desk itself turns the tap down, before any request. After 切换 the same key works and sends
  // one.
  expect(await signedByHand(sandbox)).toHaveLength(0)
  await press(page, '切换')
  await expect(key).toHaveCount(3)
  await page.waitForTimeout(500)
  await key.first().click()
  await expect(key).toHaveCount(2)
  expect(await signedByHand(sandbox)).toHaveLength(1)
})

test('between two periods nobody is checked in twice, though the lists still name them', async ({
  page,
  sandbox,
}) => {
  await page.route('**/signStats?*', async (route) => {
    const json = await (await route.fetch()).json()
    // With the first period ended and none running, the desk falls to the one that comes next.
    json.periods[0].status = 'ended'
    await route.fulfill({ json })
  })
  await page.route('**/9001/detail', async (route) => {
    const json = await (await route.fetch()).json()
    const absent = { signed: false, signType: 0, signTime: '' }
    // `splice(0)` empties the list and hands over its old entries, which are then put back as
    // absent. The hall thus goes on naming guests as missing after they were checked in.
    for (const { assignment, ...slot } of json.data.slots.splice(0))
      json.data.slots.push({ ...slot, ...absent, assignment: assignment && { ...assignment, ...absent } })
    await route.fulfill({ json })
  })
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await openAs(page, sandbox, 'admin', desk)
  await expect(page.getByRole('button', { name: /^明日签到/ })).toHaveAttribute('aria-pressed', 'true')
  await scan(page, 'KZ-11')
  await expect(result(page)).toContainText('入场签到成功')
  await unfold(page)
  await tab(page, '人工快搜补签')
  await expect(page.getByRole('button', { name: /^方思齐/ })).toContainText('已签到')

  // The same guest can have a row in a tab that is hidden, so only visible ones count.
  const line = (name: string) => page.locator('.row', { hasText: name }).filter({ visible: true })
  const sign = (name: string) => line(name).getByRole('button', { name: '代签', exact: true }).click()
  await tab(page, '数据看板')
  await sign('方思齐')
  // 方思齐 was scanned above, though the list still offers 代签. Instead of a second check-in there has
  // to be a question first.
  await expect(page.getByRole('dialog')).toContainText('已签到')
  await press(page, '再次确认入场签到')
  await expect(line('方思齐')).toContainText('已签')
  await sign('袁若琳')
  await expect(line('袁若琳')).toContainText('已签')
  await tab(page, /3D 热力/)
  await expect(line('袁若琳')).toContainText('已签')
  await press(page, /^答谢晚宴/) // where they have no seat
  await expect(line('袁若琳')).toBeHidden()
  await press(page, /^开幕式/)
  await expect(line('袁若琳')).toContainText('已签')
  await press(page, /^袁若琳/)
  await expect(page.locator('.seat')).toContainText('已签到')
  // One is the repeat that was confirmed, the other 袁若琳. The scan at the start went through
  // another endpoint and isn't counted.
  expect(await signedByHand(sandbox)).toHaveLength(2)
})

test('「代签」 beside the 3D hall waits for a new one', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  await tab(page, /3D 热力/)
  const key = page.getByRole('button', { name: '代签', exact: true })
  await expect(key).toHaveCount(3)
  // The check-in succeeds but the new hall can't be fetched, so the seats on show are out of date
  // until 刷新.
  await sandbox.set('fault', { path: '/detail', refuse: '系统繁忙' })
  await key.first().click()
  await said(page, /已为「.+」代签/)
  await page.waitForTimeout(1500) // the next guest's turn
  expect(await key.count()).toBe(2)
  await press(page, '刷新')
  await said(page, '未到 VIP 快速定位 (2)')

  await tab(page, '数据看板') // where somebody may be checked in
  await sandbox.set('fault', { path: '/detail', slow: 1500 })
  await tab(page, /3D 热力/)
  // The old hall may still name somebody checked in elsewhere, so its keys stay shut for the 1.5
  // seconds until the new one is there.
  await expect(key.first()).toBeDisabled()
  await expect(key.first()).toBeEnabled()
})

test('a tap meant for a VIP whom the next desk has just checked in is not taken for the one behind', async ({
  page,
  sandbox,
}) => {
  await openAtHall(page, sandbox)
  await tab(page, '数据看板')
  const key = page.getByRole('button', { name: '代签', exact: true })
  await expect(key).toHaveCount(3)
  // While the page is hidden, a colleague checks in the first of the missing VIPs. The page learns
  // of it only when it is shown again, and then the rows move up.
  await turn(page, 'hidden')
  const family = '/activity/activityusersign'
  const at = 'activityId=1001&placeId=10011'
  const { seatOverview } = await sandbox.colleague(`${family}/signStats?${at}`)
  const [{ activityUserId }] = seatOverview.unarrivedVips
  await sandbox.colleague(`${family}/sign?${at}&activityUserId=${activityUserId}&type=1`)
  // Not awaited here: the loop has to be running in the page before the list moves, which the call
  // to `turn` brings about.
  const tapped = key.last().evaluate(async (last: HTMLElement) => {
    const { top } = last.getBoundingClientRect()
    while (last.getBoundingClientRect().top === top) await new Promise(requestAnimationFrame)
    const moved = performance.now()
    // Blocks the page for half a second after the move. A guard that only counted time since the
    // change would let the tap through, although nobody has seen the new rows yet.
    while (performance.now() < moved + 500); // a hall is drawn before anything shows
    await new Promise(requestAnimationFrame)
    last.click()
  })
  await page.waitForTimeout(200)
  await turn(page, 'visible')
  await tapped
  await page.waitForTimeout(500)
  // The colleague's guest is gone and the early tap has taken nobody else: 3 - 1 = 2. A tap on the
  // settled list then counts.
  await expect(key).toHaveCount(2)
  await key.last().click()
  await expect(key).toHaveCount(1)
})

test('a check-in by hand whose reply was lost is looked up, not repeated', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  await tab(page, '人工快搜补签')
  const guest = page.getByRole('button', { name: '陈一诺' })
  await expect(guest).toContainText('未签到')
  await guest.click()
  await sandbox.set('fault', { path: 'activityusersign/sign', lose: true })
  await press(page, '确认入场签到')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(guest).toContainText('已签到')
  await expect(page.getByRole('dialog')).toBeHidden()
  const signed = await signedByHand(sandbox)
  // The guest's new state was read from the backend; a repeated request would make two.
  expect(signed).toHaveLength(1)

  // A colleague takes it back first
  const taken = { activityId: '1001', activityUserId: signed[0], placeId: '10011' }
  // Opens the guest's dialog before the colleague undoes the check-in, so that it offers an undo
  // that no longer applies.
  await guest.click()
  await sandbox.colleague('/activity/activityusersign/cancelSign', taken)
  await press(page, '撤销签到')
  await press(page, '确认撤销')
  await said(page, '未找到可撤销的签到记录')
  await expect(guest).toContainText('未签到')
})

test('what the next desk does meanwhile shows here, and is not done again', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  await tab(page, '人工快搜补签')
  const guest = page.getByRole('button', { name: '陈一诺' })
  await expect(guest).toContainText('未签到')
  const family = '/activity/activityusersign'
  await sandbox.colleague(`${family}/sign?activityId=1001&activityUserId=5006&type=1&placeId=10011`)
  await press(page, /何景行.*未签到/)
  await expect(page.getByRole('dialog')).toContainText('已签到')
  await press(page, '关闭')
  await scan(page, 'KZ-05')
  await press(page, '上报异常')
  await press(page, '关闭')
  await sandbox.colleague(`${family}/sign?activityId=1001&activityUserId=5001&type=1&placeId=10011`)
  await sandbox.colleague(`${family}/cancelSign`, { activityId: '1001', activityUserId: '5005' })
  // Meanwhile one guest was checked in and the one on the card taken back. The return has to
  // refresh the list, while the undo on the old card gets the backend's answer and closes it.
  await page.goBack()
  await expect(guest).toContainText('已签到')
  await press(page, '撤销')
  await press(page, '确认撤销')
  await said(page, '未找到可撤销的签到记录')
  await expect(result(page)).toBeHidden()
})

test('the missing stay unfolded while they are checked in, here and at the next desk', async ({
  page,
  sandbox,
}) => {
  // Twenty more guests bring the missing to 43, more than the 30 shown at first, so that there is
  // a rest to unfold.
  const userList = Array.from({ length: 20 }, (_, n) => ({
    contact: `团员${n}`,
    mobile: `139000000${n + 10}`,
    applyActivityChannelConfigId: '11',
  }))
  await sandbox.colleague('/activity/activityuserapplyorder/createBatchOrderAdmin', { status: 1, userList })
  await page.clock.install()
  await openAtHall(page, sandbox)
  await tab(page, '台账流水')
  await press(page, /^未签名单/)
  await expect(page.getByRole('button', { name: '何景行' })).toBeVisible()
  const nextDesk = (guest: number) =>
    sandbox.colleague(
      `/activity/activityusersign/sign?activityId=1001&activityUserId=${guest}&type=1&placeId=10011`,
    )
  await nextDesk(5006)
  // The label still says 43, as this desk hasn't heard of the colleague's check-in. Loading the
  // rest brings the true number, 42.
  await press(page, '加载更多未签（30/43）')
  await said(page, '已显示全部 42 人')
  await expect(page.getByRole('button', { name: '何景行' })).toBeHidden()

  // The line belongs to the scans: every 15 seconds only the figures come
  const reads = async (path: string) => (await sandbox.log(path)).length
  const [figures, lists] = [await reads('signStats'), await reads('searchAttendee')]
  await page.clock.fastForward(15_000)
  await expect.poll(() => reads('signStats')).toBe(figures + 1)
  expect(await reads('searchAttendee')).toBe(lists)

  await press(page, /团员19/)
  await press(page, '确认入场签到')
  await said(page, '已显示全部 41 人')

  await press(page, /许文博/)
  await nextDesk(5004)
  await turn(page, 'hidden')
  await turn(page, 'visible')
  await said(page, '「许文博」已不在未签名单中')
  await expect(page.getByRole('dialog')).toBeHidden()
  await said(page, '已显示全部 40 人')
})

test('figures and exports stay with the session that ran as the page opened', async ({ page, sandbox }) => {
  // The route reads this at every reply, so a new value changes the periods from the next request
  // on.
  let sessions: Record<string, string> = { 上午: 'active', 下午: 'upcoming' }
  /** The second reply, the first one about a session, waits for this */
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/signStats?*', async (route) => {
    const reply = await (await route.fetch()).json()
    // The first request names no period and passes. The one for the chosen period waits, and until
    // then a dash has to stand instead of figures for the whole day.
    if (route.request().url().includes('startTime')) await held
    const periods = Object.entries(sessions).map(([label, status]) => ({
      label,
      startTime: label,
      endTime: label,
      status,
    }))
    await route.fulfill({ json: { ...reply, periods } })
  })
  await openAs(page, sandbox, 'admin', desk)
  const session = (name: string) => page.getByRole('button', { name })
  const isChosen = (name: string) => expect(session(name)).toHaveAttribute('aria-pressed', 'true')
  await isChosen('上午')
  await expect(signed(page)).toContainText('–')
  release()
  await expect(signed(page)).not.toContainText('–')

  sessions = { 上午: 'ended', 下午: 'active' }
  await tab(page, '数据看板')
  // Waits until the new states have arrived; only then does it mean something that 上午 is still the
  // one shown.
  await expect(session('下午').locator('.ok')).toBeVisible()
  await said(page, '上午已签')
  await tab(page, '台账流水')
  const file = page.waitForEvent('download')
  await press(page, '导出全会场报表')
  await press(page, '仅导出逐次签到明细')
  await file
  expect(await sandbox.log('activityusersign/export')).toMatchObject([{ query: { startTime: '上午' } }])

  // Whoever is checked in now isn't on this list
  await said(page, '「下午」已开始，当前为「上午」')
  await press(page, '切换')
  await isChosen('下午')
  await expect(page.getByText('已开始')).toBeHidden()

  // None is running: the ended one is passed over for the one to come. Once the chosen period has
  // vanished altogether, the desk goes back to 全部时段.
  sessions = { 昨日: 'ended', 今日: 'upcoming' }
  await page.reload()
  await isChosen('今日')
  sessions = { 明日: 'upcoming' }
  await tab(page, '数据看板')
  await isChosen('全部时段')
  await expect(signed(page)).not.toContainText('–')
})

test('guests can check themselves in: a tile on the microsite, within a fence', async ({ page, sandbox }) => {
  await openAtHall(page, sandbox)
  await tab(page, '发码配置')
  const mount = page.getByRole('button', { name: '一键配置到九宫格' })
  await mount.click()
  await said(page, '已将「会议签到」挂载到九宫格')
  await mount.click()
  await said(page, '微官网九宫格中已存在「会议签到」')
  await press(page, '取消')
  // The second press finds the tile in place and saves nothing, hence a single request.
  expect(await sandbox.log('cms/save')).toHaveLength(1)

  const save = page.getByRole('button', { name: '保存定位打卡设置' })
  // Gives the venue a setting of its own without coordinates, which can't be saved. The second
  // press on the switch returns it to the common one.
  await page.getByRole('switch', { name: '主会场' }).click()
  await save.click()
  await said(page, '请先为「主会场」设置坐标或改为跟随全局')
  await page.getByRole('switch', { name: '主会场' }).click()
  await press(page, '500m')
  await tab(page, '台账流水') // what isn't saved yet stays
  await expect(save).toBeHidden()
  await tab(page, '发码配置')
  await save.click()
  await said(page, '定位打卡电子围栏已保存')
  await said(page, '半径 500m') // the header's
})

test('a badge counts as printed only when it was recorded', async ({ page, sandbox }) => {
  await giveShell(page)
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_ble_printer', '{"deviceId":"a"}'))
  await openAtHall(page, sandbox)
  await scan(page, 'KZ-25')
  const print = page.getByRole('button', { name: '打印胸卡' })
  await sandbox.set('fault', { path: 'activitybadgeprintrecord/save', refuse: '模板已停用' })
  await print.click()
  await said(page, '胸卡已打印，但打印记录保存失败')
  await sandbox.set('fault', { path: 'activitybadgeprintrecord/save', lose: true })
  await print.click()
  await said(page, '胸卡已打印，打印记录未确认')
  await print.click()
  await said(page, '胸卡已打印并记录')
  const items = [{ activityUserId: '5025', qrCodeValue: '5025', applyOrderId: '7025' }]
  // The three records stand in the order they were sent: the first is a first print, those after
  // it are reprints.
  expect(await sandbox.log('activitybadgeprintrecord/save')).toMatchObject([
    { body: { isReprint: 0, outputStatus: 'confirmed', items } },
    { body: { isReprint: 1, templateName: '标准代表证', items } },
    { body: { isReprint: 1 } },
  ])
})
