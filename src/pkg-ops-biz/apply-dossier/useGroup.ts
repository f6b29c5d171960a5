/*
 * Loads the members of an order's batch on demand and derives from them how many there are and
 * whether one can be refunded. Both follow the record and the member list.
 */
import { computed, reactive, ref, toRef, watch } from 'vue'
import { useLoad } from '@/components/useLoad.ts'
import { isRefundable } from '../apply-orders/applyOrders.ts'
import { readBatch } from '../apply-orders/orderSearch.ts'
import type { DossierState } from './useDossier.ts'

/** Those who registered together: asked for once somebody unfolds them, and again with the dossier. */
export function useGroup({ page, record }: DossierState) {
  const open = ref(false)
  const members = useLoad(async () => {
    // An order without a batch number gives an empty list, without a request.
    const { batchNo } = record.value!.order
    return batchNo ? readBatch(page, batchNo) : []
  })
  watch([open, toRef(record, 'value')], () => open.value && members.reload({ quiet: true }))

  return reactive({
    open,
    members,
    size: computed(() => {
      // The larger count wins: a `batchSize` of 3 with 5 members loaded gives 5, and an empty list
      // still gives 1. With neither known, the size is undefined.
      const counts = [record.value?.batchSize, members.value?.length].filter((count) => count !== undefined)
      return counts.length ? Math.max(...counts, 1) : undefined
    }),
    isRefundable: computed(() => [record.value!.order, ...(members.value ?? [])].some(isRefundable)),
  })
}
