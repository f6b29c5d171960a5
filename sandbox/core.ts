import type { IncomingMessage, ServerResponse } from 'node:http'

/** A stand-in backend: records in memory, answers computed from them. It lives for development and browser tests. */
export interface Call {
  method: string
  /** Behind "/wx", with the query cut off */
  path: string
  query: Record<string, string>
  /** The JSON body; for an upload its text parts, and `file` with name, size, type and content */
  body: Record<string, any> // eslint-disable-line @typescript-eslint/no-explicit-any
  token: string
  /** The tenant that the call works in; "" for none */
  appid: string
  /** Where the backend was reached, for addresses in replies */
  origin: string
}

/** Fields beside `code`; or a file. */
type Reply = Record<string, unknown> | FileReply | void
export type Handler = (call: Call, ...ids: string[]) => Reply

export class FileReply {
  constructor(
    readonly name: string,
    readonly content: string | Buffer,
    readonly type = 'application/octet-stream',
  ) {}
}

/** An answer with another code than 200. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 500,
    readonly fields: Record<string, unknown> = {},
  ) {
    super(message)
  }
}

// ---------- Records that a reset makes anew ----------

const seeds: (() => void)[] = []

/** `value` is made by `seed`, and again at every reset. Seeds run in the order in which modules load. */
export function records<T>(seed: () => T): { value: T } {
  const kept = { value: seed() }
  seeds.push(() => (kept.value = seed()))
  return kept
}

// ---------- Routes ----------

const routes: { route: string; method: string; pattern: RegExp; handler: Handler; open: boolean }[] = []

/** `on('GET /place/:id', …)`. The first that fits answers, so "/place/all" stands before "/place/:id". */
export function on(route: string, handler: Handler, { open = false } = {}) {
  const [method = '', path = ''] = route.split(' ')
  const earlier = routes.find((one) => one.method === method && one.pattern.test(path))
  if (earlier) throw new Error(`"${route}" would never be asked: "${earlier.route}" answers before it`)
  const pattern = new RegExp(`^${path.replace(/:\w+/g, '([^/]+)')}$`)
  routes.push({ route, method, pattern, handler, open })
}

let signedIn: (token: string) => boolean = () => true
/** Who may call the paths that are not open. */
export const guard = (check: typeof signedIn) => (signedIn = check)

// ---------- Switches for tests ----------

interface Fault {
  /** Part of the path */
  path: string
  /** How many calls it hits; 1 unless given */
  times?: number
  slow?: number
  /** No reply, nothing done */
  drop?: boolean
  /** Done, but the reply is lost. With `status`, a gateway answers in its place, in the words of `refuse` */
  lose?: boolean
  refuse?: string
  status?: number
  /** A reply that is no envelope */
  text?: string
}

interface Logged {
  method: string
  path: string
  query: Record<string, string>
  body: unknown
  appid: string
  time: number
}

let faults: Fault[] = []
let log: Logged[] = []

function takeFault(path: string): Fault | undefined {
  const fault = faults.find((candidate) => path.includes(candidate.path))
  if (!fault) return undefined
  fault.times = (fault.times ?? 1) - 1
  if (fault.times <= 0) faults = faults.filter((other) => other !== fault)
  return fault
}

/** `POST /sandbox/name`: more switches, from the family that they belong to. */
export const switches: Record<string, (body: any) => unknown> = Object.create(null) // eslint-disable-line @typescript-eslint/no-explicit-any

Object.assign(switches, {
  reset() {
    seeds.forEach((seed) => seed())
    faults = []
    log = []
  },
  fault: (fault: Fault) => void faults.push(fault),
  /** The calls so far, `path` narrowing them */
  log: ({ path = '' }: { path?: string }) => log.filter((call) => call.path.includes(path)),
})

// ---------- HTTP ----------

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

async function readBody(req: IncomingMessage): Promise<Record<string, unknown>> {
  const parts: Buffer[] = []
  for await (const part of req) parts.push(part as Buffer)
  const raw = Buffer.concat(parts)
  const type = req.headers['content-type'] ?? ''
  if (type.startsWith('multipart/')) return readForm(raw, type)
  try {
    return JSON.parse(raw.toString() || '{}')
  } catch {
    return {}
  }
}

async function readForm(raw: Buffer, type: string) {
  const form = await new Response(new Uint8Array(raw), { headers: { 'content-type': type } }).formData()
  const body: Record<string, unknown> = Object.fromEntries(form)
  for (const [name, value] of form) {
    if (typeof value === 'string') continue
    const content = Buffer.from(await value.arrayBuffer())
    const file = { name: value.name, size: value.size, type: value.type }
    body[name] = Object.defineProperty(file, 'content', { value: content }) // kept out of the log
  }
  return body
}

