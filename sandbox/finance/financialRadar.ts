/*
 * Answers one request with four open totals for a tenant: bank flows, receivables, invoices and
 * transfers. The handler picks the open rows of each kind and summed turns them into a count and
 * an amount, whose keys are spread into one flat object.
 */
import { shownFlows } from './bankFlows.ts'
import { on } from '../core.ts'
import { ofTenant, sheets } from './settlement.ts'
import { shownTransfers } from './transfers.ts'

/** What is still open on an account: how many, and how much. */
function summed<Row, Name extends string>(name: Name, rows: Row[], amountOf: (row: Row) => number) {
  // Rounding to cents comes after adding, so that 0.1 + 0.2 gives 0.3 and not a long fraction. No
  // rows give a count and an amount of 0.
  const amount = rows.reduce((sum, row) => sum + amountOf(row), 0)
  return { [`${name}Count`]: rows.length, [`${name}Amount`]: Math.round(100 * amount) / 100 }
}

on('GET /activity/activitysettle/financialRadar', (call) => {
  const income = ofTenant(sheets.value, call).filter((one) => one.type === 1 && one.priceStatus !== 3)
  const flows = ofTenant(shownFlows(), call).filter(({ status }) => status !== 1)
  // A transfer stays open until both sides have status 2. Its price is thus due twice: with a
  // price of 100, 100 arrived on one side and 30 on the other, 200 - 130 leaves 70.
  const transfers = ofTenant(shownTransfers(), call).filter(
    ({ priceStatus, buyPriceStatus }) => priceStatus !== 2 || buyPriceStatus !== 2,
  )
  return {
    radar: {
      ...summed('unmatchedWater', flows, ({ price, matchPrice }) => price - matchPrice),
      ...summed(
        'pendingReceivable',
        income.filter(({ priceStatus }) => priceStatus < 2),
        ({ price, arrivePrice }) => price - arrivePrice,
      ),
      ...summed(
        'pendingInvoice',
        income.filter(({ arrivePrice, invoiceStatus }) => arrivePrice > 0 && invoiceStatus !== 2),
        ({ price, invoice, arriveInvoice }) => (invoice || price) - arriveInvoice,
      ),
      ...summed(
        'pendingTransform',
        transfers,
        ({ price, arrivePrice, buyArrivePrice }) => 2 * price - arrivePrice - buyArrivePrice,
      ),
    },
  }
})
