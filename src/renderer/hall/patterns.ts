/*
 * Paints the textures of carpet, runner, walls and table skirts, and the soft spots for shadow and
 * glow, each on a canvas of its own. Colours come mostly from the theme. A painter works from the
 * ground up, with later fills lying over earlier ones, so the order of the calls is part of the
 * picture. `paintPatterns` finds the painter for a pattern by its name.
 */
import { painted, withStops, type Brush } from './canvas.ts'
import type { Pattern } from './parts.ts'
import type { SeatTheme } from './theme.ts'

type Box = [x: number, y: number, width: number, height: number]

const fill = (brush: Brush, color: string | CanvasGradient, ...boxes: Box[]) => {
  brush.fillStyle = color
  for (const box of boxes) brush.fillRect(...box)
}
/**
 * Steps from `start` up to, but not including, `end`: `every(24, 256, 8)` gives 11 values, 8 to
 * 248.
 */
const every = (step: number, end: number, start = 0) =>
  Array.from({ length: Math.ceil((end - start) / step) }, (_, index) => start + index * step)

/**
 * Fills with whatever `fillStyle` was set last and outlines with `strokeStyle`, so the caller sets
 * both first. A reach of 118 puts the corners at 10 and 246.
 */
function diamond(brush: Brush, reach: number, width: number) {
  brush.lineWidth = width
  brush.beginPath()
  brush.moveTo(128, 128 - reach)
  brush.lineTo(128 + reach, 128)
  brush.lineTo(128, 128 + reach)
  brush.lineTo(128 - reach, 128)
  brush.closePath()
  brush.fill()
  brush.stroke()
}

const carpet = (theme: SeatTheme) =>
  painted(256, 256, (brush) => {
    fill(brush, theme.carpetBase, [0, 0, 256, 256])
    fill(
      brush,
      theme.carpetAccent,
      ...every(8, 256).flatMap((offset): Box[] => [
        [0, offset, 256, 1],
        [offset, 0, 1, 256],
      ]),
    )
    brush.strokeStyle = theme.carpetPattern
    // Both diamonds are filled with `carpetAccent`, left over from the grid, and so cover the
    // lines inside them.
    diamond(brush, 118, 2)
    diamond(brush, 86, 1)
    brush.fillStyle = theme.carpetPattern
    brush.beginPath()
    brush.arc(128, 128, 5, 0, 2 * Math.PI)
    brush.fill()
  })

const runner = (theme: SeatTheme, color: string) =>
  painted(256, 256, (brush) => {
    fill(brush, theme.aisleRed, [0, 0, 256, 256])
    // A canvas ignores a colour it can't read and keeps the one before, so a bad `color` leaves
    // `aisleRed` standing.
    fill(brush, color || theme.aisleRed, [0, 0, 256, 256])
    const sheen = withStops(brush.createLinearGradient(0, 0, 256, 0), [
      [0, 'rgba(0, 0, 0, 0.28)'],
      [0.18, 'rgba(255, 255, 255, 0.06)'],
      [0.5, 'rgba(255, 230, 170, 0.08)'],
      [0.82, 'rgba(255, 255, 255, 0.06)'],
      [1, 'rgba(0, 0, 0, 0.28)'],
    ])
    fill(brush, sheen, [0, 0, 256, 256])
    // Mirrored about the middle at 128: the stripe from 10 to 18 has its twin from 238 to 246.
    fill(brush, theme.aisleBorder, [10, 0, 8, 256], [24, 0, 3, 256], [238, 0, 8, 256], [229, 0, 3, 256])
    fill(brush, 'rgba(0, 0, 0, 0.08)', ...every(6, 256).map((y): Box => [30, y, 196, 1]))
  })

const wall = (theme: SeatTheme) =>
  painted(256, 256, (brush) => {
    const slats = every(24, 256, 8)
    fill(brush, theme.wallBase, [0, 0, 256, 256])
    // The last slat starts at 248 and is cut off at the canvas edge after 8 of its 12 px.
    fill(brush, theme.wallSlat, [0, 212, 256, 44], ...slats.map((x): Box => [x, 18, 12, 194]))
    fill(brush, 'rgba(255, 232, 178, 0.08)', ...slats.map((x): Box => [x, 18, 2, 194]))
    fill(brush, theme.aisleBorder, [0, 14, 256, 4], [0, 210, 256, 3])
    // The two digits added are the opacity, 66 being 0.4 and 1f about 0.12, so `wallCoveHex` must
    // have the form #rrggbb.
    const coveLight = withStops(brush.createLinearGradient(0, 0, 0, 150), [
      [0, `${theme.wallCoveHex}66`],
      [0.4, `${theme.wallCoveHex}1f`],
      [1, `${theme.wallCoveHex}00`],
    ])
    fill(brush, coveLight, [0, 0, 256, 150])
  })

const skirt = (cloth: string, pleat: string, hem: string) =>
  painted(256, 128, (brush) => {
    fill(brush, cloth, [0, 0, 256, 128])
    for (const x of every(16, 256)) {
      // Clear at both ends, so that neighbouring folds meet without a seam; 16 folds of 16 px fill
      // the width exactly.
      const fold = withStops(brush.createLinearGradient(x, 0, x + 16, 0), [
        [0, 'rgba(0, 0, 0, 0)'],
        [0.45, pleat],
        [1, 'rgba(0, 0, 0, 0)'],
      ])
      fill(brush, fold, [x, 0, 16, 128])
    }
    fill(brush, hem, [0, 114, 256, 6])
  })

/**
 * `carpetColor` matters to the runner alone. The `Record` type demands a painter for each new
 * `Pattern`.
 */
export const paintPatterns: Record<Pattern, (theme: SeatTheme, carpetColor: string) => HTMLCanvasElement> = {
  carpet,
  runner,
  wall,
  skirt: (theme) => skirt('#f7f5f0', theme.tablePleatColor, '#cbd5e1'),
  vipSkirt: (theme) => skirt('#fff9ee', theme.tablePleatVipColor, '#d4af37'),
}

/** The soft shadow under furniture. */
export const paintShadow = () =>
  painted(128, 128, (brush) => {
    // Ends at 62, short of the edge at 64, so the square of the canvas doesn't show.
    const fading = withStops(brush.createRadialGradient(64, 64, 6, 64, 64, 62), [
      [0, 'rgba(0, 0, 0, 0.42)'],
      [0.55, 'rgba(0, 0, 0, 0.18)'],
      [1, 'rgba(0, 0, 0, 0)'],
    ])
    fill(brush, fading, [0, 0, 128, 128])
  })

export const paintGlow = () =>
  painted(64, 64, (brush) => {
    // Opaque greys down to black: here brightness fades, not opacity as in the shadow.
    const fading = withStops(brush.createRadialGradient(32, 32, 0, 32, 32, 32), [
      [0, '#808080'],
      [0.4, '#383838'],
      [0.7, '#101010'],
      [1, '#000000'],
    ])
    fill(brush, fading, [0, 0, 64, 64])
  })
