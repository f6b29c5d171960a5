import { createServer } from 'node:http'
import { createServer as createVite, type Plugin } from 'vite'
import { api } from '../sandbox/api.ts'
import { greet, isApi, sayTaken } from './serve.ts'

const shell: Plugin = {
  name: 'shell',
  transformIndexHtml: (_html, { originalUrl = '' }) =>
    /[?&]shell\b/.test(originalUrl)
      ? [{ tag: 'script', attrs: { src: '/sandbox/shell.js' }, injectTo: 'head-prepend' }]
      : [],
}

/** The console with live reload, and the stand-in backend, on one port. A change to the backend starts both anew. */
const port = Number(process.env.PORT ?? 8080)
const server = createServer((req, res) => (isApi(req) ? void api(req, res) : vite.middlewares(req, res)))
const vite = await createVite({
  mode: 'demo',
  configLoader: 'native', // a bundled one is a new file each time, for which `node --watch` starts anew
  server: { middlewareMode: true, hmr: { server } },
  cacheDir: `node_modules/.vite/${port}`, // several may run side by side
  plugins: [shell],
})
const url = `http://localhost:${port}`
server.once('error', sayTaken).listen(port, () => {
  greet(url)
  console.log(`  扫码枪与胸卡打印机（替身）  ${url}/?shell\n`)
})
