import { writeClipboard } from '@/platform/clipboard.ts'
import { showHostToast, toastSuccess } from './feedback.ts'

/** A text that must be asked for first is given as its promise, so that copying begins with the tap. */
export async function copyText(text: string | Promise<string>, done = '已复制到剪贴板') {
  const wanted = Promise.resolve(text)
  const [copied, content] = await Promise.all([writeClipboard(wanted), wanted])
  if (!content) showHostToast('暂无可复制内容')
  else if (copied) toastSuccess(done)
  else showHostToast('复制失败')
}
