import { expect, openAs, test } from './walk.ts'

test('a refusal is said once, cut to what a toast holds', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await sandbox.set('fault', { path: 'passwordLogin', refuse: '账号已被停用请联系管理员'.repeat(5) })
  await page.getByPlaceholder('账号').fill('admin')
  await page.getByPlaceholder('密码').fill('demo')
  await page.keyboard.press('Enter')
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
  await page.waitForTimeout(1000)
  expect(asked).toHaveLength(2)
  await expect(page.getByRole('status')).toBeHidden()
})
