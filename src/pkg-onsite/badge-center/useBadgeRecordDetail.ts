/*
 * Loads one print batch and derives from its items what can be ticked, voided or printed again.
 * Ticks narrow the valid items, and a reprint takes the ticked ones or, without ticks, the valid
 * ones. Confirming, cancelling and voiding share one lock and one refresh, which rereads this
 * batch and then calls the center's own reload. A reprint sends nothing itself: it closes the
 * batch and hands the order ids to the center's export.
 */
import { computed, reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import {
  cancelBadgePrintRecord,
  confirmBadgePrintRecord,
  getBadgePrintRecord,
  voidBadgePrintItems,
} from '@/services/api/badges.ts'
import { toastInfo, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { toBadgePrintRecord, type BadgePrintItem, type BadgePrintRecord } from './badgeModel.ts'
import { useBadgeCenter } from './useBadgeCenter.ts'

/** One batch, badge by badge. */
export function useBadgeRecordDetail(id: string) {
  const center = useBadgeCenter()
  const problem = ref('')
  const load = useLoad(async (): Promise<BadgePrintRecord> => {
    try {
      const { record, msg } = await getBadgePrintRecord(id, center.page.at)
      // A reply without a record counts as a failure, so the mapping below can rely on having one.
      if (!record) throw new Error(msg || '未获取到打印记录详情')
      return toBadgePrintRecord(record)
    } catch (error) {
      // The text is kept for display and the error thrown on, so that useLoad sees the failure
      // too.
      problem.value = (error as Error).message || '加载打印明细失败'
      throw error
    }
  })
  void load.reload()

  const items = computed(() => load.value?.items ?? [])
  const valid = computed(() => items.value.filter(({ voided }) => !voided))

  const tickedIds = ref<string[]>([])
  // Matched against the valid items: an id whose badge has been voided since drops out here, even
  // though it is still in tickedIds.
  const ticked = computed(() => valid.value.filter((item) => tickedIds.value.includes(item.id)))
  // With 3 valid and 2 ticked this is false, so tickAll ticks the three; called again, it clears
  // them. With no valid items 0 equals 0, and tickAll just sets an empty list.
  const allTicked = computed(() => ticked.value.length === valid.value.length)
  const tickAll = () => (tickedIds.value = allTicked.value ? [] : valid.value.map((item) => item.id))

  async function refresh() {
    await load.reload({ quiet: true })
    center.reloadPrinted()
  }
  const busy = ref(false)
  const changing = { cut: 28, lock: busy, recheck: refresh, refused: refresh }

  const confirmBatchOutput = useAction(
    async () => {
      await confirmBadgePrintRecord(id, center.page.at)
      toastSuccess('已确认批次出卡')
      await refresh()
    },
    {
      ...changing,
      ask: () => ({
        title: '确认打印批次已出卡',
        content: '确认该待确认打印批次已完成纸质出卡？确认后将计入正式已打印次数。',
        confirmText: '确认出卡',
      }),
      failed: '确认失败',
    },
  )

  const cancelPendingBatch = useAction(
    async () => {
      await cancelBadgePrintRecord(id, center.page.at)
      toastInfo('已取消该打印批次')
      await refresh()
    },
    {
      ...changing,
      ask: () => ({
        title: '取消待确认打印批次',
        content: '取消后该批次将标记为「已取消」，不计入正式已打印次数。确认取消？',
        confirmText: '确认取消',
        tone: 'danger',
      }),
      failed: '取消失败',
    },
  )

  const voidBatchItem = useAction(
    async ({ id: itemId }: BadgePrintItem, voidReason: string) => {
      // The item's own id goes out here, renamed because the outer id is the batch's.
      await voidBadgePrintItems({ itemId, voidReason }, center.page.at)
      toastSuccess('证件已作废')
      await refresh()
    },
    {
      ...changing,
      ask: ({ contact, badgeNo }, reason) => ({
        title: '确认作废单张胸卡',
        content: `确定作废「${contact || '该参会人'}」（${badgeNo || '无编号'}）的胸卡记录？原因：${reason}`,
        confirmText: '确认作废',
        tone: 'danger',
      }),
      failed: '作废失败',
    },
  )

  /** Of those ticked, else of all that are still valid. */
  function startBatchReprint(reason: string) {
    const targets = ticked.value.length ? ticked.value : valid.value
    // Several badges may belong to one order, and some to none: '7', '7', '' becomes ['7'].
    const applyOrderIds = [...new Set(targets.map(({ applyOrderId }) => applyOrderId).filter(Boolean))]
    if (!applyOrderIds.length) return void toastWarning('所选记录缺少报名订单 ID，无法补打')
    // Comes after the check above, so a refused reprint leaves the batch open.
    center.records.openId = ''
    center.exports.configure({ sourceRecordId: id, reprintReason: reason.trim(), applyOrderIds })
  }

  return reactive({
    load,
    problem,
    busy,
    items,
    valid,
    tickedIds,
    ticked,
    allTicked,
    tickAll,
    confirmBatchOutput,
    cancelPendingBatch,
    voidBatchItem,
    startBatchReprint,
  })
}
