/*
 * Builds the page in hall/ into a temporary folder, serves it and drives it through the tools it
 * puts on its global object, turning their numbers into lines of the report. All steps share one
 * page, and each works on the hall that the step before left on the stage, so their order matters.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { build } from 'vite'
import type { HallTemplate } from '../../sandbox/logistics/placeSeats.ts'
import { serve } from '../serve.ts'
import type { HallTools } from './hall/main.ts'
import type { Measurement } from './phone.ts'

/**
 * Exists only in the page: functions given to `page.evaluate` run there. The import above brings
 * just the type.
 */
declare const hall: HallTools

const rows = { layoutType: 'THEATER', sectionSplitMode: 'LEFT_CENTER_RIGHT', vipRows: 2, tierStep: 0.12 }
const desks = { ...rows, layoutType: 'CLASSROOM' }
const tables = { layoutType: 'BANQUET', vipTableCount: 2, tablesPerRow: 10 }
/**
 * The order counts: the last hall must have the 2500 seats that are recoloured afterwards, and the
 * third is the one that gets rebuilt.
 */
const halls: [name: string, template: HallTemplate][] = [
  ['500 seats in rows', { ...rows, rows: 20, cols: 25 }],
  ['500 seats at desks', { ...desks, rows: 20, cols: 25 }],
  ['500 seats at tables', { ...tables, tableCount: 50 }],
  ['2500 seats in rows', { ...rows, rows: 50, cols: 50 }],
  ['2500 seats at desks', { ...desks, rows: 50, cols: 50 }],
  ['2500 seats at tables', { ...tables, tableCount: 250 }],
]

async function buildPage() {
  const outDir = await mkdtemp(join(tmpdir(), 'hall-'))
  // No config file is read, so the alias "@" has to be given here. It is resolved from the working
  // directory, which must therefore be the one that holds src.
  await build({
    root: join(import.meta.dirname, 'hall'),
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': resolve('src') } },
    build: { outDir, emptyOutDir: true },
  })
  return outDir
}

/** Counts are exact; times are the script's, not the graphics chip's. */
export const hallIn3d: Measurement = async ({ browser }) => {
  const outDir = await buildPage()
  const server = await serve(0, outDir)
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 })
  await page.goto(server.url)

  const lines: [string, string][] = []
  for (const [name, template] of halls) {
    // The template goes along as an argument, since a function sent to the page can't reach
    // variables out here.
    const { time, calls, triangles } = await page.evaluate((template) => hall.measure(template), template)
    lines.push(
      [`Hall, ${name}: draws (aim 40)`, `${calls}`],
      ['  triangles (aim 600k)', `${Math.round(triangles / 1000)}k`],
      ['  built in (aim 250 ms)', `${Math.round(time)} ms`],
    )
  }
  const recolored = await page.evaluate(() => hall.recolor(2500))
  const frames = await page.evaluate(() => hall.rest())
  // From here on the 500 seats at tables are on the stage, so the flight below is measured with
  // them.
  const [first, tenth] = await page.evaluate((template) => hall.rebuild(template), halls[2]![1])
  const session = await page.context().newCDPSession(page)
  // Throttling stays on for this page, so it comes after the figures that are meant for full
  // speed.
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const frame = await page.evaluate(() => hall.fly())
  await page.close()
  server.stop()
  await rm(outDir, { recursive: true })
  return [
    ...lines,
    ['Hall: 2500 seats recoloured in (aim 3 ms)', `${recolored.toFixed(1)} ms`],
    ['Hall: frames in 10 s at rest (aim 0)', `${frames}`],
    ['Hall: held after 1 and 10 rebuilds (same)', `${first}, ${tenth}`],
    ['Hall: a frame on a slow phone (aim 8 ms)', `${frame.toFixed(1)} ms`],
  ]
}
