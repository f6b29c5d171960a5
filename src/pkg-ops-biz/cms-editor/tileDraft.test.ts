/*
 * Checks what a save would send for an edited tile and how a phone widget survives being stored as
 * text. Most cases build a form from a stored row or from newForm, change it in place as the
 * editor does, and then look at the record, the changes or the fault that comes out. Nothing is
 * requested from a server: the site around the tile is a fixed context.
 */
import { expect, it } from 'vitest'
import type { Row } from '@/services/format/record.ts'
import { tileModelOf } from '@/services/tables/tileModel.ts'
import { tileContextOf } from '../tiles/tileContext.ts'
import type { TileKind } from '../tiles/tileKinds.ts'
import { parsePhoneConfig, phoneWidgetFault, serializePhoneConfig } from './phoneWidget.ts'
import { changesOf, faultOf, newForm, switchKind, toForm, toRecord, type TileForm } from './tileDraft.ts'

const context = tileContextOf('1001', {}, [], [])
const poster = {
  title: '日程',
  url: 'https://a.example/b.png',
  content: '<div class="cms-poster-direct-view"><img src="https://a.example/b.png"></div>',
  mobileContent: '<div class="cms-poster-direct-view"><img src="https://a.example/b.png"></div>',
}
/**
 * The row becomes a form twice, so that the change reaches only one of them. changesOf would find
 * no difference if both sides were the same object.
 */
const changed = (tile: Row, change: (form: TileForm) => void) => {
  const form = toForm(tile)
  change(form)
  return changesOf(toForm(tile), form, context)
}

it('sends what was changed, and nothing else', () => {
  const old = {
    title: '议程',
    model: tileModelOf('schedulesIndexNew'),
    content: '<p>旧</p>',
    phoneConfig: '{"a":1}',
  }
  expect(changed(old, () => {})).toEqual({})
  // Only the ends of a title are trimmed; the line break inside it stays.
  expect(changed(old, (form) => (form.title = ' 大会\n议程 '))).toEqual({ title: '大会\n议程' })
  // The full-width dash in the stored number is normalised on both sides of the comparison, so it
  // doesn't count as a change. 12.6 is rounded to 13.
  expect(changed({ title: 'a', url: 'tel:010－1' }, (form) => (form.paixu = '12.6'))).toEqual({ paixu: 13 })
  // Text that is no number counts as 0, and so does the sort number missing from the row: nothing
  // is left to send.
  expect(changed(old, (form) => (form.paixu = '第一'))).toEqual({})
})

it("leaves a poster's pictures alone until it gets another", () => {
  expect(changed(poster, (form) => (form.title = '总日程'))).toEqual({ title: '总日程' })
  // With another address the two bodies are no longer held back, and both are built anew around
  // the new picture.
  const other = changed(poster, (form) => (form.url = 'https://a.example/c.png'))
  expect(other.mobileContent).toContain('c.png')
})

it("takes a poster's picture along into the text, and nothing of what was around it", () => {
  const after = changed(poster, (form) => switchKind(form, 'content'))
  expect(after).toMatchObject({ url: '', mobileContent: '' })
  expect(after.content).toMatch(/^<p><img src="https:\/\/a\.example\/b\.png"/)
  const quoted = changed(poster, (form) => Object.assign(form, { url: 'a" onerror="x.png', title: '"a"' }))
  expect(quoted.content).toContain('src="a%22 onerror=%22x.png" alt="&quot;a&quot;"')
})

// An address outlives the switch only where the new kind can use it. The extension is found
// despite capitals and a query.
it.each<[TileKind, string, TileKind, string]>([
  ['poster', 'https://a.example/b.jpg', 'url', 'https://a.example/b.jpg'],
  ['url', 'https://a.example/', 'poster', ''],
  ['url', 'https://a.example/b.PDF?x', 'pdf', 'https://a.example/b.PDF?x'],
  ['pdf', 'https://a.example/b.pdf', 'poster', ''],
])('from %s with %s to %s keeps "%s"', (from, url, to, left) => {
  const form = { ...newForm(context), kind: from, url }
  switchKind(form, to)
  expect(form.url).toBe(left)
})

// The title is checked first, then what the kind needs. A new form is of the kind "model" with
// none chosen, which is why no fields at all ask for a module.
it.each<[Partial<TileForm>, string]>([
  [{ title: ' ' }, '请填写栏目标题'],
  [{}, '请选择一个内置模块'],
  [{ kind: 'url', url: 'javascript:a' }, '请输入有效的 http(s):// 外部链接'],
  [{ kind: 'tel', tel: '转' }, '请输入有效的联系电话'],
  [{ kind: 'content' }, ''],
])('%j: %s', (fields, fault) => {
  expect(faultOf({ ...newForm(context), title: '一', ...fields })).toBe(fault)
})

it('publishes a number as it can be dialled, and gives a tile without an icon its own', () => {
  const form = { ...newForm(context), title: '酒店预订', kind: 'tel' as const, mobileIcon: '' }
  // Full-width digits become plain ones and 转 becomes a comma. The sort number 10 comes from the
  // context's nextPaixu.
  const record = toRecord({ ...form, tel: '０５７１－88886666转8012' }, context)
  expect(record).toMatchObject({ url: 'tel:0571-88886666,8012', mobileContent: '', paixu: 10 })
  expect(record.mobileIcon).toContain('duotone-hotel')
})

it('reads a phone widget, whatever was stored', () => {
  for (const nothing of [undefined, '', 'null', '{', '7', '[]'])
    expect(parsePhoneConfig(nothing)).toMatchObject({
      enabled: false,
      displayMode: 'card',
      items: [{ phone: '' }],
    })
  // A stored 0 still reads as enabled here, and an unknown display mode falls back to the card.
  // The item with a name but no number is missing from what is serialized.
  const widget = parsePhoneConfig(
    '{"enabled":0,"displayMode":"x","items":[{"phone":"拨 010－1 "},{"name":"王"}]}',
  )
  expect(widget).toMatchObject({ enabled: true, title: '会务咨询电话', displayMode: 'card' })
  expect(JSON.parse(serializePhoneConfig(widget)).items).toEqual([
    { label: '', name: '', phone: '010-1', remark: '' },
  ])
  expect(phoneWidgetFault({ ...widget, items: [] })).toContain('请至少填写一个有效电话号码')
  expect(serializePhoneConfig({ ...widget, enabled: false })).toBe('')
})
