/*
 * Manages the staff of a conference from the roster page: adding by number, poster or copy of an
 * earlier team, editing rights, disabling and removing. The helpers wrap the repeated presses, and
 * the heading's count serves as the measure of whether somebody was really added. Several tests
 * open a second page for another person and check there what the roster has granted or withdrawn.
 * Written rights are read from the sandbox's log, since the page alone can't show that a save kept
 * what it didn't touch.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, test, type Sandbox } from './walk.ts'

const roster = '/pkg-onsite/staff-role/index?activityId=1001'
const checkin = '/pkg-onsite/sign-center/index?activityId=1001'

const card = (page: Page, name: string) => page.locator('.entry', { hasText: name })
const total = (page: Page, count: number) =>
  expect(page.getByRole('heading', { name: `本场在岗人员（${count}）` })).toBeVisible()

/**
 * Returns only when the form is there. The details are loaded first, and if that fails the field
 * doesn't appear, so a failing read needs its own steps instead of this helper.
 */
async function edit(page: Page, name: string) {
  await card(page, name).getByRole('button', { name: '编辑权限/岗位' }).click()
  await expect(page.getByLabel('岗位点位')).toBeVisible()
}
async function save(page: Page) {
  await press(page, '保存岗位与权限')
  await press(page, '确认保存')
}
async function choose(page: Page, name: string, action: string) {
  await card(page, name).getByRole('button', { name: '更多' }).click()
  await press(page, action)
}

/**
 * Waits for all 23 before going on, as later totals are counted from there.
 */
const batch = async (page: Page, sandbox: Sandbox, numbers: string) => {
  await openAs(page, sandbox, 'admin', roster)
  await total(page, 23)
  await press(page, '手机号直加')
  await page.getByLabel('手机号列表').fill(numbers)
}

test('pasted numbers join the staff; whoever works here already is skipped', async ({ page, sandbox }) => {
  await batch(page, sandbox, '13911112222')
  await page.getByLabel('人员姓名（可选）').fill('王小明')
  // One number has spaces inside, and the separators are a full-width comma and a line break.
  // Splitting at each space would tear the first number apart; the key must say 3.
  await page.getByLabel('手机号列表').fill('139 1111 2222，13911113333\n13900000003')
  await press(page, '确认直加 (3人)')
  await press(page, '确认添加')
  for (const text of ['成功添加 2 人', '跳过 1 条', '• 13900000003：已是本场工作人员']) await said(page, text)
  const body: object = (await sandbox.log('batchInviteStaff'))[0]!.body
  expect(body).toMatchObject({ roleTitle: '现场核销员', moduleCodes: ['onsite_sign'] })
  // The name was typed while there was one number. With three it fits nobody in particular and
  // must not be sent.
  expect(body).not.toHaveProperty('staffName')
  await press(page, '完成')
  // 23 and the 2 added; the third was on the roster already.
  await total(page, 25)
})

test('a number copied from a chat finds whose it is; half a word narrows nothing', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', roster)
  const search = page.getByPlaceholder('搜索姓名 / 手机号 / 岗位')
  // Country code, full-width digits, a space and a hyphen all have to fall away before the number
  // matches one person.
  await search.fill('+86 １３９ 0000-0003')
  await search.press('Enter')
  await total(page, 1)
  await press(page, '清空')
  await total(page, 23)
  // Typed but not sent with Enter. The list is read again after the disabling below, and must not
  // pick up this half-finished search.
  await search.fill('没有这个人')
  await choose(page, '孟川', '会后停用')
  await press(page, '确认停用')
  await said(page, '已停用权限')
  await total(page, 23)
})

test('after a lost reply the numbers are still there, and pressed again nobody is added twice', async ({
  page,
  sandbox,
}) => {
  await batch(page, sandbox, '13911112222')
  await sandbox.set('fault', { path: 'batchInviteStaff', lose: true })
  await press(page, '确认直加 (1人)')
  await press(page, '确认添加')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The reply was lost but the person was added, hence 24. The second round adds 0 and leaves it
  // there.
  await total(page, 24)
  await press(page, '确认直加 (1人)')
  await press(page, '确认添加')
  await said(page, '未添加任何人员，请查看跳过原因')
  await said(page, '成功添加 0 人')
  await total(page, 24)
})

