/*
 * Checks the offline check-in queue end to end against a fake server, a fake disk and the test
 * environment's local storage. A test opens one or more stores, each on its own Pinia, queues
 * scans, chooses replies through answers and rights, then compares the uploads in sent with the
 * records left in the queue. The mocks and the tests share disk, diskFull, answers, rights and
 * sent, so beforeEach has to reset them before a store opens. The queue lists the newest scan
 * first, and the expected orders rely on that.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Entry } from '@/platform/durable.ts'
import { appVisible } from '@/platform/pages.ts'
import { feedbackHostState, hideHostToast, registerFeedbackHost } from '@/services/feedback.ts'
import { removeSession, sessionKeys, writeSession } from '@/services/session.ts'
import { useOfflineCheckinStore } from './offlineCheckin.ts'

/**
 * Tests replace, cut and count the text under this key directly, so it has to be the one under
 * which the store keeps its queue.
 */
const QUEUE = 'kzn_mobile_offline_checkin_queue'

/** The disk outlives the app; undefined: it can't be used */
let disk: Map<string, unknown> | undefined
/**
 * While true, a write answers false and changes nothing, but reading still works; an undefined
 * disk can't be read either.
 */
let diskFull: boolean
// Vitest lifts this above the imports, so disk and diskFull may be touched only inside the inner
// functions, which run later. Read by the factory itself, they would not be initialized yet.
vi.mock('@/platform/durable.ts', () => ({
  durableValues: () => ({
    read: async () => disk && [...disk.values()],
    async write(entries: Entry<unknown>[]) {
      if (diskFull) return false
      for (const [key, value] of entries) {
        // An entry without a value is a deletion, so one write can both store and remove records.
        if (value === undefined) disk?.delete(key)
        else disk?.set(key, value)
      }
      return disk !== undefined
    },
  }),
}))

// An ended session opens the login page, later than the test's own page lives
vi.mock('@/platform/pages.ts', async (real) => ({ ...(await real<object>()), relaunch: () => true }))

/** What the server says to a code; nothing: it was checked in. "lost": no reply */
let answers: Record<string, object | 'lost' | 'Wi-Fi login'>
/** Uploads in their order, such as "KZ-05 in @wxA" */
let sent: string[]

/** What the user may do in the conference; a "no reply" says nothing */
let rights: object | undefined

/**
 * Stands in for fetch. A rejected promise means no reply, while refusals arrive as JSON with HTTP
 * status 200 and their own code in the body.
 */
async function server(url: string, { body, headers }: { body: string; headers: Record<string, string> }) {
  if (url.includes('entitlement')) {
    if (rights) return Response.json({ code: 200, ...rights })
    throw new TypeError('Failed to fetch')
  }
  const { scanCode, type, force } = JSON.parse(body)
  const how = `${type === 2 ? 'out' : 'in'}${force ? ' forced' : ''}`
  // Logged before the reply is decided, so uploads that get lost count as well. Without a tenant
  // header the last part drops out.
  sent.push([scanCode, how, headers['X-Appid'] && `@${headers['X-Appid']}`].filter(Boolean).join(' '))
  await null
  const answer = answers[scanCode] ?? {}
  if (answer === 'lost') throw new TypeError('Failed to fetch')
  // The HTML page comes with status 200, so only its body shows that it isn't the backend. In the
  // other case the answer is spread last: { code: 401 } replaces the 200.
  return answer === 'Wi-Fi login' ? new Response('<html>') : Response.json({ code: 200, ...answer })
}
const unsaved = '本机存储已满，离线签到未保存，请勿关闭应用'
const refusal = { code: 500, msg: '该报名尚未付款 (fail)' }

/** A window opens, or the killed app starts again: memory is new, the device's storage isn't. */
async function open() {
  // A new Pinia gives a new store, while stores opened earlier keep working on theirs. That is how
  // one test plays several windows.
  setActivePinia(createPinia())
  const store = useOfflineCheckinStore()
  await store.hydrate()
  return store
}
/**
 * Records with the same code collapse into one entry, and the last in the queue, the oldest, wins.
 */
const state = ({ queue }: Awaited<ReturnType<typeof open>>) =>
  Object.fromEntries(queue.map(({ scanCode, status, message }) => [scanCode, `${status} ${message}`]))

