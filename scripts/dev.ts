import { createServer } from 'node:http'
import { createServer as createVite } from 'vite'
import { api } from '../sandbox/api.ts'
import { greet, isApi } from './serve.ts'

/** The console with live reload, and the stand-in backend, on one port. */
const port = Number(process.env.PORT ?? 8080)
const server = createServer((req, res) => (isApi(req) ? void api(req, res) : vite.middlewares(req, res)))
const vite = await createVite({
  server: { middlewareMode: true, hmr: { server } },
  cacheDir: `node_modules/.vite/${port}`, // several may run side by side
})
server.listen(port, () => greet(`http://localhost:${port}`))
