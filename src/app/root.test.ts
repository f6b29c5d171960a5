/*
 * Checks what the app's root sends while a token is stored but no consent has been given. Signing
 * in must cause no call, yet a scan that waits goes out once the network returns. Each call is
 * noted by the last part of its address.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { online } from '@/platform/network.ts'
import { sessionKeys, writeSession } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { useOfflineCheckinStore } from '@/stores/offlineCheckin.ts'
import { startRoot } from './root.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  localStorage.clear()
  sessionStorage.clear()
})

it('asks nothing of the backend before consent, but lets waiting scans go when the network returns', async () => {
  const asked: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url.replace(/^.*\//, ''))
    return Response.json({ code: 200 })
  })
  writeSession(sessionKeys.token, 'token')
  setActivePinia(createPinia())
  const offline = useOfflineCheckinStore()
  await offline.enqueue('1001', 'KZ-05')

  const root = effectScope()
  root.run(startRoot)
  useAuthStore().ensureAuthenticated()
  // Real time, in which a call made too early would show up in the list.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(asked).toEqual([])
  online.value = false
  // Watchers run in a microtask. Without this pause, false and true would fall together and the
  // return would go unnoticed.
  await Promise.resolve()
  online.value = true
  await vi.waitFor(() => expect(offline.pendingCount).toBe(0))
  expect(asked).toEqual(['scanSign'])
  root.stop()
})
