import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { extname } from 'node:path'
import type { Plugin } from 'vite'

/** Adds the service worker, which keeps the build's files on the device. */
export const offline = (): Plugin => ({
  name: 'offline',
  apply: 'build',
  enforce: 'post',
  generateBundle(_options, bundle) {
    const worker = readFileSync('src/platform/serviceWorker.mjs', 'utf8')
    const others = readdirSync('public', { recursive: true, encoding: 'utf8' }).filter(extname)
    const files = [...Object.keys(bundle), ...others].map((file) =>
      file === 'index.html' ? '/' : `/${file}`,
    )
    const hash = createHash('sha256').update(worker)
    for (const file of Object.values(bundle)) hash.update(file.type === 'asset' ? file.source : file.code)
    const build = hash.digest('hex').slice(0, 12)
    const source = `const build = '${build}'\nconst files = ${JSON.stringify(files)}\n${worker}`
    this.emitFile({ type: 'asset', fileName: 'sw.js', source })
  },
})
