/*
 * Checks how pasted lines about people are taken apart. `readListLine` compacts the mobile and
 * strips counters, labels and joints; `freeMobiles` then parts a number from what touches it, and
 * `readWords` splits the line into words. Results are joined with "|" to compare them as one text.
 * `readListLines` runs the first step over a whole text, after quoted cells are resolved.
 */
import { expect, it } from 'vitest'
import { findMobile, freeMobiles, readListLine, readListLines, readWords } from './pastedList.ts'

// A sign parts words throughout the line once it joins the mobile: 「云杉医院-张三-138…」 falls into
// three. Where a blank stands before the mobile, as behind 「阿依古丽-买买提」, the hyphens stay.
it.each([
  ['张三 13800000001 云杉医院 心内科', '张三|13800000001|云杉医院|心内科'],
  ['张 三 13800000001 云杉医院', '张 三|13800000001|云杉医院'],
  ['张　三 男', '张　三|男'],
  ['岳 男 13800000001', '岳|男|13800000001'],
  ['张 伟 李 敏', '张 伟|李 敏'],
  ['欧阳娜娜 陈 教授', '欧阳娜娜|陈|教授'],
  ['阿依古丽·买买提 新疆医院', '阿依古丽·买买提|新疆医院'],
  [
    'Maria Fernanda da Silva 13900000001 Universidade de São Paulo 教授',
    'Maria Fernanda da Silva|13900000001|Universidade de São Paulo|教授',
  ],
  ['Maria Lopez  Johnson & Johnson', 'Maria Lopez|Johnson & Johnson'],
  ['Shanghai No. 3 Hospital 301', 'Shanghai No. 3 Hospital|301'],
  ['José O’Brien-Lee jose@uni.edu Dept of Physics', 'José O’Brien-Lee|jose@uni.edu|Dept of Physics'],
  ['Иван Петров 김 민수', 'Иван Петров 김 민수'],
  ['VIP 张三 KZ-04 Tom', 'VIP|张三|KZ-04|Tom'],
  ['陈大文 +852 9876 5432 13800000001', '陈大文|+852 9876 5432|13800000001'],
  ['Ann Lee +1 (415) 555-2671 Stanford', 'Ann Lee|+1 (415) 555-2671|Stanford'],
  ['Hans Müller +49 151 12345678', 'Hans Müller|+4915112345678'],
  ['Maria\xa0Lopez（玛丽亚） 张三(Zhang San)', 'Maria Lopez（玛丽亚）|张三(Zhang San)'],
  ['姓名：Ann Lee 单位：UAM 联系电话：13800000001', 'Ann Lee|UAM|13800000001'],
  ['张三+云杉医院+13800000001+主任', '张三|云杉医院|13800000001|主任'],
  ['阿依古丽-买买提 13800000001 云杉医院-心内科', '阿依古丽-买买提|13800000001|云杉医院-心内科'],
  ['云杉医院-张三-138-0000-0001', '云杉医院|张三|13800000001'],
  ['张三：13800000001', '张三|13800000001'],
  ['张三+Pfizer+云杉医院（太原）+13800000001', '张三|Pfizer|云杉医院（太原）|13800000001'],
  ['Amy+Pfizer+13800000001', 'Amy|Pfizer|13800000001'],
  ['Ann Lee+14155552671', 'Ann|Lee+14155552671'],
  ['13800000001+Tom+云杉医院', '13800000001|Tom|云杉医院'],
  ['• 张三 - 云杉医院 - Tel: 13800000001', '张三|云杉医院|13800000001'],
  ['张三+1 13800000001', '张三+1|13800000001'],
  ['张三 +1 13800000001', '张三|+1|13800000001'],
  ['张三 13800000001 13900000002', '张三|13800000001|13900000002'],
])('reads the words of 「%s」', (line, words) => expect(readWords(readListLine(line)).join('|')).toBe(words))

