/*
 * Checks two pure parts of registration: which channel's codes are shown first, and how typed sign
 * number settings turn into a request and an example. Both tests are tables of cases, and the
 * count of codes is faked by a local function.
 */
import { expect, it } from 'vitest'
import { pickInviteChannel } from './inviteChannel.ts'
import { buildSignNoRequest, newSignNoSettings, signNoFormatExample } from './signNos.ts'

const channel = (id: string, isNeedInvite: number, name = '') => ({ id, isNeedInvite, name })

it.each([
  ['one with codes, though another is likelier', { b: 5 }, 'b'],
  ['the likeliest where none has any', {}, 'a'],
  ['the likeliest though the question failed', { a: NaN }, 'a'],
])('begins with the codes of a channel: %s', async (_, counts: Record<string, number>, chosen) => {
  // Listed from least to most likely: `c` scores 0, `b` 2 by its name and `a` at least 3 by its
  // setting. The choice therefore can't come from the input order.
  const channels = [channel('c', 0), channel('b', 0, '邀请码通道'), channel('a', 2)]
  const count = async (id: string) => {
    // NaN in the table stands for a request that fails; pickInviteChannel has to count it as 0.
    if (Number.isNaN(counts[id])) throw new Error('no reply')
    return counts[id] ?? 0
  }
  expect(await pickInviteChannel(channels, count)).toBe(chosen)
  expect(await pickInviteChannel([], count)).toBe('')
})

// Each row holds what is typed, what is sent and what is shown. So 2.8 is cut to 2, a width of 9
// is capped at 6, and row -3 is raised to 1.
it.each([
  [{ startNumber: '１２' }, { startNumber: 12 }, '012, 013, 014 ...'],
  [{ padLength: '9', startNumber: '0' }, { padLength: 6, startNumber: 1 }, '000001, 000002, 000003 ...'],
  [
    { padLength: '', startNumber: '2.8', suffix: ' 号' },
    { padLength: 1, suffix: ' 号' },
    '2 号, 3 号, 4 号 ...',
  ],
  [
    { mode: 'seat', startRow: '-3', seatsPerRow: '' },
    { startRow: 1, seatsPerRow: 20 },
    '1排01座, 1排02座 ...',
  ],
  [{ mode: 'table', seatsPerTable: '0' }, { seatsPerTable: 10 }, '第01桌-01号, 第01桌-02号 ...'],
  [
    { mode: 'template', templateText: ' {序号}/{序号} ' },
    { templateText: '{序号}/{序号}' },
    '001/001, 002/002 ...',
  ],
] as const)('numbers by %o', (typed, sent, example) => {
  const settings = { ...newSignNoSettings(), ...typed }
  expect(buildSignNoRequest('1001', settings, true, ['7'])).toMatchObject({ ...sent, channelOrder: ['7'] })
  expect(signNoFormatExample(settings)).toBe(example)
})
