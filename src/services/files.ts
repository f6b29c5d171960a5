import { chooseFiles, openFile } from '@/platform/files.ts'
import { download, send, TransportError } from '@/platform/http.ts'
import { online } from '@/platform/network.ts'
import { isSafari } from '@/platform/runtime.ts'
import { getAuthContext } from './api/account.ts'
import { hostDialog, showHostToast, toastFailure, whileLoading } from './feedback.ts'
import { cleanFileName, isImageUrl } from './format/fileName.ts'
import { previewImages } from './imagePreview.ts'
import { openExternalUrl } from './otherApps.ts'
import {
  ApiError,
  applyAppidHeaders,
  buildApiUrl,
  clientHeaders,
  getApiBase,
  handleSessionExpired,
  isBackendFileUrl,
  openEnvelope,
  optionsOf,
  tokenForFile,
  type ApiEnvelope,
  type At,
  type CallOptions,
} from './request.ts'
import { getToken } from './session.ts'

const LIBRARY = '/sys/oss/upload'

/** A minute for what the backend does with a file, and as long as it takes at 0.8 Mbit/s */
const uploadTimeout = ({ size }: File) => 60_000 + size / 100

type FormFields = Record<string, string | number>

/** Sends a file with the session's headers. Says its failures itself, a lost connection too. */
export async function apiUpload<T = unknown>(
  url: string,
  file: File,
  fieldName = 'file',
  fields: FormFields = {},
  ...at: At[]
): Promise<ApiEnvelope<T>> {
  const options = optionsOf(...at)
  const { appidOverride, silentError, timeout = uploadTimeout(file) } = options
  const token = getToken()
  const headers: Record<string, string> = clientHeaders()
  if (token) headers.token = token
  const scope = applyAppidHeaders(headers, { url, appidOverride })

  const body = new FormData()
  for (const [name, value] of Object.entries(fields)) body.set(name, String(value))
  if (scope && url.includes(LIBRARY) && !body.get('appid')) body.set('appid', scope)
  body.set(fieldName, file)

  try {
    const reply = await send({ method: 'POST', url: buildApiUrl(url), headers, body, timeout })
    return openEnvelope<T>({ ...reply, token, failure: '上传失败' }, options)
  } catch (error) {
    if (!(error instanceof TransportError)) throw error
    // A file that was moved or changed since it was chosen fails alike, but nothing was sent
    await file
      .stream()
      .getReader()
      .read()
      .catch(() => {
        throw new Error('无法读取所选文件，请重试')
      })
    const text = error.message || '文件上传失败'
    const reported = !silentError && toastFailure(text)
    throw new ApiError(text, { kind: 'transport', reported, cause: error })
  }
}

/** The stored file's address, wherever the reply holds it. */
export function extractUploadUrl(reply: unknown): string {
  const { url, data, result } = Object(reply)
  const places = [url, data, Object(data).url, result, Object(result).url]
  const found = places.find((place) => typeof place === 'string' && place.trim())
  return found?.trim() ?? ''
}

interface ChooseUploadOptions extends CallOptions {
  /** The cloud file library unless given */
  url?: string
  fieldName?: string
  formData?: FormFields
  maxSizeMB?: number
  /** A document is a PDF unless `extensions` say otherwise */
  mediaType?: 'file' | 'image' | 'any'
  extensions?: string[]
  /** Types as a browser writes them; only heeded without `extensions` */
  accept?: string
  /** An import's reply names no file */
  allowNoUrl?: boolean
}

interface UploadResult {
  url: string
  fileName: string
  fileSize: number
  response: ApiEnvelope
}

/** The extensions that a choice may have; none: any. */
export function resolveAllowedExtensions({ extensions, mediaType, accept = '' }: ChooseUploadOptions) {
  if (extensions?.length) return extensions.map((name) => name.replace(/^\./, '').toLowerCase())
  if (mediaType === 'image') return ['png', 'jpg', 'jpeg', 'webp', 'gif']
  const onlyPdf = accept.includes('pdf') && !accept.includes('image')
  return onlyPdf || mediaType !== 'any' ? ['pdf'] : []
}

/** What is wrong with a chosen file: a browser's own filter is only a hint. */
function faultOf({ name, size }: File, extensions: string[], maxSizeMB: number) {
  const extension = name.includes('.') && name.split('.').pop()!.toLowerCase()
  if (extension && extensions.length && !extensions.includes(extension))
    return `请选择 ${extensions.map((allowed) => `.${allowed}`).join(' / ')} 格式的文件`
  if (size > maxSizeMB * 1024 * 1024) return `文件大小不能超过 ${maxSizeMB}MB`
}

