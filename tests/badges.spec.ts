/*
 * Prints badges over a Bluetooth shell that is put into the page, and checks what the printer got,
 * what was recorded and whom the lists still show. Shell and remembered printer are given before
 * `openAs` loads the page. Other tests cover a half-written rule, the confirming of a printed
 * batch and the tenant that requests go out for.
 */
import { expect, giveShell, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const center = '/pkg-onsite/badge-center/index?activityId=1001'
const saved = (sandbox: Sandbox) => sandbox.log('activitybadgeprintrecord/save')

test('a badge printed on the spot leaves the list of those without one', async ({ page, sandbox }) => {
  await giveShell(page)
  await openAs(page, sandbox, 'admin', center)
  await said(page, '命中 25 人')
  await page.getByRole('button', { name: '蓝牙打印' }).first().click()
  await press(page, '扫描蓝牙')
  await press(page, /QR-380/)
  await said(page, '蓝牙已绑：QR-380')

  await page.getByPlaceholder('搜索姓名 / 手机号 / 单位 / 签号').fill('周以宁')
  await press(page, '查询')
  await said(page, '命中 1 人')
  // Only one connection fails: the next press on the same key gets through. In between, `saved`
  // has to be empty, as a badge that never came out must not be recorded.
  await page.evaluate(`shell.fail('connect')`)
  await press(page, '蓝牙打印')
  await said(page, '蓝牙连接失败')
  expect(await saved(sandbox)).toEqual([])

  await press(page, '蓝牙打印')
  await said(page, '胸卡已打印并记录')
  await said(page, '当前筛选条件下暂无参会人员')
  // `[^]` also matches line breaks, so name, workplace and type are checked in their order,
  // whatever printer commands stand between them.
  expect(await page.evaluate('shell.printed()')).toMatch(
    /周以宁[^]*松岭区社区卫生服务中心[^]*正式代表 {2}#1025[^]*MA,KZ-25\r\n/,
  )

  await tab(page, '已打印')
  await press(page, '蓝牙补打')
  await said(page, '已打 2 次')
  const item = { applyOrderId: '7025', activityUserId: '5025', qrCodeValue: 'KZ-25', badgeType: 'media' }
  expect(await saved(sandbox)).toMatchObject([
    { body: { isReprint: 0, templateId: '301', remark: '移动端蓝牙现场首打', items: [item] } },
    { body: { isReprint: 1, templateName: '标准代表证', remark: '移动端蓝牙现场补打', items: [item] } },
  ])
})

test('a slow network holds up no badge; those ticked stay ticked', async ({ page, sandbox }) => {
  await giveShell(page)
  // Written before the page's own scripts run, so that they find a printer without 扫描蓝牙.
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_ble_printer', '{"deviceId":"a"}'))
  await openAs(page, sandbox, 'admin', center)
  const guest = (name: string) => page.getByRole('article').filter({ hasText: name })
  await guest('袁若琳').getByText('袁若琳').click()
  await guest('梁栋材').getByText('梁栋材').click()

  await sandbox.set('fault', { path: 'activitybadgeprintrecord/save', slow: 2000 })
  await guest('袁若琳').getByRole('button').click()
  await expect(guest('袁若琳')).toContainText('已打 1 次')
  await guest('周以㛃').getByRole('button').click()
  await said(page, '打印机没有「㛃」字')
  await press(page, '继续打印')
  await expect.poll(() => page.evaluate('shell.printed()')).toContain('周以?')
  await said(page, '命中 23 人')
  // Two were ticked; the one who was printed drops out of the count, the other stays: 2 - 1 = 1.
  await said(page, '配置并导出 PDF (1)')
})

test('a half-written rule is not lost to the back key', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', center)
  await press(page, '规则')
  await press(page, '+ 新增匹配规则')
  const name = page.getByLabel('规则名称')
  await name.fill('志愿者用工作证')
  await press(page, '+ 新增规则')
  await page.goBack()
  await press(page, '继续填写')
  await expect(name).toHaveValue('志愿者用工作证')
  await page.goBack()
  await press(page, '放弃')
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('badges of a batch count once staff saw them, but for those they void', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', center)
  await tab(page, '打印记录')
  await press(page, /确认\/明细/)
  const batch = page.getByRole('dialog', { name: '打印批次明细' })
  await batch.getByRole('button', { name: '作废' }).nth(1).click()
  await press(page, '打印模糊/损坏')
  await press(page, '确认作废')
  await said(page, '确定作废「袁若琳」（V1022）的胸卡记录？原因：打印模糊/损坏')
  await press(page, '确认作废')
  await said(page, '逐人出卡明细（有效 11 / 共 12）')

  // Done, but nobody heard of it
  await sandbox.set('fault', { path: '/confirm', lose: true })
  await press(page, '确认已出卡')
  await press(page, '确认出卡')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(batch).toContainText('已确认')
  await batch.getByRole('button', { name: '关闭' }).first().click()
  await tab(page, '制证名单')
  // The list began with 25; the 11 valid badges of the batch leave it, while the voided one keeps
  // its guest there: 25 - 11 = 14.
  await said(page, '命中 14 人')
})

test('a conference of another tenant is asked for there', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=2001')
  await said(page, '当前筛选条件下暂无参会人员')
  const calls = [...(await sandbox.log('badge')), ...(await sandbox.log('printList'))]
  // A set of one proves that no logged call went out under another appid.
  expect(new Set(calls.map(({ appid }) => appid))).toEqual(new Set(['wxdemo0000000002']))
})
