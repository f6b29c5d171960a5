/*
 * Runs the form that adds an expert, typed in or filled from the archive. The draft is the
 * person's own fields merged with whatever `more` supplies, and `wrong`, `body` and `done` all
 * receive that merged draft. Picking from the archive only fills the open form; nothing is sent
 * until the form is saved.
 */
import { reactive, ref, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { guestList, guestSave } from '@/services/api/experts.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import { maskMobile } from './masks.ts'
import {
  newExpertBody,
  newExpertDraft,
  takeFromArchive,
  type ArchiveGuest,
  type ExpertDraft,
} from './newExpert.ts'

interface NewExpertOptions<More extends object> {
  page: PageState
  lock: Ref<boolean>
  /** What the page's form asks beside the person */
  more: () => More
  wrong: (form: ExpertDraft & More) => string
  /** What is sent beside the person */
  body: (form: ExpertDraft & More) => Row
  done: (form: ExpertDraft & More) => unknown
  reload: () => unknown
}

/** Adds an expert: typed, or taken from the archive. */
export function useNewExpert<More extends object>(options: NewExpertOptions<More>) {
  const { page, lock, more, wrong, body, done, reload } = options
  /** The archive shows over the form */
  const picking = ref(false)

  /** Some servers show numbers only masked. Without one, the unit tells namesakes apart. */
  const isIt =
    ({ mobile, unit }: ExpertDraft) =>
    (row: Row) => {
      const shown = textOf(row.mobile)
      // With no number on either side the units decide, so two namesakes who both lack a unit also
      // count as the same person.
      if (!shown && !mobile.trim()) return textOf(row.unit) === unit.trim()
      // The typed number is masked only if the row's number is, so "138****0001" is compared with
      // its like. A row without a number never matches a typed one.
      return shown === (shown.includes('*') ? maskMobile(mobile) : mobile.trim())
    }

  const form = useRecordForm({
    name: '专家',
    toForm: () => ({ ...newExpertDraft(), ...more() }),
    wrong,
    async save(draft) {
      const { activityId, at } = page
      // `body` is spread last, so a field the page sends wins over one of the same name from the
      // person.
      await guestSave({ activityId, ...newExpertBody(draft), ...body(draft) }, at)
      await done(draft)
    },
    async alike(draft) {
      const asked = { activityId: page.activityId, name: draft.name.trim(), page: 1, limit: 100 }
      const { page: found } = await guestList(asked, page.at)
      const namesakes = (found?.list ?? []).filter((row) => textOf(row.name) === asked.name)
      return namesakes.filter(isIt(draft)).map(({ id }) => normalizeId(id))
    },
    failed: '新增专家失败',
    lock,
    reload,
  })

  function take(guest: ArchiveGuest) {
    picking.value = false
    // With no form open the choice is dropped, though the archive still closes.
    if (form.value) takeFromArchive(form.value, guest)
  }

  return reactive({ form, picking, take })
}
