/*
 * Tests the night count and the stock check for a hotel stay, using one room type with two beds
 * and stock for three nights. Each case changes parts of a one-night stay and compares the whole
 * result: rooms left, total and warning.
 */
import { expect, it } from 'vitest'
import { checkStock, nightsBetween } from './stockCheck.ts'

const room = { price: 360, bedPrice: null, bedNumber: 2 }
/**
 * The middle night has no price, so the room's 360 applies: two nights from 02-28 cost 400 + 360 =
 * 760.
 */
const stocks = [
  { stockDate: '2027-02-28', spareNumber: 3, price: 400, bedPrice: null },
  { stockDate: '2027-03-01', spareNumber: 0.5, price: null, bedPrice: null },
  { stockDate: '2027-03-02', spareNumber: 4, price: 0, bedPrice: 150 },
]
const stay = { roomType: 0, quantity: 1, inDate: '2027-02-28', outDate: '2027-03-01' }

// One bed for 03-01 and 03-02 costs 360 / 2 + 150 = 330 and needs 0.5 of a room, exactly what is
// left. In the last case four nights lack stock, but the warning names only the first three.
it.each([
  ['a night', {}, 3, 400, ''],
  [
    'the fullest night counts',
    { outDate: '2027-03-02' },
    0.5,
    760,
    '区间最低剩余仅 0.5 间，不足本次需占 1 间',
  ],
  ['a bed takes half a room and half its price', { roomType: 1 }, 3, 200, ''],
  [
    'half a room is enough for a bed',
    { roomType: 2, inDate: '2027-03-01', outDate: '2027-03-03' },
    0.5,
    330,
    '',
  ],
  ['free is a price', { inDate: '2027-03-02', outDate: '2027-03-03', quantity: 2 }, 4, 0, ''],
  [
    'a night without stock costs nothing yet',
    { inDate: '2027-03-02', outDate: '2027-03-07', roomType: 1 },
    0,
    150,
    '03-03、03-04、03-05 未铺设库存，下单将被拦截，请先去「控房日历」补建',
  ],
])('%s', (_, change, least, total, warning) =>
  expect(checkStock(room, stocks, { ...stay, ...change })).toEqual({ least, total, warning }),
)

it('knows no stay that ends before it begins', () => {
  expect(nightsBetween('2027-03-03', '2027-03-01')).toBe(0)
  expect(checkStock(room, stocks, { ...stay, outDate: stay.inDate })).toBeUndefined()
})
