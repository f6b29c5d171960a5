/*
 * Keeps the form for an invitation and turns it into a code that newcomers can scan. Opening lets
 * the grant tree suggest rights for the form, and choosing a role replaces them. On consent the
 * form is trimmed and converted, sent, and the answer is kept in `made` while the form closes.
 */
import { reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { createStaffInvite } from '@/services/api/account.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { staffRoleLabel } from '@/services/format/labels.ts'
import { grantsToSend, recommendedPerms } from './grantChoices.ts'
import { inviteTerms, toStaffInvite, type StaffInvite, type StaffInviteForm } from './staffInvites.ts'
import type { StaffDesk } from './useStaff.ts'

/** A code for newcomers, shown as a poster until it is put away. The form stays as it was last. */
export function useStaffInvite({ page, grants, write }: StaffDesk) {
  const opened = ref(false)
  const form = reactive<StaffInviteForm>({
    roleId: 6,
    workPlace: '',
    expireMinutes: '720',
    maxUses: '30',
    permCodes: [],
  })
  useDraft(() => opened.value)
  const made = shallowRef<StaffInvite>()

  function open() {
    opened.value = true
    // Not awaited: the form shows at once and its rights may fill in later, so `form` must stay
    // the same object.
    void grants.suggest(form)
  }
  /** A role brings its own rights, as soon as the modules are there. */
  function setRole(roleId: number) {
    form.roleId = roleId
    // While the modules load, the rights of the former role are dropped rather than kept; those of
    // the new one follow once `suggest` is through.
    form.permCodes = grants.loading ? [] : recommendedPerms(roleId, grants.modules)
  }

  const create = useAction(
    async () => {
      const wanted = {
        activityId: page.activityId,
        roleId: form.roleId,
        workPlace: form.workPlace.trim() || undefined,
        ...inviteTerms(form),
        ...grantsToSend(form.permCodes, grants.menus),
      }
      const { data } = await createStaffInvite(wanted, page.at)
      const invite = toStaffInvite(data ?? {}, wanted)
      // Thrown before `made` and `opened` change, so an answer without a code leaves the form open
      // and an earlier invitation in place.
      if (!invite.qrContent) throw new Error('生成邀请码失败')
      made.value = invite
      opened.value = false
      toastSuccess('邀请二维码已生成')
    },
    {
      ...write,
      ask() {
        // Read through `inviteTerms` just as in the request, so that the question names the same
        // minutes and uses that are sent.
        const { expireMinutes, maxUses } = inviteTerms(form)
        const warning = grants.hasSensitive(form.permCodes) ? '，且包含高敏权限' : ''
        const terms = `有效 ${expireMinutes} 分钟，限 ${maxUses} 人，授 ${form.permCodes.length} 项权限${warning}`
        return {
          title: '生成扫码邀请海报',
          content: `即将生成「${staffRoleLabel(form.roleId)}」限时邀请码（${terms}），确认生成？`,
          confirmText: '确认生成',
        }
      },
      failed: '生成邀请码失败',
    },
  )

  return reactive({ opened, form, open, setRole, create, made })
}
