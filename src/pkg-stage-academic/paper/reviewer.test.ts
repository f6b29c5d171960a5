/*
 * Covers what the reviewer form demands, which password is sent, and what the credentials text
 * holds. The settings module is replaced by an object that the last test changes, so the order of
 * the tests matters.
 */
import { expect, it, vi } from 'vitest'
import { toPaperReviewer } from './papers.ts'
import { buildReviewerCredentialText, reviewerFault, reviewerPayload, toReviewerForm } from './reviewer.ts'

/**
 * vi.mock is lifted above the imports, so the object that its factory returns has to be hoisted as
 * well.
 */
const settings = vi.hoisted(() => ({ reviewerDefaultPassword: 'first-time' }))
vi.mock('@/services/settings.ts', () => settings)

const typed = (fields: object) => ({ ...toReviewerForm(), name: '罗敬之', ...fields })

it.each([
  [{ name: ' ' }, '请输入专家姓名'],
  [{ phone: '1380000002' }, '手机号格式不正确'],
  [{ phone: '12800000021' }, '手机号格式不正确'],
  [{ email: 'luo@hospital.c' }, '电子邮箱格式不正确'],
  [{ email: 'luo @hospital.example' }, '电子邮箱格式不正确'],
  [{ email: ' luo@hospital.example ', phone: '13800000021' }, ''],
  [{}, ''],
])('%j: %s', (fields, fault) => expect(reviewerFault(typed(fields))).toBe(fault))

it('a record keeps its password until another one is typed; a new one gets the usual one', () => {
  // Without sent the reviewer is new. An empty sent stands for a record without a password, which
  // gets none rather than the usual one.
  const passwordOf = (password: string, sent?: object) =>
    reviewerPayload(typed({ password }), '1001', sent && { id: 7, ...sent }).password
  expect(passwordOf('')).toBe('first-time')
  expect(passwordOf(' own ')).toBe('own')
  expect(passwordOf('', { password: 'kept' })).toBe('kept')
  expect(passwordOf('new', { password: 'kept' })).toBe('new')
  expect(passwordOf('', {})).toBeUndefined()
})

it('without a usual password a new reviewer needs one, and the credentials name only what there is', () => {
  // Stays empty from here on; the earlier case with {} finds no fault only because a usual
  // password is still set.
  settings.reviewerDefaultPassword = ''
  expect(reviewerFault(typed({}))).toBe('请填写初始登录密码')
  expect(reviewerFault(typed({}), { id: 7 })).toBe('')
  const text = (row: object) => buildReviewerCredentialText(toPaperReviewer({ ...row }), '年会', '')
  expect(text({ name: '罗敬之', password: 'own' }).split('\n')).toEqual([
    '【年会 · 审稿专家登录凭据】',
    '专家姓名：罗敬之',
    '登录手机号：待登记',
    '初始密码：own',
    '提示：打开入口链接后选择“密码登录”或“验证码登录”即可开始在线盲审。',
  ])
  expect(text({ name: '罗敬之' })).not.toContain('初始密码')
})
