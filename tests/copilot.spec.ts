/*
 * Talks to the assistant within activity 1001 and checks that answers, proposals and undone
 * changes come out right when replies are lost, the page is reloaded or the line is down.
 * Questions go through one helper, and faults are set just before the request they are meant for.
 * Where a reply is lost, the page has to find out the outcome by itself, and the log shows that it
 * did not repeat the request.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, type Sandbox, test } from './walk.ts'

const key = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function ask(page: Page, question: string) {
  await page.getByPlaceholder('问签到进度、专家或发指令').fill(question)
  await key(page, '发送').click()
}

async function openInConference(page: Page, sandbox: Sandbox) {
  // Runs before the page's own scripts on every load, so the activity is also in place after the
  // reloads in these tests.
  await page.addInitScript(() =>
    localStorage.setItem('kzn_mobile_current_activity', '{"id":"1001","name":"春季心血管年会"}'),
  )
  await openAs(page, sandbox, 'admin', '/pages/copilot/index')
  await said(page, '你好，我是Velmora AI 会务助手')
}

test('a question about check-ins is answered with text, table and figures', async ({ page, sandbox }) => {
  await openInConference(page, sandbox)
  await ask(page, '今天签到怎么样？')
  await expect(key(page, '停止')).toBeVisible()
  await expect(page.getByRole('cell', { name: '正式代表' })).toBeVisible()
  // Visible would also hold for text that is scrolled away. In the viewport means that the page
  // has followed the answer down to its last part.
  await expect(page.getByText('各通道签到情况')).toBeInViewport()
  await expect(key(page, '发送')).toBeVisible()

  await press(page, '拟一条催签短信')
  // The suggestion is only put into the field, for the user to change or send.
  await expect(page.getByPlaceholder('问签到进度')).toHaveValue(/^请拟一条短信/)
  await page.reload()
  await expect(page.getByRole('cell', { name: '正式代表' })).toBeVisible()
})

test('an answer arrives though the app was loaded again meanwhile', async ({ page, sandbox }) => {
  await openInConference(page, sandbox)
  await ask(page, '有什么要处理')
  const answer = page.getByText('2 条异常工单尚未解决')
  await expect(answer).toBeVisible()
  await page.route('**/session/current?*', async (route) => {
    const { data } = await (await route.fetch()).json()
    // Keeps just the first message, the question, as if the answer were still being written when
    // the page loaded. The answer is complete on the server by now, so the page has to ask for it
    // after the load.
    await route.fulfill({ json: { code: 200, data: { ...data, messages: data.messages.slice(0, 1) } } })
  })
  await page.reload()
  await said(page, '有什么要处理')
  await expect(answer).toBeHidden()
  await expect(answer).toBeVisible({ timeout: 8000 })
})

test('a proposal is carried out once, and only after a yes', async ({ page, sandbox }) => {
  await openInConference(page, sandbox)
  await ask(page, '修改林知远的备注')
  await key(page, '确认执行').click()
  expect(await sandbox.log('copilot/confirm')).toEqual([])
  await sandbox.set('fault', { path: 'copilot/confirm', lose: true })
  // A double click and a lost reply are two chances to carry the proposal out twice; the log must
  // still hold a single confirmation.
  await page.getByRole('alertdialog').getByRole('button', { name: '确认执行' }).dblclick()
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await said(page, '已生效') // asked again, the server knew
  await expect(key(page, '确认执行')).toBeHidden()
  expect(await sandbox.log('copilot/confirm')).toHaveLength(1)
})

