/* global build, size, files */
/**
 * The service worker. The build puts `build`, a name of its own, `files`, all that it consists of, and `size`, the bytes
 * that they take on the device, before this. It holds these files and nothing else, never an answer of the backend.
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
  const text = await reply.clone().text() // to its end, whatever it is
  if (file === '/') return text.includes(build)
  if (!isHashed(file)) return true // such as an icon: what lies in `public/` has no mark
  if (/\.(js|css|wasm)$/.test(file)) return /wholeFile ?[=:]/.test(text)
  return !reply.headers.get('content-type')?.startsWith('text/html')
}

/**
 * The device has no room for a file: asking for it again would change nothing. Each browser has names of its own for
 * that, some the same as for a lost line. But what was read to its end has no line left to lose.
 */
const noRoom = new Error('The device is full')
const put = (cache, file, reply) => cache.put(file, reply).catch(() => Promise.reject(noRoom))

async function keep(cache, file) {
  if (await cache.match(file, anyVary)) return // an attempt before this one got so far
  const kept = isHashed(file) && (await caches.match(file, anyVary)) // by an earlier build
  if (kept && (await isWhole(file, kept))) return put(cache, file, kept)
  const load = async (mode) => {
    const reply = await fetch(file, { cache: mode, priority: 'low', signal: AbortSignal.timeout(SILENCE) })
    if (!(await isWhole(file, reply))) throw new Error(`${file} is missing`)
    // No browser starts from a page that came by a redirect, but from its copy
    await put(cache, file, reply.redirected ? new Response(reply.body, reply) : reply)
  }
  // The browser's own cache may hold that page for a year: later attempts go past it
  const loadAgain = (error) => (error === noRoom ? Promise.reject(error) : load('reload'))
  let arrived = load(isHashed(file) ? 'default' : 'no-cache')
  for (let tries = 1; tries < ATTEMPTS; tries++) arrived = arrived.catch(loadAgain)
  await arrived
}

/** Half a build would take a full phone's last room: scans couldn't be kept, and browsers lose files of the old one. */
async function findRoom(cache) {
  const block = crypto.getRandomValues(new Uint8Array(65_536)) // zeros would be packed
  const room = new Blob(Array(Math.ceil(size / block.length)).fill(block))
  await put(cache, '/room', new Response(room))
  await cache.delete('/room')
}

async function keepFiles() {
  const cache = await caches.open(build)
  if (!(await cache.match('/', anyVary))) await findRoom(cache)
  await keep(cache, '/') // without it, none of the others is of use
  const left = [...files]
  // Few at a time: what the user does meanwhile goes first
  const lane = async () => {
    for (let file = left.shift(); file; file = left.shift()) await keep(cache, file)
  }
  await Promise.all([lane(), lane(), lane()])
}

/** The page says so of a release that must be taken, perhaps only after no room was found. */
const told = new Promise((resolve) => {
  addEventListener('message', ({ data }) => data === 'must arrive' && resolve(true))
})
const mustArrive = () => Promise.race([told, new Promise((resolve) => setTimeout(resolve, 3000))])

/** A full phone stays with the build that it has whole. One that must arrive comes from the host. */
async function install() {
  try {
    await keepFiles()
  } catch (error) {
    if (error !== noRoom || !(await mustArrive())) throw error
  }
}

/** Another window may still run any of them, and goes on using its files. */
async function drop(builds) {
  const windows = await clients.matchAll({ includeUncontrolled: true })
  if (windows.length <= 1) await Promise.all(builds.map((name) => caches.delete(name)))
}

/** Where the build found no room, there may be some by now. */
async function fillUp() {
  const kept = await (await caches.open(build)).keys()
  if (kept.length < files.length) await keepFiles()
}

// The build before this one stays: the host may go back to it, as it may have done to this one. But a build that found
// no room needs that at its first start, and browsers free nothing that the open page has read
async function dropOldFiles() {
  const isKept = await (await caches.open(build)).match('/', anyVary)
  const builds = await caches.keys()
  await drop(builds.slice(0, isKept ? -2 : -1).filter((name) => name !== build))
  await clients.claim()
}

async function answer(request) {
  const cache = await caches.open(build)
  const isStart = request.mode === 'navigate'
  const options = { ...anyVary, ignoreSearch: isStart }
  const { pathname } = new URL(request.url)
  const wanted = pathname === '/index.html' ? '/' : request
  const kept = await cache.match(wanted, options)
  if (kept) return kept
  if (isStart && ['/', '/index.html'].includes(pathname)) return startWithoutRoom(pathname)
  // An earlier build's file of the same name is the same one, but for those that never change their names
  return (isHashed(pathname) && (await caches.match(wanted, options))) || fetch(request)
}

/**
 * A build that found no room starts from the host, and gets the room of earlier ones once no window runs them: now, for
 * browsers free nothing that the open page has read. Where the host has no page for it, the one before it starts again.
 */
async function startWithoutRoom(address) {
  const cache = await caches.open(build)
  const builds = await caches.keys()
  const earlier = builds.slice(0, builds.indexOf(build)).reverse()
  // Past the browser's cache: there, it would wait for a call before it that nobody answers
  const call = fetch(address, { cache: 'no-store', redirect: 'manual' })
  const fromHost = call.then(async (page) => {
    const windows = await clients.matchAll({ includeUncontrolled: true })
    if (!windows.length && (await isWhole('/', page)))
      await findRoom(cache).catch(() => Promise.all(earlier.map((name) => caches.delete(name))))
    return page
  })
  const page = await Promise.race([fromHost, silence()]).catch(() => undefined)
  if (page && page.status < 400) return page
  const pages = await Promise.all(earlier.map((name) => caches.match('/', { ...anyVary, cacheName: name })))
  return pages.find(Boolean) ?? fromHost
}
/** A dead router says nothing for minutes. */
const silence = () => new Promise((resolve) => setTimeout(resolve, 10_000))

addEventListener('install', (event) => {
  event.waitUntil(install())
  // Where the browser can, calls to the backend go straight there, without waking this worker first
  event.addRoutes?.({ condition: { urlPattern: '/wx/*' }, source: 'network' })
})
addEventListener('activate', (event) => event.waitUntil(dropOldFiles()))
// A new worker waits until the user takes the new version: scans may be waiting, so nothing reloads by itself
addEventListener('message', (event) => {
  if (event.data === 'take over') skipWaiting()
  // Not where an earlier build runs: it needs its own room
  if (event.data === `fill up ${build}`) event.waitUntil(fillUp())
})
addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  const ours = event.request.method === 'GET' && origin === location.origin
  if (ours && !/^\/(wx|sandbox)\//.test(pathname)) event.respondWith(answer(event.request))
})
