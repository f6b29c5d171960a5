/*
 * Puts unsaved input at risk on many pages and checks that it is kept, or that the user is asked
 * before it goes. The page acts as the user, while the sandbox loses replies, expires the session,
 * offers updates or writes as a colleague. A test usually fills a field, disturbs it, then checks
 * the question shown and the value left. The longest one fills the `drafts` table from first to
 * last and unwinds it from last to first, so it relies on browser history matching the table's
 * order.
 */
import { expect, openAs, press, said, test } from './walk.ts'

const unsure = '网络中断，结果未确认，请核对后再操作'

test('a half-written meal is not lost beside its sheet; a lost reply makes no second one', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/meal-ticket/index?activityId=1001&tab=rules')
  await press(page, '新建餐次')
  await page.getByLabel('餐票名称').fill('志愿者夜宵')
  // The corner is clicked because a click defaults to the middle of the mask, where the sheet may
  // lie on top.
  await page.locator('.mask').click({ position: { x: 20, y: 20 } })
  await said(page, '放弃未保存的餐次')
  await press(page, '继续填写')

  await sandbox.set('fault', { path: 'mealticket/save', lose: true })
  await press(page, '仅保存')
  await said(page, unsure)
  // The place changes between the two tries, so the retry must both find the meal stored by the
  // first request and carry the new value into it. A plain second save would leave two cards, and
  // skipping the retry would lose 'B1 食堂'.
  await page.getByLabel('用餐地点', { exact: true }).fill('B1 食堂')
  await press(page, '仅保存')
  await expect(page.getByRole('dialog')).toBeHidden()
  const meal = page.getByRole('article').filter({ hasText: '志愿者夜宵' })
  await expect(meal).toHaveCount(1)
  await expect(meal).toContainText('B1 食堂')
})

test('a geofence keeps the radius that was typed when its reply is lost, and when somebody presses back', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001&tab=config')
  await press(page, '500m')
  await sandbox.set('fault', { path: 'saveLocationConfig', drop: true })
  await press(page, '保存定位打卡设置')
  await said(page, unsure)
  await expect(page.getByRole('button', { name: '500m' })).toHaveAttribute('aria-pressed', 'true')

  await press(page, '返回')
  await said(page, '放弃未保存的围栏设置')
  await press(page, '继续填写')
  // The key on the page and the browser's own back are separate ways out, so both are tried. Going
  // back twice shows that the guard still holds after it was once answered with 继续填写.
  await page.goBack()
  await press(page, '继续填写')
  await page.goBack()
  await press(page, '放弃')
  await expect(page.getByRole('heading', { name: '会务大厅' })).toBeVisible()
})

test('two people change one badge rule: both changes are there', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=1001')
  await press(page, '规则')
  const rule = page.getByRole('dialog').getByRole('article').first()
  await rule.getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('规则名称').fill('改名后的规则')
  const rules = '/activity/activitybadgeprintrule'
  const { page: found } = await sandbox.colleague(`${rules}/list?activityId=1001`)
  // The colleague writes after the form was opened, so the form still holds the old priority.
  // Sending it back whole would undo the 7; the save has to bring the new name alone into the
  // present record.
  await sandbox.colleague(`${rules}/update`, { ...found.list[0], priority: 7 })
  await press(page, '保存修改')
  await expect(rule).toContainText('改名后的规则')
  await expect(rule).toContainText('P7')
})

/** `aside`: the sheet that holds it keeps it, and the page asks. `closes`: the sheet asks, and the page stays. */
const drafts = [
  { path: 'pkg-logistics/hotel/create-order', field: '入住人姓名', asks: '放弃未提交的订单' },
  {
    path: 'pkg-logistics/seat/index',
    keys: ['导入名单'],
    field: '粘贴名单文本',
    asks: '放弃未导入的名单',
    closes: true,
  },
  {
    path: 'pkg-logistics/shuttle/index',
    tab: /^拼车建议/,
    keys: [/^一键按此组派车/],
    field: /备注/,
    asks: '放弃未提交的派车单',
    aside: true,
  },
  { path: 'pkg-ops-biz/messages/index', tab: '发短信', field: '接收人手机号', asks: '放弃已填写的接收人' },
  {
    path: 'pkg-stage-academic/schedule/ai-import',
    tab: '粘贴文本',
    field: '议程文字',
    asks: '放弃未识别的素材',
  },
  { path: 'pkg-media/live-stream/index', field: '发言', asks: '放弃未发送的发言' },
  {
    path: 'pkg-stage-academic/paper/index',
    keys: ['发邮件'],
    field: /^发件署名/,
    asks: '放弃未发送的邮件',
    closes: true,
  },
  {
    path: 'pkg-onsite/staff-role/index',
    keys: ['手机号直加'],
    field: '手机号列表',
    asks: '放弃未添加的人员',
    aside: true,
  },
  {
    path: 'pkg-onsite/exception-event/index',
    keys: ['上报异常'],
    field: '异常标题',
    asks: '放弃未保存的工单',
    aside: true,
  },
]

