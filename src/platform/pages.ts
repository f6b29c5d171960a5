import { computed, nextTick, ref, shallowReactive, shallowRef } from 'vue'
import { hasScreenKeyboard, isComposing } from './keyboard.ts'
import { addressOf, HOME, isOpenToAll, LOGIN, parseAddress, type Query, type RoutePath } from './routes.ts'
import { askBeforeLeaving, isSafari } from './runtime.ts'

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
  /** Each answers whether the back key may close the page now */
  guards: Set<() => boolean>
  drafts: Set<Draft>
}

/** What somebody types or chooses on a page before it's sent */
export interface Draft {
  isTouched: () => boolean
  /** Asks before it's lost; answers whether it may go */
  mayDrop: () => Promise<boolean>
}

let lastId = 0

function makePage(address: string, handed: Query = {}): Page | undefined {
  const { route, query } = parseAddress(address)
  if (!route) return undefined
  const { path, title, tab = false, pull = false } = route
  return shallowReactive({
    id: ++lastId,
    path,
    title,
    tab,
    pull,
    query,
    handed,
    opened: false,
    guards: new Set<() => boolean>(),
    drafts: shallowReactive(new Set<Draft>()),
  })
}

/** Home lies below a page that opens alone: "back" leads there. */
const grounded = (page: Page) => (page.tab || page.path === LOGIN ? [page] : [makePage(`/${HOME}`)!, page])

const stack = shallowRef<Page[]>([])
const parkedTabs = shallowRef<Page[]>([])

/** Pages with something half-written, whose user has to sign in again: they wait, unseen */
const waiting = shallowRef<{ pages: Page[]; parked: Page[] }>()

export const topPage = computed(() => stack.value.at(-1))
/** All that is alive, in the order in which it was opened */
export const livePages = computed(() => {
  const { pages = [], parked = [] } = waiting.value ?? {}
  return [...pages, ...parked, ...parkedTabs.value, ...stack.value]
    .filter((page) => page.opened)
    .sort((a, b) => a.id - b.id)
})

function show(pages: Page[], parked = parkedTabs.value) {
  const top = pages.at(-1)
  if (top) top.opened = true
  parkedTabs.value = parked
  stack.value = pages
  followInHistory()
}

let lastPush: { page?: Page; what: string; time: number } = { what: '', time: 0 }

/** Opens a page over this one; a tab is switched to instead. False: there is no such page. */
export function push(address: string, handed?: Query): boolean {
  const page = makePage(address, handed)
  if (!page) return false
  if (page.tab) return switchTab(address, handed)
  // A double tap opens one page
  const what = JSON.stringify([address, handed])
  const time = performance.now()
  if (topPage.value === lastPush.page && what === lastPush.what && time - lastPush.time < 500) return true
  lastPush = { page, what, time }
  show([...stack.value, page])
  return true
}

/** Opens a page in place of this one, or goes back to it where it lies below. A tab stays. */
export function redirect(address: string, handed?: Query): boolean {
  const page = makePage(address, handed)
  if (!page) return false
  if (page.tab) return switchTab(address, handed)
  const below = stack.value.slice(0, Math.max(1, stack.value.length - 1))
  const isThere = !handed && hashOf(below.at(-1)!) === hashOf(page)
  show(isThere ? below : [...below, page])
  return true
}

/** Closes every page and opens this one. */
export function relaunch(address: string, handed?: Query): boolean {
  const page = makePage(address, handed)
  if (!page) return false
  waiting.value = undefined
  show(grounded(page), [])
  return true
}

/** Something was typed or chosen on one of them, and isn't sent yet. */
export const isHalfWritten = (pages = livePages.value) =>
  pages.some(({ drafts }) => [...drafts].some(({ isTouched }) => isTouched()))

/** The session has ended: the login page takes the place of all others. */
export function askForSignIn() {
  const before = waiting.value ?? { pages: stack.value, parked: parkedTabs.value }
  const mustWait = isHalfWritten()
  relaunch(`/${LOGIN}`)
  if (mustWait) waiting.value = before
}

/** Somebody else has signed in: nothing of the one before stays open, in sight or not. */
export function forgetPages() {
  if (!isOpenToAll(topPage.value)) return void relaunch(`/${HOME}`)
  waiting.value = undefined
  show(grounded(topPage.value!), [])
}

