/*
 * Runs the invite form on the real grant tree, with only the staff API replaced, and picks a role
 * while the modules are still on their way. The rights must arrive later by themselves, cut down
 * to the catalog and without the sensitive ones.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useGrantTree } from './useGrantTree.ts'
import { useStaffInvite } from './useStaffInvite.ts'

const catalog = [
  { code: 'seat', perms: [{ code: 'seat:manage', sensitive: true }] },
  { code: 'core_apply', perms: [{ code: 'core_apply:order' }] },
]
vi.mock('@/services/api/staff.ts', () => ({ listActivityRoleModules: async () => ({ catalog }) }))

it('gives a role that was chosen early only what the conference offers, and nothing that it calls sensitive', async () => {
  const page = { activityId: '1001', at: '' } as PageState
  const grants = useGrantTree(page)
  const invite = useStaffInvite({ page, grants, write: { lock: ref(false), reload() {} } })
  invite.open()
  invite.setRole(0)
  // Waiting comes first: on the still empty list the two checks below would pass without proving
  // anything.
  await vi.waitFor(() => expect(invite.form.permCodes).toContain('core_apply:order'))
  expect(invite.form.permCodes).not.toContain('seat:manage')
  expect(invite.form.permCodes).not.toContain('core_apply:config')

  expect(grants.hasSensitive(['core_apply:order'])).toBe(false)
  expect(grants.hasSensitive(['seat:manage'])).toBe(true)
  expect(grants.hasSensitive(['core_apply:refund'])).toBe(true) // held from before, though not offered here
})
