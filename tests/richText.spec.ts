/*
 * The sanitizer runs in a real browser with the app's own rules, since its result depends on how
 * the browser parses HTML. One sample must come out unchanged, the other stripped down to its
 * harmless remains.
 */
import { expect, test } from '@playwright/test'
import { richTextRules } from '../src/components/richTextRules.ts'

declare const DOMPurify: { sanitize: (html: string, rules: object) => string }

const harmless = [
  '<p style="color: red">甲</p>',
  '<table width="100%"><tbody><tr><td colspan="2" align="center">乙</td></tr></tbody></table>',
  '<img src="https://a.example/b.png" width="20">',
  '<a href="https://a.example">丙</a><a href="tel:10086">丁</a>',
].join('')

test('a rich text keeps its looks and loses what could run', async ({ page }) => {
  await page.addScriptTag({ path: 'node_modules/dompurify/dist/purify.min.js' })
  const clean = (html: string) =>
    page.evaluate(([text, rules]) => DOMPurify.sanitize(text, rules), [html, richTextRules] as const)
  // The comparison is exact, so the sample is written the way a browser serializes it, with quoted
  // attributes and an explicit `tbody`.
  expect(await clean(harmless)).toBe(harmless)
  const harmful = [
    '<img src="x" onerror="alert(1)">',
    '<a href="java&#10;script:alert(1)">甲</a>',
    '<svg><script>alert(1)</script></svg><style>* { display: none }</style><iframe src="https://a.example"></iframe>',
    '<map name="m"><area href="https://a.example" shape="default"></map>',
    '<form action="https://a.example"><input name="password"></form>',
  ]
  // The picture loses its handler and the link its target, but the text of the link stays. The
  // browser would ignore the encoded line break inside `javascript:`, so the target can't be
  // judged by its raw spelling.
  expect(await clean(harmful.join(''))).toBe('<img src="x"><a>甲</a><map name="m"></map>')
})
