/*
 * Keeps two things for each conference: the tiles of its microsite, and a loose record of how the
 * site looks. Tiles form one flat list in which `activityId` names the conference and `pid` the
 * parent tile, with '0' for the top level. `keep` is given that list under /cms/cms, along with
 * two routes of its own. The site's record is reached through `siteOf`, and the update routes
 * merge their fields into it through `change`. The rest serves page templates, short links and the
 * main colour of a picture.
 */
import { on, records, Refusal, type Call } from '../core.ts'
import { pathOfFile, storedAt } from '../media/files.ts'
import { keep } from '../keep.ts'
import { pictureOf } from '../stage-academic/experts.ts'
import { TILE_ICONS } from './tileIcons.ts'

/** The microsites: the tiles that attendees open, and how the site looks. */
interface Tile {
  id: number
  activityId: string
  pid: string
  title: string
  url: string
  model: string
  content: string
  gradient: string
  color: string
  paixu: number
  [field: string]: unknown
}

const [ANNUAL, COURSE, AUTUMN] = ['1001', '1002', '1004']

/**
 * `model` is JSON kept as text. The backslash stops `${activityId}` from being filled in here, so
 * the placeholder itself reaches whoever reads the tile.
 */
const opens = (route: string) => ({ model: `{"name": "${route}","query": {"id": "\${activityId}"}}` })
const gradient = (from: string, to: string) => ({
  gradient: `linear-gradient(135deg, ${from} 0%, ${to} 100%)`,
})

const intro = `<p style="font-size: 20px; line-height: 1.8"><strong>春季心血管年会</strong></p>
<p style="text-indent: 2em; line-height: 1.8">本届年会以<span style="color: #b91c1c; font-size: 18px">规范与创新</span>为主题，设主会场、影像与护理三个会场。</p>
<p style="padding-left: 2em">主办：云杉医学会</p>`
const traffic = `<p>云杉会议中心位于会展路 1 号。</p>
<table style="width: 100%"><tbody><tr><th>出发地</th><th>乘车</th><th>用时</th></tr><tr><td>云杉南站</td><td>地铁 2 号线</td><td>25 分钟</td></tr><tr><td>临江机场</td><td>机场大巴 3 线</td><td>50 分钟</td></tr></tbody></table>`

const contacts = [
  { label: '接送机', name: '马师傅', phone: '13500000021', remark: '' },
  { label: '会务组', name: '程亦可', phone: '0570-8800100', remark: '' },
]

/**
 * Spread first into new tiles, so that fields nobody sets are present and empty. The `pid` of '0'
 * puts a tile on the top level unless it says otherwise.
 */
const blank = {
  pid: '0',
  titleEn: '',
  url: '',
  model: '',
  content: '',
  mobileContent: '',
  contentEn: '',
  mobileContentEn: '',
  color: '',
  gradient: '',
  longitude: '',
  latitude: '',
  mapImage: '',
  phoneConfig: '',
  animate: '',
  showScheduleSearch: 0,
}
/**
 * The place in the order follows from the last two digits of the id: 9003 gets 30. The gaps of ten
 * leave room between tiles, and `rest` may override the place.
 */
const tile = (id: number, activityId: string, title: string, icon: string, rest: Partial<Tile>): Tile => ({
  ...blank,
  id,
  activityId,
  title,
  mobileIcon: `${TILE_ICONS}/${icon}.png`,
  paixu: (id % 100) * 10,
  ...rest,
})

