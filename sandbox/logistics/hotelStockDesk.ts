/*
 * Lets the desk change the rooms on sale by cell, by a list of cells or by a span of days, and
 * shows a log of what happened to them. Ordinary changes end in change, while moves between normal
 * sale and the whitelist go through transfer; both write the stock first and then call note. What
 * orders take is never stored in the log: taken works it out from the live orders at each reading,
 * and allLogs puts it after the desk's own entries.
 */
import { on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { inHotel, isLive, nightsIn, orders } from './hotelOrders.ts'
import { findRoomType } from './hotels.ts'
import { newStock, roomsOf, stockOn, stocks, takenOn, type Stock } from './hotelStocks.ts'
import { oneOf } from '../keep.ts'

/** Rooms are put on sale or taken off it, at other prices, for everybody or for the whitelist. */
interface Log {
  id: number
  stockId: number
  hotelActivityRoomId: number
  stockDate: string
  opType: string
  delta: number
  /**
   * Set on entries written by note; those worked out from orders carry orderSn instead.
   */
  afterSpare?: number
  orderSn?: string
  operatorName?: string
  remark?: string
  createOn: string
}

let lastLog = 0
/** The latest first. What orders take follows from them */
const logs = records<Log[]>(() => {
  lastLog = 890_000
  return []
})
const taken = (): Log[] =>
  orders.value.filter(isLive).flatMap(({ orderSn, createOn, lines }) =>
    lines.flatMap((line) =>
      nightsIn(line).map((stockDate, night) => ({
        id: line.id * 100 + night,
        stockId: stockOn(line.hotelActivityRoomId, stockDate)?.id ?? 0,
        hotelActivityRoomId: line.hotelActivityRoomId,
        stockDate,
        opType: 'OCCUPY',
        delta: -roomsOf(line),
        orderSn,
        createOn: String(createOn),
      })),
    ),
  )
const allLogs = () => [...logs.value, ...taken().reverse()]

const spareOf = ({ hotelActivityRoomId: type, stockDate, number }: Stock) => number - takenOn(type, stockDate)

/**
 * Call it after the stock has been changed, because afterSpare is read from the stock at that
 * moment.
 */
function note(stock: Stock, opType: string, delta: number, remark: string) {
  const { id: stockId, hotelActivityRoomId, stockDate } = stock
  logs.value.unshift({
    id: ++lastLog,
    stockId,
    hotelActivityRoomId,
    stockDate,
    opType,
    delta,
    remark,
    afterSpare: spareOf(stock),
    operatorName: 'admin',
    createOn: stamp(),
  })
}

/**
 * quickSaveCell sends a position in this list, and `logged` is read by the same position, so the
 * two must keep the same order and length.
 */
const operations = ['none', 'set', 'add', 'subtract', 'set_spare']
const logged = ['PRICE', 'SET', 'ADD', 'SUBTRACT', 'SET']

interface Change {
  operation: string
  number?: number
  price?: number
  bedPrice?: number
  whitelistPrice?: number
  whitelistNumber?: number
  addsQuota?: boolean
  remark: string
}

function change(stock: Stock, wanted: Change) {
  const { operation, number = 0, whitelistNumber, addsQuota, remark } = wanted
  const sold = stock.number - spareOf(stock)
  // With 20 rooms, 6 of them sold, and a number of 5: set gives 5, add 25, subtract 15, and
  // set_spare 11, which leaves 5 free.
  const counts = {
    none: stock.number,
    set: number,
    add: stock.number + number,
    subtract: stock.number - number,
    set_spare: sold + number,
  }
  const total = counts[operation as keyof typeof counts]
  // Only a reduction below what is sold is refused. A day that is already oversold can still get
  // new prices or more rooms.
  if (total < sold && total < stock.number)
    throw new Refusal(`${stock.stockDate} 已售 ${sold} 间，不能减至 ${total} 间`)
  const delta = total - stock.number
  stock.number = total
  // An absent price is left as it is, while 0 or null is written.
  for (const name of ['price', 'bedPrice', 'whitelistPrice'] as const)
    if (wanted[name] !== undefined) stock[name] = wanted[name]
  // Adding 3 to a quota of 2 gives 5; otherwise 3 replaces the 2. A null quota counts as 0.
  if (whitelistNumber !== undefined)
    stock.whitelistNumber = whitelistNumber + (addsQuota ? (stock.whitelistNumber ?? 0) : 0)
  note(stock, logged[operations.indexOf(operation)]!, delta, remark)
}

function changeAll(cells: { hotelActivityRoomId: unknown; stockDate: string }[], body: Call['body']) {
  const {
    stockOpType: operation,
    stockNumber: number,
    whitelistStockOpType,
    autoCreateIfAbsent,
    ...others
  } = body
  for (const { hotelActivityRoomId, stockDate } of cells) {
    const type = findRoomType(hotelActivityRoomId).id
    let stock = stockOn(type, stockDate)
    // Days without stock are passed over unless the request allows creating them. A new one starts
    // at 0 rooms with its type's prices, so the logged delta is the whole number added.
    if (!stock && !autoCreateIfAbsent) continue
    if (!stock) stocks.value.push((stock = newStock(type, stockDate, 0)))
    change(stock, { ...(others as Change), operation, number, addsQuota: whitelistStockOpType === 'add' })
  }
}

const family = '/hotel/hotelactivityroomstock'
on(`POST ${family}/quickSaveCell`, ({ body }) => {
  const { id, hotelActivityRoomId, stockDate, transferDirection, opType, remark } = body
  if (transferDirection) return transfer(oneOf(stocks.value, id), body)
  const type = findRoomType(hotelActivityRoomId).id
  let stock = stockOn(type, stockDate)
  if (!stock) stocks.value.push((stock = newStock(type, stockDate, 0)))
  change(stock, { ...(body as Change), operation: operations[opType]!, remark })
})

function transfer(
  stock: Stock,
  { transferDirection, transferAllSpare, transferAmount, remark }: Call['body'],
) {
  // Moves rooms between two pools whose sum stays the same. With 20 rooms, 6 sold and no quota,
  // sending all spare to the whitelist gives a delta of -14, which leaves 6 on normal sale and a
  // quota of 14.
  const quota = stock.whitelistNumber ?? 0
  const toWhitelist = transferDirection === 'normal_to_whitelist'
  const most = toWhitelist ? spareOf(stock) : quota
  const amount = transferAllSpare ? most : transferAmount
  if (amount > most) throw new Refusal(`源池仅剩 ${most} 间可调拨`)
  const delta = toWhitelist ? -amount : amount
  stock.number += delta
  stock.whitelistNumber = quota - delta
  note(stock, toWhitelist ? 'TRANSFER_OUT' : 'TRANSFER_IN', delta, remark)
}

on(`POST ${family}/batchSaveCells`, ({ body: { cells, ...body } }) => changeAll(cells, body))
on(`POST ${family}/quickBatchSetup`, ({ body: { hotelActivityRoomIds, startDate, endDate, ...body } }) => {
  // The nights of a stay stop before the day of leaving, but the setup covers endDate too, so it
  // is added: the 1st to the 3rd gives three days.
  const days = [...nightsIn({ inDate: startDate, outDate: endDate }), endDate]
  const cells = (hotelActivityRoomIds as string[]).flatMap((hotelActivityRoomId) =>
    days.map((stockDate) => ({ hotelActivityRoomId, stockDate })),
  )
  changeAll(cells, body)
})

on(`GET ${family}log/list`, ({ query }) => {
  const { page } = paged(
    allLogs().filter(({ stockId }) => String(stockId) === query.stockId),
    query,
  )
  return { list: page.list }
})
on(`GET ${family}log/page`, ({ query }) => {
  const found = allLogs().filter(inHotel(query))
  return paged(
    found.map((log) => ({ ...log, roomName: findRoomType(log.hotelActivityRoomId).name })),
    query,
  )
})
