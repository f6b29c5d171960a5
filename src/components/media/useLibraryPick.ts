import { reactive, shallowRef } from 'vue'
import type { AssetFilter } from './ossAsset.ts'

interface Wanted {
  /** What the files are for */
  title?: string
  acceptType: AssetFilter
  /** Unless it is to pick one */
  mode?: 'multi' | 'manage'
}

/**
 * Asks for one file of a tenant's library: `const url = await library.pick({ … })`, undefined when none was chosen.
 * `pickMany` answers a list; its sheet says `@select-many="library.answer"`, too.
 * One sheet serves the whole page:
 * `<OssPickerSheet v-if="library.sheet" visible v-bind="library.sheet" @select="library.answer" @close="library.answer()" />`
 */
export function useLibraryPick(appid: () => string) {
  const sheet = shallowRef<Wanted & { scopeAppid: string }>()
  let settle: ((urls: string[]) => void) | undefined

  function answer(chosen: string | string[] = []) {
    sheet.value = undefined
    settle?.([chosen].flat().flatMap((url) => url.trim() || []))
    settle = undefined
  }

  function open(wanted: Wanted): Promise<string[]> {
    answer()
    sheet.value = { ...wanted, scopeAppid: appid() }
    return new Promise((resolve) => (settle = resolve))
  }
  const pick = async (wanted: Wanted): Promise<string | undefined> => (await open(wanted))[0]
  const pickMany = (wanted: Wanted) => open({ ...wanted, mode: 'multi' })

  return reactive({ sheet, pick, pickMany, answer, appid })
}

export type LibraryPick = ReturnType<typeof useLibraryPick>
