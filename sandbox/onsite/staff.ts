/*
 * Keeps the roster of each conference and the calls that invite, change, copy and remove its
 * staff. A post ties an account to a conference and holds role, place and remarks, while rights
 * and the list of closed conferences (noAccess) sit on the account. Rows are therefore joined from
 * both through userId. Changing a member splits the body the same way: post fields go to the post,
 * rights to the account, and status opens or closes the conference through letIn.
 */
import { on, paged, records, Refusal, stamp, type Call } from '../core.ts'
import { finds, oneOf } from '../keep.ts'
import { activities, activityOf, PASSWORD, user, users, type User } from '../world.ts'

/** Who works at a conference, and in which post. What they may do there belongs to their account. */
interface Post {
  /**
   * Numbers the post, not the person: somebody on two rosters has two posts with one userId.
   */
  id: number
  activityId: string
  userId: number
  roleId: number
  roleTitle: string
  workPlace: string
  /** What was said of their work: strong, weak, to be done otherwise */
  good: string
  bad: string
  better: string
}

let lastId = 8000
/**
 * Each call draws a new id from 8001 on; rest comes last and can fill whatever the defaults leave
 * blank.
 */
const post = (activityId: string, userId: number, roleId: number, rest: Partial<Post> = {}): Post => ({
  id: ++lastId,
  activityId,
  userId,
  roleId,
  roleTitle: '',
  workPlace: '',
  good: '',
  bad: '',
  better: '',
  ...rest,
})

const ANNUAL = '1001'
const AUTUMN = '1004'
const gates = ['一楼大堂签到台', 'B厅入口', '自助餐厅']

/**
 * Users 10 to 24 take the three gates in turn, so user 13 (n = 3) is back at the first. Users 4
 * and 8 stand on both rosters, which makes them the ones who show that rights are shared between
 * conferences.
 */
const posts = records<Post[]>(() => [
  post(ANNUAL, 3, 6, { roleTitle: '餐票核销', workPlace: '一楼自助餐厅' }),
  post(ANNUAL, 2, 1),
  post(ANNUAL, 4, 3, {
    workPlace: '主会场控台',
    good: '设备熟练，临时换片不慌',
    bad: '开场前线路未复查',
    better: '提前一天试线',
  }),
  post(ANNUAL, 5, 6),
  post(ANNUAL, 6, 6, { workPlace: '李青禾' }),
  post(ANNUAL, 7, 6, { workPlace: 'A厅入口' }),
  post(ANNUAL, 8, 2, { roleTitle: '专家劳务专员' }),
  post(ANNUAL, 9, 4),
  ...Array.from({ length: 15 }, (_, n) => post(ANNUAL, 10 + n, 5, { workPlace: gates[n % gates.length] })),
  ...[4, 8, 25, 26, 27].map((userId) => post(AUTUMN, userId, 5)),
])

/** Rights as they were given before there were modules. */
const menus = [
  { menuId: 301, name: '签到流水', perms: 'activity:activityusersign:list' },
  { menuId: 302, name: '删除签到记录', perms: 'activity:activityusersign:delete' },
  { menuId: 303, name: '报名订单', perms: 'activity:activityuserapplyorder:list' },
  { menuId: 304, name: '餐票', perms: 'activity:activitymealticket:list' },
  { menuId: 305, name: '资讯', perms: 'news:news:list' },
]

/** As far as a call names them. */
function rightsIn({ moduleCodes, permCodes, permissionMenuIds }: Call['body']) {
  // Menu ids are turned into the permission texts stored on the account: [301, 303] gives the two
  // list rights. An empty list takes away all permissions, while a missing one leaves them alone.
  // Ids that are not in menus are dropped.
  const ids: number[] | undefined = permissionMenuIds?.map(Number)
  const permissions = ids && menus.filter(({ menuId }) => ids.includes(menuId)).map(({ perms }) => perms)
  return given({ moduleCodes, permCodes, permissions })
}
/**
 * Only undefined is dropped, so that Object.assign does not blank fields the call did not name.
 * Null, 0 and empty texts are kept and do overwrite.
 */
const given = (fields: object) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))

