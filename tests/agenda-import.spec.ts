/*
 * Drives the import of an agenda from pasted text or pictures through its stages: choose a source,
 * wait for the reading, put right what is doubtful, confirm, and find the result in the agenda.
 * `paste` starts a text task and `read` waits for its end, so checking and confirming come after
 * both. The sandbox breaks single requests, touches a task from outside, and tells what was sent
 * and what the agenda holds. A task has an id of its own on the server, which is why it can
 * outlast the page.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const address = '/pkg-stage-academic/schedule/ai-import?activityId=1001'
const family = '/place/placeactivitytopicschedule'

const paste = async (page: Page, text = '明天 国际厅 瓣膜病论坛') => {
  await tab(page, '粘贴文本')
  await page.getByLabel('议程文字').fill(text)
  await press(page, '立即 AI 识别这段日程文本')
}
/** The demo's AI takes a few seconds. */
const read = (page: Page) =>
  expect(page.getByText('已识别', { exact: true })).toBeVisible({ timeout: 12_000 })
/**
 * Keeps the order of the log, so a position in the result picks one attempt.
 */
const bodies = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }) => body as object)
/**
 * Talks first, halls second. The 14 and 4 expected below are the 12 talks and 3 halls of activity
 * 1001 plus the 2 talks and 1 hall of the pasted text.
 */
const inAgenda = async (sandbox: Sandbox) => {
  const { page } = await sandbox.colleague(`${family}/list?activityId=1001&limit=50`)
  const { result } = await sandbox.colleague('/place/placeactivity/findByActivityId/1001')
  return [page.totalCount, result.length]
}

test('a pasted agenda becomes halls, talks and experts', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  await paste(page)
  await said(page, 'AI 正在深度拆解会议议程...')
  await read(page)
  await press(page, '确认入库（1 专题 · 2 讲）')
  await said(page, /仍有 1 位同名专家（如 方思齐）/)
  // Going back must leave the reading as it was. Once the namesake is picked from the candidates,
  // the next confirmation speaks of what will be written instead.
  await press(page, '返回核对')
  await press(page, /方思齐 138/)
  await press(page, /确认入库/)
  await said(page, '即将写入 1 个专题、2 条讲题，并同步关联专家名录与 AI 知识库。确认执行？')
  await press(page, '确认入库')
  await said(
    page,
    /入库专题 1 个、讲题 2 条，跳过重复 1 条，复用本会专家 2 位，新建专家 1 位，新建会场 1 个。/,
  )
  expect(await inAgenda(sandbox)).toEqual([14, 4])
  const { page: experts } = await sandbox.colleague('/activity/activityguest/list?activityId=1001&limit=50')
  // The new expert stands last in the list, so `at(-1)` is the one just created.
  expect(experts.list.at(-1)).toMatchObject({
    name: '沈若谷',
    unit: 'Dept. of Cardiology, Linjiang University',
  })
  expect(experts.totalCount).toBe(33)
  await press(page, '去核对专家')
  await expect(page).toHaveURL(/guest-crm/)
})

test('a file counts once, though its address is signed anew at each read', async ({ page, sandbox }) => {
  let reads = 0
  // Rewrites the replies under /wx/, the files under /wx/oss excepted, so that a stored file gets
  // another `sign` each time its address is sent. Comparing whole addresses would take one file
  // for several.
  await page.route(/\/wx\/(?!oss)/, async (route) => {
    const response = await route.fetch()
    const body = (await response.text()).replaceAll(/\/wx\/oss\/\d+\/[^"]+/g, `$&?sign=${++reads}`)
    await route.fulfill({ response, body })
  })
  await openAs(page, sandbox, 'admin', '/pkg-stage-academic/schedule/index?activityId=1001')
  await press(page, '一键 AI 拆解入库')
  await press(page, '完整素材库（搜图/PDF）')
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /日程长图/ })
    .first()
    .click()
  // The waiting starts before the press, since an event that comes earlier than its listener is
  // missed.
  const chooser = page.waitForEvent('filechooser')
  await press(page, '传图')
  const pictures = ['1.png', '2.png'].map((name) => ({
    name,
    mimeType: 'image/png',
    buffer: Buffer.from('png'),
  }))
  await (await chooser).setFiles(pictures)
  await press(page, '确认选用 (3/11)')
  // Three are chosen but two are added: the poster picked from the library is the one detected
  // before, now under another signature.
  await said(page, '已加入 2 份云素材')
  await said(page, '自动侦测 1 份')
})

