/*
 * Playwright drives the paper desk of conference 1001 through its visible buttons and texts, then
 * compares the screen with the requests the sandbox has logged. Most tests open the list as admin
 * with `openPapers`. From there `sandbox.colleague` changes the same records behind the page's
 * back, and `sandbox.set('fault', …)` delays, refuses or loses a reply. The order matters: a fault
 * or a colleague's change has to be in place before the press that should meet it. What the tests
 * guard is that stale, lost or failed answers lead to a warning and not to a second or a wrong
 * write.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, tab, test } from './walk.ts'

const address = '/pkg-stage-academic/paper/index?activityId=1001'
const info = (id: number) => `/paper/submission/info/${id}`

/** The paper of this author */
const paperOf = (page: Page, author: string) => page.locator('.read .entry', { hasText: author }).first()
/**
 * Builds one pattern from the values, so 24, 16, 5, 3 becomes `24\D+16\D+5\D+3\D+`. The labels
 * between the numbers may change as long as they hold no digits, but the order of the figures is
 * fixed. Two steps up from the first `b` is the element around the whole row. In the calls below
 * the first figure is the sum of the other three.
 */
const figures = (page: Page, ...values: number[]) =>
  expect(page.locator('.read .figs b').first().locator('xpath=../..')).toHaveText(
    new RegExp(values.map((value) => `${value}\\D+`).join('')),
  )

async function openPapers(page: Page, sandbox: Sandbox) {
  await openAs(page, sandbox, 'admin', address)
  // Waits until the first 20 of 25 papers are listed, because the tests go on to look for authors
  // among the loaded entries.
  await said(page, '加载更多（20 / 25）')
}

test('a paper is accepted with a remark; what a colleague decided meanwhile is told, and not decided again', async ({
  page,
  sandbox,
}) => {
  await openPapers(page, sandbox)
  await figures(page, 24, 16, 5, 3)
  await paperOf(page, '纪明朗').getByRole('button', { name: '审定录用' }).click()
  await page.getByPlaceholder('填写录用说明').fill('设计严谨，同意录用')
  await press(page, '下一步：确认已录用')
  await press(page, '确认已录用')
  await said(page, '已更新为已录用')
  // One paper has moved from the second figure to the third, 16 to 15 and 5 to 6, so the total
  // stays 24.
  await figures(page, 24, 15, 6, 3)
  await paperOf(page, '纪明朗').click()
  await tab(page, /评审与日志/)
  await said(page, '设计严谨，同意录用')
  await press(page, '关闭')

  await paperOf(page, '孟子涵').getByRole('button', { name: '驳回' }).click()
  // The colleague's decision falls between opening the rejection and confirming it. The page still
  // holds the old status then, and has to notice the change before it sends anything.
  await sandbox.colleague('/paper/submission/updateStatus', { id: '9020', status: 'accepted' })
  await press(page, '下一步：确认已驳回')
  await press(page, '确认已驳回')
  await said(page, '稿件状态已变为「已录用」，请核对后再操作')
  // The log holds the colleague's call too, and that is the second entry. A rejection sent by the
  // page would appear as a third.
  const sent = await sandbox.log('updateStatus')
  expect(sent.map(({ body }) => body)).toEqual([
    { id: '9018', status: 'accepted', remark: '设计严谨，同意录用' },
    { id: '9020', status: 'accepted' },
  ])
})

test('a letter to authors goes out once, though the reply was lost', async ({ page, sandbox }) => {
  await openPapers(page, sandbox)
  await paperOf(page, '纪明朗').getByRole('button', { name: '驳回' }).click()
  // With `lose` the update is carried out and just its reply disappears. The first round therefore
  // ends in doubt, and the second finds the paper already rejected by the page's own first
  // attempt.
  await sandbox.set('fault', { path: 'updateStatus', lose: true })
  for (const answer of ['网络中断，结果未确认，请核对后再操作', '稿件状态已变为「已驳回」，请核对后再操作']) {
    await press(page, '下一步：确认已驳回')
    await press(page, '确认已驳回')
    await said(page, answer)
  }
  await press(page, '下一步：确认已驳回')
  // On the third try the doubt is part of the question itself. The log still has one request, so
  // the author was not written to twice.
  await said(page, /^上次提交结果未确认，可能已经发出。确定驳回/)
  expect(await sandbox.log('updateStatus')).toHaveLength(1)
})

test('papers that a search hides are named before all that are ticked change', async ({ page, sandbox }) => {
  await openPapers(page, sandbox)
  await press(page, '批量管理')
  // Both are ticked before the search below takes them off the screen. The count of 3 shows that
  // hidden ticks survive.
  for (const author of ['温如玉', '纪明朗']) await paperOf(page, author).click()
  await page.getByPlaceholder('标题 / 作者').fill('孟子涵')
  await press(page, '搜索')
  await paperOf(page, '孟子涵').click()
  await said(page, '已选 3 篇（含壁报 1 篇）')
  await press(page, '改状态')
  await press(page, '批量设为初审中')
  const titles = ['难治性高血压', '心房颤动', '主动脉瓣狭窄'].map(
    (subject) => `${subject}合并糖尿病时的用药选择`,
  )
  await said(page, `已勾选的 3 篇稿件「${titles.join('、')}」状态批量修改为【初审中】`)
  await press(page, '确认修改(3篇)')
  await said(page, '已批量更新 3 篇稿件')
  // The ids come in the order of ticking, 9019 and 9018 first and then 9020, which was ticked
  // after the search.
  expect(await sandbox.log('batchUpdateStatus')).toMatchObject([{ body: { ids: ['9019', '9018', '9020'] } }])

  await sandbox.colleague('/paper/submission/updateStatus', { id: '9020', status: 'accepted' })
  await press(page, '全选当前列表')
  await press(page, '改状态')
  await press(page, '批量审定录用')
  // The same paper draws two different warnings, depending on the status that is chosen. Accepting
  // it repeats what it already has, so its author would be notified again; rejecting it would
  // overrule the colleague.
  await said(page, `其中 1 篇已是该状态，将再次通知作者：「${titles[2]}」`)
  await press(page, '取消')
  await press(page, '改状态')
  await press(page, '批量驳回稿件')
  await said(page, `其中 1 篇状态已被同事变更：「${titles[2]}」`)
})