/**
 * Expects an account for every post, so accounts must not disappear while a post refers to them.
 */
const accountOf = ({ userId }: Post) => users.value.find((one) => one.userId === userId)!

function letIn(account: User, activityId: string, open = true) {
  // The id is taken out first in either case, so closing twice does not list the conference twice.
  const others = account.noAccess.filter((id) => id !== activityId)
  account.noAccess = open ? others : [...others, activityId]
}

/**
 * Goes by the roster, not by access: somebody for whom the conference is closed is still a member
 * and cannot be hired again.
 */
export const memberOf = (activityId: string, mobile: string) =>
  posts.value
    .filter((one) => one.activityId === activityId)
    .map(accountOf)
    .find((account) => account.mobile === mobile)

/** Puts somebody on the roster. A number that nobody has becomes an account, open to this conference alone. */
export function hire(activityId: string, mobile: string, name: string, body: Call['body']) {
  if (memberOf(activityId, mobile)) throw new Refusal(`${mobile} 已是本场工作人员`)
  // A known number keeps its account and its name; name and the verifier flag are used for new
  // accounts alone.
  const known = users.value.find((one) => one.mobile === mobile)
  const { appid } = activityOf(activityId)
  const account =
    known ??
    user(users.value.length + 1, name || mobile, mobile, {
      realName: name,
      appid,
      appids: [appid],
      isVerifier: body.roleId === 6,
      noAccess: activities.value.map(({ id }) => id),
    })
  if (!known) users.value.push(account)
  // For a known account this changes its rights at every conference it works for, as far as the
  // body names them.
  Object.assign(account, rightsIn(body))
  letIn(account, activityId)
  // The place falls back to the title when the body has none.
  const { roleId, roleTitle, workPlace = roleTitle } = body
  // Put in front, so that the newest member heads the roster.
  posts.value.unshift(post(activityId, account.userId, roleId, { roleTitle, workPlace }))
  return { account, isNew: !known }
}

// ---------- Calls ----------

function rowOf(one: Post) {
  // id is the post's, while names and rights come from the account. status is derived from
  // noAccess and not stored: 1 open, 0 closed. permissionMenuIds reverses rightsIn, so a
  // permission that has no menu does not appear there.
  const { username, realName, mobile, moduleCodes, permCodes, permissions, noAccess } = accountOf(one)
  return {
    ...one,
    username,
    realName,
    mobile,
    moduleCodes,
    permCodes,
    status: noAccess.includes(one.activityId) ? 0 : 1,
    permissionMenuIds: menus.filter(({ perms }) => permissions.includes(perms)).map(({ menuId }) => menuId),
  }
}

const postOf = (id: unknown) => oneOf(posts.value, id, '该工作人员已移出本场')

export const rosterOf = (activityId?: string) =>
  posts.value.filter((one) => one.activityId === activityId).map(rowOf)
export const memberOfRole = (id: unknown) => rowOf(postOf(id))

/** As far as the body names it: post, rights, and whether the conference is open to them */
export function changeMember(body: Call['body']) {
  // An unknown post is refused before anything is written.
  const one = postOf(body.id)
  const { roleId, roleTitle, workPlace, good, bad, better, status } = body
  Object.assign(one, given({ roleId, roleTitle, workPlace, good, bad, better }))
  const account = accountOf(one)
  Object.assign(account, rightsIn(body))
  // Has to be the number 1 to open the conference; any other value that is sent closes it. Left
  // out, access stays as it was.
  if (status !== undefined) letIn(account, one.activityId, status === 1)
}

const family = '/web/activityrole'

