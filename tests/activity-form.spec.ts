/*
 * Drives the form that creates, edits and copies conferences, and compares what the page says with
 * what the backend then holds. `sandbox.colleague` calls the backend past the page, either to read
 * the stored records or to act as somebody else who changes them meanwhile. Faults set just before
 * a step make replies late, lost or refused. A typical test fills the form, presses a button,
 * waits for the message with `said`, and then reads the record, since the message alone doesn't
 * prove what was saved.
 */
import type { Page } from '@playwright/test'
import { stamp } from '../sandbox/core.ts'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const form = '/pkg-activity-setup/activity-form/index'
/**
 * Expected when a reply is lost. The page can't tell whether the work was done, so it mustn't
 * claim that it failed.
 */
const unsure = '网络中断，结果未确认，请核对后再操作'

async function chooseCity(page: Page, province = '云岭省', city = '云杉市') {
  await press(page, '会议省市')
  await press(page, province)
  await press(page, city)
}
/**
 * `limit=100` is meant to get the matches in one answer. `query` is pasted into the address as it
 * is, so callers encode what needs it, as for the Chinese name below.
 */
const found = async (sandbox: Sandbox, query: string) =>
  (await sandbox.colleague(`/activity/activity/list?limit=100&${query}`)).page.list as Record<
    string,
    string
  >[]
const recordOf = async (sandbox: Sandbox, id: string) =>
  (await sandbox.colleague(`/activity/activity/info/${id}`)).activity as Record<string, unknown>

test('a conference and its site are made in a minute, and the hall counts it', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  await press(page, '新建会议')
  await page.getByLabel('会议名称（中文）').fill('冬季护理论坛')
  await press(page, '立即快速建站')
  await said(page, '请选择会议所在省市')
  await chooseCity(page)
  await said(page, '已选 8 板块')
  await press(page, /线上直播峰会/)
  await said(page, '已选 3 板块')
  await press(page, '立即快速建站')
  await said(page, '快速建站成功')
  await said(page, '编号 YS3001')
  await press(page, '返回会议列表')
  await expect(page.getByRole('button', { name: '24 全部' })).toBeVisible()
  await expect(page.getByRole('button', { name: '9 即将开幕' })).toBeVisible()
  // 3001 is the id of the first conference a test makes. Its tiles must match the 3 blocks chosen
  // last, not the 8 offered at first.
  const { result: tiles } = await sandbox.colleague('/cms/cms/findByActivityId/3001')
  expect(tiles).toHaveLength(3)
})

test('a site isn’t made empty because its templates failed to load', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'cmstemplate', drop: true, times: 4 })
  await openAs(page, sandbox, 'admin', `${form}?mode=create`)
  await said(page, '九宫格内容模板加载失败')
  await page.getByLabel('会议名称（中文）').fill('冬季护理论坛')
  await chooseCity(page)
  await press(page, '立即快速建站')
  await said(page, '九宫格内容模板未加载，新会议将没有首页板块')
  // Cancelling leaves the conference unmade. The fault is limited to four calls, so a later try
  // can get the templates, and the site has its 8 blocks after all.
  await press(page, '取消')
  await press(page, '立即快速建站')
  await said(page, '快速建站成功')
  expect((await sandbox.colleague('/cms/cms/findByActivityId/3001')).result).toHaveLength(8)
})

