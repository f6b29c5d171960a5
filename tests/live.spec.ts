/*
 * Tests the live-stream page of activity 1001 as a director, beside a colleague, and as someone
 * who may only manage replays. Stream addresses, chat, sign-in gate and tabs are changed on the
 * page while lost replies, delays and a colleague's requests interfere. The checks look at three
 * places: what the page shows, what the clipboard holds and what the last logged request
 * contained. In several tests the colleague has to act while a dialog is open, so moving those
 * steps would take the clash away.
 */
import { stamp } from '../sandbox/core.ts'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const address = '/pkg-media/live-stream/index?activityId=1001'

test('a director puts halls on air, renews the addresses and speaks in the room', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  await said(page, '1 直播中')
  await said(page, '人均 1时2分')

  // A lost reply: the key that holds now shows
  await page.getByRole('button', { name: '展开' }).first().click()
  await press(page, '刷新/ARTC设置')
  await sandbox.set('fault', { path: 'openPush', lose: true })
  // Holds back the next reading of the halls by 2 seconds. The dialog must still come to show the
  // renewed key, although the reply that carried it was lost.
  await sandbox.set('fault', { path: 'findByActivityId', slow: 2000 })
  await press(page, '确认刷新推流地址')
  await said(page, '原串流密钥将立即失效')
  await press(page, '确认刷新')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByRole('dialog')).toContainText('auth_key=new')
  await press(page, '关闭')
  await expect(page.getByRole('button', { name: /Stream Key/ })).toContainText('auth_key=new')

  await page.getByLabel('发言').click()
  await press(page, '会务组')
  await press(page, '稍后进入问答环节')
  await press(page, '发送')
  await said(page, '已以「会务组」身份发送')
  // The chat had 75 messages, and the one just sent makes 76.
  await said(page, '76 条')

  await press(page, /影像分会场/)
  await page.getByRole('group', { name: '直播状态' }).getByText('直播中').click()
  await press(page, '切换为直播中')
  await said(page, '2 直播中')
})

test('new addresses hold for a week, also on a page that stayed open overnight', async ({
  page,
  sandbox,
}) => {
  // The clock has to be in place before the page loads, so that the page's own dates can be moved
  // later.
  await page.clock.install()
  await openAs(page, sandbox, 'admin', address)
  await page.getByRole('button', { name: '展开' }).first().click()
  // The stamp is written with dashes and the page shows slashes, so they are exchanged before
  // comparing.
  const until = (days: number) => said(page, `预计到期时间：${stamp(days, '23:59:59').replaceAll('-', '/')}`)
  await press(page, '刷新/ARTC设置')
  await until(7)
  await press(page, '关闭')
  // Only the page moves on by a day; the test's own date stays. Seven days from the page's
  // tomorrow are therefore 8 days from here, and a date computed once at loading would still show
  // 7.
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  await press(page, '刷新/ARTC设置')
  await until(8)
})

test('a key that a colleague has renewed is copied as it is now', async ({ page, context, sandbox }) => {
  // Without these grants the test couldn't read back what was copied.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const copied = () => page.evaluate(() => navigator.clipboard.readText())
  await openAs(page, sandbox, 'admin', address)
  await page.getByRole('button', { name: '展开' }).first().click()
  await said(page, '复制密钥')
  const renew = () => sandbox.colleague('/place/placeactivity/openPush', { id: 10011, liveType: 0 })
  // The page isn't told of the renewal and still shows the earlier key. Copying must fetch the
  // current one first, and the second renewal checks the same for the full address.
  const { result: second } = await renew()
  await press(page, '复制密钥')
  await said(page, 'OBS 推流密钥已复制')
  expect(await copied()).toBe(second.obsPushSecretKey)
  const { result: third } = await renew()
  await press(page, '完整推流')
  await said(page, '完整推流地址已复制')
  expect(await copied()).toBe(third.pushUrl)
})

