/*
 * Translates the Chinese fields of the exhibitor form and writes the results into the English
 * ones. `one` handles a single field and `all` handles every field that has a task; both go
 * through `translateAll`, which sends the tasks in turn and collects the errors. `awaited` tells
 * the form which fields are still to be written, and the shared `lock` covers the whole run.
 * Nothing is saved here: the results stay in the form.
 */
import { reactive, ref, type Ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { translateText, whileTranslating } from '@/services/api/translate.ts'
import { chooseAction, hostDialog, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { textOf } from '@/services/format/record.ts'
import { optionsOf } from '@/services/request.ts'
import type { ExhibitorForm } from './exhibitorForm.ts'
import {
  cleanTranslatedHtml,
  cleanTranslatedText,
  planTranslationTasks,
  type TranslationField,
  type TranslationKey,
  type TranslationTask,
} from './translation.ts'

/** The backend takes no longer text at once */
const LONGEST = 5000

interface Options {
  form: () => ExhibitorForm
  at: () => string
  lock: Ref<boolean>
  showEnglish: () => void
}

/** Fills the English half of the form from the Chinese one. */
export function useTranslation({ form, at, lock, showEnglish }: Options) {
  /** Fields that a reply will write into: what is typed there meanwhile would be lost */
  const awaited = ref<TranslationKey[]>([])

  async function translate({ label, sourceText, contentType, scene, targetKey }: TranslationTask) {
    // Checked before the request. Exactly 5000 characters still pass, 5001 don't, and the error
    // names the field.
    if (sourceText.length > LONGEST) throw new Error(`${label}超过 ${LONGEST} 字上限，请精简后再试`)
    const reply = await translateText(
      { text: sourceText, contentType, scene },
      optionsOf(at(), whileTranslating),
    )
    const clean = contentType === 'html' ? cleanTranslatedHtml : cleanTranslatedText
    const english = clean(textOf(reply.translatedText ?? reply.data?.translatedText))
    // An empty result counts as a failure and leaves the English field as it was, instead of
    // wiping it.
    if (!english) throw new Error(`${label}翻译结果为空`)
    form()[targetKey] = english
  }

  /** One after the other. A failure holds up none of the others; answers why some failed. */
  async function translateAll(tasks: TranslationTask[]) {
    const errors: unknown[] = []
    awaited.value = tasks.map(({ key }) => key)
    for (const task of tasks) {
      // The error is caught here for each task, so the loop goes on and the field is released on
      // the next line whether it worked or not.
      await translate(task).catch((error: unknown) => errors.push(error))
      awaited.value = awaited.value.filter((key) => key !== task.key)
    }
    return errors
  }

  // Planned afresh at each call, because the Chinese text may have changed in the meantime.
  const taskOf = (key: TranslationKey) => planTranslationTasks(form()).find((task) => task.key === key)

  const one = useAction(
    async ({ key, label }: TranslationField) => {
      const task = taskOf(key)
      if (!task) return void toastWarning(`请先在中文资料填写${label}`)
      const [error] = await translateAll([task])
      if (error) throw error
      toastSuccess(`${label}翻译成功`)
    },
    {
      // A field without a task gets no question here; the action itself then says that the Chinese
      // is missing.
      ask: ({ key, label }) =>
        taskOf(key)?.hasExistingTarget
          ? {
              title: `覆盖英文${label}`,
              content: `英文「${label}」已有内容，确定使用 AI 翻译结果覆盖吗？`,
              confirmText: '确认覆盖',
            }
          : undefined,
      failed: 'AI 翻译失败，请稍后重试',
      lock,
    },
  )

  const several = useAction(
    async (tasks: TranslationTask[]) => {
      showEnglish()
      const errors = await translateAll(tasks)
      const done = tasks.length - errors.length
      // If nothing worked, the first error is thrown and reported as a failure. With three tasks
      // and one error, `done` is 2 and a warning gives both numbers. `tasks` must not be empty, or
      // there would be no error to throw.
      if (!done) throw errors[0]
      if (errors.length) toastWarning(`成功 ${done} 项，${errors.length} 项失败`, 2800)
      else toastSuccess(`已完成 ${done} 项 AI 中译英`)
    },
    { failed: 'AI 翻译失败，请稍后重试', lock },
  )

  /** English that is there already is only written over when somebody wants it so. */
  async function all() {
    const tasks = planTranslationTasks(form())
    const empty = tasks.filter(({ hasExistingTarget }) => !hasExistingTarget)
    // This has to come before the next comparison: with no tasks both lengths are 0, and `several`
    // would be started on an empty list.
    if (!tasks.length) return void toastWarning('请先填写中文名称、简介或详细介绍')
    if (empty.length === tasks.length) return several(tasks)
    if (empty.length) {
      const chosen = await chooseAction({
        title: 'AI 中译英',
        actions: [
          { label: `仅补空项（补译 ${empty.length} 项，保留已有英文）` },
          { label: `覆盖重译（全部 ${tasks.length} 项重新中译英）` },
        ],
      })
      // `chosen` is the position in the list above: 0 fills only the empty fields, 1 redoes all of
      // them. Null means that nothing was chosen, and is told apart from 0 first.
      return chosen === null ? false : several(chosen ? tasks : empty)
    }
    const isMeant = await hostDialog.confirm({
      title: '覆盖已有英文资料',
      content: '英文区已有内容，确定使用 AI 重新翻译中文资料并覆盖现有英文吗？',
      confirmText: '覆盖重译',
    })
    return isMeant && several(tasks)
  }

  return reactive({ awaited, one, all })
}