test('a proposal shows what was decided, though another answer comes meanwhile', async ({
  page,
  sandbox,
}) => {
  await openInConference(page, sandbox)
  await ask(page, '修改林知远的备注')
  await key(page, '确认执行').waitFor()
  // Losing this reply delays the second answer: it comes only when the page asks for it, by which
  // time the question about the first proposal is open. The yes below must still reach that first
  // proposal.
  await sandbox.set('fault', { path: 'chat/start', lose: true })
  await ask(page, '记下备注')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await key(page, '确认执行').click()
  await expect(page.getByText('自动生效')).toBeVisible({ timeout: 8000 })
  await page.getByRole('alertdialog').getByRole('button', { name: '确认执行' }).click()
  await said(page, '已生效')
  await expect(key(page, '确认执行')).toBeHidden()
})

test('a change whose reply was lost is made once, and undone for good', async ({ page, sandbox }) => {
  await openInConference(page, sandbox)
  await sandbox.set('fault', { path: 'chat/start', lose: true })
  await ask(page, '记下备注')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByText('自动生效')).toBeVisible({ timeout: 8000 })
  // The answer was fetched, not asked for again; a second start would have made the change twice.
  expect(await sandbox.log('chat/start')).toHaveLength(1)

  await sandbox.set('fault', { path: 'copilot/rollback', lose: true })
  await press(page, '撤销此项变更')
  await press(page, '确认撤销')
  await said(page, '已撤销')
  // After the reload the undone state can't come from the page's memory, so it must have been
  // kept.
  await page.reload()
  await said(page, '已撤销')
  await expect(key(page, '撤销此项变更')).toBeHidden()
})

test('an answer arrives however long the line was gone', async ({ page, context, sandbox }) => {
  // The clock must be replaced before the page opens, or the page's timers would run in real time
  // and runFor would not move them.
  await page.clock.install()
  await openInConference(page, sandbox)
  await sandbox.set('fault', { path: 'chat/start', lose: true })
  await ask(page, '记下备注')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await context.setOffline(true)
  // 28 steps of 5 seconds make 140 seconds of page time without a connection. The page must still
  // be trying after that, as the answer is expected within the next 5 seconds.
  for (let seconds = 0; seconds < 140; seconds += 5) {
    await page.clock.runFor(5000)
    await page.waitForTimeout(50) // each try fails in real time
  }
  await context.setOffline(false)
  await page.clock.runFor(5000)
  await said(page, '自动生效')
})

test('conversations never mix', async ({ page, sandbox }) => {
  await openInConference(page, sandbox)
  await ask(page, '慢慢说')
  await said(page, '各会场运行平稳')
  await key(page, '多会视角').click()
  await expect(page.getByText('各会场运行平稳')).toBeHidden()
  await expect(key(page, '停止')).toBeHidden()

  // The card's conversation loads first, and the question goes there
  await sandbox.set('fault', { path: 'session/current', slow: 800 })
  await press(page, /今日简报/)
  await press(page, /基层医师培训班/)
  await said(page, '「基层医师培训班」目前筹备有序')
  await expect(page.getByText('各会场运行平稳')).toBeHidden()
  const started = await sandbox.log('chat/start')
  // An array has to match in length too, so there were exactly two questions, each sent to the
  // activity it was asked in.
  expect(started.map(({ body }) => body)).toMatchObject([{ activityId: '1001' }, { activityId: '1002' }])
})

test('a question can be spoken', async ({ page, sandbox }) => {
  await page.addInitScript(() => {
    // A steady tone stands in for the microphone, so the test needs neither a device nor a
    // permission.
    navigator.mediaDevices.getUserMedia = async () => {
      const context = new AudioContext()
      const voice = context.createMediaStreamDestination()
      const tone = new OscillatorNode(context)
      tone.connect(voice)
      tone.start()
      return voice.stream
    }
  })
  await openInConference(page, sandbox)
  await page.getByRole('button', { name: '按住说话' }).hover()
  await page.mouse.down()
  await said(page, '松开发送')
  // The button is held long enough for some sound to be recorded; letting go is what sends it.
  await page.waitForTimeout(1500)
  await page.mouse.up()
  await expect(page.getByRole('paragraph').filter({ hasText: '汇总实时签到数据' })).toBeVisible()
})
