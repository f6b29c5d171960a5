/*
 * Adds several people at once from pasted phone numbers. The text is parsed as it changes, a
 * confirmation tells how many numbers there are and what they get, and the reply becomes the
 * result on show. Before that, the grant tree suggests permissions for the role. The write uses
 * the lock and reload that the page's parts share.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useDraft } from '@/components/useDraft.ts'
import { batchInviteStaff } from '@/services/api/staff.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { staffRoleLabel } from '@/services/format/labels.ts'
import { grantsToSend } from './grantChoices.ts'
import { parseStaffMobiles, toBatchAddResult, type BatchAddResult } from './staffBatch.ts'
import type { StaffDesk } from './useStaff.ts'

/**
 * A function, so that each reset brings a new `permCodes` array instead of one shared with an
 * earlier form.
 */
const emptyForm = () => ({
  mobilesText: '',
  staffName: '',
  roleId: 6,
  workPlace: '',
  permCodes: [] as string[],
})

/** People added by their numbers, all to the same post and with the same rights. The form stays as it was last. */
export function useStaffBatch({ page, grants, write }: StaffDesk) {
  const opened = ref(false)
  const form = reactive(emptyForm())
  const mobiles = computed(() => parseStaffMobiles(form.mobilesText))
  const result = shallowRef<BatchAddResult>()
  /** They stay in the form, but nothing of them can be lost */
  const added = ref('')
  // The text is compared with the one last added, so any later change to it counts as unsaved
  // again.
  useDraft(() => form.mobilesText.trim() !== '' && form.mobilesText !== added.value, {
    title: '放弃未添加的人员',
    content: '已填写的手机号还没有添加。',
  })

  // Only the old result is cleared. The suggestion arrives later and fills in permissions only if
  // none are chosen by then.
  function open() {
    result.value = undefined
    opened.value = true
    void grants.suggest(form)
  }
  // The form is reset in place, since the computed and the draft check read this very object. Its
  // permissions are empty again, so `open` gets new ones suggested.
  function addMore() {
    Object.assign(form, emptyForm())
    open()
  }

  const label = () => staffRoleLabel(form.roleId)
  // What is typed as work place is sent as `roleTitle`; if it is blank, the role's label goes
  // instead.
  const post = () => form.workPlace.trim() || label()

  const add = useAction(
    async () => {
      const wanted = {
        activityId: page.activityId,
        mobiles: mobiles.value,
        roleId: form.roleId,
        roleTitle: post(),
        // One name for many people would be wrong for all but one
        staffName: (mobiles.value.length === 1 && form.staffName.trim()) || undefined,
        ...grantsToSend(form.permCodes, grants.menus),
      }
      // Converted before it is stored, so that initial passwords in the reply don't enter the
      // state.
      result.value = toBatchAddResult(await batchInviteStaff(wanted, page.at))
      // Reached only if the request succeeded; after a failure the text still counts as unsaved.
      added.value = form.mobilesText
      const { totalSuccess } = result.value
      // A reply without one success is no failed request: the result stays, with its list of those
      // skipped.
      if (totalSuccess) toastSuccess(`成功添加 ${totalSuccess} 人`)
      else toastWarning('未添加任何人员，请查看跳过原因')
    },
    {
      ...write,
      ask() {
        const warning = grants.hasSensitive(form.permCodes) ? '（包含高敏操作权限，请确认）' : ''
        const given = `点位：${post()}，${form.permCodes.length} 项权限`
        // The count is that of the parsed numbers, without repeats and short pieces, so it can be
        // lower than what was pasted.
        return {
          title: '确认手机号直加人员',
          content: `即将为 ${mobiles.value.length} 个手机号授权本场「${label()}」（${given}）${warning}，确认继续？`,
          confirmText: '确认添加',
        }
      },
      failed: '直加人员失败',
    },
  )

  return reactive({ opened, form, mobiles, result, open, addMore, add })
}