/** Whoever has signed in again goes on where something was half-written. Answers whether there was. */
export function resumePages(): boolean {
  const { pages, parked } = waiting.value ?? {}
  waiting.value = undefined
  if (pages) show(pages, parked)
  return pages !== undefined
}

/** Closes what lies over the tabs. The tab left stays alive; a query is dropped. */
export function switchTab(address: string, handed?: Query): boolean {
  const { route } = parseAddress(address)
  if (!route?.tab) return false
  const tabs = [...parkedTabs.value, ...stack.value.filter((page) => page.tab)]
  const next = tabs.find((page) => page.path === route.path) ?? makePage(`/${route.path}`)!
  if (handed) next.handed = handed
  show(
    [next],
    tabs.filter((page) => page !== next),
  )
  return true
}

/** Closes the page on top, but never the tab, or the login page, at the bottom. */
export const back = (steps = 1) => show(stack.value.slice(0, Math.max(1, stack.value.length - steps)))

/** Goes back to a page of the same conference if it lies right below; false: it doesn't. */
export function backTo(path: RoutePath, activityId: string, handed: Query): boolean {
  const below = stack.value.at(-2)
  if (below?.path !== path || below.query.activityId !== activityId) return false
  below.handed = handed
  back()
  return true
}

/** The back key, on the screen or the system's: nothing half-written goes without a question. */
export async function leavePage() {
  const page = topPage.value!
  for (const mayLeave of page.guards) if (!mayLeave()) return
  for (const { isTouched, mayDrop } of page.drafts) if (isTouched() && !(await mayDrop())) return
  if (page === topPage.value) back()
}

// ---------- The browser's history ----------
// Entry n of the history shows page n of the stack. Switching tabs therefore replaces the first entry, and the
// system's back key leaves the app on every tab. A sheet over the page on top has an entry too: that key closes it.

let current = 0 // the entry that is open
let newest = 0 // the last one: those ahead of the open one can be taken again
let queue = Promise.resolve()
let arrived: (() => void) | undefined

const hashOf = ({ path, query }: Page) => `#${addressOf(path, query)}`

function followInHistory() {
  // A browser refuses entries when too many came at once: the next change of the stack makes up for it
  queue = queue.then(follow).catch(() => {})
}

async function follow() {
  await nextTick() // a sheet closes as the next page opens
  const top = topPage.value!
  const wanted = sheetOnTop() ? [...stack.value, top] : [...stack.value]
  // Safari's back key passes over entries that come without a tap: until the next one, the top takes the newest there is
  const mayAdd = !isSafari() || navigator.userActivation.isActive
  if (!mayAdd) wanted.splice(newest, wanted.length - 1 - newest)
  const end = wanted.length - 1
  const start = Math.min(mayAdd ? current : newest, end)
  if (start !== current) await goTo(start)
  const hash = hashOf(wanted[start]!)
  if (location.hash !== hash) history.replaceState({ entry: start }, '', hash)
  while (current < end) {
    history.pushState({ entry: current + 1 }, '', hashOf(wanted[current + 1]!))
    newest = ++current
  }
  document.title = top.title
}

async function goTo(entry: number) {
  await new Promise<void>((resolve) => {
    arrived = resolve
    history.go(entry - current)
    setTimeout(resolve, 500) // a browser that dropped the entries doesn't answer
  })
  arrived = undefined
  current = entry
}

interface Sheet {
  page: Page
  close: () => void
  /** It only shows that something is under way: scans go on below */
  waits?: boolean
}
const sheets = shallowReactive<Sheet[]>([])
const sheetsOnTop = () => sheets.filter(({ page }) => page === topPage.value)
const sheetOnTop = () => sheetsOnTop().at(-1)
const onTop = () => sheetOnTop() ?? topPage.value
/** A sheet or a question lies over the page on top, or over the sheet that `close` closes. */
export function isCovered(close?: () => void): boolean {
  const cover = sheetsOnTop().findLast(({ waits }) => !waits)
  return cover !== undefined && cover.close !== close
}

