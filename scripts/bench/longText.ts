/*
 * Measures two figures of the view that edits a text of about 65 kB: the gzipped size of its
 * script, and how long a typed letter takes to be drawn. The text is first stored through the
 * backend, then opened on a slowed page, where nine letters are timed and the median counts.
 */
import { gzipSync } from 'node:zlib'
import { median, newPhone, signIn, slowPage, type Measurement } from './phone.ts'

const paragraph = '<p>本届年会设<strong>主会场</strong>、影像与护理三个会场，报到时请出示参会码。</p>'
const LENGTH = 65_000 // bytes

/** A letter goes into the middle of the text; answers when it has been drawn. */
async function timeLetter() {
  const before = performance.now()
  document.execCommand('insertText', false, '字')
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
  return performance.now() - before
}

/** The text of a microsite's tile */
export const longText: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  const token = await signIn(page, bench.url)
  // The paragraph takes 111 bytes in UTF-8; 65,000 / 111 is 585.6, and repeat drops the fraction,
  // so the text has 585 paragraphs or 64,935 bytes.
  const content = paragraph.repeat(LENGTH / Buffer.byteLength(paragraph))
  const body = JSON.stringify({ id: 9001, content })
  await fetch(`${bench.url}/wx/cms/cms/update`, { method: 'POST', headers: { token }, body })

  // The wait begins before the navigation, or the response could pass unnoticed.
  const script = page.waitForResponse(/assets\/editingView.*js$/)
  await page.goto(`${bench.url}/#/pkg-ops-biz/microsite/cms-editor?activityId=1001&id=9001`)
  const size = gzipSync(await (await fetch((await script).url())).text()).length
  await page.locator('.ql-editor p').nth(5).click({ timeout: 60_000 })
  const letters: number[] = []
  for (let n = 0; n < 9; n++) letters.push(await page.evaluate(timeLetter))
  await phone.close()
  return [
    ['Editing view, gzip', `${Math.round(size / 1000)} kB`],
    ['A letter in a text of 65 kB', `${Math.round(median(letters))} ms`],
  ]
}
