import 'quill/dist/quill.core.css'
import Quill, { Delta, Parchment } from 'quill/core'
import Blockquote from 'quill/formats/blockquote'
import Bold from 'quill/formats/bold'
import Header from 'quill/formats/header'
import Indent from 'quill/formats/indent'
import Italic from 'quill/formats/italic'
import Link from 'quill/formats/link'
import List from 'quill/formats/list'
import Script from 'quill/formats/script'
import Strike from 'quill/formats/strike'
import Underline from 'quill/formats/underline'
import Clipboard from 'quill/modules/clipboard'

/** The editing view itself. Heavy: it comes with the first text that is written, not with the page. */

const { StyleAttributor, EmbedBlot, Scope } = Parchment

/** Without these it would drop what texts from the back office are laid out with */
const styles = [
  ...['color', 'background-color', 'font-size', 'font-family', 'letter-spacing'].map(
    (name) => new StyleAttributor(name, name, { scope: Scope.INLINE }),
  ),
  ...['line-height', 'text-indent', 'padding-left', 'margin'].map(
    (name) => new StyleAttributor(name, name, { scope: Scope.BLOCK }),
  ),
  new StyleAttributor('align', 'text-align', { scope: Scope.BLOCK }), // the attribute `align` counts as well
]

/** What a screen reader says of a picture without a description, while one writes. It isn't part of the text */
const PICTURE = '图片'

type PictureAttributes = Record<string, string>
const kept = ['src', 'alt', 'title', 'width', 'height', 'style', 'class']

/** Keeps its size and style, however they are written. Pictures within the text itself, as pasted ones are, don't count. */
class Picture extends EmbedBlot {
  static blotName = 'image'
  static tagName = 'IMG'
  static create(attributes: PictureAttributes) {
    const node = super.create() as HTMLElement
    for (const [name, value] of Object.entries(attributes)) node.setAttribute(name, value)
    if (!attributes.alt) node.setAttribute('aria-label', PICTURE)
    return node
  }
  static value(node: HTMLElement): PictureAttributes | undefined {
    if (/^\s*(data|blob|file|javascript):/i.test(node.getAttribute('src') ?? '')) return undefined
    const held = kept.filter((name) => node.hasAttribute(name))
    return Object.fromEntries(held.map((name) => [name, node.getAttribute(name)!]))
  }
}

/** Moves texts into characters without a meaning, and back. */
const AWAY = 0xc000
const moved = (text: string, by: number) =>
  [...text].map((char) => String.fromCharCode(char.charCodeAt(0) + by)).join('')

/** Reads HTML. */
class Reader extends Clipboard {
  /**
   * Wide blanks lay out Chinese paragraphs, and would come out as one narrow blank. The heads of a table would run
   * together, where its cells become lines.
   */
  convertHTML(html: string) {
    const readable = html
      .replace(/[\u2000-\u200a\u3000]+/g, (blanks) => moved(blanks, AWAY))
      .replace(/(<\/?)th\b/gi, '$1td')
    const delta = super.convertHTML(readable)
    return new Delta(
      delta.ops.map((op) =>
        typeof op.insert === 'string'
          ? { ...op, insert: op.insert.replace(/[\ue000-\ue00a\uf000]+/g, (blanks) => moved(blanks, -AWAY)) }
          : op,
      ),
    )
  }
}

/** An indent of the first line is kept as a style: the tab that stands for it goes. */
const withoutTab = (node: Node, delta: Delta) =>
  parseFloat((node as HTMLElement).style?.textIndent) > 0 ? delta.slice(1) : delta

Quill.register(
  {
    'formats/blockquote': Blockquote,
    'formats/bold': Bold,
    'formats/header': Header,
    'formats/image': Picture,
    'formats/indent': Indent,
    'formats/italic': Italic,
    'formats/link': Link,
    'formats/list': List,
    'formats/script': Script,
    'formats/strike': Strike,
    'formats/underline': Underline,
    ...Object.fromEntries(styles.map((style) => [`formats/${style.attrName}`, style])),
    'modules/clipboard': Reader,
  },
  true,
)

