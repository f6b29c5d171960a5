/*
 * Works through the application list of a conference: voucher review, refunds, payment sync, sign
 * numbers, delegation members and invitation codes. A typical path opens a question, lets a
 * colleague or a fault change the situation, confirms, and then checks the message, the figures
 * and the logged requests. The figures in a test build on the steps before it, so moving a step
 * changes the numbers expected later.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const APPLY = '/pkg-ops-biz/apply/index?activityId=1001'
const ORDERS = '/activity/activityuserapplyorder'
const MEMBERS = '/activity/activityteammember'
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
/**
 * Checks the figures from the left, so a call may give just the first few: figures(page, 49, 43)
 * looks at total and paid only.
 */
const figures = async (page: Page, ...wanted: number[]) => {
  const names = ['总报名', '已付款', '待审核', '待付款']
  for (const [n, figure] of wanted.entries())
    await expect(page.getByRole('button', { name: `${figure} ${names[n]}` })).toBeVisible()
}
const sent = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)
/** Storage that signs its links: the same voucher has another address at each read. */
async function signVouchers(page: Page) {
  let reads = 0
  await page.route(`**${ORDERS}/list?*`, async (route) => {
    const response = await route.fetch()
    // The replacement is built once per reply, so vouchers end in ?sign=1 at the first reading and
    // ?sign=2 at the second. Comparing whole addresses would take an untouched voucher for a
    // replaced one.
    const body = (await response.text()).replace(/("credit":"http[^"]+)/g, `$1?sign=${++reads}`)
    await route.fulfill({ response, body })
  })
}

test('a voucher is approved as it is now, and the door lets its owner in', async ({ page, sandbox }) => {
  // A function, so that the same scan can be tried twice: refused as unpaid before the approval,
  // accepted after it.
  const enter = () =>
    sandbox.colleague('/activity/activityusersign/scanSign', { activityId: '1001', scanCode: 'KZ-03' })
  await expect(enter()).rejects.toThrow('该报名尚未付款')
  await signVouchers(page)
  await openAs(page, sandbox, 'admin', APPLY)
  await figures(page, 49, 43, 3, 3)
  await said(page, '¥25,040.00')
  await page.getByRole('button', { name: '3 待审核' }).click()
  await card(page, '周可心').getByRole('button', { name: '凭证核验通过' }).click()
  await expect(page.getByRole('img', { name: '转账凭证' })).toBeVisible()

  // The approval depends on a fresh reading of the list. When that is refused, the status update
  // must not go out.
  await sandbox.set('fault', { path: `${ORDERS}/list`, refuse: '系统繁忙' })
  await press(page, '确认凭证核验通过')
  await said(page, '确认凭证核验通过「周可心」（¥400.00）？通过后订单将标记为已付款。')
  await press(page, '确定')
  await said(page, '系统繁忙')
  expect(await sandbox.log('updateVerifyStatus')).toHaveLength(0)

  await press(page, '确认凭证核验通过')
  await press(page, '确定')
  await said(page, '已审核通过')
  // One approval moves three figures: paid from 43 to 44, to review from 3 to 2 and to pay from 3
  // to 2. The order had counted in both waiting groups.
  await figures(page, 49, 44, 2, 2)
  await enter()

  // Whoever is faster is heard
  await card(page, '沈嘉禾').getByRole('button', { name: '驳回' }).click()
  await press(page, '确认驳回')
  await said(page, '请填写驳回原因')
  await page.getByLabel('驳回原因').fill('单位不符')
  // Approves the same order while the reason is being written, so the rejection has to stop.
  // Afterwards only the review figure falls, from 2 to 1; paid stays at 44.
  await sandbox.colleague(`${ORDERS}/updateVerifyStatus`, { id: 7044, verifyStatus: 1 })
  await press(page, '确认驳回')
  await press(page, '确定')
  await said(page, '订单状态已变为「审核通过」，请核对后再操作')
  await expect(page.getByRole('dialog')).toBeHidden()
  await figures(page, 49, 44, 1, 2)

  await card(page, '阮清禾').getByRole('button', { name: '凭证核验通过' }).click()
  await said(page, 'AI 检测到流水号 2026041600387 疑似与其他订单重复提交，请谨慎核验！')
})