let removeHost: () => void
beforeEach(() => {
  removeHost = registerFeedbackHost(1)
  vi.stubGlobal('fetch', server)
  disk = new Map()
  diskFull = false
  answers = {}
  rights = undefined
  sent = []
  writeSession(sessionKeys.token, 'token')
  writeSession(sessionKeys.appid, 'wxA')
})
// Another window's change is taken in 0.2 s later
afterAll(() => new Promise((resolve) => setTimeout(resolve, 250)))
afterEach(() => {
  removeHost()
  hideHostToast()
  vi.restoreAllMocks()
  // Has to come before localStorage.clear(): one test puts a stub in its place that has no clear
  // method.
  vi.unstubAllGlobals()
  Object.values(sessionKeys).forEach(removeSession)
  localStorage.clear()
})

it('uploads each scan once', async () => {
  const store = await open()
  const first = await store.enqueue(' 1001 ', ' KZ-05 ', 1, '7')
  expect(first).toMatchObject({ activityId: '1001', scanCode: 'KZ-05', placeId: '7', status: 'PENDING' })
  expect(await store.enqueue('1001', 'KZ-05', 1, '7')).toBe(first)
  // From here on scans carry an earlier time than the first one, so an order by time alone would
  // send KZ-05 out before it came in.
  vi.spyOn(Date, 'now').mockReturnValue(0) // the phone's clock was set back
  await store.enqueue('1001', 'KZ-05', 2, '7')
  await store.enqueue('1001', 'KZ-03')
  await store.enqueue('1001', 'KZ-20')
  // A text "0" counts as not signed yet, so KZ-05 gets the plain success message, and only KZ-20
  // the one for a repeated check-in.
  answers = { 'KZ-03': refusal, 'KZ-05': { alreadySigned: '0' }, 'KZ-20': { alreadySigned: true } }

  const [result, second] = await Promise.all([store.syncPending(), store.syncPending()])
  // The three are KZ-20 and both records of KZ-05; KZ-03 is the conflict. The second call overlaps
  // the first and finds nothing left to do.
  expect([result, second]).toEqual([
    { synced: 3, conflicts: 1 },
    { synced: 0, conflicts: 0 },
  ])
  expect(feedbackHostState.toast?.message).toBe('「KZ-03」离线签到被拒绝，请在离线队列中处理')
  expect(sent).toEqual(['KZ-20 in @wxA', 'KZ-03 in @wxA', 'KZ-05 in @wxA', 'KZ-05 out @wxA'])
  expect(state(store)).toEqual({
    'KZ-20': 'SYNCED 已签到（幂等同步）',
    'KZ-03': 'CONFLICT 该报名尚未付款 (fail)',
    'KZ-05': 'SYNCED 补传成功',
  })
  // Only a waiting scan absorbs its duplicate. Once it is uploaded, the same code makes a new
  // record.
  expect(await store.enqueue('1001', 'KZ-05', 1, '7')).not.toBe(first)
})

it.each([
  ['no reply', 'lost', '网络尚未恢复，仍有 3 条待补传'],
  ['the session ended', { code: 401 }, '登录已失效，仍有 3 条待补传'],
  ['not the backend', 'Wi-Fi login', '网络尚未恢复，仍有 3 条待补传'],
] as const)('leaves waiting what nobody answered: %s', async (_, answer, waiting) => {
  const store = await open()
  await store.enqueue('1001', 'KZ-01')
  await store.enqueue('1001', 'KZ-02')
  await store.enqueue('1001', 'KZ-02', 2)
  await store.enqueue('1001', 'KZ-04')
  answers = { 'KZ-02': answer }
  expect(await store.syncPending()).toMatchObject({ synced: 1, conflicts: 0, waiting })
  // KZ-04 is answered, then KZ-02 ends the run. Its two records and KZ-01 make the 3 that wait.
  expect(sent).toEqual(['KZ-04 in @wxA', 'KZ-02 in @wxA'])
})

it('asks first about whoever came last: again after a crowd, and in the middle of a run', async () => {
  const store = await open()
  await store.enqueue('1001', 'KZ-01')
  await store.enqueue('1001', 'KZ-02')
  answers = { 'KZ-02': { code: 429 } }
  await store.syncPending()
  expect([store.isDue, store.isHeldUp('1001'), store.isHeldUp('2001')]).toEqual([false, true, false])
  store.hold('1001', 'KZ-04').drop() // answered at the desk: so may others be
  expect([store.isDue, store.isHeldUp('1001')]).toEqual([true, false])
  answers = { 'KZ-02': refusal }
  // Called during the run, it queues KZ-03, which then overtakes KZ-01 although that one has
  // waited longer. The promise is truthy, so the answer is true at once.
  store.tellDesk = () => !!store.enqueue('1001', 'KZ-03')
  expect(await store.syncPending()).toEqual({ synced: 2, conflicts: 1 })
  expect(sent.join()).toBe('KZ-02 in @wxA,KZ-02 in @wxA,KZ-03 in @wxA,KZ-01 in @wxA')
})