test('older messages go on where the list ends, however many were written meanwhile', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  // With the 5-second sync switched off the list changes only on request, so 30/75 stays in place
  // while messages come in.
  await press(page, '5s同步中')
  const message = '/chat/send?pushKey=kzn-10011&activityId=1001&senderName=主持人&msg=请就座'
  // With 35 messages, more than the 30 of a page, the newest page no longer holds anything that is
  // already on screen.
  for (let n = 0; n < 35; n++) await sandbox.colleague(message)
  await sandbox.set('fault', { path: 'chat/', refuse: '聊天室维护中' })
  await press(page, '加载更多消息（30/75）')
  await said(page, '聊天室维护中')
  // The refused request must leave the count as it was, so the same button can be pressed again.
  await press(page, '加载更多消息（30/75）')
  // Only 25 were added to the 30. With 35 new messages in front, places 61 to 90 hold the old
  // messages 26 to 55, and 26 to 30 were already there.
  await press(page, '加载更多消息（55/75）')
  await expect(page.getByText('请就座')).toHaveCount(0)

  // They don't meet the newest page any more: the list begins anew
  await press(page, '刷新')
  await press(page, '加载更多消息（30/110）')
  await said(page, '加载更多消息（60/110）')
  await press(page, '撤回') // far below what is read again
  await press(page, '确认撤回')
  const withdrawn = page.getByText('该消息已被管理员撤回')
  // The place on screen is noted before a new message arrives. If the refresh let the list slip by
  // a row, the difference would be about 60.
  const { y } = (await withdrawn.boundingBox())!
  await sandbox.colleague(message)
  await press(page, '刷新')
  await said(page, '111 条')
  expect(Math.abs((await withdrawn.boundingBox())!.y - y)).toBeLessThan(20) // a row has 60
})

test('what others changed meanwhile stays, or stops what was about to go out', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  await press(page, '门禁已开')
  await press(page, '柔性提醒')
  await sandbox.colleague('/place/placeactivity/updateQuickConfig', { id: 10011, playStatus: 2 })
  await press(page, '保存门禁配置')
  await said(page, '柔性签到弹窗配置已保存')
  const saved = (await sandbox.log('placeactivity/update')).at(-1)
  // The save sends fields that weren't edited here as well, so it must take them from the current
  // state: playStatus is the colleague's 2, not the value the page was loaded with.
  expect(saved?.body as unknown).toMatchObject({ playStatus: 2, signPopupMode: 1, pushKey: 'kzn-10011' })

  // What was typed before viewers had to be let in goes along
  await press(page, '门禁已开')
  await page.getByLabel('引导文案').fill('请先签到')
  await press(page, '急救热解除锁屏')
  await press(page, '立即热解除')
  await said(page, '已热解除直播签到门禁')
  const released = (await sandbox.log('placeactivity/update')).at(-1)
  // Releasing switches the gate off and also sends the text that was typed but not saved.
  expect(released?.body as unknown).toMatchObject({ signPopupEnabled: 0, signPopupTip: '请先签到' })
  await press(page, '签到门禁')
  await expect(page.getByRole('button', { name: '急救热解除锁屏' })).toHaveCount(0)
  await press(page, '取消')

  await press(page, 'Tab与热度')
  await press(page, '+ 直播签到')
  const tabs = [{ name: '讨论', type: 4, orderBy: 10, content: '' }]
  const change = { activityId: '1001', placeId: '10011', scope: 'place', tabs }
  // The colleague replaces the tabs of the same hall while they are being edited. The first save
  // must only report that; the second one goes through.
  await sandbox.colleague('/place/placelivetabconfig/batchSaveForPlace', change)
  await press(page, '保存底部标签配置')
  await said(page, '底部标签已有变动，请核对后再保存')
  await press(page, '保存底部标签配置')
  await said(page, '底部标签配置已保存生效')
  await tab(page, '虚拟热度')
  await page.getByLabel('增长倍数').fill('3')
  await press(page, '保存热度与通知配置')
  await said(page, '热度与通知配置已保存')
})

test('who only keeps the replays sees no key, and sorts them', async ({ page, sandbox }) => {
  // The rights have to be set before the page opens, as it decides at loading what to show.
  await sandbox.set('rights', { username: 'limited', moduleCodes: ['live_vod'], permCodes: ['live_vod:vod'] })
  await openAs(page, sandbox, 'limited', address)
  await said(page, '只读视图')
  await page.getByRole('button', { name: '展开' }).first().click()
  await expect(page.getByRole('button', { name: /Stream Key/ })).toContainText('••••')
  await expect(page.getByLabel('发言')).toHaveCount(0)

  await press(page, '回放管理')
  const video = page.getByRole('article').filter({ hasText: '指南解读' })
  // The new order isn't saved yet when the switch takes effect and the list is read again. It must
  // survive that reading.
  await video.getByRole('button', { name: '上移' }).click()
  await video.getByRole('switch').click()
  await said(page, '已下架该回放')
  await press(page, '保存当前排序') // it has outlasted the reload
  await said(page, '回放排序已保存')
  await expect(page.getByRole('dialog').getByRole('article').first()).toContainText('指南解读')
  await video.getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('展示标题').fill('指南解读（修订）')
  await press(page, '保存视频修改')
  await said(page, '回放视频已更新')
  const edits = (await sandbox.log('placeactivityvideo/update')).map(({ body }) => body as unknown)
  // Only the title was edited, but the status 0 set by the switch must go along. Sending the older
  // status would put the replay back on show.
  expect(edits.at(-1)).toMatchObject({ filename: '指南解读（修订）', status: 0, categoryId: '4104' })
})
