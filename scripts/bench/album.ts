import { median, newPhone, signIn, type Measurement } from './phone.ts'

/** Runs in the page: how many ms it takes until a photo is seen to be hidden. */
async function timeHiding() {
  const key = [...document.querySelectorAll('button')].find((one) => one.textContent.trim() === '下架')!
  const start = performance.now()
  key.click()
  while (key.textContent.trim() !== '上架') await new Promise(requestAnimationFrame)
  await new Promise((resolve) => setTimeout(resolve)) // painted
  return performance.now() - start
}

/** A thousand photos, all unfolded */
export const longAlbum: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const page = await phone.newPage()
  await signIn(page, bench.url)
  await page.goto(`${bench.url}/#/pkg-media/photo-live/index?activityId=1003`)
  const more = page.getByRole('button', { name: /^加载/ })
  await more.waitFor({ timeout: 60_000 })
  while (await more.count()) await more.click({ timeout: 1000 }).catch(() => {}) // scrolling loads, too
  await page.evaluate(() => document.querySelector('main')!.scrollTo(0, 0))
  await page.waitForTimeout(1000)

  const session = await phone.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const times: number[] = []
  for (let n = 0; n < 9; n++) {
    times.push(await page.evaluate(timeHiding))
    await page.waitForTimeout(500) // two quick taps count as one
  }
  await phone.close()
  return [['1,000 photos: one of them hidden (aim 100 ms)', `${Math.round(median(times))} ms`]]
}
