import { expect, it } from 'vitest'
import { parseDeleteKeywords, parseWhitelistPaste } from './whitelistPaste.ts'

const read = (text: string) =>
  parseWhitelistPaste(text).map(({ contact, mobile, remark }) => [contact, mobile, remark].join('|'))

it.each([
  ['特邀 13800000008 许文博 主任', '特邀|13800000008|许文博 主任'],
  ['许文博，13800000008、主任|讲者/VIP\t住两晚', '许文博|13800000008|主任 讲者 VIP 住两晚'],
  ['许文博 138 0000 0008', '许文博|13800000008|'],
  ['1. 许文博 +86-138-0000-0008', '许文博|13800000008|'],
  ['2、许文博 (86)13800000008', '许文博|13800000008|'],
  ['3）许文博 13800000008', '许文博|13800000008|'],
  ['12．许文博', '许文博||'],
  ['　13800000008　', '|13800000008|'],
  ['许文博13800000008', '|13800000008|'],
  ['013800000008', '|13800000008|'],
  ['许文博 13800000008转2', '许文博||13800000008转2'],
  ['12800000008', '12800000008||'],
  ['13800000008 13900000009', '13900000009|13800000008|'],
  ['许文博 13800000008 13900000009', '许文博|13800000008|13900000009'],
])('reads the line "%s"', (line, person) => {
  expect(read(line)).toEqual([person])
})

it('takes each person once, with the first remark', () => {
  const text = '许文博 13800000008 讲者\r\n\n , 、\n13800000008 许文博 主席\n何景行 13800000008'
  expect(read(text)).toEqual(['许文博|13800000008|讲者', '何景行|13800000008|'])
})

it('finds what is to be deleted, and no number that only counts the lines', () => {
  const text = '1、许文博，138 0000 0008\n2. 何景行; 许文博\t周可心；沈星河 '
  expect(parseDeleteKeywords(text)).toEqual(['许文博', '13800000008', '何景行', '周可心；沈星河'])
})
