import { computed, onScopeDispose, watch } from 'vue'
import { online } from '@/platform/network.ts'
import { topPage } from '@/platform/pages.ts'
import { isOpenToAll } from '@/platform/routes.ts'

interface Missed {
  isMissed: () => boolean
  reload: (how: { quiet: true }) => unknown
}
const all = new Set<Missed>()

/** Behind the login page others wait for their user: they would load with the rights of whoever is signed in by now. */
const mayLoad = computed(() => online.value && !isOpenToAll(topPage.value))

watch(
  mayLoad,
  (now) => {
    if (!now) return
    // What joins several loads was made after them. It goes first, and what it has begun isn't missed any more
    for (const { isMissed, reload } of [...all].reverse()) if (isMissed()) void reload({ quiet: true })
  },
  { flush: 'post' }, // the pages of whoever was signed in before are gone by then
)

/**
 * Whatever failed to load loads again by itself once the network is back: nobody has to press for it. `isMissed`: it has
 * failed, and is still asked for.
 */
export function useBackOnline(isMissed: Missed['isMissed'], reload: Missed['reload']) {
  const one = { isMissed, reload }
  all.add(one)
  onScopeDispose(() => all.delete(one), true)
}
