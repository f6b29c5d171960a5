import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { extname } from 'node:path'
import type { Plugin } from 'vite'

/** The content security policy names the digests of the page's inline scripts: its own, and a build's map of names. */
function trust(html: string, script: RegExp) {
  const [, text = ''] = script.exec(html) ?? []
  const digest = createHash('sha256').update(text).digest('base64')
  return html.replace("script-src 'self'", `$& 'sha256-${digest}'`)
}

export const trustOwnScripts = (): Plugin => ({
  name: 'trust-own-scripts',
  enforce: 'post',
  transformIndexHtml: (html) => trust(html, /<script>(.*?)<\/script>/s),
  generateBundle(_options, bundle) {
    const page = bundle['index.html']
    if (page?.type === 'asset')
      page.source = trust(String(page.source), /<script type="importmap">(.*?)<\/script>/s)
  },
})

/** What stands in the environment counts more than `.env.demo`, and walks write to the backend that they find. */
export const ownBackend = (): Plugin => ({
  name: 'own-backend',
  config(_config, { mode }) {
    if (mode === 'demo') delete process.env.VITE_SERVER_BASE_URL
  },
})

/** Some machines set it for all that runs there: a build for "development" starts only with network. */
export const ownNodeEnv = (): Plugin => ({
  name: 'own-node-env',
  config(_config, { command }) {
    process.env.NODE_ENV = command === 'build' ? 'production' : 'development'
  },
})

/**
 * Where the line cuts a file off, some browsers take the half for the whole. So each ends with a name, which page and
 * worker look for: as a variable, a property or a section, since a host that minifies files must keep these.
 */
const ends: Record<string, string> = {
  '.js': '\nglobalThis.wholeFile=1', // no export: a library's own worker may be a plain script
  '.css': '_{--wholeFile:1}',
  '.wasm': '\0\x0b\x0awholeFile=',
}

export const markEnds = (): Plugin => ({
  name: 'mark-ends',
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle)) {
      const end = ends[extname(file.fileName)]
      if (file.type === 'chunk') file.code += end
      else if (end) file.source = Buffer.concat([Buffer.from(file.source), Buffer.from(end)])
    }
  },
})

/** The list of licenses knows packages only: this library lies compiled in one of them. */
export const nameReader = (): Plugin => ({
  name: 'name-reader',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const list = bundle['licenses.md']
      if (list?.type !== 'asset') return
      list.source += `\n## zxing-cpp (Apache-2.0)\n\n${readFileSync('docs/apache-2.0.txt', 'utf8').trim()}\n`
    },
  },
})

const HEAD = 450 // bytes that a browser keeps beside each file

/** Adds the service worker, which keeps the build's files on the device. */
export const offline = (): Plugin => ({
  name: 'offline',
  apply: 'build',
  enforce: 'post',
  generateBundle(_options, bundle) {
    const worker = readFileSync('src/platform/serviceWorker.mjs', 'utf8')
    const others = readdirSync('public', { recursive: true, encoding: 'utf8' }).filter(extname)
    const files = [...Object.keys(bundle), ...others]
      .filter((file) => file !== 'importmap.json') // the page holds it
      .map((file) => (file === 'index.html' ? '/' : `/${file}`))
    const contents = [
      ...Object.values(bundle).map((file) => (file.type === 'asset' ? file.source : file.code)),
      ...others.map((file) => readFileSync(`public/${file}`)),
    ]
    const hash = createHash('sha256').update(worker)
    for (const content of contents) hash.update(content)
    const size = contents.reduce((sum, content) => sum + Buffer.byteLength(content) + HEAD, 0)
    const build = hash.digest('hex').slice(0, 12)
    // By its name the worker knows its own page
    const page = bundle['index.html']
    if (page?.type === 'asset')
      page.source = String(page.source).replace('id="app"', `$& data-build="${build}"`)
    const facts = [
      `const build = '${build}'`,
      `const size = ${size}`,
      `const files = ${JSON.stringify(files)}`,
    ]
    const source = [...facts, worker].join('\n')
    this.emitFile({ type: 'asset', fileName: 'sw.js', source })
  },
})
