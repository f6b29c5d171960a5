/*
 * These tests register guests on their behalf, one at a time or as a pasted delegation, and check
 * what staff are asked before an order goes out. The usual path is to open the form, fill it in,
 * press submit, read the question and confirm; the sandbox log and the number of registrations
 * then show what was stored. Between two of those steps a colleague or the clock changes the
 * price, or a reply fails. The question must reflect the state at that moment, and typed data has
 * to survive until it is submitted or given up.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test, type Sandbox } from './walk.ts'

const address = '/pkg-activity-setup/proxy-apply/index?activityId=1001'
/**
 * Names the endpoint in calls, faults and log queries alike. `createBatchOrderAdmin` doesn't
 * contain this text, so batches stay out of the count.
 */
const CREATE = 'createOrderAdmin'
/**
 * One row is enough, as the total comes with the paging data. The tests below start from 49
 * registrations, so a single new one makes 50.
 */
const registered = async (sandbox: Sandbox) =>
  (await sandbox.colleague('/activity/activityuserapplyorder/list?activityId=1001&limit=1')).page.totalCount

const fill = async (page: Page, name: string, mobile: string) => {
  await page.getByLabel('姓名').fill(name)
  await page.getByLabel('手机号').fill(mobile)
}
/**
 * Gives the two answers that the tests on the default channel choose before they submit. Without
 * the hospital level the form refuses.
 */
const answer = async (page: Page) => {
  await press(page, '三级')
  await press(page, '不参加')
}

test('somebody is registered at the price on screen, and the next one pays the next price', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  await said(page, '当前生效价：¥800.00')
  await press(page, /确认提交单人/)
  await said(page, '请输入参会人姓名')
  // The country code and the spaces must be gone by the time the question appears, which shows
  // 13912340001.
  await fill(page, '程望舒', '+86 139 1234 0001')
  await press(page, /确认提交单人/)
  await said(page, '请填写或选择「医院等级」')
  await answer(page)

  // A channel changed on another page takes nothing away
  await press(page, '通道配置')
  await press(page, '校准人数')
  await press(page, '返回')
  await expect(page.getByLabel('姓名')).toHaveValue('程望舒')

  await press(page, /确认提交单人/)
  await said(page, '参会人：程望舒（13912340001）')
  // The channel changes while the question is already open. This order still goes out at the
  // confirmed ¥800, and the form for the next guest must pick up the new invoice rule.
  await sandbox.colleague('/apply/applyactivitychannelconfig/update', { id: 11, isInvoiceRequired: 1 })
  await press(page, '确定')
  await said(page, '已为「程望舒」生成报名订单')
  // The order just made took the last place at ¥800, so the following tier applies from now on.
  await said(page, '当前生效价：¥1,000.00')
  await said(page, '正式代表 (¥1,000.00·现场价)')
  await expect(page.getByRole('switch', { name: '需要开票' })).toBeChecked()
  expect(await registered(sandbox)).toBe(50)
  const [sent] = await sandbox.log(CREATE)
  expect(sent).toMatchObject({
    body: {
      payAmount: 800,
      hospitalLevel: '三级',
      mobile: '13912340001',
      applyActivityChannelConfigId: '11',
    },
  })
  await press(page, '查看订单详情')
  await said(page, '程望舒')
})

