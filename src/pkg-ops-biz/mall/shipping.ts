import type { MallOrder } from './orders.ts'

/** How an order goes out: by a courier, or over the counter with a voucher in place of a tracking number. */
export type ShipForm = ReturnType<typeof toShipForm>

const SELF_PICKUP = '现场自提'
const PICKED_UP = '现场自提核销'
const OTHER_COURIER = '自定义快递'
const named = ['顺丰速运', '中通快递', '圆通速递', '京东物流', SELF_PICKUP]
export const mallCourierOptions = [...named, OTHER_COURIER].map((value) => ({ value, label: value }))

export const isSelfPickup = ({ courier }: ShipForm) => courier === SELF_PICKUP
export const isOtherCourier = ({ courier }: ShipForm) => courier === OTHER_COURIER

/** What has been shipped is changed; anything else begins anew. */
export function toShipForm(order?: Pick<MallOrder, 'status' | 'shippingCompany' | 'shippingNo'>) {
  const { shippingCompany = '', shippingNo = '' } = order?.status === 'SHIPPED' ? order : {}
  if (!shippingCompany) return { courier: named[0]!, company: '', number: '' }
  const known = named.includes(shippingCompany)
  return {
    courier: known ? shippingCompany : OTHER_COURIER,
    company: known ? '' : shippingCompany,
    number: shippingNo,
  }
}

const isVoucher = (number: string) => number.startsWith('SELF-') || number.trim() === PICKED_UP

/** A voucher belongs to the counter: it comes with it, and goes with it. */
export function chooseCourier(
  form: ShipForm,
  courier: string,
  { orderSn, id }: { orderSn: string; id: string },
) {
  form.courier = courier
  if (!isSelfPickup(form)) {
    if (isVoucher(form.number)) form.number = ''
  } else if (!form.number.trim()) {
    const code = (orderSn || id).slice(-6)
    form.number = code ? `SELF-${code}` : PICKED_UP
  }
}

const companyOf = (form: ShipForm) => (isOtherCourier(form) ? form.company : form.courier).trim()

export function shipFault(form: ShipForm): string {
  const company = companyOf(form)
  if (!company) return '请输入或选择物流公司'
  return form.number.trim() || company === SELF_PICKUP ? '' : '请输入或扫码识别快递单号'
}

export const shipBody = (form: ShipForm) => ({
  shippingCompany: companyOf(form),
  shippingNo: form.number.trim() || PICKED_UP,
})
