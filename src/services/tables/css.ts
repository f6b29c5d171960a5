import { clamp } from '../format/number.ts'
/** Splits arguments such as "145deg, rgba(0, 0, 0, 0.5), #fff": commas in parentheses don't count. */
export function splitTopLevelCommas(text: string): string[] {
  const parts = ['']
  let depth = 0
  for (const char of text) {
    if (char === '(') depth++
    if (char === ')') depth--
    if (char === ',' && depth === 0) parts.push('')
    else parts[parts.length - 1] += char
  }
  const trimmed = parts.map((part) => part.trim())
  return trimmed.at(-1) ? trimmed : trimmed.slice(0, -1)
}

/** "#RRGGBB"; colour names stay as they are. */
export function cssColorToHex(text?: string | null): string {
  const color = (text ?? '').trim()
  if (color.startsWith('#')) return color.toUpperCase()
  const channels = /rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)/i.exec(color)?.slice(1)
  if (!channels) return color
  return `#${channels.map((channel) => Number(channel).toString(16).padStart(2, '0')).join('')}`.toUpperCase()
}

export function cssColorAlpha(text?: string | null): number {
  const alpha = parseFloat(/rgba\((?:[^,)]*,){3}([^,)]*)\)/i.exec(text ?? '')?.[1] ?? '')
  return Number.isNaN(alpha) ? 1 : alpha
}

/** The gradient with all its colours as transparent as `opacity` says, to one decimal; 1 leaves it as it is. */
export function applyGradientOpacity(gradient: string, opacity: number): string {
  const alpha = clamp(Math.round(opacity * 10) / 10, 0, 1)
  const [direction, ...stops] = splitTopLevelCommas(/linear-gradient\((.*)\)/is.exec(gradient)?.[1] ?? '')
  if (alpha === 1 || stops.length < 2) return gradient
  const faded = stops.map((stop) => {
    const hex = cssColorToHex(stop)
    const channels = [1, 3, 5].map((start) => parseInt(hex.slice(start, start + 2), 16))
    return hex.startsWith('#') ? `rgba(${channels.join(', ')}, ${alpha})` : stop
  })
  return `linear-gradient(${[direction, ...faded].join(', ')})`
}
