/*
 * Checks how a refusal's permission codes become one summary line: repeated labels merge, an
 * unknown code stays as it is, and null gets a fixed text.
 */
import { expect, it } from 'vitest'
import { toStaffDenyLogRow } from './denyLogs.ts'

it.each([
  [
    'activity:activityusersign:list,activity:activityusersign:info;activity:activitymealticket:issue',
    '现场签到管理 / 餐券核销与配置',
  ],
  ['place:stage:review place:vodstorage:list', '会场播控台 / 会场日程与直播'],
  ['core_apply:order', '报名与参会人'],
  ['ai_poster:studio', 'ai_poster:studio'],
  [null, '权限校验未通过'],
])('names what %s lacks', (perms, summary) => {
  expect(toStaffDenyLogRow({ perms }, '1.0').permSummary).toBe(summary)
})
