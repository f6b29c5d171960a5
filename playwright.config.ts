import { defineConfig } from '@playwright/test'
import { chromium } from './scripts/chromium.mjs'

/** For the walks and their backend, too: in the evening, another zone has another day */
process.env.TZ = 'Asia/Shanghai'
process.env.LC_ALL = 'C.UTF-8' // else Chromium loses the Chinese names of files

export default defineConfig({
  testDir: 'tests',
  globalSetup: './tests/freshBuild.ts',
  fullyParallel: true,
  workers: 4, // more gain nothing
  retries: process.env.CI ? 1 : 0,
  reporter: 'list',
  timeout: 30_000,
  use: {
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: process.env.TZ,
    serviceWorkers: 'block',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: chromium() },
  },
})
