import { bridge } from '@/platform/bridge.ts'
import { readJson, writeJson } from '@/platform/storage.ts'

/** Of both documents, and of the consent that is asked for: an older consent counts as none. */
export const agreementVersion = '2026-12'

const CONSENT = 'kzn_privacy_consent_state'

interface PrivacyConsentState {
  agreed: true
  version: string
  /** ms since 1970 */
  agreedAt: number
}

/** A shell's failing answer counts as no. */
function shellHasConsent() {
  try {
    return bridge.consent?.isGiven() ?? false
  } catch {
    return false
  }
}

/** Until then the app asks nothing of the backend by itself. */
export function isPrivacyAgreed(): boolean {
  const kept = readJson(CONSENT) as Partial<PrivacyConsentState> | null
  if (kept) return kept.agreed === true && kept.version === agreementVersion
  if (!shellHasConsent()) return false
  recordPrivacyConsent()
  return true
}

export function recordPrivacyConsent(agreedAt = Date.now()): PrivacyConsentState {
  const state: PrivacyConsentState = { agreed: true, version: agreementVersion, agreedAt }
  writeJson(CONSENT, state)
  try {
    if (!shellHasConsent()) bridge.consent?.give()
  } catch {
    // The shell asks again at its next start
  }
  return state
}
