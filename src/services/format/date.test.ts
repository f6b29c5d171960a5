/*
 * Pins how date texts, ranges, clock times and form input are read and written. A faked clock
 * stands behind every case, because a missing day or a year left out depends on now. The cases are
 * tables where one row serves as one test, input first and expected result last.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import * as dates from './date.ts'

const { composeDateTime, formatDateRange, formatDateTime, formatShortDateTime, parseTime } = dates
const { addDays, serverDateTime, shiftHourMinute, splitDateTime } = dates

// Month 4 is May. Only Date is faked, so timers run as usual.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 12, 0, 30), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

it.each([
  ['2026-05-12T09:30:00', '2026-05-12 09:30', '05/12 09:30'],
  ['2026-05-12 09:30:45', '2026-05-12 09:30', '05/12 09:30'],
  ['2026-05-12', '2026-05-12', '2026-05-12'],
  ['', '-', ''],
  [null, '-', ''],
])('shows %s', (value, long, short) => {
  expect(formatDateTime(value)).toBe(long)
  expect(formatShortDateTime(value)).toBe(short)
})

// The end is compared with the start's year, not with this one: "2025-05-14" loses its year
// because the start is in 2025 too. Equal times count as no span, which leaves the day alone.
it.each([
  ['', undefined, '待定日期'],
  ['2026-05-12 09:00:00', '', '05/12'],
  ['2026-05-12 09:00:00', '2026-05-12 17:30:00', '05/12 09:00-17:30'],
  ['2026-05-12 09:00:00', '2026-05-12 09:00:00', '05/12'],
  ['2026-05-12', '2026-05-14', '05/12 – 05/14'],
  ['2026-12-30', '2027-01-02', '12/30 – 2027/01/02'],
  ['2025-05-12', '2025-05-14', '2025/05/12 – 05/14'],
])('shows %s to %s', (start, end, text) => {
  expect(formatDateRange(start, end)).toBe(text)
})

// A time that names its own day overrides the date; of a span such as "14:30-15:00" the first time
// counts.
it.each([
  ['2026-05-01', '14:30-15:00', '2026-05-01 14:30:00'],
  ['2026-05-01', '2026-05-02 08:00', '2026-05-02 08:00:00'],
  ['2026-05-01', '2026-05-02 08:00:30', '2026-05-02 08:00:30'],
  ['2026-05-01', ' ', ''],
  ['', '08:00', '2026-05-12 08:00:00'], // half past midnight: in UTC it is still the day before
])('composes "%s" and "%s"', (date, time, text) => {
  expect(composeDateTime(date, time)).toBe(text)
})

/**
 * Local time, so rows without a zone hold on any machine. With +0800, 11:30 less 480 minutes is
 * 03:30 UTC.
 */
const half = new Date(2026, 11, 1, 11, 30).getTime()
it.each([
  ['2026-12-01 11:30:00', half],
  ['2026/12/1 11:30', half],
  ['2026-12-01T11:30:00.000', half],
  [String(half), half],
  [String(half / 1000), half],
  [new Date(half), half],
  ['2026-12-01T11:30:00.000+0800', Date.UTC(2026, 11, 1, 3, 30)],
  ['2026-12-01T11:30:00Z', Date.UTC(2026, 11, 1, 11, 30)],
  ['2026-12-01', new Date(2026, 11, 1).getTime()],
  ['12:30', null],
  [NaN, null],
  [undefined, null],
])('reads %s', (value, time) => {
  expect(parseTime(value)).toBe(time)
})

it('turns what is typed into what forms and the backend want', () => {
  expect(serverDateTime('2026-6-1 8:05', '/')).toBe('2026/06/01 08:05:00')
  expect(serverDateTime('2026/06/01', '-')).toBe('2026-06-01 00:00:00')
  expect([serverDateTime('', '/'), serverDateTime('soon', '/')]).toEqual(['', 'soon'])
  expect(splitDateTime('2026/6/1 9:30:00')).toEqual({ date: '2026-06-01', time: '09:30' })
  expect(splitDateTime('')).toEqual({ date: '', time: '' })
  // Days roll over: December 32 becomes January 1, and March 0 the last of February.
  expect([addDays('2026/12/31', 1), addDays('2026-03-01', -1), addDays('', 1)]).toEqual([
    '2027-01-01',
    '2026-02-28',
    '',
  ])
})

// 0:10 less 15 is -5 minutes, which wraps to 1435, or 23:55.
it.each([
  ['23:50', 15, '00:05'],
  ['0:10', -15, '23:55'],
  ['09:00', -1440, '09:00'],
  ['', 5, '--:--'],
  ['上午', 5, '上午'],
])('shifts "%s" by %i minutes', (clock, minutes, shifted) => {
  expect(shiftHourMinute(clock, minutes)).toBe(shifted)
})
