/*
 * Checks the shuttle rules through their exported functions, with plain rows shaped like the
 * backend's. Most cases go the whole way from a raw row through its converter to the label, body
 * or payload that results, so a change in a converter can fail tests of the code behind it. Tables
 * hold the edge cases, and each row overrides only what it is about.
 */
import { describe, expect, it } from 'vitest'
import { analyzeArrivalPeaks } from './arrivalPeaks.ts'
import { delayAlerts } from './delays.ts'
import { bestVehicle, dispatchBody, newDraft, toPreset, vehicleChoices } from './dispatchDraft.ts'
import { runActions, runState, toGroup, toOverview, toRun, toVehicle } from './shuttleRecords.ts'
import {
  buildPickupPointsJson,
  newMeetingPoint,
  readMeetingPoints,
  strategyFault,
  strategyPayload,
  toStrategyForm,
} from './strategy.ts'
import { extractTaskToken } from './useTaskFocus.ts'
import { toVehicleForm, vehicleBody, vehicleFault } from './vehicleForm.ts'

describe('runs', () => {
  // A row without a status counts as 0, and `batchStatus` wins over `status`. Code 9 is unknown:
  // it borrows the first label but has no next step, so it can't be cancelled.
  it.each([
    [{}, '待调度', 2, true],
    [{ batchStatus: '1' }, '待出发', 2, true],
    [{ status: 3 }, '已上车在途', 4, true],
    [{ batchStatus: 4, status: 1 }, '已送达', undefined, true],
    [{ batchStatus: 5 }, '已取消', undefined, false],
    [{ batchStatus: 9 }, '待调度', undefined, true],
  ])('%o is %s, and goes on to %s', (row, label, next, hasLink) => {
    const run = toRun(row)
    expect(runState(run.status)).toMatchObject({ label, ...(next && { next }) })
    // Cancelling is offered exactly where the state has a next step; this also covers the ended
    // states, for which the line above checks the label alone.
    expect(runActions(run, true).includes('cancel')).toBe(next !== undefined)
    expect(runActions(run, false)).toEqual(hasLink ? ['link', 'code'] : [])
  })

  // "100%" is no valid percent encoding and has to come back as typed instead of failing.
  it.each([
    ['https://a.example/h5/#/schedules/shuttle/driverTask?token=drv%2D02&x=1', 'drv-02'],
    ['SHUTTLE:drv-02', 'drv-02'],
    [' PC02 ', 'PC02'],
    ['https://a.example/?taskToken=100%', '100%'],
    ['', ''],
  ])('of %s, %s is looked for', (text, token) => expect(extractTaskToken(text)).toBe(token))
})

it('a delayed trip is one warning, whoever tells of it', () => {
  // The same row is put into the group and the overview below, so both give the key "trip 7" and
  // only the group's alert may remain.
  const late = { tripId: 7, guestName: '何景行', delayMinutes: 40 }
  // Run 1 has one late and one punctual guest, run 2 is late without known guests, run 3 is late
  // but cancelled, and run 4 carries "0", which means not late.
  const runs = [
    { id: 1, batchSn: 'PC01', passengers: [{ tripId: 1, flightStatus: '航班晚点' }, { tripId: 2 }] },
    { id: 2, hubName: '云杉南站', hasDelayedFlight: '1' },
    { id: 3, batchStatus: 5, isDelayed: true },
    { id: 4, hasDelayedFlight: '0' },
  ].map(toRun)
  const alerts = delayAlerts({
    runs,
    groups: [
      toGroup({ suggestionId: 'g', passengers: [late, { guestId: 7, guestName: '陆清扬', delayed: 1 }] }),
    ],
    overview: toOverview({ delayedFlights: [late, { tripId: 8, guestName: '宋时雨' }] }),
    passengersOf: ({ passengers }) => passengers,
  })
  // The nameless guest gets the general word for a guest, and a row with neither minutes nor a
  // status gets the general label. The order is that of the sources: runs, groups, overview.
  expect(alerts.map(({ guestName, delayText }) => [guestName, delayText])).toEqual([
    ['嘉宾', '航班晚点'],
    ['云杉南站', '车次延误'],
    ['何景行', '延误 40 分'],
    ['陆清扬', '航班延误'],
    ['宋时雨', '航班延误'],
  ])
})

