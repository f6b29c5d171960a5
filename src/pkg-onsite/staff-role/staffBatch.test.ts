/*
 * Checks how pasted phone numbers are read and what is kept of the reply to a batch.
 */
import { expect, it } from 'vitest'
import { accountListOf, parseStaffMobiles, toBatchAddResult } from './staffBatch.ts'

it('finds each pasted number once', () => {
  // `12345` is too short, `abcdefg` just reaches seven characters, and the number after `+86`
  // repeats the first.
  const pasted = '138 0000 0001，12345\n2）+86 13800000001；abcdefg、13800000002'
  expect(parseStaffMobiles(pasted)).toEqual(['13800000001', 'abcdefg', '13800000002'])
})

it('keeps no password of a new account', () => {
  const added = { username: '王小明', mobile: '13800000001', isNew: true, initialPassword: 'Kz@9' }
  const result = toBatchAddResult({ successList: [added] })
  expect(result.totalSuccess).toBe(1)
  expect(JSON.stringify(result)).not.toContain('Kz@9')
  expect(accountListOf(result)).toBe('【Velmora·现场工作人员账号清单】\n王小明（13800000001，工作人员）')
})
