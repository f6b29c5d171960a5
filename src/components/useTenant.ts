import { computed, reactive } from 'vue'
import { useAuthStore } from '@/stores/auth.ts'

/** The tenant that one works in, as pages name it, and whether there is another to choose. */
export function useTenant() {
  const auth = useAuthStore()
  return reactive({
    name: computed(() => {
      const known = auth.contextLoaded || !['', '当前公众号'].includes(auth.activeAccountName)
      return known ? auth.activeAccountName : '正在同步租户...'
    }),
    canSwitch: computed(() => auth.canSwitchAccount && auth.accounts.length > 1),
  })
}
