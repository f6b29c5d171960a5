/*
 * Brings the kinds of sources together on one desk, so that they share its lock, its progress text
 * and its record of what the AI was given. The page gets them as one object, whose start asks anew
 * what the model can do with pictures and sets the online source going.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useDraft } from '@/components/useDraft.ts'
import { useCloudSource } from './useCloudSource.ts'
import { useDocumentSource } from './useDocumentSource.ts'
import { useImageSource } from './useImageSource.ts'
import type { ImportTask } from './useImportTask.ts'
import { useSourceDesk } from './useSourceDesk.ts'
import type { TargetPlace } from './useTargetPlace.ts'
import { useTextSource } from './useTextSource.ts'

/** What the AI is given to read. The sources stay as they are, so that they can be sent again. */
export function useSources(page: PageState, target: TargetPlace, task: ImportTask) {
  const desk = useSourceDesk(page, target, task)
  const pictures = useImageSource(desk)
  const pasted = useTextSource(desk)
  const { startCloud, ...online } = useCloudSource(desk)

  const added = () => [
    ...pictures.images.value.map(({ file }) => file),
    ...online.chosen.value.map(({ url }) => url),
    pasted.text.value.trim(),
  ]
  // Leaving asks only while something added wasn't given yet. Files compare as objects, texts and
  // addresses by value, so a pasted text that is edited after sending counts as new.
  useDraft(() => !added().every((one) => desk.given.has(one)), {
    title: '放弃未识别的素材',
    content: '已添加的素材还没有交给 AI 识别。',
    cancelText: '继续添加',
  })

  function start() {
    void pictures.capability.reload()
    return startCloud()
  }

  return reactive({
    kind: desk.kind,
    busy: desk.lock,
    progress: desk.progress,
    start,
    ...pictures,
    ...useDocumentSource(desk),
    ...pasted,
    ...online,
  })
}
