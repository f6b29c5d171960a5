import { defineStore } from 'pinia'
import type { AccessDecision } from './access/decision.ts'

// STUB for the first run
export const useAuthStore = defineStore('auth', {
  state: () => ({ currentActivityId: '', effectiveActivityAppid: '' }),
  actions: {
    ensureAuthenticated: (_id?: string) => true,
    ensureActivityEntitlement: async (_id: string, _force?: boolean) => null,
    getAccessState: (_route: string, _options: object): AccessDecision => ({ allowed: true }),
  },
})
