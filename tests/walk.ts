import { expect, test as base, type Page } from '@playwright/test'
import { serve } from '../scripts/serve.ts'

/** Every worker has a stand-in backend of its own, made anew for each walk. */
export const test = base.extend<{ sandbox: Sandbox; fresh: void }, { server: { url: string } }>({
  server: [
    async ({}, use) => {
      const server = await serve(0, process.env.DIST)
      await use(server)
      server.stop()
    },
    { scope: 'worker' },
  ],
  baseURL: ({ server }, use) => use(server.url),
  context: async ({ context }, use) => {
    await context.addInitScript(tapDeliberately)
    await use(context)
  },
  sandbox: async ({ server }, use) => {
    const sandbox = new Sandbox(server.url)
    await sandbox.set('reset')
    await use(sandbox)
  },
})
export { expect }

export class Sandbox {
  constructor(readonly url: string) {}

  /** Turns one of the backend's switches. */
  async set(name: string, body: object = {}) {
    const reply = await fetch(`${this.url}/sandbox/${name}`, { method: 'POST', body: JSON.stringify(body) })
    if (!reply.ok) throw new Error(`no switch "${name}"`)
    return reply.json()
  }

  /** What was asked of the backend so far. */
  log = (
    path = '',
  ): Promise<{ method: string; path: string; query: Record<string, string>; body: never; appid: string }[]> =>
    this.set('log', { path })

  async signIn(username: string) {
    const body = JSON.stringify({ username, password: 'demo' })
    const reply = await fetch(`${this.url}/wx/mobile/admin/auth/passwordLogin`, { method: 'POST', body })
    return reply.json()
  }

  /** What a colleague does meanwhile; without a body they only read. */
  async colleague(path: string, body?: object) {
    const { token } = await this.signIn('admin')
    const write = body && { method: 'POST', body: JSON.stringify(body) }
    const reply = await (await fetch(`${this.url}/wx${path}`, { headers: { token }, ...write })).json()
    if (reply.code !== 200) throw new Error(reply.msg)
    return reply
  }
}

/** Opens a page as a signed-in user, the consent already given. */
export async function openAs(page: Page, sandbox: Sandbox, username: string, address: string) {
  const { token, user, appid } = await sandbox.signIn(username)
  await page.addInitScript(
    (entries) => {
      if (!localStorage.getItem('kzn_mobile_token'))
        entries.forEach(([key, value]) => localStorage.setItem(key!, value!))
    },
    [
      ['kzn_mobile_token', token],
      ['kzn_mobile_user', JSON.stringify(user)],
      ['kzn_mobile_appid', appid],
      ['kzn_privacy_consent_state', JSON.stringify({ agreed: true, version: '2026-12', agreedAt: 1 })],
    ],
  )
  await page.goto(`/#${address}`)
}

/** A test taps faster than anybody reads: a tap far away comes before each, so that none passes for a double tap. */
const tapDeliberately = () =>
  addEventListener('pointerdown', () => {
    dispatchEvent(new MouseEvent('click', { clientX: -999, detail: 1 }))
  })

/** Presses the key of this name; of several, the one on top. */
export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()
export const tab = (page: Page, name: string | RegExp) => page.getByRole('tab', { name }).click()
/** The text stands on the screen, or is about to. */
export const said = (page: Page, text: string | RegExp) =>
  expect(page.getByText(text).filter({ visible: true }).first()).toBeVisible()

/** Gives the page a hand scanner and a badge printer before it loads: `page.evaluate('shell.printed()')`. */
export const giveShell = (page: Page) => page.addInitScript({ path: 'sandbox/shell.js' })

/** The phone goes into a pocket, or comes out of it. */
export const turn = (page: Page, state: 'hidden' | 'visible') =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, state)

/** A hand scanner reads a code: typed as fast as one does, however busy the machine is. */
export const scan = (page: Page, code: string) =>
  page.evaluate((text) => {
    for (const key of [...text, 'Enter'])
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  }, code)
