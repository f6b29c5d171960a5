/*
 * Edits an expert's basic data and deletes the expert, both under the dossier's one busy flag so
 * that they share a lock. The form opens on a freshly loaded dossier, and saving sends only the
 * fields that were touched. Deleting ends with leaving the page, so its reload is skipped once the
 * expert is gone.
 */
import { reactive, toRef } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { back } from '@/platform/pages.ts'
import { guestUpdate } from '@/services/api/experts.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import { useExpertDeletion } from '../experts/useExpertDeletion.ts'
import { profileFault, toProfileForm, type Dossier } from './dossier.ts'
import type { DossierCenter } from './useDossier.ts'

const trimmed = (value: string | number) => (typeof value === 'string' ? value.trim() : value)

/** Who the expert is, how to reach them, and whether they come; or that they are no longer invited. */
export function useProfile(dossier: DossierCenter) {
  const { page, id, reload } = dossier
  const lock = toRef(dossier, 'busy')

  const form = useRecordForm({
    name: '专家信息',
    load: dossier.fresh,
    toForm: (sent?: Dossier) => toProfileForm(sent!),
    wrong: profileFault,
    clash: (typed, seen, now) => clashOf('会务备注', typed.specialMark, seen.specialMark, now.specialMark),
    ask: (): HostModalOptions => ({
      title: '确认保存专家基础信息',
      content: `确认更新「${form.value!.name.trim()}」的单位/职称/联络方式与备注信息？`,
    }),
    async save(profile, _sent, touched) {
      // Sent whole, a new unit would answer for an expert who hasn't said yet whether they come
      const changed = Object.fromEntries([...touched].map((name) => [name, trimmed(profile[name])]))
      await guestUpdate({ id, activityId: page.activityId, ...changed }, page.at)
      toastSuccess('专家信息已更新')
    },
    failed: '保存专家信息失败',
    lock,
    reload,
  })

  // Once set, reload answers true without asking for an expert who no longer exists.
  let gone = false
  const remove = useExpertDeletion({
    page,
    lock,
    reload: () => gone || reload({ quiet: true }),
    done() {
      gone = true
      toastSuccess('专家已删除')
      // The toast stays readable for half a second. Whoever has moved on by then must not have
      // another page closed, hence isOnTop.
      setTimeout(() => dossier.isOnTop() && back(), 500)
    },
  })

  return reactive({
    form,
    edit: () => form.open(id),
    remove: () => remove([{ id, name: dossier.name || '该专家' }]),
  })
}

export type Profile = ReturnType<typeof useProfile>