it('lets all others go before those who got no answer, and nobody leaves before they came', async () => {
  const store = await open()
  await store.enqueue('1001', 'KZ-02')
  await store.enqueue('2001', 'KZ-03')
  await store.enqueue('1001', 'KZ-01')
  await store.enqueue('1001', 'KZ-01', 2)
  answers = { 'KZ-01': 'Wi-Fi login' }
  await store.syncPending()
  expect(store.isDue).toBe(true) // the other conference may answer
  await store.syncPending()
  // splice(0) empties the log while reading it, so the last expectation sees later uploads only.
  // KZ-01 is asked again after KZ-03 and KZ-02, and its scan out isn't sent while the scan in has
  // no answer.
  expect(sent.splice(0).join()).toBe('KZ-01 in @wxA,KZ-03 in @wxA,KZ-02 in @wxA,KZ-01 in @wxA')
  expect(store.isDue).toBe(false)
  // It was only that one guest
  await store.enqueue('1001', 'KZ-04')
  expect(store.isDue).toBe(true)
  answers = {}
  await store.syncPending()
  expect(sent).toEqual(['KZ-04 in @wxA', 'KZ-01 in @wxA', 'KZ-01 out @wxA'])
})

it('sends one record again', async () => {
  const store = await open()
  const { localId } = await store.enqueue('1001', 'KZ-03')
  // The cases run in order on one record, each starting from the status that the one before has
  // left, so they can't be reordered.
  const cases = [
    [refusal, false, { ok: false, message: refusal.msg }, 'CONFLICT'],
    [{ code: 401, msg: '请登录' }, false, { ok: false, message: '请登录' }, 'CONFLICT'],
    ['lost', true, { ok: false, message: '网络尚未恢复，已重新放回待补传队列' }, 'PENDING'],
    [{}, true, { ok: true, message: '强签补传成功' }, 'SYNCED'],
    // It has arrived: nothing is sent
    [refusal, true, { ok: true, message: '强签补传成功' }, 'SYNCED'],
  ] as const
  for (const [answer, force, outcome, status] of cases) {
    answers = { 'KZ-03': answer }
    expect(await store.retryConflict(localId, force)).toEqual(outcome)
    expect(store.queue[0]!.status).toBe(status)
  }
  expect(sent).toHaveLength(4)
  expect(await store.retryConflict('gone')).toEqual({ ok: false, message: '未找到对应离线记录' })
})

it('uploads under the tenant of the scan, whichever is chosen', async () => {
  // Has no tenant of its own, so it goes out under the selected one, wxA.
  const old = {
    localId: 'off_1700000000000_abcde',
    activityId: '9',
    scanCode: 'OLD',
    signType: 1,
    status: 'PENDING',
  }
  localStorage.setItem(QUEUE, JSON.stringify([old]))
  const store = await open()
  await store.enqueue('2001', 'KZ-02', 1, undefined, 'wxB')
  expect(await store.syncPending()).toEqual({ synced: 2, conflicts: 0 })
  expect(sent).toEqual(['KZ-02 in @wxB', 'OLD in @wxA'])
})

it('uploads nothing in the name of whoever has signed in elsewhere', async () => {
  const store = await open()
  await store.enqueue('1001', 'KZ-05')
  // Changes the token on the device without telling the store, as a sign-in in another window
  // would.
  writeSession(sessionKeys.token, 'theirs')
  await store.syncPending()
  expect(sent).toEqual([])
})

