import { hasInjectionContext, inject, onBeforeUnmount } from 'vue'
import { hostDialog } from '@/services/feedback.ts'
import { pageKey } from './page/pageContext.ts'

interface DropQuestion {
  title: string
  content: string
  cancelText?: string
}

/**
 * What somebody has typed or chosen, and not sent yet: it outlasts a new sign-in, and no key drops it unasked. Where
 * there is no question the back key drops it: it is kept elsewhere, or soon chosen again. Gives back the question, for
 * whatever else would drop it, such as a sheet that closes; it answers whether it may.
 */
export function useDraft(isTouched: () => boolean, question?: DropQuestion): () => Promise<boolean> {
  const mayDrop = async () =>
    !question ||
    !isTouched() ||
    (await hostDialog.confirm({ tone: 'danger', confirmText: '放弃', cancelText: '继续填写', ...question }))
  const page = hasInjectionContext() ? inject(pageKey, undefined) : undefined
  if (page) {
    const draft = { isTouched, mayDrop }
    page.drafts.add(draft)
    onBeforeUnmount(() => page.drafts.delete(draft))
  }
  return mayDrop
}
