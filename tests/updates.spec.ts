import type { Page } from '@playwright/test'
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { serve } from '../scripts/serve.ts'
import { expect, openAs, test as base } from './walk.ts'

/** A server of its own, whose build can be replaced by a newer one. */
const test = base.extend<object, { dist: string }>({
  dist: [
    async ({}, use) => {
      const dist = mkdtempSync(join(tmpdir(), 'dist-'))
      cpSync(process.env.DIST ?? 'dist', dist, { recursive: true })
      await use(dist)
      rmSync(dist, { recursive: true })
    },
    { scope: 'worker' },
  ],
  server: [
    async ({ dist }, use) => {
      const server = await serve(0, dist)
      await use(server)
      server.stop()
    },
    { scope: 'worker' },
  ],
})
test.use({ serviceWorkers: 'allow' })
test.slow() // every file of the build is kept on the device first

const kept = (page: Page) => page.waitForFunction(() => navigator.serviceWorker.controller)

test('after one visit the app opens in flight mode, never opened pages too', async ({
  page,
  context,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await kept(page)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByRole('navigation')).toBeVisible()
  await page.goto('/#/pages/invite/join')
  await expect(page.getByRole('heading', { name: '扫码入组' })).toBeVisible()
})

test('a release that must be taken outlives a reload; its build runs after a tap, in that window only', async ({
  page,
  context,
  sandbox,
  dist,
}) => {
  const build = (window: Page) => window.locator('meta[name=description]').getAttribute('content')
  const question = page.getByRole('dialog', { name: '版本必须升级' })
  await sandbox.set('release', { updateMode: 'FORCE' })
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await expect(question).toBeVisible()
  await kept(page)
  const other = await context.newPage()
  await other.goto('/')

  const change = (file: string, from: RegExp, to: string) =>
    writeFileSync(join(dist, file), readFileSync(join(dist, file), 'utf8').replace(from, to))
  const gone = readdirSync(join(dist, 'assets')).find((file) => /^InviteJoinPage-.+js$/.test(file))!
  rmSync(join(dist, 'assets', gone))
  change('sw.js', /"\/assets\/InviteJoinPage-[^"]+js",/, '')
  change('sw.js', /build = '/, "build = 'next-")
  change('index.html', /name="description" content="/, '$&next ')

  await page.reload()
  await expect(question).toBeVisible()
  expect(await build(page)).not.toContain('next')
  await sandbox.set('release')
  await page.getByRole('button', { name: '立即刷新体验' }).tap()
  await expect.poll(() => build(page), { timeout: 20_000 }).toContain('next')
  await expect(question).toBeHidden()
  expect((await sandbox.log('version/report')).map(({ body }) => body)).toMatchObject([
    { eventType: 'INSTALL_OK', targetVersionCode: 113 },
  ])

  expect(await build(other)).not.toContain('next')
  await other.goto('/#/pages/invite/join')
  await expect(other.getByRole('heading', { name: '扫码入组' })).toBeVisible()
})
