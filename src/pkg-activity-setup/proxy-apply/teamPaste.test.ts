/*
 * Pins down how pasted lists become people: first single lines in the many shapes people type
 * them, then a whole chat with its line numbers and counts, then what passes for a heading. The
 * single lines go through `parseTeamPaste` as well, so they cover the sorting of lines along with
 * the splitting of words.
 */
import { describe, expect, it } from 'vitest'
import { isPasteHeaderLine, parseTeamPaste } from './teamPaste.ts'

/**
 * Blank fields at the end are cut off, those in the middle remain as empty places between bars. A
 * line that yields nobody gives an empty string.
 */
const one = (line: string) => {
  const { contact, mobile, unit, office, duties, email } = parseTeamPaste(line, []).validItems[0] ?? {}
  return [contact, mobile, unit, office, duties, email].join('|').replace(/\|+$/, '')
}

// Where a row has two addresses, the first becomes the email and the second stays among the other
// pieces in its place, here as the office.
it.each([
  ['1. 张三 13800000001 云杉医院 心内科 主任医师', '张三|13800000001|云杉医院|心内科|主任医师'],
  ['3、王五，13800000001，云杉医院', '王五|13800000001|云杉医院'],
  ['3）、张三 13800000001 301医院', '张三|13800000001|301医院'],
  ['（2）张三+86 138-0000-0001', '张三|13800000001'],
  ['①张三 13800000001', '张三|13800000001'],
  ['138 0000 0001 张三', '张三|13800000001'],
  ['2027 张三 13800000001', '2027|13800000001|张三'],
  ['张三（心内科）13800000001', '张三|13800000001|心内科'],
  ['姓名：张三 手机：13800000001 单位：云杉医院', '张三|13800000001|云杉医院'],
  [
    '1\t张三\t13800000001\t\tFirst Hospital\ta@b.cn\tc@d.cn',
    '张三|13800000001|First Hospital|c@d.cn||a@b.cn',
  ],
  ['张三 — 13800000001 _ 云杉医院', '张三|13800000001|云杉医院'],
  ['张三 13800000001 13900000002', '张三|13800000001|13900000002'],
  [
    'Maria Fernanda da Silva, 13900000001, Universidade de São Paulo',
    'Maria Fernanda da Silva|13900000001|Universidade de São Paulo',
  ],
  ['张 三 13800000001 云杉医院', '张 三|13800000001|云杉医院'],
  ['姓名：Ann Lee 手机：13800000001 单位： UAM Madrid', 'Ann Lee|13800000001|UAM Madrid'],
  ['1\t张三\t"云杉医院\n心内科"\t13800000001', '张三|13800000001|云杉医院 心内科'],
  ['张三+1 13800000001', '张三+1|13800000001'],
  ['张三\t13800000001@139.com\t13800000001', '张三|13800000001||||13800000001@139.com'],
  ['\u202d138 0000 0001\u202c 张三', '张三|13800000001'],
])('%s', (line, person) => expect(one(line)).toBe(person))

describe('a whole chat', () => {
  it('counts headings, repeats and what it can’t read', () => {
    const text = [
      '#接龙',
      '春季年会参会名单',
      '',
      '1. 张三 13800000001',
      '2. 李四 13800000002',
      '3. 张三 13800000001',
      '4. 13800000003',
      '5.',
      '春季年会参会名单',
      '备注：王五 13800000005',
    ].join('\r\n')
    const found = parseTeamPaste(text, ['13800000002'])
    expect(found.validItems.map(({ contact }) => contact)).toEqual(['张三'])
    expect(found.duplicates.map(({ lineNo, reason }) => [lineNo, reason])).toEqual([
      [5, 'existing_duplicate'],
      [6, 'paste_duplicate'],
    ])
    expect(found.invalidLines.map(({ lineNo, reason }) => [lineNo, reason])).toEqual([
      [7, '手机号 13800000003 缺少参会人姓名'],
      [9, '未识别到有效 11 位手机号'],
    ])
    expect(found.skippedHeaderCount).toBe(4)
  })

  // Each would be the first line and long enough for a title; what looks like a number in it is
  // what gets it reported instead of silently skipped.
  it.each(['Maria Lopez +14155552671', '陈大文 +852 9876 5432', 'Hans Müller +49 151 12345678'])(
    'a guest with a number from abroad is no title: %s',
    (line) => expect(parseTeamPaste(line, []).invalidLines).toHaveLength(1),
  )

  it.each([
    ['姓名 手机 单位', true],
    ['姓名：张三 手机：13800000001', false],
    ['示例: 张三', true],
    ['例 张三 13800000001', true],
  ])('%s: a heading? %s', (line, is) => expect(isPasteHeaderLine(line)).toBe(is))
})
