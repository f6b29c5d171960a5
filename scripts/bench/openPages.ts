/*
 * Times how long the check-in page and, for comparison, five other pages take to open from the
 * home page. Each run starts a new page in the same browser context, changes the hash and watches
 * the visible screen for two moments: its frame stands, and nothing in it is loading any more. The
 * medians of nine runs are reported for both.
 */
import type { BrowserContext } from '@playwright/test'
import { median, newPhone, signIn, slowPage, type Measurement } from './phone.ts'

const RUNS = 9
const CHECKIN = 'pkg-onsite/sign-center/index'
const OTHERS = [
  'pages/hub/index',
  'pkg-onsite/exception-event/index',
  'pkg-stage-academic/schedule/index',
  'pkg-logistics/hotel/index',
  'pkg-ops-biz/apply/index',
]

/** Runs in the page. Answers after how many ms the next frame stood, and after how many nothing was loading in it. */
async function open(path: string) {
  const times: number[] = []
  const title = document.querySelector('h1')!.textContent
  const start = performance.now()
  location.hash = `/${path}?activityId=1001`
  // ":not(*)" matches nothing, so the first round ends as soon as the top screen has a title other
  // than the old one. The second goes on until no ".wait" is left in it. Both times count from the
  // same start, so the second includes the first.
  for (const unfinished of [':not(*)', '.wait']) {
    let top
    do {
      await new Promise(requestAnimationFrame)
      top = [...document.querySelectorAll('.screen')].findLast((screen) => screen.checkVisibility())
    } while ((top?.querySelector('h1')?.textContent ?? title) === title || top!.querySelector(unfinished))
    await new Promise((resolve) => setTimeout(resolve)) // painted
    times.push(performance.now() - start)
  }
  return times
}

/** Each time in an app that has just been started: the page's script isn't running yet. */
async function openFromHome(phone: BrowserContext, url: string, path: string) {
  const page = await slowPage(phone, { network: false })
  await signIn(page, url)
  await page.addInitScript(() => localStorage.setItem('kzn_mobile_sign_place_1001', '10011'))
  await page.goto(url)
  await page.getByText('进入工作台').first().waitFor()
  const times = await page.evaluate(open, path)
  await page.close()
  return times
}

export const openPages: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const first = await phone.newPage()
  await first.goto(bench.url)
  // The worker belongs to the context, so the pages opened later find it already installed.
  await first.waitForFunction(() => navigator.serviceWorker.controller)
  await first.close()
  const opened = []
  const compared = []
  for (let run = 0; run < RUNS; run++) {
    opened.push(await openFromHome(phone, bench.url, CHECKIN))
    // Nine runs over five pages take the indices 0 to 4 and then 0 to 3: the last page is opened
    // once, the others twice.
    compared.push(await openFromHome(phone, bench.url, OTHERS[run % OTHERS.length]!))
  }
  await phone.close()
  const figure = (times: number[][], part: number) =>
    `${Math.round(median(times.map((time) => time[part]!)))} ms`
  return [
    ['Check-in opens, its frame (aim 120 ms)', figure(opened, 0)],
    ['Check-in, all it shows (aim 250 ms)', figure(opened, 1)],
    ['Other pages: the frame', figure(compared, 0)],
    ['Other pages: all they show', figure(compared, 1)],
  ]
}
