import { fileNameFromUrl, withoutExtension } from '@/services/format/fileName.ts'
import { normalizeTelNumber } from '@/services/format/mobile.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { escapeHtml, escapeHtmlAttr } from '@/services/tables/texts.ts'

/**
 * Cards that stand behind a text: one dials a number, the other opens a PDF. They are HTML from the start; the attendee
 * site knows them by their class and reads their data.
 */
export interface TelCardForm {
  label: string
  phone: string
  remark: string
}
export interface PdfCardForm {
  url: string
  title: string
  /** Of the uploaded file */
  fileName: string
}

const COLOR = '#2563eb'
const GRADIENT = `linear-gradient(135deg, ${COLOR} 0%, #1e3a8a 100%)`

/** An element without blanks around it: `box('div', { style }, content)`. */
function box(name: string, attributes: Record<string, string>, ...content: string[]) {
  const written = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeHtmlAttr(value)}"`)
  return `<${name}${written.join('')}>${content.join('')}</${name}>`
}
const div = (style: string, ...content: string[]) => box('div', { style }, ...content)

/** Undefined without a number that can be dialled. */
export function makeTelCard(form: TelCardForm): string | undefined {
  const phone = normalizeTelNumber(form.phone)
  if (!/\d/.test(phone)) return undefined
  const label = form.label.trim()
  const title = label || '会务联系电话'
  const remark = form.remark.trim()
  return box(
    'a',
    {
      class: 'cms-tel-card',
      href: `tel:${phone}`,
      'data-tel': phone,
      'data-tel-name': title,
      'data-tel-label': label,
      style: `margin: 15px 0; padding: 14px 16px; background: ${GRADIENT}; border-radius: 10px; box-shadow: 0 4px 10px rgba(0,0,0,0.15); display: flex; align-items: center; justify-content: space-between; gap: 12px; text-decoration: none; cursor: pointer;`,
    },
    div(
      'flex: 1; min-width: 0; color: #ffffff;',
      div('font-size: 13px; opacity: 0.92; margin-bottom: 3px;', escapeHtml(title)),
      div('font-size: 17px; font-weight: 700; letter-spacing: 0.4px; color: #ffffff;', phone),
      remark && div('color: rgba(255,255,255,0.88); font-size: 12px; margin-top: 2px;', escapeHtml(remark)),
    ),
    div(
      `flex-shrink: 0; padding: 8px 15px; background: #ffffff; color: ${COLOR}; border-radius: 999px; font-weight: 600; font-size: 12px; white-space: nowrap;`,
      '立即拨打',
    ),
  )
}

/** Undefined without an address. */
export function makePdfCard(form: PdfCardForm): string | undefined {
  const url = forceHttpsOss(form.url)
  if (!url) return undefined
  const title = form.title.trim() || withoutExtension(form.fileName) || 'PDF 文档'
  const fileName = form.fileName || fileNameFromUrl(url, '文档.pdf')
  return box(
    'div',
    {
      class: 'download-card download-card-pdf',
      'data-pdf-url': url,
      'data-pdf-title': title,
      'data-file-name': fileName,
      'data-pdf-color': COLOR,
      style: `margin: 15px 0; padding: 15px; background: ${GRADIENT}; border-radius: 8px; box-shadow: 0 4px 6px rgba(0,0,0,0.15); display: flex; align-items: center; gap: 12px; cursor: pointer;`,
    },
    div(
      'flex: 1; min-width: 0;',
      div(
        'color: white; font-weight: 600; font-size: 14px; margin-bottom: 4px; word-break: break-word;',
        escapeHtml(title),
      ),
      div(
        'color: rgba(255,255,255,0.85); font-size: 12px; word-break: break-word;',
        `${escapeHtml(fileName)}（点击在线预览）`,
      ),
    ),
    div(
      `flex-shrink: 0; padding: 8px 16px; background: white; color: ${COLOR}; border-radius: 4px; font-weight: 600; font-size: 12px; white-space: nowrap;`,
      '在线预览',
    ),
  )
}

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body

/** What the list of cards says. */
export function describeCard(html: string) {
  const { tel, telLabel, pdfTitle } = (parse(html).firstElementChild as HTMLElement).dataset
  return tel
    ? { kind: 'tel', summary: `一键拨号 · ${telLabel || '会务咨询'} (${tel})` }
    : { kind: 'pdf', summary: `PDF 预览卡 · ${pdfTitle ?? ''}` }
}

/** Takes the cards out of a text that is to be written on: within it they would fall apart. */
export function partCards(html: string) {
  const text = parse(html)
  const found = [...text.querySelectorAll('[data-tel].cms-tel-card, .download-card-pdf')]
  found.forEach((card) => card.remove())
  return { text: text.innerHTML, cards: found.map((card) => card.outerHTML) }
}
