import { bridge } from './bridge.ts'
import { noteReply, seekNetwork } from './network.ts'

/** No reply came: time-out, no network, or given up. `message` is empty unless it is meant for the user. */
export class TransportError extends Error {
  name = 'TransportError'
}

interface HttpReply {
  status: number
  /** The body as JSON; null when it is none */
  body: unknown
}

interface HttpCall {
  method: 'GET' | 'POST'
  url: string
  headers: Record<string, string>
  body?: BodyInit
  timeout: number
}

/** One attempt. Every HTTP status is a reply, but for a redirect with our secrets; only a missing reply throws. */
export async function send({ url, timeout, headers, ...call }: HttpCall): Promise<HttpReply> {
  const reply = await fetchFile(url, headers, timeout, call)
  if (leadsElsewhere(reply)) fail()
  const text = await reply.text().catch(fail)
  return { status: reply.status, body: parse(text) }
}

/** Browsers don't let a page set cookies on a call; a native shell may. */
async function fetchFile(
  url: string,
  headers: Record<string, string>,
  timeout: number,
  call: RequestInit = {},
) {
  if (!/^https?:$/.test(new URL(url, location.href).protocol)) throw new TransportError('')
  const { Cookie: _dropped, ...allowed } = headers
  const run = bridge.request ?? fetch
  const reply = await run(url, {
    ...call,
    headers: bridge.request ? headers : allowed,
    credentials: 'omit',
    // Answers to a body are never kept. With "no-store", another origin would be asked before each call if it allows it
    cache: call.body ? 'default' : 'no-store',
    // A browser takes token and password along to wherever it is led
    redirect: headers.token || call.body ? 'manual' : 'follow',
    signal: AbortSignal.timeout(timeout),
  }).catch(fail)
  if (!leadsElsewhere(reply)) noteReply() // a Wi-Fi's own login page is no sign of life
  return reply
}

/** A browser hides the status of a redirect that it didn't follow; a shell may show it. */
const leadsElsewhere = ({ type, status }: Response) =>
  type === 'opaqueredirect' || (status >= 300 && status < 400)

interface Download {
  status: number
  content: Blob
  /** It lies somewhere else, and was asked for there without our headers. Status 0: nobody answered there */
  moved: boolean
}

const DOWNLOAD_TIMEOUT = 300_000 // 50 MB at 1.4 Mbit/s

/** A file, whatever the status: an error's page counts as one too. */
export async function download(url: string, headers: Record<string, string>): Promise<Download> {
  const first = await fetchFile(url, headers, DOWNLOAD_TIMEOUT)
  const moved = leadsElsewhere(first)
  const reply = moved ? await fetchFile(url, {}, DOWNLOAD_TIMEOUT).catch(() => undefined) : first
  const content = await reply?.blob().catch(fail)
  return { status: reply?.status ?? 0, content: content ?? new Blob(), moved }
}

/** Where the app itself came from */
export const appOrigin = location.origin

function fail(cause?: unknown): never {
  void seekNetwork()
  throw new TransportError('', { cause })
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** A page that came over https can't ask an http address in the local network. */
export const isOutOfReach = (url: string) =>
  !bridge.request && location.protocol === 'https:' && /^http:/i.test(url.trim())
