/*
 * Keeps uploaded and drawn files in one list in memory and serves them by address. The address
 * holds the id and the encoded name, and lookups go by the id alone, so other records can store an
 * address as plain text and still lead back to the file. Uploads from here and from other callers
 * go through storeFile, which adds to the same list that the library page filters by appid.
 */
import { FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { idsOf, oneOf } from '../keep.ts'
import { film, tone } from './clips.ts'
import { processed } from './pictures.ts'
import { activities, HAIJIA, YUNSHAN } from '../world.ts'

/** The library of uploaded files. Demo pictures are drawn here, so that they need no network. */
interface StoredFile {
  id: number
  /**
   * The account whose library shows the file; an empty string keeps it out of every account's
   * list, though its address still works.
   */
  appid: string
  name: string
  type: string
  /**
   * Text for the drawn pictures and the PDF, a Buffer for sound and film.
   */
  content: string | Buffer
  createDate: string
}

const SVG = 'image/svg+xml'

/**
 * Draws a title with lines of text 64 units apart, starting at 330. The caller has to choose a
 * height that holds them: the agenda's 56 lines end at 330 + 55 × 64 = 3850, within its 4000.
 * Title and lines go into the markup unescaped, so they must not contain characters such as & or
 * <.
 */
function poster(title: string, lines: string[], hue: number, height = 1000) {
  const text = lines.map((line, n) => `<text x="60" y="${330 + n * 64}" font-size="32">${line}</text>`)
  return `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="${height}" font-family="sans-serif" fill="#fff">
<rect width="750" height="${height}" fill="hsl(${hue} 55% 32%)"/><circle cx="640" cy="120" r="210" fill="hsl(${hue} 60% 42%)"/>
<text x="60" y="200" font-size="58" font-weight="bold">${title}</text><rect x="60" y="240" width="90" height="8"/>${text.join('')}</svg>`
}

/** One empty page; viewers find their way without the index. */
export const pdf = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]>>endobj
trailer<</Root 1 0 R>>
%%EOF`

const agenda = Array.from({ length: 56 }, (_, n) => {
  // Minutes since midnight, ten apart from 540, which is 9:00; the last, with n = 55, is 1090 and
  // reads 18:10.
  const minutes = 540 + n * 10
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}　专题报告 ${n + 1}`
})

/**
 * Ids are given by position, so inserting a file before others shifts their ids and addresses.
 * Other code should find a file by name with pathOfFile instead of writing down its id.
 */
const files = records<StoredFile[]>(() => {
  const drawn = activities.value.flatMap(({ appid, name, address }, n) => [
    { appid, name: `${name}-主视觉.svg`, type: SVG, content: poster(name, [address], n * 47) },
    { appid, name: `${name}-会议通知.pdf`, type: 'application/pdf', content: pdf },
  ])
  // The order of the names has to match that of the appids two lines below.
  const logos = ['云杉医学会', '海岬论坛'].map((name, n) => ({
    appid: [YUNSHAN, HAIJIA][n]!,
    name: `logo-${name}.svg`,
    type: SVG,
    content: poster(name, [], 210 + n * 60, 400),
  }))
  const long = { name: '春季心血管年会-日程长图.svg', content: poster('大会日程', agenda, 215, 4000) }
  const media = [
    { appid: YUNSHAN, name: '会歌.wav', type: 'audio/wav', content: tone() },
    { appid: YUNSHAN, name: '会场导览.webm', type: 'video/webm', content: film },
  ]
  // The day offset rises by one every four files, from -15 for the first, so higher ids never look
  // older than lower ones.
  return [...drawn, ...logos, { appid: YUNSHAN, type: SVG, ...long }, ...media].map((file, n) => ({
    ...file,
    id: 30_001 + n,
    createDate: stamp(-Math.ceil((60 - n) / 4), '10:20:00'),
  }))
})

/**
 * The name is encoded because it holds Chinese characters, and a slash or question mark in it
 * would break the path.
 */
const pathOf = ({ id, name }: StoredFile) => `/wx/oss/${id}/${encodeURIComponent(name)}`
const addressOf = ({ origin }: Call, file: StoredFile) => origin + pathOf(file)

/** For records that hold pictures, as some servers store them: without their host. */
export const pathOfFile = (name: string) => pathOf(files.value.find((file) => file.name === name)!)
/** The paths within a text with their host, for calls that answer whole addresses */
export const hosted = (text: string, { origin }: Pick<Call, 'origin'>) =>
  text.replaceAll(/(^|[",;])(?=\/wx\/)/g, `$1${origin}`)

/** The file of an address, with or without its host */
export const storedAt = (address: unknown) =>
  files.value.find(({ id }) => `/${String(address)}`.includes(`/wx/oss/${id}/`))

// A picture's address is open to everybody, as on an object storage
on(
  'GET /oss/:id/:name',
  ({ query }, id) => {
    // The name in the address isn't compared; it only makes the link readable.
    const file = oneOf(files.value, id, '文件不存在')
    const { content, type } = processed(file, query['x-oss-process'], storedAt)
    return new FileReply(file.name, content, type)
  },
  { open: true },
)

on('GET /sys/oss/list', (call) => {
  // The default applies only when the parameter is missing: an empty appid in the query stays
  // empty and lists the files of all accounts.
  const { appid = call.appid, fileType } = call.query
  const found = files.value
    .filter((file) => !appid || file.appid === appid)
    .filter(
      ({ type, name }) => (!fileType || type.includes(fileType)) && name.includes(call.query.keyword ?? ''),
    )
    .toSorted((a, b) => b.id - a.id)
  // Paging comes after filtering and sorting, so the totals count the matches and the newest ids
  // open page one.
  const { page } = paged(found, call.query)
  const list = page.list.map((file) => ({
    id: file.id,
    url: addressOf(call, file),
    createDate: file.createDate,
  }))
  return { page: { ...page, list } }
})

export function storeFile(call: Call, appid: string) {
  const { file } = call.body
  if (!file?.size) throw new Refusal('上传文件不能为空')
  // One above the highest id, not the count, which would repeat an id still in use once a file in
  // the middle had been deleted.
  const id = Math.max(...files.value.map((one) => one.id)) + 1
  const { name, type, content } = file
  const stored = { id, appid, name, type, content, createDate: stamp() }
  files.value.push(stored)
  return { url: addressOf(call, stored) }
}
on('POST /sys/oss/upload', (call) => storeFile(call, call.body.appid ?? call.appid))
on('POST /web/upload', (call) => storeFile(call, '')) // in no library

on('POST /sys/oss/delete', (call) => {
  // Compared as text, since ids in a request may arrive as strings while those stored are numbers.
  const gone = idsOf(call)
  files.value = files.value.filter(({ id }) => !gone.includes(String(id)))
})
