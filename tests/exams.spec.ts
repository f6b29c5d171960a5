/*
 * Takes exams and questionnaires through listing, editing, question writing, results and an older
 * address. Requests that went out are read back from the sandbox log, so a test can check what was
 * sent as well as what is shown. Faults are set just before the step they should hit, and a
 * colleague's writes fall between opening a form and saving it. The figures on the page depend on
 * the steps before them, so the order within a test matters.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'

const list = '/pkg-ops-biz/exam/index?activityId=1001'

test('exams and questionnaires are counted, found, shared and written; none comes twice', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', list)
  const entry = (name: string) => page.getByRole('article').filter({ hasText: name })
  // The pattern is anchored and puts the count before the name, so a figure of 14 would not pass
  // for 4.
  const figure = (name: string, count: number) =>
    expect(page.getByRole('button', { name: new RegExp(`^${count}\\s*${name}`) })).toBeVisible()
  await figure('全部', 4)
  await figure('进行中', 2)
  await figure('学术考卷', 3)
  await press(page, /调查问卷$/)
  await expect(page.getByRole('article')).toHaveCount(1)
  await entry('参会满意度调查').getByRole('button', { name: '分享码' }).click()
  await expect(page.getByText(/邀请填写问卷：参会满意度调查\s+建议用时：5 分钟内完成/)).toBeVisible()
  await press(page, '关闭')

  await press(page, /全部$/)
  await entry('闭幕知识竞赛').getByRole('button', { name: '更多' }).click()
  await press(page, /编辑考卷配置/)
  await page.getByLabel('考卷名称').fill('闭幕竞赛')
  await press(page, '保存修改')
  await said(page, '考卷配置已更新')
  const [update] = await sandbox.log('exam/update')
  // The name alone was edited, yet the end time must go back complete with its seconds.
  // `toMatchObject` ignores further fields in the body.
  expect(update?.body as unknown).toMatchObject({
    id: '804',
    name: '闭幕竞赛',
    examEndTime: expect.stringMatching(/14:59:59$/),
  })

  await press(page, '新建')
  await page.getByLabel('考卷名称').fill('护理考核')
  await sandbox.set('fault', { path: 'exam/save', lose: true })
  await press(page, '确认创建')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认创建')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(entry('护理考核')).toHaveCount(1)
})

test('a gate that the conference no longer allows isn’t taken away unasked', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/exam/index?activityId=1002')
  const edit = async () => {
    await press(page, '更多')
    await press(page, /编辑考卷配置/)
  }
  // Without this reply the page can't know whether the gate is still allowed, so it has to keep
  // the gate and say so.
  await sandbox.set('fault', { path: 'vodTrainingAuth', drop: true })
  await edit()
  await expect(page.getByText('已保留原门禁')).toBeVisible()
  await press(page, '保存修改')
  await said(page, '考卷配置已更新')

  // The settings come while it is being saved
  await sandbox.set('fault', { path: 'vodTrainingAuth', slow: 1000 })
  await edit()
  await expect(page.getByLabel('考卷名称')).toBeVisible()
  // The settings take 1000 ms and the read of the exam 1500 ms, so the settings arrive in the
  // middle of the save. The gate must still go out as it was when the user pressed the key, since
  // nobody was asked about closing it.
  await sandbox.set('fault', { path: 'exam/info', slow: 1500 })
  await press(page, '保存修改')
  await expect(page.getByRole('dialog')).toBeHidden()

  await edit()
  await expect(page.getByText('需开启直播报名', { exact: true })).toBeVisible()
  await press(page, '保存修改')
  await said(page, '保存后将关闭考前录播完课门禁，确认继续？')
  await press(page, '确认保存')
  const gates = async () =>
    (await sandbox.log('exam/update')).map(
      ({ body }) => (body as { requireVideoFinish: number }).requireVideoFinish,
    )
  // The updates in order: 1 with the settings dropped, 1 with them late, and 0 after the user
  // confirmed. It polls because the last request may still be on its way when the key has been
  // pressed.
  await expect.poll(gates).toEqual([1, 1, 0])
})

test('questions are written one after the other until the marks add up; a lost reply makes no second one', async ({
  page,
  sandbox,
}) => {
  // A busy server is no proof that the exam was deleted, so the questions must still show without
  // that message. The missing marks are checked after the reload.
  await sandbox.set('fault', { path: 'exam/info', status: 503, refuse: '服务繁忙' })
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/exam/questions?activityId=1001&examId=801')
  await expect(page.getByRole('article').first()).toBeVisible()
  await expect(page.getByText('考卷加载失败或已删除')).toBeHidden()
  await page.reload()
  await said(page, '还差 5 分')
  // `fill` replaces what a field holds, so the helper works on an empty form as well as on one
  // used before. C is marked as the right answer.
  const write = async (stem: string) => {
    await page.getByLabel('试题题干', { exact: true }).fill(stem)
    for (const letter of 'ABCD') await page.getByLabel(`选项 ${letter} 内容`).fill(letter)
    await page.getByRole('button', { name: '选项 C', exact: true }).click()
  }
  await press(page, '添加试题')
  // The stem has angle brackets and a line break, which would suffer if it were taken for markup.
  // It goes to the rich editor and back before the save and must arrive exactly as typed.
  await write('LDL-C<1.8 且 HDL-C>1.0\n说明什么？')
  await press(page, '图文排版 / 插图')
  await expect(page.getByText('LDL-C<1.8 且 HDL-C>1.0')).toBeVisible()
  await press(page, '切简洁输入')
  await press(page, '保存并录下一题')
  await said(page, '已保存第 1 题，请继续录入')
  await said(page, '分值已配平')
  const [first] = await sandbox.log('examquestion/save')
  expect(first?.body as unknown).toMatchObject({
    name: 'LDL-C<1.8 且 HDL-C>1.0\n说明什么？',
    charOptionId: 'C',
    points: 5,
  })

  await write('再来一题')
  await sandbox.set('fault', { path: 'examquestion/save', lose: true })
  await press(page, '保存并录下一题')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // Option B changes between the tries, so the retry must update the question already stored. The
  // expected array has four entries in order, 'A', '乙', 'C', 'D', and a missing or extra option
  // fails too.
  await page.getByLabel('选项 B 内容').fill('乙')
  await press(page, '保存并录下一题')
  await said(page, '已保存第 2 题，请继续录入')
  const again = (await sandbox.log('examquestion/update')).at(-1)?.body as unknown
  expect(again).toMatchObject({ examQuestionOptionEntities: 'A乙CD'.split('').map((name) => ({ name })) })
  await press(page, '关闭')
  // The exam was 5 marks short; the first question balanced it and the second puts it 5 over. Had
  // the lost reply led to a second copy, it would be 10 over.
  await said(page, '超出 5 分')
  await page.getByPlaceholder('搜索题干关键词').fill('再来')
  await press(page, '搜索')
  await expect(page.getByRole('article')).toHaveCount(1)
  // The search leaves one question in the list, but the marks must still be summed over the whole
  // exam.
  await said(page, '超出 5 分')

  // Nothing is added to an exam that a colleague has deleted
  await press(page, '添加试题')
  await write('又来一题')
  await sandbox.colleague('/exam/exam/delete', ['801'])
  await press(page, /^保存$/)
  await said(page, '考卷加载失败或已删除，请返回核对')
  // Two saves are the first question and the one whose reply was lost. Its retry went out as an
  // update, and the question written after the deletion was not sent.
  expect(await sandbox.log('examquestion/save')).toHaveLength(2)
})

test('an attempt is voided or regraded as it is now, and a questionnaire gives no marks', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/exam/results?activityId=1001&examId=801')
  for (const figure of ['25', '16', '66.7%', '74分']) await said(page, figure)
  await tab(page, '逐题统计')
  for (const figure of ['20', '24', '77.5%']) await said(page, figure)
  await tab(page, '考生成绩单')

  await page.getByPlaceholder('搜索考生姓名或手机号').fill('秦书言')
  await press(page, '搜索')
  await page.getByRole('article').click()
  const right = page.getByRole('article').filter({ hasText: '答对' }).first()
  await expect(right).toContainText('标准答案')
  await press(page, '作废重考')
  await press(page, '确认作废')
  await said(page, '已作废，允许考生重考')
  // The rate fits 16 of 24 before (66.7%) and 16 of 23 now (69.6%), so a voided attempt has to
  // leave the base as well.
  await said(page, '69.6%')

  // A colleague decides meanwhile: what was filled in by itself isn't sent over their marks
  await press(page, '改判 / 改分')
  const { page: found } = await sandbox.colleague('/exam/examactivityuser/list?examId=801&contact=秦书言')
  await sandbox.colleague('/exam/examactivityuser/update', { id: found.list[0].id, status: 2, points: 90 })
  await press(page, '确认保存改判')
  await said(page, '作答状态已变为「已通过」，请核对后再操作')
  await said(page, '90 分')
  await press(page, '改判 / 改分')
  await page.getByLabel('人工调整得分').fill('61.5')
  await press(page, '确认保存改判')
  await said(page, '已保存改判结果')
  const updates = (await sandbox.log('examactivityuser/update')).map(({ body }) => body as unknown)
  // `toEqual` refuses extra fields, so the regrade may carry nothing but the id, the status and
  // the marks.
  expect(updates.at(-1)).toEqual({ id: String(found.list[0].id), status: 2, points: 61.5 })

  // Changing the hash moves from one exam to the other inside the running app, so nothing of exam
  // 801 may linger. 已提交 is awaited first, because a missing pass rate proves nothing before the
  // new results are in.
  await page.evaluate(() => void (location.hash = '/pkg-ops-biz/exam/results?activityId=1001&examId=802'))
  await expect(page.getByText('已提交').last()).toBeVisible()
  await expect(page.getByText('及格率').filter({ visible: true })).toHaveCount(0)
})

test('the older address leads on to what its user may do', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/exam-score/index?activityId=1001&tab=Score')
  await expect(page.getByRole('heading', { name: '现场打分', level: 1 })).toBeVisible()
  // The same address leads to scoring with `tab=Score` and to the exam list without it.
  await page.evaluate(() => void (location.hash = '/pkg-ops-biz/exam-score/index?activityId=1001'))
  await expect(page.getByRole('heading', { name: '考卷与问卷', level: 1 })).toBeVisible()
})
