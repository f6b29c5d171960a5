/*
 * Checks the way of hotel settings from the backend's record to the form and back, and the making
 * of a new hotel. `save` plays an edit: it reads the record, applies the change, and lets
 * `touchedIn` tell the two forms apart.
 */
import { expect, it } from 'vitest'
import { touchedIn } from '@/components/formMerge.ts'
import {
  changedSettings,
  newQuickHotel,
  quickHotel,
  toHotelSettings,
  type HotelSettings,
} from './hotelForm.ts'

/**
 * `tenantNote` is no setting of the form; it stands for fields that must survive a save unchanged.
 */
const sent = {
  id: 8101,
  hotelId: 5501,
  hotelName: '云杉宾馆',
  status: 0,
  orderBy: 2,
  isInvoice: 1,
  isInvoiceRequired: 1,
  hotelLongitude: '120.1',
  hotelAddress: '会展路 1 号',
  tenantNote: 'kept',
}

function save(change: Partial<HotelSettings>) {
  const before = toHotelSettings(sent)
  const form = { ...before, ...change }
  return changedSettings(form, sent, touchedIn(before, form))
}

it('sends the settings back as they came, but for what was changed; the position goes elsewhere', () => {
  expect(save({})).toEqual(sent)
  // The longitude is touched, yet must not show up in this call.
  expect(save({ hotelLongitude: '121' })).toEqual(sent)
  expect(save({ orderBy: '-5', maxNumberPerOrder: '12 间', address: ' 湖滨路 ' })).toEqual({
    ...sent,
    orderBy: 0,
    maxNumberPerOrder: 12,
    address: '湖滨路',
  })
  // Switching invoices off also clears the demand for one, which nobody touched.
  expect(save({ isInvoice: 0 })).toEqual({ ...sent, isInvoice: 0, isInvoiceRequired: 0 })
})

it('shows what absent settings count as', () => {
  expect(toHotelSettings()).toMatchObject({
    status: 1,
    isMobile: 1,
    isDetail: 1,
    isInvoice: 0,
    orderBy: '0',
    maxNumberPerOrder: '0',
    invoiceTypes: '普通发票,增值税专用发票',
    invoiceContents: '住宿费',
  })
})

// A number of blanks alone counts as empty, while the preset star rating is sent.
it('leaves out of a new hotel what nobody filled in', () => {
  const form = { ...newQuickHotel(), name: ' 松岭酒店 ', mobile: ' ' }
  expect(quickHotel(form)).toEqual({ name: '松岭酒店', star: 4 })
})
