/*
 * Makes up a bank statement and works out how much of each movement is matched to the books. A
 * flow stores no match state: settlement and transfer logs point to it by `priceWaterId`, and
 * `showFlow` adds them up at every read. The seed writes those ids into the logs, so the logs have
 * to be seeded before the flows. Suggesting and confirming a match both start from what `showFlow`
 * leaves open.
 */
import { on, records, Refusal, stamp } from '../core.ts'
import { keep, oneOf } from '../keep.ts'
import { noteBooks } from './operationLogs.ts'
import { banks, priceLogs, settle, sheets, showSheet, stateOf } from './settlement.ts'
import { transferLogs } from './transfers.ts'
import { activities, HAIJIA, YUNSHAN } from '../world.ts'

/** What moved on the bank accounts, and the settle sheets and transfers that it was booked on. */
interface Flow {
  id: number
  appid: string
  /** 1 came in, 0 went out */
  type: number
  price: number
  /** Booked elsewhere: what attendees pay online comes in one sum a day */
  cleared: number
  payTime: string
  accName: string
  accNumber: string
  accBankName: string
  name: string
  tranFlow: string
  priceBankId: number
}
let lastId = 0
/**
 * The sign of `price` sets `type`, and the amount is stored without it: -236.5 becomes type 0 and
 * 236.5. `rest` is spread last, so it can override the defaults, such as the tenant.
 */
const flow = (days: number, accName: string, price: number, name: string, rest: Partial<Flow> = {}) => {
  const id = ++lastId
  return {
    id,
    appid: YUNSHAN,
    type: Number(price > 0),
    price: Math.abs(price),
    cleared: 0,
    accName,
    name,
    payTime: stamp(-days, '06:20:00'),
    accNumber: `6222 0700 ${String(id).padStart(4, '0')} 5566`,
    accBankName: '临江银行',
    tranFlow: `LS2026${String(id).padStart(6, '0')}`,
    priceBankId: 1,
    ...rest,
  }
}

/** Who paid without saying what for, or was paid: days ago, and how much */
const unmatched: Parameters<typeof flow>[] = [
  [0, '临江生物', 30_000, '卫星会协议款'],
  [2, '云杉医疗器械', 500, '冠名尾款'],
  [4, '松岭展示', -15_000, '舞台搭建尾款'],
  [6, '青禾县人民医院', 2400, '培训费'],
  [9, '何景行', 800, '参会费'],
  [11, '云杉物业', -680, '停车费'],
  [13, '临江医科大学附属医院', 3200, '团体报名'],
  [16, '青禾制药', 6000, '资料袋赞助'],
  [18, '云杉花艺', -1280, '台花'],
  [40, '松岭区社区卫生服务中心', 1600, '报名费'],
  [47, '云杉速递', -236.5, '资料寄送'],
  [55, '叶知秋', 800, ''],
]

const flows = records<Flow[]>(() => {
  // Start over, so that a reset gives the same ids again, from 9001.
  lastId = 9000
  // A log gets a flow of its own amount and keeps that flow's id, so the pair shows as matched.
  // Sheets of type 0 are money going out, hence the minus.
  const own = priceLogs.value.flatMap((log) => {
    const sheet = showSheet(oneOf(sheets.value, log.activitySettleId))
    if (sheet.appid !== YUNSHAN) return []
    const partner = sheet.clientName || sheet.supplierName || '云杉市第一人民医院'
    const made = flow(15, partner, sheet.type ? log.price : -log.price, sheet.name)
    log.priceWaterId = made.id
    return made
  })
  const moved = transferLogs.value.map((log) => {
    const made = flow(10, log.price === 8000 ? '临江生物' : '松岭物流', log.price, log.remarks)
    log.priceWaterId = made.id
    return made
  })
  // These have no logs; `cleared` equal to the price makes them count as fully matched. The
  // amounts run 800, 1600, 2400, 1200, 2000 and then repeat.
  const online = Array.from({ length: 39 }, (_, n) => {
    const price = 800 + ((n * 7) % 5) * 400
    return flow(n + 1, '聚合支付清算户', price, '报名费清算', { cleared: price, priceBankId: 2 })
  })
  const open = unmatched.map((one) => flow(...one))
  const abroad = flow(1, '海岬港务集团', 80_000, '产业合作冠名', { appid: HAIJIA, priceBankId: 3 })
  return [...own, ...moved, ...online, ...open, abroad].sort((a, b) => b.payTime.localeCompare(a.payTime))
})

