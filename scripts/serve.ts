import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { extname, join, resolve } from 'node:path'
import { brotliCompressSync, constants, gzipSync } from 'node:zlib'
import { api } from '../sandbox/api.ts'
import { PASSWORD, SMS_CODE, users } from '../sandbox/world.ts'

/** Serves the built console and the stand-in backend on one port. */
const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.wasm': 'application/wasm',
}
const packs = {
  // The best quality, 11, holds the first reader up for seconds
  br: (file: Buffer) => brotliCompressSync(file, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: gzipSync,
}
const packed = new Map<string, Buffer>()

/**
 * The time of the last change is part of the key, so a file that a new build has replaced is
 * compressed anew instead of coming from the map.
 */
function read(file: string, pack: keyof typeof packs | undefined) {
  if (!pack) return readFileSync(file)
  const key = `${pack} ${file} ${statSync(file).mtimeMs}`
  if (!packed.has(key)) packed.set(key, packs[pack](readFileSync(file)))
  return packed.get(key)
}

/**
 * The query is cut off before decoding, so an encoded question mark stays in the name:
 * "/a%3Fb?x=1" gives "/a?b".
 */
function pathOf({ url = '/' }: IncomingMessage) {
  try {
    return join('/', decodeURIComponent(url.replace(/[?#].*/s, ''))) // no way up
  } catch {
    return '/' // a bad "%"
  }
}

function serveFile(root: string, req: IncomingMessage, res: ServerResponse) {
  const path = pathOf(req)
  const wanted = join(root, path)
  try {
    const isFile = existsSync(wanted) && statSync(wanted).isFile()
    // A missing path with an extension, such as "/assets/old.js", gets a 404. One without, such as
    // "/login", gets index.html, so that a script or style is never answered with HTML.
    if (!isFile && extname(path)) return void res.writeHead(404).end()
    const file = isFile ? wanted : join(root, 'index.html')
    const type = types[extname(file)] ?? 'application/octet-stream'
    const accepted = String(req.headers['accept-encoding'])
    // The order decides: br wins where both are accepted. A missing header becomes the text
    // "undefined", which contains neither name, so the file goes out as it is.
    const pack = (['br', 'gzip'] as const).find((name) => accepted.includes(name) && type !== 'image/png')
    // Reading comes before the headers. If it fails, the 503 below carries no year-long cache
    // time.
    const content = read(file, pack)
    const hashed = file.startsWith(join(root, 'assets'))
    res.setHeader('content-type', type)
    res.setHeader('cache-control', hashed ? 'public, max-age=31536000, immutable' : 'no-cache')
    if (pack) res.setHeader('content-encoding', pack)
    res.end(content)
  } catch {
    res.writeHead(503).end() // a build is replacing the files
  }
}

/** Not the backend's own scripts, which trial pages import. */
export const isApi = (req: IncomingMessage) => /^\/(wx\/|sandbox\/[\w/]+(\?|$))/.test(req.url ?? '')

/** Port 0 takes a free one. Answers with the address and a way to stop. */
export async function serve(port: number, dist = 'dist') {
  const root = resolve(dist)
  if (!existsSync(root) || !readdirSync(root).length)
    throw new Error(`${root} 中没有构建结果，请先运行 npm run build`)
  const server = createServer((req, res) => (isApi(req) ? void api(req, res) : serveFile(root, req, res)))
  // A port that is taken rejects the promise, so the caller learns of it rather than waiting for
  // ever.
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, resolve))
  const address = server.address()
  return {
    url: `http://localhost:${typeof address === 'object' ? address!.port : port}`,
    // Connections kept alive would otherwise hold the server open after close.
    stop: () => {
      server.closeAllConnections()
      server.close()
    },
  }
}

/**
 * Since it never returns, a caller can hang it on serve with catch and still get the server's
 * address as the result. Errors other than a taken port are thrown on.
 */
export function sayTaken(error: NodeJS.ErrnoException & { port?: number }): never {
  if (error.code !== 'EADDRINUSE') throw error
  console.error(`\n  端口 ${error.port} 已被占用，请用环境变量 PORT 另选一个\n`)
  process.exit(1)
}

export function greet(url: string) {
  console.log(`\n  智慧会务 · 演示环境  ${url}\n`)
  // Users whose name is just their mobile number are left out of the list.
  const named = users.value.filter(({ username, mobile }) => username !== mobile)
  for (const { username, mobile } of named) console.log(`  ${username.padEnd(8)} ${mobile}  密码 ${PASSWORD}`)
  console.log(`  短信验证码 ${SMS_CODE}\n`)
}

// By its name: Windows gives the path of a linked folder, where this file isn't
if (process.argv[1]?.endsWith('serve.ts'))
  greet((await serve(Number(process.env.PORT ?? 8080)).catch(sayTaken)).url)
