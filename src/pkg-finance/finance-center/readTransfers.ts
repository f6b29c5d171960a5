import { listPriceTransforms } from '@/services/api/transfers.ts'
import { rowsOf } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toTransfer } from './transfers.ts'

export async function loadTransfers(query: object, at: string) {
  const { page } = await listPriceTransforms({ ...query }, at)
  return { ...page, list: rowsOf(page?.list).map(toTransfer) }
}

/** As the server has them now, of one counterparty or of all: no call answers with a single one. */
export const readTransfers = (transformUnitId: string | undefined, at: string) =>
  readAll(
    (part) => loadTransfers({ transformUnitId, ...part }, at),
    ({ id }) => id,
  )