const logsOf = ({ id }: Flow) => priceLogs.value.filter(({ priceWaterId }) => priceWaterId === id)

function showFlow(one: Flow) {
  const { id, cleared, price, priceBankId } = one
  const logs = [...logsOf(one), ...transferLogs.value.filter(({ priceWaterId }) => priceWaterId === id)]
  // A flow of 3200 with logs of 1000 and 1200 comes to 2200, so it shows status 2.
  const matchPrice = logs.reduce((sum, log) => sum + Math.abs(log.price), cleared)
  // Settlement logs alone lead to a sheet, and the first one names the conference; a flow booked
  // just on transfers gets none.
  const sheet = sheets.value.find((found) => found.id === logsOf(one)[0]?.activitySettleId)
  return {
    ...one,
    matchPrice,
    /** 0 nothing, 2 partly, 1 all of it */
    status: [0, 2, 1][stateOf(matchPrice, price)]!,
    priceBankName: banks.value.find((bank) => bank.id === priceBankId)?.name,
    activityId: sheet?.activityId,
    activityName: activities.value.find((activity) => activity.id === sheet?.activityId)?.name,
  }
}
export const shownFlows = () => flows.value.map(showFlow)

/** A sheet of the same partner with something still open */
function suggestionFor(one: Flow) {
  const left = one.price - showFlow(one).matchPrice
  // Direction and tenant have to agree, and the account name must equal the partner's exactly. The
  // first sheet that fits is taken, in stored order.
  const found = sheets.value.map(showSheet).find((sheet) => {
    const isOpen = sheet.priceStatus < 2 && sheet.type === one.type && sheet.appid === one.appid
    return isOpen && [sheet.clientName, sheet.supplierName].includes(one.accName)
  })
  if (!found || left <= 0) return undefined
  // With 50,000 due and 30,000 left on the flow, the suggestion is 30,000 at score 72; equal sums
  // give 98.
  const due = found.price - found.arrivePrice
  return {
    priceWaterId: one.id,
    activitySettleId: found.id,
    activityId: found.activityId,
    settleName: found.name,
    activityName: found.activityName,
    partnerName: one.accName,
    reason: due === left ? '对方户名与客商一致，金额相符' : '对方户名与客商一致',
    score: due === left ? 98 : 72,
    matchAmount: Math.min(due, left),
  }
}

keep(
  '/price/pricewater',
  flows,
  { one: 'priceWater', show: showFlow },
  {
    'GET /suggestMatch': ({ query }) => {
      const match = suggestionFor(oneOf(flows.value, query.id))
      return { hasMatch: !!match, match }
    },
    'POST /quickConfirmMatch': (call) => {
      const { body } = call
      const one = oneOf(flows.value, body.priceWaterId, '银行流水不存在')
      const left = one.price - showFlow(one).matchPrice
      if (left <= 0) throw new Refusal('该流水已全额核销')
      // A missing or zero amount means all that is left.
      const amount = body.matchAmount || left
      // The flow's id goes along to tie the booking to it. If this throws, no note is written
      // below.
      settle(body.activitySettleId, amount, {
        priceWaterId: one.id,
        priceBankId: one.priceBankId,
        payTime: one.payTime,
      })
      const { activityId } = oneOf(sheets.value, body.activitySettleId)
      noteBooks(call, activityId, '核销银行流水', `${one.accName} ¥${amount}`)
    },
  },
)
on('GET /activity/activitysettlepricelog/findByPriceWaterId', ({ query }) => ({
  result: logsOf(oneOf(flows.value, query.priceWaterId)).map((log) => {
    const {
      name: settleName,
      activityId,
      activityName,
    } = showSheet(oneOf(sheets.value, log.activitySettleId))
    return { ...log, settleName, activityId, activityName }
  }),
}))
