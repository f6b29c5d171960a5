/*
 * Checks the agenda of an activity in its several views: conflicts, shifting and swapping of
 * talks, the forms for talks, topics and halls, export, rights and failed loads. The tests compare
 * the page with the requests in the sandbox's log, because a field that was left alone, or a
 * request that was held back, can't be seen on screen. A fault is named by a piece of the path;
 * without `times` it spoils one request, after which the same step succeeds. A colleague's
 * requests reach the same data and the same log.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const agenda = '/pkg-stage-academic/schedule/index?activityId=1001'
/**
 * Matches the whole label, so a count of 1 isn't found in 11. A dash in place of the count means
 * that the number isn't known, which is not the same as 0.
 */
const figure = (page: Page, label: string, count: number | string) =>
  expect(page.getByRole('button', { name: new RegExp(`^${count} ?${label}$`) })).toBeVisible()
/**
 * Doubles as the sign that the form of a talk is open.
 */
const title = (page: Page) => page.getByLabel('讲题名称')
const search = (page: Page, text: string) => page.getByPlaceholder('搜讲题、专题').fill(text)
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)

test('both kinds of conflict lead to the talk', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  await figure(page, '跨场撞车', 1)
  await figure(page, '同厅重叠', 1)
  await press(page, /跨场撞车/)
  await press(page, /磁共振进展.*讲者/)
  await expect(title(page)).toHaveValue('磁共振进展')
  await press(page, '关闭')
  await press(page, /同厅重叠/)
  await press(page, '负荷试验')
  await expect(title(page)).toHaveValue('负荷试验')

  // What puts one right is seen at once
  await page.getByLabel('开始时间').fill('09:40')
  await press(page, '保存并全端同步')
  await said(page, /讲题「负荷试验」（\d\d-\d\d 09:40-10:00）保存后将全端同步。确认提交？/)
  await press(page, '确定')
  await figure(page, '同厅重叠', 0)
})

test('a renamed talk keeps what its form left alone', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  // The new name still contains the old one, so the search in force keeps finding the talk.
  // Waiting for the form to close makes sure that the update is done before the next rename or the
  // look at the log.
  const rename = async (name: string) => {
    await search(page, name)
    await press(page, name)
    await title(page).fill(`${name}（更名）`)
    await press(page, '保存并全端同步')
    await press(page, '确定')
    await expect(title(page)).toBeHidden()
  }
  await rename('应急演练')
  // This talk has no times. It must go on showing dashes and send null, not be given a time by
  // passing through the form.
  await expect(page.locator('time', { hasText: '--:----:--' })).toBeVisible()
  await rename('专科护士培养')
  // The log keeps the order of the renames. In the second update 40020 must stay among the guests
  // and the speakers stay empty.
  const [drill, training] = await sent(sandbox, 'schedule/update')
  expect(drill).toMatchObject({ startTime: null, endTime: null, placeId: '10013' })
  expect(training).toMatchObject({ scheduleGuestIds: ['40020'], scheduleSpeakerIds: [] })
  expect(training!.startTime).toMatch(/ 14:00:00$/)
  await press(page, /改题记录/)
  await said(page, '累计版本')
  await figure(page, '累计版本', 5)
})

test('a topic keeps its times when its name is corrected, or isn’t saved', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  await search(page, '护理质量')
  await press(page, '编辑专题')
  const name = page.getByLabel('专题 / 论坛名称')
  await name.fill('护理质量与安全论坛')
  // Saving a topic reads its talks first. When that is refused, no update may go out; the second
  // press reads again and sends 14:00 to 14:40.
  await sandbox.set('fault', { path: 'listByTopic', refuse: '系统繁忙' })
  await press(page, '保存专题修改')
  await said(page, '系统繁忙')
  expect(await sandbox.log('placeactivitytopic/update')).toEqual([])
  await press(page, '保存专题修改')
  await expect(name).toBeHidden()
  expect(await sent(sandbox, 'placeactivitytopic/update')).toMatchObject([
    { startTime: expect.stringMatching(/ 14:00:00$/), endTime: expect.stringMatching(/ 14:40:00$/) },
  ])
})

test('who may not read a talk alone shifts it all the same', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  await search(page, '心衰')
  await press(page, '更多操作')
  await press(page, '+10分')
  // Reading the single talk is refused again and again, so the shift must do without it and still
  // reach both talks.
  await sandbox.set('fault', { path: 'schedule/info', refuse: '没有权限', times: 9 })
  await press(page, /确认级联/)
  await said(page, '已顺延 +10分（同步 2 条）')
})

test('each view shows the hall that was chosen in another one', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  await tab(page, '平铺时间线')
  const talks = page.locator('time')
  // All 12 talks before a hall is chosen, 3 afterwards. The hall is picked in one view and must
  // still hold in the other.
  await expect(talks).toHaveCount(12)
  await tab(page, '专题时间轴')
  await press(page, '影像分会场')
  await said(page, '2 专题 · 3 讲题 · 1 会场')
  await tab(page, '平铺时间线')
  await expect(talks).toHaveCount(3)
})