test('the agenda hands its poster over, and leads back to what was read', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-stage-academic/schedule/index?activityId=1001')
  await press(page, '一键 AI 拆解入库')
  await said(page, '已选 1 份')
  await press(page, '直连高速 AI 解析')
  await read(page)
  await press(page, '返回')
  // The reading ended before the page was left, so the agenda has to point to a finished task, not
  // to one still running.
  await said(page, 'AI 议程已识别完成，待核对入库')
  await press(page, '去核对')
  await said(page, '已识别')
  await said(page, '日程长图')
})

test('an import whose reply is lost is done once; whoever wants it twice is asked', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  await paste(page)
  await read(page)
  // The import takes effect and its reply is lost, yet the page arrives at the success message
  // without sending it again, as the single log entry at the end shows.
  await sandbox.set('fault', { path: 'aiImport/confirm', lose: true })
  await press(page, /确认入库/)
  await press(page, '继续入库')
  await said(page, '日程与专家联动入库成功')
  await press(page, '留在本页')
  expect(await inAgenda(sandbox)).toEqual([14, 4])
  await press(page, /确认入库/)
  await said(page, '该任务已入库，再次入库可能重复写入，确认继续？')
  await press(page, '取消')
  expect(await sandbox.log('aiImport/confirm')).toHaveLength(1)
})

test('a task goes on without its page; one that failed meanwhile says why', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  await paste(page, '这是一段会失败的议程文字')
  await said(page, '正在识别文字与版面...')
  await press(page, '后台继续，先去忙别的')
  await expect(page).toHaveURL(/pages\/home/)
  // The id is cut from the path of the first status request; `\w+` ends it at the next slash or
  // question mark.
  const [, id] = /status\/(\w+)/.exec((await sandbox.log('aiImport/status'))[0]!.path)!
  // These reads come from outside while the page is on the home screen, so the failure has to be
  // found on return rather than seen happening.
  for (let n = 0; n < 3; n++) await sandbox.colleague(`${family}/aiImport/status/${id}`, {})
  await page.goto(`/#${address}`)
  await said(page, 'AI 识别失败')
  await said(page, '文本中没有可识别的日期与时段，请补充后重试')
  await press(page, '确定')
  await said(page, '2. 选择议程图片')
  // Dismissing the failure leads back to choosing a source, but the task stays in the history and
  // tells of its failure again.
  await press(page, '历史')
  await press(page, /这是一段会失败/)
  await said(page, 'AI 识别失败')
})

test('a task whose start got lost is read all the same; one that is gone says so', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  await sandbox.set('fault', { path: 'aiImport/parse', drop: true })
  await paste(page)
  await said(page, '正在识别文字与版面...')
  // A dropped request is logged all the same, so the id can be read from a start that got lost.
  const [, id] = /parse\/(\w+)/.exec((await sandbox.log('aiImport/parse'))[0]!.path)!
  await sandbox.colleague(`${family}/aiImport/delete/${id}`, {})
  await said(page, '导入任务不存在或已删除')
  await press(page, '返回重选')
  // Going back must not cost the text, or it would have to be pasted again.
  await expect(page.getByLabel('议程文字')).toHaveValue('明天 国际厅 瓣膜病论坛')
})

