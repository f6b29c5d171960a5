/*
 * Carries the shop's settings from the server's row to a form of texts, checks them and turns them
 * back into a request body. It also words the terms of shipping and reads the banners of the home
 * page. `shopFault` and `shopBody` put the same values in place of empty fields, so what was
 * checked is what is sent; a change to one of these values has to be made in both, and in
 * `toShopForm`.
 */
import { clashFrom, newsOfYuan } from '@/components/formMerge.ts'
import { normalizeId } from '@/services/format/id.ts'
import { readNumber, round2, toNumberOr, yuan } from '@/services/format/number.ts'
import { countOf, isOne, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'
import { forceHttpsOss } from '@/services/images.ts'

/** The shop's settings as they are typed. What the console doesn't know of them goes back as it came. */
export type ShopForm = ReturnType<typeof toShopForm>

/** A figure as a field shows it */
export const figureText = (value: unknown, absent = '') => String(toNumberOr(value, absent))

export const toShopForm = (row: Row = {}) => ({
  ...textsOf(row, 'shopName', 'notice', 'contactPhone'),
  logoUrl: forceHttpsOss(textOf(row.logoUrl)),
  freight: figureText(row.freightAmount, '0'),
  /** Empty: never free */
  freeFrom: figureText(row.freeFreightAmount),
  expireMinutes: figureText(row.orderExpireMinutes, '30'),
  completeDays: figureText(row.autoCompleteDays, '15'),
  showSales: toNumberOr(row.showSales, 1) !== 0,
  isOpen: isOne(row.enabled),
})

/**
 * An empty field gives `absent`, so clearing the minutes until a payment expires means 30.
 */
const wholeOf = (text: string, absent: number) => readNumber(text, { whole: true }) ?? absent
/**
 * NaN fails here, as every comparison with it is false, and so counts as out of range. Both ends
 * are allowed: 5 and 120 minutes pass, 4 doesn't.
 */
const isWithin = (value: number, least: number, most = Infinity) => value >= least && value <= most

/**
 * Gives an empty text where nothing is wrong. Notice and phone aren't checked, since `shopBody`
 * cuts them to length.
 */
export function shopFault(form: ShopForm): string {
  const name = form.shopName.trim()
  const problems: [unknown, string][] = [
    [!name, '请输入商城名称'],
    [name.length > 100, '商城名称不能超过 100 字'],
    [!isWithin(readNumber(form.freight) ?? 0, 0), '固定运费须为大于等于 0 的金额'],
    [!isWithin(readNumber(form.freeFrom) ?? 0, 0), '满额包邮门槛须为大于等于 0 的金额，或留空表示不包邮'],
    [!isWithin(wholeOf(form.expireMinutes, 30), 5, 120), '支付超时须在 5 ~ 120 分钟之间'],
    [!isWithin(wholeOf(form.completeDays, 15), 1, 60), '自动确认收货天数须在 1 ~ 60 天之间'],
  ]
  return firstProblem(problems)
}

/** What buyers pay, if a colleague has changed it, too */
export function shopClash({ freight, freeFrom }: ShopForm, ...records: [seen: Row, now: Row]) {
  const [seen, now] = records.map(toShopForm) as [ShopForm, ShopForm]
  return clashFrom(
    newsOfYuan('固定运费', freight, seen.freight, now.freight),
    newsOfYuan('满额包邮门槛', freeFrom, seen.freeFrom, now.freeFrom),
  )
}

export function shopBody(form: ShopForm) {
  // Null when the field is empty, and it must reach the server as null: 0 would be a threshold
  // that every order meets.
  const freeFrom = readNumber(form.freeFrom)
  return {
    shopName: form.shopName.trim(),
    logoUrl: forceHttpsOss(form.logoUrl),
    notice: form.notice.trim().slice(0, 500),
    contactPhone: form.contactPhone.trim().slice(0, 30),
    freightAmount: round2(readNumber(form.freight) ?? 0),
    freeFreightAmount: freeFrom === null ? null : round2(freeFrom),
    orderExpireMinutes: wholeOf(form.expireMinutes, 30),
    autoCompleteDays: wholeOf(form.completeDays, 15),
    showSales: Number(form.showSales),
    enabled: Number(form.isOpen),
  }
}

/**
 * Entries may be falsy: with no threshold the second is the number 0, and without a phone the
 * third is an empty text.
 */
export function shopTerms(row: Row) {
  const freeFrom = countOf(row.freeFreightAmount)
  return [
    `运费 ${yuan(countOf(row.freightAmount))}`,
    freeFrom && `满 ${yuan(freeFrom)} 包邮`,
    textOf(row.contactPhone).replaceAll('-', '\u2011'), // no line ends in a number
  ]
}

// ---------- Banners of its home page ----------

export const bannerLinkTypes = [
  { value: 'none', label: '不跳转' },
  { value: 'product', label: '跳指定商品' },
  { value: 'category', label: '跳商品分类' },
]
/**
 * Anything but the three known values counts as 'none'; `link` of the banner still holds the
 * original.
 */
const linkTypeOf = (value: unknown) => bannerLinkTypes.find((type) => type.value === value)?.value ?? 'none'

export type MallBanner = ReturnType<typeof toMallBanner>

export const toMallBanner = (row: Row) => ({
  id: normalizeId(row.id),
  name: textOf(row.title) || '未命名轮播',
  imageUrl: forceHttpsOss(textOf(row.imageUrl)),
  linkType: linkTypeOf(row.linkType),
  linkId: normalizeId(row.linkId),
  sort: toNumberOr(row.sort, 0),
  isOn: isOne(row.status, 1),
  /** As it came: a kind of link that the console doesn't know stays one */
  link: { linkType: row.linkType, linkId: row.linkId },
})
