/*
 * Plays the WeChat side of an account: followers and their tag, message templates, and pushes with
 * a log. One filter function serves the tag count, the follower list and the push, so a push
 * reaches exactly those whom the list finds with the same filter. Pushing only writes log rows,
 * which the log route reads back.
 */
import { on, paged, records, stamp, type Call } from '../core.ts'
import { finds, matching } from '../keep.ts'
import { attendees, HAIJIA, YUNSHAN } from '../world.ts'

/** The followers of a WeChat account, and the template messages that are pushed to them. */
const GUESTS = 101
/**
 * The attendees are included: with 40 of them, 280 readers are made up. GUESTS, in contrast, is
 * the id of a tag and not a number of people.
 */
const FOLLOWERS = 320

interface Follower {
  openid: string
  nickname: string
  remark: string
  province: string
  city: string
  tagid: string
  qrScene: string
}
/**
 * Padding keeps all openids equally long: 7 ends in "0007".
 */
const openIdOf = (n: number) => `oYSkz7Qm2VxT9bLw4RnEaHcY${String(n).padStart(4, '0')}`

/**
 * The readers continue the numbering where the guests stop, so no openid occurs twice.
 */
const followers = records<Follower[]>(() => {
  const guests = attendees.value.map(({ contact, code, vip }, n) => ({
    openid: openIdOf(n + 1),
    nickname: contact,
    remark: code,
    province: '浙江',
    city: '云杉',
    tagid: vip ? String(GUESTS) : '',
    qrScene: 'signin',
  }))
  // Readers 0, 4, 8 and so on get the other province and city, so that filtering by place has
  // something to tell apart.
  const others = Array.from({ length: FOLLOWERS - guests.length }, (_, n) => ({
    openid: openIdOf(guests.length + n + 1),
    nickname: `云杉读者${n + 1}`,
    remark: '',
    tagid: '',
    province: n % 4 ? '浙江' : '江苏',
    city: n % 4 ? '临江' : '松岭',
    qrScene: '',
  }))
  return [...guests, ...others]
})

/** "云" finds everybody of that name; the tag and the scanned code are asked for whole */
function found(appid: string, filter: Record<string, string | undefined>) {
  // The rest also holds paging fields of the query. They do no harm, as only the four names below
  // are read from it.
  const { tagid, qrScene, ...texts } = filter
  const names = ['nickname', 'remark', 'province', 'city'] as const
  // Other accounts have no followers here, so their lists and pushes come out empty.
  return (appid === YUNSHAN ? followers.value : []).filter(
    (one) =>
      (!tagid || one.tagid === tagid) &&
      (!qrScene || one.qrScene === qrScene) &&
      names.every((name) => finds(texts[name], one[name])),
  )
}

// The tag's id is a number but followers carry it as text, hence the conversion.
on('GET /manage/wxUserTags/list', ({ appid }) => ({
  list:
    appid === YUNSHAN
      ? [{ id: GUESTS, name: '特邀嘉宾', count: found(appid, { tagid: String(GUESTS) }).length }]
      : [],
}))
on('GET /manage/wxUser/list', ({ appid, query }) => paged(found(appid, query), query))

// ---------- Templates ----------

const field = (name: string, value = '') => ({ name, value, color: '#173177' })
/**
 * The data field comes in three shapes, a list, the text "[]" and null, so a reader of the
 * template list must cope with each.
 */
const templates = records(() => [
  {
    id: 2,
    appid: YUNSHAN,
    templateId: 'Tm7pKx2VbQ9sLw4RnEaHcYz1Uf6Gd8Jo',
    title: '会议提醒',
    status: true,
    name: '会议提醒',
    url: 'https://yunshan.example/h5/',
    miniprogram: { appid: 'wxdemomini000001', pagePath: 'pages/index/index' },
    content: '会议名称：{{thing1.DATA}}\n会议时间：{{time2.DATA}}\n会议地点：{{thing3.DATA}}',
    data: [field('thing1', '云杉医学会学术会议'), field('time2'), field('thing3', '云杉会议中心')],
  },
  {
    id: 1,
    appid: YUNSHAN,
    templateId: 'Qe3nRz8HtW5yMc1XvPbKaLs7Dg2Fj9Ui',
    title: '缴费提醒',
    status: false,
    name: '缴费提醒',
    url: '',
    miniprogram: null,
    content: '订单编号：{{character_string1.DATA}}\n待付金额：{{amount2.DATA}}',
    data: '[]',
  },
  {
    id: 3,
    appid: HAIJIA,
    templateId: 'Hj5kUx1NcB8vTq6ZmWoRyEs4Lp3Ag7Di',
    title: '论坛通知',
    status: true,
    name: '论坛通知',
    url: '',
    miniprogram: null,
    content: '{{thing1.DATA}}',
    data: null,
  },
])
// Only the title filters; other fields of the query matter to the paging alone.
on('GET /manage/msgTemplate/list', ({ appid, query }) => {
  const own = templates.value.filter((template) => template.appid === appid)
  return paged(matching(own, { title: query.title ?? '' }), query)
})
on('POST /manage/msgTemplate/syncWxTemplate', () => {})

// ---------- Pushes ----------

const logs = records<{ logId: number; appid: string; touser: string; [field: string]: unknown }[]>(() => [])

// Ids continue from the number of rows: after 3 rows, a push to two followers gets 4 and 5. This
// holds because rows are added here and never removed.
on('POST /manage/msgTemplate/sendMsgBatch', ({ appid, body }: Call) => {
  const { wxUserFilterParams, templateId, url = '', data } = body
  const first = logs.value.length + 1
  const pushed = found(appid, wxUserFilterParams).map(({ openid: touser }, n) => ({
    logId: first + n,
    appid,
    touser,
    templateId,
    url,
    data: JSON.stringify(data),
    sendTime: stamp(),
    sendResult: 'success',
  }))
  // Newest batch first, but rising ids within a batch: 4, 5, 1, 2, 3.
  logs.value = [...pushed, ...logs.value]
})
// touser matches any part of an openid, and empty text matches all of them.
on('GET /manage/templateMsgLog/list', ({ appid, query: { touser = '', ...query } }) =>
  paged(
    logs.value.filter((log) => log.appid === appid && log.touser.includes(touser)),
    query,
  ),
)