test('the question has the price of now, and the invoice that is still filled in', async ({
  page,
  sandbox,
}) => {
  // The clock is replaced before the page opens, so the app's timers and dates follow it from the
  // start.
  await page.clock.install()
  // The Swedish locale writes dates as `2030-01-31 09:30:00`, which gives a local time without a
  // zone. The early tier ends ten minutes from now.
  const soon = new Date(Date.now() + 600_000).toLocaleString('sv')
  const priceTiers = [
    { name: '早鸟价', price: 100, endTime: soon },
    { name: '现场价', price: 900 },
  ]
  const channel = { id: 12, priceMode: 1, priceTiers }
  await sandbox.colleague('/apply/applyactivitychannelconfig/update', channel)
  await openAs(page, sandbox, 'admin', `${address}&channelId=12`)
  const fillAll = async (name: string, mobile: string) => {
    await fill(page, name, mobile)
    await page.getByLabel('工作单位').fill('临江医院')
    await page.getByLabel('县区').fill('临江')
  }
  await fillAll('程望舒', '13912340001')
  await page.getByRole('switch', { name: '需要开票' }).click()
  await page.getByLabel('发票抬头').fill('临江医院')
  await page.getByLabel('纳税人识别号').fill('123301003345678')
  await press(page, /确认提交单人代客报名（¥100.00）/)
  await press(page, '确定')
  await said(page, '已为「程望舒」生成报名订单')
  // The invoice fields aren't filled in for this guest. They still hold the previous guest's data,
  // and the question has to show it.
  await fillAll('林一舟', '13912340002')
  // 700 seconds pass the end of the early tier at 600, so the price turns from ¥100 to ¥900 while
  // the form lies open.
  await page.clock.fastForward(700_000)
  await press(page, /确认提交单人/)
  await said(page, /金额：¥900.00（已付款）\s*开票：临江医院/)
})

test('a colleague takes the last place at this price; a discount is no secret to the next guest', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', address)
  await said(page, '当前生效价：¥800.00')
  const order = { activityId: '1001', applyActivityChannelConfigId: 11, payAmount: 800, status: 1 }
  const guest = { contact: '林一舟', mobile: '13912340002' }
  // This takes the last ¥800 place while the page still shows that price.
  await sandbox.colleague(`/activity/activityuserapplyorder/${CREATE}`, { ...order, ...guest })
  await fill(page, '程望舒', '13912340001')
  await answer(page)
  // Without `times` the fault hits one request. The first question can't refresh the price, so it
  // keeps ¥800 and says that this may be out of date; the second one reads ¥1,000.
  await sandbox.set('fault', { path: 'findByActivity', refuse: '系统繁忙' })
  await press(page, /确认提交单人/)
  await said(page, /金额：¥800.00（已付款）\s*票价加载失败，可能已有变动/)
  await press(page, '取消')
  await press(page, /确认提交单人/)
  await said(page, /金额：¥1,000.00（已付款）\s*票价刚有变动，原为 ¥800.00\s*确认提交录单？/)
  await press(page, '取消')

  await page.getByLabel('订单金额').fill('500')
  await press(page, /确认提交单人/)
  await press(page, '确定')
  await said(page, '已为「程望舒」生成报名订单')
  // The amount of ¥500 stays in its field after the order. The next question must say that it
  // differs from the ticket price, or a discount meant for one guest would pass unseen to another.
  await fill(page, '许知行', '13912340003')
  await answer(page)
  // Switches the channel from tiers to one price of ¥600. The page last knew ¥1,000, so the
  // question has to name both the gap and the change.
  await sandbox.colleague('/apply/applyactivitychannelconfig/update', { id: 11, priceMode: 0, price: 600 })
  await press(page, /确认提交单人/)
  await said(page, /金额：¥500.00（已付款）\s*与票价 ¥600.00 不同\s*票价刚有变动，原为 ¥1,000.00/)
})

