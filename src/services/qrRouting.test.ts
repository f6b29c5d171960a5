/*
 * Checks which page a scanned code opens, and what travels in the address as opposed to being
 * handed over beside it. Codes are routed with activity 5 as the current one, then either parsed
 * back or really opened.
 */
import { expect, test } from 'vitest'
import { topPage } from '@/platform/pages.ts'
import { parseAddress } from '@/platform/routes.ts'
import { openScanTarget, routeScannedCode } from './qrRouting.ts'

const badge = '{"guestId": "77", "activityId": "9"}'
const dossier = 'pkg-stage-academic/guest-dossier/index'
const meal = 'pkg-onsite/meal-ticket/index'
const signIn = 'pkg-onsite/sign-center/index'

// Eight digits after "STF" make an invitation, seven a sign-in code. An activity named in a meal
// link replaces the 5, whereas a badge's 9 does not. Of two tokens the last counts, and "%zz",
// which can't be decoded, stays as it is. An unfinished JSON text still leads to the dossier,
// without a guest.
test.each<[code: string, page: string, query: Record<string, string>]>([
  ['kzn_staff_invite: ab12', 'pages/invite/join', { code: 'AB12' }],
  ['stf12345678', 'pages/invite/join', { code: 'STF12345678' }],
  ['STF1234567', signIn, { activityId: '5', scanCode: 'STF1234567' }],
  ['MT:A%2B1 中', meal, { activityId: '5', scanCode: 'A%2B1 中' }],
  ['meal:7:8899', meal, { activityId: '5', scanCode: '7:8899' }],
  ['https://x/#/t?mealToken=a%2Bb&activityId=8', meal, { activityId: '8', scanCode: 'a+b' }],
  ['https://x/mealTicket?token=1&token=%zz', meal, { activityId: '5', scanCode: '%zz' }],
  [
    'http://192.168.1.9:8899/a?b=1&c',
    'pkg-stage-academic/stage-console/index',
    { activityId: '5', lanUrl: 'http://192.168.1.9:8899/a?b=1&c' },
  ],
  ['SHUTTLE:t&1', 'pkg-logistics/shuttle/index', { activityId: '5', taskToken: 't&1' }],
  ['mall:SN1', 'pkg-ops-biz/mall/index', { orderSn: 'SN1' }],
  [badge, dossier, { activityId: '5', guestId: '77' }],
  ['?guestId=3&activityId=null', dossier, { guestId: '3' }],
  ['{"guestId":', dossier, { activityId: '5' }],
  [' KZ-0001 ', signIn, { activityId: '5', scanCode: 'KZ-0001' }],
  ['', signIn, { activityId: '5' }],
])('the code %j opens its page', (code, page, query) => {
  const { targetPage } = routeScannedCode(code, '5')
  // Parsing the address back compares decoded values, so that signs such as "&" and "?" inside a
  // code prove to survive the way through the query.
  const opened = parseAddress(targetPage)
  expect([opened.route?.path, opened.query]).toEqual([page, query])
})

// Scanned texts and tokens arrive in `handed`, while plain ids stay in the query; a badge
// therefore hands over nothing.
test.each([
  ['KZ-01', { scanCode: 'KZ-01' }, { activityId: '5' }],
  ['KZN_STAGE:http://10.0.0.5/a?b', { lanUrl: 'KZN_STAGE:http://10.0.0.5/a?b' }, { activityId: '5' }],
  ['SHUTTLE:t&1', { taskToken: 't&1' }, { activityId: '5' }],
  ['STF12345678', { code: 'STF12345678' }, {}],
  ['MALL:SN1', { orderSn: 'SN1' }, {}],
  [badge, {}, { activityId: '5', guestId: '77' }],
])('what was read off %j reaches its page, but no address', (code, handed, query) => {
  expect(openScanTarget(routeScannedCode(code, '5').targetPage)).toBe(true)
  expect([topPage.value!.handed, topPage.value!.query]).toEqual([handed, query])
})
