/*
 * Runs jobs over all experts of a conference: identity documents are inspected, and missing payee
 * data are filled in from the archive. Each job asks first, makes one call, tells the counts in a
 * dialog and has the ledger reloaded. The state of the inspection service is read at setup and
 * again after each inspection. From the result of an inspection staff can go straight to the
 * abnormal experts in the ledger.
 */
import { reactive } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { guestBatchFillFromArchive } from '@/services/api/expertFees.ts'
import { guestBatchInspectIdCards, guestIdCardVisionHealth } from '@/services/api/expertTrips.ts'
import { hostDialog, openHostModal, whileLoading } from '@/services/feedback.ts'
import { countOf, type Row } from '@/services/format/record.ts'
import { toFillCounts } from './feeLedger.ts'
import type { FeeLedger } from './useFeeLedger.ts'

/** Work on the data of all experts at once: identity documents are checked, missing payee data are filled in. */
export function useFeeTools({ page, showOnly, reload }: FeeLedger) {
  const { activityId } = page

  const health = useLoad(async () => {
    // A reply without a result counts as healthy: only an explicit circuitOpen of true or enabled
    // of false says otherwise.
    const { result = {} } = await guestIdCardVisionHealth(activityId, page.at)
    return {
      healthy: result.circuitOpen !== true && result.enabled !== false,
      /** A person has to look at them */
      waiting: countOf(result.degradedCount ?? result.pendingReviewCount),
    }
  })
  void health.reload({ quiet: true })

  async function tell(result: Row) {
    // Decides the shape of the dialog: with 0 there is a single button in the success tone, with 2
    // there is also a cancel, and confirming leads to the list.
    const abnormal = countOf(result.abnormalCount)
    const content = [
      `共检测 ${countOf(result.inspectedCount ?? result.totalCount)} 位专家：通过 ${countOf(result.passedCount)} 位`,
      `异常待复核 ${abnormal} 位`,
      `降级待人审 ${countOf(result.degradedCount)} 位。`,
    ].join('、')
    const { confirm } = await openHostModal({
      title: 'AI 身份证巡检完成',
      content,
      showCancel: abnormal > 0,
      ...(abnormal ? { confirmText: '查看异常名单' } : { confirmText: '知道了', tone: 'success' }),
    })
    // Both are tested because with nothing abnormal the same button merely closes the dialog.
    if (confirm && abnormal) void showOnly('idCardAbnormal')
  }

  const inspect = useAction(
    async (which: 'onlyUnverified' | 'onlyDegraded') => {
      // The computed key has to come last to override one of the two defaults: onlyDegraded gives
      // onlyUnverified false and onlyDegraded true.
      const query = { activityId, onlyUnverified: false, onlyDegraded: false, [which]: true }
      const inspected = () => guestBatchInspectIdCards(query, page.at)
      const { result = {} } = await whileLoading('AI 巡检证件中...', inspected)
      // Not awaited, so the action can end and the ledger reload while the dialog is still open.
      void tell(result)
    },
    {
      ask: (which) =>
        which === 'onlyDegraded'
          ? {
              title: '复检降级待审身份证',
              content: '将对此前因超时降级待人工复核的身份证重新执行 AI 清晰度与面别核验，确认执行？',
            }
          : {
              title: '一键 AI 巡检身份证',
              content: '将对本场会议已上传但未检测的专家身份证正反面执行 AI 完整性与姓名核验，确认启动？',
            },
      failed: '巡检失败',
      // An inspection changes the experts and also how many wait for a person, so both are read
      // again.
      reload: (how) => Promise.all([health.reload(how), reload(how)]),
    },
  )

  const fill = useAction(
    async () => {
      // No ids are given, so this is about the whole conference; fillFromArchive in useFeeWrites
      // names the ticked experts instead.
      const reply = await guestBatchFillFromArchive({ activityId }, page.at)
      const { filled, locked, namesakes } = toFillCounts(reply)
      // At most three names are spelled out while the count stays complete: five namesakes give 5
      // 位 and three names.
      const names = namesakes.slice(0, 3).join('、')
      // A locked count of 0 and an empty names text are falsy, and the filter below drops them, so
      // the dialog mentions only what occurred.
      const content = [
        `成功补齐 ${filled} 位专家`,
        locked && `跳过已锁定 ${locked} 位`,
        names && `同名冲突跳过 ${namesakes.length} 位（${names}）`,
      ]
      void hostDialog.alert({
        title: '专家库补齐完成',
        content: content.filter(Boolean).join('；'),
        confirmText: '知道了',
      })
    },
    {
      ask: () => ({
        title: '从往期专家库补齐收款与证件',
        content:
          '将为本场会议缺失银行卡/开户行/身份证的专家自动匹配往期档案补空（绝不覆盖已有字段，自动跳过已打款与已放弃）。确认执行？',
      }),
      failed: '补齐失败',
      reload,
    },
  )

  return reactive({ health, inspect, fill })
}
