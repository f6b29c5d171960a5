/*
 * Reads, checks and writes the contacts widget of a page. Parsing fills every gap so that the
 * editor has a complete widget, and serializing turns it back into JSON or, when it is off, into
 * an empty string. The check and the serializer share one rule for which contacts count.
 */
import { normalizeTelNumber } from '@/services/format/mobile.ts'
import { recordOf, rowsOf, textOf, textsOf } from '@/services/format/record.ts'

/** Contacts that a tile's own page shows, for attendees to call. A tile stores them as a JSON text. */
export interface PhoneWidget {
  enabled: boolean
  title: string
  displayMode: DisplayMode
  items: PhoneContact[]
}
interface PhoneContact {
  /** What they answer for */
  label: string
  name: string
  phone: string
  /** Written in the back office */
  remark: string
}

export const displayModes = [
  { value: 'card', label: '底部卡片' },
  { value: 'float', label: '悬浮按钮' },
  { value: 'both', label: '两者兼显' },
] as const
type DisplayMode = (typeof displayModes)[number]['value']

const TITLE = '会务咨询电话'

/**
 * Makes a new object each time, so that two rows never edit the same contact.
 */
export const emptyContact = (): PhoneContact => ({ label: '', name: '', phone: '', remark: '' })

export function parsePhoneConfig(stored: unknown): PhoneWidget {
  const config = recordOf(stored)
  const contacts = rowsOf(config.items).map((item) =>
    textsOf(Object(item), 'label', 'name', 'phone', 'remark'),
  )
  // No config at all means off, but a config without an enabled field means on. Unknown display
  // modes become 'card', and items holds at least one contact, blank if need be, so there is a row
  // to fill in.
  return {
    enabled: Object.keys(config).length > 0 && config.enabled !== false,
    title: textOf(config.title) || TITLE,
    displayMode: displayModes.find(({ value }) => value === config.displayMode)?.value ?? 'card',
    items: contacts.length ? contacts : [emptyContact()],
  }
}

/**
 * A contact whose number has no digit is dropped, even if it has a name or remark.
 */
const callable = ({ items }: PhoneWidget) =>
  items
    .map(({ label, name, phone, remark }) => ({
      label: label.trim(),
      name: name.trim(),
      phone: normalizeTelNumber(phone),
      remark: remark.trim(),
    }))
    .filter(({ phone }) => /\d/.test(phone))

/**
 * A widget that is off has no fault, however incomplete its contacts are.
 */
export const phoneWidgetFault = (widget: PhoneWidget) =>
  widget.enabled && !callable(widget).length ? '已开启页面电话挂件，请至少填写一个有效电话号码' : ''

/** A widget that is off isn't stored. */
export const serializePhoneConfig = (widget: PhoneWidget) =>
  widget.enabled
    ? JSON.stringify({
        enabled: true,
        title: widget.title.trim() || TITLE,
        displayMode: widget.displayMode,
        items: callable(widget),
      })
    : ''
