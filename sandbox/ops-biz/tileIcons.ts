/*
 * Draws the icons of microsite tiles as SVG on request, so no image files are kept. The requested
 * path is matched against three naming patterns that yield a set and a name; the tables then turn
 * these into an icon and a stroke colour. A path that leads to no icon is refused with 404. The
 * reply is SVG even where the name ends in .png.
 */
import { icons, type IconName } from '../../src/services/icons.ts'
import { FileReply, on, Refusal } from '../core.ts'

/** The icons of microsite tiles, as an object storage holds them. One that no set has is missing here, too. */
export const TILE_ICONS = '/wx/tile-icons'

/**
 * From the name within a file name to the icon that is drawn. Several names may share one icon,
 * and the type lets only existing icons in.
 */
type Drawn = Record<string, IconName>

const white: Drawn = {
  welcome: 'mic',
  intro: 'info',
  organization: 'building',
  invitation: 'mail',
  announcement: 'alert',
  notice: 'clipboard',
  apply: 'edit',
  sign: 'scan',
  mine: 'tab-mine',
  schedule: 'calendar',
  topics: 'layers',
  experts: 'users',
  expert_confirm: 'check',
  paper: 'file',
  poster: 'image',
  live: 'play',
  photo: 'camera',
  exam: 'list',
  hotel: 'building',
  venue: 'store',
  traffic: 'pin',
  pickup: 'car',
  seat: 'seat',
  dining: 'utensils',
  merchant: 'shopping-bag',
  credit: 'award',
  certificate: 'shield',
  invoice: 'receipt',
  download: 'download',
  contact: 'phone',
}
const template11: Drawn = {
  introduction: 'info',
  organization: 'building',
  speakers: 'users',
  calendar: 'calendar',
  registration: 'edit',
  notice: 'clipboard',
  contact: 'phone',
  documents: 'folder',
  hotel: 'building',
  transport: 'car',
  navigation: 'pin',
  dining: 'utensils',
  profile: 'tab-mine',
  invoice: 'receipt',
  'check-in': 'scan',
  paper: 'file',
  presentation: 'monitor',
  live: 'play',
  photos: 'camera',
  welcome: 'mic',
  invitation: 'mail',
  partners: 'store',
  roster: 'list',
  download: 'download',
  questionnaire: 'clipboard',
  telephone: 'phone',
}
const coloured: Drawn = {
  welcome: 'mic',
  intro: 'info',
  organization: 'building',
  notice: 'clipboard',
  registration: 'edit',
  signin: 'scan',
  profile: 'tab-mine',
  agenda: 'calendar',
  experts: 'users',
  expert_confirm: 'check',
  paper: 'file',
  poster: 'image',
  live: 'play',
  photo: 'camera',
  exam: 'list',
  liaison: 'building',
  hotel: 'store',
  traffic: 'pin',
  pickup: 'car',
  seat: 'seat',
  dining: 'utensils',
  merchant: 'shopping-bag',
  attendance: 'award',
  certificate: 'shield',
  invoice: 'receipt',
  task: 'download',
  download: 'phone',
}
/**
 * The key is the colour word in the file name. Being listed here also decides that the name is
 * looked up in coloured rather than in white.
 */
const colors: Record<string, string> = {
  rose: '#bd3b4d',
  ocean: '#2b6cb0',
  violet: '#5c4ad8',
  mint: '#139b8e',
  sunset: '#d96b27',
  qingdai: '#2b615d',
  navy: '#1f4473',
  zhusha: '#9e2830',
  slate: '#475569',
}

/**
 * "cms-demo-ocean-icon-hotel.png" in its folder gives the set "ocean" and the name "hotel", so the
 * icon "store" in #2b6cb0. "cms-white-line-hotel.png" gives "line" and "hotel", so "building" in
 * white.
 */
function drawingOf(file: string): [drawing?: IconName, color?: string] {
  // Each pattern captures the set first and the name second, which the shared destructuring relies
  // on. The second allows hyphens in names, since template11 has "check-in".
  const [, set, name = ''] =
    /^20261108\/cms-white-(duotone|line)-(\w+)\.png$/.exec(file) ??
    /^20261009\/cms-template-(11)-icon-([\w-]+)-v1\.svg$/.exec(file) ??
    /^20260901\/cms-demo-([a-z]+)-icon-(\w+)\.png$/.exec(file) ??
    []
  if (!set) return []
  if (set === '11') return [template11[name], '#fff']
  // "duotone" and "line" aren't colours, so both take the white table and differ only in the disc
  // that the route adds.
  return set in colors ? [coloured[name], colors[set]] : [white[name], '#fff']
}

on(
  'GET /tile-icons/:folder/:file',
  (_call, folder, file) => {
    const [drawing, color] = drawingOf(`${folder}/${file}`)
    // Also covers a known set with an unknown name, where the lookup gives undefined.
    if (!drawing) throw new Refusal('图标不存在', 404)
    // Comes before the icon in the markup, since SVG paints later elements on top.
    const shadow = file?.includes('duotone') ? '<circle cx="14" cy="14" r="8" fill="#fff" opacity=".3"/>' : ''
    // The view box runs from -1 to 25, which leaves a margin of one unit around a 24-unit drawing,
    // so that round line ends at its edge aren't cut off.
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="-1 -1 26 26" fill="none" stroke="${color}" stroke-width="1.7" stroke-linecap="round" stroke-linejoin="round">${shadow}${icons[drawing]}</svg>`
    return new FileReply(file!, svg, 'image/svg+xml')
  },
  { open: true },
)
