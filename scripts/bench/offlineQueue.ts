/*
 * Times how the app's own offline store copes with 10,000 waiting scans on a slowed page. An init
 * script seeds localStorage before the app starts; after each reload the page itself then times
 * one more hydrate and one enqueue, and the medians of five runs are reported.
 */
import type { Page } from '@playwright/test'
import { median, newPhone, slowPage, type Measurement } from './phone.ts'

const SCANS = 10_000

/** Runs in the page: how long it takes the app's own store to load, and to save one more scan. */
const measure = (page: Page) =>
  page.evaluate(async () => {
    const { __vue_app__: app } = document.querySelector('#app') as any // eslint-disable-line @typescript-eslint/no-explicit-any
    const stores = app.config.globalProperties.$pinia._s
    // Holds for a store that isn't registered yet as well as for an empty queue, so the clock
    // starts only after the app has filled it.
    while (!stores.get('offlineCheckin')?.queue.length)
      await new Promise((resolve) => setTimeout(resolve, 100))
    const store = stores.get('offlineCheckin')
    const start = performance.now()
    await store.hydrate()
    const loaded = performance.now()
    await store.enqueue('1001', `KZ-${loaded}`)
    return { load: loaded - start, accept: performance.now() - loaded }
  })

export const offlineQueue: Measurement = async (bench) => {
  const phone = await newPhone(bench)
  await phone.addInitScript((scans) => {
    const key = 'kzn_mobile_offline_checkin_queue'
    // Init scripts run again on every reload. Without this check the seeded scans would overwrite
    // what is stored under the key by then.
    if (localStorage.getItem(key)) return
    const queue = Array.from({ length: scans }, (_, n) => ({
      localId: `off_${1_700_000_000_000 + n}_bench`,
      activityId: '1001',
      scanCode: `KZ-${n}`,
      signType: 1,
      placeId: '10011',
      scannedAt: '2026-04-17 01:30:00',
      status: 'PENDING',
      message: '离线暂存，待恢复网络自动补传',
    }))
    localStorage.setItem(key, JSON.stringify(queue.reverse()))
  }, SCANS)
  const page = await slowPage(phone)
  await page.goto(bench.url)
  // The figures of the first start are dropped; the five reloads below count.
  await measure(page)

  const runs = []
  for (let run = 0; run < 5; run++) {
    await page.reload()
    runs.push(await measure(page))
  }
  await phone.close()
  const ms = (figures: number[]) => `${Math.round(median(figures))} ms`
  return [
    [`${SCANS} queued scans on that phone: load`, ms(runs.map(({ load }) => load))],
    [`${SCANS} queued scans: save one more`, ms(runs.map(({ accept }) => accept))],
  ]
}
