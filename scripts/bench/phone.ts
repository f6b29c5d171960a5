import type { Browser, BrowserContext, Page } from '@playwright/test'

/** What a measurement gets: the built console with its stand-in backend, and a browser. */
export interface Bench {
  url: string
  browser: Browser
}

/** Each line names a figure and gives it, with its unit. */
export type Measurement = (bench: Bench) => Promise<[what: string, figure: string][]>

/** A phone without history, the consent given. */
export async function newPhone({ browser, url }: Bench) {
  const consent = JSON.stringify({ agreed: true, version: '2026-12', agreedAt: 1 })
  return browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    storageState: {
      cookies: [],
      origins: [{ origin: url, localStorage: [{ name: 'kzn_privacy_consent_state', value: consent }] }],
    },
  })
}

/** A page on a cheap phone: a quarter of this machine's speed, 1.6 Mbit/s, 150 ms to the server. */
export async function slowPage(phone: BrowserContext, { network = true } = {}) {
  const page = await phone.newPage()
  const session = await phone.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  if (!network) return page
  await session.send('Network.enable')
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 150,
    downloadThroughput: 200_000,
    uploadThroughput: 94_000,
  })
  return page
}

/** The page opens signed in. Answers with the token. */
export async function signIn(page: Page, url: string): Promise<string> {
  const body = JSON.stringify({ username: 'admin', password: 'demo' })
  const reply = await fetch(`${url}/wx/mobile/admin/auth/passwordLogin`, { method: 'POST', body })
  const { token } = await reply.json()
  await page.addInitScript((token) => localStorage.setItem('kzn_mobile_token', token), token)
  return token
}

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

export const seconds = (ms: number) => `${(ms / 1000).toFixed(2)} s`
