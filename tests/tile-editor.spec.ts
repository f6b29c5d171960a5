/*
 * Walks an admin through the form for one tile of a microsite, new or existing, with the sandbox
 * as backend. The tests fill the form through the visible keys, let the sandbox or a colleague
 * interfere between opening and saving, and then read the backend's log to see what was really
 * sent. Order matters in them: a fault has to be set before the press it should hit, and a
 * colleague's write has to fall after the page has loaded.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, test, type Sandbox } from './walk.ts'

/**
 * Without an id the form makes a new tile; with one it edits that tile.
 */
const address = (id = '') => `/pkg-ops-biz/microsite/cms-editor?activityId=1001&id=${id}`
const text = (page: Page) => page.locator('.ql-editor')
/**
 * Takes the latest update in the log, whoever sent it. A colleague's write lands in the same log,
 * so read this only after the page's own save has been confirmed.
 */
const sent = async (sandbox: Sandbox) => (await sandbox.log('cms/update')).at(-1)!.body as object
const title = (page: Page) => page.getByRole('textbox', { name: '栏目标题' })

test('a text with a bold line and a call card is kept as it was written, and added to', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address())
  await title(page).fill('赛事咨询')
  await press(page, '图文内容')
  await text(page).click()
  await press(page, 'B')
  // Two spaces on purpose: HTML would fold them into one, so the stored text has to carry a
  // `&nbsp;`, which the pattern below looks for.
  await page.keyboard.type('Ask  us')
  await press(page, '插卡片')
  await press(page, '插入一键拨号卡片')
  await said(page, '请填写有效电话号码')
  // Full-width digits and the word for an extension, as people paste them. The card turns ０５７１
  // into 0571 and 转8012 into `,8012`; the empty field was refused just before.
  await page.getByLabel('电话号码').fill('０５７１-88886666转8012')
  await press(page, '插入一键拨号卡片')
  await said(page, '一键拨号 · 会务咨询 (0571-88886666,8012)')
  await press(page, '立即创建栏目')
  await said(page, '栏目已创建')

  const { result } = await sandbox.colleague('/cms/cms/findByActivityId/1001')
  const { id, content, paixu } = result.find((tile: { title: string }) => tile.title === '赛事咨询')
  expect(content).toMatch(/^<p><strong>Ask&nbsp; us<\/strong><\/p><a class="cms-tel-card" href="tel:0571-/)
  expect(paixu).toBe(90)

  await page.goto(`/#${address(id)}`)
  await said(page, '已自动保护原有电脑端排版')
  await press(page, '追加')
  await text(page).fill('周末也在')
  await press(page, '保存修改')
  await said(page, '栏目已更新')
  // `toEqual` fails on an extra key, so this also proves that title and sorting are not sent when
  // only the text has grown. The old markup has to come back unchanged in front of the new
  // paragraph.
  expect(await sent(sandbox)).toEqual({
    id: String(id),
    activityId: '1001',
    content: `${content}<p>周末也在</p>`,
  })
})

test('what is being written stays in sight above the keyboard, and so do the pens', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address('9001'))
  await text(page).getByText('主办').click()
  await page.setViewportSize({ width: 390, height: 500 })
  // The three line breaks push the caret down, towards the edge of a window that has just shrunk
  // to 500 pixels in height.
  await page.keyboard.type('\n\n\n会')
  const isUncovered = () => {
    const { x, y } = getSelection()!.getRangeAt(0).getBoundingClientRect()
    // Looks a few pixels below the top of the caret: if a bar lies over the text there, the
    // topmost element is outside the editor and the answer is false.
    return !!document.elementFromPoint(x, y + 5)?.closest('.ql-editor')
  }
  await expect.poll(() => page.evaluate(isUncovered)).toBe(true)
  await expect(page.getByRole('button', { name: '编号' })).toBeInViewport({ ratio: 1 })
})

