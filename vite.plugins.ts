import { createHash } from 'node:crypto'
import { readdirSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Writes the service worker: it holds the build's files and nothing else, never an answer of the backend. */
export const offline = (): Plugin => ({
  name: 'offline',
  apply: 'build',
  enforce: 'post',
  generateBundle(_options, bundle) {
    const files = [...Object.keys(bundle), ...readdirSync('public')].map((file) =>
      file === 'index.html' ? '/' : `/${file}`,
    )
    const hash = createHash('sha256')
    for (const file of Object.values(bundle)) hash.update(file.type === 'asset' ? file.source : file.code)
    const name = hash.digest('hex').slice(0, 12)
    this.emitFile({ type: 'asset', fileName: 'sw.js', source: worker(name, files) })
  },
})

// A new worker waits until the user taps "update": scans may be waiting, so nothing reloads by itself.
// Without ignoreVary, module scripts miss the cache.
const worker = (name: string, files: string[]) => `
const name = '${name}', files = ${JSON.stringify(files)}
addEventListener('install', (e) => e.waitUntil(caches.open(name).then((c) => c.addAll(files))))
addEventListener('message', (e) => e.data === 'take over' && skipWaiting())
addEventListener('activate', (e) => e.waitUntil(caches.keys()
  .then((all) => Promise.all(all.map((k) => k !== name && caches.delete(k)))).then(() => clients.claim())))
addEventListener('fetch', (e) => {
  const { origin, pathname } = new URL(e.request.url)
  if (e.request.method !== 'GET' || origin !== location.origin || /^\\/(wx|sandbox)\\//.test(pathname)) return
  const wanted = e.request.mode === 'navigate' ? '/' : e.request
  e.respondWith(caches.match(wanted, { ignoreVary: true }).then((hit) => hit ?? fetch(e.request)))
})
`
