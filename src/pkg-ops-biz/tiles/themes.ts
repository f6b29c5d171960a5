/*
 * Defines the colour themes of a microsite and works out which one a site wears. `tones` keeps
 * each theme as a name and one string of colours, which `cmsThemePresets` unfolds into named
 * fields at load time, with the first gradient of the same key as its swatch. `templateIdOf` and
 * `themeKeyOf` read a site's record and fall back to defaults where it says nothing.
 */
import { recordOf, textOf } from '@/services/format/record.ts'

/** Colours that a microsite can wear as a whole. The attendee site reads `theme` as it stands here. */
const tones = {
  ocean: ['湖蓝·晴空', '#f2f8ff #2563a9 #4f8ed8 #1d4f86 #6483a5 #ffffff #edf6ff'],
  rose: ['玫红·流霞', '#fcf5f6 #bd3b4d #cc6674 #972f3e #a37787 #ffffff #faf1f3'],
  violet: ['蓝紫·星河', '#f7f6fc #5a50c7 #7e77d3 #48409f #7e80b5 #ffffff #f3f3fb'],
  mint: ['青绿·海风', '#f3f9f9 #138e84 #47a79f #0f726a #62979c #ffffff #eef7f6'],
  navy: ['藏蓝·鎏金', '#f3f5f6 #183153 #4b5e79 #132742 #647389 #ffffff #eff1f3'],
  zhusha: ['朱砂·雅红', '#f9f5f5 #8c3036 #a55e62 #70262b #91737e #ffffff #f7f1f1'],
  qingdai: ['国风·青黛', '#f3f6f6 #174b50 #4a7377 #123c40 #647e88 #ffffff #eff2f3'],
  sunset: ['橙金·暖阳', '#fcf7f4 #bc5a20 #cb7e51 #96481a #a38476 #ffffff #faf3ef'],
  crimson: ['盛典·中国红', '#fbf4f4 #b8262c #c8565a #931e23 #a1707a #ffffff #faf0f0'],
  slate: ['素白·银灰', '#f5f5f6 #344054 #616a7a #2a3343 #707989 #ffffff #f1f2f3'],
  graphite: ['科技·石墨深蓝', '#0b0f17 #4c8dff #7aabff #2b62c9 #6a7d99 #141b26 #101622'],
} satisfies Record<string, [name: string, colors: string]>

/**
 * Derived from `tones`, so a theme added there without its gradients below fails the type check.
 */
export type ThemeKey = keyof typeof tones

/** Tiles of template 1 take these in turn. */
export const themeGradientSets: Record<ThemeKey, string[]> = {
  ocean: gradients('#0736b8 #1f75e9', '#0a43b8 #168fdc', '#0b4ec4 #21a7e8'),
  rose: gradients('#8d2634 #ca4b4c', '#952832 #ce6057', '#9d2a2f #d17563'),
  violet: gradients('#352c9d #7e67d1', '#3e2ea5 #9073d5', '#4730ad #a17fd8'),
  mint: gradients('#096b63 #139da5', '#0a7471 #149db3', '#0b7b7d #169bc1'),
  navy: gradients('#142e52 #274691', '#16305a #2a429d', '#183062 #2d3da9'),
  zhusha: gradients('#681f24 #9f3b33', '#702223 #ab4937', '#782724 #b6583b'),
  qingdai: gradients('#144d52 #277991', '#16515a #2a7a9d', '#185462 #2d79a9'),
  sunset: gradients('#8d3f11 #d67c20', '#964a13 #df9327', '#9f5514 #e1a834'),
  crimson: gradients('#8a161b #d23727', '#931918 #d94d2f', '#9b2119 #db653c'),
  slate: gradients('#263040 #455072', '#2a3347 #4b537c', '#2d364d #515585'),
  graphite: gradients('#111a28 #1f3760', '#0b121e #172a4d', '#162438 #2b4d82'),
}
/**
 * Must stay a function declaration: `themeGradientSets` above calls it while the module loads,
 * which works only because declarations are hoisted. Each pair holds exactly one space, the only
 * one replaced: `#0736b8 #1f75e9` becomes `linear-gradient(145deg, #0736b8, #1f75e9)`.
 */
function gradients(...pairs: string[]) {
  return pairs.map((pair) => `linear-gradient(145deg, ${pair.replace(' ', ', ')})`)
}

export const cmsThemePresets = (Object.entries(tones) as [ThemeKey, string[]][]).map(
  ([key, [name = '', colors = '']]) => {
    // Colours are taken by position, so each string in `tones` needs all seven in this order. For
    // `ocean`, `pageColor` is `#f2f8ff`, `primaryColor` is `#2563a9` and `cardEnd` is `#edf6ff`.
    const [pageColor, primaryColor, primaryLight, primaryDark, secondaryColor, cardStart, cardEnd] =
      colors.split(' ')
    return {
      key,
      name,
      swatch: themeGradientSets[key][0]!,
      theme: {
        presetKey: key,
        presetName: name,
        iconSetKey: key,
        pageColor,
        primaryColor,
        primaryLight,
        primaryDark,
        secondaryColor,
        cardStart,
        cardEnd,
      },
    }
  },
)
export type ThemePreset = (typeof cmsThemePresets)[number]

/** What a microsite looks like, as the conference's record says it. */
interface SiteLook {
  templateId?: unknown
  /** A JSON text, or the record itself */
  cmsThemeJson?: unknown
}

/**
 * A record without a template counts as template 1, so with no chosen theme `themeKeyOf` gives it
 * `ocean`.
 */
export const templateIdOf = ({ templateId }: SiteLook) => textOf(templateId) || '1'

/** The chosen theme, else the one that the template wears by itself. */
export const themeKeyOf = (site: SiteLook) =>
  textOf(recordOf(site.cmsThemeJson).presetKey) ||
  (['1', '11'].includes(templateIdOf(site)) ? 'ocean' : 'rose')
