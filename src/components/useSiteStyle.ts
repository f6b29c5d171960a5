import { reactive } from 'vue'
import { toastSuccess } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'
import { useAction } from './useAction.ts'
import { useLoad } from './useLoad.ts'

interface SiteStyleOptions {
  load: () => Promise<unknown>
  /** A text that it answers is the style that holds now */
  save: (value: string) => Promise<unknown>
  done: string | ((value: string) => string)
  failed: string
}

/** How a page of the attendee site looks. A choice is live at once, for the whole conference. */
export function useSiteStyle({ load, save, done, failed }: SiteStyleOptions) {
  const style = useLoad(async () => textOf(await load()) || 'classic')

  /** Nobody knows which one holds, so none shows until it's read. */
  function recheck() {
    style.clear()
    return style.reload({ quiet: true })
  }

  const change = useAction(
    async (value: string) => {
      if (value === style.value) return
      const kept = await save(value)
      style.value = typeof kept === 'string' ? kept : value
      toastSuccess(typeof done === 'string' ? done : done(style.value))
    },
    { failed, recheck, refused: style.reload },
  )
  return reactive({ style, change })
}
