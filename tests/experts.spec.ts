/*
 * Works through the expert list of one conference: bulk deletion, adding from a directory, links
 * and reminders, self-registration settings and a limited account. Each test starts with `open`,
 * which waits for the full count, so later totals can be reckoned from 32. Colleagues' changes and
 * faults are slipped in between a user's choice and its confirmation. Checks then cover the
 * question asked, the request sent or the record stored.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const experts = '/pkg-stage-academic/guest-crm/index?activityId=1001'

const open = async (page: Page, sandbox: Sandbox, username = 'admin') => {
  await openAs(page, sandbox, username, experts)
  // Waiting for the total means that what follows acts on a loaded list; checks for absent buttons
  // would otherwise pass too early.
  await total(page, 32)
}
const total = (page: Page, count: number) =>
  expect(page.getByRole('tab', { name: `专家名单 (${count})` })).toBeVisible()
const card = (page: Page, name: string) => page.locator('article', { hasText: name })
const question = (page: Page) => page.getByRole('alertdialog')
const search = async (page: Page, text: string) => {
  await page.getByPlaceholder('搜姓名').fill(text)
  await press(page, '搜索')
}

test('experts ticked through a search are all named before they are deleted', async ({ page, sandbox }) => {
  await open(page, sandbox)
  await expect(page.getByRole('button', { name: /^4 有学术任务/ })).toBeVisible()
  await press(page, '加载更多专家（30 / 32）')
  await said(page, '已展示全部 32 位匹配专家')

  await press(page, '工具')
  await press(page, /^批量多选操作/)
  // Each search replaces the list, so the first tick must outlast the second search. Both names
  // have to turn up in the question.
  for (const name of ['陈一诺', '方思齐']) {
    await search(page, name)
    await said(page, '已展示全部 1 位匹配专家')
    await card(page, name).click()
  }
  // The payment is made after the expert was ticked, so the question must draw on the present
  // record; the list on the page knows nothing of it yet.
  await sandbox.colleague('/activity/activityguest/updatePayStatus', { ids: ['40001'], payStatus: 1 })
  await press(page, '删除')
  await expect(question(page)).toContainText('「陈一诺」已打款 ¥3,000.00，删除后劳务台账不再有此记录。')
  await expect(question(page)).toContainText('• 陈一诺：主席、讲者')
  await expect(question(page)).toContainText('「方思齐」')
  await press(page, '确认永久删除')
  await said(page, '已删除 2 位专家')
  await total(page, 30)

  await search(page, '周可心')
  await card(page, '周可心').getByRole('button', { name: '删除' }).click()
  await expect(question(page)).toContainText('「周可心」已打款 ¥500.00，删除后劳务台账不再有此记录。')
  await press(page, '取消')

  await press(page, '清空')
  await press(page, '工具')
  await press(page, /^批量多选操作/)
  await card(page, '孟子涵').click()
  // May delete experts, but not read their records
  await sandbox.set('fault', { path: 'activityguest/info', refuse: '没有权限', times: 2 })
  // The reply is lost and the record can't be read to see whether it is gone. The page must still
  // arrive at 29, one less than the 30 left before, and drop the tick.
  await sandbox.set('fault', { path: 'activityguest/delete', lose: true })
  await press(page, '删除')
  await press(page, '确认永久删除')
  await total(page, 29)
  await said(page, '已勾选 0 位专家')
})

test('a new expert whose reply was lost is there once, with the data of the right person', async ({
  page,
  sandbox,
}) => {
  await open(page, sandbox)
  await press(page, '+ 专家')
  await page.getByLabel('职务 / 职称').fill('院长')
  // Two people are picked one after the other into the same form. The second must replace what
  // came from the first, or one person's data would be saved under another's name, while the typed
  // 院长 stays.
  for (const name of ['卫明夏', '卫明川']) {
    await press(page, '去检索')
    await page.getByPlaceholder('输入专家姓名').fill(name)
    await press(page, '检索')
    await press(page, new RegExp(`^${name}.*选用`))
    await expect(page.getByLabel('专家姓名')).toHaveValue(name)
  }
  await sandbox.set('fault', { path: 'activityguest/save', lose: true })
  await press(page, '确认新增到本场会议')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认新增到本场会议')
  await said(page, '专家已保存')
  await total(page, 33)
  const sent = await sandbox.log('activityguest/save')
  // A single save for two presses shows that the second found the expert already stored and sent
  // nothing more.
  expect(sent).toHaveLength(1)
  const body: object = sent[0]!.body
  expect(body).toMatchObject({ name: '卫明川', duties: '院长', email: 'weimc@songling.example' })
  expect(body).not.toHaveProperty('unit') // 卫明夏's

  await press(page, '+ 专家') // is there already: that one isn't the new one
  await page.getByLabel('专家姓名').fill('卫明川')
  await page.getByLabel('手机号码').fill(String(sent[0]!.body['mobile']))
  // This request is dropped and stores nothing, although an expert with the same name and number
  // exists from before. Taking that one for the new one would report a success that never
  // happened, so the second press must send again.
  await sandbox.set('fault', { path: 'activityguest/save', drop: true })
  await press(page, '确认新增到本场会议')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认新增到本场会议')
  await said(page, '已新增专家「卫明川」')
})

test("nobody gets another expert's link, or a message twice unawares", async ({ page, sandbox }) => {
  await open(page, sandbox)
  // The first link comes late, after its sheet was closed and another expert's was opened.
  await sandbox.set('fault', { path: 'copyExpertProfileLink', slow: 1500 })
  await card(page, '陈一诺').getByRole('button', { name: '资料码' }).click()
  await press(page, '关闭')
  await card(page, '方思齐').getByRole('button', { name: '任务书' }).click() // has no tasks: the link instead
  await said(page, /guestId=40011/)
  // The wait outlasts the delay, so the late reply has had time to arrive and could have replaced
  // the link on show.
  await page.waitForTimeout(1500)
  await expect(page.getByText(/guestId=40001/)).toHaveCount(0)
  await press(page, '关闭')

  const remind = async () => {
    await card(page, '方思齐').getByRole('button', { name: '催办' }).click()
    await press(page, /^发送资料收集催填短信/)
  }
  await sandbox.set('fault', { path: 'sendInfo', lose: true })
  await remind()
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // After a reload nothing is left in the page's memory, so the doubt about the first message must
  // have been stored elsewhere for the warning to appear.
  await page.reload()
  await remind()
  await expect(question(page)).toContainText('上次提交结果未确认，可能已经发出。')
})

test('the rules of the relay are saved over what colleagues have set meanwhile, or not at all', async ({
  page,
  sandbox,
}) => {
  await open(page, sandbox)
  const settings = '/activity/activityconfig/findByActivityId/1001'
  // A backend makes the link once experts may register themselves
  await page.route('**/copyRelaySignLink?*', (route) => route.fulfill({ json: { code: 200 } }), { times: 1 })
  await press(page, '工具')
  await press(page, /^专家接龙与二维码分发中心/)
  await tab(page, '自主填报')
  await page.getByRole('switch', { name: '开启免预设名单自主填报' }).click()

  const { result: now } = await sandbox.colleague(settings)
  const { result: repeatToken } = await sandbox.colleague('/common/createToken')
  const invoiceItemName = '注册费'
  // The colleague writes the whole configuration back with one field changed and a newly made
  // token. The page has been open since before and doesn't know the new invoice item.
  await sandbox.colleague('/activity/activityconfig/update', { ...now, invoiceItemName, repeatToken })
  // The settings can't be read at the first save, so there is nothing to merge into and it has to
  // stop there. The second press reads them and goes through.
  await sandbox.set('fault', { path: 'findByActivityId', refuse: '服务繁忙' })
  await press(page, '保存自主填报配置')
  await said(page, '服务繁忙')
  await press(page, '保存自主填报配置')
  await said(page, '协同分发配置已保存生效')
  await said(page, /\/s\/r1001$/)
  const saved = (await sandbox.colleague(settings)).result
  // One field comes from the page, one from the colleague, and one was touched by neither; a save
  // from old or partial data would lose one of the last two.
  expect(saved).toMatchObject({ enableGuestSelfSign: 1, invoiceItemName, invoiceBuyerName: '云杉医学会' })
})

test('whoever looks after trips only sees no fees, and adds and deletes nobody', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['guest_fee'],
    permCodes: ['guest_fee:trip'],
  })
  await open(page, sandbox, 'limited')
  for (const name of ['劳务台', '+ 专家', '删除', '管理分类'])
    await expect(page.getByRole('button', { name })).toHaveCount(0)
  await press(page, '工具')
  // With an array, `toHaveText` wants the same number of buttons in the same order, so a tool this
  // account shouldn't have would fail the check.
  await expect(page.getByRole('dialog').getByRole('button')).toHaveText([
    /^批量多选操作/,
    /^专家接龙与二维码分发中心/,
    /^AI 批量识别/,
    '取消',
  ])
  await press(page, '取消')
  await search(page, '查无此人')
  await press(page, '清空筛选')
  await expect(card(page, '陈一诺')).toBeVisible()
})
