/*
 * Measures the seat page with a hall of 50 x 50 = 2,500 seats, which the backend creates first and
 * whose id goes into the page's address. Nine rounds each unfold the whole list and then search
 * it, and the medians are reported.
 */
import { median, newPhone, signIn, slowPage, type Measurement } from './phone.ts'
import { timeStep } from './step.ts'

const hall = {
  activityId: '1001',
  name: '千人厅',
  layoutType: 'THEATER',
  rows: 50,
  cols: 50,
  numberingRule: 'LEFT_TO_RIGHT',
}

/** A hall as large as one may be */
export const largeHall: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  const token = await signIn(page, bench.url)
  const make = `${bench.url}/wx/seat/manage/venue/createFromTemplate`
  const made = await fetch(make, { method: 'POST', headers: { token }, body: JSON.stringify(hall) })
  const { id } = (await made.json()).data.venue
  await page.goto(`${bench.url}/#/pkg-logistics/seat/index?activityId=1001&venueId=${id}`)
  await page.getByText('共匹配 2500 个座位').waitFor({ timeout: 60_000 })

  const unfolding: number[] = []
  const letters: number[] = []
  for (let n = 0; n < 9; n++) {
    unfolding.push(await page.evaluate(timeStep, { press: '展开全部', shows: '当前已展示 2500 个' }))
    // Both conditions must hold: 40 seats are shown, and the count of all 2,500 is gone.
    letters.push(await page.evaluate(timeStep, { search: '7', shows: '展示 40 个', hides: '共匹配 2500 个' }))
    // Its time is dropped. It empties the search, so that the next round begins with all seats
    // matched again.
    await page.evaluate(timeStep, { search: '', shows: '共匹配 2500 个座位' })
  }
  await phone.close()
  return [
    ['2,500 seats, all unfolded (aim 500 ms)', `${Math.round(median(unfolding))} ms`],
    ['A letter of their search (aim 150 ms)', `${Math.round(median(letters))} ms`],
  ]
}
