/*
 * Tracks advances and deposits between tenants and their counterparties, with a log of each
 * movement of money. A transfer stores no totals: `showTransfer` adds up its logs by sign on each
 * reading, so paying only has to write a log. Filters, banks and statuses are shared with the
 * settle sheets through `matching`, `banks` and `stateOf`. Logs, new transfers and new units draw
 * their ids from the one counter `lastLog`.
 */
import { on, records, stamp } from '../core.ts'
import { keep, matching, oneOf } from '../keep.ts'
import { once } from '../settings.ts'
import { banks, findAll, stateOf } from './settlement.ts'
import { activities, HAIJIA, YUNSHAN } from '../world.ts'

/** Money advanced for a counterparty, or held for it, until the same amount has moved back. */
interface Unit {
  id: number
  appid: string
  name: string
  createOn: string
}
const unit = (id: number, appid: string, name: string) => ({
  id,
  appid,
  name,
  createOn: stamp(-90, '11:00:00'),
})
const units = records<Unit[]>(() => [
  ...['云杉印务', '临江生物', '松岭物流'].map((name, n) => unit(401 + n, YUNSHAN, name)),
  unit(421, HAIJIA, '海岬旅行社'),
])

interface Transfer {
  id: number
  appid: string
  /** 1 received first, 0 paid first */
  type: number
  name: string
  price: number
  /**
   * Looked up in `units` by text comparison, so a number and its text both find the counterparty.
   */
  transformUnitId: number
  activityId?: string
  priceBankId?: number
  transformDate?: string
  remarks: string
  createOn: string
}
/**
 * `type` picks the default name, and `rest` goes last so that a row can set another tenant or
 * date.
 */
const transfer = (id: number, [unitId, type, price]: [number, number, number], rest: Partial<Transfer>) => ({
  id,
  appid: YUNSHAN,
  type,
  price,
  transformUnitId: unitId,
  remarks: '',
  name: type ? '往来收款登记' : '往来付款登记',
  createOn: stamp(-12, '10:30:00'),
  ...rest,
})
/**
 * Covers the stages: 8101 and 8201 have no movement yet, 8102 has its 8000 in and nothing
 * returned, 8103 has gone out and come back in full.
 */
const transfers = records<Transfer[]>(() => [
  transfer(8101, [401, 0, 5000], {
    activityId: '1001',
    transformDate: stamp(10).slice(0, 10),
    remarks: '会刊印刷垫款',
  }),
  transfer(8102, [402, 1, 8000], { priceBankId: 1, remarks: '展位押金，撤展后退回' }),
  transfer(8103, [403, 0, 3000], { priceBankId: 1, activityId: '1004', remarks: '展品运输垫款' }),
  transfer(8201, [421, 0, 12_000], { appid: HAIJIA, activityId: '2001', remarks: '嘉宾机票垫款' }),
])

interface TransferLog {
  id: number
  priceTransformId: number
  /** Below 0: paid */
  price: number
  priceBankId: number
  /** The bank flow that it was matched with */
  priceWaterId?: number
  payTime: string
  remarks: string
}
let lastLog = 81_000
const logged = (priceTransformId: number, price: number, days: number, remarks = '') => ({
  id: ++lastLog,
  priceTransformId,
  price,
  priceBankId: 1,
  payTime: stamp(days, '15:10:00'),
  remarks,
})
export const transferLogs = records<TransferLog[]>(() => [
  logged(8103, 3000, -8, '归还垫款'),
  logged(8102, 8000, -10, '展位押金'),
  logged(8103, -3000, -14),
])

const sumOf = (logs: TransferLog[]) => logs.reduce((sum, { price }) => sum + price, 0)

/**
 * Incoming and outgoing sums are each measured against the full price. 8103 has +3000 and -3000,
 * so both statuses are 2; 8102 has only +8000, so they are 2 and 0. A transfer is even once both
 * have reached 2.
 */
export function showTransfer(one: Transfer) {
  const logs = transferLogs.value.filter(({ priceTransformId }) => priceTransformId === one.id)
  const arrivePrice = sumOf(logs.filter(({ price }) => price > 0))
  // The minus turns the negative sum into a positive amount, as `stateOf` answers 0 for anything
  // not above 0.
  const buyArrivePrice = -sumOf(logs.filter(({ price }) => price < 0))
  const activity = activities.value.find(({ id }) => id === String(one.activityId))
  return {
    ...one,
    arrivePrice,
    buyArrivePrice,
    priceStatus: stateOf(arrivePrice, one.price),
    buyPriceStatus: stateOf(buyArrivePrice, one.price),
    transformUnitName: units.value.find(({ id }) => String(id) === String(one.transformUnitId))?.name,
    priceBankName: banks.value.find(({ id }) => String(id) === String(one.priceBankId))?.name,
    activityName: activity?.name,
    activityCode: activity?.code,
  }
}
export const shownTransfers = () => transfers.value.map(showTransfer)

const withBank = (log: TransferLog) => ({
  ...log,
  priceBankName: banks.value.find(({ id }) => String(id) === String(log.priceBankId))?.name,
})

keep(
  '/price/pricetransform',
  transfers,
  { one: 'priceTransform', show: showTransfer },
  {
    'POST /save': once(({ body }) => {
      // `id` and `createOn` follow the body so that values sent along can't replace them.
      transfers.value.unshift({ ...(body as Transfer), id: ++lastLog, createOn: stamp() })
    }),
    'POST /update': once(({ body }) => {
      // Replaces the record as a whole, unlike the merging update in `keep`: a field that isn't
      // sent is gone. Only id, tenant and creation time are carried over, and the place in the
      // list stays.
      const old = oneOf(transfers.value, body.id)
      const { id, appid, createOn } = old
      transfers.value[transfers.value.indexOf(old)] = { ...(body as Transfer), id, appid, createOn }
    }),
    'POST /pay': once(({ body: { id, type, price, priceBankId, payTime, remarks } }) => {
      // The id is taken from the record found and not from the body, because `showTransfer`
      // compares with `===` and a text '8101' would never match the number. Here `type` is the
      // direction of this one movement: with 0, a price of 5000 is logged as -5000.
      const { id: priceTransformId } = oneOf(transfers.value, id)
      transferLogs.value.unshift({
        id: ++lastLog,
        priceTransformId,
        price: type ? price : -price,
        priceBankId,
        payTime,
        remarks,
      })
    }),
  },
)
// The first `p` is raised for the path, giving `findByPriceTransformId` and `findByPriceWaterId`,
// while the filter uses the field's own spelling.
for (const field of ['priceTransformId', 'priceWaterId'])
  on(`GET /price/pricetransformlog/findBy${field.replace('p', 'P')}`, ({ query }) => ({
    result: matching(transferLogs.value, { [field]: query[field]! }).map(withBank),
  }))

on(
  'GET /price/pricetransformunit/findAll',
  findAll(() => units.value),
)
on(
  'POST /price/pricetransformunit/save',
  once(({ body: { name, appid } }) => {
    // `unit` dates its rows back by 90 days, so the present time goes on top. `lastLog` still
    // holds the id just given when the reply is built.
    units.value.push({ ...unit(++lastLog, appid, name), createOn: stamp() })
    return { result: lastLog }
  }),
)
