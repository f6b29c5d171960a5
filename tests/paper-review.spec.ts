/*
 * Walks through the paper pages of a conference: settings, reviewers, assignment and mails. The
 * tests mostly ask what happens when the page's picture of the data is no longer true, because a
 * colleague changed it or a reply was lost after the work was done. They compare what staff are
 * told with the request bodies in the sandbox's log, where the number of calls tells a repeat from
 * a check. Faults are set just before the press that should meet them.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const papers = (activityId = 1001) => `/pkg-stage-academic/paper/index?activityId=${activityId}`
/**
 * A colleague's calls are logged here too, which is why some tests skip the first body.
 */
const bodies = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)
const entry = (page: Page, name: string) => page.locator('.entry', { hasText: name }).first()

test('a call is made in one tap, and only once, though the reply was lost', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', papers(1002))
  await tab(page, '征文配置')
  // The call is saved but the page gets no reply. It must find the result by looking, as the log
  // may hold one save.
  await sandbox.set('fault', { path: '/paper/call/save', lose: true })
  await press(page, '一键初始化医学征文')
  await said(page, '权重合计 100%，符合加权评分标准')
  expect(await bodies(sandbox, '/paper/call/save')).toHaveLength(1)
})

test('settings: what was typed outlasts another tab and a colleague; a late translation finds its topic', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', papers())
  await tab(page, '征文配置')
  const title = page.getByLabel('征文活动标题（中文）')
  await title.fill('秋季征文')
  const { paperCall } = await sandbox.colleague('/paper/call/findByActivityId/1001')
  // Changes another field of the same record while the new title is typed but not saved. Returning
  // to the tab must bring in the 800 and keep the title.
  await sandbox.colleague('/paper/call/update', { ...paperCall, maxWordCount: 800 })
  await tab(page, '盲审专家')
  await tab(page, '征文配置')
  await expect(title).toHaveValue('秋季征文')
  await expect(page.getByLabel('摘要字数上限')).toHaveValue('800')

  await press(page, '添加分类')
  await page.getByPlaceholder('分类中文名称').last().fill('护理研究')
  // The delay leaves time to delete the first topic while the translation is under way. The new
  // topic then moves from fourth to third place, so a result filed by position would miss it.
  await sandbox.set('fault', { path: 'translate', slow: 1000 })
  await page.getByRole('button', { name: 'AI 译英' }).nth(3).click()
  await page.getByRole('button', { name: '删除' }).first().click()
  await said(page, '分类英译完成')
  await press(page, '保存征文配置')
  await said(page, '征文配置已保存')
  // The first update in the log is the colleague's; the second is what the page saved.
  const [, saved] = await bodies(sandbox, '/paper/call/update')
  expect(saved).toMatchObject({
    title: '秋季征文',
    maxWordCount: 800,
    categoryList: [
      { name: '基础研究' },
      { name: '病例报告' },
      { name: '护理研究', nameEn: 'Nursing Research' },
    ],
  })
})

test('a reviewer is switched off over the record as it is now; a new one is sent once', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', papers())
  await tab(page, '盲审专家')
  const luo = entry(page, '罗敬之')
  await expect(luo).toContainText('已分配稿件 5')
  // Happens after the list was loaded, so the page's own copy has the old password. Switching the
  // reviewer off must send the new one and not put the old one back.
  await sandbox.colleague('/paper/reviewer/update', { id: 9521, password: 'changed' })
  await luo.getByRole('switch').click()
  await said(page, '已停用专家')
  expect((await bodies(sandbox, '/paper/reviewer/update'))[1]).toMatchObject({
    password: 'changed',
    status: 0,
  })

  await press(page, '新增专家')
  await page.getByLabel('专家姓名').fill('顾清和')
  await page.getByLabel('初始登录密码').fill('first-time')
  await sandbox.set('fault', { path: '/paper/reviewer/save', lose: true })
  await press(page, '确定保存')
  await said(page, '网络中断，结果未确认')
  // The first press did create the reviewer, so the second has to recognise that and update the
  // record. A second save would make a duplicate.
  await press(page, '确定保存')
  await said(page, '专家信息已更新')
  expect(await bodies(sandbox, '/paper/reviewer/save')).toHaveLength(1)
  await expect(entry(page, '顾清和')).toBeVisible()
})