test('money goes back once, as much as was paid, to those who were named', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', APPLY)
  await page.getByRole('button', { name: '退款待审 1 笔' }).click()
  await card(page, '田园慧').getByRole('button', { name: '同意退款' }).click()
  const amount = page.getByLabel('退款金额')
  await expect(amount).toHaveValue('640')
  // One cent more than the 640.00 paid is refused. So is 0.004 below, which comes to 0.00 in whole
  // cents.
  await amount.fill('640.01')
  await press(page, '确认原路退款')
  await said(page, '退款金额不能超过实付 ¥640.00')
  await amount.fill('0.004')
  await press(page, '确认原路退款')
  await said(page, '请输入有效的退款金额')
  await press(page, '取消')
  // Closing the form after an amount was typed asks once more, hence the second press.
  await press(page, '放弃')

  await tab(page, '全部')
  await page.getByRole('search').getByRole('textbox').fill('万里云')
  await press(page, '查询')
  await expect(page.getByRole('article')).toHaveCount(1)
  const refundBatch = async () => {
    await card(page, '万里云').getByRole('button', { name: '更多' }).click()
    await press(page, '整批退')
    await press(page, '确认原路退款')
  }
  await refundBatch()
  await said(page, '共 4 人：「田园慧、汪若水、段青峰、万里云」，合计 ¥2,640.00')
  // The rejected request leaves its order paid, so that one stays in the batch. The refund takes
  // 800 out, which leaves 2,640 − 800 = 1,840 for three people.
  const decisions = [
    ['rejectRefund', { id: 7040, rejectReason: '已过期限' }],
    ['confirmRefund', { id: 7038, refundAmount: '800' }],
  ] as const
  // In each round a colleague outdates the open question, so confirming it sends no refund and the
  // last press asks anew. The loop therefore ends with a current question open, which the steps
  // after it rely on.
  for (const [decision, about] of decisions) {
    await sandbox.colleague(`${ORDERS}/${decision}`, about)
    await press(page, '确定')
    await said(page, '订单已有变动，请核对后再操作')
    await press(page, '确认原路退款')
  }
  expect(await sandbox.log('confirmBatchRefund')).toHaveLength(0)
  await said(page, '共 3 人：「田园慧、汪若水、万里云」，合计 ¥1,840.00')
  await sandbox.set('fault', { path: 'confirmBatchRefund', lose: true })
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(card(page, '万里云')).toContainText('已退款')
  // The 25,040 seen in the voucher test, less 800 refunded by the colleague and 1,840 by the
  // batch.
  await said(page, '¥22,400.00')
})

test('what a colleague refunds while the question stands is not refunded again', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', APPLY)
  await page.getByRole('button', { name: '退款待审 1 笔' }).click()
  await card(page, '田园慧').getByRole('button', { name: '同意退款' }).click()
  await press(page, '确认原路退款')
  await said(page, '确认为「田园慧」原路退款 ¥640.00？')
  // Refunds only 240 of the 640, yet the order then counts as refunded. The log must hold this
  // call alone.
  await sandbox.colleague(`${ORDERS}/confirmRefund`, { id: 7040, refundAmount: '240' })
  await press(page, '确定')
  await said(page, '订单状态已变为「已退款」，请核对后再操作')
  expect(await sent(sandbox, 'confirmRefund')).toMatchObject([{ refundAmount: '240' }])
})

test('a refund that may be under way is asked about as such, on the next page too', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', APPLY)
  await card(page, '赵世杰').getByRole('button', { name: '更多' }).click()
  await press(page, /^退款$/)
  await page.getByLabel('退款金额').fill('111.115')
  await press(page, '确认原路退款')
  // The amount is rounded to cents before it is shown and sent: 111.115 becomes 111.12 in both the
  // question and the request.
  await said(page, '确认为「赵世杰」原路退款 ¥111.12？')
  await sandbox.set('fault', { path: 'confirmRefund', drop: true })
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByRole('dialog')).toBeHidden()
  // Moves from the list to the dossier. The doubt about the earlier refund has to follow the order
  // there, since the form now proposes the full 400.
  await card(page, '赵世杰').getByText('赵世杰').click()
  await press(page, '办理退款')
  await press(page, '确认原路退款')
  await said(page, '上次退款结果未确认，可能仍在办理。确认为「赵世杰」原路退款 ¥400.00？')
  expect(await sent(sandbox, 'confirmRefund')).toMatchObject([{ refundAmount: '111.12' }])
})

