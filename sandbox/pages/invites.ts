/*
 * Keeps the invite codes in memory and answers the three calls around them: create one, preview
 * one, join with one. Preview and join both look the code up through inviteOf, so both match it
 * alike. Create adds an entry to the list; join takes a slot from it, hires the person unless they
 * are staff already, and signs them in.
 */
import { staffRoleLabel } from '../../src/services/format/labels.ts'
import { signIn } from '../account.ts'
import { on, records, Refusal } from '../core.ts'
import { hire, memberOf } from '../onsite/staff.ts'
import { activities, SMS_CODE } from '../world.ts'

/** Codes by which on-site workers join a conference's staff. */
interface Invite {
  code: string
  activityId: string
  roleId: number
  roleTitle: string
  workPlace: string
  remainingSlots: number
  expireAtMs: number
  moduleCodes: string[]
  permCodes: string[]
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE

const invites = records<Invite[]>(() => {
  const verifier = {
    activityId: '1001',
    roleId: 6,
    roleTitle: '签到核销员',
    workPlace: '主会场入口',
    remainingSlots: 3,
    expireAtMs: Date.now() + 8 * HOUR,
    moduleCodes: ['onsite_sign'],
    permCodes: ['onsite_sign:checkin', 'onsite_sign:meal', 'onsite_sign:exception', 'core_apply:refund'],
  }
  return [
    { ...verifier, code: 'STF8K2M4Q7A' },
    { ...verifier, code: 'STFOLD00001', expireAtMs: Date.now() - HOUR },
    { ...verifier, code: 'STFFULL0001', remainingSlots: 0 },
  ]
})

/**
 * Upper-cases what was typed, so stf8k2m4q7a finds STF8K2M4Q7A; stored codes must therefore hold
 * no lower-case letters. A missing code is refused like an unknown one.
 */
function inviteOf(code: string | undefined) {
  const invite = invites.value.find((one) => one.code === code?.toUpperCase())
  if (!invite) throw new Refusal('邀请码不存在，请核对后重试')
  return { invite, activity: activities.value.find(({ id }) => id === invite.activityId)! }
}

const open = { open: true }
const path = '/mobile/admin/auth/staffInvite'

on(`POST ${path}/create`, ({ body }) => {
  const { maxUses, expireMinutes, ...wanted } = body
  // The caller's fields override the defaults before them, but not the code, slots and expiry set
  // after them. The random part is cut to eight characters and padded with 7 when shorter. An
  // expireMinutes of 120 adds 7,200,000 ms.
  const invite = {
    workPlace: '',
    moduleCodes: [],
    permCodes: [],
    activityId: '',
    roleId: 6,
    ...wanted,
    code: `STF${Math.random().toString(36).slice(2, 10).toUpperCase().padEnd(8, '7')}`,
    roleTitle: staffRoleLabel(wanted.roleId),
    remainingSlots: maxUses,
    expireAtMs: Date.now() + expireMinutes * MINUTE,
  }
  invites.value.push(invite)
  return { data: { ...invite, maxUses, usedCount: 0 } }
})
on(
  `GET ${path}/preview`,
  ({ query }) => {
    const { invite, activity } = inviteOf(query.code)
    return { data: { ...invite, activityName: activity.name } }
  },
  open,
)
on(
  `POST ${path}/join`,
  ({ body }) => {
    const { invite, activity } = inviteOf(body.code)
    // No slot is taken until expiry, free slots and the SMS code have all passed, so a mistyped
    // SMS code costs none.
    if (invite.expireAtMs <= Date.now()) throw new Refusal('邀请码已过期')
    if (invite.remainingSlots <= 0) throw new Refusal('邀请名额已满')
    if (body.smsCode !== SMS_CODE) throw new Refusal('验证码错误')
    // Whoever joins again, after a lost reply, comes in without taking a second place
    const member = memberOf(activity.id, body.mobile)
    if (!member) invite.remainingSlots--
    const account = member ?? hire(activity.id, body.mobile, body.name, invite).account
    return { ...signIn(account), joinedActivityId: activity.id, joinedActivityName: activity.name }
  },
  open,
)