const tiles = records<Tile[]>(() => {
  // Ids begin at 9000 here and at 9100 for the course. Tiles 9011 and 9012 name 9008 as their
  // parent, so `mainTilesOf` leaves them out; they set `paixu` to 10 and 20 themselves, where
  // their ids would have given 110 and 120.
  const annual = (n: number, title: string, icon: string, rest: Partial<Tile>) =>
    tile(9000 + n, ANNUAL, title, `20261108/cms-white-duotone-${icon}`, rest)
  const course = (n: number, title: string, icon: string, rest: Partial<Tile>) =>
    tile(9100 + n, COURSE, title, `20260901/cms-demo-zhusha-icon-${icon}`, rest)
  // The tile with this poster is the one `agendaPosters` finds in the seed: its title contains 日程
  // and its url ends in .svg. The tile 会议议程 has a fitting title too, but its url is empty.
  const poster = `<div class="cms-poster-direct-view"><img src="${pathOfFile('春季心血管年会-日程长图.svg')}" style="width:100%"></div>`
  const fading = gradient('rgba(30, 136, 229, 1)', 'rgba(66, 165, 245, 0.4)')
  return [
    annual(1, '会议简介', 'intro', { content: intro, ...fading }),
    annual(2, '会议议程', 'schedule', {
      ...opens('schedulesIndexModern'),
      ...gradient('#00ACC1', '#26C6DA'),
    }),
    annual(3, '参会报名', 'apply', { ...opens('applyIndex'), ...gradient('#7C4DFF', '#9F7AEA') }),
    annual(4, '日程长图', 'poster', {
      url: pathOfFile('春季心血管年会-日程长图.svg'),
      content: poster,
      mobileContent: poster,
      ...gradient('#43A047', '#66BB6A'),
    }),
    annual(5, '会议通知', 'announcement', {
      url: pathOfFile('春季心血管年会-会议通知.pdf'),
      ...gradient('#FB8C00', '#FFB300'),
    }),
    annual(6, '合作官网', 'merchant', { url: 'https://yunshan.example', ...gradient('#E53935', '#FF7043') }),
    annual(7, '联系我们', 'contact', { url: 'tel:0571-88886666', ...gradient('#00897B', '#26A69A') }),
    annual(8, '交通与住宿', 'traffic', {
      titleEn: 'Getting here',
      content: traffic,
      longitude: '118.926000',
      latitude: '32.071000',
      mapImage: pictureOf('会场位置图'),
      animate: 'animate-fadeInUp',
      phoneConfig: JSON.stringify({ enabled: true, title: '交通咨询', displayMode: 'both', items: contacts }),
      ...gradient('#3949AB', '#5C6BC0'),
    }),
    annual(11, '酒店预订', 'hotel', { pid: '9008', paixu: 10, ...opens('hotelIndex') }),
    annual(12, '接送服务', 'pickup', { pid: '9008', paixu: 20, ...opens('applyPickup') }),
    course(1, '培训介绍', 'intro', { content: '<p>面向基层医师的一日培训。</p>' }),
    course(2, '课程安排', 'agenda', opens('schedulesIndex')),
    course(3, '学员报名', 'registration', opens('applyIndex')),
    course(4, '酒店预订', 'liaison', opens('hotelIndex')),
  ]
})

/**
 * Ids are compared as text, so a tile whose `activityId` is held as a number is found as well.
 * Tiles below another tile are included.
 */
const tilesOf = (activityId = '') => tiles.value.filter((one) => String(one.activityId) === activityId)
export const mainTilesOf = (activityId: string) => tilesOf(activityId).filter(({ pid }) => pid === '0')

/** Those that a new site begins with */
export const addTiles = (activityId: string, made: Partial<Tile>[]) =>
  void tiles.value.push(
    ...made.map(({ title = '', mobileIcon, model, color }, n) => ({
      ...blank,
      id: Number(activityId) * 100 + n,
      activityId,
      title,
      mobileIcon,
      paixu: (n + 1) * 10,
      model: model ?? '',
      color: color ?? '',
    })),
  )

// `findByActivityId` answers with tiles of both levels, and `pid` tells the reader which belong
// beneath which.
keep(
  '/cms/cms',
  tiles,
  { one: 'cms' },
  {
    'GET /findByActivityId/:id': (_call, id) => ({ result: tilesOf(id) }),
    'POST /batchUpdateGradient': ({ body: { ids = [], gradient, color } }) => {
      // An empty or absent value is left out instead of written, so sending a colour alone keeps
      // the gradient that a tile already has.
      const colours = { ...(gradient && { gradient }), ...(color && { color }) }
      for (const one of tiles.value) if (ids.map(String).includes(String(one.id))) Object.assign(one, colours)
    },
  },
)

/** Long pictures of an agenda, for the AI to read */
export const agendaPosters = (activityId = '') =>
  tiles.value.filter(
    (one) => String(one.activityId) === activityId && /日程|议程/.test(one.title) && /\.svg$/.test(one.url),
  )

// ---------- The site as a whole: fields of the conference's record ----------

const sites = records<Record<string, Record<string, unknown>>>(() => ({
  [ANNUAL]: {
    templateId: '1',
    mobileBanner: ['春季心血管年会-主视觉.svg', '秋季年会-主视觉.svg'].map(pathOfFile).join(),
    pcBanner: pathOfFile('春季心血管年会-主视觉.svg'),
    logo: pathOfFile('logo-云杉医学会.svg'),
    merchantTemplate: 'new',
    nameEn: 'Spring Cardiology Congress',
    addressEn: 'Yunshan Convention Center',
    configActivityTypeId: 71,
    countdownTemplateId: 2,
    ad: pathOfFile('春季心血管年会-日程长图.svg'),
    adTime: 5,
    aiFloatConfig: '{"enabled":true,"position":"right"}',
    shareTitle: '春季心血管年会 · 邀您参会',
    shareDesc: '规范与创新：主会场、影像与护理三个会场同步开讲',
    shareUrl: pathOfFile('春季心血管年会-主视觉.svg'),
  },
  [COURSE]: {
    templateId: '72',
    pcTemplateId: 'minimal',
    hotelNeedApply: 2,
    configActivityTypeId: 72,
    background: pathOfFile('基层医师培训班-主视觉.svg'),
    cmsThemeJson: '{"presetKey":"zhusha","iconSetKey":"zhusha"}',
  },
  [AUTUMN]: { turnurl: 'https://yunshan.example/autumn' },
}))
/**
 * Hands out the stored record itself, not a copy, so `change` can write straight into it. A
 * conference without a record gets an empty one at the first request, even if that request only
 * reads.
 */
