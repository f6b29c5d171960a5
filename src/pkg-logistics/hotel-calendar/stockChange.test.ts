/*
 * Follows changes of stock from the form to what is sent, for one day, for picked days and for a
 * range of dates. Two sample cells carry the tests of single days: one without stock and one with
 * 20 rooms, 19 of them taken. The tables change one or two fields of a valid form and name the
 * fault that has to come first, or an empty text for none.
 */
import { expect, it } from 'vitest'
import { touchedIn } from '@/components/formMerge.ts'
import type { StockCell } from './stockCells.ts'
import {
  batchChange,
  batchFault,
  changeQuickly,
  chooseOperation,
  dayChange,
  dayFault,
  newBatchForm,
  newRangeForm,
  quickChanges,
  rangeChange,
  rangeFault,
  rangeMeans,
  toDayForm,
  transferChange,
  transferFault,
  type BatchForm,
  type DayForm,
  type RangeForm,
} from './stockChange.ts'

/**
 * Has no id, so it stands for a day with nothing on sale; its prices are there all the same, as a
 * cell takes them from its room type.
 */
const blank: StockCell = {
  key: '8201|2026-05-12',
  id: '',
  hotelActivityRoomId: '8201',
  roomName: '标准双床房',
  stockDate: '2026-05-12',
  number: 0,
  alreadyNumber: 0,
  spareNumber: 0,
  price: 360,
  bedPrice: 180,
  whitelistPrice: null,
  whitelistNumber: null,
  whitelistSpareNumber: 0,
}
const day: StockCell = {
  ...blank,
  id: '7',
  number: 20,
  spareNumber: 1,
  alreadyNumber: 19,
  whitelistNumber: 3,
}

/** What is sent after somebody has changed the form. */
function send(cell: StockCell, change: (form: DayForm) => void) {
  // Two separate forms from the same cell: `change` writes into one, and the other stays as it was
  // to compare with.
  const before = toDayForm(cell)
  const form = toDayForm(cell)
  change(form)
  return dayChange(form, cell, touchedIn(before, form))
}

/**
 * What goes out when nothing is changed. The whitelist price is null in the cell and therefore
 * absent, while the quota of 3 brings its whitelistOpType along.
 */
const kept = { price: 360, bedPrice: 180, whitelistNumber: 3, whitelistOpType: 1, remark: '手机端单元格快调' }
const sameDay = { id: '7', hotelActivityRoomId: '8201', stockDate: '2026-05-12' }

it('sends a count only if somebody changed it, and all prices', () => {
  // Saving an untouched form must not send the total of 20 again: opType is 0 and there is no
  // number.
  expect(send(day, () => {})).toEqual({ ...sameDay, ...kept, opType: 0 })
  expect(send(day, (form) => (form.price = '399.5'))).toEqual({
    ...sameDay,
    ...kept,
    opType: 0,
    price: 399.5,
  })
  expect(send(day, (form) => (form.count = '18'))).toEqual({ ...sameDay, ...kept, opType: 1, number: 18 })
  // With 'none' the typed 18 is dropped. A price of '0' is still sent, and emptying the quota
  // takes whitelistOpType away with it.
  expect(
    send(day, (form) => {
      form.count = '18'
      chooseOperation(form, 'none')
      form.whitelistPrice = '0'
      form.whitelistNumber = ''
    }),
  ).toEqual({ ...sameDay, opType: 0, price: 360, bedPrice: 180, whitelistPrice: 0, remark: kept.remark })
})

it('puts a day on sale that had nothing', () => {
  // Nothing was touched, but a day without an id always sends its count, here the 10 it was filled
  // with.
  expect(send(blank, () => {})).toEqual({
    hotelActivityRoomId: '8201',
    stockDate: '2026-05-12',
    opType: 1,
    number: 10,
    price: 360,
    bedPrice: 180,
    remark: kept.remark,
  })
})

it('forgets a count that nobody typed as soon as it would mean something else', () => {
  // 'set' is chosen already, so choosing it again keeps the 20; 'add' clears it, since nobody
  // typed it.
  const form = toDayForm(day)
  chooseOperation(form, 'set')
  expect(form.count).toBe('20')
  chooseOperation(form, 'add')
  expect(form.count).toBe('')
  expect(dayFault(form, day)).toBe('请填写目标间数')
  const stop = quickChanges.find(({ label }) => label === '余量清零止售')!
  changeQuickly(form, stop)
  expect(send(day, (other) => Object.assign(other, form))).toMatchObject({
    opType: 4,
    number: 0,
    remark: '手机端一键止售',
  })
  // The 0 came from the quick change, so it goes, and so does the remark about stopping the sale.
  chooseOperation(form, 'add')
  expect(form).toMatchObject({ count: '', remark: '' })
  // A typed 2 differs from what was filled in, so it stays when the operation changes.
  form.count = '2'
  chooseOperation(form, 'subtract')
  expect(form.count).toBe('2')
})

