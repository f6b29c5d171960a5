/*
 * Describes the next step of a handover batch and of a settlement, as data for the ledgers of the
 * settlement desk. Each entry joins a button text, a question, the request and the messages for
 * success and failure. The tables are keyed by number, and a number without an entry offers no
 * step.
 */
import {
  acknowledgeHotelHandover,
  confirmHotelSettlement,
  markHotelHandoverSent,
  reconcileHotelSettlement,
} from '@/services/api/hotelSettlement.ts'
import { yuan } from '@/services/format/number.ts'
import type { HotelHandoverBatch, HotelSettlement } from '../lodging/handovers.ts'
import type { Step } from '../lodging/useLedger.ts'

export const handoverSteps: Record<number, Step<HotelHandoverBatch>> = {
  1: {
    text: '标记已发送',
    // A batch without a number is named by its id, so the question still says which one is meant.
    ask: ({ batchNo, id }) => ({
      title: '标记批次已发送',
      content: `确认已将交接批次「${batchNo || id}」发送给酒店前台？`,
    }),
    send: markHotelHandoverSent,
    done: '已标记发送',
    failed: '标记已发送失败',
  },
  2: {
    text: '确认已接收',
    ask: ({ batchNo, id }) => ({
      title: '确认酒店已接收',
      content: `确认酒店已核收交接批次「${batchNo || id}」？`,
    }),
    send: acknowledgeHotelHandover,
    done: '交接已确认',
    failed: '确认交接失败',
  },
}

export const settlementSteps: Record<number, Step<HotelSettlement>> = {
  1: {
    text: '完成对账',
    // Here the hotel's name comes first, and the settlement number steps in only if that is empty.
    ask: ({ hotelName, settlementNo }) => ({
      title: '完成对账',
      content: `确认「${hotelName || settlementNo}」对账无误并流转至待确认？`,
    }),
    send: reconcileHotelSettlement,
    done: '已进入待确认',
    failed: '完成对账失败',
  },
  2: {
    text: '确认结算',
    // The difference stands in the question because confirming locks the settlement: it is the
    // figure staff agree to.
    ask: ({ settlementNo, id, differenceAmount }) => ({
      title: '确认最终结算',
      content: `确认锁定结算单「${settlementNo || id}」（差异 ${yuan(differenceAmount)}）？`,
    }),
    send: confirmHotelSettlement,
    done: '结算单已确认',
    failed: '确认结算失败',
  },
}
