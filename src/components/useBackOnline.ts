import { computed, onScopeDispose, watch } from 'vue'
import { online } from '@/platform/network.ts'
import { topPage } from '@/platform/pages.ts'
import { isOpenToAll } from '@/platform/routes.ts'

interface Missed {
  isMissed: () => boolean
  reload: (how: { quiet: true }) => unknown
}
/** They tell which tenant the others belong to, and go first */
const first = new Set<Missed>()
const others = new Set<Missed>()

/** Behind the login page others wait for their user: they would load with the rights of whoever is signed in by now. */
const mayLoad = computed(() => online.value && !isOpenToAll(topPage.value))

watch(
  mayLoad,
  async (now, _before, onCleanup) => {
    if (!now) return
    let isLost = false
    onCleanup(() => (isLost = true))
    const unnamed = [...first].filter(({ isMissed }) => isMissed())
    if (unnamed.length) await Promise.all(unnamed.map(({ reload }) => reload({ quiet: true })))
    if (isLost) return // when the network comes back once more, all begins anew
    // What joins several loads was made after them. It goes first, and what it has begun isn't missed any more
    for (const { isMissed, reload } of [...others].reverse()) if (isMissed()) void reload({ quiet: true })
  },
  { flush: 'post' }, // the pages of whoever was signed in before are gone by then
)

/**
 * Whatever failed to load loads again by itself once the network is back: nobody has to press for it. `isMissed`: it has
 * failed, and is still asked for. `namesTenant`: all others wait for it, or they would load in the tenant that is chosen.
 */
export function useBackOnline(
  isMissed: Missed['isMissed'],
  reload: Missed['reload'],
  { namesTenant = false } = {},
) {
  const kind = namesTenant ? first : others
  const one = { isMissed, reload }
  kind.add(one)
  onScopeDispose(() => kind.delete(one), true)
}
