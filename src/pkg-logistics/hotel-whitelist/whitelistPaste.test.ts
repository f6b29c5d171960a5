/*
 * Pins down how pasted text becomes whitelist entries and words to delete by. `read` flattens each
 * parsed person to "name|number|remark", so a table row can hold a whole expectation in one
 * string.
 */
import { expect, it } from 'vitest'
import { parseDeleteKeywords, parseWhitelistPaste } from './whitelistPaste.ts'

const read = (text: string) =>
  parseWhitelistPaste(text).map(({ contact, mobile, remark }) => [contact, mobile, remark].join('|'))

// The first mobile is taken out wherever it stands; the first word left is the name and the rest
// the remark. So of two numbers alone, the second lands in the name, and 12800000008, which is no
// mobile here, does as well. Foreign numbers go to the remark.
it.each([
  ['特邀 13800000008 许文博 主任', '特邀|13800000008|许文博 主任'],
  ['许文博，13800000008、主任|讲者/VIP\t住两晚', '许文博|13800000008|主任 讲者 VIP 住两晚'],
  ['许文博 138 0000 0008', '许文博|13800000008|'],
  ['1. 许文博 +86-138-0000-0008', '许文博|13800000008|'],
  ['2、许文博 (86)13800000008', '许文博|13800000008|'],
  ['3）许文博 13800000008', '许文博|13800000008|'],
  ['12．许文博', '许文博||'],
  ['　13800000008　', '|13800000008|'],
  ['许文博13800000008', '许文博|13800000008|'],
  ['陆白舟13911110002（带家属）', '陆白舟|13911110002|（带家属）'],
  ['许文博（13800000008）', '许文博|13800000008|'],
  ['许文博（86）13800000008', '许文博|13800000008|'],
  ['电话13800000008 唐嫣', '唐嫣|13800000008|'],
  ['许文博 013800000008', '许文博|13800000008|'],
  ['许文博 13800000008转2', '许文博|13800000008|转2'],
  ['12800000008', '12800000008||'],
  ['13800000008 13900000009', '13900000009|13800000008|'],
  ['许文博 13800000008 13900000009', '许文博|13800000008|13900000009'],
  ['许文博；13800000008；主任；', '许文博|13800000008|主任'],
  ['Maria Lopez，+14155552671', 'Maria Lopez||+14155552671'],
  ['姓名：Maria Lopez 电话：+1 415 555 2671', 'Maria Lopez||+1 415 555 2671'],
  ['姓名：张三 手机：', '张三||'],
  ['Hans Müller +49 15112345678 VIP', 'Hans Müller||+4915112345678 VIP'],
  ['Hans Müller（+49 151 12345678）', 'Hans Müller||+4915112345678'],
])('reads the line "%s"', (line, person) => {
  expect(read(line)).toEqual([person])
})

// A person is known by number and name together: the second 许文博 is dropped with his remark 主席,
// while 何景行 stays despite having the same number.
it('takes each person once, with the first remark', () => {
  const text = '许文博 13800000008 讲者\r\n\n , 、\n13800000008 许文博 主席\n何景行 13800000008'
  expect(read(text)).toEqual(['许文博|13800000008|讲者', '何景行|13800000008|'])
})

it('tells people of one first name or surname apart, and knows a row of titles', () => {
  const text = '姓名\t电话\nMaria da Silva\nMaria Lopez\n张 伟\n张 敏'
  expect(read(text)).toEqual(['Maria da Silva||', 'Maria Lopez||', '张 伟||', '张 敏||'])
  // Title rows must yield nothing here either, or 姓名 and 手机 would become words to delete by.
  expect(parseDeleteKeywords('姓名 手机\n岳 敏；\nMaria Lopez')).toEqual(['岳 敏', 'Maria Lopez'])
})

it('finds what is to be deleted, and no number that only counts the lines', () => {
  // The leading "1、" and "2." vanish, the spaced number is joined, and 许文博 keeps his first place
  // although he comes twice.
  const text = '1、许文博，138 0000 0008\n2. 何景行; 许文博\t周可心；沈星河 '
  expect(parseDeleteKeywords(text)).toEqual(['许文博', '13800000008', '何景行', '周可心', '沈星河'])
})
