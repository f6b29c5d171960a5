/*
 * Backs the form in which staff enter or correct a paper, and the upload of the files that go with
 * it. Saving a loaded paper lays the changes over its record and sends the result, while a new
 * paper goes out with its changes and the ids of call and conference. Uploads put their address
 * into the form's values and so become part of the paper only with its save.
 */
import { computed, onScopeDispose, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  getPaperSubmission,
  listPaperSubmissions,
  submitPaperSubmission,
  updatePaperSubmissionBaseInfo,
} from '@/services/api/papers.ts'
import { toastSuccess } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textOf, type Row } from '@/services/format/record.ts'
import {
  changesOf,
  isHandedIn,
  newPaper,
  paperBody,
  paperFault,
  paperRulesOf,
  toFile,
  toPaperForm,
} from './paperForm.ts'
import type { PaperCall } from './papers.ts'

/** The record as it is now. A save replaces it whole, so without it nothing is sent. */
export async function readPaper({ at }: PageState, id: string): Promise<Row> {
  // The record may stand under either name. A reply without a usable id ends as an error, so
  // callers can count on a real record, as the `!` at the end does.
  const { submission, data } = await getPaperSubmission(id, at)
  const record = submission ?? data
  if (!normalizeId(record?.id)) throw new Error('获取稿件详情失败，请重试')
  return record!
}

/**
 * `call` may be empty: a new paper then goes out without a `paperCallId`, and the check gets an
 * empty list of categories.
 */
interface PaperFormDesk {
  page: PageState
  call: { value?: PaperCall | null }
  reload: (how: { quiet: true }) => unknown
}

/** Staff enter a paper for its author, or put one right. */
export function usePaperForm({ page, call, reload }: PaperFormDesk) {
  return useRecordForm({
    name: '稿件',
    load: (id) => readPaper(page, id),
    toForm: (record?: Row) => (record ? toPaperForm(record) : newPaper(call.value)),
    wrong: (form) => paperFault(form, call.value?.categories ?? []),
    async save(form, record, touched) {
      const changes = changesOf(form, touched)
      // An existing record is needed as the base of the update; a new paper has nothing to keep,
      // so its changes are enough.
      if (record) await updatePaperSubmissionBaseInfo(paperBody(record, changes), page.at)
      else {
        const about = { paperCallId: call.value?.id, activityId: page.activityId }
        await submitPaperSubmission({ ...about, ...changes }, page.at)
      }
      toastSuccess(record ? '论文信息已更新' : '后台代投稿成功')
    },
    async find(form) {
      // Finds out whether the typed paper is with the backend already. The title narrows the
      // search, then it has to match exactly, and only then is the full record read and compared
      // with the form. The first match ends the loop; without one among the 20 rows asked for, the
      // answer is undefined.
      const keyword = form.titleCn.trim()
      const query = { activityId: page.activityId, keyword, key: keyword, page: 1, limit: 20 }
      const { page: found } = await listPaperSubmissions(query, page.at)
      for (const { id, titleCn } of found?.list ?? [])
        if (textOf(titleCn) === keyword && isHandedIn(await readPaper(page, normalizeId(id)), form))
          return normalizeId(id)
    },
    reload,
  })
}

/** Files for the paper in the form. They belong to it alone: what arrives after it was closed is dropped. */
export function usePaperFiles(
  { page, call }: PaperFormDesk,
  form: { value?: ReturnType<typeof toPaperForm> },
) {
  const cover = ref(false)
  // An upload can outlast the form. The flag is checked after the wait and before `form.value!` is
  // touched, which may be gone by then.
  let closed = false
  onScopeDispose(() => (closed = true))

  const choose = (extensions: string[], maxSizeMB: number) =>
    chooseAndUpload({ extensions, maxSizeMB, appidOverride: page.at || undefined })

  const addFile = useAction(
    async () => {
      const { extensions, size } = paperRulesOf(call.value)
      const stored = await choose(extensions, size)
      // No file chosen and a form closed meanwhile end alike: nothing is added and no success is
      // shown.
      if (!stored || closed) return false
      const { fileName, url: fileUrl, fileSize } = stored
      form.value!.attachmentList.push(toFile({ fileName: fileName || '论文附件', fileUrl, fileSize }))
      toastSuccess('附件上传成功')
    },
    { failed: '附件上传失败', cut: 32 },
  )
  const setPoster = useAction(
    async () => {
      // Posters may have 20 MB even where the call allows less: a limit of 10 becomes 20, one of
      // 50 stays 50.
      const size = Math.max(20, paperRulesOf(call.value).size)
      const stored = await choose(['pdf', 'png', 'jpg', 'jpeg', 'webp'], size)
      if (!stored || closed) return false
      form.value!.posterFileUrl = stored.url
      toastSuccess('壁报原件上传成功')
    },
    { failed: '壁报上传失败', cut: 32 },
  )
  return reactive({
    addFile,
    setPoster,
    /** The cover's field uploads by itself */
    cover,
    /** Saved now, the paper would be without something */
    uploading: computed(() => cover.value || addFile.busy || setPoster.busy),
  })
}
