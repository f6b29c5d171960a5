/*
 * Mounts useAlerts on a real page and store, with fetch replaced by a stub, and checks what the
 * screen lists, opens and settles. A test sets `listed` to choose the next reply, drives the
 * composable, then reads the calls from `asked`, the rows and state, or the toast and modal of the
 * feedback host. These variables are shared by the whole module, so beforeEach fills them anew and
 * afterEach takes the mounted screen down.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent } from 'vue'
import { pageKey } from '@/components/page/pageContext.ts'
import { back, push, relaunch, topPage } from '@/platform/pages.ts'
import { feedbackHostState, registerFeedbackHost, resolveHostModal } from '@/services/feedback.ts'
import { recordPrivacyConsent } from '@/services/privacy.ts'
import { removeSession, sessionKeys } from '@/services/session.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { canOpen, type AlertItem } from './alertRules.ts'
import { useAlerts } from './useAlerts.ts'

/** What the backend lists; undefined: the network is gone */
let listed: { appid?: string; items: AlertItem[] } | undefined
let asked: string[]

/**
 * Stands in for fetch. Sign-in and rights calls get an empty success and aren't recorded, so
 * `asked` holds just the calls for alerts and what is done with them.
 */
async function answer(address: string, { headers }: { headers: Record<string, string> }) {
  const url = new URL(address, 'http://app')
  if (/auth|entitlement/.test(url.pathname)) return Response.json({ code: 200, data: {} })
  // The last part of the path, the query and the tenant header make one entry, such as
  // "alerts?appid=wxA wxA"; the trim drops the blank left when there is no header.
  asked.push(`${url.pathname.split('/').at(-1)}${url.search} ${headers['X-Appid'] ?? ''}`.trim())
  // The call is recorded before it fails. A TypeError is what fetch itself throws when the network
  // is gone.
  if (!listed) throw new TypeError('Failed to fetch')
  return Response.json({ code: 200, data: listed })
}

/**
 * Does nothing until openAlerts replaces it, so afterEach can call it even if a test fails before
 * mounting.
 */
let leave = () => {}

/**
 * The page must be on top before mounting, because the composable gets it by injection; the
 * feedback host is registered under the same page id. The final flush lets the first load finish.
 */
async function openAlerts() {
  relaunch('/pages/alerts/index')
  const page = topPage.value!
  const unregister = registerFeedbackHost(page.id)
  let alerts!: ReturnType<typeof useAlerts>
  const screen = mount(
    defineComponent(() => ((alerts = useAlerts()), () => null)),
    { global: { provide: { [pageKey as symbol]: page } } },
  )
  leave = () => (screen.unmount(), unregister())
  await flushPromises()
  return alerts
}

/**
 * The ids and sources matter: the work order names conference 1001, the reminder names none but
 * has the fingerprint that settling sends.
 */
const urgent: AlertItem = { id: '1', severity: 'HIGH', source: 'EXCEPTION', activityId: '1001' }
const reminder: AlertItem = { id: '2', source: 'AI_BRIEFING', title: '未派车', fingerprint: 'f' }

beforeEach(() => {
  vi.stubGlobal('fetch', answer)
  // Pinia has to be active before useAuthStore is called below.
  setActivePinia(createPinia())
  recordPrivacyConsent()
  useAuthStore().applyLoginSuccess('token', { userId: '7' }, 'wxA')
  listed = { appid: 'wxA', items: [urgent, reminder] }
  asked = []
})
afterEach(() => {
  leave()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  Object.values(sessionKeys).forEach(removeSession)
})

// Coming back with 1001 narrows the list to it. The second return with 1001 changes nothing, so
// the chosen "ALL" stays; 1002 narrows it again, and another tenant resets it. Each step adds one
// call to `asked`, in this order.
it('follows a conference opened elsewhere, and keeps a choice made here until the next one', async () => {
  const auth = useAuthStore()
  const alerts = await openAlerts()
  const visit = async (activityId: string) => {
    push('/pages/hub/index')
    await flushPromises()
    auth.setCurrentActivity(activityId)
    back()
    await flushPromises()
  }
  await visit('1001')
  alerts.setScope('ALL')
  await visit('1001')
  await visit('1002')
  auth.switchAppid('wxB')
  await flushPromises()
  expect(asked).toEqual([
    'alerts?appid=wxA wxA',
    'alerts?activityId=1001&appid=wxA wxA',
    'alerts?appid=wxA wxA',
    'alerts?appid=wxA wxA',
    'alerts?activityId=1002&appid=wxA wxA',
    'alerts?appid=wxB wxB',
  ])
})

it('never takes a failed load for good news', async () => {
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync') // the pause before the second attempt
  const alerts = await openAlerts()
  listed = undefined
  // With two rows on screen the reload isn't quiet: the rows stay and a toast tells of the
  // failure.
  await alerts.reload()
  expect([alerts.state, alerts.rows.length]).toEqual(['filled', 2])
  expect(feedbackHostState.toast?.message).toBe('网络连接失败，请检查会场信号')
  listed = { items: [] }
  await alerts.reload()
  expect(alerts.state).toBe('empty')
  // The same failure after an empty list must read "failed", not "empty", since no row is left to
  // show.
  listed = undefined
  await alerts.reload()
  expect(alerts.state).toBe('failed')
})

it('opens an alert where it is dealt with', async () => {
  const alerts = await openAlerts()
  // Names no conference, and the scope is "ALL", so there is none to fall back on.
  const exception = { id: '3', source: 'EXCEPTION' }
  const nowhere = { id: '4', targetPage: '/pkg-unknown/index' }
  const target = '/pkg-onsite/sign-center/index?activityId=1002'
  expect([exception, { ...reminder, targetPage: target }, reminder, nowhere].map(canOpen)).toEqual([
    true,
    true,
    false,
    false,
  ])
  // Only the first work order has a conference and gets its own page with 1001; the second follows
  // its target to 1002. The last two have no page to go to and stay on the alerts.
  const opened = [
    { ...urgent, targetPage: target },
    { ...exception, targetPage: target },
    { ...reminder, targetPage: '/pages/copilot/index?prompt=1' },
    exception,
    { ...exception, ...nowhere },
  ].map((alert) => {
    relaunch('/pages/alerts/index')
    alerts.open(alert)
    const { path, query } = topPage.value!
    return [path, query]
  })
  expect(opened).toEqual([
    ['pkg-onsite/exception-event/index', { activityId: '1001' }],
    ['pkg-onsite/sign-center/index', { activityId: '1002' }],
    ['pages/copilot/index', {}],
    ['pages/alerts/index', {}],
    ['pages/alerts/index', {}],
  ])
  expect(feedbackHostState.toast?.message).toBe('缺少关联会议信息，请从会议大厅进入')
  // The later alerts name no conference, so the one set by the first remains.
  expect(useAuthStore().currentActivityId).toBe('1001')
})

it('settles a reminder in the tenant that it belongs to', async () => {
  // With "ALL" chosen, no single tenant is active, and the one named in the reply, wxB, is used.
  useAuthStore().switchAppid('ALL')
  listed = { appid: 'wxB', items: [urgent, reminder] }
  const alerts = await openAlerts()
  const settled = alerts.resolve(reminder)
  // Confirms the question that resolve has put up; awaiting `settled` before this would never end.
  resolveHostModal(true)
  await settled
  expect(asked.at(-1)).toBe('dismiss wxB')
  // The backend still lists the reminder, so its absence shows that the row was taken out locally
  // and the urgent ones counted again.
  expect([alerts.rows, alerts.load.value!.highCount]).toEqual([[expect.objectContaining(urgent)], 1])
})