test("a picture in somebody's text can't pass for the console", async ({ page, sandbox }) => {
  const content =
    '<p>甲<img src="/icon.svg" style="position: fixed; inset: 0; width: 100vw; height: 100vh"></p>'
  await sandbox.colleague('/cms/cms/update', { id: 9001, content })
  await openAs(page, sandbox, 'admin', address('9001'))
  await expect(text(page).getByRole('img')).toBeVisible()
  // The click goes through only if this key itself receives it. A picture still fixed over the
  // whole window would catch it, and the editor would stay open.
  await press(page, '返回')
  await expect(text(page)).toBeHidden()
})

test('a new tile whose reply was lost is there once', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address())
  await press(page, '立即创建栏目')
  await said(page, '请填写栏目标题')
  await press(page, /请选择内置业务模块/)
  await press(page, /^嘉宾列表/)
  await expect(title(page)).toHaveValue('嘉宾列表')
  // The backend carries out the save but its answer gets lost, so the page can't know whether the
  // tile exists.
  await sandbox.set('fault', { path: 'cms/save', lose: true })
  await press(page, '立即创建栏目')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '立即创建栏目')
  await said(page, '栏目已创建')
  // One save for two presses: the second one has to find the tile that is already there instead of
  // making another, and without an update either.
  expect(await sandbox.log('cms/save')).toHaveLength(1)
  expect(await sandbox.log('cms/update')).toHaveLength(0)
})

test("a new title leaves everything else as it is, a colleague's sorting too", async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address('9001'))
  await expect(text(page)).toContainText('规范与创新')
  await title(page).fill('大会\n简介')
  // Falls between loading and saving. The page still holds the older sorting; if it sent its whole
  // form, the colleague's 70 would be overwritten.
  await sandbox.colleague('/cms/cms/update', { id: 9001, paixu: 70 })
  await page.goBack()
  await said(page, '放弃未保存的栏目')
  await press(page, '继续填写')
  await press(page, '保存修改')
  await said(page, '栏目已更新')
  expect(await sent(sandbox)).toEqual({ id: '9001', activityId: '1001', title: '大会\n简介' })
})

test('the look of the schedule and the fence of the check-in are live at once, the tile is not', async ({
  page,
  context,
  sandbox,
}) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ longitude: 116.4, latitude: 39.9 }) // an office far from the venue
  await openAs(page, sandbox, 'admin', address('9002'))
  await expect(page.getByRole('button', { name: '现代卡片版', pressed: true })).toBeVisible()
  // Has to be set before the press. After the refusal the former look must be shown as the chosen
  // one again, not the one that was tapped.
  await sandbox.set('fault', { path: 'updateScheduleTemplate', refuse: '模板已停用' })
  await press(page, '新版紧凑版')
  await said(page, '模板已停用')
  await expect(page.getByRole('button', { name: '现代卡片版', pressed: true })).toBeVisible()

  await press(page, /^日程管理/)
  await press(page, /^会议签到/)
  await press(page, '配置签到电子围栏')
  await press(page, '地图选点')
  await said(page, '地图选点不可用，请使用 GPS 获取或手动输入')
  await page.getByLabel('打卡半径').fill('80000')
  await press(page, '保存电子围栏')
  // Two rules in one line: 80000 is cut down to 50000, and the centre is still the stored one, not
  // the 116.4, 39.9 at which the device stands.
  await said(page, /中心 \(120.153576, 30.287459\)，半径 50000 米/)
  await press(page, '确认保存')
  await said(page, '围栏开启 · 50000m')
  expect(await sandbox.log('cms/update')).toHaveLength(0)
})

test('a tile that got others below it meanwhile is not hidden below another', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address('9006'))
  await press(page, /上级栏目/)
  await press(page, '会议简介')
  // Gives 9006 a child after the page has loaded, so the form can only learn of it by asking again
  // when it saves.
  await sandbox.colleague('/cms/cms/update', { id: 9007, pid: '9006' })
  await press(page, '保存修改')
  await said(page, '该栏目下有二级栏目，不能再放入其他栏目')
  // The one update is the colleague's own; the refused save has sent nothing.
  expect(await sandbox.log('cms/update')).toHaveLength(1)
  await press(page, /上级栏目/)
  await press(page, '顶级栏目（首页九宫格）')
  await press(page, '保存修改')
  await said(page, '栏目已更新')
})
