/*
 * Covers a live photo album: uploads that fail halfway, the review of photos one by one, settings,
 * face indexing and categories. An upload takes two requests, `oss/upload` for the file and
 * `batchSave` for its entry in the album, and the tests break either to see what waits for a
 * retry. Elsewhere a colleague alters the album while the page has a form or a photo open. Counts
 * build on each other within a test, starting from 60 photos, 35 shown and 25 hidden, so a step
 * added in between changes the later numbers.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'

const album = '/pkg-media/photo-live/index?activityId='
/**
 * The content is the same for each n; the pictures differ by name alone.
 */
const picture = (n: number) => ({
  name: `现场${n}.png`,
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
})

test('photos go into the category that showed when they were chosen, what got lost is counted', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${album}1001`)
  await said(page, '上架 35 · 隐藏 25')
  await press(page, '开幕式 (20)')
  // Numbers the pictures from 0, so a second call offers the same names again.
  const upload = async (count: number) => {
    const chooser = page.waitForEvent('filechooser')
    await press(page, '传图')
    await (await chooser).setFiles(Array.from({ length: count }, (_, n) => picture(n)))
  }
  // The first failure takes the single photo, the second the first of the next three. So two of
  // three arrive, and the category grows from 20 to 22.
  await sandbox.set('fault', { path: 'oss/upload', status: 503, refuse: '存储繁忙', times: 2 })
  await upload(1)
  await said(page, '存储繁忙')
  await upload(3)
  await said(page, '已上传 2 张，1 张失败')
  await said(page, '开幕式 (22)')
  await said(page, '加载更多（已显示 20/22）')

  await said(page, '1 张照片未上传') // the same one twice
  // The waiting photo was chosen in 开幕式 and must end up there, as the later 23 shows, although
  // another view is open when it is sent again.
  await press(page, /^全部分类$/)
  await said(page, '加载更多（已显示 20/62）')
  // The photo is saved, but neither the reply nor the look at the list gets through, so it counts
  // as unconfirmed, not as missing. The next press finds it in the album and adds no second one.
  await sandbox.set('fault', { path: 'batchSave', lose: true })
  await sandbox.set('fault', { path: 'item/list', refuse: '系统繁忙' })
  await press(page, '重新上传')
  await said(page, '1 张照片未确认')
  await press(page, '重新上传')
  await said(page, '照片已在相册中')
  await said(page, '开幕式 (23)')
  await expect(page.getByRole('button', { name: '重新上传' })).toBeHidden()

  await press(page, '开幕式 (23)')
  // The files arrive and the album then refuses them, so nine photos wait here while their files
  // already lie in the library.
  await sandbox.set('fault', { path: 'batchSave', refuse: '相册已锁定' })
  await upload(12)
  await said(page, '最多 9 张，其余 3 张未加入')
  await said(page, '相册已锁定')
  await said(page, '9 张照片未上传')
  await press(page, '素材库')
  await press(page, /^管理$/)
  await page.getByRole('dialog').getByRole('button', { name: '现场0.png' }).first().click()
  await sandbox.set('fault', { path: 'sys/oss/delete', lose: true })
  await press(page, '批量删除 (1)')
  await press(page, '确认删除')
  await expect(page.getByRole('button', { name: '批量删除 (0)' })).toBeVisible() // it was removed all the same
  await press(page, '退出管理')
  await page.getByRole('dialog').getByRole('button', { name: '现场8.png' }).first().click()
  await press(page, '确认选用 (1/9)')
  await said(page, '已从素材库导入 1 张照片')
  await said(page, '开幕式 (24)')
  // Of the nine waiting, one has come in through the library. That leaves eight and takes the
  // category from 23 to 24.
  await said(page, '8 张照片未上传')
})

test('photos go on while other work is done, and those that are missing wait for whoever comes back', async ({
  page,
  context,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=1001')
  await said(page, '照片直播')
  await page.goto(`/#${album}1001`)
  // The first of the two uploads is slow and then lost. The delay leaves time to go elsewhere and
  // come back with the upload still running.
  await sandbox.set('fault', { path: 'oss/upload', slow: 1500, drop: true })
  page.once('filechooser', (chooser) => chooser.setFiles([picture(0), picture(1)]))
  await press(page, '传图')
  await said(page, '传 1/2')
  await page.goBack()
  await said(page, '照片直播')
  await page.goto(`/#${album}1001`)
  await said(page, '传 1/2')
  await said(page, '已上传 1 张，1 张失败')
  await said(page, '上架 36 · 隐藏 25')
  await press(page, '重新上传')
  await said(page, '上架 37 · 隐藏 25')

  // Whoever signs in meanwhile sends none of them
  const other = await context.newPage()
  // Pages of one origin share localStorage, so this second page has to be there before it can
  // change the account under the first.
  await other.goto('/')
  const { token, user } = await sandbox.signIn('limited')
  await sandbox.set('fault', { path: 'oss/upload', slow: 1500 })
  page.once('filechooser', (chooser) => chooser.setFiles([picture(2), picture(3)]))
  // Awaited after the switch, so the file is answered when the account is already another one.
  const stored = page.waitForResponse(/oss\/upload/)
  await press(page, '传图')
  await said(page, '传 1/2')
  await other.evaluate(
    ([next, who]) => {
      localStorage.setItem('kzn_mobile_user', who!)
      localStorage.setItem('kzn_mobile_token', next!)
    },
    [token, JSON.stringify(user)],
  )
  await said(page, '已在其他窗口切换账号')
  await stored
  // Leaves time for a save that must not come. The two logged ones belong to the photos sent
  // before the switch, one at the first go and one by the retry.
  await page.waitForTimeout(500)
  expect(await sandbox.log('batchSave')).toHaveLength(2)
})

