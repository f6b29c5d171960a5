/*
 * Watches over the halls of a running conference and sends words to their screens. The page polls
 * the live wall, so some tests drive a fake clock and others replace or hold back the wall's
 * replies to create a hall that has moved on or doesn't answer. Commands are judged by the
 * sandbox's log, because the risk lies in sending twice or to the wrong speaker. A route or fault
 * has to be in place before the request it is meant for.
 */
import type { Page, Route } from '@playwright/test'
import { expect, openAs, press, said, tab, test, turn } from './walk.ts'

const stage = '/pkg-stage-academic/stage-console/index?activityId=1001'
const hall = (page: Page, name: string) => page.getByRole('article', { name })
/**
 * Moves the page's clock past one polling interval without waiting. The clock must have been
 * installed before the page was opened.
 */
const tick = (page: Page) => page.clock.fastForward(10_000)

test('the wall keeps itself up to date, and says when it cannot', async ({ page, sandbox }) => {
  await page.clock.install()
  await openAs(page, sandbox, 'admin', stage)
  await expect(page.getByRole('article')).toHaveText([/主会场.*超时 2分10秒/, /护理分会场/, /影像分会场/])

  // The old walls stay on screen with the time of their data. The fault is spent after one poll,
  // so the next one brings the new hall name and clears the message.
  await sandbox.set('fault', { path: 'liveWall', status: 502 })
  await tick(page)
  await said(page, /刷新失败，当前为 .* 的数据/)
  await sandbox.colleague('/place/placeactivity/update', { id: 10013, name: '护理厅' })
  await tick(page)
  await expect(hall(page, '护理厅')).toBeVisible()
  await expect(page.getByText('刷新失败')).toHaveCount(0)

  await tab(page, '交件/外屏')
  // Counted after leaving the wall's tab. Ten seconds later the number must be the same, as
  // polling rests there.
  const asked = (await sandbox.log('liveWall')).length
  await tick(page)
  await said(page, 'https://yunshan.example/h5/#/stage/submit?activityId=1001')
  expect(await sandbox.log('liveWall')).toHaveLength(asked)
})

test('a refusal stands on the page in the backend’s own words', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'liveWall', refuse: '您没有查看播控墙的权限' })
  await openAs(page, sandbox, 'admin', stage)
  await said(page, '您没有查看播控墙的权限')
})

test('a director hears of a lost standby; after a lost reply nobody sends it twice unawares', async ({
  page,
  sandbox,
}) => {
  const text = '热备异常告警（主备失联）：请立即核查主备播控机连接与同步状态！'
  await openAs(page, sandbox, 'admin', stage)
  await page.getByRole('button', { name: '提醒导播' }).first().click()
  const sheet = page.getByRole('dialog', { name: '向「影像分会场」发导播提醒' })
  await expect(sheet.getByRole('textbox')).toHaveValue(text)

  await sandbox.set('fault', { path: 'sendCommand', lose: true })
  await press(page, '立即毫秒级下发')
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The text is still in the sheet, but this time the question has to warn that it may have
  // arrived already.
  await press(page, '立即毫秒级下发')
  await said(page, `上一条指令未收到回执，可能已经送达。将向「影像分会场」推送：${text}`)
  await press(page, '确定')
  await said(page, '指令已毫秒级推送至会场')
  await expect(sheet).toBeHidden()
  expect((await sandbox.log('sendCommand')).at(-1)).toMatchObject({
    body: { activityId: '1001', placeId: '10012', commandType: 'DIRECTOR_ALERT', level: 'URGENT', text },
  })
})

test('a phone that was in a pocket shows no countdown from before, and asks anew', async ({
  page,
  sandbox,
}) => {
  await page.clock.install()
  await openAs(page, sandbox, 'admin', stage)
  const left = hall(page, '护理分会场').getByText('剩余 12分05秒')
  await expect(left).toBeVisible()

  const calls: Route[] = []
  // Keeps the requests unanswered, so the test decides when a reply comes.
  await page.route('**/liveWall?*', (route) => void calls.push(route))
  await tick(page)
  await expect.poll(() => calls.length).toBe(1)
  await turn(page, 'hidden')
  // Twenty minutes are longer than the 12:05 left, so the countdown has run out and may not be
  // shown. The page must also ask again instead of waiting for the first request, which never gets
  // a reply.
  await page.clock.setSystemTime(Date.now() + 20 * 60_000)
  await turn(page, 'visible')
  await expect.poll(() => calls.length).toBe(2)
  await expect(left).toBeHidden()
  await turn(page, 'hidden')
  await turn(page, 'visible') // a short look waits for the same answer
  await calls[1]!.continue()
  await expect(left).toBeVisible()
})