describe('a dispatch', () => {
  const car = (id: number, seatsCapacity: number, status = 0) => toVehicle({ id, seatsCapacity, status })

  it('takes the first idle car with room, else an idle one, else any', () => {
    // Seven guests need a seat, and no car comes from the idle list, so the order rests on the
    // status alone.
    const best = (...cars: ReturnType<typeof car>[]) => bestVehicle(vehicleChoices([], cars), 7)?.id
    expect(best(car(1, 45, 1), car(2, 6), car(3, 18))).toBe('3')
    expect(best(car(1, 45, 1), car(2, 6))).toBe('2')
    // Nobody is idle here: status 1 sorts before status 2, so car 2 leads although it has only 6
    // seats.
    expect(best(car(1, 45, 2), car(2, 6, 1))).toBe('2')
    expect(best()).toBeUndefined()
  })

  it('sends what is there, and an untouched time as it came', () => {
    // The second guest has no trip id and must be missing from `tripIds`. The time is written with
    // slashes to show that it isn't reformatted.
    const group = toGroup({
      hubName: '云杉南站',
      scheduledPickupTime: '2026/05/12 15:10:30',
      passengers: [{ tripId: 8 }, { guestName: '陆清扬' }],
    })
    const proposed = newDraft(group)
    // The blanked pickup point, the empty exit and the empty remarks have no key at all in the
    // body.
    expect(dispatchBody(group, { ...proposed, pickupPoint: ' ' }, proposed)).toEqual({
      shuttleType: 1,
      tripIds: ['8'],
      sendSmsToDriver: true,
      sendSmsToGuests: true,
      hubName: '云杉南站',
      destinationName: '会议指定入住酒店',
      scheduledPickupTime: '2026/05/12 15:10:30',
    })
    // A time that differs from the proposal is converted, which adds the seconds.
    const later = { ...proposed, scheduledPickupTime: '2026-05-12 15:30' }
    expect(dispatchBody(group, later, proposed).scheduledPickupTime).toBe('2026-05-12 15:30:00')
  })

  it('takes over only what the server proposes', () => {
    // An empty text is no proposal, but a 0 is: it turns the flag off. The flag for the driver
    // isn't in the row, so it isn't in the draft either.
    const { draft } = toPreset({ destinationName: '', pickupPoint: '8 号门', sendSmsToGuests: 0 })
    expect(draft).toEqual({ pickupPoint: '8 号门', sendSmsToGuests: false })
  })
})

describe('the fleet', () => {
  // Complete enough to pass, so each fault below comes from the one field that its row changes.
  const typed = { ...toVehicleForm(), plateNumber: ' 云a1 ', driverName: '王', driverMobile: '1' }

  it.each([
    [{}, ''],
    [{ plateNumber: ' ' }, '请填写车牌号'],
    [{ seats: '0' }, '请填写有效的载客座位数（1~100）'],
    [{ seats: '100' }, ''],
    [{ seats: '101' }, '请填写有效的载客座位数（1~100）'],
    [{ seats: '座' }, '请填写有效的载客座位数（1~100）'],
  ])('%o: %s', (more, fault) => expect(vehicleFault({ ...typed, ...more })).toBe(fault))

  it('an emptied text goes out empty, an unknown field as it came', () => {
    // With a loaded record, the emptied remarks must go out as "" to replace the old ones; without
    // one, the key is left out.
    const sent = { id: 5, remarks: '熟悉 T2', insuranceNo: 'YS-1' }
    expect(vehicleBody(typed, '1001', sent)).toMatchObject({ ...sent, plateNumber: '云A1', remarks: '' })
    expect(vehicleBody(typed, '1001')).not.toHaveProperty('remarks')
  })
})

