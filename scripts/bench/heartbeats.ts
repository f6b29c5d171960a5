import { median, newPhone, signIn, slowPage, type Measurement } from './phone.ts'

/** Answers how many ms pass from the tap on a viewer until their heartbeats show. */
async function timeViewer({ name, shows }: { name: string; shows: string }) {
  const entry = [...document.querySelectorAll('article')].find((one) => one.textContent.includes(name))!
  const start = performance.now()
  entry.click()
  while (!document.querySelector('[role=dialog]')?.textContent.includes(shows))
    await new Promise(requestAnimationFrame)
  await new Promise((resolve) => setTimeout(resolve)) // painted
  const time = performance.now() - start
  document.querySelector<HTMLElement>('[role=dialog] [aria-label="关闭"]')!.click()
  return time
}

/** Who has watched for eight hours */
export const heartbeats: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const page = await slowPage(phone, { network: false })
  await signIn(page, bench.url)
  await page.goto(`${bench.url}/#/pkg-media/hour-log/index?activityId=1001`)
  await page.getByRole('article').first().waitFor({ timeout: 60_000 })
  const times: number[] = []
  for (let n = 0; n < 9; n++) {
    // Somebody else between: what has shown before would show at once
    await page.evaluate(timeViewer, { name: '林知远', shows: '累计 1分20秒' })
    times.push(await page.evaluate(timeViewer, { name: '陈一诺', shows: '累计 1分20秒' }))
  }
  await phone.close()
  return [['1,440 heartbeats of a viewer (aim 500 ms)', `${Math.round(median(times))} ms`]]
}