/** After the head: a browser that got nothing at all asks again by itself. */
function cutOff(res: ServerResponse) {
  res.writeHead(200, { 'content-length': 2 })
  res.write(' ', () => res.destroy())
}

function answer(call: Call): Reply {
  for (const { method, pattern, handler, open } of routes) {
    const found = method === call.method && pattern.exec(call.path)
    if (!found) continue
    if (!open && !signedIn(call.token)) throw new Refusal('登录已过期，请重新登录', 401)
    return handler(call, ...found.slice(1).map(decodeURIComponent))
  }
  throw new Refusal(`演示后台没有这个接口：${call.method} ${call.path}`, 404)
}

function reply(res: ServerResponse, status: number, body: unknown) {
  if (body instanceof FileReply) {
    const name = encodeURIComponent(body.name)
    res.writeHead(status, {
      'content-type': body.type,
      'content-disposition': `attachment; filename*=UTF-8''${name}`,
    })
    return res.end(body.content)
  }
  const isText = typeof body === 'string'
  // Never as a page: it would have the console's origin, and so its token
  const type = isText ? 'text/plain' : 'application/json'
  res.writeHead(status, { 'content-type': `${type}; charset=utf-8` })
  res.end(isText ? body : JSON.stringify(body))
}

/** Answers "/wx/…" and "/sandbox/…". Whatever a request holds, the records outlive it. */
export const api = (req: IncomingMessage, res: ServerResponse) =>
  serve(req, res).catch((error: unknown) => {
    console.error(req.method, req.url, error)
    if (res.headersSent) res.destroy()
    else reply(res, 500, { code: 500, msg: '' })
  })

async function serve(req: IncomingMessage, res: ServerResponse) {
  const url = new URL(req.url ?? '/', 'http://sandbox')
  const query = Object.fromEntries(url.searchParams)
  // A phone's shell, or an app served from elsewhere, calls across origins
  res.setHeader('access-control-allow-origin', '*')
  res.setHeader('access-control-allow-headers', '*, token, content-type')
  if (req.method === 'OPTIONS') return void res.writeHead(204).end()

  const body = await readBody(req)
  if (url.pathname.startsWith('/sandbox/')) {
    const run = switches[url.pathname.slice('/sandbox/'.length)]
    return void reply(res, run ? 200 : 404, (run?.({ ...query, ...body }) as object) ?? {})
  }

  const header = (name: string) => String(req.headers[name] ?? '')
  const path = url.pathname.replace(/^\/wx/, '')
  const call: Call = {
    method: req.method!,
    path,
    query,
    body,
    token: header('token'),
    appid: header('x-appid'),
    origin: `http://${header('host')}`,
  }
  log.push({ method: call.method, path, query, body, appid: call.appid, time: Date.now() })

  const fault = takeFault(path)
  if (fault?.slow) await wait(fault.slow)
  if (fault?.drop) return cutOff(res)
  if (fault?.text !== undefined) return void reply(res, fault.status ?? 200, fault.text)
  const refuse = ({ status, refuse = '' }: Fault) =>
    reply(res, status ?? 200, { code: status ?? 500, msg: refuse })
  if (!fault?.lose && (fault?.refuse || fault?.status)) return refuse(fault)
  try {
    const done = answer(call)
    if (fault?.lose) return fault.status ? refuse(fault) : cutOff(res)
    reply(res, 200, done instanceof FileReply ? done : { code: 200, msg: 'success', ...done })
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    reply(res, 200, { code: error.code, msg: error.message, ...error.fields })
  }
}

// ---------- Small tools for handlers ----------

/** `page`, `limit` and the rows that they name. */
export function paged<Row>(rows: Row[], { page = '1', limit = '20' }: Record<string, string | undefined>) {
  const size = Number(limit) || 20
  const from = (Number(page) - 1) * size
  return {
    page: {
      list: rows.slice(from, from + size),
      totalCount: rows.length,
      totalPage: Math.ceil(rows.length / size),
    },
  }
}

const two = (n: number) => String(n).padStart(2, '0')

/** "2026-04-17 09:30:00", `days` from today; without a time, now's. */
export function stamp(days = 0, time?: string, from = new Date()) {
  const day = new Date(from.getFullYear(), from.getMonth(), from.getDate() + days)
  const date = `${day.getFullYear()}-${two(day.getMonth() + 1)}-${two(day.getDate())}`
  return `${date} ${time ?? [from.getHours(), from.getMinutes(), from.getSeconds()].map(two).join(':')}`
}

/** From the day of one time to that of another */
export const daysBetween = (from: string, to: string) =>
  Math.round((Date.parse(to.slice(0, 10)) - Date.parse(from.slice(0, 10))) / 86_400_000)

/** The same hour, some days later; of a day without one, that day */
export const daysLater = (time: string, days: number) =>
  stamp(days, time.slice(11), new Date(`${time.slice(0, 10)} 00:00`)).trim()
