/*
 * Runs what surrounds a hall's live picture: chat, audience figures, stream addresses and tabs.
 * The push key joins the parts: openPush stores it on the hall, and chat messages are filed under
 * it, so two halls with the same key would share one chat. Muting is kept apart from the messages
 * and looked up when they are listed. Tabs belong to one hall or, with an empty placeId, to all
 * halls of the activity.
 */
import { guestsOf } from '../ops-biz/applyOrders.ts'
import { on, records, Refusal, stamp } from '../core.ts'
import { oneOf } from '../keep.ts'
import { activities, attendees, type Place } from '../world.ts'

/** Live rooms: their chat, their audience, their tabs, and the addresses that they are fed by. */
const hallOf = (id: unknown) =>
  oneOf(
    activities.value.flatMap(({ places }) => places),
    id,
    '会场不存在或已删除',
  )

// ---------- Chat ----------

interface Message extends Record<string, unknown> {
  /**
   * Counts from 1 within one push key; together the two identify a message when it is taken back.
   */
  index: number
  pushKey: string
  userId: string
  /**
   * 1 once the message has been taken back; it stays in the list with this mark.
   */
  isBack: number
}

const words = ['请问幻灯会后可以下载吗？', '声音有点小', '信号正常', '讲得很清楚', '请再讲一下分层标准']
/**
 * Fills in a complete message; rest comes last and replaces defaults such as the type, the role or
 * the time.
 */
const said = (pushKey: string, index: number, rest: object): Message => ({
  uuid: `${pushKey}-${index}`,
  index,
  pushKey,
  type: 'text',
  roleId: 0,
  isBack: 0,
  userId: '',
  createOn: stamp(0, undefined, new Date()),
  ...rest,
})

const chat = records<Message[]>(() =>
  Array.from({ length: 75 }, (_, n) => {
    // Goes through the first 45 attendees again and again, so message 46 is by the same person as
    // message 1. There must be at least 45 of them.
    const { id, contact } = attendees.value[n % 45]!
    // One message a minute: the first is 75 minutes old, the last one minute.
    const time = new Date(Date.now() - (75 - n) * 60_000)
    return said('kzn-10011', n + 1, {
      userId: String(id),
      nickname: contact,
      msg: words[n % words.length],
      createOn: stamp(0, undefined, time),
    })
  }),
)
/** By user: nobody who is muted can write, and what they wrote is marked */
const muted = records(() => new Set<string>())

const say = (pushKey: string, fields: object) => {
  // The leading 0 covers an empty room, whose first message gets index 1.
  const last = Math.max(0, ...chat.value.filter((one) => one.pushKey === pushKey).map(({ index }) => index))
  // Messages sent through here have role 1 and, unlike the audience's with role 0, no userId
  // unless the fields bring one.
  chat.value.push(said(pushKey, last + 1, { roleId: 1, ...fields }))
}

on('GET /chat/list', ({ query }) => {
  const { pushKey, page = '1', limit = '30' } = query
  // Newest first. The filter has made a new array, so reverse leaves the stored order alone.
  const room = chat.value.filter((one) => one.pushKey === pushKey).reverse()
  // Page 3 at 30 a page starts at 60 and returns the last 15 of 75 messages.
  const from = (Number(page) - 1) * Number(limit)
  const list = room.slice(from, from + Number(limit))
  return {
    list: list.map((one) => ({ ...one, isTaboo: muted.value.has(one.userId) ? 1 : 0 })),
    totalCount: room.length,
  }
})
// The userId is the guest's id as text, the same form in which the muted set and the seeded
// messages hold it.
on('GET /chat/userList', ({ query }) => ({
  page: {
    list: guestsOf(query.activityId).map(({ id }) => ({
      id: 90_000 + id,
      userId: String(id),
      isTaboo: muted.value.has(String(id)) ? 1 : 0,
    })),
  },
}))
on('GET /chat/send', ({ query }) => {
  say(query.pushKey!, { nickname: query.senderName, msg: query.msg })
})
on('POST /chat/sendImage', ({ body }) => {
  if (!body.file) throw new Refusal('请选择图片')
  // The upload is only checked for being there; the message carries this fixed picture path.
  const msg = `/wx/expert/picture/${encodeURIComponent('直播图片')}`
  say(String(body.pushKey), { nickname: body.senderName, type: 'img', msg })
})
on('GET /chat/back', ({ query }) => {
  // The index comes as text from the query, hence the conversion before comparing.
  const found = chat.value.find(
    ({ pushKey, index }) => pushKey === query.pushKey && String(index) === query.index,
  )
  if (!found) throw new Refusal('消息不存在')
  found.isBack = 1
})
// Holds in all rooms, since the set knows only users. Earlier messages change their mark at once,
// because the chat list works it out on reading.
on('POST /chat/changeIsTaboo', ({ body }) => {
  if (Number(body.isTaboo)) muted.value.add(String(body.userId))
  else muted.value.delete(String(body.userId))
})
// Empties one room; its next message starts at index 1 again. Who is muted stays muted.
on('GET /chat/clean', ({ query }) => {
  chat.value = chat.value.filter(({ pushKey }) => pushKey !== query.pushKey)
})

