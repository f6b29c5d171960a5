import { reactive, shallowRef } from 'vue'
import type { AssetFilter } from './ossAsset.ts'

interface Wanted {
  title: string
  acceptType: AssetFilter
}

/**
 * Asks for one file of a tenant's library: `const url = await library.pick({ … })`, undefined when none was chosen.
 * One sheet serves the whole page:
 * `<OssPickerSheet v-if="library.sheet" visible v-bind="library.sheet" @select="library.answer" @close="library.answer()" />`
 */
export function useLibraryPick(appid: () => string) {
  const sheet = shallowRef<Wanted & { scopeAppid: string }>()
  let settle: ((url?: string) => void) | undefined

  function answer(url?: string) {
    sheet.value = undefined
    settle?.(url?.trim() || undefined)
    settle = undefined
  }

  function pick(wanted: Wanted): Promise<string | undefined> {
    answer()
    sheet.value = { ...wanted, scopeAppid: appid() }
    return new Promise((resolve) => (settle = resolve))
  }

  return reactive({ sheet, pick, answer, appid })
}

export type LibraryPick = ReturnType<typeof useLibraryPick>
