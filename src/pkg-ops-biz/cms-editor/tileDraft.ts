import { isBlankHtml, pictureLine } from '@/components/rich-text/richBody.ts'
import { fileExtensionOf, isImageUrl } from '@/services/format/fileName.ts'
import { normalizeId } from '@/services/format/id.ts'
import { normalizeTelNumber } from '@/services/format/mobile.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import { defaultTileIconUrl } from '@/services/tables/tileIcons.ts'
import { isSignTileModel } from '@/services/tables/tileModel.ts'
import { normalizeTileModel, type TileModule } from '@/services/tables/tileModules.ts'
import { gradientByIndex } from '@/services/tables/tiles.ts'
import type { TileContext } from '../tiles/tileContext.ts'
import { detectTileKind, POSTER_CLASS, type TileKind } from '../tiles/tileKinds.ts'
import { setOfIcon } from './iconChoice.ts'
import { parsePhoneConfig, phoneWidgetFault, serializePhoneConfig, type PhoneWidget } from './phoneWidget.ts'

export type TileForm = ReturnType<typeof toForm>

const firstPicture = (html: string) => /<img[^>]*\ssrc=(["'])(.*?)\1/i.exec(html)?.[2] ?? ''

/** A tile as it is edited. What a kind has no use for stays here until it is saved, so that a wrong tap costs nothing. */
export function toForm(tile: Row) {
  const texts = textsOf(tile, 'title', 'titleEn', 'mobileIcon', 'url', 'content', 'mobileContent')
  const looks = textsOf(tile, 'color', 'gradient', 'longitude', 'latitude', 'mapImage', 'animate')
  const model = normalizeTileModel(tile.model)
  const kind: TileKind = detectTileKind({ ...texts, model })
  /** What is wrapped around a poster is no text */
  const written = (html: string) => (html.includes(POSTER_CLASS) ? '' : html)
  return {
    id: normalizeId(tile.id),
    ...texts,
    ...looks,
    kind,
    model,
    iconSet: setOfIcon(texts.mobileIcon),
    url: kind === 'tel' ? '' : texts.url || (kind === 'poster' ? firstPicture(texts.content) : ''),
    tel: kind === 'tel' ? normalizeTelNumber(texts.url) : '',
    content: written(texts.content),
    mobileContent: written(texts.mobileContent),
    pid: normalizeId(tile.pid) || '0',
    paixu: textOf(tile.paixu) || '0',
    showScheduleSearch: flagOf(tile.showScheduleSearch),
    phone: parsePhoneConfig(tile.phoneConfig) as PhoneWidget,
  }
}

const introIcon = ({ templateId, themeKey }: TileContext) =>
  defaultTileIconUrl({ title: '会议简介' }, templateId, themeKey)

/** A new tile opens one of the site's own pages, once that is chosen. */
export const newForm = (context: TileContext): TileForm => ({
  ...toForm({ gradient: gradientByIndex(0), paixu: context.nextPaixu }),
  kind: 'model',
  mobileIcon: introIcon(context),
})

/** Names a tile without a title. The icon that every new tile begins with gives way to the module's own. */
export function pickModule(form: TileForm, { name, value }: TileModule, context: TileContext) {
  form.model = value
  if (!form.title.trim()) form.title = name
  const { templateId, themeKey } = context
  if (!form.id && form.mobileIcon === introIcon(context))
    form.mobileIcon = defaultTileIconUrl({ title: name, model: value }, templateId, themeKey)
}

/** A tile for one venue's check-in opens the check-in, too. */
export const isModuleOf = ({ model }: TileForm, { value }: TileModule) =>
  model === value || (isSignTileModel(value) && isSignTileModel(model))

/** An address that another kind can't use goes; a poster's picture goes on in the text. */
export function switchKind(form: TileForm, kind: TileKind) {
  const url = form.url.trim()
  if (form.kind === 'poster' && url && isBlankHtml(form.content)) form.content = pictureLine(url)
  const fits = kind === 'poster' ? isImageUrl(url) : kind !== 'pdf' || fileExtensionOf(url) === 'pdf'
  if (!fits) form.url = ''
  form.kind = kind
}

const faults: Record<TileKind, (form: TileForm) => string | false> = {
  model: ({ model }) => !model && '请选择一个内置模块',
  poster: ({ url }) => !url.trim() && '请先上传或填写海报长图链接',
  pdf: ({ url }) => !url.trim() && '请先上传或填写 PDF 链接',
  url: ({ url }) => !/^https?:\/\//i.test(url.trim()) && '请输入有效的 http(s):// 外部链接',
  tel: ({ tel }) => !/\d/.test(normalizeTelNumber(tel)) && '请输入有效的联系电话',
  content: () => false,
}
export const faultOf = (form: TileForm) =>
  (!form.title.trim() && '请填写栏目标题') || faults[form.kind](form) || phoneWidgetFault(form.phone)

/** Attendees see it at full width. A quote within the address would end it there. */
const posterBody = (url: string, title: string) =>
  `<div class="${POSTER_CLASS}" style="text-align: center; margin: 0 auto; width: 100%;">` +
  `<img src="${url.replaceAll('"', '%22')}" alt="${title.replaceAll('"', '&quot;')}" ` +
  'style="width: 100%; max-width: 100%; display: block; margin: 0 auto;" /></div>'

/** Where a tap on the tile leads. */
function targetOf({ kind, tel, model, content, mobileContent, ...form }: TileForm) {
  const nothing = { url: '', model: '', content: '', mobileContent: '' }
  const url = form.url.trim()
  const poster = posterBody(url, form.title.trim())
  const targets = {
    model: { model, mobileContent },
    poster: { url, content: poster, mobileContent: poster },
    pdf: { url, mobileContent },
    url: { url, mobileContent },
    tel: { url: `tel:${normalizeTelNumber(tel)}` },
    content: { content, mobileContent },
  }
  return { ...nothing, ...targets[kind] }
}

export const toRecord = (form: TileForm, { templateId, themeKey }: TileContext) => {
  const title = form.title.trim()
  const target = targetOf(form)
  const style = form.iconSet === 'classic' ? 'classic' : 'duotone'
  const usual = () => defaultTileIconUrl({ title, model: target.model }, templateId, themeKey, style)
  return {
    pid: form.pid,
    title,
    titleEn: form.titleEn.trim(),
    mobileIcon: form.mobileIcon || usual(),
    ...target,
    color: form.color.trim(),
    gradient: form.gradient,
    longitude: form.longitude.trim(),
    latitude: form.latitude.trim(),
    mapImage: form.mapImage.trim(),
    phoneConfig: serializePhoneConfig(form.phone),
    animate: form.animate,
    showScheduleSearch: form.showScheduleSearch,
    paixu: Math.round(toNumberOr(form.paixu, 0)),
  }
}

/** What a save has to say: colleagues sort and colour tiles meanwhile. */
export function changesOf(before: TileForm, now: TileForm, context: TileContext): Row {
  const [old, changed] = [before, now].map((form) => Object.entries(toRecord(form, context)))
  const isPoster = before.kind === 'poster' && now.kind === 'poster'
  // Around the same picture only the title could differ, and phones may have a picture of their own
  const kept = isPoster && before.url.trim() === now.url.trim() ? ['content', 'mobileContent'] : []
  return Object.fromEntries(
    changed!.filter(([name, value], n) => value !== old![n]![1] && !kept.includes(name)),
  )
}