describe('meeting points', () => {
  const point = (hubName: string, terminalOrExit: string, description: string) => ({
    hubName,
    terminalOrExit,
    description,
  })

  // A row without a third entry expects an empty warning. "7" is valid JSON but no list or record,
  // and the list entry with only an exit is dropped for having neither a hub nor words.
  it.each<[unknown, object[], RegExp?]>([
    [undefined, []],
    [' ', []],
    ['{"a"', [], /无法解析/],
    ['7', [], /不受支持/],
    ['[{"hub":"甲","terminal":"T1","point":"门口"},{"exit":"北"}]', [point('甲', 'T1', '门口')]],
    [{ 甲: '门口', 乙: { '': '北口' } }, [point('甲', '默认', '门口'), point('乙', '默认', '北口')]],
  ])('%o', (stored, points, warning = /^$/) => {
    expect(readMeetingPoints(stored)).toEqual({ points, warning: expect.stringMatching(warning) })
  })

  // The blank card is skipped but still counted, so the next one is number 2. An empty exit and
  // the default exit are the same place, which makes the last pair a duplicate.
  it.each([
    [[point('', 'T1', '')], /^第 1 条会合点请填写交通枢纽名称/],
    [[newMeetingPoint(), point('甲', '', '')], /^第 2 条会合点「甲」请填写具体会合点描述/],
    [[point('甲', '', '一'), point('甲', '默认', '二')], /会合点重复：「甲 - 默认」/],
  ])('%o is refused', (points, fault) => expect(buildPickupPointsJson(points).error).toMatch(fault))

  // `greeterShift` has no field in the form and `position` none in a card, so these two show
  // whether unknown data survives.
  const strategy = {
    id: 1,
    clusterWindowMinutes: 45,
    defaultHotelName: '云杉宾馆',
    greeterShift: 'A',
    pickupPointsJson: '{"甲":{"T1":{"text":"门口","position":[1,2]}}}',
  }
  it('go back as they were stored until a card is touched, and lose nothing then', () => {
    const form = toStrategyForm(strategy)
    const payload = strategyPayload(form, '1001', strategy)
    expect(payload).toMatchObject({ ...strategy, id: '1' })

    expect(form.points[0]!.description).toBe('门口')
    // Changing the words makes the cards differ from what is stored, so the JSON is built anew and
    // `position` must come along.
    form.points[0]!.description = '门内'
    form.points.push(point('乙', '', '北口'))
    const { pickupPointsJson } = strategyPayload(form, '1001', strategy)
    expect(JSON.parse(String(pickupPointsJson))).toEqual({
      甲: { T1: { text: '门内', position: [1, 2] } },
      乙: { 默认: '北口' },
    })
    // Removing all cards is a change, too: it clears the stored text and doesn't bring it back.
    form.points = []
    expect(strategyPayload(form, '1001', strategy).pickupPointsJson).toBe('')
  })

  it('a conference begins with the usual strategy', () => {
    const form = toStrategyForm()
    expect(strategyPayload(form, '1001')).toEqual({
      activityId: '1001',
      defaultHotelId: null,
      defaultHotelName: '会议指定入住酒店',
      vipPrivateCarEnabled: 1,
      autoNotifyDriver: 1,
      autoNotifyGuest: 1,
      clusterWindowMinutes: 30,
      pickupPointsJson: '',
    })
    expect(strategyFault({ ...form, clusterWindow: '8' })).toMatch('10 ~ 120')
  })
})

describe('the hours of arrival', () => {
  const hours = (...timeLabels: string[]) => ({ timeLabels })

  // The "x" counts as 0, so 09:00 has 2 guests and 08:00 leads with 4 + 3 = 7. In the last row the
  // peak of 10 is kept, but there is no hour to name for it.
  it.each([
    [undefined, 0, '', '当前暂无专家抵离时刻分布数据'],
    [
      { ...hours('08:00', '09:00'), airportArrivals: [4, 2], trainArrivals: [3, 'x'] },
      7,
      '08:00 - 09:00',
      '波峰预警：08:00 - 09:00 将密集抵达 7 位专家',
    ],
    [
      { ...hours('23:00'), airportArrivals: [3] },
      3,
      '23:00 - 00:00',
      '高峰提示：23:00 - 00:00 到站集中（3 人）',
    ],
    [{ ...hours('08:00'), trainArrivals: [-1] }, 0, '', '当前暂无专家抵离时刻分布数据'],
    [{ ...hours('08:00'), peakCount: 10 }, 10, '', '当前暂无专家抵离时刻分布数据'],
  ])('%o', (data, peakCount, peakTimeRange, advice) => {
    const peaks = analyzeArrivalPeaks(data)
    expect(peaks).toMatchObject({ peakCount, peakTimeRange })
    expect(peaks.alertText).toContain(advice)
  })

  it('a low bar can still be seen, and every highest one is marked', () => {
    const { bars } = analyzeArrivalPeaks({
      ...hours('08:00', '09:00', '10:00'),
      airportArrivals: [40, 1, 40],
    })
    expect(bars.map(({ ratioPct, isPeak }) => [ratioPct, isPeak])).toEqual([
      [100, true],
      [12, false],
      [100, true],
    ])
  })
})