test('after a lost reply staff are told that it may be there', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${address}&channelId=13`)
  await said(page, '免费 (¥0.00)')
  await fill(page, '程望舒', '13912340001')
  await sandbox.set('fault', { path: CREATE, lose: true })
  await press(page, /确认提交单人/)
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(page.getByLabel('姓名')).toHaveValue('程望舒')
  await press(page, /确认提交单人/)
  await said(page, '上次提交结果未确认，可能已经录入。')
  await press(page, '取消')
  // The order was stored although its reply was lost, and the cancelled second attempt added
  // nothing.
  expect(await registered(sandbox)).toBe(50)

  await press(page, '返回')
  await said(page, '已填写的内容还没有提交。')
})

test('a voucher stays with the person whose payment it proves', async ({ page, sandbox }) => {
  const voucher = { name: '回单.png', mimeType: 'image/png', buffer: Buffer.from('png') }
  // Answers whichever chooser opens, so pressing the button is enough to pick the voucher each
  // time.
  page.on('filechooser', (chooser) => void chooser.setFiles(voucher))
  // A cheap phone takes a while to make it smaller
  await page.addInitScript(() => {
    // Shrinking the picture takes a second and then fails. The upload has to go ahead all the
    // same.
    window.createImageBitmap = () => new Promise((_, fail) => setTimeout(fail, 1000))
  })
  await openAs(page, sandbox, 'admin', `${address}&channelId=13`)
  await said(page, '免费 (¥0.00)')

  // It arrives while the other tab shows
  await sandbox.set('fault', { path: '/sys/oss/upload', slow: 500 })
  await press(page, '拍照/选图')
  // Half a second is less than the shrinking takes. The button must be locked from the moment a
  // picture is picked, not just once its upload starts.
  await expect(page.getByRole('button', { name: /确认提交单人/ })).toBeDisabled({ timeout: 500 })
  await tab(page, /团队/)
  await said(page, '凭证已上传')
  await tab(page, /单人/)
  // The voucher was picked for the single guest and must be found there, although the team tab was
  // open when it arrived.
  await press(page, '移除凭证 1')

  await sandbox.set('fault', { path: '/sys/oss/upload', refuse: '存储空间已满' })
  await press(page, '拍照/选图')
  await said(page, '未上传，重试')
  await fill(page, '程望舒', '13912340001')
  await press(page, /确认提交单人/)
  await said(page, '付款凭证尚未上传，不会随报名提交')
  await press(page, '确定')
  await said(page, '已为「程望舒」生成报名订单')
  // The failed voucher leaves with the guest it was meant for and isn't carried over to the next
  // one.
  await expect(page.getByText('未上传，重试')).toBeHidden()
})

test('a registration form that doesn’t load isn’t an empty one', async ({ page, sandbox }) => {
  // The dropped requests must be used up before the reload below, which has to succeed.
  await sandbox.set('fault', { path: 'findByChannelId', drop: true, times: 4 })
  await openAs(page, sandbox, 'admin', address)
  await said(page, '报名表单加载失败，必填项与扩展项未显示')
  await fill(page, '程望舒', '13912340001')
  // Submitting is still possible, but the question has to say that the extra answers are missing.
  // Otherwise a required field could be skipped without anybody knowing.
  await press(page, /确认提交单人/)
  await said(page, '报名表单未加载，仅提交基本信息')
  await press(page, '取消')
  await press(page, '重新加载')
  await said(page, '医院等级')
})

test('a pasted delegation gets one batch, each member in their own channel', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', `${address}&tab=team`)
  // The name of the leader alone, without any member, already counts as something that would be
  // lost on leaving.
  await page.getByLabel('领队姓名').fill('方领队')
  await press(page, '返回')
  await said(page, '已填写的内容还没有提交。')
  await press(page, '继续填写')
  await press(page, '粘贴接龙导入')
  // The text mixes a title line, a number with spaces, a member without a workplace and a repeated
  // number. The first and third entries share 13912340001, so three lines give two members and one
  // skipped.
  await page
    .getByLabel('粘贴团员文本')
    .fill(
      [
        '春季年会报名名单',
        '1. 程望舒 139 1234 0001 云杉医院',
        '2. 林一舟 13912340002',
        '3. 程望舒 13912340001',
      ].join('\n'),
    )
  await said(page, '重复跳过 1 人')
  await press(page, '确认导入 2 位成员')
  await tab(page, /单人/)
  await tab(page, /团队批量代报 \(2人\)/)
  await said(page, '请填写或选择「医院等级」')
  await press(page, '#1 程望舒')
  await answer(page)
  await press(page, '#2 林一舟')
  // The last of these buttons belongs to the member just opened. The request below proves it: the
  // first member stays in channel 11 and the second goes to 13.
  await page
    .getByRole('button', { name: /^报名通道 / })
    .last()
    .click()
  await press(page, /特邀嘉宾/)
  // The total is ¥800 for the first member and nothing for the second, whose channel is free.
  await press(page, /确认提交团队代报（2人 · ¥800.00）/)
  await said(page, '共 2 位参会成员，应付总额 ¥800.00（已付款）')
  const guest = { contact: '许知行', mobile: '13912340003', credit: '' }
  const order = { activityId: '1001', applyActivityChannelConfigId: 11, payAmount: 800, status: 1, ...guest }
  await sandbox.colleague(`/activity/activityuserapplyorder/${CREATE}`, order) // takes the last place at this price
  await press(page, '确定')
  await said(page, '票价刚有变动，请核对后再提交')
  // The price changed after the question was asked, so confirming sends no batch and asks for
  // another look.
  expect(await sandbox.log('createBatchOrderAdmin')).toEqual([])
  // The price changes once more, this time before the button is pressed. The button still shows
  // ¥1,000, and the question corrects it to ¥600.
  await sandbox.colleague('/apply/applyactivitychannelconfig/update', { id: 11, priceMode: 0, price: 600 })
  await press(page, /确认提交团队代报（2人 · ¥1,000.00）/)
  await said(page, '应付总额 ¥600.00（已付款）。票价刚有变动，原为 ¥1,000.00。')
  await press(page, '确定')
  await said(page, '团队批量代报成功（共 2 人）')
  const [sent] = await sandbox.log('createBatchOrderAdmin')
  expect(sent).toMatchObject({
    body: {
      userList: [
        { contact: '程望舒', unit: '云杉医院', applyActivityChannelConfigId: '11', hospitalLevel: '三级' },
        { contact: '林一舟', applyActivityChannelConfigId: '13' },
      ],
    },
  })
  // 49 at the start, one from the colleague and two from the batch.
  expect(await registered(sandbox)).toBe(52)
  await expect(page.getByLabel('领队姓名')).toHaveValue('方领队')
  // The leader's name is kept for the next batch but was already submitted, so leaving asks
  // nothing.
  await press(page, '返回')
  await expect(page.getByLabel('领队姓名')).toBeHidden()
})

test('whoever came from the registrations goes back to them', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', '/pkg-ops-biz/apply/index?activityId=1001')
  await tab(page, /通道邀请码/)
  await said(page, /特邀嘉宾/)
  await tab(page, /报名订单/)
  await press(page, '工具')
  await press(page, /代客报名/)
  await said(page, '当前生效价：¥800.00') // not the channel whose codes were shown
  await page.getByLabel('工作单位').fill('临江医院')
  // A field that is filled and emptied again must count as untouched. So must the payment status
  // and the blank row chosen next, or staff would be asked about nothing.
  await page.getByLabel('工作单位').fill('')
  await press(page, '待付款')
  await tab(page, /团队/)
  await press(page, '新增一行')
  await press(page, '返回') // nothing was written: nothing is asked
  await tab(page, /通道邀请码/)
  await press(page, '工具')
  await press(page, /代客报名/)
  await press(page, '报名通道')
  await press(page, /特邀嘉宾/)
  await page.getByPlaceholder('参会人姓名').fill('程望舒')
  await page.getByPlaceholder('11位手机号').fill('13912340001')
  await press(page, /确认提交单人/)
  await press(page, '确定')
  await press(page, '返回报名管理')
  await expect(page.getByRole('tab', { name: '报名订单 (50)' })).toHaveAttribute('aria-selected', 'true')
  // Going back leads to the hall and not to the form again, so the return didn't leave another
  // registration page in the history.
  await page.goBack()
  await expect(page.getByRole('heading', { name: '会务大厅' })).toBeVisible()
})
