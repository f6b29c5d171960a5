/*
 * Checks the frame around the pages: history, focus, scroll position, sheets, late or lost files
 * and old browsers. Pages are mostly opened by changing the hash, which keeps the document and the
 * pages below alive; a reload is used where the state has to be found again from the browser's
 * history alone. Many tests depend on timing, so a delay, a held reply or an event with a time of
 * its own creates the moment in question. Init scripts and routes must be in place before the page
 * loads what they change.
 */
import type { Route } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const hub = '/pages/hub/index?activityId=1001'

test('pages open over each other and come back as they were', async ({ page, sandbox }) => {
  const title = (name: string) => page.getByRole('heading', { name, level: 1 })
  // Follows an address as a link would, without loading a new document. The void keeps the
  // assigned string from being returned.
  const open = (address: string) => page.evaluate((hash) => void (location.hash = hash), address)
  // Pages that are covered stay in the document, so only the visible one among several scrollers
  // is meant.
  const scroller = () => page.locator('.read:visible')

  await openAs(page, sandbox, 'admin', hub)
  await said(page, '极速签到') // what is drawn anew would drop the room that is added here
  // The added block makes the page long enough to scroll. If the page were drawn anew on the way
  // back, the block would be missing and 1200 could not be reached again.
  await scroller().evaluate((main) => {
    main.append(Object.assign(document.createElement('div'), { style: 'height: 3000px' }))
    main.scrollTop = 1200
  })
  await open('/pkg-logistics/hotel/index?activityId=1001')
  await expect(title('酒店管理')).toBeVisible()
  await expect(page.locator('.bar:visible')).toContainText('春季心血管年会')
  await open('/pkg-logistics/seat/index?activityId=1001')
  await expect(title('会议排座')).toBeVisible()
  // Scrolling and closing happen in one task, so the scroll event arrives when the page is already
  // on its way out. The two frames give it time to be handled.
  await scroller().evaluate(async (main) => {
    main.scrollTop = 100
    main.closest('.screen')!.querySelector<HTMLElement>('.back')!.click() // while it still scrolls
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  })
  // Counts at once. An expectation that waits would also pass after an error toast had come and
  // gone.
  expect(await page.getByText('操作失败，请重试').count()).toBe(0)
  await expect(title('酒店管理')).toBeVisible()
  await page.goBack()
  await expect(title('会议总控')).toBeVisible()
  expect(await scroller().evaluate((main) => main.scrollTop)).toBe(1200)

  await page.goForward() // what was closed stays closed
  await expect(page).toHaveURL(`/#${hub}`)
  // An unknown address must neither open anything nor remain in the address bar.
  await open('/no/such/page')
  await expect(page).toHaveURL(`/#${hub}`)
  await expect(title('会议总控')).toBeVisible()

  await page.reload()
  const hotels = page.getByRole('button', { name: '酒店管理' })
  // Pressed by keyboard, the key holds the focus when the page opens; that is where the focus has
  // to return on the way back.
  await hotels.press('Enter')
  await expect(title('酒店管理')).toBeFocused()
  await page.goBack()
  await expect(hotels).toBeFocused()
  await page.goBack()
  await expect(title('会务大厅')).toBeVisible()
  await open('/pages/alerts/index')
  await press(page, '大厅')
  await page.goForward() // nor does the tab come back
  await expect(page).toHaveURL('/#/pages/home/index')
  await press(page, '告警')
  await expect(title('告警待办')).toBeVisible()
  await page.goBack()
  // The blank page is what the browser showed before the app. Reaching it proves that the tabs
  // visited in between left no entries of their own.
  await expect(page).toHaveURL('about:blank') // on a tab, back leaves the app
})

test('the back key closes a sheet before the page', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await press(page, '网络节点设置')
  const sheet = page.getByRole('dialog', { name: '网络节点设置' })
  await expect(sheet).toBeVisible()
  await page.goBack()
  await expect(sheet).toBeHidden()
  await expect(page.getByPlaceholder('密码')).toBeVisible()
})

