/*
 * Builds two ledgers, one of handover batches and one of settlements, from the same page, limit,
 * lock ref and change callback. Each ledger also gets a loader, a converter for its rows and a
 * table of steps. A step holds its text, the question put to the user, the call to send and the
 * words for success and failure. Both ledgers leave as one reactive object with a joint age and a
 * joint reload.
 */
import { computed, reactive, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import {
  acknowledgeHotelHandover,
  confirmHotelSettlement,
  listHotelHandovers,
  listHotelSettlements,
  markHotelHandoverSent,
  reconcileHotelSettlement,
} from '@/services/api/hotelSettlement.ts'
import { yuan } from '@/services/format/number.ts'
import {
  handoverTitle,
  settlementTitle,
  toHandover,
  toSettlement,
  type HotelHandoverBatch,
  type HotelSettlement,
} from '../lodging/handovers.ts'
import { useLedger, type Step } from '../lodging/useLedger.ts'

/**
 * Entries exist for 1 and 2 alone; a lookup with another number gives undefined, though the Record
 * type doesn't say so.
 */
const handoverSteps: Record<number, Step<HotelHandoverBatch>> = {
  1: {
    text: '标记已发送',
    ask: (batch) => ({
      title: '标记交接名单已发送',
      content: `确认已将「${handoverTitle(batch)}」发送给酒店前台？标记后可进行酒店确认交接。`,
    }),
    send: markHotelHandoverSent,
    done: '已标记为已发送',
    failed: '标记已发送失败',
  },
  2: {
    text: '确认交接',
    ask: (batch) => ({
      title: '确认酒店已接收交接单',
      content: `确认酒店已核收「${handoverTitle(batch)}」并完成交接？`,
    }),
    send: acknowledgeHotelHandover,
    done: '交接单已确认',
    failed: '确认交接失败',
  },
}

/**
 * The warning appears for a difference other than 0, negative ones included; with 0 the text ends
 * after the sentence that nothing can be changed later.
 */
function lockQuestion(settlement: HotelSettlement) {
  const { systemAmount, hotelAmount, differenceAmount } = settlement
  const sums = `系统 ${yuan(systemAmount)} / 酒店 ${yuan(hotelAmount)}`
  const warning = `\n注意：当前存在 ${yuan(differenceAmount)} 差异金额，若仍有未处理差异项，服务端将拦截确认。`
  return {
    title: '确认酒店结算单',
    content: `确认锁单结算「${settlementTitle(settlement)}」（${sums}）？确认后不可修改。${differenceAmount ? warning : ''}`,
  }
}
const settlementSteps: Record<number, Step<HotelSettlement>> = {
  1: {
    text: '发起对账',
    ask: (settlement) => ({
      title: '发起酒店账单对账',
      content: `将对「${settlementTitle(settlement)}」执行系统账单与酒店账单核对，确认发起？`,
    }),
    send: reconcileHotelSettlement,
    done: '对账已完成，请核对差异后确认结算',
    failed: '发起对账失败',
  },
  2: {
    text: '确认结算',
    ask: lockQuestion,
    send: confirmHotelSettlement,
    done: '结算单已确认',
    failed: '确认结算失败',
  },
}

/** The latest handovers and settlements of the whole conference, whichever hotel is chosen. */
export function useHandoverTab(page: PageState, lock: Ref<boolean>, changed: () => unknown) {
  const common = { page, limit: 20, lock, changed }
  const handovers = useLedger({
    ...common,
    load: listHotelHandovers,
    toEntry: toHandover,
    steps: handoverSteps,
  })
  const settlements = useLedger({
    ...common,
    load: listHotelSettlements,
    toEntry: toSettlement,
    steps: settlementSteps,
  })
  // Handovers loaded at 500 and settlements at 300 give a loadedAt of 300, so a caller that
  // compares it with the time of a change reloads both as soon as one is old.
  return reactive({
    handovers,
    settlements,
    /** The older of the two */
    loadedAt: computed(() => Math.min(handovers.list.loadedAt, settlements.list.loadedAt)),
    // Only the handovers follow `how`; the settlements reload quietly even when it is left out.
    reload: (how?: { quiet: boolean }) =>
      Promise.all([handovers.list.reload(how), settlements.list.reload({ quiet: true })]),
  })
}
