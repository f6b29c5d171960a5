/*
 * Scans 60 codes, one a second, at a check-in desk whose network is slow and loses replies, then
 * compares what the screen showed with what the server recorded. The desk is opened before the
 * network is spoiled, and the watcher runs before the first scan. The figures come from three
 * sources: the texts noted in the page, the sandbox's log of scans and its list of check-ins.
 */
import type { Page } from '@playwright/test'
import { codeOf, openDesk } from './desk.ts'
import { newPhone, seconds, slowPage, type Measurement } from './phone.ts'

const CODES = 60
const EVERY = 1000 // ms
const LATENCY = 2000
const GLANCE = 450 // ms in which a card is read at arm's length
const PATIENCE = 600_000

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Every fifth reply is lost on its way: what was asked has been done. */
async function spoilNetwork(page: Page) {
  let calls = 0
  // All calls under /wx/ share the counter, not just scans. A lost reply is never fulfilled, so
  // the page's request stays open until the page itself gives up.
  await page.route('**/wx/**', async (route) => {
    const isLost = ++calls % 5 === 0
    await wait(LATENCY / 2)
    const reply = await route.fetch()
    await wait(LATENCY / 2)
    if (!isLost) await route.fulfill({ response: reply }).catch(() => {}) // given up by now
  })
}

/** Runs in the page: notes how long each answer stands. */
function watchAnswers() {
  const stood: Record<string, number> = (Object(globalThis).stood = {})
  let before = performance.now()
  setInterval(() => {
    // The number still waiting changes while an answer stands; left in, it would split one answer
    // into several short ones.
    const answer = document.querySelector('.result')?.textContent?.replace(/还有.*核验/, '') ?? ''
    const now = performance.now()
    // Time is summed per text. While a check is pending nothing is added, but `before` still moves
    // on, so the next answer isn't credited with that wait.
    if (!answer.includes('正在核验')) stood[answer] = (stood[answer] ?? 0) + now - before
    before = now
  }, 20)
}

/** Runs in the page: a hand scanner reads a code. */
const scan = (code: string) => {
  for (const key of [...code, 'Enter'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
}

export const badEvening: Measurement = async (bench) => {
  const post = async (path: string) =>
    (await fetch(`${bench.url}/sandbox/${path}`, { method: 'POST' })).json()
  await post('reset')
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  const token = await openDesk(page, bench.url)
  await spoilNetwork(page)
  await page.evaluate(watchAnswers)

  // Codes 46 to 60 are the check-in numbers of guests 1 to 15, who have been scanned by phone
  // number already: 13800000001 and 1001 are the same person. A second check-in of theirs would
  // show up as doubled.
  const codes = Array.from({ length: CODES }, (_, n) => codeOf(n + 1))
  const start = Date.now()
  for (const [n, code] of codes.entries()) {
    await page.evaluate(scan, code)
    // Due times count from the start, so delays don't add up: the third scan ends its turn at 3000
    // ms, however long the first two took.
    await wait(start + (n + 1) * EVERY - Date.now())
  }

  /** When each code first reached the server */
  const arrivals = new Map<string, number>()
  const isDone = async () => arrivals.size === CODES && !(await page.getByText('待核验').isVisible())
  while (!(await isDone()) && Date.now() - start < PATIENCE) {
    await wait(1000)
    // A code that was sent again is in the log more than once. The last write to the map wins, so
    // going backwards keeps the entry that the log has first.
    for (const { body, time } of (await post('log?path=scanSign')).toReversed())
      arrivals.set(body.scanCode, time)
  }
  await wait(10_000) // the last answer

  const stood: [string, number][] = await page.evaluate(() => Object.entries(Object(globalThis).stood))
  const read = stood.filter(([, ms]) => ms >= GLANCE).map(([answer]) => answer)
  const answersOf = (code: string) => read.filter((answer) => answer.includes(code))
  const answered = codes.filter((code) => answersOf(code).length)
  // Counts only codes whose every readable answer says 暂存; one other readable answer takes a code
  // out.
  const kept = answered.filter((code) => answersOf(code).every((answer) => answer.includes('暂存')))

  const list = `${bench.url}/wx/activity/activityusersign/list?activityId=1001&limit=999`
  const signs: { activityUserId: number; placeId: string }[] = (
    await (await fetch(list, { headers: { token } })).json()
  ).page.list
  const visits = new Set(signs.map(({ activityUserId, placeId }) => `${activityUserId} ${placeId}`))
  // 47 check-ins of 45 different pairs of guest and place make 2 doubled.
  const doubled = signs.length - visits.size
  // Handlers may still be waiting out their latency; their errors are ignored while the page goes
  // away.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await phone.close()
  return [
    [`Bad evening, ${CODES} scans: answers one could read`, String(answered.length)],
    ['… of them without the server', String(kept.length)],
    ['… lost or doubled', String(CODES - arrivals.size + doubled)],
    ['… the last one on the server', seconds(Math.max(...arrivals.values()) - start)],
  ]
}
