/*
 * Checks that a scan made without network, or left without an answer, reaches the backend once,
 * even when the browser dies in between. The tests break the connection in different ways: offline
 * mode, which the browser notices, routes that hang or abort, which it doesn't, and a crash. What
 * arrived is read from the sandbox's log. Scans enter either through the scanner or straight
 * through the app's store, which works on pages without a scanner.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, scan as readCode, test, turn, type Sandbox } from './walk.ts'

/**
 * Describes as much of the store as the tests touch.
 */
interface Queue {
  enqueue(activityId: string, code: string): Promise<unknown>
  queue: { scanCode: string; message: string }[]
}

/** The app's own store, as the check-in page uses it; it comes after the first page. */
const queueOf = (page: Page) =>
  page.waitForFunction((): Queue => {
    const { __vue_app__ } = document.querySelector('#app') as unknown as {
      __vue_app__: { config: { globalProperties: { $pinia: { _s: Map<string, Queue> } } } }
    }
    return __vue_app__.config.globalProperties.$pinia._s.get('offlineCheckin')!
  })

async function scan(page: Page, ...codes: string[]) {
  const queue = await queueOf(page)
  // Awaited one by one, so the codes are queued in the order given.
  for (const code of codes) await queue.evaluate((store, code) => store.enqueue('1001', code), code)
}

/**
 * The codes in the order in which the backend received them; duplicates stay visible.
 */
const uploads = async (sandbox: Sandbox) =>
  (await sandbox.log('/scanSign')).map(({ body }) => (body as { scanCode: string }).scanCode)

test('scans survive a killed browser and arrive later, also those without an answer', async ({
  playwright,
  baseURL,
  sandbox,
}, info) => {
  // Both launches use the same profile folder, so what the first browser stored is there for the
  // second.
  const start = () => playwright.chromium.launchPersistentContext(info.outputPath('profile'), { baseURL })
  const first = await start()
  const page = await first.newPage()
  // Sets the sign-in place before the app's own scripts run.
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  await expect(page.getByText('本台最新核销（20）')).toBeVisible()
  await first.setOffline(true)
  await readCode(page, 'KZ-05')
  await expect(page.locator('.result')).toContainText('当前待补传 1 条')
  // A handler that does nothing leaves the request hanging: it never reaches the backend and the
  // page gets no error either.
  await page.route('**/scanSign', () => {})
  await first.setOffline(false)
  for (const code of ['KZ-04', 'KZ-06']) await readCode(page, code)
  await expect(page.locator('.result')).toContainText('还有 1 位待核验')
  await page.waitForTimeout(300) // a disk takes a moment, most of all while other walks run
  // Listening starts before the crash, or the event could pass unnoticed. The crash command itself
  // gets no proper reply, so its rejection is swallowed.
  const killed = first.waitForEvent('close')
  const session = await first.newCDPSession(page)
  session.send('Browser.crash').catch(() => {})
  await killed
  expect(await uploads(sandbox)).toEqual([])

  const second = await start()
  const again = await second.newPage()
  await openAs(again, sandbox, 'admin', '/pages/mine/index')
  // Scanned as 05, 04, 06 and sent newest first.
  await expect.poll(() => uploads(sandbox)).toEqual(['KZ-06', 'KZ-04', 'KZ-05'])
  const messages = async () =>
    (await queueOf(again)).evaluate(({ queue }) =>
      queue.map(({ scanCode, message }) => `${scanCode} ${message}`),
    )
  // KZ-04 gets a refusal, which is an answer too: it is noted beside the code and doesn't hold up
  // KZ-05 behind it.
  await expect.poll(messages).toEqual(['KZ-06 补传成功', 'KZ-04 网络报名请到服务台换证', 'KZ-05 补传成功'])
  await second.close()
})

test('two windows upload each scan once when the network is back', async ({ context, sandbox }) => {
  const windows = [await context.newPage(), await context.newPage()]
  for (const page of windows) {
    await openAs(page, sandbox, 'admin', '/pages/mine/index')
    // The store has to exist before the network goes, as the scans are put straight into it.
    await queueOf(page)
  }
  await context.setOffline(true)
  await scan(windows[0]!, 'KZ-05')
  await scan(windows[1]!, 'KZ-06')
  await context.setOffline(false)
  const said = '网络已恢复，自动补传 2 条签到'
  // It is left open which window does the uploading, so the notice in either one is enough. It
  // counts both scans, though each window made just one.
  await Promise.any(windows.map((page) => expect(page.getByText(said)).toBeVisible()))
  expect((await uploads(sandbox)).sort()).toEqual(['KZ-05', 'KZ-06'])
})

test('once a dead router is back, what waits goes out and what failed loads, though the browser saw nothing', async ({
  page,
  sandbox,
}) => {
  // The clock is installed before the page opens, so the app's timers are under the test's control
  // from the start.
  await page.clock.install()
  await openAs(page, sandbox, 'admin', '/pages/alerts/index')
  await queueOf(page)
  await expect(page.getByRole('article').first()).toBeVisible()
  // Moves the page's clock a second at a time with a short real pause, because requests don't
  // follow the faked clock. One big jump would fire the timers before any reply could come in.
  const seconds = async (count: number) => {
    for (; count > 0; count--) {
      await page.clock.runFor(1000)
      await page.waitForTimeout(50) // calls take their own time
    }
  }
  // Aborting requests leaves the browser believing it is online, so no event announces that the
  // network is back and the app has to find out by itself.
  await page.route('**', (route) => route.abort())
  await scan(page, 'KZ-05')
  await press(page, '刷新')
  await seconds(60)
  await said(page, '刷新失败，当前为')
  expect(await uploads(sandbox)).toEqual([])

  await page.unrouteAll()
  await seconds(5)
  await expect(page.getByText('刷新失败，当前为')).toBeHidden()
  expect(await uploads(sandbox)).toEqual(['KZ-05'])
})

test('whoever is asked about in a pocket is left to the next window, once the app is killed there', async ({
  context,
  sandbox,
}) => {
  await context.addInitScript(() => {
    localStorage.setItem('kzn_mobile_sign_place_1001', '10011')
    // Writes to IndexedDB fail in both windows as if the disk were full, so what waits has to
    // reach the other window some other way.
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('', 'QuotaExceededError')
    }
  })
  const windows = [await context.newPage(), await context.newPage()] as const
  const [desk, other] = windows
  for (const page of windows) {
    await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
    await expect(page.getByText('本台最新核销（20）')).toBeVisible()
  }
  // Hangs in the first window alone; uploads from the other one get through.
  await desk.route('**/scanSign', () => {})
  await readCode(desk, 'KZ-05')
  await turn(desk, 'hidden')
  /** What waits leaves when staff look at the other window. */
  async function uploadsSoon() {
    await other.waitForTimeout(500)
    for (const state of ['hidden', 'visible'] as const) await turn(other, state)
    return uploads(sandbox)
  }
  await scan(other, 'KZ-06')
  // The first round gives the other window a chance to take KZ-05 as well. The second shows that
  // it still leaves it alone while the window that asked is alive, hidden or not.
  await uploadsSoon()
  expect(await uploadsSoon()).toEqual(['KZ-06'])

  const killed = desk.waitForEvent('crash')
  // This navigation never completes, so its failure is ignored and the crash event is awaited
  // instead.
  desk.goto('chrome://crash').catch(() => {})
  await killed
  await expect.poll(uploadsSoon).toEqual(['KZ-06', 'KZ-05'])
  // One more round must not send either code again.
  expect(await uploadsSoon()).toHaveLength(2)
})
