/*
 * Checks how addresses are read and written, and which pages stay alive as the stack changes. The
 * stack is shared module state, so each test starts from a relaunch that leaves only home. Results
 * can be read right after each call, because the stack changes at once and the browser's history
 * follows later.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { back, livePages, push, redirect, relaunch, switchTab, topPage } from './pages.ts'
import { addressOf, parseAddress } from './routes.ts'

/**
 * The folder names the page: "pages/home/index" gives "home".
 */
const alive = () => livePages.value.map(({ path }) => path.split('/').at(-2))

beforeEach(() => {
  // The clock stands still within a test, so the same push made twice falls inside the 500 ms of a
  // double tap.
  vi.spyOn(performance, 'now').mockReturnValue(Math.random() * 1e9) // no double tap
  relaunch('/pages/home/index')
})
afterEach(() => void vi.restoreAllMocks())

it.each([
  ['/pages/hub/index?name=%E5%B9%B4%E4%BC%9A&q=a%26b=c', { name: '年会', q: 'a&b=c' }],
  ['#/pages/hub/index?code=100%25&bad=50%', { code: '100%', bad: '50%' }],
  ['pages/hub/index', {}],
])('takes %s apart', (address, query) => {
  expect(parseAddress(address)).toEqual({ route: expect.objectContaining({ title: '会议总控' }), query })
})

it('writes addresses that it reads again', () => {
  const address = addressOf('pages/hub/index', { activityId: 0, name: '50% & more', none: null, empty: '' })
  expect(parseAddress(address).query).toEqual({ activityId: '0', name: '50% & more' })
})

it('opens known pages only', () => {
  const opened = [push('/no/such'), push('https://x.example/pages/hub/index'), redirect(''), relaunch('/x')]
  expect(opened).toEqual([false, false, false, false])
  expect(alive()).toEqual(['home'])
})

it('keeps tabs and the pages below alive', () => {
  push('/pages/alerts/index?x=1')
  expect(topPage.value).toMatchObject({ path: 'pages/alerts/index', query: {} })
  const alerts = topPage.value
  push('/pages/hub/index?activityId=1')
  push('/pkg-onsite/sign-center/index', { scanCode: 'A' })
  expect(topPage.value).toMatchObject({ query: {}, handed: { scanCode: 'A' } })
  expect(alive()).toEqual(['home', 'alerts', 'hub', 'sign-center'])
  // Hub and sign-center lie over a tab and are closed; alerts is a tab itself and gets parked.
  switchTab('/pages/home/index')
  expect(alive()).toEqual(['home', 'alerts'])
  switchTab('/pages/alerts/index')
  // The very same page object comes back, not a new one for the same path.
  expect(topPage.value).toBe(alerts)
  relaunch('/pages/login/index')
  expect(alive()).toEqual(['login'])
  back()
  expect(alive()).toEqual(['login'])
})

it('takes a double tap for one', () => {
  push('/pages/hub/index?activityId=1')
  push('/pages/hub/index?activityId=1')
  // Just as quick, but another address, so it isn't taken for a second tap.
  push('/pages/hub/index?activityId=2')
  expect(alive()).toEqual(['home', 'hub', 'hub'])
})

it('leads back to a tab, however a page was opened', () => {
  push('/pages/hub/index?activityId=1')
  push('/pkg-onsite/sign-center/index')
  // The same address lies right below, so the page on top is closed instead of a second hub being
  // opened.
  redirect('/pages/hub/index?activityId=1')
  expect(alive()).toEqual(['home', 'hub'])
  // Relaunch puts home below the new page; redirect finds only the home tab, which it keeps, and
  // opens the page over it.
  for (const open of [relaunch, redirect]) {
    open('/pages/hub/index?activityId=2')
    back()
    expect(alive()).toEqual(['home'])
  }
})
