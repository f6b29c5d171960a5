/*
 * Offers gradients and plain colours for tiles, and reads a stored gradient back. `partsOf` splits
 * it into direction and colours, from which `opaqueOf` rebuilds it in hex for `swatchOf` to look
 * up.
 */
import { cssColorAlpha, cssColorToHex, splitTopLevelCommas } from '@/services/tables/css.ts'

/**
 * `swatchOf` compares whole texts, so spacing and letter case here must match what `opaqueOf`
 * writes.
 */
const across = (from: string, to: string) => `linear-gradient(to right, ${from}, ${to})`

export const tileGradients = [
  across('#F06292', '#C2185B'),
  across('#7C4DFF', '#9F7AEA'),
  across('#42A5F5', '#1E88E5'),
  across('#26C6DA', '#00ACC1'),
  across('#66BB6A', '#43A047'),
  across('#FFCA28', '#FFB300'),
  across('#FF7043', '#F4511E'),
  across('#EC407A', '#D81B60'),
  across('#AB47BC', '#8E24AA'),
  across('#5C6BC0', '#3949AB'),
]

export const tileColorPresets = [
  '#2563EB',
  '#0EA5E9',
  '#059669',
  '#D97706',
  '#DC2626',
  '#7C3AED',
  '#DB2777',
  '#1E3A8A',
  '#0F766E',
  '#334155',
]

const partsOf = (gradient: string) =>
  splitTopLevelCommas(/linear-gradient\((.*)\)/is.exec(gradient)?.[1] ?? '')

/** What a gradient was before it was made transparent. */
export function opaqueOf(gradient: string) {
  const parts = partsOf(gradient).map(cssColorToHex)
  // Text that isn't a linear gradient has no parts and comes back unchanged, as `#fff` does.
  return parts.length ? `linear-gradient(${parts.join(', ')})` : gradient
}

/** The swatch that a gradient was made from, however transparent it is. */
export const swatchOf = (gradient: string) => tileGradients.find((swatch) => swatch === opaqueOf(gradient))

/**
 * Part 0 is the direction, so the first colour speaks for the whole gradient.
 */
export const opacityOf = (gradient: string) => cssColorAlpha(partsOf(gradient)[1])
