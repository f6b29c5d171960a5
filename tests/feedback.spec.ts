/*
 * Makes a single backend path fail and checks what the user gets to read about it. A sandbox fault
 * or an aborted route causes the failure, a page or a key press sends the request, and the test
 * then looks at the status toast or the page text, and in part counts the requests. The failure
 * has to be arranged before the step that sends the request, or the page gets an ordinary reply.
 */
import { expect, openAs, press, said, test } from './walk.ts'

test('a refusal is said once, cut to what a toast holds', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await sandbox.set('fault', { path: 'passwordLogin', refuse: '账号已被停用请联系管理员'.repeat(5) })
  await page.getByPlaceholder('账号').fill('admin')
  await page.getByPlaceholder('密码').fill('demo')
  await page.keyboard.press('Enter')
  // The sentence has 12 characters: 60 are sent and exactly 36 may show. A toast shown twice would
  // fail too, as the locator must find one element.
  await expect(page.getByRole('status')).toHaveText('账号已被停用请联系管理员'.repeat(3))
  expect(await sandbox.log('passwordLogin')).toHaveLength(2) // the first opened the page
})

test('a read that got no reply is repeated without a word', async ({ page, sandbox }) => {
  const asked: number[] = []
  await page.route('**/bff/activityHub?*', (route) => {
    asked.push(Date.now())
    return route.abort()
  })
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=1001')
  await expect.poll(() => asked.length).toBe(2)
  expect(asked[1]! - asked[0]!).toBeGreaterThan(340)
  // A third attempt would need time to show up, so the count is taken again after a second.
  await page.waitForTimeout(1000)
  expect(asked).toHaveLength(2)
  await expect(page.getByRole('status')).toBeHidden()
})

test('what the backend refuses to tell is not put down to the network', async ({ page, sandbox }) => {
  const refused: [address: string, read: string, ...keys: string[]][] = [
    ['/pages/copilot/index', 'session/current'],
    ['/pages/copilot/index', 'briefing/today'],
    ['/pkg-activity-setup/proxy-apply/index', 'findByChannelId'],
    ['/pkg-logistics/hotel/whitelist', 'modeInfo', '展开'],
    ['/pkg-ops-biz/microsite/cms-editor', 'cms/cms/findByActivityId'],
    ['/pkg-ops-biz/exhibitor/index', 'getMerchantTemplate', '展商码'],
  ]
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  for (const [address, path, ...keys] of refused) {
    await sandbox.set('fault', { path, refuse: `${path} 迁移中`, times: 9 })
    await page.goto('about:blank') // else only the hash changes, and what was read before still shows
    await page.goto(`/#${address}?activityId=1001`)
    for (const name of keys) await press(page, name)
    await said(page, `${path} 迁移中`)
  }
})