test('a newcomer joins by the poster, stands on the roster and may check guests in', async ({
  page,
  sandbox,
  browser,
}) => {
  await openAs(page, sandbox, 'admin', roster)
  await press(page, '扫码海报')
  await expect(page.getByText('扫码即授权限（已选 4 项）')).toBeVisible()
  await press(page, '生成限时扫码海报')
  await press(page, '确认生成')
  const code = await page.getByText(/^STF\w{8}$/).textContent()

  // A page from the browser has a context of its own, so the newcomer doesn't share the
  // administrator's session.
  const phone = await browser.newPage()
  await phone.goto(`${sandbox.url}/#/pages/invite/join?code=${code}`)
  await press(phone, '同意并继续')
  await phone.getByLabel('您的姓名').fill('王小明')
  await phone.getByLabel('手机号').fill('13812345678')
  await phone.getByLabel('短信验证码').fill('246810')
  await press(phone, '立即加入工作台')
  await expect(phone).toHaveURL(/pages\/hub\/index/)
  await phone.goto(`${sandbox.url}/#${checkin}`)
  await expect(phone.getByPlaceholder('扫码枪直扫')).toBeVisible()

  // The open roster is told to read again before it is expected to count the newcomer.
  await press(page, '刷新')
  await total(page, 24)
  await expect(card(page, '王小明')).toContainText('在岗启用')
})

test('a new work place takes no right away; a touched right changes what somebody may do', async ({
  page,
  sandbox,
  browser,
}) => {
  await openAs(page, sandbox, 'admin', roster)
  const sent = async () => (await sandbox.log('activityrole/update')).at(-1)!.body as object

  // One person holds modules and permission codes, the other older menu numbers. Changing the work
  // place must send either set back unchanged, or the save would take rights away.
  for (const [name, grants] of [
    ['孟川', { moduleCodes: ['onsite_sign', 'hotel'], permCodes: [], permissionMenuIds: [] }],
    ['纪南星', { permissionMenuIds: [301, 305] }],
  ] as const) {
    await edit(page, name)
    await page.getByLabel('岗位点位').fill('B厅入口')
    await save(page)
    await expect(card(page, name)).toContainText('B厅入口')
    expect(await sent()).toMatchObject({ workPlace: 'B厅入口', ...grants })
  }
  // A partial match doesn't notice extra fields, so this is checked separately. The last update
  // belongs to the holder of older menus, and even an empty list of codes would be one too many.
  expect(await sent()).not.toHaveProperty('permCodes')

  const canteen = await browser.newPage()
  // This page stays open while the rights are changed on the other one, so pressing refresh there
  // has to be enough to let the person in.
  await openAs(canteen, sandbox, 'canteen', checkin)
  await expect(canteen.getByRole('heading', { name: '暂无本场会议此项权限' })).toBeVisible()
  await edit(page, 'canteen')
  await press(page, '现场电子签到')
  await save(page)
  await expect(card(page, 'canteen')).toContainText('1 板块 · 2 权限')
  await press(canteen, '刷新权限')
  await expect(canteen.getByPlaceholder('扫码枪直扫')).toBeVisible()

  await choose(page, 'canteen', '会后停用')
  await press(page, '确认停用')
  await expect(card(page, 'canteen')).toContainText('已停用')
  await canteen.reload()
  // A different refusal from the one above: then a single right was missing, now access to the
  // whole conference.
  await expect(canteen.getByRole('heading', { name: '暂无本场会议访问权限' })).toBeVisible()
})

