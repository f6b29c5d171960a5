/*
 * Drives the seating page in a browser as an admin, through swaps, bulk changes, hall switches,
 * quick and automatic seating and roster import. Most of the tests put something between a click
 * and its effect: a colleague's change, a slow hall, or a reply that is lost after the work was
 * done. They then check the cards on screen, the request log or another endpoint, to show that
 * nothing was done twice, to the wrong guest or in the wrong hall. Faults are set just before the
 * step that they should hit, since earlier requests could use them up.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const open = (page: Page, sandbox: Sandbox, query = '') =>
  openAs(page, sandbox, 'admin', `/pkg-logistics/seat/index?activityId=1001${query}`)
/**
 * Matches any text on the card, so a seat is found by its guest or by its label. After a move the
 * same name leads to another card.
 */
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const key = (page: Page, name: string, text: string) =>
  card(page, name).getByRole('button', { name: text }).click()
/**
 * Without this the page opens on hall 9001.
 */
const DINNER = '&venueId=9002'

test('two guests change places, and check-in knows', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await key(page, '陈一诺', '已锁禁换')
  await said(page, '该座位已锁定，请先解锁后再调换')
  await key(page, '周可心', '互换')
  await said(page, '已选中互换起点：A区1排03座（周可心）')
  // Once a start is chosen, a click on another card picks the target instead of opening that card.
  await card(page, '苏晓棠').click()
  await said(page, '确认将「A区1排03座（周可心）」与「A区1排05座（苏晓棠）」互换')
  await press(page, '确定')
  await expect(card(page, '周可心')).toContainText('A区1排05座')
  await expect(page.getByText('已选中互换起点')).toBeHidden()

  // KZ-05 is the other half of the swap, so sign-in must now give the seat that 周可心 left.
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
  // A second swap would have put both guests back where they were, so this seat shows that it ran
  // just once.
  await expect(card(page, '周可心')).toContainText('A区1排05座')
})

test('nobody is moved whom a colleague has moved before', async ({ page, sandbox }) => {
  // The clock has to be replaced before the page loads, or its timers would run on real time.
  await page.clock.install()
  await open(page, sandbox)
  await card(page, '周可心').click()
  await press(page, '移出座位')
  await said(page, '确认将「周可心」移出「A区1排03座」')
  const swap = { venueId: 9001, fromSlotId: 5003, toSlotId: 5005 }
  // Trades the two seats while the question is still open, so that 5003 now holds somebody else.
  await sandbox.colleague('/seat/manage/swap', swap)
  // Fires whatever timers fall due within a minute, without waiting for it.
  await page.clock.fastForward(61_000)
  await press(page, '确定')
  await said(page, '座位已有变动，请核对后再操作')
  // Sending it anyway would have cleared seat 5003, and with it 苏晓棠, who had just been moved
  // there.
  expect(await sandbox.log('unassign')).toHaveLength(0)
  await expect(card(page, '周可心')).toContainText('A区1排05座')
})

test('free seats are given away, and keep their lock', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await said(page, '草稿未发布')
  await card(page, '1号桌1座').click()
  // On by default, which is why the card below reads as locked though nobody touched the switch.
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
  // Entry 0 is 陈一诺's seat from above, and entry 1 the VIP whose reply was lost. The page sends its
  // ids as strings.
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
  // The question counts both ticked seats, but 陈一诺's is locked, so only one guest is moved out.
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
  // The search for 1排02 still applies, and its one match now counts as a pillar, so the list is
  // empty and the seat has to be found under the pillar tab.
  await said(page, '暂无匹配的座位数据')
  await press(page, /柱子\/禁用 \(1\)/)
  await key(page, 'A区1排02座', '恢复可用')
  await press(page, '确定')
  await said(page, '已恢复可用座位')
})

test('what is done while another hall loads goes to the one on screen', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await key(page, '林知远', '锁座')
  // Cancelling sends nothing: the log below holds a single `batchLock`, from the second try.
  await press(page, '取消')
  // For two seconds the old hall stays on screen and can still be used.
  await sandbox.set('fault', { path: '9002/detail', slow: 2000 })
  await press(page, /答谢晚宴/)
  await key(page, '林知远', '锁座')
  await said(page, '草稿未发布') // it has come while the question stood
  await press(page, '确定')
  await said(page, '座位已锁定')
  // The question was asked about hall 9001, so the lock goes there, though 9002 is on screen by
  // the time it is confirmed. An array in `toMatchObject` must match in length too.
  expect(await sandbox.log('batchLock')).toMatchObject([{ body: { venueId: '9001', slotIds: ['5002'] } }])

  await sandbox.set('fault', { path: '9001/detail', refuse: '排座厅正在生成' })
  await press(page, /开幕式主会场/)
  await said(page, '排座厅正在生成')
  // A hall that can't be loaded doesn't become the chosen one.
  await expect(page.getByRole('button', { name: /答谢晚宴/ })).toHaveAttribute('aria-pressed', 'true')
})

