/*
 * Works through an expert's dossier in activity 1001: fee, signature, profile, trips, letter and
 * deletion. A colleague changes the record by direct calls while the page still shows the older
 * state, and each confirmation has to go by the newer one. The rule in these tests is that a value
 * the user left alone follows the server, while one the user typed is kept and the change is told.
 * The sandbox's log shows what was sent, or that nothing was.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, test, type Sandbox } from './walk.ts'

const dossier = (id: number) => `/pkg-stage-academic/guest-dossier/index?activityId=1001&id=${id}`
const CHEN = dossier(40001)
const key = (page: Page, name: string) => page.getByRole('button', { name })
/**
 * Bodies come in the order of the calls and include the colleague's, so the last one is the page's
 * only where the page wrote last.
 */
const bodies = async (sandbox: Sandbox, path: string) =>
  (await sandbox.log(path)).map(({ body }): Record<string, unknown> => body)

test('who has neither signed nor a valid document is not paid', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', dossier(40020))
  await press(page, '标记已打款')
  await said(page, '无法标记已打款')
  await said(page, /该专家未完成劳务费电子签字且身份证AI核验异常待复核，为保障财务合规/)
  await press(page, '确定')
  expect(await sandbox.log('updatePayStatus')).toHaveLength(0)
})

test('a payment goes by what is true now, and is never made twice', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', CHEN)
  await said(page, '**** **** **** 1001')
  const raise = (serviceFee: number) =>
    sandbox.colleague('/activity/activityguest/update', { id: 40001, activityId: '1001', serviceFee })

  // A payment needs the full record as it is now. If that can't be read, the page must not fall
  // back on what it loaded earlier.
  await sandbox.set('fault', { path: 'guest/info', refuse: '系统繁忙' })
  await press(page, '标记已打款')
  await said(page, '专家完整资料加载失败，请稍后重试')
  await said(page, '专家完整资料未加载，部分内容显示为「-」')

  // Raised before the button is pressed, the fee is simply read anew and the question names 3,500.
  // Raised to 4,000 after the question, it makes the answer worthless, because the user agreed to
  // another sum.
  await raise(3500)
  await press(page, '标记已打款')
  await said(page, '确认将「陈一诺」的劳务费（¥3,500.00，银行卡尾号 1001）标记为已打款？')
  await raise(4000)
  await press(page, '确定')
  await said(page, '专家劳务刚有更新，请核对后再操作')
  expect(await sandbox.log('updatePayStatus')).toHaveLength(0)

  await press(page, '现场代填签字')
  await expect(page.getByLabel('劳务金额')).toHaveValue('4000')
  await raise(4500)
  await press(page, '确认现场代填并标记已签字')
  await said(page, /提交收款资料（¥4,000.00）/)
  await press(page, '确定')
  // The amount was not typed by the user, so it moves from 4000 to 4500 with the server. Nothing
  // is submitted, as the question had named 4,000.
  await expect(page.getByLabel('劳务金额')).toHaveValue('4500')
  expect(await sandbox.log('adminFillSign')).toHaveLength(0)
  // Now the amount is the user's own. It is not replaced when the fee becomes 4,600; the page
  // names the new value and leaves the decision to the user.
  await page.getByLabel('劳务金额').fill('5000')
  await raise(4600)
  await press(page, '确认现场代填并标记已签字')
  await press(page, '确定')
  await said(page, '劳务金额已变为「¥4,600.00」，请核对后再保存')
  await press(page, '取消')
  await press(page, '放弃')

  await sandbox.set('fault', { path: 'updatePayStatus', lose: true })
  await press(page, '标记已打款')
  await said(page, /劳务费（¥4,600.00/)
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await said(page, '已打款')
  // Once the page has learnt that the payment went through, the buttons that could change the
  // amount or pay again must be gone.
  await expect(key(page, '调整金额')).toHaveCount(0)
  await expect(key(page, '标记已打款')).toHaveCount(0)
})

test('a talk that is moved in the agenda has its new time on the way back', async ({ page, sandbox }) => {
  const talks = '/place/placeactivitytopicschedule'
  await openAs(page, sandbox, 'admin', CHEN)
  await press(page, '会场日程')
  await expect(page).toHaveURL(/schedule/)
  const { page: found } = await sandbox.colleague(`${talks}/list?activityId=1001&limit=50`)
  const talk = found.list.find(({ name }: { name: string }) => name === '磁共振进展')
  await sandbox.colleague(`${talks}/update`, {
    ...talk,
    startTime: talk.startTime.replace(/ .*/, ' 07:07:00'),
  })
  await press(page, '返回')
  await said(page, /07:07/)
})

test('an edited profile sends what was edited, over what a colleague has changed', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', dossier(40011))
  await press(page, '编辑资料')
  await page.getByLabel('工作单位').fill('松岭大学附属医院')
  await sandbox.colleague('/activity/activityguest/update', { id: 40011, specialMark: '素食' })
  await press(page, '保存基础信息修改')
  await press(page, '确定')
  await said(page, '专家信息已更新')
  await said(page, '素食')
  // toEqual allows nothing beyond the ids and the edited unit. Sending the whole form would have
  // put the old remark back over the colleague's.
  expect((await bodies(sandbox, 'activityguest/update')).at(-1)).toEqual({
    id: '40011',
    activityId: '1001',
    unit: '松岭大学附属医院',
  })
})

