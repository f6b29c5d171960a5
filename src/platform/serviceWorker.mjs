/* global build, files */
/**
 * The service worker. The build puts `build`, a name of its own, and `files`, all that it consists of, before this.
 * It holds these files and nothing else, never an answer of the backend.
 */
const isHashed = (file) => file.startsWith('/assets/')
const anyVary = { ignoreVary: true } // else module scripts miss the cache
/** Some hosts answer for a missing file with the start page, and status 200. */
const isFile = (file, { ok, headers }) =>
  ok && !(isHashed(file) && headers.get('content-type')?.startsWith('text/html'))

async function load(file) {
  // An earlier build, or an attempt that was cut off, may have left it
  const kept = isHashed(file) && (await caches.match(file, anyVary))
  if (kept && isFile(file, kept)) return kept
  // The browser's own cache may hold that page for a year: the second attempt goes past it
  for (const cache of [isHashed(file) ? 'default' : 'no-cache', 'reload']) {
    const reply = await fetch(file, { cache, priority: 'low' })
    if (isFile(file, reply)) return reply
  }
  throw new Error(`${file} is missing`)
}

async function keepFiles() {
  const cache = await caches.open(build)
  const left = [...files]
  // Few at a time: what the user does meanwhile goes first
  const lane = async () => {
    for (let file = left.shift(); file; file = left.shift()) await cache.put(file, await load(file))
  }
  await Promise.all([lane(), lane(), lane()])
}

// Windows that still run the build before this one go on using its files
async function dropOldFiles() {
  const builds = await caches.keys()
  await Promise.all(builds.slice(0, -2).map((name) => caches.delete(name)))
  await clients.claim()
}

async function answer(request) {
  const cache = await caches.open(build)
  const options = { ...anyVary, ignoreSearch: request.mode === 'navigate' }
  return (await cache.match(request, options)) ?? (await caches.match(request, options)) ?? fetch(request)
}

addEventListener('install', (event) => {
  event.waitUntil(keepFiles())
  // Where the browser can, calls to the backend go straight there, without waking this worker first
  event.addRoutes?.({ condition: { urlPattern: '/wx/*' }, source: 'network' })
})
addEventListener('activate', (event) => event.waitUntil(dropOldFiles()))
// A new worker waits until the user takes the new version: scans may be waiting, so nothing reloads by itself
addEventListener('message', ({ data }) => data === 'take over' && skipWaiting())
addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  const ours = event.request.method === 'GET' && origin === location.origin
  if (ours && !/^\/(wx|sandbox)\//.test(pathname)) event.respondWith(answer(event.request))
})
