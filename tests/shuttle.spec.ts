/*
 * Runs the dispatch of shuttle cars from the page's side and lets the sandbox play the drivers and
 * colleagues who act meanwhile. A typical path goes from a suggested group to a sheet, from there
 * to a question and then to one dispatch request, and the tests change trips, vehicles or runs
 * between those steps. What the page shows is compared with the bodies in the log, which also
 * holds the colleague's calls. Later figures build on earlier ones within a test, so its steps
 * can't be reordered freely.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, scan, tab, test, type Sandbox } from './walk.ts'

const shuttle = '/pkg-logistics/shuttle/index?activityId=1001'
const family = '/activity/shuttle'

const run = (page: Page, sn: string) => page.getByRole('article', { name: `车次 ${sn}` })
const figure = (page: Page, text: string) => expect(page.getByRole('button', { name: text })).toBeVisible()
const question = (page: Page) => page.getByRole('alertdialog')
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)

/**
 * Needs a suggested group of exactly three. It waits for the recommendation mark, so that callers
 * confirm only once the sheet has come up with a vehicle.
 */
async function openGroup(page: Page) {
  await tab(page, /^拼车建议/)
  await press(page, '一键按此组派车（3 人）')
  await said(page, '算法推荐')
}

test('a car is sent for those who land within the window, and everybody knows', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', shuttle)
  for (const text of ['8 待接嘉宾', '5 未派车', '2/5 空闲车辆', '2 在途班次']) await figure(page, text)
  await said(page, '航班延误预警（1 项）')

  await tab(page, '拼车建议 (2)')
  await press(page, '30 分钟·推荐')
  await expect(page.getByRole('tab', { name: '拼车建议 (3)' })).toBeVisible()
  // The refused window of 60 minutes must not look chosen: the groups shown still belong to 30.
  await sandbox.set('fault', { path: 'suggestions', refuse: '系统繁忙' })
  await press(page, '60 分钟')
  await said(page, '系统繁忙')
  await expect(page.getByRole('button', { name: '30 分钟·推荐' })).toHaveAttribute('aria-pressed', 'true')
  await press(page, '45 分钟')
  await openGroup(page)
  await press(page, '确认按组派车（3 人）')
  await expect(question(page)).toContainText('「云A10023（高师傅）」接送 临江机场 T2 共 3 位嘉宾')
  await press(page, '确定')
  await said(page, '已按组成功派车')
  await said(page, '已定位司机任务单（PC05）')
  await expect(page.getByRole('article', { name: /^车次/ }).first()).toContainText('何景行')
  // Five guests had no car and three have just been given one.
  await figure(page, '2 未派车')
  expect((await sent(sandbox, 'batch/dispatch'))[0]).toMatchObject({
    tripIds: ['71005', '71006', '71007'],
    sendSmsToDriver: true,
    sendSmsToGuests: false,
    destinationName: '云杉宾馆',
    pickupPoint: '到达层 8 号门外',
  })

  await tab(page, /^拼车建议/)
  await press(page, '一键按此组派车（2 人）')
  // One of the two has no trip to dispatch, so the button must count 1 although the group says 2.
  await said(page, '陆清扬 缺少行程 ID，不在本次派车内')
  await expect(page.getByRole('button', { name: '确认按组派车（1 人）' })).toBeVisible()

  // Other pages have to agree with the dispatch: the alerts count the same 2 guests, and a guest's
  // own page knows of the car.
  await page.goto('/#/pages/alerts/index')
  await said(page, '今日接机仍有 2 位专家未派车')
  await page.goto('/#/pkg-stage-academic/guest-dossier/index?activityId=1001&id=40004')
  await said(page, '已排车待接')
})

test('what drivers and colleagues have done meanwhile is not done again', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', shuttle)
  await run(page, 'PC01').getByRole('button', { name: '推进状态' }).click()
  await expect(question(page)).toContainText('状态推进至「已就位」')
  // The run moves on while the question is open. Confirming now would set it back to an earlier
  // status.
  await sandbox.colleague(`${family}/batch/updateStatus`, { batchId: 88001, newStatus: 3 })
  await press(page, '确定')
  await said(page, '车次状态已变为「已上车在途」，请核对后再操作')
  await expect(run(page, 'PC01')).toContainText('已上车在途')

  await openGroup(page)
  await press(page, '确认按组派车（3 人）')
  await sandbox.colleague(`${family}/batch/dispatch`, { tripIds: [71006], vehicleId: 86004 })
  // Counted after the colleague's dispatch, so this number already includes it and any growth
  // comes from the page.
  const before = (await sent(sandbox, 'batch/dispatch')).length
  await press(page, '确定')
  await said(page, '拼车建议已有变动，请核对后再操作')
  expect(await sent(sandbox, 'batch/dispatch')).toHaveLength(before)

  // Found by place and not by its count, because the colleague's dispatch has shrunk the group
  // from 3 to 2.
  const group = page.getByRole('article', { name: '临江机场 T2' }).getByRole('button', { name: /^一键/ })
  await group.click()
  await press(page, '云A10023 · 高师傅')
  await press(page, '确认按组派车（2 人）')
  // Takes the chosen vehicle after the question was asked. It is given back below, so that the
  // next attempt doesn't fail for this reason.
  await sandbox.colleague(`${family}/vehicle/update`, { id: 86003, status: 1 })
  await press(page, '确定')
  await said(page, '「云A10023」已不再空闲，请核对后再操作')
  expect(await sent(sandbox, 'batch/dispatch')).toHaveLength(before)
  await sandbox.colleague(`${family}/vehicle/update`, { id: 86003, status: 0 })

  await sandbox.set('fault', { path: 'batch/dispatch', lose: true })
  await group.click()
  await said(page, '算法推荐')
  await press(page, '确认按组派车（2 人）')
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Four runs at the start, one from the colleague and one from the lost reply, which was carried
  // out all the same.
  await expect(page.getByRole('tab', { name: '派车批次 (6)' })).toBeVisible()

  await tab(page, /^派车批次/)
  await run(page, 'PC02').getByRole('button', { name: '更多' }).click()
  // The menu entry and the key that confirms bear the same name, hence two presses.
  await press(page, '取消车次')
  await press(page, '取消车次')
  await said(page, '车次已取消')
  // Of five guests, one went with the colleague and two with the group. The cancelled run gives
  // its two back: 5 − 1 − 2 + 2 = 4.
  await figure(page, '4 未派车')
  // The one entry is the colleague's, so the page's outdated step was never sent.
  expect(await sent(sandbox, 'updateStatus')).toHaveLength(1)
})

