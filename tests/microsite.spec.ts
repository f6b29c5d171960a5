/*
 * Walks an admin through the microsite page in a browser while the sandbox plays the backend. The
 * tests steer that backend in three ways: faults are set before the tap that should meet them, a
 * colleague's calls change or read data behind the page's back, and the log shows what was sent.
 * Expectations therefore come in pairs, one on the text on screen and one on what the backend
 * holds or received. Most tests enter through openSite, which holds them back until the site's
 * state is on screen.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const pageOf = (activityId: string) => `/pkg-ops-biz/microsite/index?activityId=${activityId}`

/**
 * Waiting for 已公开 means that the site's record has arrived before a test taps anything. A test in
 * which that record must fail to load has to call openAs itself, or it would hang here.
 */
async function openSite(page: Page, sandbox: Sandbox, activityId = '1001') {
  await openAs(page, sandbox, 'admin', pageOf(activityId))
  await said(page, '已公开')
}
/**
 * Asks the backend directly, so a tile that merely looks right on screen doesn't satisfy a test.
 */
const tilesOf = async (sandbox: Sandbox, activityId = '1001') =>
  (await sandbox.colleague(`/cms/cms/findByActivityId/${activityId}`)).result as Record<string, string>[]
const siteOf = async (sandbox: Sandbox, activityId = '1001') =>
  (await sandbox.colleague(`/activity/activity/info/${activityId}`)).activity as Record<string, string>

test('a usual tile is added with one tap, and put in its place', async ({ page, sandbox }) => {
  await openSite(page, sandbox)
  await said(page, '10 栏目')
  await said(page, '顶级 8 · 二级 2')
  await press(page, '快加')
  await press(page, '添加会议签到')
  await press(page, '添加会议直播') // while the first is on its way
  await said(page, '九宫格 (12)')
  // The filter takes top-level tiles numbered above 80, which leaves the two new ones. They must
  // get 90 and 100 although the second was tapped before the first was answered; equal numbers
  // would leave their order open.
  const added = (await tilesOf(sandbox)).filter(({ pid, paixu }) => pid === '0' && Number(paixu) > 80)
  expect(added.map(({ title, paixu }) => [title, paixu]).sort()).toEqual([
    ['会议直播', 100],
    ['会议签到', 90],
  ])
  await press(page, '关闭')

  await tab(page, '排序批量')
  const live = page.getByRole('group', { name: '会议直播' })
  await live.getByRole('button', { name: '上移' }).click()
  await said(page, '排序已更新')
  await expect(live).toContainText('序 90')
  // One move up makes two update calls, which is why it can also fail halfway.
  expect(await sandbox.log('cms/update')).toHaveLength(2)

  // A refusal halfway: the list shows what the server has
  await sandbox.set('fault', { path: 'cms/update', refuse: '系统繁忙' })
  await live.getByRole('button', { name: '上移' }).click()
  await said(page, '排序更新失败')
  // The expected number is read from the backend instead of being written down, because after a
  // half-done move it depends on which of the calls went through.
  const now = (await tilesOf(sandbox)).find(({ title }) => title === '会议直播')!
  await expect(live).toContainText(`序 ${now.paixu}`)
})

test('exactly what is ticked is coloured or deleted, though a colleague was faster', async ({
  page,
  sandbox,
}) => {
  await openSite(page, sandbox)
  await tab(page, '排序批量')
  const tick = (name: string) => page.getByRole('checkbox', { name }).check()
  await tick('合作官网')
  await press(page, '批量应用渐变主题')
  await press(page, '确认应用渐变主题')
  await said(page, '应用到已选中的「合作官网」栏目吗')
  await press(page, '确认应用')
  await said(page, '批量渐变主题已生效')
  // The log must show the one ticked tile by its id. A list with more ids, or an empty one, would
  // fail here.
  const [call] = await sandbox.log('batchUpdateGradient')
  expect(call).toHaveProperty('body', {
    ids: ['9006'],
    gradient: 'linear-gradient(to right, #42A5F5, #1E88E5)',
  })

  await tick('会议通知')
  await press(page, '删除')
  await said(page, '确定要删除已选中的「会议通知」微站栏目吗')
  await press(page, '确认删除')
  // Ten tiles less the one deleted.
  await said(page, '九宫格 (9)')

  // What is ticked is gone meanwhile: that doesn't mean all
  await tick('联系我们')
  await press(page, '批量应用渐变主题')
  await said(page, '批量应用渐变主题（1 项）')
  // The tile disappears after the first dialog has counted it and before the confirmation. Done
  // earlier, the page might have dropped the tick by itself and the case would not arise.
  await sandbox.colleague('/cms/cms/delete', ['9007'])
  await press(page, '确认应用渐变主题')
  await press(page, '确认应用')
  await said(page, '批量渐变主题已生效')
  const calls = await sandbox.log('batchUpdateGradient')
  // The log also holds the call for 9006, hence at(-1). The vanished id is still sent, so the
  // request stays limited to what was ticked.
  expect(calls.at(-1)).toMatchObject({ body: { ids: ['9007'] } })
})

