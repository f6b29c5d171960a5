/*
 * Holds the state of the sheet that creates or edits an exhibitor: the form, the language shown,
 * and the translation that fills in the English. An id given to `open` makes it an edit, none
 * makes it a new exhibitor, and the question and the request differ accordingly. The form and the
 * translation share one `lock`, so the work of either keeps the sheet open.
 */
import { reactive, ref } from 'vue'
import { clashFrom, newsOf } from '@/components/formMerge.ts'
import type { PageState } from '@/components/page/usePage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { saveMerchant, updateMerchant } from '@/services/api/exhibitors.ts'
import { toastSuccess, type HostModalOptions } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import {
  buildExhibitorSaveBody,
  exhibitorFault,
  toExhibitorForm,
  type ExhibitorForm,
} from './exhibitorForm.ts'
import type { Directory } from './useDirectory.ts'
import { useTranslation } from './useTranslation.ts'

export type Language = 'zh' | 'en'

interface Options {
  page: PageState
  read: (id: string) => Promise<Row>
  directory: Directory
}

/** The sheet in which an exhibitor is written, in two languages. */
export function useExhibitorForm({ page, read, directory }: Options) {
  const language = ref<Language>('zh')
  const turn = (to: Language) => void (language.value = to)
  /** While one saves or translates, nothing closes the sheet */
  const lock = ref(false)

  const form = useRecordForm({
    name: '展商资料',
    lock,
    reload: directory.reload,
    load: read,
    toForm: toExhibitorForm,
    wrong: exhibitorFault,
    // `sent` is two raw records, the one the form was opened on and the one the server has now.
    // Both go through `toExhibitorForm` first, so that they are compared in the same shape as what
    // was typed.
    clash(typed, ...sent) {
      const [seen, now] = sent.map(toExhibitorForm) as [ExhibitorForm, ExhibitorForm]
      return clashFrom(
        newsOf('详细介绍', typed.content, seen.content, now.content),
        newsOf('英文详细介绍', typed.contentEn, seen.contentEn, now.contentEn),
      )
    },
    ask: (): HostModalOptions => {
      const name = form.value!.name.trim()
      return form.id
        ? {
            title: '确认保存展商修改',
            content: `确定保存「${name}」的中英文资料修改吗？保存后将实时同步至微站展商页面。`,
            confirmText: '确认保存',
          }
        : {
            title: '确认新增参展企业',
            content: `确定为当前会议新增展商「${name}」吗？`,
            confirmText: '确认创建',
          }
    },
    async save(exhibitor, sent) {
      const body = buildExhibitorSaveBody(exhibitor, page.activityId, sent)
      // `sent` is the record being edited. Without one there is nothing to update, so the
      // exhibitor is created.
      await (sent ? updateMerchant : saveMerchant)(body, page.at)
      toastSuccess(sent ? '展商资料已更新' : '展商已创建')
    },
    alike: ({ name }) => directory.findByName(name.trim()),
  })

  return reactive({
    form,
    language,
    turn,
    translation: useTranslation({
      // A getter, as the form has no value yet when this is set up.
      form: () => form.value!,
      at: () => page.at,
      lock,
      showEnglish: () => turn('en'),
    }),
    open(id = '', inLanguage: Language = 'zh') {
      turn(inLanguage)
      form.open(id)
    },
    submit() {
      // The check only picks the language. `form.submit()` runs either way and does its own
      // checking through `wrong`.
      if (exhibitorFault(form.value!)) turn('zh') // where it has to be put right
      return form.submit()
    },
  })
}

export type ExhibitorDesk = ReturnType<typeof useExhibitorForm>
