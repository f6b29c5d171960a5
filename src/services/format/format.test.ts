/*
 * Pins the small text helpers: ids, labels for codes, spreadsheet export, file names, phone
 * numbers, flags, and filling a record from its list row. Many cases map one helper over a list
 * and compare the whole result, so inputs and expected values must stay in the same order.
 */
import { expect, it, vi } from 'vitest'
import { toCsv } from './csv.ts'
import { buildExportFileName, cleanFileName, fileKey, fileNameFromUrl, isImageUrl } from './fileName.ts'
import { normalizeId } from './id.ts'
import {
  mallOrderStatusLabel,
  payStatusLabel,
  payStatusTone,
  stageScreenModeLabel,
  staffRoleLabel,
} from './labels.ts'
import { compactMobiles, normalizeTelNumber } from './mobile.ts'
import { flagOf, withListed } from './record.ts'

it('knows ids', () => {
  expect([null, ' null ', 'undefined', '', 0, ' 42 '].map(normalizeId)).toEqual(['', '', '', '', '0', '42'])
})

it('names the codes of the backend', () => {
  // Blank values and NaN are unknown, a number without an entry counts as in progress, and a word
  // is shown as it came.
  const pay = [3, '3', 9, '', null, undefined, NaN, 'word'].map((value) => payStatusLabel(value))
  expect(pay).toEqual(['退款中', '退款中', '处理中', ...Array(4).fill('未知'), 'word'])
  expect([1, '5', 9, 'word'].map(payStatusTone)).toEqual(['ok', 'danger', 'slate', 'slate'])
  expect([' paid ', 'NEW', ''].map(mallOrderStatusLabel)).toEqual(['待发货', '处理中', '未知'])
  // The arrow keeps map's index out of the second parameter: index 0 would be taken for `online`
  // and give the offline label.
  const modes = ['ppt', 'NEW_MODE', '', '自定义 a'].map((mode) => stageScreenModeLabel(mode))
  expect(modes).toEqual(['PPT 放映中', '在线运行', '在线运行', '自定义 a'])
  expect(stageScreenModeLabel('PPT', false)).toBe('离线')
  // Role ids are compared strictly, so the text "6" finds no preset.
  expect([6, '6', 99].map(staffRoleLabel)).toEqual(['现场核销员', '工作人员', '工作人员'])
})

it('writes tables that a spreadsheet shows and does not run', () => {
  // The tab before "=" must not hide the formula from the guard. The fee is a number, so its minus
  // sign gets neither quote nor apostrophe.
  const rows = [{ name: '陈"一"诺', note: '\t=HYPERLINK("x")', fee: -5 }]
  const text = toCsv(
    [
      ['姓名', (row) => row.name],
      ['备注', (row) => row.note],
      ['金额', (row) => row.fee],
      ['空', () => null],
      ['单号', () => '1234567890123456789'],
    ],
    rows,
  )
  expect(text).toBe(
    '\uFEFF"姓名","备注","金额","空","单号"\r\n"陈""一""诺","\'\t=HYPERLINK(""x"")",-5,"","=""1234567890123456789"""',
  )
})

it('makes file names', () => {
  // A run of forbidden signs becomes one underscore, while spaces inside stay.
  expect(cleanFileName(' 年会: A/B\\\n?.pdf')).toBe('年会_ A_B_.pdf')
  // Here spaces are replaced too. "///" shrinks to "_", which is stripped to nothing, so the name
  // drops out just as an empty one does.
  const names = [' 1号厅: 主会场 ', '', '///'].map((name) =>
    buildExportFileName('播控 复盘', name, '.xlsx', new Date(2026, 2, 5)),
  )
  const without = '播控_复盘_2026-03-05.xlsx'
  expect(names).toEqual(['播控_复盘_1号厅_主会场_2026-03-05.xlsx', without, without])
})

