/*
 * Holds the messages that are pasted into a chat and the conversion of the relay's settings from
 * record to form and back. `toRelayForm` fills in what counts where nothing is set, `relayFault`
 * judges the fee that was typed, and `relayChange` makes what is sent. The last one checks
 * nothing, so a fault has to be asked for first.
 */
import { serverDateTime } from '@/services/format/date.ts'
import { readNumber, round2, toNumberOr } from '@/services/format/number.ts'
import { flagOf, textOf, type Row } from '@/services/format/record.ts'

/** Words and settings of the pages where experts fill in their own data. */

// ---------- Words for a chat ----------

const notice = (name: string, heading: string, link: string, request: string) =>
  [`【${name}】${heading}`, `链接：${link}`, request].join('\n')

export const relayNotice = (name: string, link: string) =>
  notice(
    name,
    '专家劳务报酬与信息名单接龙',
    link,
    '请各位受邀专家或随行秘书点击链接认领并完成信息填报，感谢您的支持！',
  )
export const selfSignNotice = (name: string, link: string) =>
  notice(
    name,
    '专家信息与劳务资料自主登记',
    link,
    '请各位受邀专家点击链接填写基本信息、收款银行卡与证件资料（曾参会可按姓名+完整手机号快速调取历史档案），感谢支持！',
  )
/**
 * `proof` completes the words "enter your": 预留手机号 gives 输入您的预留手机号.
 */
export const feeCheckNotice = (name: string, link: string, proof: string) =>
  notice(
    name,
    '专家劳务报酬与信息确认',
    link,
    `请各位受邀专家老师点击链接输入您的${proof}，核对并确认您的劳务报酬信息与签字，感谢您对本次会议的大力支持！`,
  )
export const feeSignNotice = (name: string, link: string) =>
  notice(
    name,
    '专家劳务费签字确认入口',
    link,
    '请各位受邀专家点击链接核对劳务信息并完成电子签名确认，感谢您的支持！',
  )

const LINE = '┄┄┄┄┄┄'
/** Who still has to fill in something */
export const uncompletedText = (name: string, people: readonly string[], link: string) =>
  [
    name,
    LINE,
    `【未填名单】（共 ${people.length} 人）`,
    LINE,
    ...people,
    LINE,
    '请以上受邀专家或随行秘书点击下方接龙链接认领并完成填报：',
    link,
    '感谢您的支持与配合！',
  ].join('\n')

// ---------- Settings ----------

/** How somebody in the relay's hall gets to see what was filled in */
export const relayVerifyModes: { value: string; label: string }[] = [
  { value: 'mobile_last4', label: '手机后4位(推荐)' },
  { value: 'mobile_full', label: '完整11位手机' },
  { value: 'submitter_only', label: '仅原填写人可看' },
  { value: 'public', label: '全员公开(慎用)' },
]

export type RelayForm = ReturnType<typeof toRelayForm>

/**
 * Without a record the relay, filling in for others and later changes are all on, and self-signing
 * is off. A fee of 0 or less leaves the field empty.
 */
export const toRelayForm = (record: Row = {}) => ({
  enableGuestRelay: toNumberOr(record.enableGuestRelay, 1),
  relayAllowProxy: toNumberOr(record.relayAllowProxy, 1),
  relayAllowEdit: toNumberOr(record.relayAllowEdit, 1),
  /** 1: names in the hall are masked */
  relayNameMask: toNumberOr(record.relayNameMask, 0),
  relayVerifyMode: textOf(record.relayVerifyMode) || 'mobile_last4',
  relayDeadline: textOf(record.relayDeadline),
  enableGuestSelfSign: flagOf(record.enableGuestSelfSign),
  relayShowSelfSign: flagOf(record.relayShowSelfSign),
  selfSignDefaultFee: toNumberOr(record.selfSignDefaultFee, 0) > 0 ? textOf(record.selfSignDefaultFee) : '',
})

/**
 * An empty field counts as 0. The form holds the fee as text, so 1000.504 is rounded to 1000.5
 * only here.
 */
const feeOf = ({ selfSignDefaultFee }: RelayForm) => round2(readNumber(selfSignDefaultFee) ?? 0)

/**
 * Asks for `>= 0` instead of refusing `< 0`, because NaN fails both comparisons and has to be
 * refused.
 */
export const relayFault = (form: RelayForm) => (feeOf(form) >= 0 ? '' : '请输入有效的非负劳务金额')

/**
 * The spread comes first so that the fields below replace its values. An empty deadline is sent as
 * null, not as an empty text.
 */
export const relayChange = (form: RelayForm) => ({
  ...form,
  relayDeadline: serverDateTime(form.relayDeadline, '-') || null,
  relayShowSelfSign: form.enableGuestSelfSign && form.relayShowSelfSign,
  selfSignDefaultFee: feeOf(form),
})