/** The view holds every list as one row of items: here they stand within each other again. */
function nestLists(root: Element) {
  for (const row of root.querySelectorAll(':scope > ol')) {
    const open: Element[] = []
    for (const item of [...row.children] as HTMLElement[]) {
      const name = item.dataset.list === 'ordered' ? 'ol' : 'ul'
      const depth = Math.min(Number(/ql-indent-(\d)/.exec(item.className)?.[1] ?? 0), open.length)
      open.length = Math.min(open.length, depth + 1)
      if (open[depth]?.localName !== name) {
        open[depth] = document.createElement(name)
        if (depth) open[depth - 1]!.lastElementChild!.append(open[depth])
        else row.before(open[depth])
      }
      item.removeAttribute('class')
      item.removeAttribute('data-list')
      open[depth]!.append(item)
    }
    row.remove()
  }
}

function mended(line: Element): string {
  const copy = document.createElement('div')
  copy.append(line.cloneNode(true))
  copy.querySelectorAll('.ql-ui, .ql-cursor').forEach((aid) => aid.remove())
  nestLists(copy)
  const texts = document.createTreeWalker(copy, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    text.data = text.data.replace(/ (?= )/g, '\u00a0') // of several blanks a browser shows one
  }
  // At the start of a line it shows none, and a line of one blank would have no height
  return copy.innerHTML.replace(/^((?:<[^>]*>)+) /, '$1&nbsp;')
}

/** Asked for with every letter: most lines are as they should be. */
const htmlOf = (root: Element) =>
  Array.from(root.children, (line) => {
    const html = line.outerHTML
    const own = /ql-| {2}|^(<[^>]*>)+ /.test(html) ? mended(line) : html
    return own.replaceAll(` aria-label="${PICTURE}"`, '')
  }).join('')

export type Formats = Record<string, unknown>

interface Options {
  html: string
  placeholder: string
  /** With every letter */
  onInput: () => void
  /** What the text at the cursor looks like */
  onFormats: (formats: Formats) => void
  /** Pictures that were pasted */
  onPictures: (files: File[]) => void
}

export function openEditingView(host: HTMLElement, options: Options) {
  const { html, placeholder, onInput, onFormats, onPictures } = options
  const quill = new Quill(host, {
    placeholder,
    modules: {
      clipboard: { matchers: [[Node.ELEMENT_NODE, withoutTab]] },
      uploader: { handler: (_range: unknown, files: File[]) => onPictures(files) },
    },
  })
  quill.setContents(quill.clipboard.convert({ html }), Quill.sources.SILENT)
  quill.history.clear()
  // Where the cursor is until somebody puts it somewhere: what is inserted goes to the end
  quill.selection.savedRange = { index: quill.getLength() - 1, length: 0 }

  quill.on('text-change', onInput)
  quill.on('editor-change', () => {
    const range = quill.getSelection()
    if (range) onFormats(quill.getFormat(range))
  })

  return {
    html: () => htmlOf(quill.root),
    format: (name: string, value: unknown) => quill.format(name, value, Quill.sources.USER),
    undo: () => quill.history.undo(),
    focus: () => quill.focus(),
    /** At the cursor, each on a line of its own. The line that they part keeps its layout on both sides. */
    insertPictures(pictures: PictureAttributes[]) {
      const { index } = quill.getSelection(true)
      const [line, offset] = quill.getLine(index)
      const lines = offset ? new Delta().insert('\n', line!.formats()) : new Delta()
      for (const image of pictures) lines.insert({ image }).insert('\n')
      quill.updateContents(new Delta().retain(index).concat(lines), Quill.sources.USER)
      quill.setSelection(index + lines.length(), Quill.sources.SILENT)
    },
  }
}

export type EditingView = ReturnType<typeof openEditingView>