on(`GET ${family}/list`, ({ query }) => {
  const found = rosterOf(query.activityId).filter(({ username, realName, mobile, roleTitle, workPlace }) =>
    finds(query.keyword, username, realName, mobile, roleTitle, workPlace),
  )
  return paged(found, query)
})
on(`GET ${family}/info/:id`, (_call, id) => {
  const { permissionMenuIds, ...post } = rowOf(postOf(id))
  const activityRole = { ...post, moduleCodes: undefined, permCodes: undefined } // they stand in the list
  return { activityRole, permissionMenuIds }
})
on(`GET ${family}/allModules`, () => ({
  list: [
    { name: '现场', children: menus.slice(0, 4) },
    { name: '内容', children: menus.slice(4) },
  ],
  catalog: [],
}))
on(`POST ${family}/update`, ({ body }) => changeMember(body))
on(`POST ${family}/delete`, ({ body }) => {
  // The ids may come as a list or as an object's values. All are looked up before the first
  // change, so one unknown id stops the whole call with nothing removed.
  const gone = Object.values(body).map(postOf)
  // Closes the conference to these people as well, since leaving the roster alone would not touch
  // noAccess. Their accounts remain.
  gone.forEach((one) => letIn(accountOf(one), one.activityId, false))
  posts.value = posts.value.filter((one) => !gone.includes(one))
})
on(`POST ${family}/batchInviteStaff`, ({ body }) => {
  const successList: object[] = []
  const skippedList: string[] = []
  for (const mobile of body.mobiles as string[]) {
    // Both checks come before hire, which throws for a member and would end the whole batch. Valid
    // is a 1, then 3 to 9, then nine digits. A number sent twice is a member by its second turn
    // and is skipped.
    if (!/^1[3-9]\d{9}$/.test(mobile)) skippedList.push(`${mobile}：不是有效的手机号`)
    else if (memberOf(body.activityId, mobile)) skippedList.push(`${mobile}：已是本场工作人员`)
    else {
      const { account, isNew } = hire(body.activityId, mobile, body.staffName ?? '', body)
      const { username } = account
      const success = { username, mobile, workPlace: body.roleTitle, isNew }
      // The password is told for accounts made just now; for a known account the field is missing.
      successList.push({ ...success, ...(isNew && { initialPassword: PASSWORD }) })
    }
  }
  return { successList, skippedList, totalSuccess: successList.length }
})

/** Which modules a conference has beyond the usual ones. */
const moduleGrants: Record<string, number> = { [AUTUMN]: 3 }

on('POST /activity/activityrole/copyAuthorization', ({ body }) => {
  const { sourceActivityId, targetActivityId } = body
  // Somebody already on the target roster is left out, so copying does not double them: from
  // ANNUAL to AUTUMN, users 4 and 8 are not copied.
  const fresh = posts.value.filter(
    (one) => one.activityId === sourceActivityId && !memberOf(targetActivityId, accountOf(one).mobile),
  )
  fresh.forEach((one) => letIn(accountOf(one), targetActivityId))
  // Copies keep role, place and remarks but get ids of their own, so that changing or deleting one
  // leaves the source post alone. Rights need no copying, as they hang on the account.
  posts.value.unshift(...fresh.map((one) => ({ ...one, id: ++lastId, activityId: targetActivityId })))
  return { moduleCount: moduleGrants[sourceActivityId] ?? 0, copiedRoles: fresh.length }
})

/** What the backend has refused for want of a right. */
const refused = records(() =>
  [
    {
      id: 9101,
      activityId: ANNUAL,
      perms:
        'activity:activityusersign:list,activity:activityusersign:info;activity:activitymealticket:issue',
      uri: '/wx/activity/activityusersign/list',
      createOn: stamp(0, '09:12:40'),
    },
    {
      id: null,
      activityId: ANNUAL,
      perms: 'activity:activityrole:list',
      uri: '/wx/web/activityrole/list',
      createOn: stamp(-1, '17:03:05'),
    },
    {
      id: 9088,
      activityId: '1002',
      perms: 'hotel:hotelorder:list',
      uri: '/wx/hotel/hotelorder/list',
      createOn: stamp(-1, '11:26:18'),
    },
  ].map((one) => ({ userId: 3, username: 'canteen', ...one })),
)
on('GET /activity/activityrole/denyLogs', ({ query }) => {
  const { activityId, username } = query
  // Without an activityId the entries of all conferences are listed; with '1001' two of the three
  // seeded ones remain.
  const rows = refused.value.filter((one) => !activityId || one.activityId === activityId)
  return paged(
    rows.filter((one) => finds(username, one.username)),
    query,
  )
})
