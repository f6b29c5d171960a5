/*
 * Walks an attendee's dossier through refunds, voucher checks, rejections, check-in, notes and
 * profile edits, and compares the page with the requests the sandbox logged. Several tests put a
 * colleague's change or a fault between a question and its confirmation, to show that the page
 * reads the order anew before it acts. The log keeps a colleague's calls beside the page's own, so
 * positions and counts in it depend on who called the path.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const ORDERS = '/activity/activityuserapplyorder'
const dossier = (id: number) => `/pkg-ops-biz/apply/detail?activityId=1001&orderId=${id}`
/**
 * Ids of orders, not of people: order 7001 belongs to person 5001 and order 7005 to person 5005,
 * and profile updates carry the person's id.
 */
const [CHEN, ZHOU, SU, TIAN, NING] = [7001, 7003, 7005, 7040, 7046]
/**
 * Exact, because '驳回' would otherwise also match '确认驳回' and '驳回退款'.
 */
const key = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)

test('a refund goes by what is true now, and the list behind it knows', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/apply/index?activityId=1001')
  await page.getByRole('button', { name: '退款待审 1 笔' }).click()
  await page.getByRole('article').filter({ hasText: '田园慧' }).getByText('1040').click()
  await said(page, '参会人已申请退款，待财务/管理员审核')
  await press(page, '同意退款')
  await expect(page.getByLabel('退款金额')).toHaveValue('640')

  // Both readings are refused once, so the confirmed refund stops before confirmRefund is sent,
  // and the page says that refreshing failed. The next attempt finds the faults spent.
  await sandbox.set('fault', { path: 'attendeeDossier', refuse: '系统繁忙', times: 1 })
  await sandbox.set('fault', { path: 'applyUserInfoAdmin', refuse: '系统繁忙', times: 1 })
  await press(page, '确认原路退款')
  await said(page, '确认为「田园慧」原路退款 ¥640.00？退款后不可撤销！')
  await press(page, '确定')
  await said(page, '报名档案未能完整加载，请稍后重试')
  expect(await sandbox.log('confirmRefund')).toHaveLength(0)
  await said(page, /刷新失败，当前为/)

  await press(page, '确认原路退款')
  // Set only once the question is open. The refund is carried out but its reply is lost, so '已退款'
  // has to come from a fresh reading.
  await sandbox.set('fault', { path: 'confirmRefund', lose: true })
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByRole('dialog')).toBeHidden()
  await said(page, '已退款')
  await page.goBack()
  // The list still filters by pending refunds, so the refunded order has to drop out of it on
  // return.
  await expect(page.getByRole('article').filter({ hasText: '田园慧' })).toHaveCount(0)
})

test('a voucher is sent for somebody; one that is replaced meanwhile is looked at again', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', dossier(NING))
  const voucher = { name: '回单.png', mimeType: 'image/png', buffer: Buffer.from('png') }
  // Registered before the press, since the chooser opens during the click and would be missed
  // afterwards.
  page.once('filechooser', (chooser) => chooser.setFiles(voucher))
  await press(page, '补传凭证')
  await said(page, '转账凭证已上传')
  await press(page, '凭证核验通过')
  await press(page, '确认凭证核验通过')
  await said(page, '确认凭证核验通过「宁见山」（¥800.00）？通过后订单将流转为已付款。')

  const { token } = await sandbox.signIn('admin')
  const body = new FormData()
  body.set('id', String(NING))
  body.set('file', new File(['other'], '新回单.png'))
  // Replaces the voucher from a second client while the question is open. No content type is set,
  // because fetch has to write the multipart boundary itself.
  await fetch(`${sandbox.url}/wx${ORDERS}/uploadCredit`, { method: 'POST', headers: { token }, body })
  await press(page, '确定')
  await said(page, '订单已有变动，请核对后再操作')
  // The question was about the earlier picture, so nothing is approved until staff press and
  // confirm once more.
  expect(await sandbox.log('updateVerifyStatus')).toHaveLength(0)
  await press(page, '确认凭证核验通过')
  await press(page, '确定')
  await said(page, '已审核通过')
  await expect(key(page, '办理退款')).toBeVisible()
})