it('finds the number to dial', () => {
  expect(normalizeTelNumber(' TEL:０10－8888 6666 转 12')).toBe('010-88886666,12')
  // The first four give the bare mobile, even beside a landline; in the last two the landline with
  // its extension comes first and wins.
  const several = [
    '13900010042/13900010043',
    '李梅 139 0001 0042 139-0001-0043',
    '13900010042 0571-88011020',
    '手机13900010042（办公 010-88886666）',
    '010-88886666转12、13900010042',
    '总机 010-88886666 转分机 12 王敏 13900010042',
  ]
  const [mobile, extension] = ['13900010042', '010-88886666,12']
  expect(several.map(normalizeTelNumber)).toEqual([...Array(4).fill(mobile), extension, extension])
  const one = ['+86 13900010042', '0755 1388 8888', '400/810/8888', '110']
  expect(one.map(normalizeTelNumber)).toEqual(['+8613900010042', '075513888888', '4008108888', '110'])
  // A masked number can't be dialled, whichever width its stars have.
  expect(['暂无', '138****0001', '138＊＊＊＊0001'].map(normalizeTelNumber)).toEqual(['', '', ''])
})

// Gaps close only inside a number: the space between two numbers stays, and so does the leading "2
// ". Line breaks are not bridged, and twelve digits are left untouched.
it.each([
  ['138 0000 0001', '13800000001'],
  ['+86-138 0000 0001', '13800000001'],
  ['\u202d１３８　００００　０００１\u202c', '13800000001'],
  ['\ufeff\u2068138\u200b0000\u200b0001\u2069', '13800000001'],
  ['0086 138 0000 0001，008613800000002', '13800000001，13800000002'],
  ['2 王敏138-0000-0001、13800000002 13800000003', '2 王敏13800000001、13800000002 13800000003'],
  ['＋８６ １３８ ００００ ０００１', '13800000001'],
  ['+49 151 12345678 +49 (0)151-1234-5678', '+4915112345678 +4915112345678'],
  ['138\n0000\n0001', '138\n0000\n0001'],
  ['138 0000 00012', '138 0000 00012'],
])('closes the gaps in pasted numbers: %j', (pasted, numbers) => {
  expect(compactMobiles(pasted)).toBe(numbers)
})

it('reads the name and the kind of a stored file off its address', () => {
  // The slash in "?x=1/2" shows that the query must go before the path is split. "50%" is no valid
  // escape, so decoding throws and the raw name is returned.
  const names = ['https://a/b/%E5%87%BD.pdf?x=1/2', 'https://a/50%.pdf#p', 'https://a/b/', ' ']
  expect(names.map((url) => fileNameFromUrl(url, '附件'))).toEqual(['函.pdf', '50%.pdf', '附件', '附件'])
  const urls = ['https://a/b.JPG?x=1', ' https://a/b.webp ', 'https://a/b.png.pdf', 'https://a/png', '']
  expect(urls.map(isImageUrl)).toEqual([true, true, false, false, false])
  // Two signatures of one file give one key. The download address below has no extension, so its
  // query stays part of the key.
  const signed = ['https://a/1.png?sign=1&t=2', 'https://a/1.png?sign=3', 'https://a/2.png?sign=1&t=2']
  expect(signed.map(fileKey)).toEqual(['https://a/1.png', 'https://a/1.png', 'https://a/2.png'])
  expect(fileKey('https://a/download?id=1')).toBe('https://a/download?id=1')
})

// The fallback is 1, so the rows for 2 and false prove that these are read as 0 and don't fall
// back.
it.each([
  ['1', 1],
  [2, 0],
  [true, 1],
  [false, 0],
  ['', 1],
  ['abc', 1],
  [null, 1],
])('reads the flag %o', (value, flag) => expect(flagOf(value, 1)).toBe(flag))

it('fills a record from its row in the list only where the record says nothing', async () => {
  const readRow = vi.fn(async () => ({
    startTime: '09:00',
    endTime: '11:00',
    orderBy: 0,
    remark: '已清空的备注',
  }))
  // The null `endTime` and the absent `orderBy` are filled, the latter with 0. `remark` isn't
  // asked for and must not appear.
  const sent = { id: 7, startTime: '10:00', endTime: null }
  expect(await withListed(sent, readRow, 'startTime', 'endTime', 'orderBy')).toEqual({
    id: 7,
    startTime: '10:00',
    endTime: '11:00',
    orderBy: 0,
  })
  // An empty text counts as an answer, so nothing is lacking here and the list isn't read again;
  // the count below covers both calls.
  expect(await withListed({ ...sent, orderBy: '' }, readRow, 'startTime', 'orderBy')).toHaveProperty(
    'orderBy',
    '',
  )
  expect(readRow).toHaveBeenCalledOnce()
})
