/*
 * Drives the scoring page in a browser as an admin, while a colleague changes the same config
 * through the API. The page's copy can therefore be out of date at any step, and the tests check
 * that it reads again before it shows or saves. Faults make single requests fail or lose their
 * reply, the request log shows what was really sent, and the config is read back to see what was
 * stored.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'

const pageOf = (activityId: number) => `/pkg-stage-academic/meeting-score/index?activityId=${activityId}`
const config = '/activity/meetingscoreconfig'
/**
 * Forms that are switched off stay in the config with a falsy `status`, so they have to be
 * filtered out here.
 */
const formNames = (forms: { formName: string; status: number }[]) =>
  forms.filter(({ status }) => status).map(({ formName }) => formName)

test('the jury president reads the ranking, and who gave what', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', pageOf(1001))
  await said(page, '共 5 位评委参与，已自动剔除 1 个最高分和 1 个最低分')
  await expect(page.locator('.figs > *')).toHaveText([
    '5评分人数',
    '162.6原始均分',
    '169最终均分',
    '5评分项数',
  ])
  const ranking = page.getByRole('article')
  // The means of the two forms add up to 168.34, not to the 169 above, so the final mean can't be
  // had by summing the ranking.
  await expect(ranking.nth(0)).toContainText(/1青年医师组.*87.67 分/)
  await expect(ranking.nth(1)).toContainText(/2护理组.*80.67 分/)

  await tab(page, '评委打分明细 (5)')
  await page.getByPlaceholder('搜索评委姓名或手机号').fill('林')
  await press(page, '搜索')
  await said(page, '已载 1 / 1 条')
  await press(page, /林评委.*未报名.*130 分/)
  await said(page, '青年医师组 · 内容创新性')

  // A colleague has renewed the code
  const { config: before } = await sandbox.colleague(`${config}/info/1001`)
  // The page is already open when the code changes, so only a new read can bring up 905112.
  await sandbox.colleague(`${config}/saveOrUpdate`, { ...before, verifyCode: '905112' })
  await press(page, '评委打分码')
  await said(page, /#\/meeting\/score\?activityId=1001/)
  await said(page, '打分口令：905112')
})

test('scoring closes and opens with the forms as they are now, or not at all', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', pageOf(1001))
  await said(page, '进行中')
  const { config: before } = await sandbox.colleague(`${config}/info/1001`)
  const added = { formName: '药师组', status: 1, items: [{ itemName: '内容', maxScore: 10, status: 1 }] }
  // Saved behind the open page, whose own copy still lacks this form.
  await sandbox.colleague(`${config}/saveOrUpdate`, { ...before, forms: [...before.forms, added] })

  // Hits the read that comes before the save. It is used up by one refusal, so the second try
  // below goes through.
  await sandbox.set('fault', { path: `${config}/info`, refuse: '系统繁忙' })
  await press(page, '关闭打分')
  await press(page, '确定')
  await said(page, '系统繁忙')
  expect(await sandbox.log('saveOrUpdate')).toHaveLength(1) // the colleague's

  await press(page, '关闭打分')
  await press(page, '确定')
  await said(page, '已关闭现场打分')
  await said(page, '已关闭')
  const { config: now } = await sandbox.colleague(`${config}/info/1001`)
  // Had the page sent the forms it loaded at first, the colleague's new one would be gone.
  expect(formNames(now.forms)).toEqual(['青年医师组', '护理组', '药师组'])
  expect(now).toMatchObject({ enabled: 0, verifyCode: '268416', endTime: before.endTime })
})

test('a new form comes once, though the reply to its save was lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', pageOf(1001))
  await press(page, '配置评分项')
  await press(page, '加评分表')
  // The trailing space is meant: the message below shows the name trimmed.
  await page.getByPlaceholder('输入评分表名称').last().fill('药师组 ')
  await page.getByLabel('最高分').last().fill('')
  await press(page, '保存配置')
  await said(page, '「药师组 - 整体表现」请填写有效的最高分')
  await expect(page.getByLabel('最高分').last()).toBeInViewport()
  await page.getByLabel('最高分').last().fill('20.')
  await sandbox.set('fault', { path: 'saveOrUpdate', lose: true })
  const reads = { path: `${config}/info` }
  // Lets one read through, barely delayed, so that the dropped ones come after it.
  await sandbox.set('fault', { ...reads, slow: 1 })
  await sandbox.set('fault', { ...reads, drop: true, times: 4 }) // page and sheet look again, twice each
  await press(page, '保存配置')
  await said(page, '上次保存结果未确认')
  // Polled, as the repeats are still running when the message appears. Of the seven reads four are
  // dropped and one is delayed, which leaves two from before the faults.
  await expect.poll(async () => (await sandbox.log(reads.path)).length).toBe(7)
  await press(page, '重新加载')
  await expect(page.getByText('上次保存结果未确认')).toBeHidden()
  // Renames the form that the lost save did store. It must show up below once, under its new name,
  // and not beside a 药师组.
  await page.getByPlaceholder('输入评分表名称').last().fill('临床药师组')
  await press(page, '保存配置')
  await said(page, '评分配置已保存')
  const { config: now } = await sandbox.colleague(`${config}/info/1001`)
  expect(now.forms.map((form: { formName: string }) => form.formName)).toEqual([
    '青年医师组',
    '护理组',
    '预赛',
    '临床药师组',
  ])
  // "20." counted as 20, on top of the 200 of the two forms already in use.
  await said(page, '启用满分 220 分')
})

test('a form that judges have used is archived, and only after a question', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', pageOf(1001))
  await press(page, '配置评分项')
  await press(page, '删除表 2')
  await said(page, /确定移除「护理组」吗？/)
  await press(page, '确定')
  await press(page, '保存配置')
  await said(page, '评分配置已保存')
  const { config: now } = await sandbox.colleague(`${config}/info/1001`)
  expect(formNames(now.forms)).toEqual(['青年医师组'])
  // The removed form is still stored, merely switched off.
  expect(now.forms).toHaveLength(3)
})

test('a conference without scoring gets its first form; a failed look doesn’t take it for one', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('fault', { path: `${config}/info`, status: 500, times: 1 })
  await openAs(page, sandbox, 'admin', pageOf(1002))
  await said(page, '评分配置加载失败')
  // `toBeHidden` also passes while nothing has loaded yet, so the error has to be awaited first.
  await expect(page.getByText('未配置')).toBeHidden()
  await press(page, '重试')
  await said(page, '未配置')
  await press(page, '开启打分')
  await said(page, '请先配置至少一张评分表后再开启')
  // The first save stores the suggested form but leaves scoring closed; opening it is a step of
  // its own.
  await press(page, '保存配置')
  await said(page, '已关闭')
  await press(page, '开启打分')
  await press(page, '确定')
  await said(page, '进行中')
  await said(page, '当前会议暂无评委扫码打分数据')
})
