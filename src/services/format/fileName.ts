import { formatDay } from './date.ts'

/** Names of conferences and templates hold signs that no file name may. */
export const cleanFileName = (name: string, max = 120) =>
  name
    .replace(/[\\/:*?"<>|\p{Cc}]+/gu, '_')
    .trim()
    .slice(0, max)

const inOneWord = (text: string) => text.trim().replace(/[\\/:*?"<>|\s]+/g, '_')

/** "播控复盘_主会场_2026-03-05.csv": what an export is called. */
export function buildExportFileName(prefix: string, name: string, extension: string, date = new Date()) {
  const parts = [inOneWord(prefix) || 'export', inOneWord(name).replace(/^_+|_+$/g, ''), formatDay(date)]
  return `${parts.filter(Boolean).join('_')}.${extension.replace(/^\.+/, '') || 'csv'}`
}

/** Where a stored file lies: behind it may stand a signature, which is another one at each read. */
export const fileAddress = (url: string) => url.trim().split(/[?#]/)[0]!

/** What tells files apart. Where no file is named, as in "/download?id=1", the query says which one it is */
export function fileKey(url: string) {
  const address = fileAddress(url)
  return /\.\w+$/.test(address) ? address : url.trim()
}
export const isSameFile = (one: string, other: string) => fileKey(one) === fileKey(other)

/** What a stored file is called; `absent` where its address doesn't say. */
export function fileNameFromUrl(url: string, absent: string): string {
  const name = fileAddress(url).split('/').at(-1)!
  try {
    return decodeURIComponent(name) || absent
  } catch {
    return name
  }
}

export const isImageUrl = (url: string) => /\.(png|jpe?g|webp|gif|bmp)([?#]|$)/i.test(url.trim())

/** "pdf": what a file's name or address ends in; "file" where it doesn't say */
export const fileExtensionOf = (name: string) =>
  /\.([^./]+)$/.exec(name.trim().split('?')[0]!)?.[1]!.slice(0, 8).toLowerCase() ?? 'file'

export const withoutExtension = (name: string) => name.replace(/\.[^/.]+$/, '')
