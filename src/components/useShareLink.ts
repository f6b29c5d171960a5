import { computed, reactive, shallowRef } from 'vue'
import { sayFailure } from './useAction.ts'
import { useLatest } from './useLatest.ts'

interface ShareSheet {
  title: string
  subtitle?: string
  badge?: string
  hint?: string
}

interface SharedLink {
  url: string
  shareMessage?: string
}

/**
 * A link that has to be asked for, shown as a code: the sheet opens at once, and a reply counts only for the one that
 * asked. `<QrShareSheet v-if="share.sheet" visible v-bind="share.sheet" @close="share.close" />`
 */
export function useShareLink() {
  const latest = useLatest()
  const about = shallowRef<ShareSheet>()
  const link = shallowRef<SharedLink>()

  function close() {
    latest.drop()
    about.value = undefined
  }

  /** Where there is no link, `ask` throws, and the sheet closes. */
  async function open(sheet: ShareSheet, ask: () => Promise<SharedLink>, failed: string) {
    about.value = sheet
    link.value = undefined
    const outcome = await latest.run(ask)
    if (!outcome) return
    if ('value' in outcome) return void (link.value = outcome.value)
    close()
    sayFailure(outcome.error, failed)
  }

  return reactive({
    sheet: computed(() => about.value && { ...about.value, ...link.value, loading: !link.value }),
    open,
    close,
  })
}