test('a day or a word is looked for in the whole agenda, however long it is', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-stage-academic/schedule/index?activityId=1003')
  await figure(page, '同厅重叠', '–') // nobody knows before all have been compared
  await said(page, '加载更多专题 (50/120)')
  const family = '/place/placeactivitytopicschedule/list'
  await sandbox.set('fault', { path: family, slow: 1000, times: 3 })
  // This day lies beyond the 50 topics loaded so far, as 多学科专场 81 shows, so the rest must be
  // fetched first. The slowed replies leave time to see the loading message.
  await page.getByRole('tab').last().click()
  await expect(page.getByRole('status')).toHaveText('加载中...')
  await said(page, '多学科专场 81')
  // With everything compared, the dash gives way to a real 0.
  await figure(page, '同厅重叠', 0)

  // A refused load must offer another try, not pass off the part at hand as the whole.
  await sandbox.set('fault', { path: family, refuse: '系统繁忙' })
  await tab(page, '平铺时间线')
  await said(page, '系统繁忙')
  await press(page, '重新加载')
  await said(page, '病例讨论 81-1')
  await tab(page, '全部日期')
  await search(page, '病例讨论 120-10')
  // The talk belongs to the last of 120 topics, so the search has gone through all of them.
  await expect(page.locator('time')).toHaveCount(1)
})

test('a talk is shifted once, though the reply was lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  await search(page, '心衰')
  await press(page, '更多操作')
  await press(page, '+10分')
  await said(page, '将同步调整 2 条讲题（顺延 +10 分钟）')
  await said(page, '09:20-09:50 → 09:30-10:00')
  await sandbox.set('fault', { path: 'shiftTimes', lose: true })
  await press(page, /确认级联/)
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The shift was done, so the talk stands at 09:30 and the preview counts the next 10 minutes
  // from there. Another press would move it twice, hence the question.
  await said(page, '09:30-10:00 → 09:40-10:10')
  await press(page, /确认级联/)
  await said(page, '上次调时结果未确认，可能已经生效。')
  await press(page, '取消')
  expect(await sandbox.log('shiftTimes')).toHaveLength(1)
})

test('a talk that a colleague has just moved goes no further unawares', async ({ page, sandbox }) => {
  const talk = '/place/placeactivitytopicschedule'
  await openAs(page, sandbox, 'admin', agenda)
  await search(page, '心衰')
  await press(page, '更多操作')
  await press(page, '+5分')
  await said(page, '09:20-09:50 → 09:25-09:55')
  const { page: talks } = await sandbox.colleague(`${talk}/list?activityId=1001&page=1&limit=100`)
  // Finds the talk by a part of its name and shifts it past the page.
  const shift = (words: string, shiftMinutes: number) => {
    const { id } = talks.list.find(({ name }: { name: string }) => name.includes(words))
    return sandbox.colleague(`${talk}/shiftTimes`, { scheduleId: id, shiftMinutes })
  }

  // The sheet counts from 09:20, but the talk now starts at 09:25. The press must not add 5
  // minutes to a time the user hasn't seen; it renews the preview, where 09:25 becomes 09:30.
  await shift('心衰', 5)
  await press(page, /确认级联/)
  await said(page, '讲题时间已有变动，请核对后再操作')
  await said(page, '09:25-09:55 → 09:30-10:00')
  await shift('房颤', 5) // goes along with it
  await press(page, /确认级联/)
  await said(page, '10:00-10:40 → 10:05-10:45')
  await shift('房颤', -5) // would change places with it
  // Changing places touches the neighbour's times as well, so its shift back from 10:00 to 09:55
  // has to stop the move.
  await press(page, '下移一位')
  await said(page, '09:55-10:35 → 10:00-10:40')
  // The three shifts are the colleague's. The page itself has sent neither a shift nor a move.
  expect(await sandbox.log('shiftTimes')).toHaveLength(3)
  expect(await sandbox.log('schedule/move')).toEqual([])

  // The slow read leaves time to close the sheet before the move is through. It must still be
  // carried out and reported.
  await sandbox.set('fault', { path: 'schedule/info', slow: 600 })
  await press(page, '下移一位')
  await press(page, '编辑讲题') // which closes the sheet
  await said(page, '已下移并互换时段')
})

test('a new hall is taken by the topic that waits for it, and its first talk by the topic', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', agenda)
  await figure(page, '讲题总数', 12)
  await press(page, '日程快捷操作')
  await press(page, /新建学术专题/)
  await page.getByLabel('专题 / 论坛名称').fill('瓣膜病论坛')
  await press(page, '+ 新建会场')
  await page.getByLabel('会场名称').fill('国际厅')
  await press(page, '创建会场')
  await said(page, '会场「国际厅」已创建')
  // The topic is saved and the reply lost. Pressing again must end with one topic in the new hall,
  // not two.
  await sandbox.set('fault', { path: 'placeactivitytopic/save', lose: true })
  await press(page, '创建专题')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '创建专题')
  await said(page, '1 专题 · 0 讲题 · 1 会场')
  await press(page, '+ 加插讲题')
  await title(page).fill('介入时机')
  await press(page, '保存并全端同步')
  await press(page, '确定')
  await said(page, '1 专题 · 1 讲题 · 1 会场')
  // No expert was chosen, and that is sent as an empty list rather than by leaving the field out.
  expect(await sent(sandbox, 'schedule/save')).toMatchObject([{ name: '介入时机', scheduleGuestIds: [] }])
})

