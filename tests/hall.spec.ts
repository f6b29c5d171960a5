/*
 * Walks staff through the seating hall in 3D and 2D: checking in a missing VIP, making and
 * publishing halls, switching between them and changing their settings. The tests enter by
 * openHall and work by the texts on screen, while the sandbox brings in faults and a colleague's
 * changes and hands back the log of requests. A fault or fake clock has to be in place before the
 * step it is meant to affect.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const drawn = (page: Page) => expect(page.getByText('单指旋转 · 双指缩放')).toBeVisible({ timeout: 20_000 })

async function openHall(page: Page, sandbox: Sandbox) {
  // An init script runs before the page's own scripts, so it has to be registered before openAs
  // loads anything.
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  await tab(page, '3D 热力')
}

test('a missing VIP is found in the hall and checked in', async ({ page, sandbox }) => {
  // The request is held until the loading text has been seen; let through at once, it could finish
  // before the check looked.
  await page.route('**/assets/controller*', async (route) => {
    await said(page, '正在加载 3D 实景会场')
    await route.continue()
  })
  await openHall(page, sandbox)
  await drawn(page)
  await said(page, 'VIP 未到 3')

  await press(page, /陈一诺/)
  await said(page, '单位：云杉市第一人民医院')
  await press(page, '为该嘉宾一键代签')
  await said(page, 'VIP 未到 2')
  await said(page, '单指旋转 · 双指缩放')

  await press(page, '2D 俯视')
  const seat = page.getByRole('button', { name: 'A区1排01座' })
  await expect(seat).toHaveCSS('background-color', 'rgb(16, 185, 129)')
  await seat.click()
  await said(page, '签到时间：')
})

test('a hall for a thousand guests is made and published', async ({ page, sandbox }) => {
  await openHall(page, sandbox)
  await press(page, '2D 俯视')
  await press(page, '+ 新建 3D 厅')
  await press(page, '千人大会 (936座)')
  await press(page, '立即生成 3D 排座厅')
  await said(page, '共 936 席')
  await press(page, '一键发布')
  await said(page, '排座厅已发布')
  await expect(page.getByRole('button', { name: '一键发布' })).toBeHidden()
  const hall = page.getByRole('group', { name: '排座厅' }).getByRole('button')
  await press(page, /答谢晚宴/)
  await said(page, '草稿未发布')
  await expect(hall.last()).not.toContainText('草稿')

  // The hall is made although its reply is lost. Two are created in this test, so 4 buttons mean
  // that the second shows once, beside the 2 there at the start.
  await sandbox.set('fault', { path: 'createFromTemplate', lose: true })
  await press(page, '+ 新建 3D 厅')
  await press(page, '立即生成 3D 排座厅')
  await expect(hall).toHaveCount(4)
})

test('every 15 seconds the hall comes alone; once it is gone, another one shows', async ({
  page,
  sandbox,
}) => {
  await page.clock.install()
  await openHall(page, sandbox)
  await press(page, '2D 俯视')
  await press(page, /答谢晚宴/)
  const pressed = page.getByRole('group', { name: '排座厅' }).locator('[aria-pressed=true]')
  await expect(pressed).toContainText('答谢晚宴')
  await said(page, '草稿未发布')
  const reads = async (path: string) => (await sandbox.log(path)).length
  // Taken before the clock moves: 15 seconds later the details must have grown by exactly 1 and
  // the lists not at all.
  const [details, lists] = [await reads('9002/detail'), await reads('manage/venues')]
  await page.clock.fastForward(15_000)
  await expect.poll(() => reads('9002/detail')).toBe(details + 1)
  expect(await reads('manage/venues')).toBe(lists)

  await sandbox.colleague('/seat/manage/venue/delete/9002', {})
  await page.clock.fastForward(15_000)
  await expect(pressed).toContainText('开幕式主会场')
  await expect(page.getByText('答谢晚宴')).toHaveCount(0)
})

test('a hall that fails to load leaves the old one; changes go to the hall on screen', async ({
  page,
  sandbox,
}) => {
  await openHall(page, sandbox)
  await drawn(page)
  const pressed = page.getByRole('group', { name: '排座厅' }).locator('[aria-pressed=true]')
  await sandbox.set('fault', { path: '9002/detail', refuse: '排座厅正在生成' })
  await press(page, /答谢晚宴/)
  await said(page, '排座厅正在生成')
  await expect(pressed).toContainText('开幕式主会场')

  // The new hall is already marked, but its detail takes a second, so 9001 is still on screen and
  // the light change below has to go there.
  await sandbox.set('fault', { path: '9002/detail', slow: 1000 })
  await press(page, /答谢晚宴/)
  await expect(pressed).toContainText('答谢晚宴')
  await said(page, '正在加载 3D 排座厅数据')
  await press(page, '暖光')
  await said(page, '已切换为酒店暖光')
  expect(await sandbox.log('updateConfig')).toMatchObject([{ body: { venueId: '9001' } }])
  await said(page, '草稿未发布')

  await press(page, '排座 / 换座')
  await said(page, '整桌快排')
})

test('only touched settings of a hall and its zones are saved; a zone that fails leaves the sheet open', async ({
  page,
  sandbox,
}) => {
  await openHall(page, sandbox)
  await press(page, '3D 与策略配置')
  const name = page.getByLabel('排座厅名称')
  await name.fill('')
  await press(page, '保存全部 3D 配置')
  await said(page, '请输入排座厅名称')

  await name.fill('一号厅')
  await press(page, '全隐身') // in the last zone
  // This lands in the log first, which is why the last check skips one entry. The page must not
  // send a status of its own, or it would undo the colleague's.
  await sandbox.colleague('/seat/manage/venue/updateConfig', { venueId: '9001', status: 0 })
  await sandbox.set('fault', { path: 'zone/save', refuse: '分区已锁定' })
  await press(page, '保存全部 3D 配置')
  await said(page, '分区已锁定')
  await expect(name).toHaveValue('一号厅')
  await said(page, '一号厅 (45/60)') // the hall itself was saved

  await press(page, '保存全部 3D 配置')
  await expect(name).toBeHidden()
  const zone = { venueId: '9001', zoneId: '90011', neighborVisibilityOverride: 'ALWAYS_HIDDEN' }
  const whole = { body: { ...zone, bindChannelIds: [] } }
  expect(await sandbox.log('zone/save')).toMatchObject([whole, whole])
  // The second press sent the zone again but not the hall, so nothing may follow the rename.
  const [, renamed, ...others] = await sandbox.log('updateConfig')
  expect([renamed!.body, others]).toEqual([{ venueId: '9001', name: '一号厅' }, []])
})