test('hidden photos are gone through one by one; nobody publishes what a colleague has hidden', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${album}1001`)
  await tab(page, '已隐藏(25)')
  await said(page, '加载更多（已显示 20/25）')
  const photos = () => sandbox.log('toggleStatus')
  const review = page.getByRole('dialog', { name: '照片快审' })
  const judge = page.getByRole('button', { name: '立即上架' })
  // Takes the id from the address of the picture shown, so a request can be matched with what the
  // user saw.
  const id = async () => /(\d+)\.jpg/.exec((await review.locator('img').getAttribute('src'))!)![1]

  await page
    .getByRole('button', { name: /\d\d-\d\d/ })
    .first()
    .click()
  const first = await id()
  // The second tap falls on a photo that nobody has looked at yet, so it must not count. One
  // request, and 1/19 rather than 1/18, prove it.
  await judge.dblclick()
  await said(page, '已上架展示')
  await said(page, '1/19')
  expect((await photos()).map(({ query }) => query.id)).toEqual([first])

  // The figures are still on their way
  await sandbox.set('fault', { path: 'item/stats', slow: 3000 })
  // A tap right after the photo changes doesn't count, so the test waits before each one that
  // should. The slow figures must not hold the review up.
  await page.waitForTimeout(300)
  const second = await id()
  await judge.click()
  await said(page, '1/18')
  await page.waitForTimeout(300)
  await judge.click()
  await said(page, '1/17')
  expect((await photos())[1]!.query.id).toBe(second)

  await press(page, '关闭')
  await tab(page, /^全部$/)
  await page
    .getByRole('button', { name: /\d\d-\d\d/ })
    .nth(1)
    .click()
  await press(page, '展开')
  const open = (await id())!
  // Hidden by a colleague with the photo already open. The save is about the likes, so it has to
  // carry status 0, not the status the page showed at first.
  await sandbox.colleague(`/photolive/item/toggleStatus?id=${open}&status=0`, {})
  await press(page, '+10')
  await press(page, '保存单图修改')
  await said(page, '照片信息已更新')
  await expect(review.getByText('已隐藏')).toBeVisible()
  const [sent] = await sandbox.log('item/update')
  expect(sent).toMatchObject({ body: { id: open, status: 0, likeCount: 10, categoryId: '5102' } })

  // The photo is gone by the time its details are opened, so the review has to say so and show
  // another.
  await sandbox.colleague('/photolive/item/delete', [Number(open)])
  await press(page, '展开')
  await said(page, '照片已有变动，请核对后再操作')
  expect(await id()).not.toBe(open)
})

test('a review keeps its place when its photo is pinned, and finds the next one when a colleague deleted it', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${album}1001`)
  const photo = (id: number) =>
    page.getByRole('dialog', { name: '照片快审' }).locator(`img[src*="${id}.jpg"]`)
  await page
    .getByRole('button', { name: /\d\d-\d\d/ })
    .nth(5)
    .click()
  await page.waitForTimeout(300) // the key may lie where the first tap was
  await press(page, '置顶精选')
  await said(page, '2/20')
  // Pinning lifts the photo to second place, but the review goes on from where it was opened: 5254
  // comes next, and 5253 after that.
  await press(page, '下一张')
  await expect(photo(5254)).toBeVisible()

  await sandbox.colleague('/photolive/item/delete', [5254])
  await press(page, /隐藏下架|立即上架/)
  await said(page, '照片不存在或已删除')
  await expect(photo(5253)).toBeVisible()
  // One photo fewer in both numbers: 19 of 59 instead of 20 of 60.
  await said(page, '加载更多（已显示 19/59）')
})

