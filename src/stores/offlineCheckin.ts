import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { exclusively } from '@/platform/locks.ts'
import { scanSign } from '@/services/api/checkin.ts'
import { toastError } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { ApiError, isOutage } from '@/services/request.ts'
import { useAuthStore } from './auth.ts'
import {
  applyChanges,
  openRecords,
  type Change,
  type OfflineCheckinRecord,
  type OfflineCheckinStatus,
} from './offlineCheckinRecords.ts'

export type { OfflineCheckinRecord, OfflineCheckinStatus }

export interface OfflineSyncResult {
  synced: number
  conflicts: number
  /** Why records are still waiting, in words for staff; absent when none had to */
  waiting?: string
}

const UPLOAD = 'offline-checkin-upload'
const OTHER_TENANT = '属于其他公众号，请用有权限的账号登录后补传'

type Answer = Pick<OfflineCheckinRecord, 'status' | 'message'>

/** What the server says to a scan. Throws when it didn't say anything. */
async function ask(record: OfflineCheckinRecord, force: boolean, done: string): Promise<Answer> {
  const { activityId, scanCode, signType: type, placeId, appid } = record
  // Silent: one guest's refusal must not cover the next one at the door
  const at = { silentError: true, appidOverride: appid }
  try {
    const { alreadySigned } = await scanSign({ activityId, scanCode, type, placeId, force }, at)
    return { status: 'SYNCED', message: alreadySigned ? '已签到（幂等同步）' : done }
  } catch (error) {
    if (!(error instanceof ApiError) || error.kind === 'auth' || isOutage(error)) throw error
    return { status: 'CONFLICT', message: error.message }
  }
}

