/*
 * Paints the signs of a hall onto one canvas and tells where each of them is. `paintSigns` drops
 * duplicates, lays the rest out in shelves from the top, and then lets the painter for each kind
 * draw as if its sign began at 0, 0. The `place` it returns looks a sign up by its content, not by
 * identity, so an equal sign made elsewhere finds the same spot.
 */
import { painted, withStops, write, type Brush } from './canvas.ts'
import type { Sign } from './parts.ts'
import type { SeatTheme } from './theme.ts'

type Size = [width: number, height: number]

interface Board {
  size: Size
  corner: number
  border: number
  font: number
  /** Ground, border, text */
  colors: (theme: SeatTheme) => string[]
}

const BANNER: Size = [144, 288]
const onWall: Board['colors'] = (theme) => [theme.doorSignBg, theme.doorSignBorder, theme.doorSignText]
const onFloor: Board['colors'] = (theme) => [theme.rowDecalBg, theme.rowDecalBorder, theme.rowDecalText]
const card = { size: [288, 100] as Size, corner: 14, border: 4, font: 38 }

/**
 * Plates and banners have painters of their own; a new kind in `Sign` must get an entry here or it
 * won't compile.
 */
const boards: Record<Exclude<Sign['kind'], 'plate' | 'banner'>, Board> = {
  door: { size: [384, 128], corner: 18, border: 5, font: 46, colors: onWall },
  table: { ...card, colors: () => ['#162544', '#93c5fd', '#ffffff'] },
  vipTable: { ...card, colors: () => ['#7c1a24', '#f6d27a', '#ffffff'] },
  row: { size: [256, 96], corner: 38, border: 4, font: 42, colors: onFloor },
  section: { size: [320, 112], corner: 22, border: 5, font: 44, colors: onFloor },
}

function paintBoard(brush: Brush, { kind, text, color }: Sign, theme: SeatTheme) {
  // The cast holds because `paintSigns` sends plates and banners elsewhere.
  const { size, corner, border, font, colors } = boards[kind as keyof typeof boards]
  const [ground = '', edge = '', ink = ''] = colors(theme)
  const [width, height] = size
  brush.beginPath()
  // A stroke lies half on each side of its path, so half the border is added to keep its outer
  // edge 4 px from the sides. A door's path runs from 6.5 to 377.5, its border out to 380 of 384.
  brush.roundRect(4 + border / 2, 4 + border / 2, width - 8 - border, height - 8 - border, corner)
  brush.fillStyle = ground
  brush.fill()
  brush.lineWidth = border
  brush.strokeStyle = edge
  brush.strokeStyle = color ?? edge // what is no colour changes nothing
  brush.stroke()
  brush.fillStyle = ink
  write(brush, text, width / 2, height / 2 + 2, font, width - 40)
}

function paintPlate(brush: Brush) {
  // Begins a new path each time; otherwise a stroke would draw the earlier circles again.
  const circle = (radius: number) => {
    brush.beginPath()
    brush.arc(64, 64, radius, 0, 2 * Math.PI)
  }
  circle(58)
  brush.fillStyle = '#ffffff'
  brush.fill()
  circle(53)
  brush.lineWidth = 4
  brush.strokeStyle = '#d4af37'
  brush.stroke()
  circle(38)
  brush.lineWidth = 2
  brush.strokeStyle = 'rgba(148, 163, 184, 0.35)'
  brush.stroke()
}

/** Characters one below the other */
function paintBanner(brush: Brush, { text }: Sign, theme: SeatTheme) {
  const [width, height] = BANNER
  brush.fillStyle = withStops(brush.createLinearGradient(0, 0, 0, height), [
    [0, theme.ledGradStart],
    [0.5, theme.sideBannerBg],
    [1, theme.ledGradEnd],
  ])
  brush.fillRect(0, 0, width, height)
  brush.lineWidth = 2
  brush.strokeStyle = 'rgba(246, 210, 122, 0.55)'
  brush.strokeRect(8, 8, width - 16, height - 16)
  brush.fillStyle = '#fde68a'
  // Spreading splits by code point, so a character made of two code units stays whole. Six letters
  // of 48 px are all that 288 px hold.
  const letters = [...text].slice(0, 6)
  // Centres the column: six letters start at 24 and end at 264, two stand at 120 and 168.
  const first = (height - (letters.length - 1) * 48) / 2
  letters.forEach((letter, n) => write(brush, letter, width / 2, first + n * 48, 34))
}

const sizeOf = ({ kind }: Sign): Size =>
  kind === 'plate' ? [128, 128] : kind === 'banner' ? BANNER : boards[kind].size

const WIDTH = 2048
const GAP = 8 // no sign shows the edge of its neighbour
const MANY = 30 // signs: beyond that they are painted smaller
/**
 * The border colour belongs to the key: two sections of one name but different colours are two
 * signs.
 */
const keyOf = ({ kind, text, color }: Sign) => `${kind} ${text} ${color}`

/** All signs on one canvas. `place` tells where one is, in shares of width and height from the lower left. */
export function paintSigns(signs: Sign[], theme: SeatTheme) {
  const places = new Map<string, { sign: Sign; x: number; y: number }>()
  let [x, y, shelf] = [0, 0, 0]
  const different = new Map(signs.map((sign) => [keyOf(sign), sign]))
  // Tallest first, so that the sign opening a shelf sets its height for all that follow on it.
  for (const [key, sign] of [...different].sort(([, a], [, b]) => sizeOf(b)[1] - sizeOf(a)[1])) {
    const [width, height] = sizeOf(sign)
    // Five doors take 5 * 392 = 1960 px; a sixth would reach 2344 and opens the next shelf.
    if (x + width > WIDTH) [x, y] = [0, y + shelf]
    if (x === 0) shelf = height + GAP
    places.set(key, { sign, x, y })
    x += width + GAP
  }
  const total = y + shelf
  // Counts different signs only: 30 still get 0.75, 31 get 0.5.
  const scale = different.size > MANY ? 0.5 : 0.75
  const canvas = painted(WIDTH * scale, total * scale, (brush) => {
    for (const { sign, x, y } of places.values()) {
      // `setTransform` replaces the previous one, so offsets don't add up from sign to sign.
      brush.setTransform(scale, 0, 0, scale, x * scale, y * scale)
      if (sign.kind === 'plate') paintPlate(brush)
      else if (sign.kind === 'banner') paintBanner(brush, sign, theme)
      else paintBoard(brush, sign, theme)
    }
  })
  return {
    canvas,
    // Knows only signs from the list given to `paintSigns`; another one throws. Places are kept
    // unscaled, so the shares are the same at either scale. Canvas y runs down and `bottom` runs
    // up, hence the 1 -: a lone door in a total of 136 has its bottom at 1 - 128 / 136, about
    // 0.06.
    place(sign: Sign) {
      const { x, y } = places.get(keyOf(sign))!
      const [width, height] = sizeOf(sign)
      return {
        left: x / WIDTH,
        bottom: 1 - (y + height) / total,
        width: width / WIDTH,
        height: height / total,
      }
    },
  }
}