export const siteOf = (activityId = '') => (sites.value[activityId] ??= {})

/**
 * `id` picks the record and is not stored in it. The other fields are merged in, so whatever a
 * request leaves out keeps its value.
 */
const change = ({ id, ...fields }: Record<string, unknown>) => void Object.assign(siteOf(String(id)), fields)
on('POST /activity/activity/updateQuickConfig', ({ body }) => change(body))
on('POST /activity/activity/updateVisual', ({ body }) => change(body))
// The empty logo comes first and the query may override it. A request without a logo therefore
// removes the one that was set.
on('POST /activity/activity/updateLogo', ({ query }) => change({ logo: '', ...query }))
on('POST /activity/activity/updateTemplateId', ({ query }) => change(query))

/** The demo's pictures say themselves which colour they are drawn in. */
on('POST /activity/activity/analyzeTheme', ({ body }) => {
  // Looks in the file's text for the first colour written like `hsl(210 80% 40%)`, with whole
  // numbers and spaces between them. An unknown file turns into the text "undefined", which
  // doesn't match and so ends in the refusal below.
  const drawing = /hsl\((\d+) (\d+)% (\d+)%\)/.exec(String(storedAt(body.imageUrl)?.content))
  if (!drawing) throw new Refusal('未能识别图片的主色')
  const [hue = 0, saturation = 0, lightness = 0] = drawing.slice(1).map(Number)
  // The usual formula from HSL to RGB, where `n` is 0 for red, 8 for green and 4 for blue. For
  // `hsl(0 100% 50%)` red has k = 0 and gives 0.5 + 0.5 = 1, so FF; green and blue have k = 8 and
  // 4 and give 0.5 - 0.5 = 0, so 00. The result is #FF0000. Padding keeps small values at two
  // digits.
  const channel = (n: number) => {
    const [k, l] = [(n + hue / 30) % 12, lightness / 100]
    const value = l - (saturation / 100) * Math.min(l, 1 - l) * Math.max(-1, Math.min(k - 3, 9 - k, 1))
    return Math.round(value * 255)
      .toString(16)
      .padStart(2, '0')
  }
  return { result: { hue, sampleColor: `#${[0, 8, 4].map(channel).join('')}`.toUpperCase() } }
})

on('GET /sys/systemplatecategory/all', () => ({
  result: [
    { categoryCode: 'academic', categoryName: '学术会议' },
    { categoryCode: 'training', categoryName: '培训与活动' },
  ],
}))
// The codes are what a site stores as its `templateId`: the annual congress has '1', the course
// '72'.
on('GET /sys/systemplate/findAll', () => ({
  result: [
    { templateCode: '1', name: '经典九宫格', categoryCode: 'academic', categoryName: '学术会议' },
    { templateCode: '11', name: '深色科技', categoryCode: 'academic', categoryName: '学术会议' },
    { templateCode: '72', name: '彩色图标', categoryCode: 'training', categoryName: '培训与活动' },
    { templateCode: '900', name: '自定义长图热区', categoryCode: 'training', categoryName: '培训与活动' },
  ],
}))

const links = records<string[]>(() => [])
on('POST /manage/shortLink/create', ({ body: { targetUrl } }: Call) => {
  // A target is stored once, so asking again for the same one gives the same short link.
  if (!links.value.includes(targetUrl)) links.value.push(targetUrl)
  // 46 656 is 36 to the power of 3, so the first link ends in 1000 and the second in 1001: four
  // characters from the start. The code depends on the position in the list, so entries must not
  // be removed or reordered.
  return { shortUrl: `https://s.velmora.example/${(links.value.indexOf(targetUrl) + 46_656).toString(36)}` }
})

on('GET /merchant/merchant/getMerchantTemplate/:id', (_call, id) => ({
  merchantTemplate: siteOf(id).merchantTemplate,
}))
// This page calls the conference `activityId`, whereas `change` expects it as `id`.
on('POST /merchant/merchant/updateMerchantTemplate', ({ body: { activityId, merchantTemplate } }) =>
  change({ id: activityId, merchantTemplate }),
)
