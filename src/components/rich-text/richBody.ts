import { escapeHtml, escapeHtmlAttr } from '@/services/tables/texts.ts'

/** Bodies as HTML texts, which the attendee site shows. Most were laid out in the desktop back office. */

/** Shown though they hold no text */
const SHOWN = 'img, video, audio, iframe, embed, object, svg, canvas, hr, input'

const known =
  'p|div|span|br|img|b|strong|i|em|u|s|ul|ol|li|h[1-6]|table|thead|tbody|tr|td|th|blockquote|a|sup|sub|font|section|hr|pre|code|video|audio'
const tag = new RegExp(`</?(?:${known})(?:[\\s/]+(?:[a-z][^<>]*=[^<>]*)?)?>`, 'i')

/** Whether a text that may be plain holds a tag: "a<b and b>c" doesn't. */
export const isRichText = (text: string) => tag.test(text)

const shown = new RegExp(`<(?:${SHOWN.replaceAll(', ', '|')})\\b`, 'i')

export const isBlankHtml = (html: string) => !shown.test(html) && !html.replace(/<[^>]*>|&nbsp;/g, '').trim()

// ---------- Texts that may be plain or rich ----------

/** A plain text for whatever shows or edits rich ones: nothing in it is taken for a tag, and each line stays one. */
export const toRichText = (text: string) =>
  isRichText(text) || !text
    ? text
    : text
        .split('\n')
        .map((line) => `<p>${escapeHtml(line).replace(/^ | (?= )/g, '&nbsp;') || '<br>'}</p>`)
        .join('')

/** The words of either, line by line. */
export function toPlainText(text: string): string {
  if (!isRichText(text)) return text
  const lines = text
    .replace(/<(script|style)\b[\s\S]*?<\/\1>/gi, ' ')
    .replace(/\r?\n/g, ' ')
    .replace(/<br\s*\/?>(?=<\/)/gi, '') // it only keeps an empty line open
    .replace(/<br\s*\/?>|<\/(p|div|li|tr|h[1-6])>(?!$)/gi, '\n')
  const { textContent } = new DOMParser().parseFromString(lines, 'text/html').body
  return (textContent ?? '').replaceAll('\u00a0', ' ')
}

/** The words of either in one line, cut where they are longer; empty for a picture. */
export function htmlToPlainText(text: string, most = 90): string {
  const words = toPlainText(text).replace(/\s+/g, ' ').trim()
  return words.length > most ? `${words.slice(0, most)}…` : words
}
export const hasInlineImage = (text: string) => /<img\b/i.test(text)

/** What the editing view would take apart for certain: tables, frames, links, and the cards for calls and PDFs. */
export const isProtectedHtml = (html: string) =>
  /<(table|iframe|style)\b|<a\s[^>]*href=|download-card-pdf|cms-tel-card/i.test(html)

/** A picture within a text, on a line of its own. */
export const pictureLine = (url: string) =>
  `<p><img src="${escapeHtmlAttr(url)}" style="max-width:100%;display:block;margin:8px auto;" /></p>`

// ---------- What two bodies have in common ----------

const synonyms: Record<string, string> = { b: 'strong', i: 'em', del: 's', strike: 's' }
/** They only part one line from the next */
const lines = ['p', 'div', 'span', 'br']
/** Styles that say the same as an element */
const worded: [property: RegExp, value: RegExp, element: string][] = [
  [/^font-weight$/, /^(bold|[7-9]00)$/, 'strong'],
  [/^font-style$/, /^italic$/, 'em'],
  [/^text-decoration(-line)?$/, /^underline$/, 'u'],
  [/^text-decoration(-line)?$/, /^line-through$/, 's'],
]

type Marks = Record<string, string>

function numberOf(item: Element) {
  const list = item.parentElement!
  return Number(list.getAttribute('start') ?? 1) + [...list.children].indexOf(item)
}

/** What an element says about the text within it, over what those around it say. */
function marksOf(element: HTMLElement, outer: Marks): Marks {
  const marks = { ...outer }
  const name = synonyms[element.localName] ?? element.localName
  if (!lines.includes(name)) marks[name] = ''
  // A list within a list stands further in, and items are numbered
  if (/^[uo]l$/.test(name)) marks[name] = `${outer[name] ?? ''}>${element.getAttribute('type') ?? ''}`
  if (name === 'li') marks.li = String(numberOf(element))
  if (element.className) marks.class = element.className
  const align = element.getAttribute('align')
  if (align) marks['text-align'] = align
  for (const property of Array.from(element.style)) {
    const value = element.style.getPropertyValue(property)
    const same = worded.find(([named, said]) => named.test(property) && said.test(value))
    if (same) marks[same[2]] = ''
    else if (value !== 'initial') marks[property] = value
  }
  return marks
}

const drawn = ({ localName, attributes }: Element) =>
  [localName, ...[...attributes].map(({ name, value }) => `${name}=${value}`).sort()].join('|')

/** For each element and each style, the text that it covers. */
function coverageOf(html: string): Map<string, string> {
  const covered = new Map<string, string>()
  const note = (text: string, marks: Marks) => {
    if (!text) return
    for (const mark of ['', ...Object.entries(marks).map((pair) => pair.join(':'))])
      covered.set(mark, (covered.get(mark) ?? '') + text)
  }
  function read(node: Node, marks: Marks) {
    if (node instanceof Text) return note(node.data.replace(/\s/g, ''), marks)
    if (!(node instanceof HTMLElement)) return
    if (node.matches(SHOWN)) return note(drawn(node), marks)
    const inner = marksOf(node, marks)
    node.childNodes.forEach((child) => read(child, inner))
  }
  new DOMParser().parseFromString(html, 'text/html').body.childNodes.forEach((node) => read(node, {}))
  return covered
}

/** Whether two bodies say and show the same. Another spelling, such as `strong` for `b`, is no difference. */
export function isSameBody(a: string, b: string): boolean {
  const [one, other] = [coverageOf(a), coverageOf(b)]
  return one.size === other.size && [...one].every(([mark, text]) => other.get(mark) === text)
}