const granted = (perm: string) => ({ authMode: 'ENFORCE', permCodes: [`onsite_sign:${perm}`] })
// User 2 uploads KZ-03 and KZ-01 of user 1 and their own KZ-02, all refused. Without the right,
// the first refusal ends the run and all 3 wait. With it, each refusal concerns the guest. Where
// the rights don't tell, only KZ-02 becomes a conflict, and the colleague's 2 wait.
it.each([
  ['no right', granted('meal'), 1, 'PENDING PENDING PENDING', 3],
  ['the right', granted('checkin'), 3, 'CONFLICT CONFLICT CONFLICT', undefined],
  ['rights that only the backend knows', { authMode: 'LEGACY' }, 3, 'PENDING CONFLICT PENDING', 2],
])('tells a refused guest from a refused user, who has %s', async (_, known, uploads, states, left) => {
  rights = known
  const signIn = (userId: string) => writeSession(sessionKeys.user, JSON.stringify({ userId }))
  for (const [code, userId] of Object.entries({ 'KZ-01': '1', 'KZ-02': '2', 'KZ-03': '1' })) {
    signIn(userId)
    await (await open()).enqueue('1001', code)
    answers[code] = refusal
  }
  signIn('2')
  const store = await open()
  const { waiting } = await store.syncPending()
  expect(sent).toHaveLength(uploads)
  expect(store.queue.map(({ status }) => status).join(' ')).toBe(states)
  // Six characters are just the part with the count, such as "仍有 3 条". Where left is undefined,
  // waiting has to be undefined too.
  expect(waiting?.slice(0, 6)).toBe(left && `仍有 ${left} 条`)
  expect(store.isDue).toBe(false) // else they would be sent on and on
  // Whoever leaves waits for their sign-in, but not for one that only a colleague can upload
  expect(store.isBehind('1001', 'KZ-03', 2)).toBe(uploads === 1)
  await store.enqueue('1001', 'KZ-03')
  await store.syncPending()
  // In the third case KZ-03 has now been scanned by user 2 as well, so the same refusal makes it a
  // conflict.
  expect(store.queue[0]!.status).toBe(uploads === 1 ? 'PENDING' : 'CONFLICT')
})

it('keeps the order of whoever comes, leaves and comes again while nobody answers', async () => {
  const store = await open()
  vi.spyOn(Date, 'now').mockReturnValue(0) // the phone's clock was set back
  const scans = [1, 2, 1, 1].map((type) => store.hold('1001', 'KZ-05', type))
  for (const scan of scans) await scan.keep()
  // The fourth scan repeats the third and merges with it. The first has the same type, but a scan
  // out lies between, so it stays separate.
  expect(store.queue.map(({ signType }) => signType)).toEqual([1, 2, 1])
  // Retrying the scan out sends the earlier scan in first. Below, that one gets lost, so the scan
  // out isn't sent: 3 uploads, not 4.
  await store.retryConflict(store.queue[1]!.localId)
  expect(sent).toEqual(['KZ-05 in @wxA', 'KZ-05 out @wxA'])
  answers = { 'KZ-05': 'lost' }
  await store.enqueue('1001', 'KZ-05', 2)
  expect(await store.retryConflict(store.queue[0]!.localId)).toMatchObject({ ok: false })
  expect(sent).toHaveLength(3)
})

it.each(['a disk', 'no disk'])(
  'holds a scan that is being asked about, and no window uploads it meanwhile, with %s',
  async (which) => {
    if (which === 'no disk') disk = undefined
    const store = await open()
    const [answered, lost] = ['KZ-05', 'KZ-04'].map((code) => store.hold('1001', code))
    await store.enqueue('1001', 'KZ-06')
    appVisible.value = false // it may be killed there
    const other = await open()
    expect(await other.syncPending()).toEqual({ synced: 1, conflicts: 0 })
    // Held scans are in neither count. The first window still counts KZ-06, as it hasn't taken in
    // the other's upload yet.
    expect([store.pendingCount, other.pendingCount, sent]).toEqual([1, 0, ['KZ-06 in @wxA']])
    // Without a match this is undefined, not 0.
    const held = () => localStorage.getItem(QUEUE)!.match(/askedBy/g)?.length
    expect(held()).toBe(2)

    answered!.drop()
    const record = await lost!.keep()
    // After keep, drop has no effect: the record is still pending below.
    lost!.drop()
    expect(held()).toBeUndefined()
    expect(await other.syncPending()).toEqual({ synced: 0, conflicts: 0 })
    await other.hydrate()
    expect(other.pendingItems).toEqual([record])
    // The ref belongs to the module and outlives the test, so it has to be put back.
    appVisible.value = true
  },
)