/** Lets the user choose a file and sends it. Answers undefined when none was chosen. */
export async function chooseAndUpload(options: ChooseUploadOptions = {}): Promise<UploadResult | undefined> {
  const { url = LIBRARY, fieldName, formData, maxSizeMB = 50, allowNoUrl } = options
  const extensions = resolveAllowedExtensions(options)
  const accept = extensions.map((name) => `.${name}`).join()
  const [file] = await chooseFiles({ accept })
  if (!file) return undefined
  const fault = faultOf(file, extensions, maxSizeMB)
  if (fault) throw new Error(fault)

  const response = await apiUpload(url, file, fieldName, formData, options)
  const stored = extractUploadUrl(response)
  if (!stored && !allowNoUrl) throw new Error('上传成功但未返回文件地址')
  return { url: stored, fileName: file.name, fileSize: file.size, response }
}

const OUT_OF_REACH = '该文件存放在其他服务器，浏览器无法下载，请到电脑端后台导出'

const sayLost = () => void showHostToast('下载连接失败', { tone: 'error' })

interface Asking {
  onNoReply?: () => unknown
  /** Guests and authors wrote it: it may say what it likes, and speaks for nobody but them */
  isForeign?: boolean
}

/** Whoever asks for a file again, the cover being gone, waits for the first one. */
const underWay = new Map<string, ReturnType<typeof download>>()

/** Fetches a file, such as an export, and hands it to the phone under its name. Says by itself what went wrong. */
export async function downloadAndOpenFile(
  url: string,
  token = '',
  appid = '',
  fileName = 'document',
  { onNoReply = sayLost, isForeign = false }: Asking = {},
) {
  const address = url.trim()
  if (!address) return void showHostToast('文件链接为空')
  const own = isBackendFileUrl(address)
  const headers: Record<string, string> = own && token ? { token } : {}
  if (own) applyAppidHeaders(headers, { url: address, appidOverride: appid })

  const from = address.startsWith('/wx/') ? getApiBase() + address : address
  const what = JSON.stringify([from, headers])
  const known = underWay.get(what)
  const fetching = known ?? download(from, headers).finally(() => underWay.delete(what))
  underWay.set(what, fetching)
  const reply = await whileLoading('正在下载文件...', () => fetching).catch(() => undefined)
  if (known) return
  if (!reply || isLoginPage(reply, fileName)) return void (await onNoReply())
  const { status, content, moved } = reply
  const refusal = own ? await readRefusal(content, isForeign) : undefined
  const wantsToken = own && (status === 401 || refusal?.code === 401)
  if (moved && (wantsToken || !status)) return void toastFailure(OUT_OF_REACH)
  if (wantsToken && token && token === getToken()) {
    if (!isForeign) return handleSessionExpired(token)
    getAuthContext().catch(() => {}) // our own call knows whether the session has ended
  }
  if (refusal || status !== 200) {
    const said = isForeign ? '' : refusal?.msg
    return void toastFailure(said || `下载失败 (HTTP ${refusal?.code ?? status})`)
  }
  if (!(await openFile(content, cleanFileName(fileName)))) showHostToast('已下载，请从系统文件打开')
}

/** A Wi-Fi that wants a login answers everything with its own page. */
const isLoginPage = ({ status, content }: { status: number; content: Blob }, fileName: string) =>
  status === 200 && content.type.startsWith('text/html') && !/\.html?$/i.test(fileName)

/** A file with the session of whoever is signed in, which only the backend itself gets; `at`: the tenant */
export const openOwnFile = (url: string, fileName: string, at: string) =>
  downloadAndOpenFile(url, getToken(), at, fileName)

/** The backend's "no", sent as if it were the file. An export's may have any type. */
async function readRefusal(
  content: Blob,
  isForeign: boolean,
): Promise<{ code: number; msg?: string } | undefined> {
  if (content.size > 100_000 || (isForeign && !content.type.startsWith('application/json'))) return undefined
  try {
    const reply = JSON.parse(await content.text())
    return typeof reply?.code === 'number' && reply.code !== 200 ? reply : undefined
  } catch {
    return undefined
  }
}

interface Attachment {
  url: string
  /** Of the file, and of a picture too unless it has a title */
  name: string
  title?: string
}

/** A picture opens in the preview, anything else as a file under its name. `appid`: the tenant that it belongs to */
export async function openAttachment({ url, name, title = name }: Attachment, appid: string) {
  if (isImageUrl(url)) return previewImages({ urls: [url], title })
  async function onNoReply() {
    // A host of stored files may let nobody but the browser itself have them
    if (!online.value || isBackendFileUrl(url)) return sayLost()
    // Safari opens a window only within a tap, and that one is over
    const question = { title: '文件无法直接下载', content: name, confirmText: '在浏览器中打开' }
    if (isSafari() && !(await hostDialog.confirm(question))) return
    if (!(await openExternalUrl(url))) sayLost()
  }
  await downloadAndOpenFile(url, tokenForFile(url), appid, name, { onNoReply, isForeign: true })
}