test('by keyboard, a sheet takes the focus and keeps it; Escape closes what lies on top', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/meal-ticket/index?activityId=1001&tab=rules')
  const add = page.getByRole('button', { name: '新建餐次' })
  const sheet = page.getByRole('dialog')
  const question = page.getByRole('alertdialog')
  const name = sheet.getByLabel('餐票名称')
  await add.press('Enter')
  await expect(sheet).toBeFocused()
  await name.fill('夜宵')
  // During composition Escape belongs to the input method and cancels its text, so it must not
  // raise the question whether to discard the form.
  await name.dispatchEvent('keydown', { key: 'Escape', isComposing: true })
  await expect(question).toBeHidden()

  await page.keyboard.press('Escape')
  await expect(question).toBeFocused()
  // Two keys, the browser, and round again. What comes faster than a person types passes for a scanned code
  for (let n = 0; n < 4; n++) await page.keyboard.press('Tab', { delay: 60 })
  // Of the four steps, the first two go over both keys, the third to the browser and the fourth to
  // the first key again, never to the sheet below.
  await expect(question.getByRole('button', { name: '继续填写' })).toBeFocused()
  await page.keyboard.press('Escape') // isn't a yes
  await expect(question).toBeHidden()
  await expect(name).toHaveValue('夜宵')

  await page.keyboard.press('Escape')
  await question.getByRole('button', { name: '放弃' }).press('Enter')
  await expect(sheet).toBeHidden()
  // Once the sheet is gone, the focus returns to the key that opened it.
  await expect(add).toBeFocused()
})

test('a printed code presses no key of the page, whatever it holds', async ({ page, sandbox }) => {
  const client = await page.context().newCDPSession(page)
  /** Real keys, sent together: no busy machine lets them pass for a person's */
  const read = (code: string) =>
    Promise.all(
      [...code].flatMap((text) => {
        // For capitals and digits the character code is also the virtual key code, 75 for K. The
        // carriage return has to become Enter, with 13.
        const [key, windowsVirtualKeyCode] = text === '\r' ? ['Enter', 13] : [text, text.charCodeAt(0)]
        const events = [{ type: 'keyDown', text } as const, { type: 'keyUp' } as const]
        // Nothing waits for a reply between two keys: all events are sent in order at once, which
        // makes them faster than typing.
        return events.map((event) =>
          client.send('Input.dispatchKeyEvent', { key, windowsVirtualKeyCode, ...event }),
        )
      }),
    )
  const seen = async () => (await sandbox.log('scanSign')).map(({ body }) => [body['scanCode'], body['type']])
  const leaving = page.getByRole('button', { name: '离场签退', exact: true })
  const entering = page.getByRole('button', { name: '入场签到', exact: true })
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  await press(page, '主会场')
  // Enter and space pressed by hand must still work as keys; only a scanned code is kept from
  // them.
  await leaving.press('Enter')
  await expect(leaving).toHaveAttribute('aria-pressed', 'true')
  await entering.press(' ')
  await expect(entering).toHaveAttribute('aria-pressed', 'true')
  // Takes the focus without pressing, so 入场签到 remains chosen. The Enter at the head of the first
  // code would press 离场签退 if it got through, and the type sent would no longer be 1.
  await leaving.focus()
  for (const code of ['\rKZ-05\r\r', 'KZ-06\r']) await read(code)
  // Exactly two scans, although the first code is followed by a second Enter: empty codes are not
  // sent.
  await expect.poll(seen).toEqual(['KZ-05', 'KZ-06'].map((code) => [code, 1]))
  await expect(leaving).toHaveCSS('outline-style', 'none') // nor is it marked for those who tap
})

test('quick taps on a key that counts along are all heard', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-media/photo-live/index?activityId=1001')
  await page.getByRole('button', { name: '加载更多（已显示 20/60）' }).evaluate(async (key) => {
    const tap = (timeStamp: number) => {
      const click = new MouseEvent('click', { detail: 1, bubbles: true, cancelable: true })
      // An event's own timeStamp can't be set, so a property on the object covers it. The taps are
      // then 250 ms apart however long the reply takes.
      key.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: timeStamp }))
    }
    const now = performance.now()
    tap(now)
    // The second tap follows only when the key has counted on from 20 to 40; it has to bring the
    // last 20 and not be dropped as a double tap.
    while (!key.textContent.includes('40/60')) await new Promise(requestAnimationFrame)
    tap(now + 250)
  })
  await said(page, '已显示全部 60 张照片')
})

