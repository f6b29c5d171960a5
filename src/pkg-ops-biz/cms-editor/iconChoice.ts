import {
  demoIconThemes,
  duotoneIconLibrary,
  lineIconLibrary,
  resolveTileIconUrl,
  tileIconStyles,
  type TileIcon,
  type TileIconStyle,
} from '@/services/tables/tileIcons.ts'
import { normalizeTileModel } from '@/services/tables/tileModules.ts'
import { detectIconStyle } from '@/services/tables/tiles.ts'
import type { TileForm } from './tileDraft.ts'

/**
 * The icons that go with a microsite's template. Some come in several sets, colours or styles: one is shown at a time,
 * and a tile's icon changes along with it.
 */
const demoIcon = /(cms-demo-)(\w+)(-icon-\w+\.png)/i

export function iconSetsOf(icons: readonly TileIcon[]) {
  if (icons.some(({ url }) => demoIcon.test(url)))
    return {
      label: '微立体色系',
      sets: demoIconThemes.map(({ key, name, dot }) => ({ value: key, label: name, dot })),
    }
  if (icons.some(({ url }) => url.includes('cms-template-11-icon-'))) return { label: '模板11矢量', sets: [] }
  return {
    label: '',
    sets: tileIconStyles.map(({ key, label }) => ({ value: key as string, label, dot: '' })),
  }
}

/** The set that an icon belongs to; "" if to none. */
export const setOfIcon = (url: string) => demoIcon.exec(url)?.[2] ?? detectIconStyle(url)

const inTheme = (url: string, theme: string) => url.replace(demoIcon, `$1${theme}$3`)
const isStyle = (set: string): set is TileIconStyle => tileIconStyles.some(({ key }) => key === set)

export function iconsOfSet(icons: readonly TileIcon[], set: string): readonly TileIcon[] {
  if (isStyle(set)) return set === 'classic' ? lineIconLibrary : duotoneIconLibrary
  return icons.map((icon) => ({ ...icon, url: inTheme(icon.url, set) }))
}

/** The tile's icon goes along into another set; one that belongs to none stays. */
export function chooseIconSet(form: TileForm, set: string) {
  form.iconSet = set
  if (!isStyle(set)) form.mobileIcon = inTheme(form.mobileIcon, set)
  else if (detectIconStyle(form.mobileIcon)) form.mobileIcon = resolveTileIconUrl(form.mobileIcon, set, form)
}

/** A new tile also takes what the icon stands for, unless somebody has begun to say what it does. */
export function pickIcon(form: TileForm, icon: TileIcon) {
  form.mobileIcon = icon.url
  if (!form.title.trim()) form.title = icon.name
  if (!form.id && form.kind === 'model' && !form.model) form.model = normalizeTileModel(icon.model)
}