const unreadable = '请输入有效的金额或间数'
it.each<[StockCell, Partial<DayForm>, string]>([
  [day, { count: '-3' }, '请填写目标间数'],
  [day, { count: '两间' }, '请填写目标间数'],
  [day, { count: '2.5' }, ''],
  [day, { count: '', operation: 'none' }, ''],
  [day, { bedPrice: '180元' }, unreadable],
  [day, { whitelistNumber: '-1' }, unreadable],
  [blank, { count: '' }, '补建库存需填写总间数与整间价'],
  [blank, { price: '' }, '补建库存需填写总间数与整间价'],
  [blank, { count: '0', price: '0' }, ''],
])('one day %#: %o', (cell, change, fault) => {
  expect(dayFault({ ...toDayForm(cell), ...change }, cell)).toBe(fault)
})

it('moves rooms between the pools, some or all that are left', () => {
  const form = toDayForm(day)
  const sent = { ...sameDay, transferDirection: 'normal_to_whitelist', remark: '手机端池间调拨' }
  expect(transferChange(form, day)).toEqual({ ...sent, transferAllSpare: false, transferAmount: 1 })
  // An amount of 0 is a fault only while `all` is off. With `all` on, the amount is neither
  // checked nor sent.
  form.transfer.amount = '0'
  expect(transferFault(form)).toBe('请输入大于 0 的调拨间数')
  form.transfer.all = true
  expect(transferFault(form)).toBe('')
  expect(transferChange(form, day)).toEqual({ ...sent, transferAllSpare: true })
})

it.each<[number, Partial<BatchForm>, string]>([
  [0, { count: '1' }, '请先选择至少一个单元格'],
  [2, {}, '请输入批量调整间数'],
  [2, { operation: 'none' }, ''],
  [2, { count: '1', whitelistPrice: '免费' }, unreadable],
  [2, { count: '1', quotaOperation: 'set' }, unreadable],
  [2, { count: '1', whitelistNumber: '三' }, ''],
  [2, { count: '0', quotaOperation: 'add', whitelistNumber: '2' }, ''],
])('%i picked days, %o', (cells, change, fault) => {
  // The quota '三' passes while its operation is 'none', because it won't be sent.
  expect(batchFault({ ...newBatchForm(), ...change }, cells)).toBe(fault)
})

it('changes the picked days alike', () => {
  const form: BatchForm = { ...newBatchForm(), count: '2', quotaOperation: 'add', whitelistNumber: '1' }
  // Of each cell just the room type and the day are sent, and the empty prices are left out.
  expect(batchChange(form, [day])).toEqual({
    cells: [{ hotelActivityRoomId: '8201', stockDate: '2026-05-12' }],
    stockOpType: 'add',
    stockNumber: 2,
    whitelistStockOpType: 'add',
    whitelistNumber: 1,
    autoCreateIfAbsent: true,
    remark: '手机端矩阵批量调控',
  })
  form.quotaOperation = 'none'
  expect(batchChange(form, [day])).not.toHaveProperty('whitelistNumber')
})

/**
 * Starts near the end of May so that the range runs into June, and takes its price from the first
 * of the two room types.
 */
const range = newRangeForm(
  [
    { id: '8201', price: 360 },
    { id: '8202', price: 580 },
  ],
  '2026-05-30',
)

it.each<[Partial<RangeForm>, string]>([
  [{}, ''],
  [{ endDate: '2026-05-30' }, ''],
  [{ endDate: '2026-05-29' }, '请选择有效的起止日期'],
  [{ roomIds: [] }, '请至少选择一个房型'],
  [{ count: '' }, '请输入每日间数'],
  [{ price: '360元' }, unreadable],
])('whole weeks, %o: "%s"', (change, fault) => {
  expect(rangeFault({ ...range, ...change })).toBe(fault)
})

it('says what it will do to which days, and does that', () => {
  expect(rangeChange(range)).toEqual({
    hotelActivityRoomIds: ['8201', '8202'],
    startDate: '2026-05-30',
    endDate: '2026-06-03',
    stockOpType: 'set',
    stockNumber: 20,
    price: 360,
    autoCreateIfAbsent: true,
    remark: '手机端区间一键铺房',
  })
  // Both ends count: 30 and 31 May and 1 to 3 June make 5 days.
  expect(rangeMeans(range, ['标准双床房', '行政大床房'])).toBe(
    '「标准双床房、行政大床房」，2026-05-30 至 2026-06-03 共 5 天：每日设为总量 20 间 · 整间价 ¥360。',
  )
})
