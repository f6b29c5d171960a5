/*
 * Lists the conference's reviewers in filtered pages and adds, edits, switches or deletes them.
 * Edits and switches start from a row read anew out of the full list, not from the one on the
 * screen. After a change both the paged list and the page's full list need a reload; the form and
 * the removal are given one, while `setEnabled` leaves it to its caller.
 */
import { reactive } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { pagesOf } from '@/components/pagesOf.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { usePagedList } from '@/components/usePagedList.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deletePaperReviewers,
  listPaperReviewers,
  listPaperReviewersByActivity,
  savePaperReviewer,
  updatePaperReviewer,
} from '@/services/api/papers.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { rowsOf } from '@/services/format/record.ts'
import { reviewerDefaultPassword } from '@/services/settings.ts'
import { toPaperReviewer, type PaperReviewer } from './papers.ts'
import { reviewerFault, reviewerPayload, toReviewerForm } from './reviewer.ts'

/** All of the conference as they are now, the disabled ones too. How much they have to do, only the paged list says. */
export async function readReviewers({ activityId, at }: PageState) {
  const { list, data } = await listPaperReviewersByActivity(activityId, at)
  return rowsOf(list ?? data)
}

/** The conference's reviewers, page by page, and what staff do with one. */
export function useReviewers(page: PageState, all: { reload: (how: { quiet: true }) => unknown }) {
  const filter = reactive({ name: '', specialty: '' })
  const list = usePagedList({
    // Blanks around the typed words are dropped, so a filter of blanks asks for everything.
    question: () => ({ name: filter.name.trim(), specialty: filter.specialty.trim() }),
    load: pagesOf(page, listPaperReviewers, toPaperReviewer),
    key: ({ id }: PaperReviewer) => id,
  })
  const reload = (how: { quiet: true }) => Promise.all([list.reload(how), all.reload(how)])

  // Fetches all reviewers and picks one by normalized id; undefined means that it is gone.
  const readOne = async (id: string) =>
    (await readReviewers(page)).find((reviewer) => normalizeId(reviewer.id) === id)

  const form = useRecordForm({
    name: '专家资料',
    load: readOne,
    toForm: toReviewerForm,
    wrong: reviewerFault,
    // `sent` decides between the two calls: with a row it updates, without one it creates.
    async save(typed, sent) {
      const reviewer = reviewerPayload(typed, page.activityId, sent)
      await (sent ? updatePaperReviewer : savePaperReviewer)(reviewer, page.at)
      // Staff must pass the password on, so a new reviewer saved with a blank one gets a message
      // that names the default. On an update this text is not used.
      const made = typed.password.trim() ? '专家已新增' : `新增成功，初始密码 ${reviewerDefaultPassword}`
      toastSuccess(sent ? '专家信息已更新' : made)
    },
    // Finds the row that equals what was typed, comparing whole forms as JSON text. Passwords are
    // blanked on both sides so they can't prevent a match; a difference in any other field does.
    // The comparison also depends on key order, so typed forms must keep that of `toReviewerForm`.
    async find(typed) {
      const says = (one: ReturnType<typeof toReviewerForm>) => JSON.stringify({ ...one, password: '' })
      const rows = await readReviewers(page)
      return normalizeId(rows.find((row) => says(toReviewerForm(row)) === says(typed))?.id)
    },
    reload,
  })

  /** As it is now: a colleague may have given out another password. */
  async function readNow({ id }: PaperReviewer) {
    const now = await readOne(id)
    if (!now) throw new Outdated('该专家已被删除')
    return now
  }

  // The update carries the reviewer's whole form, not just the status. It is therefore built from
  // the fresh row with only `status` replaced (1 for enabled, 0 for disabled); a row from the
  // screen could undo a colleague's edit. Failures, also that of a deleted reviewer, reach the
  // caller.
  async function setEnabled(reviewer: PaperReviewer, enabled: boolean) {
    const now = await readNow(reviewer)
    const changed = { ...toReviewerForm(now), status: Number(enabled) }
    await updatePaperReviewer(reviewerPayload(changed, page.activityId, now), page.at)
    toastSuccess(enabled ? '已启用专家' : '已停用专家')
  }

  // Sends a list with a single id and asks by name first, or with a general word if the name is
  // empty.
  const remove = useAction(
    async ({ id }: PaperReviewer) => {
      await deletePaperReviewers([id], page.at)
      toastSuccess('已删除评审专家')
    },
    {
      ask: ({ name }) => ({
        title: '删除评审专家',
        content: `确定删除评审专家「${name || '该专家'}」？删除后其将无法登录审稿系统。`,
        confirmText: '确认删除',
        tone: 'danger',
      }),
      failed: '删除失败',
      reload,
    },
  )

  return reactive({ filter, list, form, reload, readNow, setEnabled, remove })
}
