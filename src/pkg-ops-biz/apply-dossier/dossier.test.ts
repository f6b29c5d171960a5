/*
 * Checks the dossier from raw rows to what is shown: merging order and attendee, the deeds
 * offered, answers with their questions, services and the log. The cases use plain objects and
 * call no backend. Many of them turn on the difference between blank, zero and not loaded.
 */
import { expect, it } from 'vitest'
import { maskAttendeeIdCard, toDossier } from './dossier.ts'
import { dossierDeeds } from './dossierDeeds.ts'
import {
  buildFormAnswerFields,
  isWorthShowing,
  sortAnswers,
  toAnswerDrafts,
  toExtraVos,
} from './formAnswers.ts'
import { fullInvoiceText } from './invoice.ts'
import { hotelOrderSummary, servicesSummary, shuttleFacts } from './relatedServices.ts'
import { buildDossierTimeline } from './timeline.ts'

/**
 * A dossier that counts as fully loaded; `more` adds fields beside order and attendee.
 */
const dossierOf = (order: object, activityUser: object = {}, more: object = {}) =>
  toDossier({ order, activityUser, ...more }, { isWhole: true })

it('lays the copies of order and attendee over one another, each field by its owner', () => {
  const found = dossierOf(
    {
      id: 7,
      contact: '旧名',
      unit: '医院',
      age: 40,
      remarks: '桌签',
      signNo: ' ',
      signType: 0,
      invoiceStatus: 1,
      invoiceName: '旧抬头',
      invoiceCode: '91A',
    },
    {
      id: 5,
      contact: '新名',
      unit: '',
      age: 0,
      remarks: '轮椅',
      signNo: 'A1',
      signType: 1,
      hours: 0,
      invoiceStatus: 0,
      invoiceName: '新抬头',
      credit: 'https://a.example/1.png',
    },
  )
  // The attendee's blank unit gives way to the order's, but the age 0 is a value and wins over 40.
  expect(found.profile).toMatchObject({ contact: '新名', unit: '医院', age: '0', hours: '0' })
  // Here the order goes first: its sign type 0 beats the attendee's 1, while its sign number of
  // one space counts as blank and lets A1 through.
  expect(found).toMatchObject({ remarks: '桌签', signNo: 'A1', signType: 0, attendeeId: '5' })
  expect(found.order).toMatchObject({ contact: '新名', vouchers: ['https://a.example/1.png'] })
  expect(found.invoice.state.label).toBe('无需开票')
  // The title comes from the attendee and the tax number from the order, as the attendee has none.
  // Without a mobile the recipient is the name alone, with no space after it.
  expect(fullInvoiceText(found.invoice, found.profile)).toBe('抬头：新抬头\n税号：91A\n收票人：新名')
})

it('decides nothing about an order that was not loaded', () => {
  const found = dossierOf({}, { id: 5, orderId: 7, credit: 'https://a.example/1.png' })
  // Every right is given, so whatever is not offered is held back by the missing order alone.
  const rights = { order: true, refund: true, invoice: true, checkin: true }
  expect(found).toMatchObject({ hasOrder: false, orderId: '7' })
  expect(dossierDeeds(found, rights).map(({ key }) => key)).toEqual(['edit', 'reload'])
})

// Each row names the deeds for someone with all rights, then for someone with the refund right
// only. With nothing paid there is no refund to offer, so the second person falls through to the
// reload.
it.each([
  ['waits for review', { status: 0, source: 2, verifyStatus: 0 }, '驳回 凭证核验通过', '刷新状态'],
  ['asked back', { status: 3, payAmount: 640 }, '驳回退款 同意退款', '驳回退款 同意退款'],
  ['paid', { status: 1, payAmount: 800, signType: 1 }, '办理退款 上传电子发票 撤签', '办理退款'],
  ['paid nothing', { status: '1', payAmount: 0, invoiceFileUrl: 'x' }, '重传发票 签到', '刷新状态'],
  ['unpaid', { status: 0 }, '同步微信支付 补传凭证 更多', '刷新状态'],
  ['refunded', { status: 4, verifyStatus: 0 }, '编辑档案 刷新状态', '刷新状态'],
])('offers what the order asks for: %s', (_, order, offered, toCashier) => {
  const found = dossierOf({ id: 7, ...order }, { id: 5 })
  const texts = (all: boolean) =>
    dossierDeeds(found, { order: all, refund: true, invoice: all, checkin: all }).map(({ text }) => text)
  expect([texts(true).join(' '), texts(false).join(' ')]).toEqual([offered, toCashier])
})

it('hides identity numbers', () => {
  // Of 18 digits 10 are starred. Of 10 digits only 2 are hidden, yet 4 stars are shown; with 9
  // digits just the first two remain.
  const shown = ['330103197001011234', '1234567890', '123456789'].map(maskAttendeeIdCard)
  expect(shown).toEqual(['3301**********1234', '1234****7890', '12****'])
})

// ---------- Answers ----------

const form = [
  { type: 1, extra: '[{"fieldKey":"dinner","finalName":"别的"}]' },
  {
    type: '3',
    extra: JSON.stringify([
      { fieldKey: 'dinner', finalName: '晚宴', type: 1, required: 1 },
      { fieldKey: 'diet', type: 2, showCondition: { fieldKey: 'dinner', values: ['参加'] } },
    ]),
  },
  { type: 3, extra: '[' },
]
/**
 * The first option itself contains a 、, so splitting a stored text at that mark would tear it in
 * two.
 */
