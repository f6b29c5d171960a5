import { escapeHtmlAttr } from '@/services/tables/texts.ts'

/**
 * The copilot's answers are plain text with a little markdown. Everything is escaped first, so that no text brings
 * markup of its own; what isn't recognised stays as typed.
 */
/** One line with its code, links, bold and italic. */
export function renderInlineMarkdown(line = ''): string {
  // Finished pieces wait behind a sign that no text contains, out of reach of the later steps
  const done: string[] = []
  const keep = (html: string) => `\0${done.push(html) - 1}\0`
  return escapeHtmlAttr(line.replaceAll('\0', ''))
    .replace(/`([^`\n]+)`/g, (_, code: string) => keep(`<code>${code}</code>`))
    .replace(
      /\[([^\]]+)\]\((https?:\/\/[^\s)\0]+)\)/g,
      (_, label: string, address: string) => `<u>${label}</u> ${keep(`<small>(${address})</small>`)}`,
    )
    .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
    .replace(/__([^_]+)__/g, '<strong>$1</strong>')
    .replace(/(^|[\s(（])\*([^*\n]+)\*(?=$|[\s.,;:!?，。；：！？）)])/g, '$1<em>$2</em>')
    .replace(/\0(\d+)\0/g, (_, index: number) => done[index]!)
}

const splitMarkdownTableCells = (line: string) =>
  line
    .trim()
    .replace(/^\||\|$/g, '')
    .split('|')
    .map((cell) => cell.trim())

/** The line of dashes under a table's head */
const isMarkdownTableSeparator = (line: string) =>
  line.includes('|') && splitMarkdownTableCells(line).every((cell) => /^:?-{2,}:?$/.test(cell))

/** Every line gets the columns of the head, no more and no fewer. */
function renderMarkdownTable(header: string, body: string[]): string {
  const columns = splitMarkdownTableCells(header)
  const head = columns.map((cell) => `<th>${renderInlineMarkdown(cell)}</th>`).join('')
  const rows = body.map(splitMarkdownTableCells).map((cells) => {
    const row = columns.map((_, n) => `<td>${renderInlineMarkdown(cells[n])}</td>`)
    return `<tr>${row.join('')}</tr>`
  })
  return `<div class="table"><table><thead><tr>${head}</tr></thead><tbody>${rows.join('')}</tbody></table></div>`
}

const fence = /^```/
const rule = /^[-*_]{3,}$/
const heading = /^(#{1,4})\s+(.+)$/
const quote = /^>\s?/
const bullet = /^([-*•])\s+/
const numbered = /^(\d+\.)\s+/
const starts = [fence, rule, heading, quote, bullet, numbered]

const broken = (lines: string[]) => lines.map(renderInlineMarkdown).join('<br>')

/** Numbers stay as written. */
function renderItem(line: string, start: RegExp) {
  const [{ length }, mark] = start.exec(line)!
  const text = renderInlineMarkdown(line.slice(length))
  return `<li><b>${start === bullet ? '•' : mark}</b> <span>${text}</span></li>`
}

/** The HTML of a whole message; empty when there is nothing to show. */
export function renderCopilotMarkdown(text = ''): string {
  const lines = text.replace(/\r\n?/g, '\n').trim().split('\n')
  let n = 0
  /** The lines from here on that belong together, trimmed */
  const take = (belongs: (line: string) => boolean) => {
    const from = n
    while (n < lines.length && belongs(lines[n]!.trim())) n++
    return lines.slice(from, n).map((line) => line.trim())
  }
  const startsTable = () => lines[n]!.includes('|') && isMarkdownTableSeparator(lines[n + 1] ?? '')

  function takeBlock(): string {
    const line = lines[n]!.trim()
    if (fence.test(line)) {
      const from = ++n
      while (n < lines.length && !fence.test(lines[n]!.trim())) n++
      return `<pre>${escapeHtmlAttr(lines.slice(from, n++).join('\n'))}</pre>`
    }
    if (startsTable()) {
      n += 2
      return renderMarkdownTable(
        line,
        take((row) => row.includes('|')),
      )
    }
    if (rule.test(line)) {
      n++
      return '<hr>'
    }
    const [, level, title] = heading.exec(line) ?? []
    if (level) {
      n++
      return `<h${level.length}>${renderInlineMarkdown(title)}</h${level.length}>`
    }
    if (quote.test(line)) {
      const quoted = take((next) => quote.test(next)).map((next) => next.replace(quote, ''))
      return `<blockquote>${broken(quoted)}</blockquote>`
    }
    const list = [bullet, numbered].find((start) => start.test(line))
    if (list) {
      const items = take((next) => list.test(next)).map((next) => renderItem(next, list))
      return `<ul>${items.join('')}</ul>`
    }
    const goesOn = (next: string) => !!next && !startsTable() && !starts.some((start) => start.test(next))
    return `<p>${broken(take(goesOn))}</p>`
  }

  const blocks: string[] = []
  while (n < lines.length) {
    if (lines[n]!.trim()) blocks.push(takeBlock())
    else n++
  }
  return blocks.join('')
}
