/** Photographs of a conference, drawn here, and what an object storage does with pictures on the way. */
export interface Picture {
  content: string | Buffer
  type: string
}

const SVG = 'image/svg+xml'
const coats = ['#4a5d86', '#5b3540', '#2f4a45', '#3d4350', '#6a5a3c']
const skins = ['#e6b795', '#cf9873', '#edc4a4', '#a97452']

/**
 * Draws around its own origin and is moved before it is scaled, so `size` does not shift the
 * position. `n` picks coat and skin by remainder and has to be a whole number from 0 up.
 */
const person = (x: number, y: number, size: number, n: number) =>
  `<g transform="translate(${x} ${y}) scale(${size})"><path d="M-30 70C-30 38-18 31 0 30s30 8 30 40z" fill="${coats[n % 5]}"/>
<circle cy="12" r="15" fill="${skins[n % 4]}"/><path d="M-16 9C-15-12 15-12 16 9 8 0-8 0-16 9z" fill="#1c1713"/></g>`

/**
 * Splits the width of 600 into equal slots and centres one person in each: five people stand at
 * 60, 180, 300, 420 and 540.
 */
const row = (count: number, y: number, size: number, seed: number) =>
  Array.from({ length: count }, (_, n) =>
    person((600 / count) * (n + 0.5), y, size, (n + 1) * (seed + 3)),
  ).join('')

const screen = (title: string) =>
  `<path d="M150 40h300v120H150z" fill="#dfeafc"/><path d="M150 40h300v34H150z" fill="#2b5fc4"/>
<text x="166" y="64" font-size="20" fill="#fff">${title}</text><path d="M170 120h70l10-28 16 54 12-40 8 14h60" fill="none" stroke="#c2414a" stroke-width="3"/>`

/**
 * The order matters, because callers choose a scene by its index.
 */
const scenes = [
  (n: number) => `<path d="M0 0h600v400H0z" fill="#18223d"/>${screen('开幕式')}${row(11, 190, 0.6, n)}
${row(9, 240, 0.8, n + 1)}${row(7, 310, 1.1, n + 2)}`,
  (n: number) => `<path d="M0 0h600v400H0z" fill="#222a44"/>${screen('学术报告')}${person(500, 130, 1.9, n)}
<path d="M430 245h140l-14 155H444z" fill="#8d6a49"/>${row(5, 345, 1.5, n)}`,
  (n: number) => `<path d="M0 0h600v400H0z" fill="#d8c3a2"/><path d="M0 320h600v80H0z" fill="#b2966d"/>
${person(190, 130, 2.9, n)}${person(400, 120, 3, n + 1)}`,
]

/**
 * Nothing here is random, so the same number and scene give the same picture on each request.
 */
export const photograph = (n: number, scene: number): Picture => ({
  content: `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="800" viewBox="0 0 600 400" font-family="sans-serif">${scenes[scene]!(n)}
<text x="590" y="392" text-anchor="end" font-size="16" fill="#fff">${n}</text></svg>`,
  type: SVG,
})

const places: Record<string, string> = {
  nw: 'xMinYMin',
  ne: 'xMaxYMin',
  sw: 'xMinYMax',
  se: 'xMaxYMax',
  center: 'xMidYMid',
}
/**
 * Pictures are embedded as data because an SVG shown as an image may not load other files.
 */
const embedded = ({ content, type }: Picture) =>
  `data:${type};base64,${Buffer.from(content).toString('base64')}`

/** The picture as "x-oss-process" wants it: with a logo on it, if that is what it asks for. */
export function processed(picture: Picture, process = '', find: (key: string) => Picture | undefined) {
  const [, image = '', opacity, place = ''] = /watermark,image_([\w-]+),t_(\d+),g_(\w+)/.exec(process) ?? []
  // The decoded text is a storage key, then "?" and the logo's own parameters.
  const [key = '', size] = Buffer.from(image, 'base64url').toString().split('?')
  const logo = find(key)
  // Without a logo under that key the picture goes out unchanged.
  if (!logo) return picture
  // P is a percentage of the 800 wide result, so P_25 gives 200.
  const width = 8 * Number(/P_(\d+)/.exec(size ?? '')?.[1])
  const mark = (x: number, y: number) =>
    `<image href="${embedded(logo)}" x="${x}" y="${y}" width="${width}" height="${width}" preserveAspectRatio="${places[place]}"/>`
  // Keeps 20 from each edge of 800 by 533. In "sw" the first letter gives y and the second x: a
  // logo 200 wide lands at x 20, y 313.
  const edges = { n: 20, s: 513 - width, w: 20, e: 780 - width }
  // Tiling overrides the place: four columns 200 apart and three rows 180 apart, so mark 5 sits at
  // x 220, y 200.
  const spots = process.includes('fill_1')
    ? Array.from({ length: 12 }, (_, n) => mark(20 + (n % 4) * 200, 20 + Math.floor(n / 4) * 180))
    : place === 'center'
      ? [mark(400 - width / 2, 266 - width / 2)]
      : [mark(edges[place[1] as 'w'], edges[place[0] as 'n'])]
  return {
    content: `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="533"><image href="${embedded(picture)}" width="800" height="533"/>
<g opacity="${Number(opacity) / 100}">${spots.join('')}</g></svg>`,
    type: SVG,
  }
}
