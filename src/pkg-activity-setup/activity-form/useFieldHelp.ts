/*
 * Asks the backend for a conference code or an English translation and puts the answer into the
 * open form. Before each request a check is prepared that remembers the form and the field's
 * content; after the reply it decides whether the answer may still be written. The two refs show
 * the page what is under way.
 */
import { reactive, ref } from 'vue'
import { generateActivityCode } from '@/services/api/activities.ts'
import { translateText, whileTranslating } from '@/services/api/translate.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { formatDay } from '@/services/format/date.ts'
import { textOf } from '@/services/format/record.ts'
import { optionsOf } from '@/services/request.ts'
import type { ActivityForm } from './activityForm.ts'

const english = { name: 'nameEn', address: 'addressEn' } as const
export type Translated = keyof typeof english

/** "HY2704171234": when the backend gives none */
const makeLocalActivityCode = () =>
  `HY${formatDay().replaceAll('-', '').slice(2)}${1000 + Math.floor(Math.random() * 9000)}`

interface Shown {
  /** "" for a new conference */
  id: string
  value?: ActivityForm
  fill: (fields: Partial<ActivityForm>) => void
}

/** Fills in a code, or a translation. A late one replaces nothing that was typed meanwhile, nor another form. */
export function useFieldHelp(shown: () => Shown, appid: () => string) {
  const generating = ref(false)
  const translating = ref<Translated>()

  /** Says later whether the field still waits. */
  function waitingFor(field: keyof ActivityForm) {
    // Has to be called before the request, with a form open, as it notes the state to compare
    // with. For a new conference the same `value` object must still be there, since "" as id can't
    // tell two new forms apart.
    const form = shown()
    const { id, value } = form
    const before = value![field]
    // One that exists may have loaded again meanwhile, after a save for example
    const isSame = () => shown() === form && form.id === id && (id !== '' || form.value === value)
    return () => isSame() && form.value?.[field] === before
  }

  async function fillActivityCode({ quiet = false } = {}) {
    const waits = waitingFor('code')
    generating.value = true
    // A failed request is treated like an empty reply: both lead to the local code.
    const reply = await generateActivityCode(appid()).catch(() => undefined)
    // Cleared before the check, so that the busy sign ends even when the reply is dropped.
    generating.value = false
    if (!waits()) return
    const code = textOf(reply?.generatedCode)
    const filled = { code: code || makeLocalActivityCode() }
    // The quiet way goes through the form's `fill` and shows no toast; the other writes into the
    // form directly and says where the code came from.
    if (quiet) return shown().fill(filled)
    Object.assign(shown().value!, filled)
    toastSuccess(code ? '已生成会议编号' : '已生成本地会议编号')
  }

  async function translateField(field: Translated) {
    const waits = waitingFor(english[field])
    const text = shown().value![field].trim()
    translating.value = field
    const asked = translateText({ text, scene: `activity_${field}` }, optionsOf(appid(), whileTranslating))
    const reply = await asked.catch(() => undefined)
    translating.value = undefined
    if (!waits()) return
    const translation = textOf(reply?.translatedText)
    // The field is left untouched. A reply without text and a request that failed get different
    // words.
    if (!translation)
      return void toastWarning(reply ? 'AI 翻译暂不可用，请手动输入' : '翻译服务暂不可用，请手动输入')
    shown().value![english[field]] = translation
    toastSuccess('AI 翻译完成')
  }

  return reactive({ generating, translating, fillActivityCode, translateField })
}
