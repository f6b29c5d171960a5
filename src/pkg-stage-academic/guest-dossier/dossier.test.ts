/*
 * Checks how an expert's dossier is read from loosely typed server data and written back:
 * attendance, profile, fees, tasks, trips and invitation. The cases dwell on values that are
 * missing, masked, emptied or stored under another name. The trip test also makes the full round
 * from loaded record to form to payload.
 */
import { expect, it } from 'vitest'
import { attendanceOf, profileFault, toDossier, toProfileForm } from './dossier.ts'
import { bankCardText, idCardText, lastFourDigits, payoutBlockers, toFeeView } from './feeView.ts'
import { invitationChange } from './invitation.ts'
import { toAcademicTasks } from './tasks.ts'
import { buildTripPayload, toRecognizedTrip, toTripCards, toTripForm } from './trips.ts'

it('knows who comes, whatever type the code has', () => {
  // Numbers and numeric strings count alike, and whatever is not 1 or 2 here falls back to 0.
  const said = [1, '1', 2, 0, '', null, -1].map((code) => attendanceOf(code).value)
  expect(said).toEqual([1, 1, 2, 0, 0, 0, 0])
})

it('takes each value from where it is kept: an emptied note is no note', () => {
  const guest = { name: '甲', specialMark: '旧备注', unit: '' }
  const record = { specialMark: '', unit: '一院', mobile: '138****0001' }
  const expert = toDossier({ guest }, record)
  // The note comes from the record, where the empty string overrules the guest's old note. Unit
  // and mobile stay as the guest has them, and only the profile form takes them from the record.
  expect(expert).toMatchObject({ specialMark: '', mobile: '', unit: '' })
  expect(toProfileForm(expert)).toMatchObject({
    name: '甲',
    unit: '一院',
    mobile: '138****0001',
    isAttend: 0,
  })
  // Without a record the guest's own note is all there is, so it is shown.
  expect(toDossier({ guest }).specialMark).toBe('旧备注')
})

it('shows what was paid for a room, and what it costs until then', () => {
  // The order with status 0 has paid nothing and shows its total of 720; the one with status 1
  // shows the 360 paid.
  const hotelOrders = [0, 1].map((status) => ({ status, payAmount: status * 360, totalAmount: 720 }))
  expect(toDossier({ hotelOrders }).hotels.map(({ amount }) => amount)).toEqual([720, 360])
})

it('says what is wrong with a profile', () => {
  // A note of exactly 64 characters is still accepted, and so is a profile without a mobile
  // number.
  const fine = { ...toProfileForm(toDossier({ guest: { name: '甲' } })), specialMark: '注'.repeat(64) }
  // A masked number passes, since it is what the server sent for an untouched field. "12800000001"
  // has 11 digits and is still refused, so length alone is not enough.
  const cases = [
    [{ mobile: '138****0001' }, ''],
    [{ name: ' ' }, '专家姓名不能为空'],
    [{ mobile: '12800000001' }, '请输入正确的 11 位专家手机号'],
    [{ specialMark: '注'.repeat(65) }, '会务备注长度不能超过 64 字'],
  ] as const
  expect(profileFault(fine)).toBe('')
  for (const [change, fault] of cases) expect(profileFault({ ...fine, ...change })).toBe(fault)
})

it('shows card and document numbers masked, or in full, or says that they are missing', () => {
  // Only digits count, after spaces, stars and letters are set aside; with fewer than four, as in
  // "** 12", those present are returned.
  expect(['6222 0000 1234', '****1234', '** 12', 'ABC*12345'].map(lastFourDigits)).toEqual([
    '1234',
    '1234',
    '12',
    '2345',
  ])
  // Returns the masked text and then the full one. Leaving out `record` stands for a record that
  // has not been loaded, which differs from an empty one.
  const cards = (fee: object, record?: object) =>
    [false, true].map((plain) => bankCardText(toFeeView({ ...fee }, record && { ...record }), plain))
  // Only the last four digits are known, so even the full view can show no more than the ending.
  expect(cards({ bankLast4: '****1234' }, {})).toEqual(['**** **** **** 1234', '尾号 1234'])
  // The record's full number wins over the fee's own last four: the ending is 2345, not 9999.
  expect(cards({ bankLast4: '9999' }, { bank: '6222000011112345' })).toEqual([
    '**** **** **** 2345',
    '6222000011112345',
  ])
  expect(cards({ hasBankCard: true }, {})).toEqual(['已采集', '已采集'])
  expect(cards({}, {})).toEqual(['未采集', '未采集'])
  // Without the record nobody can say whether a card is missing, so a dash is shown instead of
  // "未采集".
  expect(cards({})).toEqual(['-', '-'])
  expect(idCardText(toFeeView({}), true)).toBe('-')
})

it('says what keeps a fee from being paid', () => {
  const ready = { isServiceSign: '1', bank: '6222' }
  // The record defaults to an empty one, meaning loaded. Passing undefined would bring that
  // default back, which is why the last case calls `payoutBlockers` directly.
  const blockers = (change: object, record: object | undefined = {}) =>
    payoutBlockers(toFeeView({ ...ready, ...change }, record && { ...record }))
  expect(blockers({})).toEqual([])
  expect(blockers({ isServiceSign: 0, bank: '' })).toEqual(['未完成劳务费电子签字', '未采集银行卡号'])
  expect(blockers({}, { idCardVerifyStatus: 2 })).toEqual(['身份证AI核验异常待复核'])
  // A waived fee is the only reason given; the missing signature no longer matters.
  expect(blockers({ payStatus: 3, isServiceSign: 0 })).toEqual(['专家已放弃领取劳务费'])
  expect(payoutBlockers(toFeeView(ready))).toEqual(['完整资料未加载'])
})

