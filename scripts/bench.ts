/*
 * Starts a single server and a single browser, hands both to the measurements in turn and prints
 * the lines they answer. Each one is awaited before the next begins, so they don't compete for the
 * machine while they take times. What one of them changes on that server, the next one meets,
 * unless it resets it.
 */
import { chromium as playwright } from '@playwright/test'
import { longAgenda } from './bench/agenda.ts'
import { longAlbum } from './bench/album.ts'
import { badEvening } from './bench/badEvening.ts'
import { checkinDesk } from './bench/desk.ts'
import { firstPage } from './bench/firstPage.ts'
import { hallIn3d } from './bench/hall.ts'
import { heartbeats } from './bench/heartbeats.ts'
import { longText } from './bench/longText.ts'
import { offlineQueue } from './bench/offlineQueue.ts'
import { openPages } from './bench/openPages.ts'
import type { Measurement } from './bench/phone.ts'
import { largeHall } from './bench/seating.ts'
import { pastedTeam } from './bench/team.ts'
import { chromium } from './chromium.mjs'
import { serve } from './serve.ts'

/** Prints figures of the built console and judges nothing. A feature adds a module in bench/, and its name here. */
const measurements: Measurement[] = [
  firstPage,
  openPages,
  offlineQueue,
  checkinDesk,
  badEvening,
  longAgenda,
  longText,
  largeHall,
  heartbeats,
  longAlbum,
  pastedTeam,
  hallIn3d,
]

const server = await serve(0, process.env.DIST)
const browser = await playwright.launch({ executablePath: chromium() })
for (const measure of measurements) {
  // Padding never cuts: a label of more than 44 characters keeps its length and pushes its figure
  // to the right.
  for (const [what, figure] of await measure({ url: server.url, browser }))
    console.log(`${what.padEnd(44)}${figure.padStart(10)}`)
}
await browser.close()
server.stop()