// These numbers have the shape of a mainland mobile, so the country's code is written against
// them: "+49/17112345678" becomes "+4917112345678", and `findMobile` skips digits that follow a
// digit or a plus.
it.each([
  'Hans Müller (+49)15112345678',
  'Hans Müller（+49 151 12345678）',
  'Hans Müller (+49) (0)151 12345678',
  'Hans Müller +49/17112345678',
  'Hans Müller 0049-160-12345678',
  'Hans Müller 0049 160 12345678',
  'Juan 0052 155 1234 5678',
  'Hans Müller, Tel. 0049 (0)151 12345678',
  '王芳（+49）15112345678',
  'Juan (+52)15512345678',
  'João +55/13912345678',
  'Ann Lee+14155552671',
])('finds no number of the mainland in 「%s」', (line) =>
  expect(findMobile(readListLine(line))).toBeUndefined(),
)

// Here the digits in front are no country's code. 「餐费+55/139…」 would fit code 55, but a Chinese
// character before the plus and a slash behind 55 make it an amount; 0049 at the start of a line
// with Chinese words is taken off as its counter.
it.each([
  ['张三 +12 13800000001', '张三|+12|13800000001'],
  ['王主任（+12）13800000001', '王主任（+12）|13800000001'],
  ['餐费+50/13800000001', '餐费+50|13800000001'],
  ['0049 15112345678 张三', '15112345678|张三'],
  ['0049-15112345678 张三', '15112345678|张三'],
  ['0003\t张三\t13800000001', '张三|13800000001'],
  ['0351 7654321 张三', '0351|7654321|张三'],
  ['张三 0049-13800000001', '张三|0049|13800000001'], // no German mobile begins so
  ['张三 +55 13800000001', '张三|+55|13800000001'],
  ['张三 餐费+55/13900000001', '张三|餐费+55|13900000001'],
  ['“张三”13800000001', '“张三”|13800000001'],
  ['工号10052-13800000001', '工号10052|13800000001'],
  ['张三+14155552671', '张三|14155552671'],
  ['张三（+86）138 0000 0001', '张三|13800000001'],
  ['张三（13800000001，带家属）', '张三|13800000001|带家属'],
  ['张三—13800000001', '张三|13800000001'],
  ['手机号13800000001 张三', '13800000001|张三'],
  ['张三电话13800000001', '张三|13800000001'],
  ['Maria Hotel13800000001', 'Maria Hotel|13800000001'],
])('finds the guest’s own number in 「%s」', (line, words) =>
  expect(readWords(freeMobiles(readListLine(line))).join('|')).toBe(words),
)

// The second text holds 5,000 plus signs, none of them a joint, so the search runs through the
// whole line. It stays quick only while the look back from each sign is bounded.
it.each(['张三 13800000001 ', 'Ann Lee+14155552671 '])('reads 5,000 in one line at once: %s', (person) => {
  const start = performance.now()
  readListLines(person.repeat(5000))
  expect(performance.now() - start).toBeLessThan(500) // a few milliseconds, or seconds
})

it('takes a spreadsheet’s cell in quotes for one cell', () => {
  // Quoted cells are resolved before the split at line ends, so the break inside the first one
  // becomes a blank. This happens only in a text with a tab; without one, quotes stay and the line
  // end parts.
  const sheet = '张三\t"云杉医院\r\n""心内科"""\t2\r\n"小李" 敏\t"青禾医院"\r\n"王五'
  expect(readListLines(sheet)).toEqual(['张三\t云杉医院 "心内科"\t2', '"小李" 敏\t青禾医院', '"王五'])
  expect(readListLines('"张三\n李四"')).toEqual(['"张三', '李四"'])
})

it('takes off the number that counts a line, and no other', () => {
  const written = '3） 3) 3）、 （3） 【12】 3、 3. ３． 3。 3- 3| 3️⃣ ③ ③、 ⒊ ㉑'
  const numbers = [...written.split(' '), '3 ', '3\t', '（ 3 ） ']
  expect(numbers.map((number) => readListLine(`${number}张三`))).toEqual(numbers.map(() => '张三'))
  // The mobile is compacted first: eleven digits behind "3-" leave 3 a counter, while up to ten,
  // as in "852-98765432", make the hyphen part of a number.
  expect(readListLine(' 3-138 0000 0001 张三')).toBe('13800000001 张三')
  const whole = [
    '301医院 张三',
    '2027 张三',
    '（主任）张三',
    '13800000001 张三',
    '852-98765432',
    '010-88886666',
  ]
  expect(whole.map(readListLine)).toEqual(whole)
})