test('an album is set up by two people at once; the faces in it are indexed while one looks on', async ({
  page,
  sandbox,
}) => {
  await page.clock.install()
  await openAs(page, sandbox, 'admin', `${album}1001`)
  await said(page, '2580')
  const { config: old } = await sandbox.colleague('/photolive/item/config?activityId=1001')
  // The page already shows 2580. What gets copied must be the PIN in force, 7777, not the one on
  // the button.
  await sandbox.colleague('/photolive/item/saveConfig', { ...old, uploadPin: '7777' })
  await press(page, /^2580/)
  await said(page, '摄影师上传口令已复制')
  await said(page, '7777')
  await press(page, '设置')
  await page.getByLabel('虚拟加量').fill('500')
  const { config } = await sandbox.colleague('/photolive/item/config?activityId=1001')
  // Sends the whole config as just read, with one field changed. The form is open meanwhile; its
  // save may alter the virtual count but has to leave 8888 alone.
  await sandbox.colleague('/photolive/item/saveConfig', { ...config, uploadPin: '8888' })
  await press(page, '保存直播设置')
  await said(page, '直播间设置已保存')
  expect((await sandbox.log('saveConfig')).at(-1)).toMatchObject({
    body: { uploadPin: '8888', virtualViewCount: 500, albumStyle: 'waterfall', logoWatermarkOpacity: 85 },
  })

  await press(page, /AI 人脸找图运维/)
  await said(page, '已处理 46/60 张照片')
  await press(page, '全量建档')
  // Two polls are lost and the loop below awaits three, so the polling must survive both failures
  // before 60/60 can show.
  await sandbox.set('fault', { path: 'face/stats', times: 2, drop: true })
  await press(page, '立即提交')
  await said(page, '已提交 16 张照片异步建档')
  await said(page, /^建档中/)
  for (let n = 0; n < 3; n++) {
    // The listener comes before the clock moves, as the request may go out during the jump of 4
    // seconds.
    const answered = page.waitForRequest(/face\/stats/)
    await page.clock.runFor(4000)
    await answered
  }
  await said(page, '已处理 60/60 张照片')
})

test('while only the names of categories are known, none is said to be public or empty', async ({
  page,
  sandbox,
}) => {
  const list = '**/category/list?*'
  // Refuses each request for the list until `unroute`, so a repeated read can't slip through.
  await page.route(list, (route) => route.fulfill({ json: { code: 500, msg: '系统繁忙' } }))
  await openAs(page, sandbox, 'admin', `${album}1001`)
  await press(page, '分类 (3)')
  const hidden = page.getByRole('dialog').getByRole('article').filter({ hasText: '花絮' })
  // Compares the whole text of the row: the name and two buttons, with no count and no word on
  // whether it is hidden.
  await expect(hidden).toHaveText('花絮删除 编辑')
  await page.unroute(list)
  await press(page, '重试')
  await expect(hidden).toContainText('已隐藏')
})

test('a category is made once though its reply was lost, keeps a colleague’s name, and leaves its photos behind', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${album}1001`)
  await press(page, '花絮（已隐藏） (6)')
  await said(page, '已显示全部 6 张照片')
  await press(page, '分类 (3)')
  await press(page, '新建分类')
  await page.getByLabel('分类名称').fill('合影')
  await sandbox.set('fault', { path: 'category/save', lose: true })
  await press(page, '确认新建')
  await said(page, '网络中断，结果未确认')
  // The category exists already, and this press has to find that out: one save in the log, and 3 +
  // 1 = 4 categories in the list.
  await press(page, '确认新建')
  await said(page, '相册分类管理（4）')
  expect(await sandbox.log('category/save')).toHaveLength(1)

  // A locator is looked up anew at each use. This one goes by the part that 花絮, 精彩花絮 and 花絮集锦
  // share, so it survives both renames.
  const row = page.getByRole('article').filter({ hasText: '花絮' })
  await row.getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('分类名称').fill('精彩花絮')
  // Saving reads the list first, so a refused read stops it and the second press starts over. The
  // update then carries status 0, which keeps the category hidden.
  await sandbox.set('fault', { path: 'category/list', refuse: '系统繁忙' })
  await press(page, '保存修改')
  await said(page, '系统繁忙')
  await press(page, '保存修改')
  await said(page, '分类已更新')
  const updates = await sandbox.log('category/update')
  expect(updates.slice(-1)).toMatchObject([{ body: { name: '精彩花絮', status: 0 } }])

  // The page still has the name 精彩花絮. Making the category visible must not write it back.
  await sandbox.colleague('/photolive/category/update', { id: 5103, name: '花絮集锦' })
  await row.getByRole('button', { name: '显示' }).click()
  await said(page, '已设为前台显示')
  await row.filter({ hasText: '花絮集锦' }).getByRole('button', { name: '删除' }).click()
  await press(page, '确认删除')
  await said(page, '分类已删除')
  await press(page, '关闭')
  // All 60 photos are still there, the 6 of the deleted category among them, and the view has gone
  // back to the whole album.
  await said(page, '加载更多（已显示 20/60）')
})