test('a save changes what was touched and leaves the rest as it came, an author’s own words too', async ({
  page,
  sandbox,
}) => {
  // Reads the record from the backend and not from the form, so the comparison below doesn't
  // depend on what the page shows.
  const read = async () => (await sandbox.colleague(info(9008))).submission
  const before = await read()
  await openPapers(page, sandbox)
  await page.getByPlaceholder('标题 / 作者').fill(before.titleCn)
  await press(page, '搜索')
  await paperOf(page, '唐嘉木').click()
  await press(page, '编辑信息')
  const form = page.getByRole('dialog', { name: '编辑论文基础信息' })
  await expect(form).toContainText('受云杉基金会资助')
  await press(page, '保存修改')
  await said(page, '论文信息已更新')
  const [{ body }] = (await sandbox.log('updateBaseInfo')) as unknown as [{ body: Record<string, unknown> }]
  // The check runs this way round on purpose: whatever the page sent must equal what the record
  // held before. Nothing was edited here, so a field may be left out but not altered.
  expect(before).toMatchObject(body)
  // The check above would also pass if these fields were missing from the request, so their
  // presence is asserted separately.
  const { authorList, attachmentList } = before
  expect(body).toMatchObject({ id: 9008, authorList, attachmentList, conflictStatement: '受云杉基金会资助' })

  // Nine refusals outlast repeated attempts to read the detail. Without the current record the new
  // sort order can't be saved without risk to the other fields, so the count of updates stays at
  // the 1 from before.
  await sandbox.set('fault', { path: info(9008), refuse: '系统繁忙', times: 9 })
  await page.getByLabel('展示排序').fill('3')
  await press(page, '保存排序')
  await said(page, '稿件详情拉取失败，请重试')
  expect(await sandbox.log('updateBaseInfo')).toHaveLength(1)
})

test('a paper entered for its author is there once, with the file that was still on its way', async ({
  page,
  sandbox,
}) => {
  await openPapers(page, sandbox)
  await press(page, '代投稿')
  await page.getByLabel('中文标题').fill('经导管瓣膜置换术后的康复')
  await page.getByLabel('姓名').fill('卫明川')
  await sandbox.set('fault', { path: 'oss/upload', slow: 1500 })
  // The wait starts before the press, or the file chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await press(page, '上传附件')
  await (
    await chooser
  ).setFiles({ name: '全文.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') })
  // The slow upload leaves time to see the locked button. If it could be pressed now, the paper
  // would go out without its file.
  await expect(page.getByRole('button', { name: '等待上传完成' })).toBeDisabled()
  await said(page, '附件上传成功')

  // The paper is stored although the reply is lost. The second press must therefore update that
  // paper, which is why the message speaks of an update and the log has one submission.
  await sandbox.set('fault', { path: 'submission/submit', lose: true })
  await press(page, '确认代投稿')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '确认代投稿')
  await said(page, '论文信息已更新')
  expect(await sandbox.log('submission/submit')).toMatchObject([
    {
      body: {
        authorList: [{ name: '卫明川', isFirstAuthor: 1 }],
        attachmentList: [{ fileName: '全文.pdf' }],
      },
    },
  ])
  // From 24 and 16 to 25 and 17: one paper more, not two.
  await figures(page, 25, 17, 5, 3)
})

test('what could not be read is neither absent nor zero', async ({ page, sandbox }) => {
  for (const path of ['call/find', 'statistics'])
    await sandbox.set('fault', { path, refuse: '系统繁忙', times: 9 })
  await openPapers(page, sandbox)
  // The refused call for papers must not be taken for one that was never set up. The QR code of
  // the entry can still be opened.
  await expect(page.getByText('尚未配置本会议学术征文活动')).toBeHidden()
  await press(page, '双码')
  await press(page, '作者投稿入口二维码')
  await said(page, '微信扫一扫直达论文在线投稿')
  await press(page, '关闭')
  // A dash stands for figures that failed to load, where a 0 would be read as a real count.
  await expect(page.locator('.figs b').first()).toHaveText('–')
  await tab(page, '统计邮件')
  await said(page, '系统繁忙')
})

test('whoever only reads the figures decides on nothing', async ({ page, sandbox }) => {
  await sandbox.set('rights', { username: 'limited', moduleCodes: ['paper'], permCodes: ['paper:stats'] })
  await openAs(page, sandbox, 'limited', address)
  await said(page, '加载更多（20 / 25）')
  // A count of 0 also holds on a page that is still blank. Each use therefore comes after a text
  // that proves the content has loaded.
  const lacks = async (...names: string[]) => {
    for (const name of names) await expect(page.getByRole('button', { name })).toHaveCount(0)
  }
  await lacks('代投稿', '批量管理', '审定录用', '分配')
  await tab(page, '盲审专家')
  await said(page, '罗敬之')
  await lacks('复制凭据', '编辑', '新增专家')
})
