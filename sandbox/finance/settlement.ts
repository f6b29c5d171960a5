/*
 * Keeps income and cost sheets per conference and answers the calls that list, export, pay,
 * invoice, delete and sum them up. A sheet carries running totals, and `settle` and
 * `registerInvoice` raise one of them, derive its status with `stateOf` and put a row into the
 * matching log list, so sheets and logs have to change together. Replies go through `showSheet`,
 * which joins names to ids at reading time, and filters run on those shown rows. The lookup lists
 * narrow by tenant, and `closedBooks` holds which conferences are locked, since when and by whom.
 */
import { userOf } from '../account.ts'
import { FileReply, on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { idsOf, keep, matching, oneOf } from '../keep.ts'
import { noteBooks } from './operationLogs.ts'
import { activities, HAIJIA, YUNSHAN } from '../world.ts'

/** The books of conferences: settle sheets, what was received, paid and invoiced on them, and whether they are closed. */

interface Named {
  id: number
  appid: string
  name: string
  account?: string
  address?: string
  mobile?: string
}
const bank = (id: number, appid: string, name: string, account: string, address: string) => ({
  id,
  appid,
  name,
  account,
  address,
})
export const banks = records<Named[]>(() => [
  bank(1, YUNSHAN, '云杉医学会基本户', '6222 0801 0001 2345', '云杉银行学府支行'),
  bank(2, YUNSHAN, '云杉医学会会务专户', '6222 0801 0009 8765', '云杉银行会展支行'),
  bank(3, HAIJIA, '海岬论坛基本户', '6222 0902 0007 1357', '海岬银行港湾支行'),
])
/**
 * Ids count up from `first` in the order of the names, so inserting a name in the middle shifts
 * the ids after it. The mobile ends in the id padded to four digits: 201 gives 13700000201.
 */
const named = (appid: string, first: number, ...names: string[]) =>
  names.map((name, n) => ({
    id: first + n,
    appid,
    name,
    mobile: `1370000${String(first + n).padStart(4, '0')}`,
  }))
const subjects = [
  ...named(YUNSHAN, 101, '赞助收入', '展位收入', '服务收入', '场地费', '搭建费', '印刷费'),
  ...named(HAIJIA, 121, '赞助收入', '场地费'),
]
const clients = [
  ...named(YUNSHAN, 201, '云杉医疗器械', '临江生物', '青禾制药'),
  ...named(HAIJIA, 221, '海岬港务集团'),
]
const suppliers = [
  ...named(YUNSHAN, 301, '云杉会议中心', '松岭展示', '云杉印务'),
  ...named(HAIJIA, 321, '海岬国际酒店'),
]
/**
 * The first row of that name wins, whatever its tenant: '赞助收入' exists for both and gives 101,
 * which is why the sheet of the second tenant below writes its 121 out.
 */
const idOf = (list: Named[], name?: string) => list.find((one) => one.name === name)?.id
/**
 * Compares as text, so 1 and '1' find the same row. An unknown or absent id gives '', which lets
 * callers fall back with `||`.
 */
const nameOf = (list: Named[], id: unknown) => list.find((one) => String(one.id) === String(id))?.name ?? ''

// ---------- Settle sheets ----------

export interface SettleSheet {
  id: number
  activityId: string
  appid: string
  /** 1 income, 0 cost */
  type: number
  /** 1 a service fee */
  settleType: number
  name: string
  price: number
  /** What the client pays towards a cost */
  clientPrice: number
  /**
   * Running total of the payments; `settle` adds to it, and the first `priceLogs` are made from
   * it.
   */
  arrivePrice: number
  /** 0 nothing, 1 partly, 2 all settled, 3 cancelled */
  priceStatus: number
  isInvoice: number
  invoiceType: number
  invoiceBillType: number
  taxRate: number
  /**
   * The amount planned for invoicing; at 0, `registerInvoice` measures against `price` instead.
   */
  invoice: number
  arriveInvoice: number
  invoiceStatus: number
  refundPrice: number
  redInvoice: number
  payTime: string
  createOn: string
  priceConfigId?: number
  priceBankId?: number
  clientId?: number
  supplierId?: number
  remarks: string
}

/** 0 nothing, 1 partly, 2 all */
export const stateOf = (done: number, all: number) => Number(done > 0) + Number(done > 0 && done >= all)

/** `invoiced` null: none is planned */
function sheet(
  id: number,
  activityId: number,
  name: string,
  [price, arrived, invoiced]: (number | null)[],
  rest = {},
) {
  // `rest` comes last so that a row can replace any default, such as the type, bank or dates. The
  // conference has to exist in `activities`, since its tenant is read without a check.
  const made = {
    id,
    activityId: String(activityId),
    name,
    type: 1,
    settleType: 0,
    price: price!,
    clientPrice: 0,
    arrivePrice: arrived!,
    isInvoice: Number(invoiced !== null),
    invoiceType: Number(invoiced !== null),
    invoiceBillType: 0,
    taxRate: invoiced === null ? 0 : 6,
    invoice: invoiced === null ? 0 : price!,
    arriveInvoice: invoiced ?? 0,
    refundPrice: 0,
    redInvoice: 0,
    remarks: '',
    priceBankId: 1,
    payTime: stamp(-20, '00:00:00'),
    createOn: stamp(-40, '10:20:00'),
    appid: activities.value.find((one) => one.id === String(activityId))!.appid,
    ...rest,
  }
  // The statuses are worked out from `made` and then overlaid by it, so an explicit `priceStatus:
  // 3` survives. Spread the other way round, a cancelled sheet with nothing paid would turn into
  // 0.
  return {
    priceStatus: stateOf(made.arrivePrice, made.price),
    invoiceStatus: stateOf(made.arriveInvoice, made.invoice),
    ...made,
  } as SettleSheet
}
const client = (name: string, subject: string) => ({
  clientId: idOf(clients, name),
  priceConfigId: idOf(subjects, subject),
})
const supplier = (name: string, subject: string, clientPrice = 0) => ({
  type: 0,
  clientPrice,
  supplierId: idOf(suppliers, name),
  priceConfigId: idOf(subjects, subject),
})

/**
 * The 200 cancelled sheets take the conferences 1012 to 1023 in turn: n = 11 belongs to 1023 and n
 * = 12 to 1012 again. Among the others, 5001 stays at status 1, as 79,700 is below 80,000.
 */
export const sheets = records<SettleSheet[]>(() => [
  // Deals that came to nothing, at conferences long over
  ...Array.from({ length: 200 }, (_, n) =>
    sheet(9001 + n, 1012 + (n % 12), `意向赞助 ${n + 1}`, [5000, 0, null], {
      priceStatus: 3,
      payTime: stamp(-60 - n, '00:00:00'),
      ...client('青禾制药', '赞助收入'),
    }),
  ),
  sheet(5001, 1001, '主会场冠名', [80_000, 79_700, 50_000], {
    remarks: '尾款 300 元为银行手续费，已与客户确认',
    ...client('云杉医疗器械', '赞助收入'),
  }),
  sheet(5002, 1001, '卫星会协议款', [30_000, 0, 0], client('临江生物', '赞助收入')),
  sheet(5003, 1001, '服务费', [20_000, 20_000, 0], { settleType: 1, invoiceType: 0, taxRate: 0 }),
  sheet(5004, 1001, '展位款', [10_000, 0, null], { priceStatus: 3, ...client('临江生物', '展位收入') }),
  sheet(5005, 1001, '会场租赁', [40_000, 40_000, 40_000], supplier('云杉会议中心', '场地费', 45_000)),
  sheet(5006, 1001, '舞台搭建', [20_000, 5000, 0], {
    remarks: '进场付 25%，撤场验收后付清',
    ...supplier('松岭展示', '搭建费', 21_000),
  }),
  sheet(5007, 1004, '大会冠名', [60_000, 60_000, 60_000], {
    payTime: stamp(-130, '00:00:00'),
    ...client('云杉医疗器械', '赞助收入'),
  }),
  sheet(5008, 1004, '会场租赁', [35_000, 35_000, 35_000], {
    payTime: stamp(-150, '00:00:00'),
    ...supplier('云杉会议中心', '场地费'),
  }),
  sheet(5009, 2001, '产业合作冠名', [200_000, 120_000, 0], {
    clientId: idOf(clients, '海岬港务集团'),
    priceConfigId: 121,
    priceBankId: 3,
  }),
])

interface SettleLog {
  id: number
  activitySettleId: number
  price: number
  payTime: string
  createOn: string
  remarks: string
}
interface PriceLog extends SettleLog {
  priceBankId?: number
  /** The bank flow that it was matched with */
  priceWaterId?: number
}
interface InvoiceLog extends SettleLog {
  invoiceType: number
  invoiceBillType: number
  taxRate: number
  number: string
}
/**
 * One counter for payments and invoices, so an id is never shared between the two log lists.
 */
let lastLog = 60_000
/** Dates come with slashes, and go back with dashes. */
const dashed = <Rest extends object>(row: Rest): Rest =>
  'payTime' in row ? { ...row, payTime: String(row.payTime ?? '').replaceAll('/', '-') } : row
/**
 * Fields of `rest` replace the defaults even when they are undefined: a `payTime` key without a
 * value ends as '' and not as the date of 15 days ago. Only a `rest` without that key keeps the
 * default date.
 */
const logged = <Rest extends object>({ id }: SettleSheet, price: number, rest: Rest) => ({
  id: ++lastLog,
  activitySettleId: id,
  price,
  payTime: stamp(-15, '00:00:00'),
  createOn: stamp(-15, '16:00:00'),
  remarks: '',
  ...dashed(rest),
})

export const priceLogs = records<PriceLog[]>(() =>
  sheets.value
    .filter(({ arrivePrice }) => arrivePrice > 0)
    .map((one) => {
      // 79,700 of 80,000 is noted as a first payment, 20,000 of 20,000 as the full one.
      const remarks = one.arrivePrice < one.price ? '首款' : '全款'
      return logged(one, one.arrivePrice, { priceBankId: one.priceBankId, payTime: one.payTime, remarks })
    }),
)
const invoiceLogs = records<InvoiceLog[]>(() =>
  sheets.value
    .filter(({ arriveInvoice }) => arriveInvoice > 0)
    .map((one) => {
      const { invoiceType, invoiceBillType, taxRate, id } = one
      // One invoice row stands for the whole `arriveInvoice`; its number is built around the
      // sheet's id, so 5001 gets 2026500101.
      return logged(one, one.arriveInvoice, {
        invoiceType,
        invoiceBillType,
        taxRate,
        number: `2026${id}01`,
        remarks: '已寄送纸质件',
      })
    }),
)

const conferenceOf = ({ activityId }: SettleSheet) => activities.value.find(({ id }) => id === activityId)

/**
 * Names are looked up anew for each reply and never stored on the sheet. An id that finds nothing
 * gives '', while a missing conference leaves its name and code undefined.
 */
export const showSheet = (one: SettleSheet) => ({
  ...one,
  activityName: conferenceOf(one)?.name,
  activityCode: conferenceOf(one)?.code,
  priceConfigName: nameOf(subjects, one.priceConfigId),
  priceBankName: nameOf(banks.value, one.priceBankId),
  clientName: nameOf(clients, one.clientId),
  supplierName: nameOf(suppliers, one.supplierId),
})

/** Money that came or went; sent twice, it counts twice. */
export function settle(id: unknown, price: number, rest: Partial<PriceLog> = {}) {
  // An unknown id is refused here, before any total or log has changed. `price` has to be a
  // number, because `+=` would append a text instead of adding it.
  const one = oneOf(sheets.value, id, '结算单不存在或已删除')
  one.arrivePrice += price
  // Derived from the new total: 15,000 more on sheet 5006 makes 20,000 of 20,000 and turns 1 into
  // 2.
  one.priceStatus = stateOf(one.arrivePrice, one.price)
  // Newest first. `createOn` follows the spread because `logged` dates its rows back by 15 days.
  priceLogs.value.unshift({ ...logged(one, price, rest), createOn: stamp() })
}

/**
 * `id` and `price` are taken out of the body so that the sheet's id can't overwrite the log's own
 * id when `rest` is spread over it.
 */
function registerInvoice({ id, price, ...rest }: Call['body']) {
  const one = oneOf(sheets.value, id, '结算单不存在或已删除')
  one.arriveInvoice += price
  // Where no invoice was planned, `invoice` is 0 and any amount would count as complete, so the
  // price serves as the goal.
  one.invoiceStatus = stateOf(one.arriveInvoice, one.invoice || one.price)
  invoiceLogs.value.unshift({ ...logged(one, price, rest as InvoiceLog), createOn: stamp() })
}

const family = '/activity/activitysettle'
keep(
  family,
  sheets,
  {
    one: 'activitySettle',
    show: showSheet,
    // Runs on the merged record when a sheet is changed, so the old `createOn` is there and stays;
    // only a new sheet without one gets the present time.
    check: (row) => ({ ...dashed(row), createOn: row.createOn ?? stamp() }),
  },
  {
    'GET /list': ({ query, appid }) => {
      // A conference settles the tenant already, so the caller's tenant is added only when none is
      // named. An empty tenant filters nothing, as `matching` skips empty values.
      const asked = query.activityId ? query : { ...query, appid: query.appid || appid }
      const rows = matching(sheets.value.map(showSheet), asked)
      // Taken from all matches and not from the page shown, so the invoice logs cover the sheets
      // of the other pages, too.
      const ids = rows.map(({ id }) => id)
      const reply = paged(rows, query)
      const logs = invoiceLogs.value.filter(({ activitySettleId }) => ids.includes(activitySettleId))
      return { page: { ...reply.page, invoiceLogs: logs } }
    },
    'GET /export': ({ query: { appid: _tenant, ...query } }) => {
      const lines = matching(sheets.value.map(showSheet), query).map((one) =>
        [
          one.name,
          one.type ? '收入' : '支出',
          one.price,
          one.arrivePrice,
          one.clientName || one.supplierName,
        ].join(),
      )
      const table = ['摘要,收支,金额,已结,往来方', ...lines].join('\r\n')
      // The byte order mark lets spreadsheet programs such as Excel recognise UTF-8; without it
      // the Chinese headings may come out garbled.
      return new FileReply('结算台账.csv', `\uFEFF${table}`, 'text/csv')
    },
    'GET /analysis': ({ query }) => ({ result: analysisOf(query.activityId) }),
    'POST /onlyUpdate': ({ body }) => {
      // Touches just the client's share of a cost; totals, statuses and logs stay as they are.
      oneOf(sheets.value, body.id).clientPrice = body.clientPrice
    },
    'POST /pay': (call) => {
      const { id, price, priceBankId, payTime, remarks } = call.body
      settle(id, price, { priceBankId, payTime, remarks })
      // Comes after `settle`, which throws for an unknown sheet, so a refused payment leaves no
      // entry.
      noteBooks(call, oneOf(sheets.value, id).activityId, '登记收付款', `¥${price}`)
    },
    'POST /invoice': ({ body }) => registerInvoice(body),
    'POST /batchInvoice': ({ body }) => {
      body.records.forEach(registerInvoice)
      return { msg: `已登记 ${body.records.length} 笔发票` }
    },
    'POST /delete': (call) => {
      // Takes the place of the plain delete in `keep`, because the logs of a sheet have to go with
      // it. Ids arrive as texts from `idsOf`, hence the `String` on both comparisons.
      const gone = idsOf(call)
      const stays = ({ activitySettleId }: SettleLog) => !gone.includes(String(activitySettleId))
      sheets.value = sheets.value.filter(({ id }) => !gone.includes(String(id)))
      priceLogs.value = priceLogs.value.filter(stays)
      invoiceLogs.value = invoiceLogs.value.filter(stays)
    },
  },
)
on('GET /activity/activitysettlepricelog/findByActivitySettleId', ({ query }) => ({
  result: matching(priceLogs.value, query).map((log) => ({
    ...log,
    priceBankName: nameOf(banks.value, log.priceBankId),
  })),
}))
on('GET /activity/activitysettleinvoicelog/findByActivitySettleId', ({ query }) => ({
  result: matching(invoiceLogs.value, query),
}))

/** Cancelled sheets don't count, and a service fee is no receivable. */
export function analysisOf(activityId?: string) {
  // Worked through for conference 1001 as set up above: income 80,000 + 30,000 = 110,000 with
  // 79,700 received, service fees 20,000, costs 40,000 + 20,000 = 60,000 with 45,000 paid, and
  // 66,000 from clients. Without an id no sheet matches and each sum is 0.
  const valid = sheets.value.filter((one) => one.activityId === activityId && one.priceStatus !== 3)
  // `settleType` defaults to 0, so service fees enter a sum only when 1 is passed.
  const sum = (field: 'price' | 'arrivePrice' | 'clientPrice', type: number, settleType = 0) =>
    valid
      .filter((one) => one.type === type && one.settleType === settleType)
      .reduce((total, one) => total + one[field], 0)
  return [
    { type: 1, price: sum('price', 1), arrivePrice: sum('arrivePrice', 1), servicePrice: sum('price', 1, 1) },
    {
      type: 0,
      price: sum('price', 0),
      arrivePrice: sum('arrivePrice', 0),
      clientPrice: sum('clientPrice', 0),
    },
  ]
}

// ---------- What sheets name ----------

/** The rows of the tenant that is asked for; without one, everybody's */
export function ofTenant<Row extends { appid: string }>(rows: Row[], { query, appid }: Call) {
  // A tenant named in the query goes before the one of the call.
  const wanted = query.appid || appid
  return rows.filter((one) => !wanted || one.appid === wanted)
}
export const findAll =
  <Row extends { appid: string }>(list: () => Row[]) =>
  (call: Call) => ({ result: ofTenant(list(), call) })
on(
  'GET /price/pricebank/findAll',
  findAll(() => banks.value),
)
on(
  'GET /price/priceconfig/findAll',
  findAll(() => subjects),
)
on(
  'GET /client/client/findAll',
  findAll(() => clients),
)
on(
  'GET /supplier/supplier/findAll',
  findAll(() => suppliers),
)

// ---------- Closed books ----------

export const closedBooks = records<Record<string, { lockTime: string; lockUser: string }>>(() => ({
  1004: { lockTime: stamp(-150, '17:40:00'), lockUser: '程亦可' },
}))
// Spreading an absent entry adds nothing, so an open conference answers just `locked: false`.
on('GET /activity/commission/settlement-lock-status/:id', (_call, id) => ({
  locked: id in closedBooks.value,
  ...closedBooks.value[id],
}))
on('POST /activity/commission/lock-settlement/:id', (call, id) => {
  const { realName, username } = userOf(call)
  // Locking again overwrites the earlier time and user.
  closedBooks.value[id] = { lockTime: stamp(), lockUser: realName || username }
  noteBooks(call, id, '结题封账', call.body.reason)
})
on('POST /activity/commission/unlock-settlement/:id', (call, id) => {
  const { reason } = call.body
  // Has to precede the `delete`, so that a refused call leaves the books closed.
  if (!reason) throw new Refusal('请填写解除封账原因')
  delete closedBooks.value[id]
  noteBooks(call, id, '解除封账', reason)
})
