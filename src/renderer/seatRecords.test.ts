/*
 * Feeds raw records to toSeatSlot and compares only the fields named in each expectation, since
 * toMatchObject ignores the others.
 */
import { expect, it } from 'vitest'
import { toSeatSlot } from './seatRecords.ts'

// An empty assignment still occupies a seat, while a text in its place doesn't. A posZ of 0 counts
// as given and wins over rowIndex 4; only null or undefined fall back to the grid.
it.each([
  [{ slotId: 7 }, { id: '7', slotType: 'SEAT', occupied: false, signed: false, assignment: null }],
  [{ assignment: {} }, { occupied: true, signed: false, assignment: { id: '', contact: '' } }],
  [{ assignment: { signType: '1' } }, { signed: true }],
  [
    { occupied: '0', signed: '0', isLocked: '0' },
    { occupied: false, signed: false, isLocked: false },
  ],
  [
    { assignment: 'x', signed: true },
    { occupied: false, signed: true, assignment: null },
  ],
  [
    { slotType: 'disabled', occupied: true, occupantName: '陈一诺' },
    { slotType: 'DISABLED', isVip: false, occupied: false, assignment: null },
  ],
  [{ zoneName: '贵宾区' }, { slotType: 'SEAT', isVip: true }],
  [{ displayLabel: 'A1', effectiveLabel: '1排1座' }, { displayLabel: '1排1座' }],
  [
    { posX: '3.5', posZ: 0, colIndex: 2, rowIndex: 4 },
    { posX: 3.5, posY: 0, posZ: 0 },
  ],
  [
    { colIndex: 2, rowIndex: 4 },
    { posX: 2, posZ: 4 },
  ],
])('tidies %j', (sent, seat) => expect(toSeatSlot(sent)).toMatchObject(seat))
