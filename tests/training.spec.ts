/*
 * Checks the training console: the ledger of learners, the order and state of the lessons, and
 * what a user with few rights gets to see. The sandbox plays the part of the outside world, with a
 * failing reload, a colleague who starts a broadcast, or a narrower set of rights. The long second
 * test builds on itself, so its steps can't be reordered.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'

const address = '/pkg-media/vod-training/index?activityId=1001'

test('whoever is marked as finished says so at once, also where the filter has lost them', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  for (const figure of ['45', '25', '16', '55.6%（25/45）', '35.6%（16/45）']) await said(page, figure)
  await press(page, '未开始')
  await expect(page.getByRole('article')).toHaveCount(10)
  await page.getByRole('article').filter({ hasText: '龚学文' }).click()
  await press(page, '一键全部完课')
  await press(page, '全部标完课')
  await said(page, '已全部标记为完课')
  await expect(page.getByRole('dialog')).toContainText('已完课 8/8 节')
  await press(page, '关闭')
  // The filter for those who haven't started is still on, so the finished learner drops out: 10
  // become 9. The dialog had to stay open although its article was already gone from the list.
  await expect(page.getByRole('article')).toHaveCount(9)
})

test('an order that isn’t saved yet outlasts another tab, another hall and a failed reload; a live hall isn’t ended unasked', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  await tab(page, '课程章节与视频')
  // A locator is looked up anew at each use, so this means whichever lesson is on top at that
  // moment. Moving 第6讲 down therefore makes the same name show 第1讲.
  const first = page.getByRole('article').first()
  await expect(first).toContainText('第6讲')
  await first.getByRole('button', { name: '下移' }).click()
  await tab(page, '学员考核台账')
  await said(page, '证书已解锁')
  await tab(page, '课程章节与视频')
  await press(page, '护理分会场')
  await press(page, '影像分会场')
  await expect(first).toContainText('第1讲')
  await page.goBack()
  await said(page, '放弃未保存的排序')
  await press(page, '继续调整')
  // From here on loading the lessons fails, so the switch and the reload below must not cost the
  // unsaved order.
  await sandbox.set('fault', { path: 'findByActivityId/1001', refuse: '系统繁忙' })
  await first.getByRole('switch').click()
  await said(page, '已停用该课程')
  await press(page, '刷新')
  await expect(first).toContainText('第1讲')
  await press(page, '保存排序')
  await said(page, '课程排序已保存')

  await press(page, /^选修拓展/)
  await first.getByRole('button', { name: '下移' }).click()
  await press(page, '删章节')
  await press(page, '确认删除')
  await said(page, '章节已删除')
  await expect(first).toContainText('第1讲') // nobody is asked to keep the order of what is gone

  await press(page, '一键切回放')
  await said(page, '确认将「护理分会场」切换为「回放态」')
  // The hall goes live while the question is already open. That question didn't mention a
  // broadcast, so the confirmation must not count for it, and the second question has to name it.
  await sandbox.colleague('/place/placeactivity/updateQuickConfig', { id: 10013, playStatus: 1 })
  await press(page, '确认切换')
  await said(page, '「护理分会场」已开始直播，请核对后再操作')
  await press(page, '一键切回放')
  await said(page, '其中「护理分会场」正在直播，切换后直播立即结束。')
  await press(page, '确认切换')
  await said(page, '已全部切换为回放态')
  await expect(page.getByText('未处于「回放态」')).toHaveCount(0)
})

test('whoever only exports changes nothing', async ({ page, sandbox }) => {
  const rights = { moduleCodes: ['vod_training'], permCodes: ['vod_training:export'] }
  // Comes before `openAs`, so that the user already signs in with these rights.
  await sandbox.set('rights', { username: 'limited', ...rights })
  await openAs(page, sandbox, 'limited', address)
  await expect(page.getByRole('button', { name: '导出台账' })).toBeVisible()
  await expect(page.getByRole('button', { name: '一键切回放' })).toHaveCount(0)
  await page.getByRole('article').first().click()
  await said(page, '第6讲')
  // A count of 0 would also hold on a page that is still empty. That is why the lesson has to be
  // seen first, here and on the other tab.
  await expect(page.getByRole('button', { name: /(单课|全部)完课|重置/ })).toHaveCount(0)
  await press(page, '关闭')
  await tab(page, '课程章节与视频')
  await said(page, '第6讲')
  await expect(page.getByRole('switch')).toHaveCount(0)
})
