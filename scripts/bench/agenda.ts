/*
 * Loads the whole schedule of conference 1003, then times nine rounds of unfolding and searching
 * in the page and answers the medians. Each round leaves the list unfolded and unfiltered for the
 * next.
 */
import { median, newPhone, signIn, slowPage, type Measurement } from './phone.ts'
import { timeStep } from './step.ts'

/** 120 topics with ten talks each */
export const longAgenda: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  await signIn(page, bench.url)
  await page.goto(`${bench.url}/#/pkg-stage-academic/schedule/index?activityId=1003`)
  const more = page.getByRole('button', { name: /^加载/ })
  await more.waitFor({ timeout: 60_000 })
  // The key can vanish between the count and the click, so a failed click is dropped and the loop
  // asks again.
  while (await more.count()) await more.click({ timeout: 1000 }).catch(() => {}) // scrolling loads, too
  await page.evaluate(() => document.querySelector('main')!.scrollTo(0, 0))

  const [first, second] = ['病例讨论 1-1', '病例讨论 1-2']
  const unfolding: number[] = []
  const letters: number[] = []
  for (let n = 0; n < 9; n++) {
    await page.evaluate(timeStep, { press: '全收起', shows: '全展开', hides: first })
    unfolding.push(await page.evaluate(timeStep, { press: '全展开', shows: first }))
    // "-1" matches 1-1 but not 1-2, so the filter has worked once the second is gone.
    letters.push(await page.evaluate(timeStep, { search: '-1', shows: first, hides: second }))
    await page.evaluate(timeStep, { search: '', shows: second })
  }
  await phone.close()
  return [
    ['1,200 talks: a letter of the search', `${Math.round(median(letters))} ms`],
    ['All their topics unfolded', `${Math.round(median(unfolding))} ms`],
  ]
}