test('what was begun in one hall does not go on in the next', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await press(page, '多选批量管理')
  await sandbox.set('fault', { path: '9002/detail', slow: 2000 })
  await press(page, /答谢晚宴/)
  // Ticked in the old hall while the next one is loading. The tick must not survive the change, or
  // the removal would go to a hall that it wasn't meant for.
  await card(page, '林知远').click()
  await press(page, '移出人员')
  await said(page, '草稿未发布')
  await press(page, /强制移出/)
  await said(page, '请先勾选至少一个座位')
  expect(await sandbox.log('unassign')).toHaveLength(0)

  await sandbox.set('fault', { path: '9001/detail', slow: 2000 })
  await press(page, /开幕式主会场/)
  // Opened before hall 9001 has arrived, so the sheet still names the dinner hall. It has to close
  // when the hall changes beneath it.
  await press(page, '智能自动排座')
  await expect(page.getByRole('dialog')).toContainText('答谢晚宴圆桌厅')
  await expect(card(page, '林知远')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a hall is published, and one that a colleague has published stays', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await press(page, '删除草稿厅')
  // Publishes the hall between the question and its answer; deleting has to notice that the draft
  // it asked about is none any more.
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
  // With the open hall deleted, the page falls back to the one that is left.
  await said(page, '周可心')
})

test('a table is filled as far as it goes, and who is left stays ticked', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await press(page, '进入快排')
  const sheet = page.getByRole('dialog', { name: /快速排人/ })
  await tab(page, '4号桌 (7/10)')
  for (const name of ['陈一诺', '林知远', '周可心', '许文博'])
    await sheet.getByRole('checkbox', { name }).check()
  await press(page, '一键排入 4号桌（4 人）')
  // Table 4 has 7 of 10 seats taken, so three of the four fit. They go in the order listed, and
  // 许文博 as the last is left over.
  await said(page, '即将把「陈一诺、林知远、周可心、许文博」快速排入「4号桌」（当前剩余空位 3）')
  await press(page, '确定')
  await said(page, '1 位未排入')
  await said(page, '已满员')
  await expect(sheet.getByRole('checkbox', { name: '许文博' })).toBeChecked()

  await tab(page, '2号桌 (1/10)')
  await press(page, '临时贵宾')
  await page.getByRole('textbox', { name: '姓名', exact: true }).fill('乔远山')
  await press(page, '排入临时贵宾到 2号桌')
  await press(page, '确定')
  await said(page, '2号桌 (2/10)')
  await press(page, '已排名单 (2)')
  await expect(sheet).toContainText('乔远山')
})

test('another hall says nothing of those who were seated in the last one', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await press(page, '进入快排')
  await page.getByRole('dialog').getByRole('checkbox', { name: '陈一诺' }).check()
  // Slows the reload that follows the seating, so that the page is on another hall before it ends.
  await sandbox.set('fault', { path: '9002/detail', slow: 3000 })
  await press(page, /一键排入/)
  await press(page, '确定')
  await said(page, '已排入 1号桌')
  await press(page, '关闭')
  await press(page, /开幕式主会场/)
  // Waits until the other hall is drawn; the check for a hidden text would otherwise pass too
  // early.
  await expect(card(page, '林知远')).toBeVisible()
  await expect(page.getByText('位未排入')).toBeHidden()
})

test('seats stay ticked when the hall loads again by itself', async ({ page, sandbox, context }) => {
  await open(page, sandbox)
  await press(page, '多选批量管理')
  await card(page, '林知远').click()
  // The lock itself goes through and only the reload after it is refused, so the cards still show
  // the old state.
  await sandbox.set('fault', { path: '9001/detail', refuse: '排座厅正在生成' })
  await press(page, '锁座/解锁')
  await press(page, '批量锁定座位')
  await press(page, '确定')
  await said(page, '刷新失败')
  await card(page, '周可心').click()
  await context.setOffline(true)
  // The page must have noticed that it is offline, or coming back might not set off the reload.
  await page.waitForFunction(() => !navigator.onLine)
  await context.setOffline(false)
  await expect(card(page, '林知远')).toContainText('已锁')
  // Only 周可心 is counted. The tick on 林知远 was cleared when the lock succeeded, and the one set
  // afterwards outlives the reload.
  await said(page, '已勾选 1 个座位')
})

test('automatic seating is tried before it is done', async ({ page, sandbox }) => {
  await open(page, sandbox, DINNER)
  await press(page, '智能自动排座')
  const figures = page.getByRole('dialog').locator('.figs b')
  await press(page, '先预演测算')
  await expect(figures).toHaveText(['31', '1', '7', '6'])
  await press(page, '确认执行落座')
  await said(page, '预计新落座 31 人，空位不足未排 6 人')
  await press(page, '取消')
  // Changing an option makes the trial's figures stale, so the page suggests another run instead
  // of passing them off as current.
  await press(page, /清空未锁定座位后重排/)
  await said(page, '参数已改，建议重测')
  await press(page, '确认执行落座')
  // A temporary guest was typed in by hand and has no registration to be seated from again, hence
  // the warning.
  await said(page, '其中临时嘉宾「卫明川」将被移出，需重新录入')
  await press(page, '确认落座')
  // The trial had 31 + 6 = 37 guests to place; clearing the unlocked seats makes it 39 + 5 = 44.
  await said(page, '已成功自动排座 39 人，空位不足未排 5 人')
  await said(page, '答谢晚宴圆桌厅 (39/40)')
})

