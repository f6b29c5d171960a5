import { reactive, ref } from 'vue'
import { usePagedList } from '@/components/usePagedList.ts'
import { listBadgePrintRecords } from '@/services/api/badges.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import type { BadgeDesk } from './badgeDesk.ts'
import { toBadgePrintRecord, type BadgePrintRecord } from './badgeModel.ts'

/** What was printed so far, batch by batch. */
export function useBadgeRecords(desk: BadgeDesk) {
  const list = usePagedList({
    load: pagesOf(desk.page, listBadgePrintRecords, toBadgePrintRecord),
    key: ({ id }: BadgePrintRecord) => id,
  })
  /** The batch whose badges are looked at */
  const openId = ref('')
  return reactive({ list, openId })
}
