/*
 * Pins down how a scanned code gets its conference and page: the server's word first, then the
 * code's own text, then the conference in use. Also checks which codes need no conference and how
 * an address is moved to another one.
 */
import { expect, it } from 'vitest'
import { inConference, mergeScanRoute } from './homeRules.ts'

const signPage = '/pkg-onsite/sign-center/index'

it.each([
  // code, what the server says, conference in use → conference, page
  ['KZ-07', undefined, '1', '1', signPage],
  ['https://site/?activityId=2&u=7', undefined, '1', '2', signPage],
  ['https://site/?activityId=2&u=7', { payload: { activityId: 3 } }, '1', '3', signPage],
  ['KZ-07', undefined, '', '', signPage],
  [
    'KZ-07',
    { qrType: 'MEAL_TICKET', targetPage: '/pkg-onsite/meal-ticket/index' },
    '1',
    '1',
    '/pkg-onsite/meal-ticket/index',
  ],
  ['KZ-07', { targetPage: 'https://elsewhere/' }, '1', '1', signPage],
  ['MALL:S7', undefined, '1', '', '/pkg-ops-biz/mall/index'],
])('sends %s with %o to its conference', (code, server, current, activityId, page) => {
  // In the third row the server says 3, the text says 2 and 1 is in use, so 3 wins.
  const route = mergeScanRoute(code, server as never, current)
  expect([route.activityId, route.targetPage.split('?')[0]]).toEqual([activityId, page])
})

it('needs no conference for invites and gifts, whoever recognised them', () => {
  expect(mergeScanRoute('STF8K2M4Q7A', undefined, '').needsConference).toBe(false)
  expect(mergeScanRoute('S7', { qrType: 'MALL_PICKUP' }, '').needsConference).toBe(false)
  expect(mergeScanRoute('S7', undefined, '').needsConference).toBe(true)
})

it('opens the page for the conference that was found, whatever the address named', () => {
  // The encoded `%26` must survive parsing and rebuilding; written back as a bare "&" it would
  // split the parameter.
  expect(inConference(`${signPage}?activityId=1&scanCode=a%26b`, '2')).toBe(
    `${signPage}?activityId=2&scanCode=a%26b`,
  )
})
