/*
 * Paints the stage's screen at a fixed size of 1280 by 420, with coordinates written out for that
 * size and 640 as the middle across. Gradients come first, then lines and sparks, then title,
 * ornament and subtitle, since each layer covers the one before. A picture can later cover the
 * same canvas entirely.
 */
import { painted, withStops, write, type Brush } from './canvas.ts'
import type { Hall } from './hall.ts'
import type { SeatTheme } from './theme.ts'

const WIDTH = 1280
const HEIGHT = 420
/**
 * Left open at the end: whoever uses it appends the opacity and the closing bracket, as in
 * `${GOLD}0.5)`.
 */
const GOLD = 'rgba(246, 210, 122, '

/** The screen on the stage, with the names of conference and hall. */
export const paintScreen = ({ title, subtitle }: Hall, theme: SeatTheme) =>
  painted(WIDTH, HEIGHT, (brush) => {
    ground(brush, theme)
    frame(brush)

    brush.fillStyle = theme.ledTitleColor
    brush.shadowColor = 'rgba(0, 0, 0, 0.45)'
    brush.shadowBlur = 12
    // At most 28 characters are drawn, but the size goes by the full length: up to 15 get 56, 16
    // to 22 get 48, longer ones 40.
    write(brush, title.slice(0, 28), 640, 178, title.length > 22 ? 40 : title.length > 15 ? 48 : 56, 1160)
    // Otherwise the shadow would also fall on the bars, the diamond and the subtitle.
    brush.shadowBlur = 0

    brush.fillStyle = `${GOLD}0.5)`
    brush.fillRect(430, 241, 190, 2)
    brush.fillRect(660, 241, 190, 2)
    brush.fillStyle = theme.ledAccent
    // With the origin moved to the gap between the bars, the square turns about its own middle
    // into a diamond. The reset below is needed before the subtitle, which is placed from the
    // corner again.
    brush.translate(640, 242)
    brush.rotate(Math.PI / 4)
    brush.fillRect(-6, -6, 12, 12)
    brush.resetTransform()
    brush.fillStyle = theme.ledSubColor
    write(brush, subtitle.slice(0, 34), 640, 298, 30, 1100)
  })

function ground(brush: Brush, theme: SeatTheme) {
  brush.fillStyle = withStops(brush.createLinearGradient(0, 0, WIDTH, HEIGHT), [
    [0, theme.ledGradStart],
    [0.5, theme.ledGradMid],
    [1, theme.ledGradEnd],
  ])
  brush.fillRect(0, 0, WIDTH, HEIGHT)
  brush.fillStyle = withStops(brush.createRadialGradient(640, 210, 20, 640, 210, 560), [
    [0, `${GOLD}0.24)`],
    [0.5, 'rgba(56, 189, 248, 0.08)'],
    [1, 'rgba(0, 0, 0, 0)'],
  ])
  brush.fillRect(0, 0, WIDTH, HEIGHT)
}

const sparks = [
  [130, 86, 4],
  [220, 130, 2.5],
  [1150, 92, 4],
  [1050, 145, 2.5],
  [175, 325, 3],
  [1105, 320, 3],
  [340, 74, 2],
  [940, 78, 2],
] as const

function frame(brush: Brush) {
  const line = (width: number, strength: number, draw: () => void) => {
    brush.lineWidth = width
    brush.strokeStyle = `${GOLD}${strength})`
    brush.beginPath()
    draw()
    brush.stroke()
  }
  // The centre lies below the board, so only the cap of the circle shows, its top at 660 - 520 =
  // 140. The next arc mirrors it from above.
  line(2, 0.22, () => brush.arc(640, 660, 520, 1.15 * Math.PI, 1.85 * Math.PI))
  line(2, 0.22, () => brush.arc(640, -240, 520, 0.15 * Math.PI, 0.85 * Math.PI))
  line(4, 0.72, () => brush.rect(22, 22, 1236, 376))
  line(1.5, 0.26, () => brush.rect(34, 34, 1212, 352))
  brush.fillStyle = `${GOLD}0.85)`
  brush.fillRect(540, 72, 200, 3)
  brush.fillStyle = 'rgba(254, 240, 138, 0.65)'
  for (const [x, y, radius] of sparks) {
    brush.beginPath()
    brush.arc(x, y, radius, 0, 2 * Math.PI)
    brush.fill()
  }
}

/** A picture in place of the names: all of it, in the middle. */
export function showPicture(canvas: HTMLCanvasElement, picture: HTMLImageElement) {
  const brush = canvas.getContext('2d')!
  // The smaller ratio keeps the whole picture inside: 1000 by 840 gives min(1.28, 0.5), hence 500
  // by 420 with 390 px of black on either side.
  const scale = Math.min(WIDTH / picture.width, HEIGHT / picture.height)
  const [width, height] = [picture.width * scale, picture.height * scale]
  brush.fillStyle = '#000'
  brush.fillRect(0, 0, WIDTH, HEIGHT)
  brush.drawImage(picture, (WIDTH - width) / 2, (HEIGHT - height) / 2, width, height)
}
