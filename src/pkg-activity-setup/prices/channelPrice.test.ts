/*
 * Pins down which date texts are accepted, how stages come out of a record, and which stage
 * applies at a given time and head count. Both price tables pass midnight of 2026-05-01 as the
 * present, so results don't depend on the day they run; months count from 0, hence the 4.
 */
import { describe, expect, it } from 'vitest'
import { computeChannelPrice, normalizeDateTimeText, parsePriceTiers } from './channelPrice.ts'

// A date without a time lasts until 23:59:59. The text ending in Z keeps its 10:00, while one with
// an offset is refused. Timestamps work in milliseconds and in seconds.
it.each([
  ['2026-5-1', '2026-05-01 23:59:59'],
  ['2026/05/01 9:05', '2026-05-01 09:05:00'],
  ['2026-05-01T10:00:00.000Z', '2026-05-01 10:00:00'],
  ['2026-05-01 10:00:00+08:00', ''],
  ['2026-02-29', ''],
  ['2028-02-29', '2028-02-29 23:59:59'],
  ['2026-05-01 24:00', ''],
  ['null', ''],
  [String(new Date(2026, 4, 1, 8).getTime()), '2026-05-01 08:00:00'],
  [String(new Date(2026, 4, 1, 8).getTime() / 1000), '2026-05-01 08:00:00'],
  ['123456789', ''],
])('the date %s is "%s"', (text, date) => expect(normalizeDateTimeText(text)).toBe(date))

describe('stages', () => {
  it('are read from a list, its text, or the two prices of before', () => {
    // A limit of 0.5 is cut to 0 and so means none.
    const tiers = [
      { price: 1, endTime: '2026-05-01', maxNumber: 0.5 },
      { name: ' B ', maxNumber: '30' },
    ]
    const read = [
      { name: '阶段1', price: '1', endTime: '2026-05-01 23:59:59', maxNumber: '' },
      { name: 'B', price: '0', endTime: '', maxNumber: '30' },
    ]
    expect(parsePriceTiers({ priceTiers: tiers })).toEqual(read)
    expect(parsePriceTiers({ priceTiers: JSON.stringify(tiers) })).toEqual(read)
    expect(parsePriceTiers({ priceTiers: '[oops]' })).toEqual([])
    expect(parsePriceTiers({ price: 80, normalPrice: 120, priceSwitchAt: '2026-06-01' })).toMatchObject([
      { name: '早鸟价', price: '80', endTime: '2026-06-01 23:59:59' },
      { name: '标准价', price: '120', endTime: '' },
    ])
  })

  const tier = (name: string, price: number, endTime = '', maxNumber = 0) => ({
    name,
    price,
    endTime,
    maxNumber,
  })
  // A ends exactly now, which counts as ended. It has no limit and adds no places, so B is full at
  // 50.
  const dated = [tier('A', 1, '2026-05-01 00:00:00'), tier('B', 2, '', 50), tier('C', 3)]
  // Limits add up to 30, 80 and 180. A is free, yet isPaid holds at 29 people because later stages
  // cost money.
  const limited = [tier('A', 0, '', 30), tier('B', 2, '', 50), tier('C', 3, '', 100)]
  it.each([
    [dated, 60, 'C'], // A has ended, B is full
    [dated, 49, 'B'],
    [limited, 29, 'A'],
    [limited, 30, 'B'],
    [limited, 80, 'C'],
    [limited, 999, 'C'],
  ])('%j with %d people', (priceTiers, currentNumber, phase) =>
    expect(
      computeChannelPrice({ priceMode: 1, priceTiers, currentNumber }, new Date(2026, 4, 1).getTime()),
    ).toMatchObject({ phase, isPaid: true, isTiered: true }),
  )
})

// With a switch time but no second price, the first price goes on under the later name.
it.each([
  [{ price: 0 }, 0, '免费'],
  [{ price: '88' }, 88, '固定价'],
  [{ price: -5 }, 0, '免费'],
  [{ priceMode: 1, price: 80, priceSwitchAt: '2026-04-01' }, 80, '标准价'],
  [{ priceMode: '1', price: 80, normalPrice: 120 }, 80, '早鸟价'],
])('%j costs %d: %s', (channel, effectivePrice, phase) =>
  expect(computeChannelPrice(channel, new Date(2026, 4, 1).getTime())).toMatchObject({
    effectivePrice,
    phase,
  }),
)
