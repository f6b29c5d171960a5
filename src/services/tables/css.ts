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
