import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { exclusively } from '@/platform/locks.ts'
import { scanSign } from '@/services/api/checkin.ts'
import { toastError } from '@/services/feedback.ts'
import { namesInQuestion } from '@/services/format/facts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne } from '@/services/format/record.ts'
import { ApiError, isOutage, isRefusal, isUndone } from '@/services/request.ts'
import { getToken } from '@/services/session.ts'
import { useAuthStore } from './auth.ts'
import {
  applyChanges,
  openRecords,
  type Change,
  type OfflineCheckinRecord,
  type OfflineCheckinStatus,
} from './offlineCheckinRecords.ts'
import {
  answered,
  guestOf,
  inTurn,
  isDue,
  isPutOff,
  missed,
  nobody,
  othersOf,
  postpone,
} from './offlineCheckinTurns.ts'

export type { OfflineCheckinRecord, OfflineCheckinStatus }

export interface OfflineSyncResult {
  synced: number
  conflicts: number
  /** Why records are still waiting, in words for staff; absent when none had to */
  waiting?: string
  /** What kind of failure ended the run */
  failure?: ApiError['kind']
}

const UPLOAD = 'offline-checkin-upload'
const PATIENCE = 18_000 // ms: nobody stands in line behind them, and a slow backend does the work anyway
const NO_RIGHT = '当前账号无法补传，请用该会议有签到权限的账号登录'

/** A scan that a desk is asking about */
export interface HeldScan {
  /** It has its answer */
  drop: () => void
  /** It got none */
  keep: () => Promise<OfflineCheckinRecord>
}

type Scan = [activityId: string, scanCode: string, signType?: number, placeId?: string, appid?: string]
type Answer = Pick<OfflineCheckinRecord, 'status' | 'message' | 'refused'>