it('knows after a kill what local storage has forgotten', async () => {
  const store = await open()
  await store.enqueue('1001', 'KZ-01')
  const { localId } = await store.enqueue('1001', 'KZ-02')
  const written = localStorage.getItem(QUEUE)!
  await store.removeItem(localId)
  await store.syncPending()
  await store.enqueue('1001', 'KZ-03')

  // Brings back the older text, in which KZ-02 still exists and KZ-01 still waits. The disk's
  // records have to win over it.
  localStorage.setItem(QUEUE, written)
  const again = await open()
  expect(state(again)).toEqual({ 'KZ-03': expect.stringContaining('PENDING'), 'KZ-01': 'SYNCED 补传成功' })
  await vi.waitFor(() => expect(JSON.parse(localStorage.getItem(QUEUE)!)).toHaveLength(2))
  // Now local storage alone has to give the same queue, which shows that the disk's state was
  // copied back into it.
  disk = undefined
  expect(state(await open())).toEqual(state(again))
})

it('keeps whole records of an unreadable text, and a copy of it', async () => {
  disk = undefined
  // Quotes and braces inside the code would mislead a search for record ends that ignores strings.
  await (await open()).enqueue('1001', 'KZ-{"1"}')
  // Takes off the closing bracket and adds half a record, as if writing had stopped midway.
  const broken = `${localStorage.getItem(QUEUE)!.slice(0, -1)},{"localId":"off_2`
  localStorage.setItem(QUEUE, broken)
  const store = await open()
  await store.enqueue('1001', 'KZ-02')
  expect((await open()).queue.map(({ scanCode }) => scanCode)).toEqual(['KZ-02', 'KZ-{"1"}'])
  const copies = Object.keys(localStorage).filter((key) => key.startsWith(`${QUEUE}_bad_`))
  expect(copies.map((key) => localStorage.getItem(key))).toEqual([broken])
})

it('makes room when storage is full, and says what it could not save', async () => {
  disk = undefined
  const store = await open()
  for (const code of ['KZ-01', 'KZ-02', 'KZ-03']) await store.enqueue('1001', code)
  await store.syncPending()
  // Just enough for three uploaded records. To fit KZ-04, the older uploaded ones, KZ-01 and
  // KZ-02, have to go.
  let room = localStorage.getItem(QUEUE)!.length
  const storage = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.getItem(key),
    setItem(key: string, text: string) {
      if (text.length > room) throw new DOMException('', 'QuotaExceededError')
      storage.setItem(key, text)
    },
  })
  await store.enqueue('1001', 'KZ-04')
  expect((await open()).queue.map(({ scanCode }) => scanCode)).toEqual(['KZ-04', 'KZ-03'])
  expect(feedbackHostState.toast).toBeUndefined()

  room = 10
  await store.enqueue('1001', 'KZ-05')
  expect(feedbackHostState.toast?.message).toBe(unsaved)
  // Another window's text doesn't push it out
  dispatchEvent(new StorageEvent('storage', { key: QUEUE, storageArea: localStorage }))
  await store.hydrate()
  expect(store.pendingCount).toBe(2)
  room = Infinity
  // With room again, this write also saves KZ-05, which existed only in memory: KZ-04, KZ-05 and
  // KZ-06 make 3.
  await store.enqueue('1001', 'KZ-06')
  expect((await open()).pendingCount).toBe(3)
})

it('believes the disk, not local storage, which takes a text before there is room for it', async () => {
  // Set before the store opens, so that its timer for another attempt is a fake one too.
  vi.useFakeTimers()
  const store = await open()
  diskFull = true
  await store.enqueue('1001', 'KZ-05')
  expect([store.isSafe, feedbackHostState.toast?.message]).toEqual([false, unsaved])
  diskFull = false
  await vi.advanceTimersByTimeAsync(10_000)
  expect([store.isSafe, disk?.size]).toEqual([true, 1])
  // afterEach doesn't do this, and with fake timers the wait in afterAll would never end.
  vi.useRealTimers()
})

it('shares the queue among windows', async () => {
  const [one, two] = [await open(), await open()]
  await one.enqueue('1001', 'KZ-01')
  await two.enqueue('1001', 'KZ-02')
  const results = await Promise.all([one.syncPending(), two.syncPending()])
  // The first window uploads the other's scan along with its own, so the second has none left.
  expect(results.map(({ synced }) => synced)).toEqual([2, 0])
  expect(sent).toHaveLength(2)
  expect(state(await open())).toEqual(state(two))
})