/**
 * Something opens over a page (a sheet, a question): the system's back key and Escape close it before the page, and the
 * key that opened it gets the focus back.
 */
export function coverPage(page: Page, close: () => void, { waits = false } = {}) {
  const sheet = { page, close, waits }
  const opener = waits ? null : document.activeElement
  sheets.push(sheet)
  followInHistory()
  return () => {
    if (sheets.includes(sheet)) sheets.splice(sheets.indexOf(sheet), 1)
    followInHistory()
    void nextTick(() => refocus(opener))
  }
}

function refocus(opener: Element | null) {
  const isFree = document.activeElement === document.body
  const bringsKeyboard = opener?.matches('input, textarea, [contenteditable]') && hasScreenKeyboard()
  if (isFree && !bringsKeyboard) (opener as HTMLElement | null)?.focus({ preventScroll: true })
}

function onKey(event: KeyboardEvent) {
  if (event.key === 'Escape' && !event.repeat && !isComposing(event)) sheetOnTop()?.close()
}

function onHistoryMoved({ state }: PopStateEvent) {
  if (arrived) return arrived()
  if (!state) return onAddressTyped()
  const steps = current - state.entry
  if (steps < 0) return history.go(steps) // forward: that page is closed
  if (steps === 0) return // back from there
  current = state.entry
  const sheet = sheetOnTop()
  const pages = sheet ? steps - 1 : steps
  if (!pages) sheet!.close()
  else if (pages > 1 && !isHalfWritten(stack.value.slice(-pages))) back(pages)
  else void leavePage()
  followInHistory() // what stays open gets its entry back
}

/** The user, or a link, changed the address: the browser has already added an entry. */
function onAddressTyped() {
  newest = current + 1
  const page = makePage(location.hash)
  if (!page) return history.back()
  current = newest
  history.replaceState({ entry: current }, '')
  if (page.tab) switchTab(location.hash)
  else if (page.path === LOGIN) relaunch(location.hash)
  else show([...stack.value, page])
}

/** Opens the page of the address. */
export function startPages() {
  current = newest = history.state?.entry ?? 0 // after a reload, those below are still there
  history.replaceState({ entry: current }, '')
  addEventListener('popstate', onHistoryMoved)
  addEventListener('pagehide', () => (newest = current)) // another site may take the place of those ahead
  if (isSafari()) addEventListener('click', followInHistory, true) // entries may have waited for it
  addEventListener('click', onTap, true)
  addEventListener('keydown', onKey)
  askBeforeLeaving(isHalfWritten)
  show(grounded(makePage(location.hash) ?? makePage(`/${HOME}`)!))
}

// ---------- Double taps ----------

const TWICE = 300 // ms in which a finger taps once more by mistake, at most 24 px away

function keyAt(target: EventTarget | null) {
  const key = target instanceof Element ? target.closest('button, a, label, article') : null
  return key instanceof HTMLLabelElement ? (key.control ?? key) : key // its click is followed by one on what it names
}

const toTap = ({ clientX: x, clientY: y, timeStamp: time, target }: MouseEvent) => {
  const key = keyAt(target)
  // What a key only counts may change with each tap
  const says = key && `${key.textContent} ${key.ariaChecked}`.replace(/\d+/g, '0')
  return { x, y, time, on: onTop(), key, says }
}
let lastTap: ReturnType<typeof toTap> | undefined

/** The second tap of a double tap isn't meant for what the first one brought to the front, or under the finger. */
function onTap(event: MouseEvent) {
  if (!event.detail) return // from a key, or from code
  const [last, tap] = [lastTap, toTap(event)]
  const again = last && tap.time - last.time < TWICE && Math.hypot(tap.x - last.x, tap.y - last.y) < 24
  const meetsSame = last?.on === tap.on && last?.key === tap.key && last?.says === tap.says
  if (!again || meetsSame) return void (lastTap = tap)
  last.time = tap.time // a third one isn't meant for it either
  event.preventDefault()
  event.stopImmediatePropagation()
}

// ---------- The app in front or behind ----------

export const appVisible = ref(document.visibilityState !== 'hidden')
const refresh = () => (appVisible.value = document.visibilityState !== 'hidden')
document.addEventListener('visibilitychange', refresh)
addEventListener('pageshow', refresh)
