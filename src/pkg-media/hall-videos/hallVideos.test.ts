/*
 * Checks how a hall video's form becomes an update, how weights are renumbered, and how durations
 * and sizes are written. One record serves all payload cases; each case changes a single field of
 * its form.
 */
import { expect, it, test } from 'vitest'
import { formatClockDuration, formatFileSize } from '@/services/format/media.ts'
import { buildVideoUpdatePayload, renumberPaixu, toVideoForm } from './hallVideos.ts'

/**
 * The status is null on purpose: the cases below show when it is sent back as it is and when it
 * becomes 1.
 */
const record = {
  id: 7,
  activityId: 1,
  placeId: 11,
  filename: '第1讲',
  categoryId: 5,
  paixu: 20,
  status: null,
  url: 'x',
}

// An empty text, "0" and "uncategorized" all mean no chapter: the id goes out as null and
// clearCategory says so.
it.each([
  ['5', { categoryId: '5', clearCategory: false }],
  ['', { categoryId: null, clearCategory: true }],
  ['0', { categoryId: null, clearCategory: true }],
  ['uncategorized', { categoryId: null, clearCategory: true }],
])('a video goes into the chapter "%s"', (categoryId, sent) => {
  const form = { ...toVideoForm(record), categoryId }
  const sentBack = { url: 'x', status: null } // nobody touched them
  expect(buildVideoUpdatePayload(record, form, new Set())).toMatchObject({ ...sent, ...sentBack })
})

// Weights are capped at 99,999, kept from going below 0 and rounded; text that isn't a number
// becomes 0. With "status" among the touched fields, the null status goes out as 1.
test.each([
  ['120000', 99_999],
  ['-5', 0],
  ['abc', 0],
  ['2.5', 3],
])('a weight of %s is sent as %s', (paixu, sent) => {
  const form = { ...toVideoForm(record), paixu }
  expect(buildVideoUpdatePayload(record, form, new Set(['status']))).toMatchObject({ paixu: sent, status: 1 })
})

// The place in the list times ten: "c" stands third and gets 30, although the second entry is left
// out.
it('weights follow the order, and leave a place to what has no id', () => {
  expect(renumberPaixu([{ id: 'a' }, { id: '' }, { id: 'c' }])).toEqual([
    { id: 'a', paixu: 10 },
    { id: 'c', paixu: 30 },
  ])
})

// Seconds are rounded before they are split: 3599.6 becomes 3600, a full hour. Units are steps of
// 1024, so 500 bytes are under half a KB and show as 0.
test.each([
  [formatClockDuration(59), '00:59'],
  [formatClockDuration(3599.6), '01:00:00'],
  [formatClockDuration(-5), '00:00'],
  [formatFileSize(500), '0 KB'],
  [formatFileSize(1_048_576), '1.0 MB'],
  [formatFileSize(2 ** 31), '2.00 GB'],
  [formatFileSize(null), '0 MB'],
])('%s', (text, wanted) => expect(text).toBe(wanted))
