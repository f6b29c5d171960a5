import { defineConfig } from '@playwright/test'
import { chromium } from './scripts/chromium.mjs'

export default defineConfig({
  testDir: 'tests',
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
    timezoneId: 'Asia/Shanghai',
    serviceWorkers: 'block',
    screenshot: 'only-on-failure',
    launchOptions: { executablePath: chromium() },
  },
})
