import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const open = (page: Page, sandbox: Sandbox, query = '') =>
  openAs(page, sandbox, 'admin', `/pkg-logistics/seat/index?activityId=1001${query}`)
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const key = (page: Page, name: string, text: string) =>
  card(page, name).getByRole('button', { name: text }).click()
const DINNER = '&venueId=9002'

test('two guests change places, and check-in knows', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await key(page, '陈一诺', '已锁禁换')
  await said(page, '该座位已锁定，请先解锁后再调换')
  await key(page, '周可心', '互换')
  await said(page, '已选中互换起点：A区1排03座（周可心）')
  await card(page, '苏晓棠').click()
  await said(page, '确认将「A区1排03座（周可心）」与「A区1排05座（苏晓棠）」互换')
  await press(page, '确定')
  await expect(card(page, '周可心')).toContainText('A区1排05座')
  await expect(page.getByText('已选中互换起点')).toBeHidden()

  const { user } = await sandbox.colleague('/activity/activityusersign/scanSign', {
    activityId: '1001',
    scanCode: 'KZ-05',
  })
  expect(user.seatLabel).toBe('A区1排03座')
})

test('a swap whose reply is lost is not repeated', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await key(page, '周可心', '互换')
  await sandbox.set('fault', { path: 'manage/swap', lose: true })
  await key(page, '苏晓棠', '与TA互换')
  await press(page, '确定')
  await said(page, '结果未确认')
  await expect(page.getByText('已选中互换起点')).toBeHidden()
  await expect(card(page, '周可心')).toContainText('A区1排05座')
})

test('nobody is moved whom a colleague has moved before', async ({ page, sandbox }) => {
  await page.clock.install()
  await open(page, sandbox)
  await card(page, '周可心').click()
  await press(page, '移出座位')
  await said(page, '确认将「周可心」移出「A区1排03座」')
  const swap = { venueId: 9001, fromSlotId: 5003, toSlotId: 5005 }
  await sandbox.colleague('/seat/manage/swap', swap)
  await page.clock.fastForward(61_000)
  await press(page, '确定')
  await said(page, '座位已有变动，请核对后再操作')
  expect(await sandbox.log('unassign')).toHaveLength(0)
  await expect(card(page, '周可心')).toContainText('A区1排05座')
})

test('free seats are given away, and keep their lock', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await said(page, '草稿未发布')
  await card(page, '1号桌1座').click()
  await expect(page.getByRole('switch', { name: '落座后锁定该座' })).toBeChecked()
  await page.getByPlaceholder('搜姓名 / 手机号').fill('陈一诺')
  await page.getByRole('dialog').getByRole('button', { name: '落座', exact: true }).click()
  await press(page, '确定')
  await expect(card(page, '1号桌1座')).toContainText('陈一诺')
  await expect(card(page, '1号桌1座')).toContainText('已锁')

  await card(page, '1号桌2座').click()
  await tab(page, '新增临时 VIP 落座')
  await press(page, '确认安排临时 VIP 落座')
  await said(page, '请填写临时 VIP 嘉宾姓名')
  await page.getByRole('textbox', { name: '姓名', exact: true }).fill('乔远山')
  await sandbox.set('fault', { path: 'manage/assign', lose: true })
  await press(page, '确认安排临时 VIP 落座')
  await press(page, '确定')
  await said(page, '结果未确认')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(card(page, '1号桌2座')).toContainText('乔远山')
  expect((await sandbox.log('manage/assign'))[1]).toMatchObject({
    body: { venueId: '9002', slotId: '90020001', manualName: '乔远山', isLocked: true },
  })
})

test('many seats are changed at once', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await press(page, '多选批量管理')
  await card(page, '陈一诺').click()
  await card(page, '林知远').click()
  await press(page, '移出人员')
  await press(page, '仅移出未锁定座位人员')
  await said(page, '确认清空已选 2 个未锁定座位上的落座人员')
  await press(page, '确定')
  await said(page, '已移出 1 个座位人员')
  await expect(card(page, 'A区1排02座')).toContainText('空座')
  await said(page, '开幕式主会场 (44/60)')

  await press(page, '全选已展开(40)')
  await said(page, '已勾选 40 个座位')
  await press(page, '取消本页全选')
  await page.getByPlaceholder('搜索姓名').fill('1排02')
  await card(page, 'A区1排02座').click()
  await press(page, '柱子/恢复')
  await press(page, /设为柱子/)
  await press(page, '确定')
  await press(page, '退出多选')
  await said(page, '暂无匹配的座位数据')
  await press(page, /柱子\/禁用 \(1\)/)
  await key(page, 'A区1排02座', '恢复可用')
  await press(page, '确定')
  await said(page, '已恢复可用座位')
})

test('a hall is published, and one that a colleague has published stays', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await press(page, '删除草稿厅')
  await sandbox.colleague('/seat/manage/venue/updateConfig', { venueId: 9002, status: 1 })
  await press(page, '确认删除')
  await said(page, '已发布，未删除')
  await press(page, '撤回草稿')
  await press(page, '确定')
  await said(page, '排座已撤回为草稿态')
  await press(page, '删除草稿厅')
  await press(page, '确认删除')
  await said(page, '已删除排座厅')
  await expect(page.getByRole('button', { name: /答谢晚宴/ })).toBeHidden()
  await said(page, '周可心')
})