/** What the server says to a scan. Throws when it didn't say anything. */
async function ask(record: OfflineCheckinRecord, force: boolean, done: string): Promise<Answer> {
  const { activityId, scanCode, signType: type, placeId, appid } = record
  // Silent: one guest's refusal must not cover the next one at the door
  const at = { silentError: true, appidOverride: appid, timeout: PATIENCE }
  try {
    const { alreadySigned } = await scanSign({ activityId, scanCode, type, placeId, force }, at)
    return { status: 'SYNCED', message: isOne(alreadySigned) ? '已签到（幂等同步）' : done }
  } catch (error) {
    if (!isRefusal(error)) throw error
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
  /** Has an open desk say on a card who was refused: a toast would cover the next one. False: not a scan of that desk */
  const tellDesk = shallowRef<(refused: OfflineCheckinRecord) => boolean>()
  /** False while the disk is full: some scans end with the app */
  const isSafe = ref(true)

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

  /** Answers whether all is saved. A second try is without the older half of those that have arrived: it makes room. */
  const change = async (changes: readonly Change[]): Promise<boolean> =>
    (await write(changes)) ||
    write(syncedItems.value.slice(syncedItems.value.length / 2).map(({ localId }) => [localId, undefined]))

  let later: ReturnType<typeof setTimeout> | undefined
  async function write(changes: readonly Change[]) {
    queue.value = applyChanges(queue.value, changes)
    isSafe.value = await device.write(changes)
    clearTimeout(later)
    if (!isSafe.value) later = setTimeout(write, 10_000, []) // staff may have made room
    return isSafe.value
  }

  const find = (localId: string) => queue.value.find((record) => record.localId === localId)

  // ---------- Scans come in ----------

  const toRecord = ([activityId, scanCode, signType = 1, placeId, appid]: Scan): OfflineCheckinRecord => ({
    activityId: normalizeId(activityId),
    scanCode: scanCode.trim(),
    signType,
    placeId: normalizeId(placeId) || undefined,
    ...stampNow(),
    appid: appid || undefined,
    userId: auth.user?.userId,
  })

  let latest = 0
  function stampNow() {
    // A clock that was set back must not change the order
    const newest = Number(queue.value[0]?.localId.split('_')[1]) || 0
    const ms = (latest = Math.max(Date.now(), newest + 1, latest + 1))
    const random = Math.random().toString(36).slice(2, 7).padEnd(5, '0')
    return {
      localId: `off_${ms}_${random}`,
      scannedAt: new Date().toISOString().slice(0, 19).replace('T', ' '),
      status: 'PENDING' as const,
      message: '离线暂存，待恢复网络自动补传',
    }
  }

  /** Ends when the scan is saved. One that already waits isn't queued again, unless the guest has left since. */
  async function save(record: OfflineCheckinRecord): Promise<OfflineCheckinRecord> {
    const before = othersOf(record, pendingItems.value).find(({ placeId }) => placeId === record.placeId)
    const same = before?.signType === record.signType ? before : undefined
    const saved = change(same ? [] : [[record.localId, record]])
    // A disk that has just failed isn't waited for: it may take seconds
    if (!isSafe.value || !(await saved)) toastError('本机存储已满，离线签到未保存，请勿关闭应用', 4000)
    return same ?? record
  }

  /** `appid` is the tenant of the conference. */
  const enqueue = (...scan: Scan) => save(toRecord(scan))

  /**
   * For a scan that is being asked about: should the app end before the answer, it's uploaded later. The answer drops
   * it; without one it's kept in the queue.
   */
  function hold(...scan: Scan): HeldScan {
    const record = toRecord(scan)
    const drop = () => device.drop(record.localId)
    let kept: Promise<OfflineCheckinRecord> | undefined
    device.hold(record)
    return {
      drop() {
        drop()
        putOff.value = answered(putOff.value, record) // so others may be, too
      },
      keep: () => (kept ??= save(record).finally(drop)), // by now the queue has it, or one that says the same
    }
  }

  /** Whether a scan has to be kept, since the guest's last one still waits: nobody leaves before they came. */
  const isBehind = (activityId: string, scanCode: string, signType: number) =>
    othersOf(toRecord([activityId, scanCode]), pendingItems.value).some(
      (other) => other.signType !== signType,
    )

  // ---------- Scans go out ----------

  async function settle({ localId }: OfflineCheckinRecord, answer: Answer) {
    const record = find(localId)
    if (record) await change([[localId, { ...record, ...answer }]])
  }

  const accessTo = (activityId: string) => auth.getAccessState('pkg-onsite/sign-center/index', { activityId })

  /** Asks the backend again before it says no. */
  async function mayCheckIn(activityId: string) {
    if (!accessTo(activityId).allowed) await auth.refreshActivityEntitlement(activityId)
    return accessTo(activityId).allowed
  }

  /** A refusal can be the guest's or the user's. Where only the backend knows the rights, the one who scanned can tell. */
  async function refusedTo({ activityId, userId }: OfflineCheckinRecord) {
    await auth.refreshActivityEntitlement(activityId, true) // taken away meanwhile, perhaps
    const { allowed, reason } = accessTo(activityId)
    if (!allowed) return 'user'
    const isKnown = reason === 'allowed' || reason === 'super_admin'
    return isKnown || !userId || userId === auth.user?.userId ? 'guest' : 'either'
  }

  /** Undefined: somebody else must upload it. */
  async function upload(record: OfflineCheckinRecord): Promise<Answer | undefined> {
    if (!(await mayCheckIn(record.activityId))) return undefined
    const answer = await ask(record, false, '补传成功')
    const to = answer.status === 'CONFLICT' ? await refusedTo(record) : 'guest'
    if (to === 'guest') return answer
    if (to === 'either') await settle(record, { ...answer, status: 'PENDING', refused: true })
  }

  /** Behind the login page the last session is still known, and somebody else may have signed in elsewhere. */
  const isSignedIn = () => auth.isLoggedIn && auth.token === getToken()

  const putOff = shallowRef(nobody)
  watch(pendingCount, (count) => count || (putOff.value = nobody), { flush: 'sync' })

  /**
   * Uploads what waits, of every conference, until somebody gets no answer. One run at a time, also among several
   * windows. When, the courier decides, or staff by hand.
   */
  async function syncPending(): Promise<OfflineSyncResult> {
    if (syncing.value || !pendingCount.value || !isSignedIn()) return { synced: 0, conflicts: 0 }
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
    const untold: string[] = []
    /** Conferences where this user may not check in, and guests whom a colleague scanned and who were refused to them */
    const barred = new Set<string>()
    const isBarred = (record: OfflineCheckinRecord) =>
      barred.has(record.activityId) || (barred.has(guestOf(record)) && record.userId !== auth.user?.userId)
    let failure: ApiError | undefined
    const tried = new Set<string>()
    /** Whoever has come meanwhile may be next */
    const next = () =>
      inTurn(putOff.value, pendingItems.value).find(
        (record) => !tried.has(record.localId) && !isBarred(record),
      )
    for (let record = next(); record && isSignedIn(); record = next()) {
      tried.add(record.localId)
      try {
        const answer = await upload(record)
        if (!answer) {
          const { activityId } = record
          barred.add(accessTo(activityId).allowed ? guestOf(record) : activityId)
          continue
        }
        putOff.value = answered(putOff.value, record)
        await settle(record, answer)
        counts[answer.status]++
        const isRefused = answer.status === 'CONFLICT'
        if (isRefused && !tellDesk.value?.({ ...record, ...answer })) untold.push(record.scanCode)
      } catch (error) {
        if (!(error instanceof ApiError)) throw error
        failure = error
        putOff.value = missed(putOff.value, record, isUndone(error))
        break
      }
    }
    putOff.value = postpone(failure ? putOff.value : nobody, ...barred)
    if (untold.length) toastError(`${namesInQuestion(untold, '条')}离线签到被拒绝，请在离线队列中处理`, 4000)
    const result = { synced: counts.SYNCED, conflicts: counts.CONFLICT }
    if (failure) {
      const reason = failure.kind === 'auth' ? '登录已失效' : '网络尚未恢复'
      const waiting = `${reason}，仍有 ${pendingCount.value} 条待补传`
      return { ...result, waiting, failure: failure.kind }
    }
    const left = pendingItems.value.filter(isBarred).length
    return left ? { ...result, waiting: `仍有 ${left} 条${NO_RIGHT}` } : result
  }

  /** Sends one record again; a run that is under way ends first. */
  const retryConflict = (localId: string, force = false) =>
    exclusively(UPLOAD, async () => {
      await hydrate()
      return retry(localId, force)
    })

  async function retry(localId: string, force: boolean): Promise<{ ok: boolean; message: string }> {
    const record = find(localId)
    if (!record) return { ok: false, message: '未找到对应离线记录' }
    if (record.status === 'SYNCED') return { ok: true, message: record.message }
    if (!(await mayCheckIn(record.activityId))) return { ok: false, message: NO_RIGHT }
    const before = othersOf(record, pendingItems.value).find((other) => other.localId < localId)
    const outcome = before && (await retry(before.localId, false))
    if (outcome && find(before.localId)?.status === 'PENDING') return outcome
    let answer: Answer
    try {
      answer = await ask(record, force, force ? '强签补传成功' : '重试补传成功')
    } catch (error) {
      if (error instanceof ApiError && error.kind === 'auth') return { ok: false, message: error.message }
      if (!isOutage(error)) throw error
      answer = { status: 'PENDING', message: '网络尚未恢复，已重新放回待补传队列' }
    }
    if (answer.status === 'CONFLICT' && (await refusedTo(record)) === 'user')
      return { ok: false, message: NO_RIGHT }
    await settle(record, answer)
    return { ok: answer.status === 'SYNCED', message: answer.message }
  }

  async function removeItem(localId: string) {
    if (find(localId)) await change([[localId, undefined]])
  }

  const clearSynced = () => change(syncedItems.value.map(({ localId }) => [localId, undefined]))

  return {
    queue,
    syncing,
    lastRun,
    tellDesk,
    isSafe,
    pendingItems,
    conflictItems,
    syncedItems,
    pendingCount,
    conflictCount,
    isDue: computed(() => isDue(putOff.value, pendingItems.value)),
    /** The latest upload for this conference got no answer, and nobody there has got one since */
    isHeldUp: (activityId: string) => isPutOff(putOff.value, activityId),
    find,
    hydrate,
    enqueue,
    hold,
    isBehind,
    syncPending,
    retryConflict,
    removeItem,
    clearSynced,
  }
})
