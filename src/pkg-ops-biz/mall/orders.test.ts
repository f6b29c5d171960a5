/*
 * Pins down how mall orders are read and shipped: finding an order number in scanned text, turning
 * a raw row into an order, naming log entries, and filling in the shipping form. The shipping case
 * changes one form step by step, so each check builds on the ones before it.
 */
import { expect, it } from 'vitest'
import { deedOf, extractMallOrderSn, mallOrderLogActionLabel, toMallOrder } from './orders.ts'
import { chooseCourier, shipBody, shipFault, toShipForm } from './shipping.ts'

// The third link has its query behind the "#" and the name in other capitals. The fourth can't be
// decoded, so its value comes back as it stands.
it.each([
  [' MALL: GM1021 ', 'GM1021'],
  ['mall:GM1021', 'GM1021'],
  ['https://x.example/#/mall/order?id=1&OrderSn=GM%2D7#top', 'GM-7'],
  ['https://x.example/?orderSn=%E4%ZZ', '%E4%ZZ'],
  ['13800000021', '13800000021'],
  ['  ', ''],
])('finds the order number in "%s"', (text, orderSn) => expect(extractMallOrderSn(text)).toBe(orderSn))

it('reads an order: zero is an amount, and only three states wait for staff', () => {
  const order = toMallOrder({
    id: 7,
    status: ' wait_ship ',
    payAmount: 0,
    totalAmount: 71,
    contact: '孟子涵',
  })
  // `payAmount` is 0 and `totalAmount` 71: a fallback that skipped zero would give 71.
  expect(order).toMatchObject({ id: '7', status: 'WAIT_SHIP', amount: 0, paid: 0, receiverName: '孟子涵' })
  expect(toMallOrder({ receiverAddress: ' 云杉路 1 号 ' }).address).toBe('云杉路 1 号')
  // "constructor" is there because a plain lookup in an object would find the inherited member of
  // that name.
  const labels = ['WAIT_PAY', 'WAIT_SHIP', 'SHIPPED', 'PAID', 'REFUNDING', 'constructor', '']
  expect(labels.map((status) => deedOf({ status })?.label)).toEqual([
    '关闭订单',
    '立即发货',
    '改物流',
    ...Array(4),
  ])
})

it.each([
  [{ action: 'ship' }, '订单发货'],
  [{ action: 'AUDIT', toStatus: 'SHIPPED' }, '已发货'],
  [{ action: 'audit' }, 'AUDIT'],
  [{}, '状态变更'],
])('names a log entry %o', (log, label) => expect(mallOrderLogActionLabel(log)).toBe(label))

it('gives a voucher to whoever picks the order up, and takes it back from a courier', () => {
  const order = { orderSn: 'GM1021', id: '9021' }
  const form = toShipForm()
  expect(shipFault(form)).toBe('请输入或扫码识别快递单号')
  chooseCourier(form, '现场自提', order)
  expect(shipBody(form)).toEqual({ shippingCompany: '现场自提', shippingNo: 'SELF-GM1021' })
  chooseCourier(form, '顺丰速运', order)
  expect(form.number).toBe('')

  // The courier is set without `chooseCourier`, so no number was filled in. Picking up needs none,
  // and `shipBody` supplies its own text.
  Object.assign(form, { courier: '现场自提' })
  expect(shipFault(form)).toBe('')
  expect(shipBody(form).shippingNo).toBe('现场自提核销')
  form.number = '现场自提核销'
  chooseCourier(form, '自定义快递', order)
  // That text is also cleared on a change of courier. Number and company are both missing now, and
  // the company is reported first.
  expect([form.number, shipFault(form)]).toEqual(['', '请输入或选择物流公司'])

  // A number that somebody typed is kept, unlike the voucher.
  form.number = 'YD1'
  chooseCourier(form, '现场自提', order)
  expect(form.number).toBe('YD1')
})

it('opens a shipped order on its courier', () => {
  const shipped = (shippingCompany: string) =>
    toShipForm({ status: 'SHIPPED', shippingCompany, shippingNo: 'YD1' })
  expect(shipped('京东物流')).toEqual({ courier: '京东物流', company: '', number: 'YD1' })
  expect(shipped('山海快运')).toEqual({ courier: '自定义快递', company: '山海快运', number: 'YD1' })
  // Without a courier the stored number isn't taken over either.
  expect(shipped('').number).toBe('')
})
