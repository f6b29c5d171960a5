/* global build, files */
/**
 * The service worker. The build puts `build`, a name of its own, and `files`, all that it consists of, before this.
 * It holds these files and nothing else, never an answer of the backend.
 */
const isHashed = (file) => file.startsWith('/assets/')
const anyVary = { ignoreVary: true } // else module scripts miss the cache

async function keepFiles() {
  const cache = await caches.open(build)
  const left = [...files]
  // Few at a time: what the user does meanwhile goes first
  const lane = async () => {
    for (let file = left.shift(); file; file = left.shift()) {
      // An earlier build, or an attempt that was cut off, may have left it
      const kept = isHashed(file) && (await caches.match(file, anyVary))
      const reply =
        kept || (await fetch(file, { cache: isHashed(file) ? 'default' : 'no-cache', priority: 'low' }))
      if (!reply.ok) throw new Error(`${file}: ${reply.status}`)
      await cache.put(file, reply)
    }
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
