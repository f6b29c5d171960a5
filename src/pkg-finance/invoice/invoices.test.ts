/*
 * Checks the pure functions behind invoice requests: counting, completing from the pool, editing,
 * noticing clashes, copying and searching. Nothing is mocked, as rows go in and plain values come
 * out. `order` passes a raw row through `toRequest`, and `found` wraps such orders as a page of
 * the server's answer, so the cases also depend on how rows are read.
 */
import { expect, it } from 'vitest'
import type { Row } from '@/services/format/record.ts'
import { changesIn, choose, clash, takeTitle, toBody, toRequestForm, want } from './invoiceForm.ts'
import { completeFrom, countsOf, fullText, mergeTitles, toRequest, toTitle } from './invoices.ts'

/**
 * Attendee 7 with number 139 unless a case says otherwise; the pool cases below match on these
 * two.
 */
const order = (row: Row = {}) => toRequest({ id: 1, isInvoice: 1, activityUserId: 7, mobile: '139', ...row })
const found = (totalCount: number, ...rows: Row[]) => ({ totalCount, list: rows.map(order) })
const [open, issued] = [{ invoiceStatus: 1 }, { invoiceFileUrl: 'a.pdf' }]

// In the first case 3 open and 4 issued leave 3 of 10 unexplained, and they count as pending: 10 -
// 4 = 6. In the third, the first order answered for "issued" isn't issued, so the totals can't be
// believed. Empty lists have no first order to object to, hence zeros and not null.
it.each([
  ['its own totals', [found(10, {}), found(3, open), found(4, issued)], { all: 10, pending: 6, done: 4 }],
  ['no orders', [found(0), found(0), found(0)], { all: 0, pending: 0, done: 0 }],
  ['all orders, whatever was asked', [found(9, {}), found(9, {}), found(9, {})], null],
  ['orders without an invoice', [found(9, { isInvoice: 0 }), found(1, open), found(1, issued)], null],
] as const)('counts by the server, which answers %s', (_, [all, pending, done], counts) => {
  expect(countsOf([all, pending, done])).toEqual(counts)
})

// Columns: what the order has itself, whom the pool's entry belongs to, the name expected, and
// whether it came from the pool. An entry with an attendee's id is matched by that id alone, so
// sharing 139 with attendee 8 gives nothing.
it.each([
  ['the attendee’s own', {}, { activityUserId: 7, mobile: '1' }, '医院', true],
  ['of a shared number, but another attendee’s', {}, { activityUserId: 8, mobile: '139' }, '', false],
  ['of that number, nobody’s', {}, { mobile: '139' }, '医院', true],
  ['none needed', { invoiceName: '学会', invoiceCode: '9' }, { activityUserId: 7 }, '学会', false],
  ['another title’s', { invoiceName: '学会' }, { activityUserId: 7 }, '学会', false],
  ['another tax number’s', { invoiceCode: '9' }, { activityUserId: 7 }, '', false],
])('completes an order from the pool: %s', (_, own, collected, name, isFromPool) => {
  const pool = [toRequest({ invoiceName: '医院', invoiceCode: '1A', ...collected })]
  const done = completeFrom(pool)(order(own))
  expect([done.invoiceName, done.isFromPool]).toEqual([name, isFromPool])
  // Where the pool isn't used, the order's own number must come through untouched, even an empty
  // one.
  expect(done.invoiceCode).toBe(isFromPool ? '1A' : order(own).invoiceCode)
})

it('sends only what its kind of invoice names', () => {
  const form = toRequestForm(order({ invoiceName: '医院', invoiceType: '企事业单位', invoiceCode: ' 1A ' }))
  choose(form, { invoiceNature: '增值税专用发票' })
  form.invoiceBank = '银行'
  const special = { invoiceNature: '增值税专用发票', invoiceType: '企业/事业单位', invoiceBank: '银行' }
  expect(toBody(form)).toMatchObject({ ...special, invoiceCode: '1A' })
  choose(form, { invoiceType: '个人/非企业单位' })
  expect(toBody(form)).toMatchObject({ invoiceNature: '普通发票', invoiceCode: '', invoiceBank: '' })
  // Wanting none empties the nature too, and that is what makes wanting one again start from the
  // usual choice.
  want(form, 0)
  want(form, 1)
  expect(toBody(form)).toMatchObject({
    invoiceName: '',
    ...special,
    invoiceNature: '普通发票',
    invoiceBank: '',
  })
})

