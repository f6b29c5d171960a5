import { writeClipboard } from '@/platform/clipboard.ts'
import { showHostToast, toastSuccess } from './feedback.ts'

/**
 * A text that must be asked for first is given as its promise, so that copying begins with the tap. `done`: the words
 * of success. A function finds them once the text is there, or answers nothing where it has shown a toast of its own.
 * `empty`: what it means that there is no text, in words, or what happens then.
 */
export async function copyText(
  text: string | Promise<string>,
  done: string | (() => string | void) = '已复制到剪贴板',
  empty: string | (() => unknown) = '暂无可复制内容',
) {
  const wanted = Promise.resolve(text)
  const [copied, content] = await Promise.all([writeClipboard(wanted), wanted])
  if (!content) await (typeof empty === 'string' ? showHostToast(empty) : empty())
  else if (copied) {
    const words = typeof done === 'string' ? done : done()
    if (words) toastSuccess(words)
  } else showHostToast('复制失败', { tone: 'error' })
}
