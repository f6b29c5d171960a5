/*
 * Turns hotel records into forms and forms back into what is sent, for three cases: a hotel typed
 * in by hand, the settings of a hotel in the conference, and hotels picked from the library.
 * Settings make a round trip: `toHotelSettings` fills in defaults, and `changedSettings` lays the
 * touched fields over the record that came. The position is kept apart and leaves through
 * `changedPlace`.
 */
import { normalizeId } from '@/services/format/id.ts'
import { readCount } from '@/services/format/number.ts'
import { flagOf, textOf, textsOf, type Row } from '@/services/format/record.ts'

// ---------- A hotel that the library doesn't know ----------

const quickTexts = [
  'name',
  'mobile',
  'address',
  'longitude',
  'latitude',
  'imageUrl',
  'navigationMapImage',
] as const

export const hotelStars = [3, 4, 5].map((star) => ({ value: star, label: `${star}星` }))

export type QuickHotelForm = ReturnType<typeof newQuickHotel>
/**
 * Reading an empty row gives each text field an empty start; `quickHotel` uses the same keys, so
 * form and request stay in step.
 */
export const newQuickHotel = () => ({ ...textsOf({}, ...quickTexts), star: 4 })

/** What was left empty isn't sent. */
export const quickHotel = ({ star, ...texts }: QuickHotelForm): Row => ({
  star,
  ...Object.fromEntries(Object.entries(textsOf(texts, ...quickTexts)).filter(([, text]) => text)),
})

// ---------- How a hotel is offered in the conference ----------

const settingTexts = ['mobile', 'brief', 'hotelNotify'] as const
/** These travel in a call of their own */
const placeTexts = ['hotelLongitude', 'hotelLatitude', 'hotelNavigationMapImage'] as const

export type HotelSettings = ReturnType<typeof toHotelSettings>

/**
 * Absent flags differ: `status`, `isMobile` and `isDetail` count as 1, the two invoice flags as 0.
 * The defaults matter for display; untouched, they aren't written back.
 */
export const toHotelSettings = (sent: Row = {}) => ({
  ...textsOf(sent, ...settingTexts, ...placeTexts),
  address: textOf(sent.address) || textOf(sent.hotelAddress),
  orderBy: textOf(sent.orderBy) || '0',
  maxNumberPerOrder: textOf(sent.maxNumberPerOrder) || '0',
  status: flagOf(sent.status, 1),
  isMobile: flagOf(sent.isMobile, 1),
  isDetail: flagOf(sent.isDetail, 1),
  isInvoice: flagOf(sent.isInvoice),
  isInvoiceRequired: flagOf(sent.isInvoiceRequired),
  invoiceTypes: textOf(sent.invoiceTypes) || '普通发票,增值税专用发票',
  invoiceContents: textOf(sent.invoiceContents) || '住宿费',
})

/** What was touched, over the record as the backend has it. */
export function changedSettings(form: HotelSettings, sent: Row, touched: Set<string>): Row {
  // Reading the texts again trims what was typed, and the two counts turn from text into numbers:
  // "12 间" becomes 12 and "-5" becomes 0.
  const fields = {
    ...form,
    ...textsOf(form, ...settingTexts, 'address', 'invoiceTypes', 'invoiceContents'),
    orderBy: readCount(form.orderBy),
    maxNumberPerOrder: readCount(form.maxNumberPerOrder),
  }
  // Place fields stay out even when touched, since `changedPlace` carries them.
  const isHere = (name: string) => touched.has(name) && !placeTexts.some((other) => other === name)
  // Later spreads win: the record, then the touched fields, then the 0 that holds whenever
  // invoices are off, whatever the record or the form says.
  return {
    ...sent,
    ...Object.fromEntries(Object.entries(fields).filter(([name]) => isHere(name))),
    ...(!form.isInvoice && { isInvoiceRequired: 0 }),
  }
}

export const changedPlace = (form: HotelSettings) => ({
  longitude: form.hotelLongitude.trim(),
  latitude: form.hotelLatitude.trim(),
  navigationMapImage: form.hotelNavigationMapImage.trim(),
})

// ---------- Hotels that the platform knows ----------

export type LibraryHotel = ReturnType<typeof toLibraryHotel>

export const toLibraryHotel = (row: Row) => ({
  ...textsOf(row, 'star', 'address', 'mobile'),
  id: normalizeId(row.id),
  name: textOf(row.name) || '未命名酒店',
})
