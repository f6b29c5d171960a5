/*
 * Checks that a room type that was edited goes back as the record it came from, with new values
 * just where something was touched, and that a new one is sent with its defaults. A table of
 * single changes to a valid form then checks which fault is told.
 */
import { expect, it } from 'vitest'
import { touchedIn } from '@/components/formMerge.ts'
import {
  changedRoomType,
  newRoomType,
  roomTypeFault,
  toRoomTypeForm,
  type RoomTypeForm,
} from './roomTypeForm.ts'

const owner = { activityId: '1001', hotelActivityId: '8101', hotelId: '5501' }
const sent = {
  id: 8201,
  ...owner,
  name: '标准双床房',
  price: 360,
  bedPrice: 180,
  bedNumber: 2,
  status: 1,
  whitelistPrice: 0,
  isBankTransfer: 1,
  isCreditRequired: 1,
  wxPayProvider: null,
  tenantNote: 'kept',
}

function save(change: Partial<RoomTypeForm>) {
  const before = toRoomTypeForm(sent)
  const form = { ...before, ...change }
  return changedRoomType(form, sent, touchedIn(before, form), owner)
}

it('sends a room type back as it came, but for what was changed', () => {
  // Even tenantNote, which the form has no field for, has to survive a save.
  expect(save({})).toEqual(sent)
  expect(save({ bedPrice: '', whitelistPrice: ' ' })).toEqual({
    ...sent,
    bedPrice: null,
    whitelistPrice: null,
  })
  // '0' is a provider of its own and not an empty choice, while '0' beds falls back to 2.
  expect(save({ wxPayProvider: '0', bedNumber: '0' })).toEqual({ ...sent, wxPayProvider: 0, bedNumber: 2 })
  // Credit was not touched here, yet it goes off together with the bank transfer.
  expect(save({ isBankTransfer: 0 })).toEqual({ ...sent, isBankTransfer: 0, isCreditRequired: 0 })
})

it('makes a new one with its first days on sale', () => {
  const form = { ...toRoomTypeForm(), name: ' 江景房 ', price: '0', bedNumber: '-1', aliPayProvider: '1' }
  const made = newRoomType(form, owner)
  expect(made).toMatchObject({
    ...owner,
    name: '江景房',
    price: 0,
    bedNumber: 1,
    orderBy: 0,
    status: 1,
    bedStatus: 0,
    whitelistStockMode: 0,
    whitelistPrice: null,
    whitelistStockNumber: null,
    stockNumber: 10,
    isWechatPay: 1,
    wxPayProvider: null,
    isAliPay: 0,
    aliPayProvider: 1,
  })
  // An empty bed price is left out, unlike the whitelist price above, which is sent as null.
  expect(made).not.toHaveProperty('bedPrice')
})

const days = { inDate: '2026-05-12', outDate: '2026-05-12' }
it.each<[Partial<RoomTypeForm>, string]>([
  [{}, ''],
  [{ name: ' ' }, '请输入房型名称'],
  [{ price: '' }, '请输入有效的整间默认价格'],
  [{ price: '-1' }, '请输入有效的整间默认价格'],
  [{ outDate: '2026-05-11' }, '请选择有效的库存日期区间'],
  [{ stockNumber: '' }, '请输入有效的初始库存间数'],
  [{ bedPrice: '180元' }, '请输入有效的金额或间数'],
  [{ whitelistStockNumber: '三' }, '请输入有效的金额或间数'],
])('%o: "%s"', (change, fault) => {
  const form = { ...toRoomTypeForm(), name: '江景房', price: '480', ...days, ...change }
  expect(roomTypeFault(form, true)).toBe(fault)
})
