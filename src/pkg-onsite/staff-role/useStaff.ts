/*
 * Builds the state behind the staff page: a searchable roster and, around it, the parts that edit,
 * invite, add, clone and look up refusals. They are handed one desk with the page, the grant tree
 * and the means to write. Whatever writes through that desk shares a single lock and a single
 * reload, which fetches both the roster and the user's own rights again. Permission checks decide
 * which actions are offered for a member.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import { pagesOf } from '@/components/pagesOf.ts'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { usePage, type PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { deleteActivityRole, listActivityRoles } from '@/services/api/staff.ts'
import { chooseDeed, toastSuccess } from '@/services/feedback.ts'
import { useAuthStore } from '@/stores/auth.ts'
import { staffDisplayName, staffPhone, toStaffMember, type StaffMember } from './staffMembers.ts'
import { useDenyLogs } from './useDenyLogs.ts'
import { useGrantTree, type Grants } from './useGrantTree.ts'
import { useStaffBatch } from './useStaffBatch.ts'
import { useStaffClone } from './useStaffClone.ts'
import { useStaffEdit } from './useStaffEdit.ts'
import { useStaffInvite } from './useStaffInvite.ts'

/** What the parts of the page share. */
export interface StaffDesk {
  page: PageState
  grants: Grants
  /** One write at a time, and what follows it: roster and rights are loaded again */
  write: { lock: Ref<boolean>; reload: () => void }
}

/** Who works at the conference, and what they may do there. */
function createStaff() {
  const auth = useAuthStore()
  // The callbacks name `roster` before it is declared. This relies on `usePage` not calling them
  // until the declaration below has run.
  const page = usePage({
    start: () => roster.reload(),
    show: () => roster.reload({ quiet: true }),
    pull: () => roster.reload(),
    reachBottom: () => roster.more(),
  })
  const keyword = ref('')
  const roster = usePagedList({
    question: () => ({ name: keyword.value.trim(), keyword: keyword.value.trim() }),
    load: pagesOf(page, listActivityRoles, toStaffMember),
    key: ({ id }: StaffMember) => id,
  })

  /** The user's own rights may be among those that have changed. */
  function reload() {
    // Invalidation has to come before the refresh. Nothing here is awaited: if the rights can't be
    // fetched, the error is swallowed and the roster reloads all the same.
    auth.invalidateActivityEntitlement(page.activityId)
    void auth.refreshContext(page.activityId).catch(() => {})
    void page.enter()
    void roster.reload({ quiet: true })
  }
  // The same ref goes into the desk and out as `busy`, so a write in one part shows in the others
  // and on the page.
  const lock = ref(false)
  const desk: StaffDesk = { page, grants: useGrantTree(page), write: { lock, reload } }

  const remove = useAction(
    async ({ id }: StaffMember) => {
      // The call takes a list of ids, and it wants the roster entry's `id`, not the person's
      // `userId`.
      await deleteActivityRole([id], page.at)
      toastSuccess('已移出本场')
    },
    {
      ...desk.write,
      ask: (member) => ({
        title: '移出工作人员',
        content: `确认将「${staffDisplayName(member)}」从本场工作组移出？`,
        confirmText: '确认移出',
        tone: 'danger',
      }),
      failed: '移出失败',
    },
  )

  // Any one of the permissions named is enough.
  const may = (...permissions: string[]) => computed(() => permissions.some(auth.canPerm))
  const mayAdd = may('activity:activityrole:save', 'activity:activityrole:update')
  const mayEdit = may('activity:activityrole:update')
  const mayRemove = may('activity:activityrole:delete')

  // These two are kept in variables because the actions below call them; the remaining parts are
  // only handed out.
  const edit = useStaffEdit(desk)
  const refusals = useDenyLogs(desk)

  /** What can be done with a member, beside the edit. */
  const actionsFor = (member: StaffMember) =>
    [
      {
        label: '查拒绝',
        icon: 'shield' as const,
        // A member without an account name is looked up by phone. If that is empty too, the list
        // opens without an account to narrow it.
        run: () => refusals.open(member.username || staffPhone(member)),
      },
      mayEdit.value && {
        label: member.status === 1 ? '会后停用' : '重新启用',
        icon: 'clock' as const,
        // Only status 1 reads as working, so a missing or other status labels this entry as
        // turning the member on again.
        run: () => edit.toggleStatus(member),
      },
      mayRemove.value && {
        label: '移出本场',
        icon: 'logout' as const,
        danger: true,
        run: () => remove(member),
      },
    ].filter((action) => action !== false)

  // There is at least the refusals entry to choose: an action without its right is `false` and
  // filtered out, but that one needs no right.
  const chooseFor = (member: StaffMember) =>
    chooseDeed({ title: staffDisplayName(member), actions: actionsFor(member) })

  // `reactive` unwraps the refs and computeds, so users of this object read `busy` or `mayEdit`
  // without `.value`.
  return reactive({
    page,
    keyword,
    roster,
    busy: lock,
    grants: desk.grants,
    mayAdd,
    mayEdit,
    actionsFor,
    chooseFor,
    edit,
    refusals,
    invite: useStaffInvite(desk),
    batch: useStaffBatch(desk),
    clone: useStaffClone(desk),
  })
}

/**
 * `createStaff` isn't exported, so the state is reached through these two alone.
 */
export const { start: startStaff, use: useStaff } = sharedByPage(createStaff)
