/*
 * Checks the HTML drawn from the copilot's text, first for single lines and then for whole
 * messages. Each case gives a name, the input and the exact HTML, so escaping and the order of the
 * replacements are covered as well.
 */
import { expect, it } from 'vitest'
import { renderCopilotMarkdown, renderInlineMarkdown } from './copilotMarkdown.ts'

// The forged placeholder must lose its NUL signs and leave a plain 0, or it would draw the code
// piece twice. Its string is put together from two parts because "\00" would be an octal escape.
it.each([
  ['markup of its own', '<img onerror="x"> & \'y\'', '&lt;img onerror=&quot;x&quot;&gt; &amp; &#39;y&#39;'],
  [
    'bold before italic',
    '**甲** __乙__ *丙*，（*丁*）',
    '<strong>甲</strong> <strong>乙</strong> <em>丙</em>，（<em>丁</em>）',
  ],
  ['stars within a word', '3*4*5', '3*4*5'],
  [
    'code as typed, "$&" too',
    '`**$&**` `[a](http://b)`',
    '<code>**$&amp;**</code> <code>[a](http://b)</code>',
  ],
  ['code within bold', '**运行 `a_b`**', '<strong>运行 <code>a_b</code></strong>'],
  [
    'an address with underscores',
    '[名单](https://a.example/__x__)',
    '<u>名单</u> <small>(https://a.example/__x__)</small>',
  ],
  ['other schemes', '[点我](javascript:alert(1))', '[点我](javascript:alert(1))'],
  ['a forged placeholder', '\0' + '0\0 `甲`', '0 <code>甲</code>'],
])('draws a line: %s', (_, line, html) => {
  expect(renderInlineMarkdown(line)).toBe(html)
})

/**
 * Expected HTML of one list; bullets are given as "•" whatever sign was typed, numbers as written.
 */
const list = (...items: [string, string][]) =>
  `<ul>${items.map(([mark, text]) => `<li><b>${mark}</b> <span>${text}</span></li>`).join('')}</ul>`

// A separator needs two dashes per cell, so "| - | - |" stays text. Under a head of two columns
// the third cell is dropped and a missing one is drawn empty.
it.each([
  ['nothing', ' \r\n ', ''],
  ['paragraphs', '一\r\n二\n\n三', '<p>一<br>二</p><p>三</p>'],
  ['headings up to four', '# 一\n#### 四\n##### 五\n#', '<h1>一</h1><h4>四</h4><p>##### 五<br>#</p>'],
  ['an open fence to the end', '```js\n  **a**\n\n<b>', '<pre>  **a**\n\n&lt;b&gt;</pre>'],
  ['a closed fence', '```\na\n```\nb', '<pre>a</pre><p>b</p>'],
  [
    'lists with their own numbers',
    '* 甲\n• 乙\n1. 丙\n1. 丁',
    list(['•', '甲'], ['•', '乙']) + list(['1.', '丙'], ['1.', '丁']),
  ],
  ['a rule and a quote', '***\n> 甲\n>  乙', '<hr><blockquote>甲<br> 乙</blockquote>'],
  ['bars without a separator', '| a | b |\n| - | - |', '<p>| a | b |<br>| - | - |</p>'],
  [
    'a table, cut and filled to its head',
    '会场 | 已签\n:--|--:\n主会场 | 26 | 多余\n分会场 |\n完',
    '<div class="table"><table><thead><tr><th>会场</th><th>已签</th></tr></thead><tbody>' +
      '<tr><td>主会场</td><td>26</td></tr><tr><td>分会场</td><td></td></tr></tbody></table></div><p>完</p>',
  ],
])('draws a message: %s', (_, text, html) => {
  expect(renderCopilotMarkdown(text)).toBe(html)
})