it('merges tasks by role in the order of time, and leaves a list as it is', () => {
  const merged = toAcademicTasks({
    schedule: [
      { id: 1, name: '甲讲', startTime: '2026-10-18 09:00:00', placeTopicName: '专场' },
      { id: 2, startTime: '' },
    ],
    topicSpeaker: [{ id: 3, name: '主持', startTime: '2026/10/9 08:00', endTime: '2026/10/9 12:00' }],
  })
  // The times must be compared as dates: as plain text "2026/10/9" would sort after "2026-10-18",
  // because a slash ranks above a hyphen. The task without a start goes last, and a missing end
  // shows as "--:--".
  expect(merged.map(({ role, day, time, title }) => [role, day, time, title])).toEqual([
    ['专场主持', '10-09', '08:00 - 12:00', '主持'],
    ['讲者', '10-18', '09:00 - --:--', '甲讲'],
    ['讲者', '', '时间待定', '未命名学术任务'],
  ])
  // A flat list keeps its order even though the 18th stands before the 17th. Without a start time
  // the date is shown, and without a hall the main venue.
  const flat = toAcademicTasks([
    { roleLabel: '点评', date: '2026-10-18' },
    { role: '讲者', date: '2026-10-17', hallName: 'A 厅' },
  ])
  expect(flat.map(({ role, time, place }) => [role, time, place])).toEqual([
    ['点评', '2026-10-18', '主会场'],
    ['讲者', '2026-10-17', 'A 厅'],
  ])
  expect([null, {}, { topic: [] }].map((none) => toAcademicTasks(none).length)).toEqual([0, 0, 0])
})

it('shows the arrival that only the expert record holds', () => {
  const home = { outNumber: 'G7313', outStartPlace: '云杉南站', outDate: '2026-04-18' }
  // With no trips at all, a card is made from the expert record; its empty id tells it from a
  // stored trip.
  expect(toTripCards([], home)).toMatchObject([
    { id: '', direction: { label: '返程' }, number: 'G7313', start: '云杉南站', time: '2026-04-18' },
  ])
  // `type` 2 decides the direction here although `doType` says 1.
  const [trip] = toTripCards([{ id: 1, doType: 1, type: 2, chaNumber: 'KN1', shuttleStatus: 0 }], home)
  expect(trip).toMatchObject({ direction: { label: '返程' }, number: 'KN1', shuttle: { label: '未排车' } })
  // Status 0 means that no car is arranged yet, while a missing status gives no shuttle at all.
  expect(toTripCards([{ id: 1 }])[0]!.shuttle).toBeUndefined()
})

it('sends a trip back as it came, but for what was typed', () => {
  const loaded = {
    id: 7,
    activityId: '1001',
    activityGuestId: 5,
    doType: 1,
    type: 2,
    driverId: 9,
    price: 860,
    isBuy: 0,
    inNumber: 'KN1203',
    inDate: '2026-04-17 00:00:00',
    inStartDate: '2026-04-17 06:20:30',
    inStartCity: '海岬',
    inEndPlace: '临江机场',
    inType: 0,
  }
  const owner = { activityId: 'x', activityGuestId: 'x' }
  // The JSON round trip drops keys that are undefined, so the result is compared as it would be
  // sent.
  const sent = (change: object) =>
    JSON.parse(JSON.stringify(buildTripPayload({ ...toTripForm(loaded), ...change }, owner, loaded)))
  // `type` 2 corrects `doType`, and the loaded owner wins over the "x" given. A date at midnight
  // loses its time, whereas 06:20:30 keeps its seconds. The city fills the missing place, and
  // fields the test never types, such as `driverId` and `price`, pass through.
  expect(sent({})).toEqual({
    ...loaded,
    activityGuestId: '5',
    doType: 2,
    inDate: '2026/04/17',
    inStartDate: '2026/04/17 06:20:30',
    inStartPlace: '海岬',
    image: '',
    remarks: '',
  })
  // Clearing the place must also remove the city, or the city would fill the place again as it
  // does above.
  const emptied = sent({ inStartPlace: ' ', inStartDate: '' })
  for (const gone of ['inStartPlace', 'inStartCity', 'inStartDate']) expect(emptied).not.toHaveProperty(gone)
})

it('takes from a ticket only what it says', () => {
  // The empty terminal, the null price and `doType` are left out, so they can't overwrite what a
  // form already holds; the date is padded to two digits.
  const reading = { inNumber: 'KN1208', inDate: '2026/4/7', inEndTerminal: '', price: null, doType: 2 }
  expect(toRecognizedTrip(reading)).toEqual({ inNumber: 'KN1208', inDate: '2026-04-07' })
})

it('names a notice after its file', () => {
  const change = (invitationFileUrl: string, invitationFileName = '') =>
    invitationChange({ guestInvitation: 0, invitationSealUrl: '', invitationFileUrl, invitationFileName })
      .invitationFileName
  // The name is the last part of the path, percent-decoded. A path ending in a slash has none and
  // gets the default, and a blank address clears even an old name.
  expect(change('https://a.cn/%E9%80%9A%E7%9F%A5.pdf')).toBe('通知.pdf')
  expect(change('https://a.cn/')).toBe('官方盖章参会通知.pdf')
  expect(change(' ', '旧通知.pdf')).toBe('')
})