test('a lost payment is found, and its owner gets the next sign number', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', APPLY)
  await figures(page, 49, 43)
  await press(page, '同步支付')
  await said(page, '同步完成：成功 1 / 共 1')
  await figures(page, 49, 44)
  await press(page, '工具')
  await press(page, '批量生成签到序号')
  await press(page, '生成预览')
  // Of the 44 paid orders 43 already have a number, so only the one just found is written.
  await said(page, '匹配 44 · 写入 1 · 跳过 43')

  // A trial counts for its own settings only, also while it's under way
  await press(page, '全部重排覆盖')
  await expect(page.getByText('服务端预演结果')).toBeHidden()
  // The delay leaves time to switch the mode back while the overwrite trial is running. The
  // preview button becoming enabled marks its end, and the run that follows writes 1 and skips 43,
  // as the mode now selected requires.
  await sandbox.set('fault', { path: 'batchGenerateSignNo', slow: 800 })
  await press(page, '生成预览')
  await press(page, '仅补空白（续编）')
  await expect(page.getByRole('button', { name: '生成预览' })).toBeEnabled()
  await expect(page.getByRole('button', { name: '确认批量生成' })).toBeVisible()

  await press(page, '确认批量生成')
  await press(page, '确定')
  await said(page, '已生成 1 条序号（跳过 43）')
  await expect(card(page, '宁见山')).toContainText('#1046')
})

test('members of delegations are verified together; a new one is there once', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${APPLY}&tab=teams`)
  await tab(page, '未核验')
  await expect(card(page, '许文博')).toBeHidden()
  for (const name of ['程以安', '江晚晴', '白予墨']) await card(page, name).getByRole('checkbox').check()
  await press(page, '批量核验')
  const corrected = { name: '程亦安', duties: '领队' }
  // Corrects a member after the selection was made. Verifying saves the details together with the
  // mark, so it has to send the corrected name, or the old one would come back.
  await sandbox.colleague(`${MEMBERS}/saveOrUpdate`, { id: 62_014, ...corrected })
  await sandbox.set('fault', { path: 'saveOrUpdate', refuse: '成员正在被编辑' })
  await press(page, '确定')
  await said(page, '成功核验 2 人，失败 1 人')
  // Only the member that was refused stays ticked, so a repeat would not touch the two already
  // verified.
  await said(page, '已选 1 人')
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(1)
  // The colleague's call is in the log too, but without number and mark, so only a save by the
  // page can match.
  expect(await sent(sandbox, 'saveOrUpdate')).toContainEqual(
    expect.objectContaining({ ...corrected, number: 'A014', isQueried: 1 }),
  )
  await press(page, '清空')

  await tab(page, '全部成员')
  // Somebody else with the same name and no number, so the name alone cannot tell whether the new
  // member was really added.
  const namesake = {
    activityId: '1001',
    name: '卫明川',
    number: '',
    team: '青禾代表团',
    unit: '青禾县中医院',
  }
  await sandbox.colleague(`${MEMBERS}/saveOrUpdate`, namesake)
  await press(page, '补录核验')
  await page.getByPlaceholder('请输入成员姓名').fill('卫明川')
  for (const fault of [{ drop: true }, { lose: true }]) {
    await sandbox.set('fault', { path: 'teammember/checkin', ...fault })
    await press(page, '确认补录核验')
    // Waits until the request has been logged before the next fault is set, so that each fault
    // meets its own attempt: one call after the first round, two after the second.
    await expect.poll(async () => (await sandbox.log('teammember/checkin')).length).toBe(fault.lose ? 2 : 1)
  }
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await page.getByLabel('成员编号').fill('A046')
  await press(page, '确认补录核验')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByRole('tab', { name: '团组成员 (47)' })).toBeVisible()
  // The array also fixes the number of cards at two, the new member and the namesake, so the
  // repeated sending added no third.
  await expect(card(page, '卫明川')).toContainText(['A046', '青禾县中医院'])
})

test('codes are made for the channel that was asked about', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${APPLY}&tab=codes`)
  await expect(page.getByRole('button', { name: '特邀嘉宾' })).toHaveAttribute('aria-pressed', 'true')
  await said(page, '共 126 个 · 未使用 120 · 已使用 6')
  await press(page, '基层代表')
  await said(page, '当前筛选条件下暂无邀请码')
  await press(page, '生成 10 个')
  await press(page, '确定')
  await said(page, '已批量生成 10 个邀请码')
  // A single request, for the channel selected now and not for the one that was preselected on
  // opening.
  expect(await sent(sandbox, 'batchGenerate')).toEqual([{ channelId: '12', count: 10 }])
  await said(page, '共 10 个 · 未使用 10 · 已使用 0')
})

test('who has no right to refund reads of the request, and decides nothing', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'limited', APPLY)
  await page.getByRole('button', { name: '退款待审 1 笔' }).click()
  const request = card(page, '田园慧')
  await expect(request).toContainText('退款申请：临时有手术')
  // The array form demands exactly one button, so neither decision on the refund is offered on the
  // card.
  await expect(request.getByRole('button')).toHaveText(['更多'])
  await request.getByRole('button').click()
  await said(page, '查看完整档案')
  // Checked after another menu entry has appeared, since toBeHidden would also pass while the menu
  // is still closed.
  await expect(page.getByRole('button', { name: '整批退' })).toBeHidden()
})