test('a hall keeps what others change while its form is open', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', agenda)
  await press(page, '影像分会场')
  await press(page, '编辑当前会场')
  // The year in the middle line is a number too and must not be taken for the meeting number.
  await page.getByLabel('邀请文案').fill('会议号：123-456-789\n2025 年会\n会议密码：a1b2')
  await press(page, '识别并填入')
  await said(page, '已识别：会议号 123-456-789、密码 a1b2')
  // The form was opened before this change, so saving it must not put the old values back.
  await sandbox.colleague('/place/placeactivity/updateQuickConfig', { id: 10012, isLive: 1, pushKey: 'k' })
  await press(page, '保存会场修改')
  await said(page, '会场修改已保存')
  const { placeActivity } = await sandbox.colleague('/place/placeactivity/info/10012')
  expect(placeActivity).toMatchObject({ isLive: 1, pushKey: 'k', meetingNo: '123-456-789' })
})

test('a document covers what was searched for, and says so where no search shows', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', agenda)
  await search(page, '心衰')
  // This view has no search field, yet the word still limits the export, so the export sheet has
  // to name it.
  await tab(page, /按专家看排期/)
  await press(page, '日程快捷操作')
  await press(page, /日程导出/)
  await said(page, '范围：全部会场 · 「心衰」')
  // The download is awaited together with the press, since it may start before the press has
  // returned.
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, /导出日程 Excel 总表/)])
  expect(file.suggestedFilename()).toMatch(/^会议日程总表_春季心血管年会_\d{4}-\d\d-\d\d\.xlsx$/)
  const [call] = await sandbox.log('exportScheduleExcel')
  expect(call!.query).toEqual({ activityId: '1001', name: '心衰', page: '1', limit: '65535' })
})

test('a failed load is never good news, nor an empty agenda', async ({ page, sandbox }) => {
  // With these loads refused no talks can be compared. A conflict count of 0 would be a false
  // claim, so a dash is expected.
  for (const path of ['listByTopic', 'findByActivityId', 'activityGuestSchedule'])
    await sandbox.set('fault', { path, refuse: '繁忙', times: 9 })
  await openAs(page, sandbox, 'admin', agenda)
  await said(page, '繁忙')
  await figure(page, '跨场撞车', '–')
})

test('who only manages halls can neither import nor edit the agenda', async ({ page, sandbox }) => {
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['core_schedule'],
    permCodes: ['core_schedule:venue'],
  })
  await openAs(page, sandbox, 'limited', agenda)
  // Waits for the loaded agenda; before that, missing buttons would prove nothing.
  await figure(page, '讲题总数', 12)
  await expect(page.getByRole('button', { name: /AI|更多操作|编辑专题/ })).toHaveCount(0)
  await press(page, '大会致辞')
  await said(page, '当前账号仅有会场查看权限，暂无议程编辑权限')
  await press(page, '管理会场')
  await said(page, '共 3 个分会场，点选即可编辑或删除')
})

test('an import that failed unwatched says so, once', async ({ page, sandbox }) => {
  const family = '/place/placeactivitytopicschedule/aiImport'
  const text = { activityId: '1001', text: '会务群里的通知，识别会失败' }
  const { result } = await sandbox.colleague(`${family}/createTextTask`, text)
  // Started from outside, so the page hasn't seen this task. It learns of it from the entry in
  // localStorage.
  await sandbox.colleague(`${family}/parse/${result.taskId}`, {})
  const task = { taskId: result.taskId, activityId: '1001', sourceLabel: '会务群通知', startedAt: Date.now() }
  // Must precede the opening, so that the page's timers run on a clock the test can move.
  await page.clock.install()
  // Runs before the page's own scripts, so the entry is there when they first look. It would run
  // again at a reload and bring the entry back; the test makes none after dismissing the failure.
  await page.addInitScript(
    (text) => localStorage.setItem('kzn_ai_schedule_active_task_1001', text),
    JSON.stringify(task),
  )
  await openAs(page, sandbox, 'admin', agenda)
  await said(page, 'AI 正在后台解析「会务群通知」...')
  // Each round moves the clock by 10 seconds and then looks for half a second, until the page has
  // learnt of the failure.
  await expect(async () => {
    await page.clock.runFor(10_000)
    await expect(page.getByText('AI 识别失败')).toBeVisible({ timeout: 500 })
  }).toPass()
  await said(page, '文本中没有可识别的日期与时段，请补充后重试')
  await press(page, '知道了')
  await expect(page.getByText('AI 识别失败')).toBeHidden()
  // The entry must be gone, or the next visit would report the same failure again.
  expect(await page.evaluate(() => localStorage.getItem('kzn_ai_schedule_active_task_1001'))).toBeNull()
})