test('who may not read the whole record changes the profile and the amount; nobody is paid by it', async ({
  page,
  sandbox,
}) => {
  // Refuses the full record throughout the test, not just once. The amount of 3000 below must
  // therefore come from another request.
  await sandbox.set('fault', { path: 'guest/info', refuse: '没有权限', times: 99 })
  await openAs(page, sandbox, 'admin', CHEN)
  await press(page, '编辑资料')
  await page.getByLabel('工作单位').fill('松岭大学附属医院')
  await press(page, '保存基础信息修改')
  await press(page, '确定')
  await said(page, '专家信息已更新')
  await press(page, '调整金额')
  const amount = page.getByLabel('新劳务费金额')
  await expect(amount).toHaveValue('3000')
  await amount.fill('3200')
  await press(page, '确认更新金额')
  await said(page, '劳务金额已更新')
  await press(page, '标记已打款')
  // A missing right has its own message, unlike the busy server above where trying again may help.
  await said(page, '当前账号无权查看专家完整资料')
  expect(await sandbox.log('updatePayStatus')).toEqual([])
})

test('a ticket fills in the trip that it was chosen for; a lost reply makes no second one', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', dossier(40011))
  const readTicket = async () => {
    await press(page, 'AI 识图')
    await press(page, '从云素材库选择图片')
    await page.getByRole('dialog').last().getByRole('img').first().click()
  }
  await press(page, '+ 识图/录行程')
  // The recognition takes longer than the form stays open. Its result must not land in the next
  // form, which is for another trip.
  await sandbox.set('fault', { path: 'recognizeTripImage', slow: 1500 })
  await readTicket()
  await expect(key(page, '识别中...')).toBeVisible()
  await press(page, '取消')
  await press(page, '放弃')
  await press(page, '+ 识图/录行程')
  // Longer than the delay of 1500, so the late result has arrived by the time the field is
  // checked; without the wait, an empty field would prove nothing.
  await page.waitForTimeout(1800)
  await expect(page.getByLabel('航班号 / 车次')).toHaveValue('')

  await readTicket()
  await expect(page.getByLabel('航班号 / 车次')).toHaveValue('KN1208')
  await sandbox.set('fault', { path: 'guesttrip/save', lose: true })
  await press(page, '保存该行程记录')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '保存')
  // Either wording will do, as the first save did reach the server. What counts is the (1) in the
  // heading: one trip, not two.
  await said(page, /行程已(保存|更新)/)
  await said(page, '2. 往返行程与接送机（1）')
})

test('a colleague’s remark on the same trip is told before it is written over', async ({ page, sandbox }) => {
  const trip = '/activity/activityguesttrip'
  await openAs(page, sandbox, 'admin', CHEN)
  await press(page, '编辑行程')
  await page.getByLabel('行程备注').fill('需接机举牌')
  const { activityGuestTrip: now } = await sandbox.colleague(`${trip}/info/71001`)
  const { result: repeatToken } = await sandbox.colleague('/common/createToken')
  await sandbox.colleague(`${trip}/update`, { ...now, remarks: '同行两人', repeatToken })
  await press(page, '保存行程修改')
  await said(page, '行程备注已变为「同行两人」，请核对后再保存')
  // Once the change has been told, saving again is a decision, and the user's remark replaces the
  // colleague's.
  await press(page, '保存行程修改')
  await said(page, '行程已更新')
  expect((await bodies(sandbox, `${trip}/update`)).at(-1)).toMatchObject({ remarks: '需接机举牌' })
})

test('a letter of their own is uploaded, kept and taken back', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', dossier(40011))
  // The wait has to start before the button is pressed, or the event could pass unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await press(page, '上传专属邀请函 (PDF/图)')
  await (
    await chooser
  ).setFiles({ name: '邀请函.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') })
  await said(page, '已配专属函')
  await press(page, '清除')
  await press(page, '确认清除')
  await said(page, '未上传专属函')
})

test('who only looks after trips sees no fee, and changes nobody', async ({ page, sandbox }) => {
  await sandbox.set('rights', {
    username: 'limited',
    moduleCodes: ['guest_fee'],
    permCodes: ['guest_fee:trip'],
  })
  await openAs(page, sandbox, 'limited', CHEN)
  await said(page, '5. 学术任务与日程（2）')
  await expect(page.getByText('劳务', { exact: false })).toHaveCount(0)
  // Exact names matter here: a part of a name would also match longer ones, and 编辑行程 is meant to
  // stay.
  for (const none of ['编辑资料', '修改', '删除', '快捷配置', '上传替换'])
    await expect(page.getByRole('button', { name: none, exact: true })).toHaveCount(0)
  await expect(key(page, '编辑行程')).toBeVisible()
})

test('a deleted expert leaves the page, and the ledger of fees', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', CHEN)
  await press(page, /^删除$/)
  await said(page, /^以下专家在会议日程中仍有绑定任务/)
  // The expert is paid while the question about deletion is open. The answer is refused, and the
  // next question has to say that the ¥3,000.00 will vanish from the ledger.
  await sandbox.colleague('/activity/activityguest/updatePayStatus', { ids: ['40001'], payStatus: 1 })
  await press(page, '确认永久删除')
  await said(page, '专家劳务刚有更新，请核对后再操作')
  await press(page, /^删除$/)
  await said(page, /^「陈一诺」已打款 ¥3,000.00，删除后劳务台账不再有此记录。/)
  await said(page, /• 陈一诺：/)
  await press(page, '确认永久删除')
  await said(page, '专家已删除')
  await expect(page).toHaveURL(/pages\/home/)
})
