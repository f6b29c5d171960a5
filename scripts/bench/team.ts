/*
 * Measures how long 420 pasted people take to appear on a team's list after the import is
 * confirmed. Each of the five runs pastes the same text into a new page, and the median counts.
 */
import { median, newPhone, signIn, type Measurement } from './phone.ts'

const MEMBERS = 420
/**
 * The first line reads "1. 代表0 13700000000 …" and the last "420. 代表419 13700000419 …", so every
 * number is different.
 */
const pasted = Array.from(
  { length: MEMBERS },
  (_, n) => `${n + 1}. 代表${n} ${13_700_000_000 + n} 云杉市第一人民医院 心内科 主治医师`,
).join('\n')

/** Runs in the page: how many ms it takes until the pasted people stand on the list. */
async function timeImport() {
  const key = [...document.querySelectorAll('button')].find((one) => one.textContent.includes('确认导入'))!
  const start = performance.now()
  key.click()
  while (!document.querySelector('main')!.textContent.includes('#1 代表0'))
    await new Promise(requestAnimationFrame)
  await new Promise((resolve) => setTimeout(resolve)) // painted
  return performance.now() - start
}

/** A whole delegation, out of a chat */
export const pastedTeam: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const times: number[] = []
  for (let n = 0; n < 5; n++) {
    const page = await phone.newPage()
    await signIn(page, bench.url)
    await page.goto(`${bench.url}/#/pkg-activity-setup/proxy-apply/index?activityId=1001&tab=team`)
    await page.getByRole('button', { name: '粘贴接龙导入' }).click({ timeout: 60_000 })
    await page.getByLabel('粘贴团员文本').fill(pasted)
    // The page is slowed only now, so that opening and filling it stay quick. The button with the
    // full count shows that all lines have been recognised before the clock starts.
    const session = await phone.newCDPSession(page)
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await page.getByRole('button', { name: `确认导入 ${MEMBERS} 位成员` }).waitFor()
    times.push(await page.evaluate(timeImport))
    await page.close()
  }
  await phone.close()
  return [[`${MEMBERS} pasted members: on the list (aim 500 ms)`, `${Math.round(median(times))} ms`]]
}
