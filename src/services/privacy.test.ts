/*
 * Checks which kept or native consent counts. A record on the device decides alone; the shell is
 * asked only where there is none.
 */
import { afterEach, expect, it } from 'vitest'
import { bridge } from '@/platform/bridge.ts'
import { isPrivacyAgreed, recordPrivacyConsent } from './privacy.ts'

const KEY = 'kzn_privacy_consent_state'
afterEach(() => {
  delete bridge.consent
  localStorage.removeItem(KEY)
})

it('knows only a consent to the current agreements', () => {
  expect(isPrivacyAgreed()).toBe(false)
  // Agreed, but to another version, so it counts as none.
  localStorage.setItem(KEY, JSON.stringify({ agreed: true, version: '2025-01', agreedAt: 1 }))
  expect(isPrivacyAgreed()).toBe(false)
  recordPrivacyConsent(5)
  expect(JSON.parse(localStorage.getItem(KEY)!)).toEqual({ agreed: true, version: '2026-12', agreedAt: 5 })
  expect(isPrivacyAgreed()).toBe(true)
})

it("takes over the shell's own consent, unless the app holds a refusal", () => {
  bridge.consent = { isGiven: () => true, give: () => {} }
  localStorage.setItem(KEY, JSON.stringify({ agreed: false, version: '2026-12' }))
  expect(isPrivacyAgreed()).toBe(false)
  localStorage.removeItem(KEY)
  expect(isPrivacyAgreed()).toBe(true)
  // The shell's yes has been written down, so the next question is answered from the device.
  expect(localStorage.getItem(KEY)).toContain('2026-12')
})
