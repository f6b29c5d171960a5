import { computed, reactive } from 'vue'
import { Outdated } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getSettlementLockStatus, lockSettlement, unlockSettlement } from '@/services/api/settlement.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { textsOf } from '@/services/format/record.ts'
import { ApiError, unlessDenied } from '@/services/request.ts'

/** Whose books, and the tenant that they belong to */
interface Books {
  activityId: string
  at: string
}

/** Servers say it in several ways. */
export const isClosed = (flag: unknown) => [true, 1, '1', 'true'].includes(flag as string)

async function readLock({ activityId, at }: Books) {
  // Its path belongs to the commissions, which not everybody who keeps books may see
  const reply = await unlessDenied(getSettlementLockStatus(activityId, at))
  return { locked: isClosed(reply?.locked), ...textsOf({ ...reply }, 'lockTime', 'lockUser') }
}

/** Right before a write: a colleague may have closed the books since they were loaded. `action` names it: "登记收付款" */
export async function refuseClosedBooks(books: Books, action: string) {
  const { locked } = await readLock(books).catch((error: unknown) => {
    throw error instanceof ApiError && error.reported ? error : new Error('封账状态读取失败，请重试')
  })
  if (locked) throw new Outdated(`本场会议已结题封账，${action}已锁定，请先解除封账后再操作`)
}

/** Whether a conference's books are closed, and who closes and opens them. `reload` loads what the page shows. */
export function useBooksLock(books: () => Books, reload: () => unknown) {
  const state = useLoad(readLock, books)
  const about = (name: string, change: typeof lockSettlement, done: string) => ({
    toForm: () => ({ reason: '' }),
    async save({ reason }: { reason: string }) {
      const { activityId, at } = books()
      await change(activityId, reason.trim(), at)
      toastSuccess(done)
    },
    name,
    closesUnsure: () => true,
    reload: () => Promise.all([state.reload({ quiet: true }), reload()]),
  })

  const closing = useRecordForm({
    ...about('封账说明', lockSettlement, '本场已结题封账'),
    ask: () => ({
      title: '再次确认结题封账',
      content: '封账后将立即锁定本场结算单与提成全部写操作，是否确认封账？',
      tone: 'danger',
    }),
    failed: '结题封账失败',
  })

  const opening = useRecordForm({
    ...about('解除封账原因', unlockSettlement, '已解除封账锁定'),
    wrong: ({ reason }) => (reason.trim() ? '' : '请填写解除封账原因'),
    ask: (): HostModalOptions => ({
      title: '再次确认解除封账',
      content: `解除封账原因：「${opening.value!.reason.trim()}」。确认恢复本场结算台账可编辑状态？`,
      tone: 'warning',
    }),
    failed: '解除封账失败',
  })

  return reactive({
    /** Who closed them, and when; absent until it's known */
    state,
    /** Known to be closed */
    closed: computed(() => state.value?.locked ?? false),
    /** Why they are closed, or opened again */
    closing,
    opening,
    /** To be awaited before each write that closed books forbid */
    guard: (action: string) =>
      refuseClosedBooks(books(), action).catch((error: unknown) => {
        if (error instanceof Outdated) void state.reload({ quiet: true })
        throw error
      }),
  })
}
