import { computed, reactive, ref } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { getSettlementLockStatus, lockSettlement, unlockSettlement } from '@/services/api/settlement.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { textsOf } from '@/services/format/record.ts'
import { isOutage, isRefusal } from '@/services/request.ts'

/** Whose books, and the tenant that they belong to */
interface Books {
  activityId: string
  at: string
}

/** Servers say it in several ways. */
export const isClosed = (flag: unknown) => [true, 1, '1', 'true'].includes(flag as string)

async function readLock({ activityId, at }: Books) {
  try {
    const reply = await getSettlementLockStatus(activityId, at)
    return { locked: isClosed(reply.locked), ...lockedBy(reply) }
  } catch (error) {
    // Its path belongs to the commissions, which not everybody who keeps books may see
    if (isRefusal(error)) return { locked: false, ...lockedBy({}) }
    throw error
  }
}
const lockedBy = (reply: object) => textsOf({ ...reply }, 'lockTime', 'lockUser')

/** Right before a write: a colleague may have closed the books since they were loaded. `action` names it: "登记收付款" */
export async function refuseClosedBooks(books: Books, action: string) {
  const { locked } = await readLock(books).catch((error: unknown) => {
    throw isOutage(error) ? new Error('封账状态读取失败，请重试') : error
  })
  if (locked) throw new Outdated(`本场会议已结题封账，${action}已锁定，请先解除封账后再操作`)
}

/** Whether a conference's books are closed, and who closes and opens them. `reload` loads what the page shows. */
export function useBooksLock(books: () => Books, reload: () => unknown) {
  const state = useLoad(readLock, books)
  const busy = ref(false)
  const loadAll = () => Promise.all([state.reload({ quiet: true }), reload()])

  const close = useAction(
    async (reason: string) => {
      const { activityId, at } = books()
      await lockSettlement(activityId, reason, at)
      toastSuccess('本场已结题封账')
    },
    {
      ask: () => ({
        title: '再次确认结题封账',
        content: '封账后将立即锁定本场结算单与提成全部写操作，是否确认封账？',
        tone: 'danger',
      }),
      ...{ failed: '结题封账失败', lock: busy, reload: loadAll },
    },
  )

  const open = useAction(
    async (reason: string) => {
      const { activityId, at } = books()
      await unlockSettlement(activityId, reason, at)
      toastSuccess('已解除封账锁定')
    },
    {
      ask: (reason) => ({
        title: '再次确认解除封账',
        content: `解除封账原因：「${reason}」。确认恢复本场结算台账可编辑状态？`,
        tone: 'warning',
      }),
      ...{ failed: '解除封账失败', lock: busy, reload: loadAll },
    },
  )

  return reactive({
    /** Who closed them, and when; absent until it's known */
    state,
    /** Known to be closed */
    closed: computed(() => state.value?.locked ?? false),
    close,
    open,
    busy,
    /** To be awaited before each write that closed books forbid */
    guard: (action: string) => refuseClosedBooks(books(), action),
  })
}
