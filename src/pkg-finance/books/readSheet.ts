/*
 * Fetches one settle sheet afresh and throws when the reply holds none.
 */
import { getActivitySettle } from '@/services/api/settlement.ts'
import { toActivitySettle, type ActivitySettle } from './settleSheets.ts'

/** The sheet as the backend has it now */
export async function readSheet(id: string, at: string): Promise<ActivitySettle> {
  const { activitySettle, data } = await getActivitySettle(id, at)
  // An empty reply becomes a sheet without an id, which the next check refuses.
  const sheet = toActivitySettle(activitySettle ?? data ?? {})
  if (!sheet.id) throw new Error('未找到该结算单记录或已删除')
  return sheet
}