test('a driver’s code finds its run, with the guests that the list leaves out', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', shuttle)
  await said(page, '派车批次 (4)')
  await press(page, '扫司机码')
  await expect(page.getByPlaceholder('扫入司机任务二维码、链接或批次号')).toBeVisible()
  await scan(page, 'SHUTTLE:drv-02')
  await said(page, '已定位并展开车次 PC02')
  const first = page.getByRole('article', { name: /^车次/ }).first()
  await expect(first).toContainText('唐嘉木')
  await expect(first).toContainText('沈星河')
  await expect(first).toBeInViewport()

  // With both reads refused, nobody can tell whether the code exists. The page must report the
  // failed refresh, not an unknown code, and keep the guests it had.
  for (const path of ['batch/list', 'batch/info']) await sandbox.set('fault', { path, refuse: '系统繁忙' })
  await press(page, '扫司机码')
  await scan(page, 'SHUTTLE:drv-77')
  await said(page, '正在匹配任务单（drv-77...）')
  await said(page, /刷新失败/)
  await expect(page.getByText('未在当前会议车次中找到该任务码')).toHaveCount(0)
  await expect(run(page, 'PC02')).toContainText('唐嘉木')
})

test('a vehicle for a group is registered once, and what was typed for the group stays', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', shuttle)
  await openGroup(page)
  await page.getByLabel('调度备注').fill('举牌接机')
  await press(page, '+ 新增车辆')
  // Typed with a small letter, which the question must show as a capital.
  await page.getByLabel('车牌号').fill('云b20001')
  await page.getByLabel('司机姓名').fill('钟师傅')
  await page.getByLabel('司机手机号').fill('13500000031')
  await press(page, '中巴/考斯特')
  await sandbox.set('fault', { path: 'vehicle/save', lose: true })
  // Within this loop said is the expected text and hides the imported helper. The first round
  // saves and loses the reply. The second must find the vehicle by its plate and update it, which
  // is why a single save is logged.
  for (const said of ['云B20001 · 钟师傅（18座）', '云B20001']) {
    await press(page, /^确认(新增|更新)车辆/)
    await expect(question(page)).toContainText(said)
    await press(page, '确定')
  }
  await expect(page.getByLabel('调度备注')).toHaveValue('举牌接机')
  await said(page, '云B20001 · 钟师傅')
  expect(await sent(sandbox, 'vehicle/save')).toHaveLength(1)
  await press(page, '关闭')

  await tab(page, /^车辆管理/)
  await page.getByRole('article', { name: '云A10024' }).getByRole('button', { name: '编辑' }).click()
  // An emptied remark has to travel as an empty text. Left out of the request, it would leave the
  // old remark in place.
  await page.getByLabel('备注说明').fill('')
  await sandbox.colleague(`${family}/vehicle/update`, { id: 86004, status: 1 })
  await press(page, '确认更新车辆')
  await press(page, '确定')
  // Read anew on each poll, because the latest update is at first the colleague's. That one has no
  // remarks and so can't match by mistake.
  const lastUpdate = async () => (await sent(sandbox, 'vehicle/update')).at(-1)
  await expect.poll(lastUpdate).toMatchObject({
    id: 86004,
    status: 1,
    remarks: '',
    insuranceNo: 'YS-2604',
  })
})

test('the strategy keeps what its cards can’t hold', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', shuttle)
  // Read before the change, so that the whole configuration can be compared and any field the page
  // drops shows up.
  const stored = (await sandbox.colleague(`${family}/config/info/1001`)).config
  await press(page, '策略配置')
  await press(page, '60 分钟')
  await press(page, '保存接驳策略')
  await said(page, '接驳策略已保存')
  expect((await sandbox.colleague(`${family}/config/info/1001`)).config).toEqual({
    ...stored,
    clusterWindowMinutes: 60,
  })
  await tab(page, /^拼车建议/)
  await expect(page.getByRole('button', { name: '60 分钟' })).toHaveAttribute('aria-pressed', 'true')
})

test('who only looks after trips sees the runs, and no key that changes them', async ({ page, sandbox }) => {
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['guest_fee'],
    permCodes: ['guest_fee:trip'],
  })
  await openAs(page, sandbox, 'limited', shuttle)
  // A list of texts demands exactly these keys in this order, so one key too many fails as well.
  await expect(run(page, 'PC01').locator('.keys').getByRole('button')).toHaveText([
    '转发司机任务链',
    '司机码',
  ])
  const none = /策略配置|智能派车|推进状态|更多|按此组派车|新增车辆|编辑/
  for (const name of [/^派车批次/, /^拼车建议/, /^车辆管理/]) {
    await tab(page, name)
    await expect(page.getByRole('button', { name: none })).toHaveCount(0)
  }
})
