/*
 * Changes one member's post and rights, and switches a member off or on again. Both ways read the
 * member's record from the backend just before use and build the write upon it, rather than upon
 * the row that the caller holds. The form depends on `member` being set and on the grant tree, and
 * its save checks the given consent again before it writes.
 */
import { reactive, shallowRef } from 'vue'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useAgreed } from '@/components/useAgreed.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getActivityRole, listActivityRoles, updateActivityRole } from '@/services/api/staff.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, withListed, type Row } from '@/services/format/record.ts'
import { readAll } from '@/services/manyCalls.ts'
import { toTexts } from '@/stores/access/decision.ts'
import { normalizeStaffGrant } from '@/stores/access/staffGrants.ts'
import {
  hasNewGrants,
  staffDisplayName,
  staffEditBody,
  staffRecordOf,
  staffStatusBody,
  staffTitle,
  toStaffEditForm,
  type StaffEditForm,
  type StaffMember,
} from './staffMembers.ts'
import type { StaffDesk } from './useStaff.ts'

/** A member's post and rights, changed. Every write begins with the record as it is now. */
export function useStaffEdit({ page, grants, write }: StaffDesk) {
  const member = shallowRef<StaffMember>()
  const nameOf = (one: StaffMember) => `「${staffDisplayName(one)}」`

  // Counts the rights after normalizing them against the menus, so the numbers may differ from the
  // plain length of `form.permCodes`. Needs `member` to be set.
  function changeOf(form: StaffEditForm): string {
    const { moduleCodes, permCodes } = normalizeStaffGrant(form.permCodes, grants.menus)
    const counted = `${moduleCodes.length} 板块 / ${permCodes.length} 项子权`
    const warning = grants.hasSensitive(permCodes) ? '（含高敏权限）' : ''
    return `确认将${nameOf(member.value!)}更新为「${staffTitle(form)}」（${counted}）${warning}？`
  }
  const agreed = useAgreed(changeOf, '该人员的岗位或权限刚有更新，请核对后再保存')

  async function readRow(one: StaffMember) {
    const { activityId, at } = page
    const idOf = (row: Row) => normalizeId(row.id)
    // Reads on through the pages, because the member's row may stand on any of them; ids are
    // normalized before they are compared.
    const rows = await readAll(
      async (range) => (await listActivityRoles({ activityId, ...range }, at)).page,
      idOf,
    )
    const row = rows.find((found) => idOf(found) === one.id)
    if (!row) throw new Outdated(`${nameOf(one)}已移出本场`) // a save would take all rights away
    return row
  }
  /** As it is now. The three lists say together what is granted: modules alone bring all that is in them. */
  async function readMember(one: StaffMember) {
    // A missing record is passed on as it is, and the row is then not looked up. `toggleStatus`
    // throws on it, while the form falls back to an empty row.
    const record = staffRecordOf(await getActivityRole(one.id, page.at), one)
    return record && withListed(record, () => readRow(one), 'moduleCodes', 'permCodes', 'permissionMenuIds')
  }

  const form = useRecordForm({
    name: '岗位与权限',
    async load() {
      // The form is built only when both are there, because `toStaffEditForm` reads the grants
      // too. Only the record is handed on; `grants` keeps what it loaded.
      const [record] = await Promise.all([readMember(member.value!), grants.load()])
      return record
    },
    toForm: (record?: Row) => toStaffEditForm(record ?? {}, grants),
    async save(changed, record) {
      // Has to come before the write: when it throws, nothing is sent.
      await agreed.still(changed)
      // Say the record has menu ids but the menus failed to load: a save with new grants is
      // refused below, while one without new grants still goes through.
      const hasMenus = toTexts(record!.permissionMenuIds).length > 0
      // Without the menus to choose from, those that the member has would be taken away
      if (hasMenus && !grants.loaded && hasNewGrants(changed, record!, grants))
        throw new Error('本场可用板块加载失败，权限未保存，请重试')
      await updateActivityRole(staffEditBody(changed, record!, page.activityId, grants), page.at)
      toastSuccess('岗位与权限已更新')
    },
    ask: async (): Promise<HostModalOptions> => ({
      title: '保存岗位与权限',
      content: await agreed.ask(form.value!),
      confirmText: '确认保存',
    }),
    failed: '保存失败',
    ...write,
  })

  function open(chosen: StaffMember) {
    // Must be set before the form opens, since both the loading and the question read
    // `member.value`.
    member.value = chosen
    form.open(chosen.id)
  }

  const toggleStatus = useAction(
    async (one: StaffMember) => {
      // Taken from the status that the caller saw, so that a change made meanwhile shows up. Seen
      // 1, the target is 0; if the fresh record already says 0, the check below throws instead of
      // writing again. Any status but 1 leads to 1.
      const status = one.status === 1 ? 0 : 1
      const record = await readMember(one)
      if (!record) throw new Outdated(`${nameOf(one)}已移出本场`)
      if (textOf(record.status) === String(status))
        throw new Outdated(`${nameOf(one)}刚已被${status ? '启用' : '停用'}`)
      await updateActivityRole(staffStatusBody(record, status, page.activityId), page.at)
      toastSuccess(status ? '已重新启用' : '已停用权限')
    },
    {
      ...write,
      ask: (one) =>
        one.status === 1
          ? {
              title: '停用工作人员',
              content: `停用后${nameOf(one)}将立即失去本场所有操作权限，确认停用？`,
              confirmText: '确认停用',
              tone: 'danger',
            }
          : {
              title: '重新启用工作人员',
              content: `确认重新启用${nameOf(one)}的本场工作权限？`,
              confirmText: '确认启用',
            },
      failed: '更新失败',
    },
  )

  return reactive({ member, form, open, toggleStatus })
}
