import { topPage, type Page } from '@/platform/pages.ts'
import { vibrate } from '@/platform/vibration.ts'
import { copyText } from './clipboard.ts'
import { chooseAction, showHostToast } from './feedback.ts'
import type { IconName } from './icons.ts'
import {
  forceHttpsOss,
  isBitmapData,
  isWebAddress,
  saveImageToAlbum,
  type ImageSaveOptions,
} from './images.ts'
import { imagePreview } from './overPages.ts'

interface ImagePreviewOptions extends ImageSaveOptions {
  urls: (string | null | undefined)[]
  /** A position in `urls`, or one of them */
  current?: number | string
  /** The link behind a code, copied in place of a picture's own address */
  copyUrl?: string
}

export interface ImagePreview extends ImagePreviewOptions {
  pictures: string[]
  start: number
  /** Some picture has a link, or all share one */
  hasLink: boolean
  page: Page | undefined
}

/** What can be shown of a list, and where to begin: positions count in the list as it was given. */
export function picturesOf({ urls, current = 0 }: ImagePreviewOptions) {
  const given = urls.map(forceHttpsOss)
  const isWanted = (url: string) => !!url && url === forceHttpsOss(String(current))
  const wanted = typeof current === 'number' ? current : given.findIndex(isWanted)
  const shown = given.flatMap((url, index) =>
    url && (isBitmapData(url) || !/^data:/i.test(url)) ? [{ url, index }] : [],
  )
  const start = shown.findIndex(({ index }) => index >= wanted)
  return {
    empty: !given.some(Boolean),
    pictures: shown.map(({ url }) => url),
    start: start < 0 ? shown.length - 1 : start,
  }
}

/** Nothing happens without pictures. */
export function previewImages(options: ImagePreviewOptions) {
  const { empty, pictures, start } = picturesOf(options)
  if (empty) return
  if (!pictures.length) return void showHostToast('当前图片格式暂不支持预览')
  const hasLink = !!options.copyUrl || (!options.isQr && pictures.some(isWebAddress))
  imagePreview.value = { ...options, pictures, start, hasLink, page: topPage.value }
}

/** The link that "copy" takes along: the one behind a code, else the picture's own. */
export async function copyImageLink(picture: string, copyUrl?: string) {
  if (copyUrl) await copyText(copyUrl, '链接已复制')
  else if (isWebAddress(picture)) await copyText(picture, '图片链接已复制')
  else showHostToast('该图片暂无外链可复制')
}

interface ImageActionOptions extends ImageSaveOptions {
  copyUrl?: string
  hidePreview?: boolean
  /** The pictures around this one */
  previewUrls?: string[]
}

/** After a long press: save, look closer, copy the link. */
export async function showImageActions(source: string | null | undefined, options: ImageActionOptions = {}) {
  const url = forceHttpsOss(source)
  if (!url) return
  vibrate()
  const { isQr, copyUrl, hidePreview, previewUrls } = options
  const urls = previewUrls?.length ? previewUrls : [url]
  const linked = copyUrl || (!isQr && isWebAddress(url))
  const entries: [string, IconName, () => unknown][] = [
    [isQr ? '保存二维码到相册' : '保存图片到相册', 'download', () => saveImageToAlbum(url, options)],
  ]
  if (!hidePreview) {
    const look = () => previewImages({ ...options, urls, current: url })
    entries.push([isQr ? '全屏高清展示' : '查看大图', 'eye', look])
  }
  if (linked) entries.push([copyUrl ? '复制链接' : '复制图片链接', 'link', () => copyImageLink(url, copyUrl)])
  const chosen = await chooseAction({ actions: entries.map(([label, icon]) => ({ label, icon })) })
  await entries[chosen ?? -1]?.[2]()
}
