/*
 * Pins down how single values are worded and how details of different shapes become lines, using
 * tables of input and expected output.
 */
import { expect, it } from 'vitest'
import { formatNotifyValue, parseNotifyDetail } from './noticeDetails.ts'

// 0 must stay "0": a falsy value isn't a missing one.
it.each([
  [null, '—'],
  ['NULL', '—'],
  [true, '是'],
  [0, '0'],
  [[null, 'a', ''], 'a'],
  [{ name: '陈一诺', remark: null, seat: 3 }, '姓名: 陈一诺；seat: 3'],
])('says %j as "%s"', (value, text) => expect(formatNotifyValue(value)).toBe(text))

// A null in a list and a blank `remark` give no line, whereas a null `old` still shows as a dash
// beside its new value.
it.each<[string, unknown, object[]]>([
  ['words', 'fee: null, by hand', [{ label: '详情', value: 'fee: —, by hand' }]],
  ['what only looks like a record', '{"fee": 3', [{ label: '变更摘要', value: 'fee: 3' }]],
  ['nothing', '{}', []],
  ['ids alone', { id: 1, activityId: 2, appid: 'wx' }, []],
  [
    'changes in a text',
    '{"changes":[{"field":"serviceFee","old":null,"new":500},"x",null]}',
    [
      { label: '劳务费', before: '—', after: '500' },
      { label: '变更项', value: 'x' },
    ],
  ],
  [
    'a record',
    { fee: { before: 1, after: 2 }, isSign: false, remark: '' },
    [
      { label: '费用', before: '1', after: '2' },
      { label: '签字状态', value: '否' },
    ],
  ],
])('reads %s', (_what, detail, lines) => expect(parseNotifyDetail(detail)).toEqual(lines))

it('shows eight lines at most', () => expect(parseNotifyDetail(Array(12).fill('x'))).toHaveLength(8))