const diet = { fieldKey: 'diet', finalName: '餐食', selectData: '素食、清真,无糖', paixu: 2 }

it('puts answers and questions together', () => {
  // The answer without `paixu` is placed as 9999 and comes last, though it is stored first.
  const stored = JSON.stringify([{ value: 'x' }, { ...diet, value: '' }, { fieldKey: 'dinner', paixu: 1 }])
  const fields = buildFormAnswerFields(sortAnswers([], stored), form)
  // The dinner's name comes from the entry of type 3, not from that of type 1, and the entry with
  // broken JSON adds no questions.
  expect(fields.map(({ label, kind, required }) => [label, kind, required])).toEqual([
    ['晚宴', 'single', true],
    ['餐食', 'multi', false],
    ['自定义题 3', 'text', false],
  ])
  // The diet depends on a dinner answer that was not given, and is blank itself, so it goes. The
  // dinner is blank too but has no condition, so it stays.
  expect(fields.filter(isWorthShowing).map(({ label }) => label)).toEqual(['晚宴', '自定义题 3'])
})

// A document's ending outweighs type 8, which otherwise means an image even when blank. For type 0
// every address must end like a picture: one without an ending turns the whole answer into text.
it.each([
  [8, '', 'image'],
  [8, 'https://a.example/1', 'image'],
  [8, 'https://a.example/1.PDF?x=1', 'file'],
  [0, 'https://a.example/1.jpg,https://a.example/2.png', 'image'],
  [0, 'https://a.example/1.jpg,https://a.example/2', 'text'],
  [0, 'javascript:alert(1).png', 'text'],
])('shows an answer of type %i as what it is: 「%s」', (type, value, kind) => {
  expect(buildFormAnswerFields([{ type, value }], [])[0]).toMatchObject({ kind })
})

it('sends untouched answers as they came', () => {
  const answers = [
    { ...diet, value: ['素食、清真', '无糖'] },
    { id: 9, value: null },
  ]
  const fields = buildFormAnswerFields(answers, form)
  expect(fields[0]!.pills).toEqual(['素食、清真', '无糖'])
  // With neither options nor a form, the list's own entries must serve as the options.
  const unlisted = { ...answers[0], selectData: '', type: 2 }
  expect(buildFormAnswerFields([unlisted], [])[0]!.pills).toEqual(['素食、清真', '无糖'])
  // The first draft equals the joined text, so the stored object goes back with its list intact.
  // The second answer has no `fieldKey` and is found by its id.
  expect(toExtraVos(fields, { diet: '素食、清真,无糖', 9: '是' })).toEqual([
    answers[0],
    { id: 9, value: '是' },
  ])
})

it('keeps questions of the same name apart', () => {
  const answers = ['甲', '乙', '丙'].map((value) => ({ finalName: '备注', value }))
  const fields = buildFormAnswerFields(answers, [])
  // The keys are 备注, 备注#1 and 备注#2, so the draft changes the second answer alone.
  const drafts = { ...toAnswerDrafts(fields), [fields[1]!.key]: '丁' }
  expect(toExtraVos(fields, drafts).map(({ value }) => value)).toEqual(['甲', '丁', '丙'])
})

// ---------- Services and logs ----------

it('tells what is not loaded from what is not there', () => {
  // Zero is an answer here: the shuttle was asked about and declined, which still counts as a
  // registered service.
  const order = { id: 7, isPickup: 0 }
  expect(servicesSummary(dossierOf(order, { id: 5 }, { seatInfo: {} }).services)).toBe('接送站 · 已排座')
  expect(servicesSummary(toDossier({ order }, { isWhole: false }).services)).toBe('接送站 · 其他未加载')
  expect(servicesSummary(dossierOf({}, { id: 5 }).services)).toBe('未加载')
  expect(servicesSummary(dossierOf({ id: 7 }).services)).toBe('暂无关联项')
  expect(shuttleFacts(order).map(({ value }) => value)).toEqual(['无需接站', '未登记'])
  expect(hotelOrderSummary({})).toBe('已关联酒店预订')
  expect(hotelOrderSummary({ checkInDate: '2026-04-16', payAmount: null })).toBe('2026-04-16 至 - · ¥0.00')
  // With status 0 and nothing paid, the total is expected in place of the paid amount.
  expect(hotelOrderSummary({ status: 0, payAmount: 0, totalAmount: 1160 })).toBe('¥1,160.00')
})

it('lists logs by time, and tells failed payments', () => {
  // One time is written with a T and one with a space; both have to sort together.
  const [later, time] = ['2026-04-16T10:00:00', '2026-04-16 09:00:00']
  const entries = buildDossierTimeline(
    [{ action: '审核', createTime: time }],
    [
      { success: 0, amount: 12, errMsg: 'SUCCESS', payChannel: '微信' },
      { createOn: time, actionName: '支付' },
      { createOn: time, actionName: '查单', status: 'PENDING' },
      { createOn: later, success: false, errMsg: 'ok', failMsg: '余额不足' },
    ],
  )
  // Latest first, equal times in the order given, and the entry without a time at the end. A
  // failure whose message reads SUCCESS or ok must not show that as its reason; `failMsg` is taken
  // where there is one.
  expect(entries.map(({ text, remark }) => [text, remark])).toEqual([
    ['支付事件 · 失败', '异常：余额不足'],
    ['审核', ''],
    ['支付 · 成功', ''],
    ['查单 · 待支付', ''],
    ['支付事件 · ¥12.00 · 失败', '渠道：微信'],
  ])
})
