/*
 * Runs the exhibitor pages through counting, search, sharing, export, translation, creation and
 * bulk deletion. Some failures come from the sandbox, others from routes that answer in the
 * server's place. What matters is that a partial or lost answer is shown as unknown or retried,
 * and isn't mistaken for a result. The totals build on the sandbox's starting data and on earlier
 * steps of the same test.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'

const list = '/pkg-ops-biz/exhibitor/index?activityId='

test('exhibitors are counted, found by their English name, shared and exported, all of them', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', `${list}1001`)
  // The anchors keep a figure from matching the tail of a longer one, as 7 would in 37.
  for (const figure of [/^36\s*参展总数/, /^7\s*大牌展商/, /^35\s*资料完备/, /^2,630\s*累计浏览/])
    await said(page, figure)
  await page.getByPlaceholder('搜索展商名称').fill('Songling')
  await said(page, '已显示全部 1 家参展企业')
  await said(page, '松岭影像')

  await press(page, '展商码')
  await said(page, /merchant\/detailNew\?id=1001&merchantId=9036/)
  // The short link is held back for 20 seconds, and the sheet is closed long before that. The
  // pending request must not block the search and export that follow.
  await sandbox.set('fault', { path: 'shortLink/create', slow: 20_000 })
  await press(page, '一键生成并复制展商短链')
  await press(page, '关闭')
  await press(page, '清空')
  await press(page, '大牌展商')
  await said(page, '共 7 家')

  // The download is awaited before the key is pressed, or a quick one could be missed. The export
  // follows the filter: 7 exhibitors, not 36.
  const exported = page.waitForEvent('download')
  await press(page, '导出名录')
  expect((await exported).suggestedFilename()).toMatch(/^参展商名录_春季心血管年会_\d{4}-\d\d-\d\d\.csv$/)
  await said(page, '共 7 家展商')

  const everybody = '**/merchant/list*limit=100*'
  // The reply has HTTP status 200 and carries its failure in the body. The total of 1040 still
  // shows, but the views become a dash, because a sum over part of the list would be wrong.
  await page.route(everybody, (route) => route.fulfill({ json: { code: 500 } }))
  await page.goto(`/#${list}1003`)
  await said(page, /^1040\s*参展总数/)
  await said(page, /^–\s*累计浏览/)
  await said(page, '刷新失败')
  await page.unroute(everybody)
  await press(page, '重试')
  await said(page, /^1万\s*累计浏览/)
  await sandbox.set('fault', { path: 'merchant/list', times: 2, drop: true })
  await press(page, '导出名录')
  await said(page, '网络连接失败')
  await press(page, '导出名录')
  await said(page, '共 1040 家展商')
})

test('an exhibitor is put into English; what a reply brings along can’t run', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${list}1001`)
  const edit = () =>
    page.getByRole('article').filter({ hasText: '临江生物' }).getByRole('button', { name: '编辑' }).click()
  await edit()
  await press(page, 'AI 中译英')
  await said(page, '已完成 3 项 AI 中译英')
  await expect(page.getByLabel('展商名称 · English Name')).toHaveValue('Linjiang Biotech')

  const kept = '<style>p{color:red}</style><iframe src="https://v.example/1"></iframe>'
  // The reply wraps its HTML in a code fence and adds two event handlers. The fence, `onclick` and
  // `onerror` must go, while the style, the iframe and the plain words 'JavaScript: fast' stay.
  const translatedText = `\`\`\`html\n${kept}<p onclick="x()">JavaScript: fast<img/onerror=x()></p>\n\`\`\``
  await page.route('**/ai/translate', (route) => route.fulfill({ json: { code: 200, translatedText } }))
  await press(page, 'AI 译正文')
  await press(page, '确认覆盖')
  await said(page, '详细介绍翻译成功')
  await press(page, '保存修改')
  await press(page, '确认保存')
  await said(page, '展商资料已更新')
  const [update] = await sandbox.log('merchant/update')
  expect(update?.body as unknown).toMatchObject({
    nameEn: 'Linjiang Biotech',
    content: '<p>展台提供<strong>心肌标志物</strong>快速检测演示。</p>',
    contentEn: `${kept}<p>JavaScript: fast<img></p>`,
  })
  // Sending the view count back could overwrite visits counted since the form was loaded.
  expect(update?.body).not.toHaveProperty('viewCount')
})

test('a new exhibitor whose reply was lost comes once; several go at once', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${list}1001`)
  await press(page, '新增展商')
  await tab(page, /English/)
  await press(page, '确认创建')
  await said(page, '请填写中文展商名称')
  // The save was refused on the English tab, and the Chinese name is filled without changing tabs
  // by hand, so the refusal itself must lead back to the right one.
  await page.getByLabel(/^展商名称/).fill('青禾护理')
  await sandbox.set('fault', { path: 'merchant/save', lose: true })
  await press(page, '确认创建')
  // Pressing twice in a row stands for a double tap, which must not create two exhibitors either:
  // 36 becomes 37, and 33 once four are deleted.
  await press(page, '确认创建')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认创建')
  await press(page, '确认创建')
  await expect(page.getByRole('dialog')).toBeHidden()
  await said(page, /^37\s*参展总数/)

  await press(page, '批量管理')
  for (const name of ['青禾护理', '参展商 03', '参展商 04', '参展商 05'])
    await page.getByRole('article').filter({ hasText: name }).getByRole('checkbox').check()
  await press(page, '批量删除 (4)')
  await said(page, '（青禾护理、参展商 03、参展商 04 等 4 家）')
  await press(page, '确认删除')
  await said(page, '已批量删除 4 家展商')
  await said(page, /^33\s*参展总数/)
})

test('no booth has a code before the hall’s template is known', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'getMerchantTemplate', times: 4, drop: true })
  await openAs(page, sandbox, 'admin', `${list}1001`)
  await said(page, '加载失败，重试')
  await expect(page.getByRole('button', { name: '云展厅', exact: true })).toBeHidden()
  await press(page, '展商码')
  await said(page, '链接加载失败，请检查网络后重试')
  await expect(page.getByRole('button', { name: '保存二维码' })).toBeDisabled()
  await press(page, '重新加载')
  await said(page, /merchant\/detailNew/)
  await press(page, '关闭')

  const isOn = (template: string) =>
    expect(page.getByRole('button', { name: template, exact: true })).toHaveAttribute('aria-pressed', 'true')
  // A refusal is an answer, so the page settles on 经典列表. The dropped requests before it were none,
  // and there the page had to withhold the template and the code.
  await sandbox.set('fault', { path: 'getMerchantTemplate', status: 403 })
  await press(page, '刷新')
  await isOn('经典列表')
  await press(page, '刷新')
  await isOn('云展厅')

  await sandbox.set('fault', { path: 'updateMerchantTemplate', lose: true })
  await press(page, '经典列表')
  await said(page, '网络中断，结果未确认')
  await isOn('经典列表')
  await press(page, '展商码')
  // The question mark right after `detail` rules out `detailNew`, so the code must follow the
  // template just chosen.
  await said(page, /merchant\/detail\?/)
})
