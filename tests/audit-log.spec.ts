/*
 * Reads the operation log as an administrator and as limited staff: paging, filters, the detail
 * sheet, the view across conferences and the server log. The tests check the query behind a result
 * as well as the entries shown, because scope and dates are settled in the request. Rights and
 * faults are set before the page asks for the data they affect.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const LOG = '/pkg-finance/audit-log/index'
const operation = (page: Page, what: string) => page.getByRole('listitem').filter({ hasText: what })

test('who did what in a conference is found, opened and handed on', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${LOG}?activityId=1001`)
  await said(page, '共 25 条')
  // Scrolling the button into view is enough to load the rest; it is never pressed.
  await page.getByRole('button', { name: '加载更多' }).scrollIntoViewIfNeeded()
  await said(page, '已显示全部 25 条操作记录')

  await press(page, '发票')
  await said(page, '共 4 条')
  await press(page, /^全部$/)
  await page.getByPlaceholder('搜索单号、操作人、动作或备注').fill('原路退款')
  await press(page, '查询')
  await said(page, '共 1 条')
  await operation(page, '原路退款').getByRole('button', { name: '单号 BM202607048' }).click()
  await said(page, '单号已复制')
  // The number sits inside the row that opens the sheet, so copying it must not also count as a
  // tap on the row.
  await expect(page.getByRole('dialog')).toBeHidden()

  await operation(page, '原路退款').click()
  const sheet = page.getByRole('dialog', { name: '原路退款' })
  await expect(sheet).toContainText('退款中 → 已退款')
  await expect(sheet).toContainText('4200001234567890123')
  await press(page, '看原始 JSON')
  // The number lies beyond 2^53, where doubles of this size are 512 apart. Parsed as a JavaScript
  // number and printed again, it would end in other digits.
  await expect(sheet).toContainText('"tradeNo": 4200001234567890123')
  await press(page, '复制取证详情')
  await said(page, '审计取证信息已复制')
  await press(page, '关闭')

  await press(page, '清空')
  await said(page, '共 25 条')
  await press(page, '高级筛选')
  await page.getByLabel('开始日期').fill('2025-03-10')
  const end = page.getByLabel('结束日期')
  await end.focus()
  await expect(end).toBeFocused()
  await end.fill('0002-03-20') // a year comes digit by digit
  await expect(page.getByLabel('开始日期')).toHaveValue('2025-03-10')
  await end.fill('2025-03-01')
  await press(page, '应用筛选')
  await said(page, '当前筛选条件下暂无操作记录')
  // The end, 1 March, lies before the start, 10 March. Applying moves the start to the end's day
  // and asks for that day from its first second to its last.
  const days = { startDate: '2025-03-01 00:00:00', endTime: '2025-03-01 23:59:59' }
  expect((await sandbox.log('bizoperationlog/page')).at(-1)).toMatchObject({ query: days })
  await press(page, '重置条件')
  await said(page, '共 25 条')
})

test('all accounts at once, whichever conference was open; what the server did is for administrators', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=2001')
  await said(page, '海岬产业论坛')
  // Needs a page that is already open, as storage belongs to its origin. The choice ALL is
  // expected to go out as an empty appid.
  await page.evaluate(() => localStorage.setItem('kzn_mobile_appid', 'ALL'))
  await page.goto(`/#${LOG}?scope=global&activityId=2001`)
  await said(page, '共 28 条')
  await expect(operation(page, '停用账号')).not.toContainText('会议 #')
  await expect(operation(page, '原路退款')).toContainText('会议 #1001')
  const [asked] = await sandbox.log('bizoperationlog/page')
  expect(asked).toMatchObject({ appid: '', query: { page: '1', limit: '20' } })
  // The address names conference 2001, yet the global scope leaves it out of the query.
  expect(asked!.query).not.toHaveProperty('activityId')

  await tab(page, /系统接口日志/)
  await page.getByRole('button', { name: '导出签到台账' }).first().click()
  await expect(page.getByRole('dialog')).toContainText('"activityId": 1001')
  await press(page, '关闭')
  await tab(page, /业务审计日志/)
  await tab(page, /系统接口日志/)
  // Returning to the tab shows the list loaded before instead of asking again.
  expect(await sandbox.log('sys/log/list')).toHaveLength(1)

  await sandbox.set('fault', { path: 'sys/log/list', drop: true, times: 2 })
  await press(page, /^刷新$/)
  await said(page, /刷新失败，当前为 .* 的数据/)
  // A failed refresh keeps the 30 entries and says that they are older.
  await said(page, '系统接口日志 (30)')
})

test('staff of a conference see what was done there, and nothing of the server', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('rights', { username: 'limited', permCodes: ['core_ops:audit'] })
  await openAs(page, sandbox, 'limited', `${LOG}?activityId=1001`)
  await said(page, '共 25 条')
  await expect(page.getByRole('tab')).toHaveCount(0)
  await page.goto(`/#${LOG}`)
  await said(page, '暂无全局经营权限')
  // Still only the call made for conference 1001: without a conference the page refuses before it
  // asks the backend.
  expect(await sandbox.log('bizoperationlog/page')).toHaveLength(1)
})
