import type { Page } from '@playwright/test'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { serve } from '../serve.ts'
import { median, newPhone, seconds, slowPage, type Bench, type Measurement } from './phone.ts'

const RUNS = 9

/** Opens the page and answers after how many ms its main key stood there. */
async function open(page: Page, url: string): Promise<number> {
  // The page tells it by itself: asking would slow it down
  await page.addInitScript(() =>
    new MutationObserver((_changes, observer) => {
      if (!document.querySelector('button.main')) return
      observer.disconnect()
      requestAnimationFrame(() => console.debug('shown', performance.now()))
    }).observe(document, { childList: true, subtree: true }),
  )
  const shown = page.waitForEvent('console', (line) => line.text().startsWith('shown'))
  await page.goto(url, { waitUntil: 'commit' })
  return Number((await shown).text().split(' ')[1])
}

/** Compressed, as they had come over the line when it stood there */
const loadedBytes = (page: Page, ending: string, until: number) =>
  page.evaluate(
    ([ending, until]) =>
      (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(({ name, responseEnd }) => name.endsWith(ending) && responseEnd <= until)
        .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
    [ending, until] as const,
  )

/** A first visit and a second one, the latter from the device's own files. */
async function visit(bench: Bench, again: boolean) {
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  const cold = await open(page, bench.url)
  const sizes = await Promise.all(['.js', '.css'].map((ending) => loadedBytes(page, ending, cold)))
  let warm = 0
  if (again) {
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    await page.close()
    warm = await open(await slowPage(phone), bench.url)
  }
  await phone.close()
  return { cold, warm, sizes }
}

/** An empty Vue page, built and served as the console is */
async function serveEmptyPage() {
  const outDir = await mkdtemp(join(tmpdir(), 'empty-page-'))
  const root = join(import.meta.dirname, 'empty')
  await build({ root, configFile: false, logLevel: 'warn', build: { outDir, emptyOutDir: true } })
  const { url, stop } = await serve(0, outDir)
  return {
    url,
    stop: () => {
      stop()
      return rm(outDir, { recursive: true })
    },
  }
}

export const firstPage: Measurement = async (bench) => {
  const empty = await serveEmptyPage()
  const visits = []
  const compared = []
  // By turns: what else the machine does slows both down
  for (let run = 0; run < RUNS; run++) {
    visits.push(await visit(bench, true))
    compared.push(await visit({ browser: bench.browser, url: empty.url }, false))
  }
  await empty.stop()
  const [scripts, styles] = visits[0]!.sizes.map((bytes) => `${(bytes / 1000).toFixed(1)} kB`)
  const cold = median(visits.map((visit) => visit.cold))
  const least = median(compared.map((visit) => visit.cold))
  return [
    ['Login page: scripts it waits for (aim 55 kB)', scripts!],
    ['Login page: styles', styles!],
    ['Login page on a slow phone, first visit', seconds(cold)],
    ['An empty Vue page on that phone', seconds(least)],
    ['Times that the login page takes it (aim 1.6)', (cold / least).toFixed(2)],
    ['Login page, second visit (aim 0.3 s)', seconds(median(visits.map(({ warm }) => warm)))],
  ]
}
