/*
 * Checks the plain functions of this folder, with no server and no components. Replies are given
 * as bare objects and go through the real parsers, so the tests also pin down how missing fields,
 * other types and odd codes are read. The test of the archive works on one draft from start to
 * end, so the order of its steps matters.
 */
import { expect, it } from 'vitest'
import { buildGuestDeleteConfirm, paidNotice, parseGuestTaskCheck } from './deletion.ts'
import { attendCode, feePayStatus, isPayLocked } from './expert.ts'
import { maskBankCard, maskIdCard, maskMobile } from './masks.ts'
import { newExpertBody, newExpertDraft, takeFromArchive, toArchiveGuest } from './newExpert.ts'
import { relayChange, relayFault, toRelayForm } from './relayTexts.ts'
import { extractFirstUrl, extractShareLink } from './shareLink.ts'

it('masks numbers, once', () => {
  // Up to 12 characters keep two at each end, longer ones four. The last value has stars already
  // and must come out unchanged.
  const ids = ['  ', '12345678', 'E12345678', '330102197001012345', '3301**********2345'].map(maskIdCard)
  expect(ids).toEqual(['未采集', '12****78', 'E1****78', '3301**********2345', '3301**********2345'])
  // Spaces don't count: ' 62 12 ' has just four digits, so it gets the short form.
  const cards = [null, ' 62 12 ', '6222 0000 1111 2345', '**** 123'].map(maskBankCard)
  expect(cards).toEqual(['未采集', '**** 6212', '**** **** **** 2345', '**** 123'])
  expect(['', '123456', '13800000001'].map(maskMobile)).toEqual(['无手机号', '123456', '138****0001'])
})

it('reads the codes of attendance and payment, whatever type they come in', () => {
  expect([1, '1', true, 0, '0', false, 2, '2'].map(attendCode)).toEqual([1, 1, 1, 0, 0, 0, 0, 0])
  // -1 is the code for open, and whatever isn't known reads as open too, never as a refusal.
  expect([null, undefined, '', -1].map(attendCode)).toEqual([-1, -1, -1, -1])
  // 'x' becomes NaN, which is no place in the list, so the first entry stands in, as it does for
  // null.
  expect(['3', 2, null, 'x'].map((code) => feePayStatus(code).label)).toEqual([
    '已放弃',
    '打款失败',
    '待打款',
    '待打款',
  ])
  expect(['3', 1, 0, undefined].map((payStatus) => isPayLocked({ payStatus }))).toEqual([
    true,
    true,
    false,
    false,
  ])
})

it('finds the link in a reply', () => {
  // A link ends before Chinese punctuation. Without a scheme it needs a path: s.a.cn/x9 gets https
  // in front, while a.cn alone is no link.
  const texts: [string, string][] = [
    ['请点击（https://a.cn/x?y=1）填写，谢谢', 'https://a.cn/x?y=1'],
    ['链接：s.a.cn/x9，请查收', 'https://s.a.cn/x9'],
    ['官网 a.cn', ''],
    [' ', ''],
  ]
  for (const [text, link] of texts) expect(extractFirstUrl(text)).toBe(link)
  // `shortUrl` comes first but holds no link, so the search goes on; `link` is then found before
  // `result`.
  expect(extractShareLink({ shortUrl: '生成中', link: 'http://a.cn/1', result: 'http://a.cn/2' })).toBe(
    'http://a.cn/1',
  )
  // Only fields at the top are searched, so a link inside `data` isn't found; null and 7 must not
  // throw.
  expect([{ data: { link: 'http://a.cn/1' } }, null, 7].map(extractShareLink)).toEqual(['', '', ''])
})

const guest = (fields: object) => toArchiveGuest({ id: 1, ...fields })