test('a save changes what was typed, and nothing that others have changed meanwhile', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${form}?mode=edit&activityId=1001`)
  // The form has to be loaded before the colleague's changes, else it would already hold the new
  // values and the test would prove nothing.
  await expect(page.getByLabel('联系电话')).toHaveValue('0570-8800100')
  const before = await recordOf(sandbox, '1001')
  await sandbox.colleague('/activity/activity/updateVisual', {
    id: 1001,
    mobileBanner: `${before.mobileBanner},/wx/oss/new.png`,
  })
  await sandbox.colleague('/activity/activity/updateAccessStatus', { id: '1001', accessStatus: 0 })
  await page.getByLabel('联系电话').fill('0570-8800200')
  await press(page, '保存基础配置')
  await said(page, '会议资料已保存')
  const after = await recordOf(sandbox, '1001')
  // The phone number is kept in the settings, so the record may differ from `before` by the
  // colleague's two changes and nothing more. A save that sent the form's old copy would undo
  // them.
  expect(after).toEqual({
    ...before,
    mobileBanner: `${before.mobileBanner},/wx/oss/new.png`,
    accessStatus: 0,
  })
  const { result: settings } = await sandbox.colleague('/activity/activityconfig/findByActivityId/1001')
  expect(settings).toMatchObject({
    mobile: '0570-8800200',
    contact: '程亦可',
    invoiceBuyerName: '云杉医学会',
  })
  await expect(page.getByRole('switch', { name: '微官网访问总开关' })).not.toBeChecked()

  // A lost reply doesn't turn the switch back
  await sandbox.set('fault', { path: 'updateAccessStatus', lose: true })
  // The switch is off through the colleague's change. This click turns it on, the reply is lost,
  // and the page has to go on showing it as on.
  await page.getByRole('switch', { name: '微官网访问总开关' }).click()
  await said(page, unsure)
  await said(page, '对外开放')
  await sandbox.set('fault', { path: 'updateAccessStatus', refuse: '无权操作' })
  await page.getByRole('switch', { name: '微官网访问总开关' }).click()
  await said(page, '无权操作')
  await said(page, '对外开放')

  // Nothing typed: no question
  await press(page, '返回')
  await expect(page.getByRole('heading', { name: '会务大厅' })).toBeVisible()
})

test('a copy whose reply was lost is found again, and gets its dates, as do its talks', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${form}?mode=copy&activityId=1001&sourceActivityId=1001`)
  // Thirty days of 86,400,000 ms ahead. The Swedish locale writes `YYYY-MM-DD` in local time,
  // where `toISOString` would give the UTC date, which near midnight can be another day.
  const day = new Date(Date.now() + 30 * 86_400_000).toLocaleDateString('sv')
  await page.getByLabel('新开始时间', { exact: true }).fill(day)
  await said(page, '档期有效（共 8.5 小时）')
  await page.getByRole('checkbox', { name: '日程安排与演讲主题' }).check()
  await sandbox.set('fault', { path: 'activity/copy', lose: true })
  await press(page, '一键克隆新会议')
  await said(page, unsure)
  // The first press did make the copy, though its reply was lost. The second must find that one,
  // hence the single match below.
  await press(page, '一键克隆新会议')
  await said(page, '会议复制成功')
  const copies = await found(sandbox, `name=${encodeURIComponent('春季心血管年会-复制')}`)
  expect(copies).toHaveLength(1)
  expect(copies[0]).toMatchObject({ startTime: `${day} 09:00:00`, endTime: `${day} 17:30:00` })
  await press(page, '立即进入会议总控台')
  await said(page, '春季心血管年会-复制')
  await press(page, '报名通道')
  await said(page, '特邀嘉宾')
  await page.goBack()
  await press(page, '会场日程')
  // `Number` drops leading zeros: `2030-04-05` gives 4 and 5, as the tab reads `4月5日`.
  const [, month, date] = day.split('-').map(Number)
  await tab(page, `${month}月${date}日`)
  await said(page, '病例擂台')
  await expect(page.getByText('大会致辞')).toBeHidden() // of the second day

  // Whoever is invited again isn't paid again
  await sandbox.colleague('/activity/activity/copy', { id: 1001, name: '预备会', copyGuests: true })
  const board = await sandbox.colleague(
    '/activity/expertdashboard/overview?activityId=1001&appid=wxdemo0000000001',
  )
  expect(board.data.crossActivityAlerts).toMatchObject([{ expertName: '林知远', meetingCount: 2 }])
})

test('what a copy brought along moves with its first new date, whatever was saved before', async ({
  page,
  sandbox,
}) => {
  const dayIn = (days: number) => stamp(days).slice(0, 10)
  const lunch = { name: `${dayIn(0).replaceAll('-', '/')} 午餐`, startTime: `${dayIn(0)} 11:30:00` }
  const meals = '/activity/activitymealticket'
  await sandbox.colleague(`${meals}/save`, { activityId: '1001', endTime: `${dayIn(0)} 13:30:00`, ...lunch })
  const lastMinute = { id: 11, deadline: `${dayIn(1)} 23:59:00` }
  await sandbox.colleague('/apply/applyactivitychannelconfig/update', lastMinute)
  const { data } = await sandbox.colleague('/activity/activity/copy', {
    id: 1001,
    name: '冬季年会',
    copySchedules: true,
    copyChannels: true,
    copyMealTickets: true,
  })
  const id = String(data.activityId)
  // This first save changes no date. It mustn't use up the move that the copied items make with
  // the first new date.
  await openAs(page, sandbox, 'admin', `${form}?mode=edit&activityId=${id}`)
  await page.getByLabel('联系电话').fill('0570-8800201')
  await press(page, '保存基础配置')
  await said(page, '会议资料已保存')
  const first = dayIn(60)
  await page.getByLabel('结束日期与时间', { exact: true }).fill(dayIn(62))
  await page.getByLabel('开始日期与时间', { exact: true }).fill(first)
  await press(page, '保存基础配置')
  // The message of the earlier save reads the same and could still be visible, so the record
  // itself is asked until it has the new start.
  await expect.poll(async () => (await recordOf(sandbox, id)).startTime).toBe(`${first} 09:00:00`)

  await page.goto(`/#/pkg-stage-academic/schedule/index?activityId=${id}`)
  const [, month, date] = first.split('-').map(Number)
  await tab(page, `${month}月${date}日`)
  await said(page, '病例擂台')
  await page.goto(`/#/pkg-activity-setup/apply-channels/index?activityId=${id}`)
  const channel = page.getByRole('article').filter({ hasText: '正式代表' })
  await expect(channel).toContainText('阶梯·早鸟价')
  // The shift is 61 days: the deadline goes from day 1 to day 62, and the lunch from day 0 to day
  // 61, along with the date in its name. The old first day was therefore day -1, which becomes day
  // 60.
  await expect(channel).toContainText(`${dayIn(62)} 23:59 截止`)
  const { page: copied } = await sandbox.colleague(`${meals}/list?activityId=${id}`)
  const renamed = `${dayIn(61).replaceAll('-', '/')} 午餐`
  expect(copied.list).toContainEqual(expect.objectContaining({ name: renamed }))

  // From now on they keep their dates
  const topicsOf = () => sandbox.colleague(`/place/placeactivitytopic/findByActivityId/${id}`)
  const before = await topicsOf()
  await sandbox.colleague('/activity/activity/update', { id, startTime: `${dayIn(70)} 09:00:00` })
  expect(await topicsOf()).toEqual(before)
})

