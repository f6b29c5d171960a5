import { reactive } from 'vue'
import { toastSuccess } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'
import { useAction } from './useAction.ts'
import { useLoad } from './useLoad.ts'

interface SiteStyleOptions {
  load: () => Promise<unknown>
  save: (value: string) => Promise<unknown>
  done: string
  failed: string
}

/** How a page of the attendee site looks. A choice is live at once, for the whole conference. */
export function useSiteStyle({ load, save, done, failed }: SiteStyleOptions) {
  const style = useLoad(async () => textOf(await load()) || 'classic')

  const change = useAction(
    async (value: string) => {
      if (value === style.value) return
      await save(value)
      style.value = value
      toastSuccess(done)
    },
    { failed, recheck: () => style.reload({ quiet: true }) },
  )
  return reactive({ style, change })
}
