/*
 * Tests signing in, joining by invite, changing the server address and forced updates, all
 * starting from a browser without or with a session. Beside the sandbox's own address there is a
 * second one for the same backend, which lets a test move the page elsewhere and see whether
 * drafts, waiting scans and update demands are treated rightly. The small helpers for consent,
 * password login and server address carry these flows. Their order matters: a session that ends
 * before the new address has answered leaves the page unable to recognise the backend.
 */
import type { Page } from '@playwright/test'
import { serve } from '../scripts/serve.ts'
import { expect, openAs, press, said, scan, tab, test as base, turn } from './walk.ts'

/** The backend has a second address. Whether a server is the same one, its answer to the session tells. */
const test = base.extend<object, { second: string }>({
  second: [
    async ({}, use) => {
      // The worker's tests share this one server. What stands after `use` runs when the worker is
      // done, and only then is the server stopped.
      const { url, stop } = await serve(0, process.env.DIST)
      await use(url)
      stop()
    },
    { scope: 'worker' },
  ],
})

const agree = (page: Page) => page.getByRole('button', { name: '同意并继续', exact: true }).click()
const isHome = (page: Page) => expect(page).toHaveURL(/pages\/home\/index/)

test('nobody signs in without consent, with a wrong password or without network', async ({
  page,
  context,
  sandbox,
}) => {
  await page.goto('/#/pages/login/index')
  await press(page, '暂不同意')
  await press(page, '暂不同意，稍后再说')
  // The blanks around the name must be cut off before sending; the log below holds plain 'admin'.
  await page.getByLabel('账号').fill(' admin ')
  await page.getByLabel('密码').fill('wrong')
  const signIn = page.getByRole('button', { name: '登录工作台' })
  await signIn.click()
  await said(page, '请先阅读并同意用户服务协议与隐私保护政策')
  // Without consent the press must not reach the backend, and up to here no other request may have
  // gone out either.
  expect(await sandbox.log()).toEqual([])

  await agree(page)
  await signIn.click()
  await said(page, '账号或密码错误')

  await context.setOffline(true)
  await page.getByLabel('密码').fill('demo')
  await signIn.click()
  await said(page, '网络连接失败，请检查会场信号')

  await context.setOffline(false)
  await page.getByLabel('密码').press('Enter')
  await isHome(page)
  // Exactly two entries: the wrong password and the final sign-in. The attempt without network
  // left no trace, so it wasn't kept and sent later.
  expect(await sandbox.log('passwordLogin')).toMatchObject([
    { body: { username: 'admin', password: 'wrong' } },
    { body: { username: 'admin', password: 'demo', clientType: 'APP_PLUS' } },
  ])
  await page.reload()
  await isHome(page)
})

test('a phone number of two accounts signs in to the chosen one', async ({ page, sandbox }) => {
  await page.goto('/#/pages/login/index')
  await agree(page)
  await tab(page, '短信验证')
  await page.getByLabel('手机号').fill('13800000001')
  await press(page, '获取验证码')
  // While the seconds count down, the button that requests a code shows them as its name and can't
  // be pressed.
  await expect(page.getByRole('button', { name: /^\d+s$/ })).toBeDisabled()
  await page.getByLabel('验证码').fill('246810')
  await press(page, '验证码登录')
  await press(page, 'canteen')
  await isHome(page)
  // The number belongs to two accounts, so a second request names the chosen one. Here that is
  // canteen, with the id 3.
  expect(await sandbox.log('selectAccountLogin')).toMatchObject([{ body: { selectUserId: '3' } }])
  expect(await page.evaluate(() => localStorage.getItem('kzn_mobile_user'))).toContain('canteen')
})