it('takes an expert over from the archive, and takes back what a wrong pick has brought', () => {
  const draft = { ...newExpertDraft(), mobile: '13900000000' }
  takeFromArchive(draft, guest({ name: '甲', unit: '一院', email: 'a@a.cn', avatar: 'a.png' }))
  expect(newExpertBody(draft)).toEqual({
    name: '甲',
    unit: '一院',
    mobile: '13900000000',
    expertType: '大陆专家',
    email: 'a@a.cn',
    avatar: 'a.png',
  })
  // The second pick first undoes the first: 一院 goes, as it still equals what 甲 brought. The typed
  // mobile gives way to 乙's but is kept in `before`.
  takeFromArchive(draft, guest({ name: '乙', mobile: '13700000000', duties: '教授', content: '乙的简介' }))
  expect(newExpertBody(draft)).toEqual({
    name: '乙',
    duties: '教授',
    mobile: '13700000000',
    expertType: '大陆专家',
    content: '乙的简介',
  })
  // 丙 has no mobile, so the typed 13900000000 comes back, not 乙's number.
  takeFromArchive(draft, guest({ name: '丙' }))
  expect(draft).toMatchObject({ name: '丙', mobile: '13900000000', unit: '', duties: '' })
  draft.name = '丁'
  expect(newExpertBody(draft)).toEqual({ name: '丁', mobile: '13900000000', expertType: '大陆专家' })
})

it('names everybody who would be deleted, also those without tasks', () => {
  // The ids are the texts '0', '1' and '2'. The check answers with the number 0, which has to
  // match '0' and must not pass for a missing id.
  const experts = ['甲', '乙', '丙'].map((name, n) => ({ id: `${n}`, name }))
  const check = parseGuestTaskCheck({
    data: { guestsWithTasks: [{ id: 0, name: ' 甲 ', taskTypes: ['讲者'] }] },
  })
  const { title, content } = buildGuestDeleteConfirm(experts, check)
  expect(title).toBe('排期占用高危删除确认')
  expect(content).toContain('• 甲：讲者')
  expect(content).toContain('「乙、丙」')
  // This reply has no `data` around it, and its `hasScheduleTasks` is ignored: the list alone
  // decides which question is asked.
  const free = parseGuestTaskCheck({ hasScheduleTasks: true, guestsWithTasks: [] })
  expect(buildGuestDeleteConfirm(experts, free).content).toContain('3 位专家「甲、乙、丙」')
  expect(buildGuestDeleteConfirm(experts.slice(0, 1), free).title).toBe('永久删除专家确认')
})

it('says whose payments a deletion takes along, and how much to those who may know', () => {
  const expert = (name: string, payStatus: number) => ({ id: name, name, payStatus, serviceFee: 500 })
  const [paid, waived, open] = [expert('甲', 1), expert('乙', 3), expert('丙', 0)]
  const rest = '，删除后劳务台账不再有此记录。\n\n'
  expect(paidNotice([open, paid], true)).toBe(`「甲」已打款 ¥500.00${rest}`)
  // Two paid fees of 500 make 1,000.00; the waived one of 乙 is left out.
  expect(paidNotice([paid, waived, expert('丁', 1)], true)).toBe(`「甲、丁」已打款 ¥1,000.00${rest}`)
  expect([paidNotice([paid], false), paidNotice([open, waived], true)]).toEqual([`「甲」已打款${rest}`, ''])
})

it('reads the rules of the relay as they count where nobody has set any, and sends what was typed or refuses it', () => {
  // `relayShowSelfSign` is 1 here, yet 0 is sent, because self-signing itself is off.
  const form = toRelayForm({ relayDeadline: '2026-12-31 23:59:59', relayShowSelfSign: 1 })
  expect(form).toMatchObject({ enableGuestRelay: 1, enableGuestSelfSign: 0, selfSignDefaultFee: '' })
  expect(relayChange(form)).toMatchObject({
    relayDeadline: '2026-12-31 23:59:59',
    relayShowSelfSign: 0,
    selfSignDefaultFee: 0,
  })
  expect(relayChange({ ...form, relayDeadline: '', selfSignDefaultFee: '1000.504' })).toMatchObject({
    relayDeadline: null,
    selfSignDefaultFee: 1000.5,
  })
  // An empty fee counts as 0 and passes. '千' must not be read as empty, or it would pass as 0 too.
  const faults = ['', '0', '-1', '千'].map((selfSignDefaultFee) =>
    relayFault({ ...form, selfSignDefaultFee }),
  )
  expect(faults.map(Boolean)).toEqual([false, false, true, true])
})