test('papers get reviewers: whoever may have them is looked up first; the rest is dealt out by topic', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', papers())
  await press(page, '批量管理')
  // The first two checkboxes are left out; n + 1 picks the third to the fifth, counted from zero.
  for (const n of [1, 2, 3])
    await page
      .getByRole('checkbox')
      .nth(n + 1)
      .click()
  await press(page, '分配专家')
  const sheet = page.getByRole('dialog')
  for (const name of ['梁栋材', '韩雪松']) await sheet.getByText(name).click()
  // Two faults on the same path are used up by two of the three calls, one losing its reply and
  // one being refused, which gives the 1, 1 and 1 in the message.
  await sandbox.set('fault', { path: 'assignManual', lose: true })
  await sandbox.set('fault', { path: 'assignManual', refuse: '稿件已锁定' })
  await press(page, '确认分配')
  await said(page, '成功 1 篇，失败 1 篇，未确认 1 篇')
  await press(page, '确认分配')
  await said(page, '已为 3 篇稿件分配 2 位专家')
  // Three calls the first time and one the second: just the refused paper is sent again, as the
  // one without a reply turns out to be assigned already.
  expect(await bodies(sandbox, 'assignManual')).toHaveLength(4)

  await press(page, /一键自动均摊/)
  await press(page, '自动均摊')
  await press(page, '开始自动均摊')
  await said(page, '自动均摊分配已完成')
  const { page: found } = await sandbox.colleague('/paper/submission/list?activityId=1001&limit=30')
  const statusOf = (n: number) => found.list.find(({ id }: { id: number }) => id === 9000 + n).status
  // Papers 9018 to 9020 found reviewers for their topic; 9022 to 9024 did not and stay as
  // submitted.
  expect([18, 19, 20].map(statusOf)).toEqual(Array(3).fill('under_review'))
  expect([22, 23, 24].map(statusOf)).toEqual(Array(3).fill('submitted'))
})

test('a mail: what was typed stays, and whoever got no reply is warned before it goes out again', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', papers())
  // The templates come 1.5 seconds late, after the subject has been typed. Filling in the template
  // must not replace what is there.
  await sandbox.set('fault', { path: 'availableList', slow: 1500 })
  const write = () => entry(page, '需修改').getByRole('button', { name: /邮件/ }).click()
  await write()
  const subject = page.getByLabel('邮件主题')
  await subject.fill('请尽快修改')
  await said(page, '年会退修通知')
  await expect(subject).toHaveValue('请尽快修改')

  await sandbox.set('fault', { path: 'sendManual', lose: true })
  await press(page, /^确认发送邮件/)
  await press(page, '确认发送(1封)')
  await said(page, '可用额度 29 封')
  await press(page, '关闭')
  await press(page, '放弃')
  // The paper leaves the status this mail is meant for, so the second warning has two things to
  // say.
  await sandbox.colleague('/paper/submission/updateStatus', { id: '9016', status: 'accepted' })
  await write()
  await subject.fill('请尽快修改')
  await press(page, /^确认发送邮件/)
  // Anchored at its start, so the unconfirmed sending must be named before the paper whose status
  // no longer fits.
  await said(page, /^上次提交结果未确认，可能已经发出。.*其中 1 篇状态不符/)
  await press(page, '确认发送(1封)')
  await said(page, '全部投递完成')
  await expect(page.getByRole('button', { name: /^确认发送邮件/ })).toBeDisabled()
  const [mail] = await bodies(sandbox, 'sendManual')
  expect(mail).toMatchObject({ sceneCode: 'PAPER_REVISION', subject: '请尽快修改', attachments: [] })
})

test('mails of which some failed are out in part: a second press says so', async ({ page, sandbox }) => {
  const task = { status: 3, totalCount: 2, successCount: 1, failedCount: 1 }
  // The task's state is made up here, with one mail of two failed, whatever id is asked for.
  await page.route('**/mail/task/info/**', (route) => route.fulfill({ json: { code: 200, task } }))
  await openAs(page, sandbox, 'admin', papers())
  await tab(page, '盲审专家')
  await press(page, '发邮件')
  await said(page, '平台邮件通道就绪')
  await press(page, /^确认发送邮件/)
  // The bracket tells the dialog's button, which carries a number, from the one that opened it.
  await press(page, /^确认发送\(/)
  await said(page, '部分发送失败')
  await press(page, /^确认发送邮件/)
  // One mail did go out, so pressing again could send it twice; the warning is the same as after a
  // lost reply.
  await said(page, /^上次提交结果未确认，可能已经发出/)
})