test('what was typed on any page outlasts a new sign-in, and no key drops it unasked', async ({
  page,
  sandbox,
}) => {
  // Many pages are opened in one session, so the filter keeps to the field in front should an
  // earlier page still be in the DOM.
  const field = (name: string | RegExp) => page.getByRole('textbox', { name }).filter({ visible: true })
  await openAs(page, sandbox, 'admin', '/pages/hub/index?activityId=1001')
  for (const draft of drafts) {
    // From one draft to the next the address differs in its hash alone, so the browser loads no
    // new document and the earlier drafts can stay in memory.
    await page.goto(`/#/${draft.path}?activityId=1001`)
    if (draft.tab) await page.getByRole('tab', { name: draft.tab }).filter({ visible: true }).click()
    for (const key of draft.keys ?? []) await press(page, key)
    await field(draft.field).fill('13911112222')
  }
  // The last entry of `drafts` leaves the incident sheet open, and its submit keys send the
  // request that meets the expired session. With another entry at the end there would be no such
  // key to press.
  await sandbox.set('expire')
  await press(page, '提交工单')
  await press(page, '确认提交')
  await page.getByLabel('账号').fill('admin')
  await page.getByLabel('密码').fill('demo')
  await page.getByLabel('密码').press('Enter')
  // History is a stack, so the page filled last comes up first. `toReversed` returns a copy and
  // leaves the table as it was.
  for (const draft of drafts.toReversed()) {
    await expect(field(draft.field)).toHaveValue('13911112222')
    await page.goBack()
    // With `aside` the first step back closes the sheet and the second brings the question. With
    // `closes` the first step brings the question, and one more after 放弃 leaves the page. Other
    // entries need a single step.
    if (draft.aside) await page.goBack()
    await said(page, draft.asks)
    await press(page, '放弃')
    if (draft.closes) await page.goBack()
  }
  await expect(page.getByRole('heading', { name: '会议总控' })).toBeVisible()
})

test('an input method writes all once, and the Enter that ends its word moves nothing on', async ({
  page,
  sandbox,
}) => {
  const client = await page.context().newCDPSession(page)
  // `fill` would commit the text at once. This protocol call leaves it as an unfinished
  // composition with the caret at its end, as an input method does.
  const compose = (text: string) =>
    client.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  // Safari sends this keydown after the composition has ended, so `isComposing` is already false
  // and keyCode 229 is the remaining sign that the Enter belongs to the input method.
  const safariEnter = { key: 'Enter', keyCode: 229 }

  await openAs(page, sandbox, 'admin', '/pages/login/index')
  await page.getByLabel('账号').focus()
  await page.getByLabel('账号').dispatchEvent('keydown', safariEnter)
  await expect(page.getByLabel('账号')).toBeFocused()

  await page.goto('/#/pkg-stage-academic/schedule/ai-import?activityId=1001')
  await press(page, '新建会场')
  const hall = page.getByRole('alertdialog').getByRole('textbox')
  await hall.fill('VIP')
  await hall.dispatchEvent('keydown', safariEnter)
  await expect(hall).toBeVisible()
  await press(page, '取消')

  await page.goto('/#/pkg-onsite/meal-ticket/index?activityId=1001&tab=rules')
  await press(page, '新建餐次')
  const price = page.getByLabel('餐标单价')
  await price.fill('')
  // Full-width text must stay untouched while it is being composed, since rewriting the value
  // would break the composition. Once `insertText` commits it, '１２．５' becomes '12.5'.
  for (const text of ['１', '１２', '１２．', '１２．５']) await compose(text)
  await expect(price).toHaveValue('１２．５')
  await client.send('Input.insertText', { text: '１２．５' })
  await expect(price).toHaveValue('12.5')

  await page.goto('/#/pkg-onsite/sign-center/index?activityId=1001')
  await press(page, '主会场')
  await page.getByPlaceholder('扫码枪直扫').focus()
  await compose('KZ-30')
  await expect(page.getByRole('button', { name: '核销', exact: true })).toBeEnabled()

  await page.goto('/#/pkg-ops-biz/microsite/cms-editor?activityId=1001')
  await press(page, '图文内容')
  const text = page.locator('.ql-editor')
  // The editor's hint is drawn by `::before`, which no text locator finds. Its computed content
  // starts with a quote while the hint shows and is `none` once it is gone.
  const hint = () => text.evaluate((editor) => getComputedStyle(editor, '::before').content)
  await text.click()
  expect(await hint()).toMatch(/^"./)
  await compose('ni')
  expect(await hint()).toBe('none')
})

test('the keyboard leaves the page once something is looked for', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-onsite/badge-center/index?activityId=1001')
  const search = page.getByRole('search').getByRole('textbox')
  await search.fill('陈')
  await search.press('Enter')
  await expect(search).not.toBeFocused()
})

test('an update waits for what is half-written, or asks before it drops it', async ({ page, sandbox }) => {
  const title = page.getByLabel('餐票名称')
  const refresh = page.getByRole('button', { name: '立即刷新体验' })
  async function beginMeal(updateMode: string) {
    await sandbox.set('release', { updateMode })
    await sandbox.set('fault', { path: 'version/check', slow: 2000 })
    // The wait is set up before the page opens so that the reply can't slip past it. The 2000 ms
    // delay gives time to begin the meal before the update is offered.
    const offered = page.waitForResponse(/version\/check/)
    await openAs(page, sandbox, 'admin', '/pkg-onsite/meal-ticket/index?activityId=1001&tab=rules')
    await press(page, '新建餐次')
    await title.fill('志愿者夜宵')
    await offered
  }
  await beginMeal('PROMPT')
  await refresh.click()
  await said(page, '已填写或勾选的内容还没有保存')
  await press(page, '继续填写')
  await expect(refresh).toBeHidden()
  await expect(title).toHaveValue('志愿者夜宵')

  // Storage is cleared while the app's origin is still loaded, because about:blank has no access
  // to it. Leaving the page then makes the second run start from a new document.
  await page.evaluate(() => localStorage.clear())
  await page.goto('about:blank')
  await beginMeal('FORCE')
  // `toBeHidden` passes at once when nothing is there yet, so the pause gives a wrongly timed
  // refresh key the chance to appear.
  await page.waitForTimeout(300)
  await expect(refresh).toBeHidden()
  await press(page, '仅保存')
  await expect(refresh).toBeVisible()
})
