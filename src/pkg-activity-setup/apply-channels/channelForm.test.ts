/*
 * Checks the channel form from both ends: what validation refuses and sends, and how stored
 * records open, merge and clash with a colleague's changes. The cases lay a few fields over one
 * valid form, so an error can be traced to those fields. Price stages have a group of their own,
 * built from the same presets that the form offers. The dates lie a century ahead, so that stages
 * don't end while the tests are in use.
 */
import { describe, expect, it } from 'vitest'
import { layOver } from '@/components/formMerge.ts'
import {
  channelClash,
  channelRecordToForm,
  makeChannelForm,
  providersOf,
  validateChannelForm,
  type ApplyChannelForm,
} from './channelForm.ts'
import {
  makeTierPreset,
  summarizePriceTiers,
  toStageForms,
  validatePriceTiers,
  withNewStage,
  withoutStage,
} from './priceStages.ts'

/**
 * Valid as it stands: only the name has to be added to an empty form. The cases below rely on
 * that.
 */
const filled = { ...makeChannelForm(1), name: '代表' }
/**
 * `sent` is the record as it was loaded; without it the channel is a new one. The cast lets a case
 * give just the fields that it needs.
 */
const check = (typed: Partial<ApplyChannelForm>, sent?: object) =>
  validateChannelForm({ ...filled, ...typed }, { activityId: '1', sent: sent as never })

// An empty error means valid. The pairs mark the borders: 1000 people are too many for random
// invite codes and 999 are not; an empty price is refused, while "0" is a free channel.
it.each([
  [{ name: ' ' }, '请输入报名通道名称'],
  [{ paixu: '1.5' }, '排序权重必须为大于等于 0 的整数'],
  [{ maxNumber: '0' }, '名额上限必须为大于 0 的整数（不限名额请留空）'],
  [{ isNeedInvite: 2, maxNumber: '1000' }, '随机邀请码模式必须设置名额上限（1 ~ 999 人）'],
  [{ isNeedInvite: 2, maxNumber: '999' }, ''],
  [{ isNeedInvite: 3, inviteCode: ' ' }, '请填写邀请码内容'],
  [{ price: '-1' }, '报名价格必须为大于等于 0 的数字（免费填 0）'],
  [{ price: '' }, '报名价格必须为大于等于 0 的数字（免费填 0）'],
  [{ price: '0' }, ''],
])('%j: %s', (typed, error) => expect(check(typed).error).toBe(error))

describe('what is sent', () => {
  // 0.004 rounds to 0.00, so the channel is free and WeChat payment is sent as off although it was
  // switched on. The chosen provider is kept.
  it('holds no payment for what is free, to the cent', () =>
    expect(check({ price: '0.004', isWechatPay: 1, wxPayProvider: 1 }).payload).toMatchObject({
      price: 0,
      isWechatPay: 0,
      wxPayProvider: 1,
      payProvider: 0,
    }))

  it('keeps what the phone doesn’t edit, and no old head count', () => {
    const sent = {
      id: 7,
      activityId: 1,
      invoiceTitleType: '个人',
      currentNumber: 27,
      standardFields: [],
      pcOnly: 'x',
    }
    // Three things happen to the loaded record: its id 7 becomes text, the full-width comma
    // between the codes becomes a plain one, and the unknown `pcOnly` goes along.
    const { payload } = check({ inviteCode: 'A1，B2', isNeedInvite: 3 }, sent)
    expect(payload).toMatchObject({ id: '7', invoiceTitleType: '个人', pcOnly: 'x', inviteCode: 'A1,B2' })
    expect(payload).toMatchObject({ formInitMode: 'KEEP' })
    expect(payload).not.toHaveProperty('currentNumber')
    expect(payload).not.toHaveProperty('standardFields')
    // A new channel has no stored form fields to keep, so the mark is sent only for one that was
    // loaded.
    expect(check({}).payload).not.toHaveProperty('formInitMode')
  })

  it('tells readers without stages the first price, the last, and the switch', () => {
    // The first stage costs the 120 given here and ends a week after the start, on 05-08, which
    // becomes the switch. The last costs 270 and has neither an end nor a limit. An empty object
    // in the expected list fits any stage, but the list must have four.
    const priceTiers = makeTierPreset('four_stage', '120', '2126-05-01')
    expect(check({ priceMode: 1, priceTiers }).payload).toMatchObject({
      price: 120,
      normalPrice: 270,
      priceSwitchAt: '2126-05-08 23:59:59',
      priceTiers: [{}, { maxNumber: 50 }, {}, { name: '现场/晚鸟', endTime: null, maxNumber: null }],
    })
  })
})

it('a channel of before opens with its two prices, and one provider for both', () => {
  // A record without `priceTiers`: the two stages are made from `price` and `normalPrice`, and the
  // single `payProvider` fills both providers.
  const sent = { priceMode: 1, price: 80, normalPrice: 120, priceSwitchAt: '2026-06-01', payProvider: 1 }
  const form = channelRecordToForm({ ...sent, deadline: '2026-07-01 23:59:59' })
  expect(form.priceTiers.map(({ name }) => name)).toEqual(['早鸟价', '标准价'])
  expect(form).toMatchObject({ wxPayProvider: 1, aliPayProvider: 1, deadline: '2026-07-01 23:59' })
})

