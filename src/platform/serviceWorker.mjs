/* global build, files */
/**
 * The service worker. The build puts `build`, a name of its own, and `files`, all that it consists of, before this.
 * It holds these files and nothing else, never an answer of the backend.
 */
const isHashed = (file) => file.startsWith('/assets/')
const anyVary = { ignoreVary: true } // else module scripts miss the cache
const SILENCE = 90_000 // ms for a file: the browser gives the whole installation up after 5 minutes
const ATTEMPTS = 6 // with three, a line that cuts off every fifth reply loses some of 500 files
/**
 * Some hosts answer for a missing file with the start page, and status 200, and some browsers take half a file for the
 * whole: the build marks the end of its own. For minutes after a deployment the start page may be an old one: ours has
 * the build's name in it, at its end. Nothing else in there is sure, since a host may minify it.
 */
async function isWhole(file, reply) {
  if (!reply.ok) return false
  if (file === '/') return (await reply.clone().text()).includes(build)
  if (!isHashed(file)) return true // such as an icon: what lies in `public/` has no mark
  if (/\.(js|css|wasm)$/.test(file)) return /wholeFile ?[=:]/.test(await reply.clone().text())
  return !reply.headers.get('content-type')?.startsWith('text/html')
}

/** The device has no room for a file: asking for it again would change nothing. */
const isFull = ({ name }) => name === 'QuotaExceededError'

async function keep(cache, file) {
  if (await cache.match(file, anyVary)) return // an attempt before this one got so far
  const kept = isHashed(file) && (await caches.match(file, anyVary)) // by an earlier build
  if (kept && (await isWhole(file, kept))) return cache.put(file, kept)
  const load = async (mode) => {
    const reply = await fetch(file, { cache: mode, priority: 'low', signal: AbortSignal.timeout(SILENCE) })
    if (!(await isWhole(file, reply))) throw new Error(`${file} is missing`)
    // No browser starts from a page that came by a redirect, but from its copy
    await cache.put(file, reply.redirected ? new Response(reply.body, reply) : reply)
  }
  // The browser's own cache may hold that page for a year: later attempts go past it
  const loadAgain = (error) => (isFull(error) ? Promise.reject(error) : load('reload'))
  let arrived = load(isHashed(file) ? 'default' : 'no-cache')
  for (let tries = 1; tries < ATTEMPTS; tries++) arrived = arrived.catch(loadAgain)
  await arrived
}

/** The page says so of a release that must be taken, perhaps only after the first file has found no room. */
const told = new Promise((resolve) => {
  addEventListener('message', ({ data }) => data === 'must arrive' && resolve(true))
})
const mustArrive = () => Promise.race([told, new Promise((resolve) => setTimeout(resolve, 3000))])

/** A full phone stays with the build that it has whole. One that must arrive gets the rest from the host. */
async function keepIfRoom(cache, file) {
  try {
    await keep(cache, file)
  } catch (error) {
    if (!isFull(error) || !(await mustArrive())) throw error
  }
}

async function keepFiles() {
  const cache = await caches.open(build)
  await keepIfRoom(cache, '/') // without it, none of the others is of use
  const left = [...files]
  // Few at a time: what the user does meanwhile goes first
  const lane = async () => {
    for (let file = left.shift(); file; file = left.shift()) await keepIfRoom(cache, file)
  }
  await Promise.all([lane(), lane(), lane()])
}

/** What found no room may find some at a later start. */
async function fillUp() {
  const kept = await (await caches.open(build)).keys()
  if (kept.length < files.length) await keepFiles()
}

// Windows that still run the build before this one go on using its files. This one may be older, and back again
async function dropOldFiles() {
  const old = (await caches.keys()).slice(0, -2).filter((name) => name !== build)
  await Promise.all(old.map((name) => caches.delete(name)))
  await clients.claim()
}

async function answer(request) {
  const cache = await caches.open(build)
  const options = { ...anyVary, ignoreSearch: request.mode === 'navigate' }
  const { pathname } = new URL(request.url)
  const wanted = pathname === '/index.html' ? '/' : request
  const kept = await cache.match(wanted, options)
  // An earlier build's file of the same name is the same one, but for those that never change their names
  return kept ?? ((isHashed(pathname) && (await caches.match(wanted, options))) || fetch(request))
}

addEventListener('install', (event) => {
  event.waitUntil(keepFiles())
  // Where the browser can, calls to the backend go straight there, without waking this worker first
  event.addRoutes?.({ condition: { urlPattern: '/wx/*' }, source: 'network' })
})
addEventListener('activate', (event) => event.waitUntil(dropOldFiles()))
// A new worker waits until the user takes the new version: scans may be waiting, so nothing reloads by itself
addEventListener('message', (event) => {
  if (event.data === 'take over') skipWaiting()
  if (event.data === 'fill up') event.waitUntil(fillUp())
})
addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  const ours = event.request.method === 'GET' && origin === location.origin
  if (ours && !/^\/(wx|sandbox)\//.test(pathname)) event.respondWith(answer(event.request))
})
