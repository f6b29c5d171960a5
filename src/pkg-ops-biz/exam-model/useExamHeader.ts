import { computed } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getExam } from '@/services/api/exams.ts'
import { normalizeId } from '@/services/format/id.ts'
import { toExam } from './exams.ts'

/** The exam that a page is about. Its address tells name and marks before the record has loaded. */
export function useExamHeader(page: PageState) {
  const id = normalizeId(page.query.examId)
  const told = { ...page.query, name: page.query.examName }
  const record = useLoad(async () => {
    const { exam, data } = await getExam(id, page.at)
    return exam ?? data ?? {}
  })
  return {
    id,
    exam: computed(() => toExam({ ...told, ...record.value, id })),
    reload: () => id !== '' && record.reload({ quiet: true }),
  }
}