test("Safari's history gets an entry only with a tap: its back key passes over others", async ({
  page,
  sandbox,
}) => {
  // Runs before the page's own scripts at every load, so after a reload isActive is false again
  // until the next pointerdown. Listening in the capture phase sets it before the page handles the
  // tap.
  await page.addInitScript(() => {
    const userActivation = { isActive: false }
    Object.defineProperties(navigator, {
      vendor: { value: 'Apple Computer, Inc.' },
      userActivation: { value: userActivation },
    })
    addEventListener('pointerdown', () => (userActivation.isActive = true), true)
  })
  const entries = () => page.evaluate(() => history.length)
  const form = '/pkg-activity-setup/proxy-apply/index?activityId=1001'
  await openAs(page, sandbox, 'admin', form)
  await said(page, '通道自定义扩展项')
  expect(await entries()).toBe(2) // with the browser's first page
  const name = page.getByLabel('姓名').first()
  await name.click()
  // The tap makes up for what could not be added at the start: home's entry, below the form's.
  await expect.poll(entries).toBe(3)

  await page.reload() // home's entry is still there
  await page.goBack()
  await expect(page).toHaveTitle('会务大厅')
  await page.goto(`/#${form}`)
  // Fills the field without a pointerdown, so since the reload there has been no tap that would
  // allow another entry.
  await name.fill('苏晓棠')
  for (let n = 0; n < 2; n++) {
    await page.goBack()
    await said(page, '放弃未提交的报名')
    await expect.poll(() => page.evaluate(() => history.state.entry)).toBe(1) // the question's by now
    await page.goBack() // isn't a yes
    await expect(page.getByRole('alertdialog')).toBeHidden()
  }
  // The same number as after the first tap: asking twice has added nothing.
  expect(await entries()).toBe(3)
  await expect(name).toHaveValue('苏晓棠')
})

test('a jump back over several pages stops at one that is half-written', async ({ page, sandbox }) => {
  const guest = page.getByLabel('入住人姓名')
  await openAs(page, sandbox, 'admin', hub)
  await page.goto('/#/pkg-logistics/hotel/create-order?activityId=1001')
  await guest.fill('苏晓棠')
  await page.goto('/#/pkg-logistics/seat/index?activityId=1001')
  await expect(guest).toBeHidden()
  // Two steps back would lead to the hub, past the order form in the middle. The form with the
  // name in it has to stop the jump.
  await page.evaluate(() => history.go(-2))
  await expect(guest).toBeVisible()
  await page.goBack()
  await said(page, '放弃未提交的订单')
})

test('each tab keeps its place, and a new one begins at its head', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/meal-ticket/index?activityId=1001')
  const scroller = page.locator('.read:visible')
  const open = (name: string) => page.getByRole('tab', { name }).click()
  // Polls, because the place is restored only after the tab has been drawn.
  const isAt = (place: number) => expect.poll(() => scroller.evaluate((main) => main.scrollTop)).toBe(place)
  // Waits for 16 rows, as a list that is still short could not be scrolled to 700.
  await expect(page.getByText('撤销核销').nth(15)).toBeVisible()
  await scroller.evaluate((main) => (main.scrollTop = 700))
  await open('人工查票')
  await open('餐票台账')
  // With this many rows the ledger can scroll, so a place of 0 means a fresh start and not merely
  // a short list.
  await expect(page.getByRole('article').nth(10)).toBeAttached()
  await isAt(0)
  await scroller.evaluate((main) => (main.scrollTop = 300))
  await open('极速核销')
  await isAt(0)
  await open('核销流水')
  await isAt(700)
  await open('餐票台账')
  await isAt(300)
})