test('an order is rejected once more, for another reason', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', dossier(ZHOU))
  // The second round meets an order that is already rejected. Waiting for the dialog to close
  // keeps its first click from coming while the first round is unfinished.
  for (const reason of ['回单不清晰', '付款户名不符']) {
    await key(page, '驳回').click()
    await page.getByLabel('驳回原因').fill(reason)
    await press(page, '确认驳回')
    await press(page, '确定')
    await expect(page.getByRole('dialog')).toBeHidden()
  }
  const [first, second] = await sent(sandbox, 'updateVerifyStatus')
  expect([first?.verifyRemark, second?.verifyRemark]).toEqual(['回单不清晰', '付款户名不符'])
})

test('what the AI warns of is not lost while the backend is busy', async ({ page, sandbox }) => {
  // In place before the page opens, so the first reading carries the warning. A reply without data
  // is passed on unchanged, which lets a refusal reach the page as it is.
  await page.route('**/attendeeDossier?*', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    if (reply.data) reply.data.creditAiTask = { matchLevel: 'DUPLICATE' }
    await route.fulfill({ response, json: reply })
  })
  await openAs(page, sandbox, 'admin', dossier(ZHOU))
  await said(page, '凭证重复风险告警（DUPLICATE）')
  await press(page, '凭证核验通过')
  await sandbox.set('fault', { path: 'attendeeDossier', refuse: '系统繁忙' })
  await press(page, '确认凭证核验通过')
  await press(page, '确定')
  await said(page, '报名档案未能完整加载，请稍后重试')
  // The failed reading must not wipe the warning from the open dialog, or the next attempt would
  // be made without it in view.
  await expect(page.getByRole('dialog')).toContainText('凭证重复风险告警（DUPLICATE）')
  expect(await sandbox.log('updateVerifyStatus')).toHaveLength(0)
})

test('somebody without a badge gets in by their code; what the desk empties is gone', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', dossier(CHEN))
  await press(page, '参会码')
  await expect(page.getByRole('button', { name: '陈一诺签到核验码' })).toBeVisible()
  // Takes the digits after the label. The fallbacks turn a missing text or match into an undefined
  // code instead of a destructuring error.
  const [, scanCode] = /核验ID：(\d+)/.exec((await page.getByRole('dialog').textContent()) ?? '') ?? []
  await sandbox.colleague('/activity/activityusersign/scanSign', { activityId: '1001', scanCode })
  await press(page, '关闭')
  await press(page, '刷新')
  await said(page, '已签到')

  await said(page, '需轮椅通道')
  await press(page, '编辑')
  await page.getByLabel('管理员内部备注').fill('')
  await sandbox.colleague(`${ORDERS}/updateRemarks`, { id: CHEN, remarks: '需轮椅通道，家属陪同' })
  await press(page, '保存')
  // The colleague changed the same note after the field was emptied, so the first save only
  // reports that and the second one empties it.
  await said(page, '管理员备注已变为「需轮椅通道，家属陪同」，请核对后再保存')
  await press(page, '保存')
  await said(page, '管理员备注已更新')
  await said(page, '暂无备注')
  await press(page, '改签号')
  await page.getByRole('textbox', { name: '签到序号' }).fill('')
  await press(page, '保存')
  await said(page, '未分配')
  const person = { id: '5001', activityId: '1001' }
  // Both bodies are compared in full: an emptied field travels as an empty string instead of being
  // left out, and nothing but the ids goes with it.
  expect(await sent(sandbox, 'activityuser/update')).toEqual([
    { ...person, remarks: '' },
    { ...person, signNo: '' },
  ])
})

test('an edited profile sends what was edited, answers as they were given', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', dossier(SU))
  await said(page, '素食、清真')
  await press(page, '编辑档案')
  await page.getByLabel('单位').fill('松岭大学附属医院')
  await press(page, '无糖')
  await page.getByLabel('管理员备注').fill('靠过道')
  await sandbox.colleague('/activity/activityuser/update', { id: 5005, email: 'su@songling.example' })
  // The note also goes out in a request of its own. When that one is refused the profile stays
  // saved, and the message has to tell the two apart.
  await sandbox.set('fault', { path: 'updateRemarks', refuse: '系统繁忙' })
  await press(page, '保存档案')
  await said(page, '档案已保存，管理员备注未更新')
  await said(page, 'su@songling.example')
  // Skips the colleague's call, which was logged first. The default keeps the destructuring from
  // throwing if the page sent nothing.
  const [, { applyExtraVos, ...changed } = {}] = await sent(sandbox, 'activityuser/update')
  // The email is not among the fields sent, so the colleague's new one is kept and shown after the
  // save.
  expect(changed).toEqual({
    id: '5005',
    activityId: '1001',
    unit: '松岭大学附属医院',
    remarks: '靠过道',
  })
  // The array must match in length, so three answers go out, and the double one keeps its
  // separator 、.
  expect(applyExtraVos).toMatchObject([
    { fieldKey: 'dinner', value: '参加', selectData: '参加,不参加' },
    { fieldKey: 'diet', value: '素食、清真' },
    { fieldKey: 'certificate' },
  ])
})

