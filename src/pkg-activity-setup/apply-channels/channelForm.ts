/*
 * Turns a registration channel's record into the texts and flags a form edits, and the edited form
 * back into the record to send. channelRecordToForm does the reading; makeChannelForm runs a
 * nearly empty record through it, so a new channel gets the same defaults, and channelClash
 * compares two such readings with what was typed. validateChannelForm goes the other way and
 * returns either the first problem or a payload with a warning that may be empty. Price stages are
 * handed to priceStages.ts in both directions, and nothing here keeps state between calls.
 */
import { clashFrom, isSame, newsOf, newsOfYuan } from '@/components/formMerge.ts'
import { CODE_EACH, ONE_CODE, SEVERAL_CODES } from '@/components/useChannels.ts'
import { splitDateTime } from '@/services/format/date.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2 } from '@/services/format/number.ts'
import { countOf, flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { normalizeDateTimeText } from '../prices/channelPrice.ts'
import { toStageForms, validatePriceTiers } from './priceStages.ts'

const INVOICE_CONTENTS = '会议费,会务费'

/** How a code lets people in */
export const inviteCodeModes = [
  { value: 0, label: '无需邀请码', desc: '公开直接报名' },
  { value: ONE_CODE, label: '统一邀请码', desc: '所有人共用一个码' },
  { value: CODE_EACH, label: '随机邀请码', desc: '一人一码，需配 1~999 名额' },
  { value: SEVERAL_CODES, label: '多统一邀请码', desc: '逗号分隔多个固定码' },
]

/**
 * These names also shape ApplyChannelForm. The payload lists its flags one by one, so a flag added
 * only here would be editable, yet an existing channel would send back its old value through
 * carriedOf.
 */
const switches = [
  'isWechatPay',
  'isAliPay',
  'isBankTransfer',
  'isCreditRequired',
  'isVerify',
  'isVerifyRequired',
  'isInvoice',
  'isInvoiceRequired',
] as const
const texts = [
  'name',
  'description',
  'bankTransferNotify',
  'verifyName',
  'inviteCode',
  'applyNotify',
  'refundPolicy',
] as const

export function channelRecordToForm(sent: Row) {
  const { date, time } = splitDateTime(normalizeDateTimeText(sent.deadline))
  // A limit of 0 becomes an empty field, since validateChannelForm accepts an empty limit but
  // refuses 0.
  const limit = Math.trunc(countOf(sent.maxNumber))
  // Each way to pay falls back to the record's common payProvider. Whatever stays undefined is
  // settled later by providersOf.
  const provider = (value: unknown) => flagOf(value, flagOf(sent.payProvider)) as number | undefined
  return {
    ...textsOf(sent, ...texts),
    ...(Object.fromEntries(switches.map((name) => [name, flagOf(sent[name])])) as Record<
      (typeof switches)[number],
      number
    >),
    pid: normalizeId(sent.pid),
    priceMode: flagOf(sent.priceMode),
    price: textOf(sent.price) || '0',
    priceTiers: flagOf(sent.priceMode) ? toStageForms(sent) : [],
    maxNumber: limit ? String(limit) : '',
    deadline: date && `${date} ${time}`,
    paixu: String(Math.trunc(countOf(sent.paixu))),
    isShow: flagOf(sent.isShow, 1),
    isSms: flagOf(sent.isSms, 1),
    /** 0 directly, 1 through the aggregator; absent: by what the account has */
    wxPayProvider: provider(sent.wxPayProvider),
    aliPayProvider: provider(sent.aliPayProvider),
    isNeedInvite:
      [ONE_CODE, CODE_EACH, SEVERAL_CODES].find((mode) => mode === Number(sent.isNeedInvite)) ?? 0,
    invoiceContents: textOf(sent.invoiceContents) || INVOICE_CONTENTS,
  }
}
export type ApplyChannelForm = ReturnType<typeof channelRecordToForm>

/**
 * Both providers are set to undefined outright, whatever the reading made of the missing fields:
 * providersOf asks the account only when the form holds no number.
 */
export const makeChannelForm = (paixu: number): ApplyChannelForm => ({
  ...channelRecordToForm({ paixu }),
  wxPayProvider: undefined,
  aliPayProvider: undefined,
})

/** Stages that others have changed are looked at again where a price was typed here: it's laid over them, or counts no more. */
export function channelClash(typed: ApplyChannelForm, ...sent: [seen: Row, now: Row]) {
  // Both records take the same path as the form did, so a stored list and its JSON text, or two
  // spellings of one date, don't pass for a change.
  const [seen, now] = sent.map(channelRecordToForm) as [ApplyChannelForm, ApplyChannelForm]
  // Three things must hold: the form has stages, the record's stages changed since it was opened,
  // and the form differs from the present record in mode, price or stages. The message about
  // stages then replaces the comparison of the single price.
  const isMoved =
    typed.priceTiers.length > 0 &&
    !isSame(seen.priceTiers, now.priceTiers) &&
    (['priceMode', 'price', 'priceTiers'] as const).some((name) => !isSame(typed[name], now[name]))
  const newsIn = (name: (typeof texts)[number], what: string) =>
    newsOf(what, typed[name], seen[name], now[name])
  return clashFrom(
    isMoved ? '价格阶段已有变动' : newsOfYuan('报名金额', typed.price, seen.price, now.price),
    newsIn('description', '通道说明'),
    newsIn('applyNotify', '报名须知'),
    newsIn('bankTransferNotify', '汇款说明'),
    newsIn('refundPolicy', '退费政策'),
  )
}

/** How an account is paid: the aggregator serves where it has nothing else. */
export interface PayCapabilities {
  hasWxDirect: boolean
  hasWxAggregate: boolean
  hasAliDirect: boolean
  hasAliAggregate: boolean
}
/**
 * A number in the form wins, 0 included, because ?? passes over null and undefined only. Otherwise
 * 1 needs known capabilities with the aggregator and without direct payment: both give 0, neither
 * gives 0, and so do capabilities that aren't loaded yet.
 */
export const providersOf = (form: ApplyChannelForm, can?: PayCapabilities) => ({
  wxPayProvider: form.wxPayProvider ?? Number(!!can && !can.hasWxDirect && can.hasWxAggregate),
  aliPayProvider: form.aliPayProvider ?? Number(!!can && !can.hasAliDirect && can.hasAliAggregate),
})

/**
 * One stage above 0 is enough: 0 and 50 make a paid channel. With stages the single price isn't
 * looked at. A null from readNumber counts as free, as null > 0 is false.
 */
export const isPaidChannel = ({ priceMode, price, priceTiers }: ApplyChannelForm) =>
  (priceMode ? priceTiers.map((stage) => stage.price) : [price]).some((text) => readNumber(text)! > 0)

/** What the server counts, or other screens own: an old copy would undo registrations, or a registration form. */
const channelPayloadStrippedFields = new Set([
  'createOn',
  'createBy',
  'updateOn',
  'updateBy',
  'children',
  'currentNumber',
  'applyConfigCount',
  'applyFieldTags',
  'pricePhase',
  'earlyBirdPrice',
  'tierRemaining',
  'tierMaxNumber',
  'tierSoldNumber',
  'standardFields',
  'extraFields',
  'templateIds',
  'syncFormChannelIds',
  'copyFormChannelId',
])
/**
 * Fields the form doesn't know survive an edit this way. Null and undefined ones are dropped
 * rather than sent back.
 */
const carriedOf = (sent: Row) =>
  Object.fromEntries(
    Object.entries(sent).filter(([name, value]) => value != null && !channelPayloadStrippedFields.has(name)),
  )

/**
 * Lets the one-price mode share the destructuring below: no error, no warning, and tiers
 * undefined, which later selects the single price.
 */
const noStages: ReturnType<typeof validatePriceTiers> = {}
/**
 * Full-width commas become ASCII ones. Spaces go at both ends only, so "A1， B2" turns into "A1,
 * B2".
 */
const commas = (text: string) => text.replaceAll('，', ',').trim()

interface Saved {
  activityId: string
  /** The record as the backend has it now; absent for a new channel */
  sent?: Row
  can?: PayCapabilities
}

/** The record to send, or the first thing that has to be put right. */
export function validateChannelForm(form: ApplyChannelForm, { activityId, sent, can }: Saved) {
  // Null becomes 0 for the weight but NaN for the price, so an empty weight passes while a missing
  // price fails its check.
  const paixu = readNumber(form.paixu, { whole: true }) ?? 0
  const maxNumber = readNumber(form.maxNumber, { whole: true })
  const price = readNumber(form.price) ?? NaN
  const codes = commas(form.inviteCode)
  const needsCode = [ONE_CODE, SEVERAL_CODES].includes(form.isNeedInvite)
  const deadline = normalizeDateTimeText(form.deadline)
  // The conditions are written as !(x > 0) and not x <= 0, because NaN fails every comparison and
  // only the negated form reports it. With a code for each person 999 places pass, while 1000 or
  // no limit don't.
  const problems: [unknown, string][] = [
    [!form.name.trim(), '请输入报名通道名称'],
    [!(paixu >= 0), '排序权重必须为大于等于 0 的整数'],
    [maxNumber !== null && !(maxNumber > 0), '名额上限必须为大于 0 的整数（不限名额请留空）'],
    [
      form.isNeedInvite === CODE_EACH && !(maxNumber && maxNumber < 1000),
      '随机邀请码模式必须设置名额上限（1 ~ 999 人）',
    ],
    [needsCode && !codes, '请填写邀请码内容'],
    [!form.priceMode && !(price >= 0), '报名价格必须为大于等于 0 的数字（免费填 0）'],
  ]
  const {
    error: fault,
    tiers,
    warning = '',
  } = form.priceMode ? validatePriceTiers(form.priceTiers) : noStages
  // A deadline that was typed but can't be read has to stop here: its normalized text is empty,
  // and the payload would send null, as if there were no deadline.
  const error = firstProblem(problems) || fault || (form.deadline && !deadline && '截止时间格式不正确')
  if (error) return { error }

  const prices = tiers ? tiers.map((tier) => tier.price) : [round2(price)]
  const isPaid = prices.some((one) => one > 0)
  // In the payload payProvider follows WeChat whenever that is on, so WeChat 0 with Alipay 1 gives
  // 0. Alipay decides only while WeChat is off.
  const providers = providersOf(form, can)
  // A free channel is sent with all ways to pay off, though the form keeps its switches. With
  // prices 0 and 0 all three become 0.
  const [isWechatPay, isAliPay, isBankTransfer] = [form.isWechatPay, form.isAliPay, form.isBankTransfer].map(
    (on) => Number(isPaid && on),
  )
  // The carried fields come first so that what the form holds overwrites them. A new channel has
  // neither these nor an id.
  const payload = {
    ...(sent && { ...carriedOf(sent), id: normalizeId(sent.id) }),
    activityId,
    pid: form.pid || null,
    name: form.name.trim(),
    description: form.description.trim(),
    priceMode: form.priceMode,
    // Readers that know no stages take the first price, the last, and when the first one ends
    price: prices[0],
    normalPrice: tiers ? prices.at(-1) : null,
    priceSwitchAt: tiers?.[0]!.endTime ?? null,
    priceTiers: tiers ?? null,
    maxNumber,
    deadline: deadline || null,
    isShow: form.isShow,
    paixu,
    isWechatPay,
    isAliPay,
    isBankTransfer,
    ...providers,
    payProvider:
      (isWechatPay && providers.wxPayProvider) || (!isWechatPay && isAliPay && providers.aliPayProvider) || 0,
    isCreditRequired: isBankTransfer && form.isCreditRequired,
    bankTransferNotify: form.bankTransferNotify.trim(),
    isVerify: form.isVerify,
    isVerifyRequired: form.isVerify && form.isVerifyRequired,
    verifyName: form.isVerify ? form.verifyName.trim() : '',
    isNeedInvite: form.isNeedInvite,
    inviteCode: needsCode ? codes : '',
    isInvoice: form.isInvoice,
    isInvoiceRequired: form.isInvoice && form.isInvoiceRequired,
    invoiceTitleType: textOf(sent?.invoiceTitleType) || '企业/事业单位,个人/非企业单位',
    invoiceTypes: textOf(sent?.invoiceTypes) || '普通发票,增值税专用发票',
    invoiceContents: commas(form.invoiceContents) || INVOICE_CONTENTS,
    isSms: form.isSms,
    applyNotify: form.applyNotify.trim(),
    refundPolicy: form.refundPolicy.trim(),
    ...(sent && { formInitMode: 'KEEP' }), // the registration form stays
  }
  return { error: '', warning, payload }
}