it('takes one company’s details away with it, but for what was typed', () => {
  const form = toRequestForm(order({ invoiceName: '甲', invoiceCode: '1A', invoiceBank: '甲行' }))
  const typed = new Set(['invoiceAddress', 'invoiceMobile'])
  // `typed` is one set for both calls, and `takeTitle` takes names out of it.
  const take = (row: Row, before: string) => takeTitle(form, toTitle(row), { before, typed })
  Object.assign(form, { invoiceAddress: '城东路', invoiceMobile: '0571' })
  // Same company as before: nothing is cleared, so the bank stays. The title brings a phone, which
  // therefore no longer counts as typed.
  take({ invoiceName: '甲', invoiceCode: '2A', invoiceMobile: '0572' }, '甲')
  expect(form).toMatchObject({ invoiceCode: '2A', invoiceBank: '甲行', invoiceMobile: '0572' })
  // Another company: code, bank and the phone from the library go, while the address, still in
  // `typed`, stays.
  take({ invoiceName: '乙' }, '甲')
  expect(form).toMatchObject({ invoiceName: '乙', invoiceAddress: '城东路' })
  expect([form.invoiceCode, form.invoiceBank, form.invoiceMobile]).toEqual(['', '', ''])
})

// Each case lays another's changes over 甲 1A, while the form here says 乙. A changed mobile isn't
// part of the title, and the same change made by both is no clash.
it.each([
  ['a number', { mobile: '137' }, ''],
  ['the same', { invoiceName: '乙', invoiceCode: '1A' }, ''],
  ['another company', { invoiceName: '丙', invoiceCode: '3C' }, '开票资料已有变动，现为「丙 3C」'],
  ['none wanted', { isInvoice: 0, invoiceName: '' }, '开票资料已有变动，现为「无需开票」'],
  ['a remark', { invoiceRemark: '急' }, '备注信息已变为「急」'],
  [
    'both',
    { invoiceName: '丙', invoiceRemark: '急' },
    '开票资料已有变动，现为「丙 1A」；备注信息已变为「急」',
  ],
])('tells who changes title and remark what others have changed meanwhile: %s', (_, theirs, news) => {
  const sent = { invoiceName: '甲', invoiceCode: '1A' }
  const form = { ...toRequestForm(order(sent)), invoiceName: '乙', invoiceRemark: '周五前' }
  // Without news the result is an empty string, not the closing request on its own.
  expect(clash(form, order(sent), order({ ...sent, ...theirs }))).toBe(news && `${news}，请核对后再保存`)
})

it('changes what differs from a registration, and never empties a name', () => {
  const sent = { contact: '宋时雨', invoiceNature: '普通发票', invoiceType: '企业/事业单位' }
  const known = toRequest({ id: 9, activityUserId: 7, invoiceName: '医院', invoiceCode: '1A' })
  const shown = completeFrom([known])(order(sent))
  // Compared with the row as sent, not with what was shown: name and tax number from the pool
  // count as changes. The blank contact is dropped, and equal nature and type are left out.
  expect(changesIn({ ...toRequestForm(shown), contact: ' ', mobile: '137' }, shown)).toEqual({
    mobile: '137',
    invoiceName: '医院',
    invoiceCode: '1A',
  })
})

it('copies all that is known, a line a fact', () => {
  const known = { invoiceTitle: '医院', invoiceTaxNo: '1A', contact: '宋时雨', email: 'a@b.example' }
  expect(fullText(order({ ...known, invoiceRemark: '急' }))).toBe(
    '抬头：医院\n税号：1A\n邮箱：a@b.example\n收票人：宋时雨 139\n备注：急',
  )
})

it('finds library titles by any of their texts', () => {
  const library = [{ invoiceCode: 'ys1' }, { invoiceBank: 'YS 银行' }, { invoiceName: '医院' }].map(toTitle)
  // Two of the library match whatever the case of their letters; the looked-up title counts
  // without being matched again: 1 + 2 = 3.
  expect(mergeTitles([toTitle({ id: 5 })], library, 'Ys')).toHaveLength(3)
})
