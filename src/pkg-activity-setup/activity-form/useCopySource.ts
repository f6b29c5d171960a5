import { reactive, ref, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useLatest } from '@/components/useLatest.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import type { HostModalOptions } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textsOf, type Row } from '@/services/format/record.ts'
import { normalizeAppid } from '@/services/session.ts'
import { makeActivityCopyForm, validateCopyForm, type ActivityCopyForm } from './copyForm.ts'
import { readActivities } from './newActivity.ts'
import type { ActivitySave } from './useActivitySave.ts'

interface Options {
  page: PageState
  saving: ActivitySave
  lock: Ref<boolean>
  /** The conference that the page was opened to copy */
  sourceId: string
}

/** The form of a copy, which begins with its source. */
export function useCopySource({ page, saving, lock, sourceId }: Options) {
  const id = ref(sourceId)
  const latest = useLatest()

  const form = useRecordForm({
    name: '复制设置',
    failed: '复制会议失败，请重试',
    stays: true,
    lock,
    toForm: () => makeActivityCopyForm(),
    wrong: (copy: ActivityCopyForm) => validateCopyForm(copy),
    ask: (): HostModalOptions | undefined => saving.askAgain(account(), form.value!.name),
    save: (copy): Promise<void> => saving.copy(copy, account()),
  })
  const account = () => form.value?.sourceAppid || page.at

  /** `entry` is what is known of it: enough for a copy, where the conference itself can't be read. */
  async function open(entry: Row) {
    id.value = normalizeId(entry.id)
    saving.forgetCopy()
    form.close()
    const appid = normalizeAppid(entry.appid) || page.at
    const outcome = await latest.run(async () => (id.value ? saving.read(id.value, appid) : undefined))
    if (!outcome) return
    const record = 'value' in outcome ? outcome.value : undefined
    form.open('', makeActivityCopyForm({ ...entry, appid, ...record }))
  }

  /** To the last page: people copy those of earlier years */
  const sources = useLoad(
    async (appid: string) =>
      (await readActivities(appid)).map((record) => {
        const { id: value, name, code } = textsOf(record, 'id', 'name', 'code')
        return { value, label: name || `会议 #${value}`, desc: code ? `编号 ${code}` : `ID ${value}`, record }
      }),
    account,
  )
  const choose = (wanted: string) => open(sources.value!.find(({ value }) => value === wanted)!.record)

  return reactive({ id, form, account, open, sources, choose })
}