test("no link in a guest's answer acts for whoever taps it", async ({ page, sandbox }) => {
  // This is the check-in call itself, given as the second of two comma-separated links. Its button
  // is named sign, after the last part of the path.
  const link = `${sandbox.url}/wx/activity/activityusersign/sign?activityUserId=5001&type=1`
  const value = `https://files.example/a.pdf,${link}`
  const applyExtraVos = [{ fieldKey: 'dinner', finalName: '晚宴', type: 0, value }]
  await sandbox.colleague('/activity/activityuser/update', { id: 5001, activityId: '1001', applyExtraVos })
  await openAs(page, sandbox, 'admin', dossier(CHEN))
  await key(page, 'sign').click()
  // The tap ends in a 401 instead of a check-in. After the refresh the person is still not checked
  // in, and no login form has replaced the dossier.
  await said(page, '下载失败 (HTTP 401)')
  await press(page, '刷新')
  await said(page, '陈一诺')
  await said(page, '未签到')
  await expect(page.getByLabel('账号')).toHaveCount(0)
})

test('what could not be loaded is not called absent; a dossier knows its conference', async ({
  page,
  sandbox,
}) => {
  await sandbox.set('fault', { path: 'attendeeDossier', refuse: '系统繁忙' })
  await openAs(page, sandbox, 'admin', dossier(NING))
  // The dash stands for a count that is not known. The notice that there are no hotel orders may
  // appear only after a reading that worked.
  await said(page, '酒店预订 (–)')
  await expect(page.getByText('暂无关联酒店订单')).toHaveCount(0)
  await press(page, '刷新')
  await said(page, '暂无关联酒店订单')

  // The pay log opens it from another conference
  await page.goto('/#/pages/hub/index?activityId=1002')
  await said(page, '报名')
  // Only the part after # changes, so the document is not reloaded and what it holds of conference
  // 1002 stays. The address names no conference, so the save has to get 1001 from the order.
  await page.goto(`/#/pkg-ops-biz/apply/detail?orderId=${NING}`)
  await said(page, '宁见山')
  await press(page, '同步微信支付')
  await said(page, '已付款')
  await press(page, '编辑档案')
  await page.getByLabel('单位').fill('云杉市中医院')
  await press(page, '保存档案')
  await said(page, '参会人档案已保存')
  expect((await sent(sandbox, 'activityuser/update')).at(-1)).toMatchObject({ activityId: '1001' })
})

test('a batch shows who was refunded meanwhile', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', dossier(TIAN))
  const batch = page.locator('[data-part=batch]')
  await batch.getByRole('button', { name: '展开' }).click()
  const member = batch.getByRole('button', { name: /汪若水/ })
  await member.click()
  await press(page, '办理退款')
  await press(page, '确认原路退款')
  await press(page, '确定')
  await said(page, '已退款')
  await page.goBack()
  // A locator is resolved anew at each use, so this reads the batch as it stands after the return.
  await expect(member).toContainText('已退款')
})

test('who may not refund reads the request, and decides nothing', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'limited', dossier(TIAN))
  await said(page, /原因：临时有手术/)
  // Waits for the loaded page first, because the zero counts that follow would also hold on an
  // empty one.
  await expect(key(page, '刷新状态')).toBeVisible()
  for (const name of ['同意退款', '驳回退款', '快捷签到']) await expect(key(page, name)).toHaveCount(0)
  await page.getByRole('button', { name: '展开' }).first().click()
  await said(page, '郁北辰')
  await expect(key(page, '同批次批量退款')).toHaveCount(0)
})

test('whoever pays at the desk is found at the door', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', dossier(NING))
  await press(page, '更多')
  await press(page, /线下强制标记已付/)
  await page.getByLabel('强制收款核实说明').fill('现金已收')
  await press(page, '确认强制标记已付')
  await press(page, '确定')
  await said(page, '现场支付')

  await page.goto('/#/pkg-onsite/sign-center/index?activityId=1001')
  await tab(page, '人工快搜补签')
  // The name is typed with a space inside it and still has to find the person, who has paid but is
  // not checked in.
  await page.getByPlaceholder('输入姓名').fill('宁 见山')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: '宁见山' })).toContainText('未签到')
})