test('the new conference is the one with exactly the code that was sent', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${form}?mode=create&tab=standard`)
  await expect(page.getByLabel('会议编号')).toHaveValue('YS3001')
  await page.getByLabel('会议名称（中文）').fill('青年医师论坛')
  await page.getByLabel('会议编号').fill('YS10') // others begin with it
  await page.getByLabel('会务联系人').fill('何以宁')
  await chooseCity(page)
  await sandbox.set('fault', { path: 'activity/save', lose: true })
  await press(page, '确认创建会议')
  await said(page, unsure)
  // The lost save had already made a conference. Changing name and code before the next try must
  // alter that one, so id 3001 ends up with `YS100` and the later name.
  await page.getByLabel('会议名称（中文）').fill('青年医师冬季论坛')
  await page.getByLabel('会议编号').fill('YS1001')
  await press(page, '确认创建会议')
  await said(page, '会议编号 YS1001 已被使用，请更换')
  await page.getByLabel('会议编号').fill('YS100')
  await press(page, '确认创建会议')
  await said(page, '会议创建成功')
  await said(page, /编号 YS100$/)
  // The filter finds more than the exact code. The hall, too, counts 24 after one conference is
  // made, so a duplicate from the repeated save would give 25.
  expect(await found(sandbox, 'code=YS10')).toHaveLength(24)
  expect(await recordOf(sandbox, '3001')).toMatchObject({ code: 'YS100', name: '青年医师冬季论坛' })
  const contactOf = async (id: string) =>
    (await sandbox.colleague(`/activity/activityconfig/findByActivityId/${id}`)).result?.contact
  expect([await contactOf('3001'), await contactOf('1001')]).toEqual(['何以宁', '程亦可'])
})

test('a record that comes late fills no other form; an account brings its own lists', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('fault', { path: 'activity/info/1001', slow: 1500, times: 2 })
  await openAs(page, sandbox, 'admin', `${form}?mode=edit&activityId=1001`)
  // The record of 1001 is still on its way, 1.5 s late, when the form changes to a new conference.
  // Its arrival mustn't replace the name typed next.
  await tab(page, '新建会议')
  await page.getByLabel('会议名称（中文）').fill('海岬论坛预备会')
  await press(page, /云杉医学会/)
  await press(page, /海岬论坛/)
  await expect(page.getByText('已选 0 板块')).toBeVisible()
  await expect(page.getByRole('button', { name: '基层巡讲' })).toBeHidden()
  await expect(page.getByLabel('会议名称（中文）')).toHaveValue('海岬论坛预备会')
  await chooseCity(page)
  await press(page, '立即快速建站')
  await said(page, '快速建站成功')

  // Nothing here can delete a conference
  await press(page, '关闭')
  await press(page, '立即快速建站')
  await said(page, '「海岬论坛预备会」刚刚已创建成功，确定再建一场同名会议吗？')
  await press(page, '再建一场')
  await press(page, '立即进入会议总控台')
  await said(page, '海岬论坛预备会')
  await press(page, '返回')
  await expect(page.getByRole('button', { name: /^海岬论坛$/ })).toBeVisible()
})

test('a look at the groups leaves the conference in its own; disabling one takes it out', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${form}?mode=edit&activityId=1001`)
  await press(page, '分组管理')
  const group = (name: string) => page.getByRole('article').filter({ hasText: name })
  await expect(group('年会系列')).toContainText('当前已选')
  await group('基层巡讲').getByRole('button', { name: '删除' }).click()
  await said(page, '「基层巡讲」下当前仍有 1 场关联会议')
  await press(page, '我知道了')
  await press(page, '关闭')
  await press(page, '保存基础配置')
  await said(page, '会议资料已保存')
  expect(await recordOf(sandbox, '1001')).toMatchObject({ groupId: '61' })

  await press(page, '分组管理')
  await press(page, '新建分组')
  await page.getByLabel('分组名称').fill('心血管系列')
  await press(page, '确认创建')
  await expect(group('心血管系列')).toContainText('当前已选')
  await group('心血管系列').getByRole('button', { name: '重命名' }).click()
  // The new group is the chosen one at this point. Once disabled it can't stay chosen, so the save
  // must store an empty `groupId`, not the former 61.
  await page.getByRole('switch', { name: '启用该分组' }).click()
  await press(page, '保存修改')
  await said(page, '分组已更新')
  await press(page, '关闭')
  await press(page, '保存基础配置')
  await said(page, '会议资料已保存')
  expect(await recordOf(sandbox, '1001')).toMatchObject({ groupId: '' })
})