/** Scans that couldn't reach the server: kept on the device, uploaded when it answers again, each exactly once. */
export const useOfflineCheckinStore = defineStore('offlineCheckin', () => {
  const auth = useAuthStore()

  /** Newest first */
  const queue = shallowRef<readonly OfflineCheckinRecord[]>([])
  const syncing = ref(false)
  /** The latest upload that ended: pages with check-in figures reload after it */
  const lastRun = shallowRef<OfflineSyncResult>()

  const withStatus = (status: OfflineCheckinStatus) =>
    computed(() => queue.value.filter((record) => record.status === status))
  const pendingItems = withStatus('PENDING')
  const conflictItems = withStatus('CONFLICT')
  const syncedItems = withStatus('SYNCED')
  const pendingCount = computed(() => pendingItems.value.length)
  const conflictCount = computed(() => conflictItems.value.length)

  let soon: ReturnType<typeof setTimeout> | undefined
  const device = openRecords({
    onChanged() {
      // Another window may be uploading, with a change every moment
      soon ??= setTimeout(() => {
        soon = undefined
        void hydrate()
      }, 200)
    },
  })

  /** Takes in what the device holds; what this window hasn't saved yet stays. */
  async function hydrate() {
    queue.value = await device.read()
  }

  /** Answers whether it is saved. Where there is no room, the oldest that have arrived go. */
  async function change(changes: readonly Change[]): Promise<boolean> {
    queue.value = applyChanges(queue.value, changes)
    if (await device.write(changes)) return true
    const oldest = syncedItems.value.slice(Math.floor(syncedItems.value.length / 2))
    return oldest.length > 0 && change(oldest.map(({ localId }) => [localId, undefined]))
  }

  /** Ends when the scan is saved. One that already waits isn't queued again. */
  async function enqueue(
    activityId: string,
    scanCode: string,
    signType = 1,
    placeId?: string,
  ): Promise<OfflineCheckinRecord> {
    const scan = {
      activityId: normalizeId(activityId),
      scanCode: scanCode.trim(),
      signType,
      placeId: normalizeId(placeId) || undefined,
    }
    const keys = Object.keys(scan) as (keyof typeof scan)[]
    const same = pendingItems.value.find((record) => keys.every((key) => record[key] === scan[key]))
    const record = same ?? { ...scan, ...stampNow(), appid: auth.effectiveActivityAppid || undefined }
    const saved = await change(same ? [] : [[record.localId, record]])
    if (!saved) toastError('本机存储已满，离线签到未保存，请勿关闭应用', 4000)
    return record
  }

  function stampNow() {
    // A clock that was set back must not change the order
    const newest = Number(queue.value[0]?.localId.split('_')[1]) || 0
    const ms = Math.max(Date.now(), newest + 1)
    const random = Math.random().toString(36).slice(2, 7).padEnd(5, '0')
    return {
      localId: `off_${ms}_${random}`,
      scannedAt: new Date().toISOString().slice(0, 19).replace('T', ' '),
      status: 'PENDING' as const,
      message: '离线暂存，待恢复网络自动补传',
    }
  }

  const find = (localId: string) => queue.value.find((record) => record.localId === localId)

  async function settle({ localId }: OfflineCheckinRecord, answer: Answer) {
    const record = find(localId)
    if (record) await change([[localId, { ...record, ...answer }]])
  }

  const worksIn = (appid?: string) =>
    !appid ||
    auth.isSuperAdmin ||
    [auth.activeAppid, auth.user?.appid, ...auth.accounts.map((account) => account.appid)].includes(appid)

  /** Uploads what waits, of every conference. One run at a time, also among several windows. */
  async function syncPending(): Promise<OfflineSyncResult> {
    if (syncing.value || !pendingCount.value || !auth.token) return { synced: 0, conflicts: 0 }
    syncing.value = true
    try {
      return (lastRun.value = await exclusively(UPLOAD, uploadPending))
    } finally {
      syncing.value = false
    }
  }

  async function uploadPending(): Promise<OfflineSyncResult> {
    await hydrate() // another window may have sent some
    const counts = { SYNCED: 0, CONFLICT: 0, PENDING: 0 }
    const unanswered = new Set<string>()
    let failure: ApiError | undefined
    // Oldest first: nobody leaves before they came
    for (const { localId } of [...pendingItems.value].reverse()) {
      if (!auth.token) break // signed out meanwhile
      const record = find(localId)
      const guest = `${record?.activityId} ${record?.scanCode}`
      if (record?.status !== 'PENDING' || unanswered.has(guest) || !worksIn(record.appid)) continue
      try {
        const answer = await ask(record, false, '补传成功')
        await settle(record, answer)
        counts[answer.status]++
      } catch (error) {
        if (!(error instanceof ApiError)) throw error
        failure = error
        if (error.kind !== 'server') break
        unanswered.add(guest)
      }
    }
    const result = { synced: counts.SYNCED, conflicts: counts.CONFLICT }
    if (failure) {
      const reason = failure.kind === 'auth' ? '登录已失效' : '网络尚未恢复'
      return { ...result, waiting: `${reason}，仍有 ${pendingCount.value} 条待补传` }
    }
    const foreign = pendingItems.value.filter(({ appid }) => !worksIn(appid)).length
    return foreign ? { ...result, waiting: `仍有 ${foreign} 条${OTHER_TENANT}` } : result
  }

  /** Sends one record again; a run that is under way ends first. */
  const retryConflict = (localId: string, force = false): Promise<{ ok: boolean; message: string }> =>
    exclusively(UPLOAD, async () => {
      await hydrate()
      const record = find(localId)
      if (!record) return { ok: false, message: '未找到对应离线记录' }
      if (record.status === 'SYNCED') return { ok: true, message: record.message }
      if (!worksIn(record.appid)) return { ok: false, message: OTHER_TENANT }
      let answer: Answer
      try {
        answer = await ask(record, force, force ? '强签补传成功' : '重试补传成功')
      } catch (error) {
        if (error instanceof ApiError && error.kind === 'auth') return { ok: false, message: error.message }
        if (!isOutage(error)) throw error
        answer = { status: 'PENDING', message: '网络尚未恢复，已重新放回待补传队列' }
      }
      await settle(record, answer)
      return { ok: answer.status === 'SYNCED', message: answer.message }
    })

  async function removeItem(localId: string) {
    if (find(localId)) await change([[localId, undefined]])
  }

  const clearSynced = () => change(syncedItems.value.map(({ localId }) => [localId, undefined]))

  return {
    queue,
    syncing,
    lastRun,
    pendingItems,
    conflictItems,
    syncedItems,
    pendingCount,
    conflictCount,
    hydrate,
    enqueue,
    syncPending,
    retryConflict,
    removeItem,
    clearSynced,
  }
})
