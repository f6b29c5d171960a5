/*
 * Checks the log of watched hours: its totals, the line above which somebody has watched enough,
 * and the search by person or unit. The totals in the head describe everybody who was loaded,
 * while filters and searches for a unit change only the list below, so the same 46 is checked
 * again after several steps. The steps share one page and depend on the filter or search left by
 * those before.
 */
import { expect, openAs, press, said, test } from './walk.ts'

test('who has watched long enough depends on the line, and nobody is missing', async ({ page, sandbox }) => {
  // Delays the list of halls by 1.5 seconds, so that the learners are on screen first and the hall
  // keys come in later.
  await sandbox.set('fault', { path: 'placeactivity/findByActivityId', slow: 1500 })
  await openAs(page, sandbox, 'admin', '/pkg-media/hour-log/index?activityId=1001')
  const filters = page.getByRole('button', { name: '全部学员' })
  const placeOf = async () => (await filters.boundingBox())!.y
  await said(page, '陈一诺')
  const before = await placeOf()
  await expect(page.getByRole('button', { name: '影像分会场' })).toBeVisible()
  // The late hall keys must not push the filters down, or a tap would hit something else.
  expect(await placeOf()).toBe(before)

  const figure = (text: string, label: string) =>
    expect(page.getByText(new RegExp(`^${text}\\s*${label}$`))).toBeVisible()
  await figure('46', '观看人数')
  await figure('33', '达标人数')
  await said(page, '59.7h')
  await said(page, '1.3h')
  await page.getByRole('button', { name: '展开' }).first().click()
  await press(page, '自定义')
  await press(page, '应用')
  await said(page, '已按 1小时30分 达标线重算')
  // Raising the line to an hour and a half turns 33 into 17; the number of viewers is not
  // affected.
  await figure('17', '达标人数')
  await press(page, '未达标')
  await expect(page.getByRole('article').first()).toContainText('顾行舟')

  // A unit is found among all that have loaded; the figures stay those of everybody
  await press(page, '全部学员')
  await page.getByPlaceholder('搜索参会人姓名、手机号或单位名称').fill('中医')
  await press(page, '搜索')
  await said(page, '已自动切换为单位/综合检索')
  // `all()` doesn't wait for the list, so the notice above has to be seen first.
  for (const article of await page.getByRole('article').all()) await expect(article).toContainText('中医')
  await figure('46', '观看人数')

  // So is a part of its name that nobody bears
  await page.getByPlaceholder('搜索参会人姓名、手机号或单位名称').fill('云杉')
  await press(page, '搜索')
  await said(page, '显示 18 人（已拉取 46 / 共 46 人）')
  await figure('46', '观看人数')

  // A name that one hall lacks is asked for again in all of them
  await press(page, '影像分会场')
  await page.getByPlaceholder('搜索参会人姓名、手机号或单位名称').fill('陈一诺')
  await press(page, '搜索')
  await said(page, '当前筛选条件下暂无观看与学时记录')
  // The name stays in the field; changing the hall has to repeat the search with it, not filter
  // the empty result.
  await press(page, '全部会场')
  await said(page, '显示 1 人（已拉取 1 / 共 1 人）')
  await press(page, '重置')
  await said(page, '显示 46 人（已拉取 46 / 共 46 人）')

  await page.getByRole('article').first().click()
  await said(page, /各会场有效时长小计 \(1 个会场\)/)
  await press(page, '关闭')
  // Lasts for up to nine requests, so trying again a few times doesn't get the page past it. The
  // old figures must remain, marked with their time.
  await sandbox.set('fault', { path: 'hourlog', drop: true, times: 9 })
  await press(page, '刷新')
  await said(page, /刷新失败，当前为 .* 的数据/)
  await figure('46', '观看人数')
})
