import { expect, openAs, press, said, test } from './walk.ts'

const unsure = '网络中断，结果未确认，请核对后再操作'

test('a half-written meal is not lost beside its sheet; a lost reply makes no second one', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/meal-ticket/index?activityId=1001&tab=rules')
  await press(page, '新建餐次')
  await page.getByLabel('餐票名称').fill('志愿者夜宵')
  await page.locator('.mask').click({ position: { x: 20, y: 20 } })
  await said(page, '放弃未保存的餐次')
  await press(page, '继续填写')

  await sandbox.set('fault', { path: 'mealticket/save', lose: true })
  await press(page, '仅保存')
  await said(page, unsure)
  await page.getByLabel('用餐地点', { exact: true }).fill('B1 食堂')
  await press(page, '仅保存')
  await expect(page.getByRole('dialog')).toBeHidden()
  const meal = page.getByRole('article').filter({ hasText: '志愿者夜宵' })
  await expect(meal).toHaveCount(1)
  await expect(meal).toContainText('B1 食堂')
})

test('a geofence keeps the radius that was typed when its reply is lost, and when somebody presses back', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001&tab=config')
  await press(page, '500m')
  await sandbox.set('fault', { path: 'saveLocationConfig', drop: true })
  await press(page, '保存定位打卡设置')
  await said(page, unsure)
  await expect(page.getByRole('button', { name: '500m' })).toHaveAttribute('aria-pressed', 'true')

  await press(page, '返回')
  await said(page, '放弃未保存的围栏设置')
  await press(page, '继续填写')
  await page.goBack()
  await press(page, '继续填写')
  await page.goBack()
  await press(page, '放弃')
  await expect(page.getByRole('heading', { name: '会务大厅' })).toBeVisible()
})

test('two people change one badge rule: both changes are there', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=1001')
  await press(page, '规则')
  const rule = page.getByRole('dialog').getByRole('article').first()
  await rule.getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('规则名称').fill('改名后的规则')
  const rules = '/activity/activitybadgeprintrule'
  const { page: found } = await sandbox.colleague(`${rules}/list?activityId=1001`)
  await sandbox.colleague(`${rules}/update`, { ...found.list[0], priority: 7 })
  await press(page, '保存修改')
  await expect(rule).toContainText('改名后的规则')
  await expect(rule).toContainText('P7')
})
