import { cmsThemePresets, type ThemeKey } from '../tiles/themes.ts'

/** From 0 to 1 */
function saturationAndLightness(color: string) {
  const channels = [1, 3, 5].map((start) => parseInt(color.slice(start, start + 2), 16) / 255)
  const [most, least] = [Math.max(...channels), Math.min(...channels)]
  const lightness = (most + least) / 2
  const saturation = most === least ? 0 : (most - least) / (1 - Math.abs(2 * lightness - 1))
  return { saturation, lightness }
}

function byHue(hue: number): ThemeKey {
  if (hue >= 45 && hue < 165) return 'mint'
  if (hue >= 165 && hue < 255) return 'ocean'
  if (hue >= 255 && hue < 315) return 'violet'
  return hue >= 25 && hue < 45 ? 'sunset' : 'rose'
}

/** Grey and dark pictures have themes of their own. */
function byShade(hue: number, color: string): ThemeKey | undefined {
  const { saturation, lightness } = saturationAndLightness(color)
  if (saturation < 0.25) return 'slate'
  if (hue >= 205 && hue < 255 && lightness < 0.4 && saturation >= 0.3) return 'navy'
  if ((hue >= 315 || hue < 25) && lightness < 0.42 && saturation >= 0.32) return 'zhusha'
  if (hue >= 150 && hue < 210 && lightness < 0.42 && saturation < 0.72) return 'qingdai'
}

/** The theme that suits a picture's main colour: its hue in degrees, and a sample such as "#1E3A8A". */
export function matchThemePreset(hue = 200, sampleColor = '') {
  const shade = /^#[\da-f]{6}$/i.test(sampleColor) ? byShade(hue, sampleColor) : undefined
  const key = shade ?? byHue(hue)
  return cmsThemePresets.find((preset) => preset.key === key)!
}
