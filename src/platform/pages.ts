import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { addressOf, findRoute, HOME, LOGIN, parseAddress, type Query, type RoutePath } from './routes.ts'

/**
 * The page stack. Pages below the top stay alive, and so do the tabs that were left by switching.
 * The stack changes at once; the browser's history follows it.
 */
export interface Page {
  id: number
  path: RoutePath
  title: string
  tab: boolean
  pull: boolean
  /** Decoded once, here */
  query: Query
  /** One-time parameters: in memory only, so that a reload doesn't act on them again */
  handed: Query
  /** Has been on top: only then is it drawn */
  opened: boolean
}

let lastId = 0

function makePage(address: string, handed: Query = {}): Page | undefined {
  const { route, query } = parseAddress(address)
  if (!route) return undefined
  const { path, title, tab = false, pull = false } = route
  return shallowReactive({ id: ++lastId, path, title, tab, pull, query, handed, opened: false })
}

const stack = shallowRef<Page[]>([])
const parkedTabs = shallowRef<Page[]>([])

export const topPage = computed(() => stack.value.at(-1))
/** All that is alive, in the order in which it was opened */
export const livePages = computed(() =>
  [...parkedTabs.value, ...stack.value].filter((page) => page.opened).sort((a, b) => a.id - b.id),
)

function show(pages: Page[], parked = parkedTabs.value) {
  const top = pages.at(-1)
  if (top) top.opened = true
  parkedTabs.value = parked
  stack.value = pages
  followInHistory()
}

let lastPush = { address: '', at: 0 }

/** Opens a page over this one; a tab is switched to instead. False: there is no such page. */
export function push(address: string, handed?: Query): boolean {
  const page = makePage(address, handed)
  if (!page) return false
  if (page.tab) return switchTab(address)
  // A double tap opens one page
  const again = lastPush.address === address && performance.now() - lastPush.at < 500
  lastPush = { address, at: performance.now() }
  if (!again) show([...stack.value, page])
  return true
}

/** Opens a page in place of this one. */
export function redirect(address: string, handed?: Query): boolean {
  const page = makePage(address, handed)
  if (!page) return false
  if (page.tab) return switchTab(address)
  show([...stack.value.slice(0, -1), page])
  return true
}

/** Closes every page and opens this one. */
export function relaunch(address: string, handed?: Query): boolean {
  const page = makePage(address, handed)
  if (!page) return false
  show([page], [])
  return true
}

/** Closes what lies over the tabs. The tab left stays alive; a query is dropped. */
export function switchTab(address: string): boolean {
  const { route } = parseAddress(address)
  if (!route?.tab) return false
  const tabs = [...parkedTabs.value, ...stack.value.filter((page) => page.tab)]
  const next = tabs.find((page) => page.path === route.path) ?? makePage(`/${route.path}`)!
  show(
    [next],
    tabs.filter((page) => page !== next),
  )
  return true
}

/** Closes the page on top. Where it is the only one, home opens; on a tab nothing happens. */
export function back(steps = 1) {
  const pages = stack.value
  if (pages.length > 1) show(pages.slice(0, Math.max(1, pages.length - steps)))
  else if (!pages[0]?.tab && pages[0]?.path !== LOGIN) relaunch(`/${HOME}`)
}

// ---------- The browser's history ----------
// Entry n of the history shows page n of the stack. Switching tabs therefore replaces the first entry, and the
// system's back key leaves the app on every tab.

let written: number[] = [] // ids of the pages in the history's entries
let queue = Promise.resolve()
let arrived: (() => void) | undefined

const hashOf = ({ path, query }: Page) => `#${addressOf(path, query)}`

function followInHistory() {
  queue = queue.then(async () => {
    const wanted = stack.value
    const same = wanted.findIndex((page, n) => page.id !== written[n])
    const keep = same < 0 ? wanted.length : same
    const entry = Math.min(keep, wanted.length - 1, written.length - 1)
    if (entry < written.length - 1) await goTo(entry - (written.length - 1))
    if (entry === keep) history.replaceState({ entry }, '', hashOf(wanted[entry]!))
    for (let n = entry + 1; n < wanted.length; n++) history.pushState({ entry: n }, '', hashOf(wanted[n]!))
    written = wanted.map((page) => page.id)
    document.title = wanted.at(-1)?.title ?? ''
  })
}

const goTo = (steps: number) =>
  new Promise<void>((resolve) => {
    arrived = resolve
    history.go(steps)
    setTimeout(resolve, 500) // a browser that dropped the entries doesn't answer
  }).finally(() => (arrived = undefined))

/** What lies over a page (a sheet, a question) and closes before the page does. */
const covers: (() => void)[] = []

export function coverPage(close: () => void) {
  covers.push(close)
  return () => void covers.splice(covers.indexOf(close), 1)
}

function onHistoryMoved({ state }: PopStateEvent) {
  if (arrived) return arrived()
  const entry: unknown = state?.entry
  if (typeof entry !== 'number') return onAddressTyped()
  const steps = written.length - 1 - entry
  if (steps === 0) return
  if (steps < 0) return history.go(steps) // forward: that page is closed
  if (covers.length) {
    history.go(steps)
    return covers.at(-1)!()
  }
  written.length = entry + 1
  show(stack.value.slice(0, entry + 1))
}

/** The user, or a link, changed the address: the browser has already added an entry. */
function onAddressTyped() {
  const page = makePage(location.hash)
  if (!page) return history.back()
  written.push(0) // taken over by the page below
  if (page.tab) switchTab(location.hash)
  else if (page.path === LOGIN) relaunch(location.hash)
  else show([...stack.value, page])
}

/** Opens the page of the address. Below it lies home, so that "back" leads there after a reload. */
export function startPages() {
  const depth: unknown = history.state?.entry
  written = Array.from({ length: typeof depth === 'number' ? depth + 1 : 1 }, () => 0)
  addEventListener('popstate', onHistoryMoved)
  const page = makePage(location.hash) ?? makePage(`/${HOME}`)!
  show(page.tab || page.path === LOGIN ? [page] : [makePage(`/${HOME}`)!, page])
}

// ---------- The app in front or behind ----------

export const appVisible = ref(document.visibilityState !== 'hidden')
const refresh = () => (appVisible.value = document.visibilityState !== 'hidden')
document.addEventListener('visibilitychange', refresh)
addEventListener('pageshow', refresh)

export const isOpenable = (address: string) =>
  findRoute(address.replace(/^\/+/, '').split('?')[0]!) !== undefined

export const reloadApp = () => location.reload()