test('a tab comes back to the same row of a long list, and a reload leaves it there', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/mall/index')
  await tab(page, '商品与库存')
  const product = page.getByRole('article').filter({ hasText: '第20卷' })
  // The wheel acts where the pointer is, so it has to be over the list first.
  await page.locator('.read:visible').hover()
  // Turns the wheel in steps of 700 until the product is in view. The short timeout lets the next
  // turn follow quickly, as rows further down may not exist yet.
  await expect(async () => {
    await page.mouse.wheel(0, 700)
    await expect(product).toBeInViewport({ timeout: 50 })
  }).toPass({ intervals: [50] })
  const place = (await product.boundingBox())!.y
  // Compares with the place remembered above; differences below half a pixel are rounded away.
  const isThere = () => expect.poll(async () => Math.round((await product.boundingBox())!.y - place)).toBe(0)

  await tab(page, '订单管理')
  await said(page, 'GM1020')
  await tab(page, '商品与库存')
  await isThere()
  await press(page, '刷新')
  // The second read belongs to the refresh, so coming back to the tab has caused none. Its reply
  // must not move the row either.
  await expect.poll(async () => (await sandbox.log('mall/product/list')).length).toBe(2)
  await isThere()
})

test('on a weak line no tab stays white and no key dead', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  await said(page, '本台最新核销')
  const lost = new Set<string>()
  // Each file fails half a second after its first request and gets through on the second; the one
  // for SignConfigPanel fails every time. The route is set after the page has loaded, so it hits
  // only what the tabs and sheets fetch later.
  await page.route('/assets/*', async (route) => {
    const file = route.request().url()
    if (lost.has(file) && !file.includes('SignConfigPanel')) return route.continue()
    lost.add(file)
    await new Promise((resolve) => setTimeout(resolve, 500))
    await route.abort()
  })
  const arriving = page.getByRole('status').filter({ hasText: '加载中...' })

  await tab(page, '数据看板')
  await expect(arriving).toBeVisible()
  await said(page, '定位打卡电子围栏')
  await press(page, '亮码')
  await expect(arriving).toBeVisible()
  await expect(page.getByRole('dialog', { name: '现场亮码展板' })).toBeVisible()
  await press(page, '关闭')
  // Makes sure that files were really lost on the way; otherwise the steps above would prove
  // nothing.
  expect(lost.size).toBeGreaterThan(2)

  await tab(page, '发码配置') // its file has gone with an older build
  // The wait begins before the key is pressed, so that a quick load isn't missed.
  const reloaded = page.waitForEvent('load')
  await press(page, '重新加载')
  await reloaded
})

test('a sheet that comes late locks no page that was opened meanwhile', async ({ page, sandbox }) => {
  // Takes the promise's resolve out, so that the test decides when the sheet's file may arrive.
  // Until arrive is called the route holds the request.
  let arrive = () => {}
  const isThere = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(/ShareCardSheet/, async (route) => {
    await isThere
    await route.continue()
  })
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/microsite/index?activityId=1001')
  const arrived = page.waitForResponse(/ShareCardSheet/)
  await press(page, '分享卡')
  await page.goto(`/#${hub}`)
  await said(page, '现场执行')
  // The file arrives while the hub covers the page that asked for it. The hub's back key has to
  // work nonetheless, and the sheet shows only once its own page is in front again.
  arrive()
  await arrived
  await press(page, '返回')
  const sheet = page.getByRole('dialog', { name: '微信转发分享卡片配置' })
  await expect(sheet).toBeVisible()
  await page.goBack()
  await expect(sheet).toBeHidden()
  await press(page, '返回')
  await said(page, '会务大厅')
})

test("half a stylesheet doesn't pass for a whole one, and the console waits for it", async ({ page }) => {
  // The reply keeps its status and only its text ends after 9000 characters, so the browser
  // reports no failed load and the page has to see by itself that something is missing.
  const cutShort = async (route: Route) => {
    const response = await route.fetch()
    const body = (await response.text()).slice(0, 9000)
    await route.fulfill({ response, body })
  }
  // With the cut one these make four bad replies in a row; the fifth request is the first to get
  // the whole file.
  await page.route('/assets/index-*.css', (route) => route.abort(), { times: 3 })
  await page.route('/assets/index-*.css', cutShort, { times: 1 }) // this one comes first
  await page.goto('/')
  await expect(page.locator('footer').first()).toHaveCSS('text-align', 'center')
})

