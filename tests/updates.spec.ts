/*
 * Checks that the app starts and changes builds under bad conditions: files missing, cut or
 * unanswered, half-done deployments, no network, a full phone. A small host in front of the real
 * server spoils replies as the sets `missing` and `silent` and the map `cut` tell it, while
 * `deploy` renames the build in a private copy of `dist`. The copy and these collections belong to
 * the worker process and outlive a single test, so a test that fills one empties it again or lets
 * it be used up. Which build runs is read from the page, which files are kept from the browser's
 * caches.
 */
import type { Page } from '@playwright/test'
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Script } from 'node:vm'
import { serve } from '../scripts/serve.ts'
import { giveCamera, holdUp } from './camera.ts'
import { expect, openAs, said, test as base, type Sandbox } from './walk.ts'

const picture = '/assets/picture.png'

/** A host of its own, whose build can be replaced by a newer one. */
const test = base.extend<
  object,
  { dist: string; missing: Set<string>; silent: Set<string>; cut: Map<string, number> }
>({
  dist: [
    async ({}, use) => {
      // The tests rewrite and delete files of the build, so they work on a copy and leave the real
      // one as it is.
      const dist = mkdtempSync(join(tmpdir(), 'dist-'))
      cpSync(process.env.DIST ?? 'dist', dist, { recursive: true })
      // Without a marked end: a script from `public/`, and a picture
      cpSync('public/icon-192.png', join(dist, picture))
      writeFileSync(join(dist, 'plain.js'), '')
      // `$&` puts the matched start of the list back, and the two extra files follow as its first
      // entries, so that the worker keeps them as well.
      change(dist, 'sw.js', /files = \[/, `$&"/plain.js","${picture}",`)
      await use(dist)
      rmSync(dist, { recursive: true })
    },
    { scope: 'worker' },
  ],
  /** The host lacks these files. It sends its start page for them, to be kept for a year */
  missing: [async ({}, use) => use(new Set()), { scope: 'worker' }],
  /** Nobody answers for these files, as behind a dead router */
  silent: [async ({}, use) => use(new Set()), { scope: 'worker' }],
  /** The line cuts off the next reply with one of these files, and the browser takes this part of it for the whole */
  cut: [async ({}, use) => use(new Map()), { scope: 'worker' }],
  server: [
    async ({ dist, missing, silent, cut }, use) => {
      const server = await serve(0, dist)
      const host = createServer((asked, answer) => {
        const { url = '', method, headers } = asked
        // No answer and no error: the request hangs until one side closes the connection. That
        // differs from being offline, where a request fails at once.
        if (silent.has(url)) return
        // A missing file is asked for as `/`, so the start page comes back with status 200 and its
        // own content type under the address of a script.
        const pass = request(server.url + (missing.has(url) ? '/' : url), { method, headers }, (reply) => {
          const kept = { 'cache-control': 'max-age=31536000' }
          const part = cut.get(url)
          // Compared with `undefined` because 0 is a valid part: it stands for an empty file.
          if (part !== undefined) {
            // Used up by the first request, so whoever asks again past the browser's cache gets
            // the whole file.
            cut.delete(url)
            const whole = readFileSync(join(dist, url))
            answer.writeHead(200, { 'content-type': reply.headers['content-type'], ...kept })
            // The length header of the real reply isn't passed on, so the shortened body counts as
            // complete. `subarray` drops fractions: of 101 bytes, a part of 0.5 leaves 50.
            return void answer.end(whole.subarray(0, whole.length * part))
          }
          // Spreading `false` adds nothing, so other files keep their own headers. `kept` comes
          // last in order to override the cache rule of the start page.
          answer.writeHead(reply.statusCode!, { ...reply.headers, ...(missing.has(url) && kept) })
          reply.pipe(answer)
        })
        asked.pipe(pass.on('error', () => answer.destroy()))
      })
      await new Promise<void>((resolve) => host.listen(0, resolve))
      await use({ url: `http://localhost:${(host.address() as AddressInfo).port}` })
      // Requests for silent files may still be open, and `close` alone would wait for them.
      host.closeAllConnections()
      host.close()
      server.stop()
    },
    { scope: 'worker' },
  ],
})
test.use({ serviceWorkers: 'allow' })
test.slow() // every file of the build is kept on the device first

/**
 * Resolves once a worker controls the page. Going offline or replacing the build before that would
 * test a page without one.
 */
const kept = (page: Page) => page.waitForFunction(() => navigator.serviceWorker.controller)

/** A file of the build on the host, such as a page's script */
const fileOf = (dist: string, name: string, ending = 'js') =>
  `/assets/${readdirSync(join(dist, 'assets')).find((file) => new RegExp(`^${name}-.+${ending}$`).test(file))}`

const change = (dist: string, file: string, from: RegExp, to: string) =>
  writeFileSync(join(dist, file), readFileSync(join(dist, file), 'utf8').replace(from, to))

/** Another build comes to the host. Half-way, its worker lies there beside the old page. */
function deploy(dist: string, name: string, files = ['sw.js', 'index.html']) {
  // The pattern fits the assignment in the worker as well as the attribute in the page:
  // `build="abc"` becomes `build="next"`. With `['sw.js']` alone the two disagree, which is the
  // half-done state.
  for (const file of files) change(dist, file, /(build ?= ?['"])\w+/, `$1${name}`)
}

const build = (page: Page) => page.locator('#app').getAttribute('data-build')

/** Runs in the page: the browser installs the build that is on the host, or gives it up. */
async function install() {
  // Playwright sends the function to the page as text, so it can't use anything declared outside
  // its own body.
  const registration = await navigator.serviceWorker.register('/sw.js')
  await registration.update().catch(() => {})
  // Null when the host has nothing new; the loop is then skipped and the function returns at once.
  const worker = registration.installing
  // Follows the worker until it runs or is thrown away, so the caller can go on in both cases.
  // Between reading the state and adding the listener nothing is awaited, so no change slips by.
  while (worker && !['activated', 'redundant'].includes(worker.state)) {
    // A new worker normally waits as long as windows use the old one. The message asks it not to.
    if (worker.state === 'installed') worker.postMessage('take over')
    await new Promise((resolve) => worker.addEventListener('statechange', resolve, { once: true }))
  }
}

test('where the browser keeps the start page for scripts, the app goes on once they are there', async ({
  page,
  sandbox,
  dist,
  missing,
}) => {
  const scripts = ['rest', 'AlertsPage'].map((name) => fileOf(dist, name))
  for (const file of ['/sw.js', ...scripts]) missing.add(file) // the worker would get past the browser's cache
  await openAs(page, sandbox, 'admin', '/pages/alerts/index')
  await said(page, '页面加载失败，请检查网络后重试')
  // The host is well again, but the browser may hold the wrong replies for a year. The page has to
  // get past them by itself, since nobody reloads it here.
  for (const script of scripts) missing.delete(script)
  await expect(page.getByText('重新扫描')).toBeVisible({ timeout: 20_000 })
  missing.clear()
})

test('whoever comes before the first script is there gets in once it is', async ({ page, dist, missing }) => {
  const script = fileOf(dist, 'index')
  missing.add(script)
  // Puts an empty module script ahead of the app's, so the page can't take the first module script
  // it finds for its own. The change stays in the copy for later tests.
  change(dist, 'index.html', /<script type="module"/, '<script type="module"></script>$&') // the host's own
  await page.goto('/')
  await said(page, /正在打开/)
  missing.delete(script)
  await expect(page.getByText('登录工作台')).toBeVisible({ timeout: 20_000 })
})

test('whoever got an empty first script gets in, also where the browser forbids storage', async ({
  page,
  dist,
  cut,
}) => {
  await page.addInitScript(() => {
    // With null in place of the storage, a call such as `localStorage.getItem` throws, so starting
    // up and retrying must work without it.
    for (const area of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, area, { value: null }) // as Android's WebView may
  })
  cut.set(fileOf(dist, 'index'), 0)
  await page.goto('/')
  await expect(page.getByText('登录工作台')).toBeVisible()
})

test('where each reload loses the first script, as a filter does, the page gives up after the third', async ({
  page,
  dist,
}) => {
  let visits = 0
  page.on('domcontentloaded', () => visits++)
  // Only loading as a script fails; a plain fetch of the same address succeeds. The page thus
  // finds the file in order and still can't run it.
  await page.route(fileOf(dist, 'index'), (route) =>
    route.request().resourceType() === 'script' ? route.abort() : route.continue(),
  )
  await page.goto('/')
  // The first visit and three reloads make 4. The pause that follows would reveal a fifth.
  await expect.poll(() => visits).toBe(4)
  await page.waitForTimeout(500)
  expect(visits).toBe(4)
})

test.describe('before the worker is there', () => {
  // A cut is spent on whichever request comes first. Without a worker that is the page's own, so
  // the camera really receives the half file.
  test.use({ serviceWorkers: 'block' })

  test('the camera reads a code though half of its reader arrived', async ({ page, dist, cut }) => {
    cut.set(fileOf(dist, 'zxing_reader', 'wasm'), 0.5)
    await giveCamera(page)
    await page.goto('/#/pages/invite/join')
    await page.getByRole('button', { name: '同意并继续' }).tap()
    await holdUp(page, 'STF8K2M4Q7A')
    await page.getByRole('button', { name: '扫码', exact: true }).tap()
    await expect(page.getByLabel('本场邀请码')).toHaveValue('STF8K2M4Q7A', { timeout: 15_000 })
  })
})

test('a guest whose picture is a script makes no console reload', async ({ page, dist }) => {
  await page.goto('/')
  // An image that fails to load raises an error event with the script's address. It must not be
  // mistaken for a failed script.
  await page.evaluate(
    (src) => {
      const picture = document.createElement('img')
      picture.src = src
      document.body.append(picture)
    },
    fileOf(dist, 'index'),
  )
  await page.waitForTimeout(500)
  // The image was added by hand, so a reload would have removed it.
  await expect(page.locator('body > img')).toBeAttached()
})

test('the next build heals a phone that has kept the start page for a script and a picture', async ({
  page,
  sandbox,
  dist,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await kept(page)
  await page.evaluate(
    async (files) => {
      // At this point a single build is on the device, and the cache is named after it.
      const [build] = await caches.keys()
      const startPage = new Response('', { headers: { 'content-type': 'text/html' } })
      // Storing a reply uses up its body, hence a clone for each file.
      for (const file of files) await (await caches.open(build!)).put(file, startPage.clone())
    },
    [fileOf(dist, 'AlertsPage'), picture],
  )
  await page.goto('/#/pages/alerts/index')
  await said(page, '页面加载失败，请检查网络后重试')
  deploy(dist, 'healed')
  await page.evaluate(install)
  await page.reload()
  await said(page, '重新扫描')
  // The fetch comes from a controlled page, so it shows what is kept on the phone now: the picture
  // again, no longer the `text/html` put in its place.
  const type = await page.evaluate(async (file) => (await fetch(file)).headers.get('content-type'), picture)
  expect(type).toBe('image/png')
})

test('a library may bring a worker that is a plain script, not a module', ({ dist }) => {
  const worker = readFileSync(join(dist, fileOf(dist, 'recorderWorklet')), 'utf8')
  // `Script` compiles without running. An `import` or `export` in the file would be a syntax error
  // here.
  expect(() => new Script(worker)).not.toThrow()
})

test('a phone that comes while a deployment is half done starts with the new build once it is whole', async ({
  page,
  browser,
  sandbox,
  dist,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await kept(page)

  deploy(dist, 'complete', ['sw.js'])
  const newcomer = await browser.newPage()
  await newcomer.goto('/')
  // One phone already has a build, the other comes for the first time. Both meet a worker called
  // `complete` beside a page of the former build, and neither may be stuck with that mixture.
  for (const phone of [page, newcomer]) await phone.evaluate(install)

  deploy(dist, 'complete')
  for (const phone of [newcomer, page]) {
    await phone.evaluate(install)
    await phone.reload()
    await expect(phone.getByText('正在打开')).not.toBeAttached()
    expect(await build(phone)).toBe('complete')
    await phone.close()
  }
})

test('a build that was taken back to runs again, whatever has arrived since', async ({
  page,
  sandbox,
  dist,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await kept(page)
  const first = (await build(page))!
  deploy(dist, 'hasty')
  await page.evaluate(install)
  // Worker and page disagree now: `half` beside `hasty`.
  deploy(dist, 'half', ['sw.js'])
  await page.evaluate(install)
  // The first build returns under its old name after two others have come by. What is left of them
  // must not keep it from running.
  deploy(dist, first)
  await page.evaluate(install)
  await page.reload()
  expect(await build(page)).toBe(first)
})

test('after a visit that lost half of each file the app opens in flight mode, never opened pages too', async ({
  page,
  context,
  dist,
  cut,
}) => {
  // Each file loses half of its first reply, so the app has to fetch it again both for running and
  // for keeping.
  for (const file of readdirSync(join(dist, 'assets'))) cut.set(`/assets/${file}`, 0.5)
  await page.goto('/')
  await page.getByRole('button', { name: '同意并继续', exact: true }).click()
  await page.getByLabel('账号').fill('admin')
  await page.getByLabel('密码').fill('demo')
  await page.getByRole('button', { name: '登录工作台' }).click()
  await expect(page.getByRole('navigation')).toBeVisible()
  // Browsers give the body a margin by default; 0 shows that the stylesheet, also cut at first,
  // was applied in full.
  await expect(page.locator('body')).toHaveCSS('margin', '0px')
  await kept(page)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByRole('navigation')).toBeVisible()
  await page.goto('/#/pages/invite/join')
  await expect(page.getByRole('heading', { name: '工作人员快速入组' })).toBeVisible()
})

test('a release that must be taken outlives a reload; its build runs after a tap, in that window only', async ({
  page,
  context,
  sandbox,
  dist,
}) => {
  const question = page.getByRole('dialog', { name: '版本必须升级' })
  await sandbox.set('release', { updateMode: 'FORCE' })
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await expect(question).toBeVisible()
  await kept(page)
  const other = await context.newPage()
  await other.goto('/')
  await said(other, '版本必须升级') // a check that waits for its answer holds up the next one

  // The coming builds no longer have this page. The other window still runs the old build and has
  // to open it at the end, from what the phone has kept.
  rmSync(join(dist, fileOf(dist, 'InviteJoinPage')))
  change(dist, 'sw.js', /"\/assets\/InviteJoinPage-[^"]+js",/, '')
  deploy(dist, 'skipped')
  await page.reload()
  const isWaiting = async () => !!(await navigator.serviceWorker.getRegistration())?.waiting
  // `skipped` is installed and waiting when `next` arrives. The tap must lead to the newer one,
  // not to the one that waits.
  await expect.poll(() => page.evaluate(isWaiting), { timeout: 20_000 }).toBe(true)
  deploy(dist, 'next')

  await page.reload()
  await expect(question).toBeVisible()
  expect(await build(page)).not.toBe('next')
  // Taken back before the tap, so that the new build isn't met by the same demand when it starts.
  await sandbox.set('release')
  await page.getByRole('button', { name: '立即刷新体验' }).tap()
  await expect.poll(() => build(page), { timeout: 20_000 }).toBe('next')
  await expect(question).toBeHidden()
  // An array has to match in length too, so exactly one report was sent, however often the page
  // was reloaded.
  expect((await sandbox.log('version/report')).map(({ body }) => body)).toMatchObject([
    { eventType: 'INSTALL_OK', targetVersionCode: 113 },
  ])

  expect(await build(other)).not.toBe('next')
  // Clears the ordinary browser cache but not the worker's, so the deleted page can't come from
  // there.
  await (await context.newCDPSession(other)).send('Network.clearBrowserCache')
  await other.goto('/#/pages/invite/join')
  await expect(other.getByRole('heading', { name: '工作人员快速入组' })).toBeVisible()
})

/** The phone has no room for another build. Answers with the one that it has. */
async function fillPhone(page: Page, sandbox: Sandbox) {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await kept(page)
  const context = page.context()
  const session = await context.newCDPSession(await context.newPage()) // as long as that window is open, it is full
  const { usage } = await page.evaluate(() => navigator.storage.estimate())
  const { origin } = new URL(page.url())
  // Leaves 200,000 bytes beyond what is used now.
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage! + 200_000 })
  // Without a size the limit is lifted again.
  const makeRoom = () => session.send('Storage.overrideQuotaForOrigin', { origin })
  return { first: (await build(page))!, makeRoom }
}
const count = (page: Page, name: string) =>
  page.evaluate(async (cache) => (await (await caches.open(cache)).keys()).length, name)

async function takeRelease(page: Page, sandbox: Sandbox, name: string) {
  // The demand must stand before the version key is tapped and be gone before the new build
  // starts, or that one would ask again.
  await sandbox.set('release', { updateMode: 'FORCE' })
  await page.getByRole('button', { name: 'v1.1.2' }).tap()
  await page.getByRole('button', { name: '立即刷新体验' }).tap()
  await sandbox.set('release')
  await expect.poll(() => build(page), { timeout: 20_000 }).toBe(name)
}

async function startOffline(page: Page) {
  // Leaves the whole context offline; a caller who goes on with the network has to switch it back.
  await page.context().setOffline(true)
  await page.reload()
  await expect(page.getByRole('navigation')).toBeVisible()
  return build(page)
}

test('a full phone keeps its build until a release must be taken; either starts without network', async ({
  page,
  context,
  sandbox,
  dist,
}) => {
  const { first } = await fillPhone(page, sandbox)
  const files = await count(page, first)
  deploy(dist, 'forced')
  await page.evaluate(install)
  // The new build found no room, and the attempt must not have harmed the old one.
  expect(await startOffline(page)).toBe(first)
  await context.setOffline(false)
  await takeRelease(page, sandbox, 'forced')
  // Both builds have equally many files, so an equal count means that the new one is complete.
  await expect.poll(() => count(page, 'forced'), { timeout: 20_000 }).toBe(files) // in the room of the old one
  expect(await startOffline(page)).toBe('forced')
})

// The two cases differ in why the old build starts, no network or no answer, and in whether room
// is made later. Only with room may the old build stay: its count ends at `files`, otherwise at 0.
for (const [name, what, isDead, getsRoom] of [
  ['alone', 'without network, and gives it up for that', false, false],
  ['beside', 'behind a dead router, and keeps both once there is room', true, true],
] as const)
  test(`while another window needs the old build, a full phone with a new one starts that ${what}`, async ({
    page,
    context,
    sandbox,
    dist,
    silent,
  }) => {
    const { first, makeRoom } = await fillPhone(page, sandbox)
    const files = await count(page, first)
    const other = await context.newPage()
    await other.goto('/')
    deploy(dist, name)
    await takeRelease(page, sandbox, name)
    // Has to stay open until the release is taken, since it is what needs the old build.
    await other.close()
    if (isDead) {
      silent.add('/')
      await page.reload()
      expect(await build(page)).toBe(first)
      // Twice, because the first start from the old build must not use it up for the next.
      silent.clear()
    } else for (let n = 0; n < 2; n++) expect(await startOffline(page)).toBe(first)

    await page.close()
    await context.setOffline(false)
    if (getsRoom) await makeRoom()
    const again = await context.newPage()
    // With the network back, a fresh window gets the new build, and only now are its files
    // completed on the phone.
    await again.goto('/')
    expect(await build(again)).toBe(name)
    await expect.poll(() => count(again, name), { timeout: 20_000 }).toBe(files)
    expect(await count(again, first)).toBe(getsRoom ? files : 0)
    expect(await startOffline(again)).toBe(name)
  })
