import { reactive, ref } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { toastWarning } from '@/services/feedback.ts'
import type { PageResult, Params } from '@/services/request.ts'

interface LookupOptions<Found> {
  /** Beside the keyword */
  question: () => Params
  load: (query: Params) => Promise<PageResult<Found> | undefined>
  key: (found: Found) => string
  limit: number
}

/** Finds people by name, number or unit. Nothing is asked before there is a word. */
export function useMealLookup<Found>({ question, load, key, limit }: LookupOptions<Found>) {
  const keyword = ref('')
  /** What the list answers; "": nothing was searched */
  const asked = ref('')
  const list = usePagedList({
    question: () => ({ ...question(), keyword: asked.value }),
    load: (range, asked) => load({ ...asked, ...range }),
    key,
    limit,
  })

  const reload = async (how?: { quiet: boolean }) => void (asked.value && (await list.reload(how)))

  async function search() {
    const cleared = asked.value && !keyword.value.trim()
    asked.value = keyword.value.trim()
    if (!asked.value && !cleared) toastWarning('请输入姓名、手机号或单位关键词')
    await reload()
  }

  const clear = () => void (keyword.value = asked.value = '')

  return reactive({ keyword, asked, list, search, reload, clear })
}