// ---------- Audience ----------

/** Absent for a hall that nobody has watched */
export const audienceOf = (placeId: number) =>
  placeId === 10011
    ? {
        realityOnline: 386,
        maxViewerCount: 512,
        totalPv: 12_345,
        totalUv: 4218,
        totalTrafficGb: 96.4,
        avgSeconds: 3725,
      }
    : undefined

on('GET /place/dashboard/:id', (_call, id) => {
  // The hall is looked up first, so a hall that doesn't exist is told apart from one without
  // viewers, which answers with empty data.
  const baseMetrics = audienceOf(hallOf(id).id)
  if (!baseMetrics) return { data: {} }
  return {
    data: {
      baseMetrics,
      provinceDistribution: [
        { province: '云杉市', count: 2310 },
        { province: '临江市', count: 1046 },
        { province: '青禾县', count: 338 },
      ],
      watchDepthDistribution: [
        { depth: '10 分钟内', count: 640 },
        { depth: '10～60 分钟', count: 1820 },
        { depth: '1 小时以上', count: 1758 },
      ],
      durationDistribution: [
        { range: '30～60 分钟', count: 980 },
        { range: '1～2 小时', count: 1312 },
      ],
    },
  }
})

// ---------- Addresses ----------

let keys = 0
on('POST /place/placeactivity/openPush', ({ body }) => {
  const hall: Place = hallOf(body.id)
  // A key that the hall already has is kept, so its play address and chat survive a second
  // opening. Otherwise it is made from the id: hall 10011 gets kzn-10011.
  const pushKey = String(hall.pushKey || `kzn-${hall.id}`)
  // Differs on each call, new1, then new2, so the push addresses change although the key stays.
  // The play addresses use the bare key.
  const secret = `${pushKey}?auth_key=new${++keys}`
  // Only live type 1 gets the WHIP and ARTC addresses; for others they are empty strings, which
  // also overwrite those of an earlier opening.
  const ultra = Number(body.liveType) === 1
  const made = {
    pushKey,
    obsPushUrl: 'rtmp://push.yunshan.example/live/',
    obsPushSecretKey: secret,
    pushUrl: `rtmp://push.yunshan.example/live/${secret}`,
    pushWhipUrl: ultra ? `https://whip.yunshan.example/live/${secret}` : '',
    pushArtcUrl: ultra ? `artc://push.yunshan.example/live/${secret}` : '',
    playArtcUrl: ultra ? `artc://play.yunshan.example/live/${pushKey}` : '',
    playUrl: `https://play.yunshan.example/live/${pushKey}.m3u8`,
  }
  // Written onto the shared hall record, where other code finds the key; live type and expiry are
  // stored too but not returned.
  Object.assign(hall, made, { liveType: Number(body.liveType), pushExpiredTime: body.pushExpiredTime })
  return { result: made }
})

// ---------- Tabs below the picture ----------

interface Tab extends Record<string, unknown> {
  id: number
  activityId: string
  /** Empty: for all halls */
  placeId: string
}

/**
 * The seeds belong to activity 1001, and orderBy is stored as given, since nothing here sorts by
 * it.
 */
const tab = (
  id: number,
  placeId: string,
  name: string,
  type: number,
  orderBy: number,
  content = '',
): Tab => ({
  id,
  activityId: '1001',
  placeId,
  name,
  type,
  orderBy,
  content,
})
const tabs = records<Tab[]>(() => [
  tab(4301, '10011', '大会简介', 0, 10, '春季心血管年会，三个分会场同步直播。'),
  tab(4302, '10011', '会议日程', 2, 20),
  tab(4303, '10011', '互动讨论', 4, 30),
  tab(4304, '', '线上展厅', 6, 10),
])
/**
 * Well above the seeded ids, so that new tabs, from 4401 on, don't collide with them.
 */
let lastTab = 4400

on('GET /place/placelivetabconfig/listByPlace', ({ query }) => {
  // Called without a hall it falls back on the empty placeId and so gives the tabs for all halls.
  const of = (placeId = '') =>
    tabs.value.filter((one) => one.activityId === query.activityId && one.placeId === placeId)
  return { placeTabs: of(query.placeId), globalTabs: of() }
})
on('POST /place/placelivetabconfig/batchSaveForPlace', ({ body }) => {
  // The global scope ignores any placeId sent along, and the tabs are stored under the empty one.
  const placeId = body.scope === 'global' ? '' : String(body.placeId)
  // Everything outside this activity and scope is kept. What was inside is replaced by the list
  // sent, so a tab missing from the request is thereby deleted.
  const others = tabs.value.filter((one) => one.activityId !== body.activityId || one.placeId !== placeId)
  // Known tabs keep their id, while a missing, empty or zero one gets the next number. Activity
  // and hall are set last, so a tab copied from another hall ends up in this one.
  const sent = (body.tabs as Tab[]).map((one) => ({
    ...one,
    id: one.id || ++lastTab,
    activityId: String(body.activityId),
    placeId,
  }))
  tabs.value = [...others, ...sent]
})
