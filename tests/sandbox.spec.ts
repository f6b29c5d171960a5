/*
 * Checks a mock backend over HTTP, without opening a page. `sandbox.colleague` makes a call as
 * another user would and gives back the parsed reply, `sandbox.set` plants a fault on a path, and
 * plain `fetch` sends what must be seen raw. The tests change something in one feature and look
 * for the effect in others, so the calls inside a test build on each other and can't be reordered.
 */
import { stamp } from '../sandbox/core.ts'
import { YUNSHAN } from '../sandbox/world.ts'
import { expect, test } from './walk.ts'

test('no request ends the stand-in backend, and none of its texts is a page', async ({ sandbox }) => {
  // Each request breaks at a different point: a cut-off percent escape, JSON that is valid but no
  // object, a multipart type without its boundary, and a name that every plain object inherits.
  const broken: [string, RequestInit?][] = [
    ['wx/oss/%E0%A4%A/x'],
    ['wx/mobile/admin/auth/passwordLogin', { method: 'POST', body: 'null' }],
    ['wx/sys/oss/upload', { method: 'POST', body: 'x', headers: { 'content-type': 'multipart/form-data' } }],
    ['sandbox/__proto__', { method: 'POST' }],
  ]
  const { error } = console
  console.error = () => {} // it tells what went wrong, at length
  // One after another, so that a backend felled by one request makes the next `fetch` reject. The
  // path is the assertion's message and names the culprit.
  for (const [path, call] of broken)
    expect((await fetch(`${sandbox.url}/${path}`, call)).status, path).toBeGreaterThanOrEqual(400)
  console.error = error

  await sandbox.set('fault', { path: 'x', text: '<script>alert(1)</script>' })
  const reply = await fetch(`${sandbox.url}/wx/x`)
  expect(reply.headers.get('content-type')).toContain('text/plain')
})

test('what one page does shows on the others', async ({ sandbox }) => {
  // `ask` is called without its object, so `this` has to be bound.
  const ask = sandbox.colleague.bind(sandbox)
  const order = '/activity/activityuserapplyorder'

  // Whoever gets their money back is expected nowhere
  const meal = '/web/activitymealticket/verify?activityId=1001&scanCode=KZ-13'
  await ask(`${order}/confirmRefund`, { id: 7013, refundAmount: 400, refundReason: '临时有手术' })
  expect(await ask('/activity/activityusersign/signStats?activityId=1001')).toMatchObject({ totalApply: 44 })
  await expect(ask(meal, {})).rejects.toThrow('该报名已退款')
  // Two ids go in and one row comes out: the refunded order isn't printed.
  expect((await ask(`${order}/printList?activityId=1001&ids=7013,7014`)).page.totalCount).toBe(1)

  const { data: dossier } = await ask('/mobile/admin/bff/attendeeDossier?orderId=7013')
  expect(dossier.mealTickets.map(({ status }: { status: number }) => status)).toEqual([1, 2])

  // One place is left at 800; a team pays what holds when it comes
  const userList = ['13912340001', '13912340002'].map((mobile) => ({
    contact: '程望舒',
    mobile,
    applyActivityChannelConfigId: 11,
  }))
  // Both guests are charged the price of the last cheap place, 2 × 800 = 1600, though only one of
  // them fits into it.
  expect(await ask(`${order}/createBatchOrderAdmin`, { userList, status: 1 })).toMatchObject({
    totalAmount: 1600,
  })

  // Two guests are told of their car
  const car = { tripIds: [71_005, 71_006], vehicleId: 86_003, sendSmsToGuests: true }
  await ask('/activity/shuttle/batch/dispatch', car)
  expect(await ask(`/manage/wxAccount/smsBalance/${YUNSHAN}`)).toMatchObject({ balance: 28 })
})

test('a conference of one’s own is known everywhere, too', async ({ sandbox }) => {
  const ask = sandbox.colleague.bind(sandbox)
  const activityId = '1002'
  // Makes a channel at the given price, registers the guest in it and scans their mobile number as
  // the code. The price alone decides whether the scan is let through.
  const enter = async (contact: string, mobile: string, price: number) => {
    const { id } = await ask('/apply/applyactivitychannelconfig/save', { activityId, name: contact, price })
    const guest = { contact, mobile, applyActivityChannelConfigId: id }
    await ask('/activity/activityuserapplyorder/createBatchOrderAdmin', { userList: [guest], status: 0 })
    return ask('/activity/activityusersign/scanSign', { activityId, scanCode: mobile })
  }
  await expect(enter('程望舒', '13912340001', 300)).rejects.toThrow('该报名尚未付款')
  const { user } = await enter('顾一舟', '13912340002', 0) // invited: nothing is owed

  await ask('/place/vodtraining/markComplete', { activityId, activityUserId: user.id })
  const hours = await ask(`/place/placeactivityhourlog/summaryPage?activityId=${activityId}`)
  expect(hours.page.list).toMatchObject([{ contact: '顾一舟', placeNames: '培训教室' }])
})

test('talks of a pasted agenda stand on the days that it names', async ({ sandbox }) => {
  const family = '/place/placeactivitytopicschedule/aiImport'
  const days = [25, 26, 27].map((later) => stamp(later).slice(0, 10).replaceAll('-', '/'))
  // `Number` drops leading zeros, so the heading reads 3月7日 rather than 03月07日.
  const [month, date] = days[0]!.split('/').slice(1).map(Number)
  // Three ways to name a day: month and date, the full date, or just its place in the row. The
  // weekday is fixed text and may contradict the date, which has to win. Each day is named twice,
  // first bare and then with a hall and a forum, and so yields two topics.
  const text = [`${month}月${date}日 星期三`, days[1], '第三天（周五）']
    .flatMap((day) => [day, '09:00-09:30 超声读片 程望舒', `${day} 一号厅 影像论坛`, '10:00-10:30 负荷试验'])
    .join('\n')
  const { result } = await sandbox.colleague(`${family}/createTextTask`, { activityId: '1003', text })
  for (const step of ['parse', 'status', 'status', 'status'])
    await sandbox.colleague(`${family}/${step}/${result.taskId}`, {})
  const { result: read } = await sandbox.colleague(`${family}/task/${result.taskId}`, {})
  const found = read.preview.topics.map(
    (topic: Record<string, string>) => `${topic.topicDate} ${topic.topicName}`,
  )
  expect(found).toEqual(days.flatMap((day) => [`${day} 会议日程`, `${day} 影像论坛`]))
})