test('an invite makes a worker of its conference; expired and full ones are refused', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/invite/join?code=STFOLD00001')
  const code = page.getByLabel('本场邀请码')
  await said(page, '邀请码已过期，无法入组')
  await expect(page.getByRole('button', { name: '邀请码已过期' })).toBeDisabled()
  await code.fill('STFFULL0001')
  // Leaving the field is what starts the check of the code.
  await code.blur()
  await said(page, '邀请码名额已满（剩余 0），无法入组')

  // A late answer about a code that has left the field changes nothing
  await sandbox.set('fault', { path: 'staffInvite/preview', slow: 700 })
  await code.fill('STFOLD00001')
  await code.blur()
  // Makes sure that the delayed check is under way before the code is replaced. Otherwise the
  // delay could fall on the second code, and no late answer would be tested.
  await said(page, '正在核验邀请码信息...')
  await code.fill('STF8K2M4Q7A')
  await code.blur()
  await said(page, '剩余名额 3')
  // As long as the delay, so the answer about the expired code has had time to arrive. The free
  // places must still read 3.
  await page.waitForTimeout(700)
  await said(page, '剩余名额 3')

  await page.getByLabel('您的姓名').fill('王小明')
  await page.getByLabel('手机号').fill('13812345678')
  await page.getByLabel('短信验证码').fill('246810')
  const join = page.getByRole('button', { name: '立即加入工作台' })
  await sandbox.set('fault', { path: 'staffInvite/join', lose: true })
  await join.click()
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // The reply was lost, but the place was taken: 3 has become 2. That is why submitting again now
  // asks first.
  await said(page, '剩余名额 2')
  const again = page.getByRole('alertdialog', { name: '再次提交' }).filter({ hasText: '可能已经加入' })
  // Faults for the same path are used up in the order they were set: first the 429, then the plain
  // refusal, and the third try goes through.
  await sandbox.set('fault', { path: 'staffInvite/join', status: 429, refuse: '访问次数已达上限' })
  await sandbox.set('fault', { path: 'staffInvite/join', refuse: '系统繁忙' })
  for (const answer of ['访问次数已达上限', '系统繁忙', '入组成功']) {
    // The question must come back each time, because a refusal of a later try doesn't settle
    // whether the first one had succeeded.
    await join.click()
    await again.getByRole('button', { name: '仍要提交' }).click()
    await said(page, answer)
  }
  await expect(page).toHaveURL(/pages\/hub\/index\?activityId=1001/)
  expect(await page.evaluate(() => localStorage.getItem('kzn_mobile_user'))).toContain('王小明')
})

test('an invite stands in no address: the history would let whoever has the phone next join by it', async ({
  page,
}) => {
  const addresses: string[] = []
  // The event also fires when only the part after # changes, so it records the moves within the
  // app. It is attached before the first address is opened to miss none.
  page.on('framenavigated', (frame) => addresses.push(frame.url()))
  await page.goto('/#/pages/login/index')
  await agree(page)
  await tab(page, '扫码入组')
  await page.getByLabel('现场邀请码').fill('STF8K2M4Q7A')
  await press(page, '下一步')
  await said(page, /剩余名额 \d/)
  await expect(page).toHaveURL('/#/pages/invite/join')

  await page.goBack()
  await tab(page, '账号密码')
  await signIn(page)
  await press(page, '扫一扫')
  // A scanned invite carries a prefix before the code. It must lead to the same page as the typed
  // code, again without leaving the code in the address.
  await page.getByRole('dialog').getByRole('textbox').fill('KZN_STAFF_INVITE:STF8K2M4Q7A')
  await press(page, '确认核销')
  await said(page, /剩余名额 \d/)
  await expect(page).toHaveURL('/#/pages/invite/join')
  expect(addresses.join()).not.toContain('STF8K2M4Q7A')
})

test('another server than the default one is named to whoever signs in, and set only after a yes', async ({
  page,
  sandbox,
}) => {
  const node = page.getByRole('button', { name: '网络节点' })
  const save = page.getByRole('button', { name: '保存' })
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await node.click()
  await press(page, '默认云端服务')
  await save.click()
  // Saving the default service asks no question, and the button names no host.
  await expect(node).toHaveText('网络节点设置')

  await page.goto('/#/pages/mine/index')
  await press(page, '高级设置')
  await page.getByLabel('自定义服务地址').fill('https://b.example/x')
  await save.click()
  const question = page.getByRole('alertdialog').filter({ hasText: 'b.example' })
  await question.getByRole('button', { name: '取消' }).click()
  // After the question was declined nothing may be stored. Only the second pass, answered with
  // yes, saves.
  await expect(page.getByText('服务地址已保存')).toBeHidden()
  await save.click()
  await question.getByRole('button', { name: '确认更换' }).click()
  await page.goto('/#/pages/login/index')
  await expect(node).toHaveText('网络节点：b.example')
})

test('a console that came over https warns of a server that it can only ask over http', async ({
  page,
  sandbox,
}) => {
  // Answers a made-up https origin with the sandbox's build. The page then believes it came over
  // https, which the warning depends on, without a certificate being needed.
  await page.route('https://console.example/**', async (route) => {
    const url = route.request().url().replace('https://console.example', sandbox.url)
    await route.fulfill({ response: await route.fetch({ url }) })
  })
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await page.goto('https://console.example/#/pages/login/index')
  await press(page, '网络节点')
  await setServer(page, 'http://10.0.0.5')
  await question(page).getByRole('button', { name: '确认更换' }).click() // another window may be signed in
  await said(page, '已保存，但 https 页面无法访问 http 地址')
  await page.unrouteAll({ behavior: 'ignoreErrors' }) // the rest of the build is still on its way
})

test('an update that must be taken shows on the login page, too', async ({ page, sandbox }) => {
  // Set before the page opens, so the version check at the start already finds the demand.
  await sandbox.set('release', { updateMode: 'FORCE' })
  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await expect(page.getByRole('dialog', { name: '版本必须升级' })).toBeVisible()
})