test('two windows add a main visual each: four in the end; what cannot be read is not written', async ({
  page,
  sandbox,
  context,
}) => {
  // Both windows load the site before either adds a picture, so the second one works from an
  // outdated list.
  const other = await context.newPage()
  for (const window of [page, other]) {
    await openSite(window, sandbox)
    await tab(window, '模板与视觉')
  }
  // The picture is looked for inside the dialog, as the page behind it has texts about main
  // visuals too.
  async function add(window: Page) {
    await window.getByRole('button', { name: '素材库添加' }).first().click()
    await window
      .getByRole('dialog')
      .getByRole('button', { name: /主视觉/ })
      .first()
      .click()
    await press(window, /确认选用/)
  }
  await add(page)
  await said(page, '已添加 1 张主视觉图')
  await add(other)
  await said(other, '手机端主视觉图 (4)')
  // The field is one string with commas between the pictures: two at the start and one from each
  // window make four. Had the second window written back its own old list plus one, there would be
  // three.
  expect((await siteOf(sandbox)).mobileBanner!.split(',')).toHaveLength(4)

  // The first window still shows three: what it removes is found by its address
  await press(page, '移除第 2 张')
  await press(page, '确认移除')
  // Four on the server less one. Counting from the first window's own three would have given two.
  await said(page, '手机端主视觉图 (3)')
  await sandbox.set('fault', { path: 'activity/info', times: 9, drop: true })
  await add(page)
  await said(page, /网络/)
  // Two additions and one removal make three writes. The last addition could not read the current
  // list, so it must not add a fourth, which might wipe out pictures it doesn't know of.
  expect(await sandbox.log('updateVisual')).toHaveLength(3)
})

test('a theme is recommended from the main visual, and repaints the tiles, though they had failed to load', async ({
  page,
  sandbox,
}) => {
  // The tiles must fail before the page opens. The theme then has to fetch them itself, or it
  // would find nothing to repaint.
  await sandbox.set('fault', { path: 'cms/findByActivityId', times: 2, drop: true })
  await openSite(page, sandbox)
  await tab(page, '模板与视觉')
  await press(page, '智能配色')
  await said(page, '从主视觉提取到主色 #7E2525，推荐匹配「朱砂·雅红」主题，是否立即应用？')
  await press(page, '立即应用')
  await said(page, '已切换「朱砂·雅红」')
  const tiles = await tilesOf(sandbox)
  // The theme spreads three gradients over the top-level tiles, those with pid '0'; a set counts
  // the different ones however many tiles share them.
  expect(new Set(tiles.filter(({ pid }) => pid === '0').map(({ gradient }) => gradient)).size).toBe(3)
  expect(tiles.find(({ title }) => title === '酒店预订')!.gradient).toBe('')
})

test('themes without icons of their own leave those of their kind in place', async ({ page, sandbox }) => {
  await openSite(page, sandbox, '1002')
  // Taken before the first theme is applied, since the comparison covers whole tiles and not just
  // their icons.
  const before = await tilesOf(sandbox, '1002')
  await tab(page, '模板与视觉')
  await press(page, '盛典·中国红')
  await said(page, '已切换「盛典·中国红」')
  expect(await tilesOf(sandbox, '1002')).toEqual(before)
  await press(page, '青绿·海风')
  await said(page, '已切换「青绿·海风」')
  for (const { mobileIcon } of await tilesOf(sandbox, '1002'))
    expect(mobileIcon).toContain('cms-demo-mint-icon-')
})

test('a switch turns back when it was refused, not when its reply was lost', async ({ page, sandbox }) => {
  await openSite(page, sandbox)
  await tab(page, '开关与推广')
  const shown = page.getByRole('switch', { name: '公开展示微官网' })
  await sandbox.set('fault', { path: 'updateQuickConfig', refuse: '主体已停用' })
  await shown.click()
  await said(page, '主体已停用')
  // A refusal means that nothing was changed, so the switch goes back to the state it had.
  await expect(shown).toBeChecked()

  await sandbox.set('fault', { path: 'updateQuickConfig', lose: true })
  await shown.click()
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // With a lost reply the backend has made the change. The switch stays off, in line with 未公开,
  // while the message still asks staff to check.
  await expect(shown).not.toBeChecked()
  await said(page, '未公开')
})

test('the share card sends what was changed, and only that', async ({ page, sandbox }) => {
  await openSite(page, sandbox)
  // Comes after the page has loaded, so the description the page holds is out of date from here
  // on.
  await sandbox.colleague('/activity/activity/updateQuickConfig', { id: '1001', shareDesc: '欢迎参会' })
  // A switch is still on its way, and reads the site again when it has arrived
  await tab(page, '开关与推广')
  await sandbox.set('fault', { path: 'updateQuickConfig', slow: 300 })
  // The switch's update takes 300 ms and the reading after it another 600 ms, so the share card is
  // opened while older data may still arrive and overwrite what is typed.
  await sandbox.set('fault', { path: 'activity/info', slow: 600 })
  await page.getByRole('switch', { name: '公开已报名人数' }).click()
  await press(page, '分享卡')
  await said(page, '欢迎参会')
  await page.getByLabel('微信分享标题').fill('诚邀参会')
  await press(page, '保存分享配置')
  await said(page, '确定保存当前微信转发标题「诚邀参会」')
  await press(page, '确认保存')
  await said(page, '微信分享卡片已保存')
  const calls = await sandbox.log('updateQuickConfig')
  // The whole body is compared: a shareDesc sent along from an old copy would fail here, and would
  // undo the colleague's text.
  expect(calls.at(-1)).toHaveProperty('body', { id: '1001', shareTitle: '诚邀参会' })
  expect((await siteOf(sandbox)).shareDesc).toBe('欢迎参会')
})

test('nothing shows or changes before the site is known', async ({ page, sandbox }) => {
  // Nine failures leave room for repeated attempts and for the other tab, which must fail as well.
  await sandbox.set('fault', { path: 'activity/info', times: 9, status: 500 })
  await openAs(page, sandbox, 'admin', pageOf('1001'))
  await said(page, '微站信息加载失败')
  await expect(page.getByText('已公开')).toBeHidden()
  await expect(page.getByRole('button', { name: '新增', exact: true })).toBeDisabled()
  await tab(page, '模板与视觉')
  await said(page, '加载失败，请检查网络后重试')
})