test('a roster makes its own hall; a lost reply is looked into before it is sent again', async ({
  page,
  sandbox,
}) => {
  await open(page, sandbox)
  await press(page, '导入名单')
  await press(page, '+ 未建厅 / 自动建新厅')
  // Columns are split by tabs, and a line may hold just a name. One guest is known and the other
  // new, hence 1 / 1 in the preview.
  await page.getByLabel('粘贴名单文本').fill('周可心\t13800000003\t青禾县人民医院\t2排01座\n薛放\n')
  await press(page, '下一步：预演解析')
  const sheet = page.getByRole('dialog', { name: '客户名单快速导入排座' })
  await expect(sheet).toContainText('1 / 1新增/复用')
  await press(page, '覆盖未锁定座位')
  await press(page, '确认导入并落座（2 人）')
  await said(page, '（自动建厅「名单导入排座厅」、同步生成 0 元导入单、覆盖未锁定座位）')
  // A success code with no result in it isn't taken as success; the outcome counts as unconfirmed.
  await sandbox.set('fault', { path: 'roster/commit', text: '{"code":200}' })
  await press(page, '确认落地')
  await said(page, '结果未确认')
  await press(page, '下一步：预演解析')
  await press(page, '确认导入并落座（2 人）')
  await said(page, '上次导入结果未确认')
  // This time the import is carried out and only its reply is lost. The page then finds the new
  // hall and selects it, so that another attempt doesn't create a second one.
  await sandbox.set('fault', { path: 'roster/commit', lose: true })
  await press(page, '确认落地')
  await said(page, '名单将预演并落座至所选排座厅')
  await expect(sheet.getByRole('button', { name: '名单导入排座厅' })).toHaveAttribute('aria-pressed', 'true')

  await press(page, '下一步：预演解析')
  await expect(sheet).toContainText('座位冲突')
  // The lost import already filled the seats, so the same roster now collides with itself. With
  // one row taken out, the rest can be sent again.
  await sheet.getByRole('button', { name: '移出' }).first().click()
  await press(page, '确认导入并落座（1 人）')
  await said(page, '上次导入结果未确认')
  await press(page, '确认落地')
  await said(page, '客户名单导入排座完成')
  await press(page, '切至对应会场并刷新排座图')
  // Two guests after all the attempts: none was seated twice.
  await said(page, '名单导入排座厅 (2/100) ·草稿')
  await expect(card(page, '周可心')).toContainText('2排1座')
})

test('of guests of one name, a roster seats each one once; whoever still owes their fee isn’t registered anew', async ({
  page,
  sandbox,
}) => {
  const orders = '/activity/activityuserapplyorder'
  // Three guests share a name and differ in unit and mobile. One unit contains a comma, which must
  // not split its column.
  for (const [n, unit] of ['Universität Basel', 'ETH Zürich, Chemie', 'Sorbonne'].entries())
    await sandbox.colleague(`${orders}/createOrderAdmin`, {
      contact: 'Wang Wei',
      unit,
      mobile: `1390000009${n}`,
      applyActivityChannelConfigId: 11,
      payAmount: 0,
      credit: '',
    })
  await open(page, sandbox)
  await press(page, '导入名单')
  // The first row names its unit, in lower case for the name; the next two leave mobile and unit
  // blank and fit any Wang Wei.
  const names = ['wang wei\t\tETH Zürich, Chemie', 'Wang Wei\t\t', 'Wang Wei\t\t', '宁见山\t\t']
  await page.getByLabel('粘贴名单文本').fill(names.map((name, n) => `${name}\t6排0${n + 1}座`).join('\n'))
  await press(page, '下一步：预演解析')
  await press(page, '确认导入并落座（4 人）')
  await press(page, '确认落地')
  await press(page, '切至对应会场并刷新排座图')
  await page.getByPlaceholder('搜索姓名').fill('wangwei')
  // The row with a unit gets its own guest, and the blank rows take the other two in the order in
  // which they registered.
  for (const [n, unit] of ['ETH Zürich, Chemie', 'Universität Basel', 'Sorbonne'].entries())
    await expect(card(page, `B区6排0${n + 1}座`)).toContainText(unit)
  // The counts are those from before the import: all four rows were matched to existing orders,
  // including 宁见山, whose fee is still open.
  for (const [name, count] of Object.entries({ wangwei: 3, 宁见山: 1 })) {
    const { page: found } = await sandbox.colleague(`${orders}/list?activityId=1001&keyword=${name}`)
    expect(found.totalCount).toBe(count)
  }
})