test('what a colleague took away stays away, and what cannot be read is not written', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', roster)
  await total(page, 23)
  // Changed after the roster was read. Disabling sends the rights along, and they must be these
  // and not the ones the page remembers.
  await sandbox.set('rights', { username: '13900000007', permCodes: ['guest_fee:guest'] })
  await choose(page, '程亦可', '会后停用')
  await press(page, '确认停用')
  await said(page, '已停用权限')
  const updates = await sandbox.log('activityrole/update')
  expect(updates.map(({ body }) => body['permCodes'])).toEqual([['guest_fee:guest']])

  // Two refusals: one for enabling, one for opening the form. The third read, after loading again,
  // succeeds.
  await sandbox.set('fault', { path: 'activityrole/info', refuse: '系统繁忙', times: 2 })
  await choose(page, '卢远帆', '重新启用')
  await press(page, '确认启用')
  await said(page, '系统繁忙')
  await card(page, '卢远帆').getByRole('button', { name: '编辑权限/岗位' }).click()
  await said(page, '人员详情加载失败，已阻断保存')
  await expect(page.getByRole('button', { name: '保存岗位与权限' })).toBeDisabled()
  // The one update is the earlier disabling; neither failed read led to a write.
  expect(await sandbox.log('activityrole/update')).toHaveLength(1)
  await press(page, '重新加载')
  await expect(page.getByLabel('岗位点位')).toBeVisible()
})

test('without the modules nobody loses the older menus by a touched right', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', roster)
  // This person holds older menus, and a right is touched below. If the modules can't be read, the
  // save has to stop rather than send a set that loses those menus.
  await sandbox.set('fault', { path: 'allModules', refuse: '系统繁忙', times: 2 })
  await edit(page, '纪南星')
  await press(page, '排座编排与席位卡管理')
  await save(page)
  await said(page, '本场可用板块加载失败，权限未保存，请重试')
  expect(await sandbox.log('activityrole/update')).toEqual([])
})

test('older permissions decide where rights are not enforced; who loses them is out at once', async ({
  page,
  sandbox,
}) => {
  const permissions = ['activity:activityrole:update']
  // In this mode the older permission names decide. Updating alone allows disabling but not
  // removing.
  await sandbox.set('rights', { username: 'limited', authMode: 'LEGACY', permissions })
  await openAs(page, sandbox, 'limited', roster)
  await expect(page.getByRole('button', { name: '扫码海报' })).toBeVisible()
  await card(page, '孟川').getByRole('button', { name: '更多' }).click()
  await expect(page.getByRole('button', { name: '会后停用' })).toBeVisible()
  await expect(page.getByRole('button', { name: '移出本场' })).toBeHidden()
  await press(page, '取消')

  // The rights change under the open page, which then has to offer removal by the new codes.
  await sandbox.set('rights', { username: 'limited', authMode: 'ENFORCE', permCodes: ['core_ops:staff'] })
  await choose(page, '孟川', '会后停用')
  await press(page, '确认停用')
  // The user removes their own entry, so the page must close itself to them.
  await choose(page, 'limited', '移出本场')
  await press(page, '确认移出')
  await expect(page.getByRole('heading', { name: '暂无本场会议访问权限' })).toBeVisible()
})

test('the team of an earlier conference comes along once; refusals say which right is missing', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', roster)
  // The second copy finds everybody there: 3 rights are matched again, 0 people are added and the
  // total stays at 23 + 3 = 26.
  for (const added of [3, 0]) {
    await press(page, '跨会克隆团队权限')
    await page.getByRole('button', { name: '秋季年会' }).click()
    // Searching for something else must not drop the conference already chosen.
    await page.getByPlaceholder('输入过往同类会议名称搜索').fill('沙龙')
    await page.getByPlaceholder('输入过往同类会议名称搜索').press('Enter')
    await expect(page.getByText('已选「秋季年会」')).toBeVisible()
    await press(page, '确认克隆员工与权限')
    await press(page, '确认克隆')
    await said(page, `克隆完成：同步功能授权 3 项，新增工作人员 ${added} 人`)
    await total(page, 26)
  }

  await choose(page, 'canteen', '查拒绝')
  await expect(page.getByText('现场签到管理 / 餐券核销与配置')).toBeVisible()
  await expect(page.getByText('缺失权限码（点击复制）')).toHaveCount(2)
  await press(page, '仅本场会议')
  await expect(page.getByText('会议 ID：1002')).toBeVisible()
  await page.getByPlaceholder('输入员工账号').fill('孟川')
  await press(page, '查询')
  // Typed without pressing the query key, so the result must go on naming the account that was
  // asked about.
  await page.getByPlaceholder('输入员工账号').fill('x')
  await said(page, '账号「孟川」暂无权限被拒绝记录')
})
