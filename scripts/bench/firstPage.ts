import type { Page } from '@playwright/test'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { serve } from '../serve.ts'
import { median, newPhone, seconds, slowPage, type Bench, type Measurement } from './phone.ts'

const RUNS = 5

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

/** Compressed, as they came over the line until now */
const loadedBytes = (page: Page, ending: string) =>
  page.evaluate(
    (ending) =>
      (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(({ name }) => name.endsWith(ending))
        .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
    ending,
  )

/** A first visit and a second one, the latter from the device's own files. */
async function visit(bench: Bench, again: boolean) {
  const phone = await newPhone(bench)
  const page = await slowPage(phone)
  const cold = await open(page, bench.url)
  const sizes = await Promise.all(['.js', '.css'].map((ending) => loadedBytes(page, ending)))
  let warm = 0
  if (again) {
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    await page.close()
    warm = await open(await slowPage(phone), bench.url)
  }
  await phone.close()
  return { cold, warm, sizes }
}

async function repeat(bench: Bench, again: boolean) {
  const visits = []
  for (let run = 0; run < RUNS; run++) visits.push(await visit(bench, again))
  return {
    cold: median(visits.map(({ cold }) => cold)),
    warm: median(visits.map(({ warm }) => warm)),
    sizes: visits[0]!.sizes,
  }
}

/** An empty Vue page, built and served as the console is */
async function visitEmptyPage({ browser }: Bench) {
  const outDir = await mkdtemp(join(tmpdir(), 'empty-page-'))
  const root = join(import.meta.dirname, 'empty')
  await build({ root, configFile: false, logLevel: 'warn', build: { outDir, emptyOutDir: true } })
  const server = await serve(0, outDir)
  const { cold } = await repeat({ browser, url: server.url }, false)
  server.stop()
  await rm(outDir, { recursive: true })
  return cold
}

export const firstPage: Measurement = async (bench) => {
  const { cold, warm, sizes } = await repeat(bench, true)
  const [scripts, styles] = sizes.map((bytes) => `${(bytes / 1000).toFixed(1)} kB`)
  return [
    ['Login page: scripts before it works', scripts!],
    ['Login page: styles', styles!],
    ['Login page on a slow phone, first visit', seconds(cold)],
    ['An empty Vue page on that phone', seconds(await visitEmptyPage(bench))],
    ['Login page on that phone, second visit', seconds(warm)],
  ]
}
