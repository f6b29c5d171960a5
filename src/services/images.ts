import { download } from '@/platform/http.ts'
import { openAppSettings, readPicture, savePicture } from '@/platform/pictures.ts'
import { vibrate } from '@/platform/vibration.ts'
import { hostDialog, showHostToast, toastFailure, toastSuccess, whileLoading } from './feedback.ts'
import { cleanFileName } from './format/fileName.ts'
import { forPeople } from './format/words.ts'
import { applyAppidHeaders, getApiBase, isBackendFileUrl, tokenForFile } from './request.ts'
import { getCurrentActivityAppid, getStoredAppid } from './session.ts'
import { legacyOssHost, platformOssHost } from './settings.ts'

/**
 * Pictures: kept in the album, shown full screen, passed on. A source is a web address, a data URL made on the device
 * or the object URL of a chosen file.
 */
const startsWith = (text: string, beginning: string) => text.toLowerCase().startsWith(beginning)

/** The trimmed source; one on the object storage is asked for over https. */
export function forceHttpsOss(source: string | null | undefined): string {
  const text = source?.trim() ?? ''
  const isPlain = [legacyOssHost, platformOssHost].some((host) => startsWith(text, `http://${host}/`))
  return isPlain ? `https${text.slice('http'.length)}` : text
}

/** Where a picture is fetched. Records may name one by its path on the backend, "/wx/…", and keep it so. */
export function pictureAddress(source: string): string {
  const text = forceHttpsOss(source)
  return text.startsWith('/wx/') ? getApiBase() + text : text
}

/** The same object on the storage's other host; "" for what isn't stored there. */
export function alternateOssUrl(source: string): string {
  const text = forceHttpsOss(source)
  const [platform, legacy] = [`https://${platformOssHost}`, `https://${legacyOssHost}`]
  if (startsWith(text, `${platform}/`)) return legacy + text.slice(platform.length)
  if (startsWith(text, `${legacy}/`)) return platform + text.slice(legacy.length)
  return ''
}

/** A small copy, which the object storage makes; other pictures as they are. */
export function thumbnailOf(source: string): string {
  const plain = forceHttpsOss(source)
  const isStored = alternateOssUrl(plain) !== '' && /\.(png|jpe?g|webp)$/i.test(plain)
  return isStored ? `${plain}?x-oss-process=image/resize,w_400,m_lfit` : source
}

export const isWebAddress = (source: string) => /^https?:\/\//i.test(source)
/** "data:image/png;base64,…" and the like; drawings (SVG) are none. */
export const isBitmapData = (source: string) => /^data:image\/(?!svg)[a-z\d.+-]+;base64,/i.test(source)

// ---------- Download ----------

/** Storage and other sites never get credentials. A picture belongs to the conference, whatever account is selected. */
export function buildImageDownloadHeaders(url: string) {
  const headers: Record<string, string> = {}
  if (!isBackendFileUrl(url)) return headers
  const token = tokenForFile(url)
  if (token) headers.token = token
  applyAppidHeaders(headers, { url, appidOverride: getCurrentActivityAppid() || getStoredAppid() })
  return headers
}

async function downloadPicture(url: string): Promise<Blob> {
  const reply = await download(url, buildImageDownloadHeaders(url)).catch(() => undefined)
  if (!reply?.status) throw new Error('图片下载连接失败')
  // A refusal in JSON or a Wi-Fi's login page isn't a picture
  if (reply.status !== 200 || /^text|json/.test(reply.content.type))
    throw new Error(`图片下载失败 (HTTP ${reply.status})`)
  return reply.content
}

async function fetchPicture(source: string): Promise<Blob> {
  if (/^data:image\/svg/i.test(source)) throw new Error('SVG 格式无法直接写入相册，请升级为 PNG 格式')
  if (/^data:/i.test(source) && !isBitmapData(source)) throw new Error('仅支持 PNG/JPG/GIF/WEBP 位图格式保存')
  if (/^(data|blob):/i.test(source)) return readPicture(source)
  const other = alternateOssUrl(source)
  return downloadPicture(source).catch((error) => (other ? downloadPicture(other) : Promise.reject(error)))
}

// ---------- Into the album ----------

export interface ImageSaveOptions {
  title?: string
  /** Of the saved file; the title unless given */
  fileName?: string
  isQr?: boolean
  successText?: string
}

interface ImageSaveResult {
  ok: boolean
  mode: 'album' | 'failed'
  message: string
}

const failed = (message: string): ImageSaveResult => ({ ok: false, mode: 'failed', message })

/** Says by itself how it went; never rejects. */
export async function saveImageToAlbum(
  source: string | null | undefined,
  { title, fileName, isQr, successText }: ImageSaveOptions = {},
): Promise<ImageSaveResult> {
  const url = forceHttpsOss(source)
  if (!url) {
    showHostToast('暂无可保存的图片')
    return failed('图片地址为空')
  }
  const label = isQr ? '二维码' : '图片'
  const done = successText || `${label}已保存到相册`
  try {
    const picture = await whileLoading('保存中...', () => fetchPicture(pictureAddress(url)))
    const extension = /^image\/(\w+)/.exec(picture.type)?.[1] ?? 'jpg'
    const kept = await keep(picture, `${cleanFileName(fileName || title || label)}.${extension}`, label)
    if (kept === 'closed') return failed('已取消保存')
    vibrate()
    if (kept === 'stored') toastSuccess(done)
    return { ok: true, mode: 'album', message: done }
  } catch (error) {
    return failed(await sayWhy(error, label))
  }
}

async function keep(picture: Blob, name: string, label: string) {
  const kept = await savePicture(picture, name)
  if (kept !== 'late') return kept
  const again = { title: `${label}已下载`, content: '点击「保存」存入相册', confirmText: '保存' }
  return (await hostDialog.confirm(again)) ? savePicture(picture, name) : 'closed'
}

const permissionWords = /auth den(y|ied)|authorize no response|permission|denied|unauthorized|权限/i

async function sayWhy(error: unknown, label: string): Promise<string> {
  const text = error instanceof Error ? error.message : ''
  if (!permissionWords.test(text)) {
    const said = forPeople(text) || '保存到相册失败'
    toastFailure(said, 32)
    return said
  }
  const goes = await hostDialog.confirm({
    title: '需要相册权限',
    content: `保存${label}到本地需要开启系统存储/相册权限，是否立即前往设置？`,
    confirmText: '去设置',
  })
  if (goes && !(await openAppSettings())) showHostToast('请在手机系统设置中开启相册权限')
  return '未授予相册权限'
}