test('what late replies bring in above moves no key', async ({ page, sandbox }) => {
  const top = async (name: string) => (await page.getByRole('tab', { name }).boundingBox())!.y
  // Late enough for the first measurement to be taken before either reply is there.
  for (const path of ['signStats', 'locationConfig']) await sandbox.set('fault', { path, slow: 1500 })
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  const before = await top('数据看板')
  await said(page, /今日签到 26/)
  await said(page, /已开启地理围栏/)
  // With 0 digits the two heights may differ by less than half a pixel.
  expect(await top('数据看板')).toBeCloseTo(before, 0)

  // From the second visit on, also what is higher than a line, whatever another conference has
  await page.goto('/#/pkg-logistics/shuttle/index?activityId=1001')
  await said(page, /航班延误预警/)
  await said(page, /高峰提示/)
  await page.goto('/#/pkg-logistics/shuttle/index?activityId=1005')
  await said(page, '派车批次 (0)')
  await sandbox.set('fault', { path: 'dashboard/heatmap', slow: 1500 })
  await page.goto('/#/pkg-logistics/shuttle/index?activityId=1001')
  await said(page, /航班延误预警/)
  // Measured between two replies: the delay warning is there, while the heatmap behind 高峰提示 is
  // still held back.
  const first = await top('派车批次')
  await said(page, /高峰提示/)
  expect(await top('派车批次')).toBeCloseTo(first, 0)
})

test('from the second visit on, figures that come in late move nothing below them', async ({
  page,
  sandbox,
}) => {
  // Each visit names the reads to delay, a text below the figures whose height is measured, and a
  // pattern for the figure. Where the pattern asks for a digit, a dash doesn't count as arrived.
  const visits: [address: string, late: string[], below: string, figure: RegExp][] = [
    [
      '/pkg-finance/activity-settle/index?activityId=1001',
      ['settlement-lock-status', 'activitysettle/list'],
      '质量评分',
      /回款率 \d/,
    ],
    ['/pkg-finance/finance-cockpit/index', ['cockpit/overview'], '资金风控待办', /净利率 \d/],
    ['/pkg-media/live-stream/index?activityId=1001', ['place/dashboard'], '回放管理', /独立观众/],
  ]
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  for (const [address, late, below, figure] of visits) {
    const top = async () => (await page.getByText(below).filter({ visible: true }).boundingBox())!.y
    await page.goto(`/#${address}`)
    await said(page, figure)
    await page.goto('/#/pages/mine/index')
    await said(page, '当前公众号')
    // Set only after the first visit, which has to run at full speed and leave behind what the
    // second one builds on.
    for (const path of late) await sandbox.set('fault', { path, slow: 1000 })
    await page.goto(`/#${address}`)
    const before = await top()
    // Shows that the height was measured before the figures came; otherwise both measurements
    // would be of the finished page.
    await expect(page.getByText(figure)).toBeHidden()
    await said(page, figure)
    expect(await top()).toBeCloseTo(before, 0)
  }
})

test('a browser that is too old for the console says so', async ({ page }) => {
  // Removed before the page's scripts run, so they find a browser without this function.
  await page.addInitScript(() => Reflect.deleteProperty(AbortSignal, 'timeout'))
  await page.goto('/')
  // An element with opacity 0 still counts as visible, so the opacity itself is checked.
  await expect(page.getByText('请升级浏览器或系统 WebView')).toHaveCSS('opacity', '1')
})

test('the oldest browsers that can run the console do', async ({ page, sandbox }) => {
  await page.addInitScript(() => {
    // Any call of these array methods now throws, as it would in a browser that lacks them.
    for (const name of ['toSorted', 'toReversed', 'toSpliced']) Reflect.deleteProperty(Array.prototype, name)
    // Only construction with new is intercepted: the value negative throws the RangeError of an
    // engine that doesn't know it, and other options go through to the real format.
    Intl.NumberFormat = new Proxy(Intl.NumberFormat, {
      construct(Format, [locale, options]) {
        if (options?.signDisplay === 'negative') throw new RangeError('new in Chrome 106')
        return new Format(locale, options)
      },
    })
  })
  await openAs(page, sandbox, 'admin', '/pkg-activity-setup/proxy-apply/index?activityId=1001')
  await said(page, '通道自定义扩展项 (3)')
})