it('tells what colleagues have changed of stages and long texts, however a stage is stored', () => {
  const stages = [{ name: '早鸟价', price: 600, endTime: '2126-05-01 23:59:59' }, { name: '现场价' }]
  const sent = { priceMode: 1, priceTiers: stages, description: '县区', applyNotify: '旧' }
  // Only the notice was typed over; the stages are as they were loaded. So news about the stages
  // can come only from the colleague's side.
  const typed = { ...channelRecordToForm(sent), applyNotify: '请带证件' }
  const news = (theirs: object) => channelClash(typed, sent, { ...sent, ...theirs })
  // Saved by this page, they come back in another order, with what they lack
  const stored = stages.map((stage) => ({ maxNumber: null, endTime: null, price: '0', ...stage }))
  expect(news({ priceTiers: stored })).toBe('')
  expect(news({ priceTiers: [{ ...stages[0], price: 700 }, stages[1]], applyNotify: '提前到场' })).toBe(
    '价格阶段已有变动；报名须知已变为「提前到场」，请核对后再保存',
  )
  // The colleague went from one price to the very stages that the form holds, so there is nothing
  // to tell. With a price of 450 typed as well, the two sides differ and the change is reported.
  const before = { ...sent, priceMode: 0, price: 400 }
  expect(channelClash(typed, before, sent)).toBe('') // what they say is typed here
  expect(channelClash({ ...typed, price: '450' }, before, sent)).toBe('价格阶段已有变动，请核对后再保存')
})

it.each([
  [500, '报名金额已变为「¥500.00」，请核对后再保存'],
  [450, ''],
])('tells that a colleague has changed a price to %d, too', (price, news) => {
  // The typed text "450.00" and a stored 450 are the same amount, so a colleague who set the same
  // price causes no message; 500 does.
  const typed = { ...channelRecordToForm({ price: 400 }), price: '450.00' }
  expect(channelClash(typed, { price: 400 }, { price })).toBe(news)
})

it('a new channel is paid the way the account can be, until somebody chooses', () => {
  const can = { hasWxDirect: false, hasWxAggregate: true, hasAliDirect: true, hasAliAggregate: true }
  expect(providersOf(filled)).toEqual({ wxPayProvider: 0, aliPayProvider: 0 })
  // WeChat can only go through the aggregate, so it gets 1. Alipay has both ways, and the direct
  // one comes first, so it gets 0.
  expect(providersOf(filled, can)).toEqual({ wxPayProvider: 1, aliPayProvider: 0 })
  // A 0 that was chosen stays, though this account has no direct WeChat payment: only a missing
  // choice is filled in.
  expect(providersOf({ ...filled, wxPayProvider: 0 }, can).wxPayProvider).toBe(0)
})

describe('price stages', () => {
  const two = makeTierPreset('two_stage', '0', '2126-05-01')
  const four = makeTierPreset('four_stage', '100', '2126-05-01')
  const [first, last] = [two[0]!, two[1]!]

  it('read in one line', () =>
    expect(summarizePriceTiers(two)).toBe('早鸟价(¥100.00/限50人·止05-08 23:59) → 标准价(¥150.00·兜底)'))

  it('a new one stands before the last, a week after the one before it', () => {
    // The new stage is second to last, because the last one must stay the price without an end.
    // The stage before it ends on 05-22, and a week later is 05-29.
    expect(withNewStage(four).at(-2)).toMatchObject({ name: '阶段4', endTime: '2126-05-29 23:59:59' })
    // With the last stage removed, the one before it takes its place and loses its end time.
    expect(withoutStage(four, four[3]!.id).at(-1)).toMatchObject({ name: '标准价', endTime: '' })
  })

  // Valid stages give undefined here, not an empty text. In the case with four stages the second
  // has no end, so the third is compared with the first; both end at the same moment, and that
  // isn't later.
  it.each([
    [[first], '阶梯切价模式至少需要配置 2 个价格阶段'],
    [[{ ...first, name: '' }, last], '请填写第 1 阶段名称'],
    [[{ ...first, price: '' }, last], '【早鸟价】价格必须为大于等于 0 的数字'],
    [
      [{ ...first, endTime: '', maxNumber: '' }, last],
      '【早鸟价】必须设置截止时间或名额限制（时量双控，先到为准）',
    ],
    [
      [first, { ...first, endTime: '', maxNumber: '9' }, first, last],
      '【早鸟价】截止时间必须晚于上一阶段截止时间',
    ],
    [[first, { ...last, endTime: 'x' }], undefined], // the last one never ends
  ])('%#: %s', (stages, error) => expect(validatePriceTiers(stages).error).toBe(error))

  it('keep the price that was typed, though a colleague has added one before it', () => {
    const stages = (...prices: [string, number][]) => ({
      stages: toStageForms({ priceTiers: prices.map(([name, price]) => ({ name, price })) }),
    })
    const before = stages(['早鸟价', 600], ['现场价', 1000])
    const mine = stages(['早鸟价', 600], ['现场价', 1100])
    const theirs = stages(['早鸟价', 600], ['标准价', 800], ['现场价', 1000])
    // 现场价 is second in one list and third in the other, so merging by position would put 1100 on
    // the wrong stage. The added 800 stays, and so does the typed 1100.
    expect(layOver([before, mine, theirs]).stages.map(({ price }) => price)).toEqual(['600', '800', '1100'])
  })

  // Months count from 0 in `Date`, so this is 9 May 2126, just after the first stage's end on
  // 05-08 at 23:59:59.
  it('warn when the first has ended', () =>
    expect(validatePriceTiers(two, new Date(2126, 4, 9)).warning).toContain('当前首个阶段已过截止时间'))
})
