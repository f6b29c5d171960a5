/*
 * Turns channel records into the cards of a list, with price, tags and head count in words ready
 * to show, and narrows that list by filter and search. The computed price leads: it settles
 * whether payment tags appear at all, and its fields are spread into the card, where the filters
 * read them.
 */
import type { Channel } from '@/components/useChannels.ts'
import type { Tone } from '@/components/kit/tone.ts'
import { formatDateTime } from '@/services/format/date.ts'
import { joined } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toNumberOr, yuan } from '@/services/format/number.ts'
import { countOf, isOne, textOf, type Row } from '@/services/format/record.ts'
import { computeChannelPrice, parsePriceTiers } from '../prices/channelPrice.ts'
import { summarizePriceTiers } from './priceStages.ts'

interface Tag {
  label: string
  tone?: Tone
}

/**
 * For a free channel the payment switches aren't looked at, so ways to pay that are still switched
 * on don't show.
 */
export function paymentModeLabels(channel: Row): Tag[] {
  if (!computeChannelPrice(channel).isPaid) return [{ label: '免费报名', tone: 'ok' }]
  // Each way's own provider wins, even when it is 0; only null or undefined falls back to the
  // shared one. With `payProvider` 1, a `wxPayProvider` of 0 gives 微信支付, while a missing one gives
  // 微信(聚合).
  const through = (provider: unknown) => isOne(provider ?? channel.payProvider)
  const wechat = through(channel.wxPayProvider) ? '微信(聚合)' : '微信支付'
  const ali = through(channel.aliPayProvider) ? '支付宝(聚合)' : '支付宝'
  const bank = isOne(channel.isCreditRequired) ? '对公转账(必传凭证)' : '对公转账'
  const offered: Tag[] = [
    ...(isOne(channel.isWechatPay) ? [{ label: wechat, tone: 'ok' as const }] : []),
    ...(isOne(channel.isAliPay) ? [{ label: ali, tone: 'info' as const }] : []),
    ...(isOne(channel.isBankTransfer) ? [{ label: bank, tone: 'warn' as const }] : []),
  ]
  return offered.length ? offered : [{ label: '未开线上支付', tone: 'danger' }]
}

/**
 * The position is the value of `isNeedInvite`, so the order matters: 2 gives 随机一码一用. The empty
 * text at 0, and a value beyond the end, leave no tag, since tags without a label are dropped
 * below.
 */
const inviteTags = ['', '统一邀请码', '随机一码一用', '多固定邀请码']

/** A channel as its card shows it. The price is that of the moment in which the list was loaded. */
export function toChannelCard(channel: Channel) {
  const price = computeChannelPrice(channel)
  // 0 stands for no limit: 27 registered reads "已报 27 / 50 人" with a limit of 50, and "已报 27 /
  // 不限名额" with 0.
  const limit = countOf(channel.maxNumber)
  const registered = countOf(channel.currentNumber)
  const fields = textOf(channel.applyConfigCount)
  const deadline = textOf(channel.deadline)
  const tags: Tag[] = [
    ...(normalizeId(channel.pid) ? [{ label: '子通道' }] : []),
    ...paymentModeLabels(channel),
    ...(isOne(channel.isVerify)
      ? [{ label: isOne(channel.isVerifyRequired) ? '需审核(必传)' : '需审核', tone: 'warn' as const }]
      : []),
    { label: inviteTags[toNumberOr(channel.isNeedInvite, 0)] ?? '' },
    { label: isOne(channel.isInvoice) ? (isOne(channel.isInvoiceRequired) ? '强制开票' : '支持开票') : '' },
  ]
  return {
    id: channel.id,
    pid: normalizeId(channel.pid),
    name: channel.name || '未命名通道',
    description: textOf(channel.description),
    isShown: isOne(channel.isShow),
    ...price,
    registered,
    costs: price.effectivePrice > 0 ? yuan(price.effectivePrice) : '免费',
    phase: price.isTiered ? `阶梯·${price.phase}` : '固定价',
    tiers: price.isTiered ? summarizePriceTiers(parsePriceTiers(channel)) : '',
    tags: tags.filter(({ label }) => label),
    counts: joined(
      `已报 ${registered} / ${limit ? `${limit} 人` : '不限名额'}`,
      deadline ? `${formatDateTime(deadline)} 截止` : '截止跟随会议结束',
    ),
    form: joined(fields && `固定姓名+手机 · 已配 ${fields} 项字段`, `排序 ${toNumberOr(channel.paixu, 0)}`),
  }
}
export type ChannelCard = ReturnType<typeof toChannelCard>

/**
 * `satisfies` checks the entries yet keeps their keys, from which the type of a filter is derived.
 * A new filter needs only an entry here.
 */
export const channelFilters = {
  all: { label: '全部', keeps: () => true },
  shown: { label: '已启用', keeps: ({ isShown }) => isShown },
  hidden: { label: '已隐藏', keeps: ({ isShown }) => !isShown },
  paid: { label: '收费', keeps: ({ isPaid }) => isPaid },
  free: { label: '免费', keeps: ({ isPaid }) => !isPaid },
  tiered: { label: '阶梯切价', keeps: ({ isTiered }) => isTiered },
} satisfies Record<string, { label: string; keeps: (card: ChannelCard) => boolean }>
export type ChannelFilter = keyof typeof channelFilters

export function filterChannels(cards: ChannelCard[], filter: ChannelFilter, key: string): ChannelCard[] {
  // An empty search keeps all cards that passed the filter, as every text includes "". Name and
  // description are searched as one text, whatever the case of the letters.
  const wanted = key.trim().toLowerCase()
  return cards
    .filter(channelFilters[filter].keeps)
    .filter(({ name, description }) => `${name} ${description}`.toLowerCase().includes(wanted))
}
