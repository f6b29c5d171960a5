/*
 * Checks that texts survive the editing view, and that what it would lose is noticed. Bodies go
 * through a real view and come back as HTML; `isSameBody` then compares them by the text that each
 * element and style covers. The rest feeds short samples to the helpers that tell rich from plain,
 * blank and protected texts, and to the cards.
 */
import { expect, it } from 'vitest'
import { openEditingView } from './editingView.ts'
import {
  htmlToPlainText,
  isBlankHtml,
  isProtectedHtml,
  isRichText,
  isSameBody,
  toPlainText,
  toRichText,
} from './richBody.ts'
import { describeCard, makePdfCard, makeTelCard, partCards } from './textCards.ts'

/** The text as the editing view hands it back. */
function throughTheView(html: string) {
  // The view opens on a host within the document. Its HTML is read from the view's own root, so
  // that still works once the host is gone.
  const host = document.createElement('div')
  document.body.append(host)
  const idle = () => {}
  const view = openEditingView(host, {
    html,
    placeholder: '',
    onInput: idle,
    onFormats: idle,
    onPictures: idle,
  })
  host.remove()
  return view.html()
}

it.each([
  [
    '<p>在<b>会议中心</b></p><p><br></p><p>举行</p>',
    '<p>在<strong>会议中心</strong></p><p><br></p><p>举行</p>',
  ],
  ['<ul><li>a<ol><li>b</li></ol></li><li>c</li></ul>', '<ul><li>a<ol><li>b</li></ol></li><li>c</li></ul>'],
  ['<p>　　本次大会</p>', '<p>　　本次大会</p>'],
  ['<p style="text-indent: 2em">a&nbsp;b&nbsp;&nbsp;c</p>', '<p style="text-indent: 2em;">a b&nbsp; c</p>'],
  ['<div>a<br>b</div>', '<p>a</p><p>b</p>'],
  [
    '<p><img src="https://a.example/b" style="width:50%"></p>',
    '<p><img src="https://a.example/b" style="width:50%"></p>',
  ],
  [
    '<p>上</p><p><span style="color: red">&nbsp;</span></p><p>&nbsp;下</p>',
    '<p>上</p><p><span style="color: red;">&nbsp;</span></p><p>&nbsp;下</p>',
  ],
  ['<p style="font-size: 18px">大</p>', '<p><span style="font-size: 18px;">大</span></p>'],
])('writes on %s', (html, after) => {
  expect(throughTheView(html)).toBe(after)
  // The spelling may differ: `b` counts as `strong`, `div` and `br` only part lines, and blanks
  // are left out of the comparison.
  expect(isSameBody(html, after)).toBe(true)
})

it.each([
  '<section style="padding: 10px"><p>框</p></section>',
  '<p>上</p><hr><p>下</p>',
  '<p><video src="https://a.example/b.mp4"></video></p>',
  '<p class="lead">导语</p>',
  '<ol start="3"><li>三</li></ol>',
  '<ol><li>一<br>还是一</li><li>二</li></ol>',
  '<p style="border: 1px solid">框</p>',
  '<p><img src="data:image/png;base64,AA"></p>',
])('would lose something of %s', (html) => {
  // With `start="3"`, for example, 三 is covered by the mark `li:3`; a list that comes back without
  // it gives `li:1`, and the two bodies differ.
  expect(isSameBody(html, throughTheView(html))).toBe(false)
})

it('writes on a table as lines', () => {
  const table = '<table><tr><th>发车</th><th>到达</th></tr><tr><td>08:00</td><td>08:40</td></tr></table>'
  // The heads stand on lines of their own only because the reader turns `th` into `td` before
  // converting.
  expect(throughTheView(table)).toBe('<p>发车</p><p>到达</p><p>08:00</p><p>08:40</p>')
})

it.each([
  ['<TABLE>', true],
  ['<p>x</p><iframe src="x"></iframe>', true],
  ['<a class="x" href="https://a.example">x</a>', true],
  ['<tablet>', false],
  ['<a name="x">x</a><abbr href=x>', false],
])('protects %s: %s', (html, kept) => expect(isProtectedHtml(html)).toBe(kept))

it.each([
  ['<p>&nbsp; </p><p><br></p>', true],
  ['', true],
  ['<p><IMG src="x"></p>', false],
  ['<video src="x"></video>', false],
  ['0', false],
])('%j is blank: %s', (html, blank) => expect(isBlankHtml(html)).toBe(blank))

// A known name alone isn't enough: after a blank, only something with `=` may follow before the
// `>`, so "a<b and b>c" stays plain.
it.each([
  ['若a<b且c>d', false],
  ['若 a<b 则 c', false],
  ['已知 a<b 且 b>c，则', false],
  ['if a<b and b>c', false],
  ['<http://a.example>', false],
  ['a<br/>b', true],
  ['</P>', true],
  ['<p\n  class="a">', true],
  ['<img src="x">', true],
])('%s is rich: %s', (text, rich) => expect(isRichText(text)).toBe(rich))

it.each([['LDL-C<1.8 且 HDL-C>1.0'], ['第一行\n\n  a & b  <p'], ['x'.repeat(2500)]])(
  'a plain text comes back from the editing view as it was: %j',
  (text) => {
    // Blanks travel as `&nbsp;` and an empty line as `<br>`; `toPlainText` turns the first back
    // and drops the second, so that the line isn't counted twice.
    expect(toPlainText(throughTheView(toRichText(text)))).toBe(text)
  },
)

it('reads the words of a laid-out text in one line', () => {
  const html = '<h2>一</h2><style>p{}</style><p>a&nbsp;&lt;b&gt;<br>二</p><p><img src="x"></p>'
  expect(htmlToPlainText(html)).toBe('一 a <b> 二')
  expect(htmlToPlainText('<img src="x">')).toBe('')
  // The first 9 characters are kept, and the ellipsis comes on top of them.
  expect(htmlToPlainText('LDL-C<1.8 且 HDL-C>1.0', 9)).toBe('LDL-C<1.8…')
})

it('makes cards that say what they hold, and finds them again', () => {
  const tel = makeTelCard({
    label: ' 会务"组" ',
    phone: 'tel:０５７１－８８８８６６６６转8012',
    remark: '<9:00>',
  })!
  // Full-width digits and dashes become plain ones, and the extension after 转 follows a comma.
  expect(tel).toContain('href="tel:0571-88886666,8012"')
  expect(tel).toContain('data-tel-name="会务&quot;组&quot;"')
  expect(tel).toContain('&lt;9:00&gt;')
  expect(describeCard(tel)).toEqual({ kind: 'tel', summary: '一键拨号 · 会务"组" (0571-88886666,8012)' })
  // Without a number to dial there is no card.
  expect(makeTelCard({ label: '', phone: '待定', remark: '' })).toBeUndefined()

  const pdf = makePdfCard({ url: 'https://a.example/x/notice.pdf?v=1', title: '', fileName: '' })!
  // With no name given, it comes from the address, without the query.
  expect(pdf).toContain('data-file-name="notice.pdf"')
  expect(describeCard(pdf)).toEqual({ kind: 'pdf', summary: 'PDF 预览卡 · PDF 文档' })

  const { text, cards } = partCards(`<p>一</p>${tel}<p>二</p>${pdf}`)
  // The text closes up where the cards stood, and they come out in their order.
  expect([text, ...cards.map(describeCard)]).toEqual([
    '<p>一</p><p>二</p>',
    describeCard(tel),
    describeCard(pdf),
  ])
})
