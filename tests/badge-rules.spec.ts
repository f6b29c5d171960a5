/*
 * Drives the badge centre of activity 1001 in a browser, signed in as admin, and checks the PDF
 * tasks and template rules set up there. Each test works through the visible texts first, then
 * reads what reached the sandbox with `sent` where the request itself matters. Faults are set just
 * before the press they are meant to hit, since a later one would miss that request.
 */
import { expect, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const center = '/pkg-onsite/badge-center/index?activityId=1001'
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)

test('ticked people get one PDF, though the first reply was lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', center)
  await page.getByText('袁若琳').click()
  await page.getByText('梁栋材').click()
  await press(page, '配置并导出 PDF (2)')
  await said(page, '已选人员 · 已选 2 人')
  await press(page, '印刷交付')

  await sandbox.set('fault', { path: 'printexport/pdf', lose: true })
  await press(page, '确认提交 PDF 任务')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认提交 PDF 任务')
  await said(page, '已提交 PDF 制证任务')
  await said(page, '后台 PDF 导出任务（8）')

  const [first, second] = await sent(sandbox, 'printexport/pdf')
  // The retry has to repeat the whole body, so anything made anew for each press would fail here,
  // even in a field that isn't named below.
  expect(second).toEqual(first)
  expect(first).toMatchObject({
    printMode: 'delivery',
    layoutMode: '4',
    query: { activityId: '1001', ids: '7022,7023' },
  })
})

test('badges of a batch are printed again on a template that is chosen', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', center)
  await tab(page, '打印记录')
  await press(page, /确认\/明细/)
  await press(page, '现场补领')
  await press(page, '整批补打有效证件 (12人)')
  await said(page, '按打印记录补打（共 12 人）')
  await page.getByRole('switch', { name: '按规则自动匹配模板' }).click()
  await press(page, '工作人员证 (未发布)')
  await press(page, '确认提交 PDF 任务')
  await said(page, '模板「工作人员证」尚未发布，请先在模板页发布')
  await press(page, 'VIP 金卡 (v1)')
  await press(page, '确认提交 PDF 任务')
  await said(page, '已提交 PDF 制证任务')
  // A list in `toMatchObject` must match in length too: one entry proves that the press with the
  // unpublished template sent nothing.
  expect(await sent(sandbox, 'printexport/pdf')).toMatchObject([
    { printScope: 'reprint', reprintReason: '现场补领', templateId: '302', templateName: 'VIP 金卡' },
  ])
})

test('a rule decides who gets which template, until it is deleted', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', center)
  await press(page, '规则')
  const tryOn = async (name: string, template: string) => {
    await press(page, '从名单快选')
    await press(page, name)
    await said(page, `命中模板：${template}`)
  }
  await tryOn('周以宁 · 正式代表', '标准代表证')

  await press(page, '+ 新增匹配规则')
  await page.getByLabel('规则名称').fill('正式代表用金卡')
  await press(page, 'VIP 金卡 (v1)')
  await page.getByLabel('生效结束时间').first().fill('明天')
  await press(page, '保存新规则')
  await said(page, '生效结束时间格式不正确（示例：2026-06-03 18:00:00）')
  // A date alone, even with slashes, is taken to the end of its day: 2099/12/31 is shown below as
  // 2099-12-31 23:59.
  await page.getByLabel('生效结束时间').first().fill('2099/12/31')
  await press(page, '保存新规则')
  await said(page, '规则列表 & 试算 (3)')
  await said(page, '生效区间：不限 ~ 2099-12-31 23:59')
  // The same guest as before the rule was saved, so it is the new rule that brings the other
  // template.
  await tryOn('周以宁 · 正式代表', 'VIP 金卡')

  // What was found for her isn't said of another
  await page.getByPlaceholder('输入报名订单 ID').fill('7026')
  await expect(page.getByText(/当前试算人员|命中模板：/)).toHaveCount(0)

  // A rule that couldn't be read isn't overwritten
  const rule = page.getByRole('article').filter({ hasText: '正式代表用金卡' })
  // The refusal meets the first load only, so 重新加载 gets the real rule and saving opens again.
  await sandbox.set('fault', { path: 'printrule/info', refuse: '繁忙' })
  await rule.getByRole('button', { name: '编辑' }).click()
  await said(page, '规则详情加载失败，已阻断保存以防误覆盖')
  await expect(page.getByRole('button', { name: '保存修改' })).toBeDisabled()
  await press(page, '重新加载')
  await page.getByText('规则状态').click()
  await press(page, '保存修改')
  await expect(rule).toContainText('停用')

  await rule.getByRole('button', { name: '删除' }).click()
  await said(page, '确定永久删除规则「正式代表用金卡」？删除后对应人员将回退至下一优先级规则或默认模板。')
  await press(page, '确认删除')
  await said(page, '规则列表 & 试算 (2)')
})