async function signIn(page: Page) {
  // Expects the login page with consent already given, and submits with Enter from the password
  // field.
  await page.getByLabel('账号').fill('admin')
  await page.getByLabel('密码').fill('demo')
  await page.getByLabel('密码').press('Enter')
}

/** On the login page, or in the settings */
async function setServer(page: Page, address: string) {
  await page.getByLabel('自定义服务地址').fill(address)
  await press(page, '保存')
}
/**
 * Tests further up use this constant as well. That works because their bodies run only after the
 * whole module has been read.
 */
const question = (page: Page) => page.getByRole('alertdialog').filter({ hasText: '更换服务器' })

test('what is half-written goes along to a second address of the backend, but to nobody on another one', async ({
  page,
  sandbox,
  second,
}) => {
  const composer = page.getByPlaceholder('问签到进度')
  // Relies on the advanced settings having been opened once before, since it goes straight to the
  // address field.
  async function moveTo(address: string) {
    await press(page, '我的')
    await setServer(page, address)
    await question(page).getByRole('button', { name: '确认更换' }).click()
    await said(page, '服务地址已保存')
  }
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await press(page, '高级设置')
  await press(page, 'AI 助手')
  await composer.fill('明早谁在签到台？')
  // Waiting starts before the move, so the answer can't slip by. It must have arrived before the
  // session is ended below, because by that answer the page recognises the backend under its new
  // address.
  const taken = page.waitForResponse(`${second}/**/auth/context*`)
  await moveTo(second)
  await taken
  await sandbox.set('expire')
  await press(page, 'AI 助手')
  await signIn(page)
  await press(page, 'AI 助手')
  await expect(composer).toHaveValue('明早谁在签到台？')

  await page.waitForTimeout(1500) // a second end within this time counts as the first
  await sandbox.set('expire') // another backend knows nothing of the session, and has a user of the same id
  // The same server under yet another name. With the session ended it can't prove to be the same,
  // so the page has to treat it as a stranger and withhold the draft.
  await moveTo(second.replace('localhost', '127.0.0.1'))
  await signIn(page)
  await press(page, 'AI 助手')
  await expect(composer).toHaveValue('')
})

test('whoever changes the server hears of all scans that would go there', async ({
  page,
  context,
  sandbox,
  second,
}) => {
  const warning = question(page).filter({ hasText: '本机还有 2 条签到待补传，也会发往该服务器。' })
  // Runs at each load, so the sign-in place is already chosen when the page opens.
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  await expect(page.getByText('本台最新核销（20）')).toBeVisible()
  await context.setOffline(true)
  for (const code of ['KZ-05', 'KZ-06']) await scan(page, code)
  await expect(page.locator('.result')).toContainText('当前待补传 2 条')
  await sandbox.set('expire')
  // Once the network is back, the two stored scans would be sent and the queue would empty.
  // Dropping up to 99 attempts keeps them waiting for the warning to count.
  await sandbox.set('fault', { path: 'scanSign', drop: true, times: 99 })
  await context.setOffline(false)
  await turn(page, 'hidden')
  await turn(page, 'visible') // asks who is signed in

  await press(page, '网络节点')
  await setServer(page, second)
  await warning.getByRole('button', { name: '取消' }).click()
  // Capitals, a path and a # part don't make it another server. It is saved straight away, without
  // the warning about the scans.
  await setServer(page, `${sandbox.url.toUpperCase()}/#/pages/login/index`) // the same one
  await said(page, '节点配置已保存')
  await signIn(page)
  await press(page, '我的')
  await press(page, '高级设置')
  await setServer(page, second)
  await expect(warning).toBeVisible()
})

test('a server that was set by mistake locks nobody out; whoever signs in there has to take its update', async ({
  page,
  sandbox,
  second,
}) => {
  const demand = page.getByRole('dialog', { name: '版本必须升级' })
  // Counts the version checks so far. The second address belongs to the same backend, so requests
  // sent there appear in this log as well.
  const asked = async () => (await sandbox.log('version/check')).length
  await page.goto('/#/pages/login/index')
  await agree(page)
  await press(page, '网络节点')
  await setServer(page, second)
  await said(page, '节点配置已保存')
  await sandbox.set('release', { updateMode: 'FORCE' })
  await page.reload()
  // Before signing in, the demand of a server that was set by hand can be put off. The address
  // field must stay within reach, or a wrong address could not be changed back.
  await press(page, '稍后再说')
  await press(page, '网络节点')
  await press(page, '取消')
  const before = await asked()
  await signIn(page)
  await expect(demand).toBeVisible()
  await page.reload()
  await expect(demand).toBeVisible()
  // One check after signing in and one after the reload. The demand shown after each has thus been
  // asked for anew.
  expect((await asked()) - before).toBe(2)
})
