import { computed } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { whyOf } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getExam } from '@/services/api/exams.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOutage } from '@/services/request.ts'
import { toExam } from './exams.ts'

export const EXAM_LOST = '考卷加载失败或已删除，请返回核对'

/** The exam that a page is about. Its address tells name and marks before the record has loaded. */
export function useExamHeader(page: PageState) {
  const id = normalizeId(page.query.examId)
  const told = { ...page.query, name: page.query.examName }
  const record = useLoad(async () => {
    const { exam, data } = await getExam(id, page.at)
    const found = exam ?? data
    if (!found) throw new Error(EXAM_LOST)
    return found
  })
  return {
    id,
    exam: computed(() => toExam({ ...told, ...record.value, id })),
    /** The backend has no such exam, or doesn't show it */
    isLost: computed(() => whyOf(record.error) !== '' && !isOutage(record.error)),
    reload: async () => id !== '' && record.reload({ quiet: true }),
  }
}