test('a word meant for one speaker reaches the next only if it’s sent again; unread walls keep none back', async ({
  page,
  sandbox,
}) => {
  const send = async () => {
    await press(page, '立即毫秒级下发')
    await press(page, '确定')
  }
  await openAs(page, sandbox, 'admin', stage)
  await hall(page, '主会场').getByRole('button', { name: '发讲台提词' }).click()
  await press(page, '讲者已超时，请礼貌提示收尾！')
  const wall = JSON.stringify(await sandbox.colleague('/place/stage/review/liveWall?activityId=1001'))
  // The real wall with one talk's title exchanged, as if the next speaker had begun after the
  // sheet was opened.
  const body = wall.replaceAll('心衰诊疗新进展', '房颤综合管理')
  await page.route('**/liveWall?*', (route) => route.fulfill({ body }))
  await send()
  await said(page, /^会场现为「房颤综合管理」（.+），请核对后再下发$/)
  // The route added last is asked first, so this one hides the altered wall. As it never answers,
  // the check on the speaker can't finish.
  await page.route('**/liveWall?*', () => {}) // from now on, nobody answers
  await send()
  await said(page, '未能核对会场当前讲者，再次下发将直接推送')
  expect(await sandbox.log('sendCommand')).toEqual([])
  // Having been told that the speaker is unknown, the user sends again, and this time the command
  // goes out unchecked.
  await send()
  await said(page, '指令已毫秒级推送至会场')
})

test('a pairing code leads to its console, and stays out of the address', async ({ page, sandbox }) => {
  // Within this test the name hides the global console.
  const console = `${sandbox.url}/sandbox/console`
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  await press(page, '扫一扫')
  await page.getByRole('dialog').getByRole('textbox').fill(`KZN_STAGE:${console}/lectern?hall=1`)
  await page.keyboard.press('Enter')
  await press(page, '春季心血管年会')
  await said(page, '局域网直连成功：主会场（PPT 放映中）')
  await said(page, `${console}/lectern?hall=1`)
  // Compared with the whole address, so a trace of the pairing code in it would fail.
  await expect(page).toHaveURL(`/#${stage}`)
})

test('a run is looked back on; consents that nobody could load forbid nothing and allow nothing', async ({
  page,
  sandbox,
}) => {
  // Consents that failed to load must show as dashes. A zero would claim that nobody has forbidden
  // anything.
  await sandbox.set('fault', { path: 'review/consents', refuse: '系统繁忙' })
  await openAs(page, sandbox, 'admin', stage)
  await expect(page.getByRole('tab', { name: '签字 (–)' })).toBeVisible()
  await hall(page, '主会场').getByRole('button', { name: '复盘' }).click()
  await said(page, '禁直播 – · 禁录播 – · 禁外传 –')
  await expect(page.getByRole('button', { name: '版权签字 CSV (–)' })).toBeDisabled()
  await press(page, /专家版权签字记录加载失败/)
  await said(page, '禁直播 1 · 禁录播 1 · 禁外传 1')
  await press(page, '版权签字 CSV (1)')
  await said(page, '已复制版权签字 CSV 文本，可粘贴保存为 .csv 文件')

  await tab(page, '审计日志 (60)')
  // The log comes in steps of 25: first 25, then 50, and the last step brings the remaining 10.
  await press(page, '加载更多日志 (25/60)')
  await press(page, '加载更多日志 (50/60)')
  await said(page, '已显示全部 60 条')
  await press(page, '异常告警')
  await expect(page.getByRole('tab', { name: '审计日志 (6)' })).toBeVisible()
})
