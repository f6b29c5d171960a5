export type Brush = CanvasRenderingContext2D

/** A canvas, painted once. */
export function painted(width: number, height: number, paint: (brush: Brush) => void): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  paint(canvas.getContext('2d')!)
  return canvas
}

type Stops = [offset: number, color: string][]

export function withStops(gradient: CanvasGradient, stops: Stops): CanvasGradient {
  for (const [offset, color] of stops) gradient.addColorStop(offset, color)
  return gradient
}

/** Centred on a point, and squeezed where it would be wider than `most`. */
export function write(brush: Brush, text: string, x: number, y: number, size: number, most?: number) {
  brush.font = `bold ${size}px "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif`
  brush.textAlign = 'center'
  brush.textBaseline = 'middle'
  brush.fillText(text, x, y, most)
}
