import type { Page } from '@playwright/test'
import { median, newPhone, signIn, slowPage, type Measurement } from './phone.ts'

const CODES = 30
const EVERY = 1600 // ms: whoever came before has read their answer, which would hold up the next one

/** The demo's 45 guests by phone number, then by check-in number: both stand on the card */
export const codeOf = (n: number) =>
  n <= 45 ? `138000000${String(n).padStart(2, '0')}` : String(1000 + n - 45)

interface Times {
  sent: number
  answered: number
}

/** Runs in the page: notes when a scan is sent and answered. */
function watchScans() {
  const scans: Times[] = (Object(globalThis).scans = [])
  const send = globalThis.fetch
  globalThis.fetch = async (...call) => {
    if (!String(call[0]).includes('scanSign')) return send(...call)
    const scan = { sent: performance.now(), answered: 0 }
    scans.push(scan)
    const reply = await send(...call)
    const body = await reply.clone().arrayBuffer()
    scan.answered = performance.now()
    return new Response(body, reply)
  }
}

/** Runs in the page: a hand scanner reads a code. Answers how long its card took, without the server's part. */
async function scan(code: string) {
  const scans: Times[] = Object(globalThis).scans
  const number = scans.length
  const start = performance.now()
  for (const key of [...code, 'Enter'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  while (!scans[number]?.answered || !document.querySelector('.result')?.textContent?.includes(code))
    await new Promise(requestAnimationFrame)
  await new Promise((resolve) => setTimeout(resolve)) // painted
  return performance.now() - start - (scans[number].answered - scans[number].sent)
}

/** Answers with the session's token. */
export async function openDesk(page: Page, url: string) {
  const token = await signIn(page, url)
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await page.addInitScript(watchScans)
  await page.goto(`${url}/#/pkg-onsite/sign-center/index?activityId=1001`)
  await page.getByText('本台最新核销（20）').waitFor()
  return token
}

export const checkinDesk: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  await openDesk(page, bench.url)
  const times = []
  const start = Date.now()
  for (let n = 1; n <= CODES; n++) {
    times.push(await page.evaluate(scan, codeOf(n)))
    await page.waitForTimeout(start + n * EVERY - Date.now())
  }
  const answered = await page.evaluate(() => Object(globalThis).scans.length)
  await phone.close()
  return [
    ['A scan on that phone, without the server', `${Math.round(median(times))} ms`],
    ['The slowest of them', `${Math.round(Math.max(...times))} ms`],
    [`Lost of ${CODES} codes`, String(CODES - answered)],
  ]
}