test('whoever may not see the experts goes back to the agenda; offline, nothing was sent', async ({
  page,
  sandbox,
}) => {
  // These rights cover the agenda but not the experts: the import itself works, and the way to the
  // experts is missing at its end.
  const rights = { moduleCodes: ['core_schedule'], permCodes: ['core_schedule:agenda'] }
  await sandbox.set('rights', { username: 'limited', ...rights })
  await openAs(page, sandbox, 'limited', address)
  await paste(page)
  await read(page)
  // Confirming asks for the status first. That read fails here, before anything was written, so a
  // plain second press is enough.
  await sandbox.set('fault', { path: 'aiImport/status', drop: true })
  await press(page, /确认入库/)
  await said(page, '网络连接失败，请检查会场信号')
  await press(page, /确认入库/)
  await press(page, '继续入库')
  await said(page, '日程与专家联动入库成功')
  await expect(page.getByRole('button', { name: /去核/ })).toHaveCount(0)
  await press(page, '返回查看日程')
})

test('pictures are read in their order, and those too many are named', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  const chooser = page.waitForEvent('filechooser')
  await press(page, '选择图片')
  // The name tells the place in which a file was chosen, so the order sent can be read from the
  // names.
  const file = (n: number) => ({ name: `${n}.png`, mimeType: 'image/png', buffer: Buffer.from(`${n}`) })
  await (await chooser).setFiles(Array.from({ length: 15 }, (_, n) => file(n + 1)))
  await said(page, '最多 12 张，其余 3 张未加入')
  // Removes from the end, 12 down to 4, so the numbers of the others don't shift while the loop
  // runs. Nine go, three stay.
  for (let left = 12; left > 3; left--) await press(page, `移除第 ${left} 张`)
  // 1, 2, 3 becomes 2, 1, 3, the order expected in the request.
  await press(page, '前移第 2 张')
  await sandbox.set('fault', { path: 'createMultiUrlTask', refuse: '识图服务繁忙' })
  await press(page, '立即 AI 识别这 3 张议程图')
  await said(page, '识图服务繁忙')
  await press(page, '立即 AI 识别这 3 张议程图')
  await read(page)
  await said(page, '3 张议程长图合并识别')
  // The first body belongs to the refused attempt. Three uploads for two attempts show that the
  // retry used the files already sent.
  const [, sent] = await bodies(sandbox, 'createMultiUrlTask')
  expect(sent).toMatchObject({ activityId: '1001', fileNames: ['2.png', '1.png', '3.png'] })
  expect(await sandbox.log('oss/upload')).toHaveLength(3)
  await press(page, '对照原图')
  await said(page, '第 1 / 3 张（点击图片可放大）')
})

test('what was put right is kept, matched anew and imported', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  await paste(page)
  await read(page)
  await tab(page, /全部议程/)
  await press(page, /术后管理/)
  // The form lets this end time through. It turns up as a blocking error at the matching, and
  // until it is mended nothing is imported.
  await page.getByLabel('结束时间').fill('09:10')
  await press(page, '保存修改')
  await press(page, '返回')
  await expect(page).toHaveURL(/pages\/home/)

  await page.goto(`/#${address}`)
  // The wrong time was saved before the page was left, so finding the error now proves that the
  // edit was kept.
  await press(page, '刷新匹配')
  await said(page, '阻断错误（1 项需修复）')
  await press(page, /确认入库/)
  await said(page, '尚有 1 项阻断错误，请先在「待拍板」修复')
  await press(page, /去改/)
  await page.getByLabel('结束时间').fill('10:20')
  await press(page, '保存修改')
  await press(page, '刷新匹配')
  await said(page, '已刷新三维匹配与质检结果')
  await tab(page, /全部议程/)
  await press(page, /术后管理/)
  await page.getByLabel('讲者姓名').fill('陈一诺')
  await press(page, '保存修改')
  await press(page, /确认入库/)
  // The name was changed after the last matching, so no expert has been looked up for it.
  await said(page, /1 位专家（如 陈一诺）修改后尚未「刷新匹配」，将按新专家入库。/)
  // The pasted text says tomorrow, so the date varies and the clock time at the end is what
  // counts.
  const endOf = (clock: string) => ({ scheduleEndTime: expect.stringMatching(` ${clock}$`) })
  // Three talks are matched although the button counts two: the import skips one as a duplicate.
  expect((await bodies(sandbox, 'aiImport/matchPreview')).at(-1)).toMatchObject({
    topics: [{ schedules: [endOf('09:30'), endOf('10:20'), endOf('10:30')] }],
  })
})
