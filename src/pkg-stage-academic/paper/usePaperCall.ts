/*
 * Reads, creates and changes the one call for papers of a conference, and fills in its English
 * texts by machine translation. The form and the one-press setup both write through `send`, and
 * both look for an existing call before they create one. Presets and translations change the
 * values of the open form, not the backend; they get there when the form is saved.
 */
import { reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { Outdated, useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { getPaperCallByActivity, savePaperCall, updatePaperCall } from '@/services/api/papers.ts'
import { translateText } from '@/services/api/translate.ts'
import { chooseAction, toastInfo, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import type { Row } from '@/services/format/record.ts'
import {
  allTexts,
  chineseOf,
  createDefaultPaperCall,
  englishOf,
  medicalCategoryPreset,
  medicalCriteriaPreset,
  paperCallFault,
  paperCallPayload,
  placeOfText,
  textsOfCall,
  textsOfEntry,
  toDimension,
  toPaperCallForm,
  toTopic,
  type CallEntry,
  type Translatable,
} from './paperCall.ts'

/** The conference's call as the backend has it now; undefined when there is none. */
export async function readPaperCall({ activityId, at }: PageState): Promise<Row | undefined> {
  // The call may stand under either name in the reply, and a record without a usable id counts as
  // no call at all.
  const { paperCall, data } = await getPaperCallByActivity(activityId, at)
  const found = paperCall ?? data
  return found && normalizeId(found.id) ? found : undefined
}

/** The settings of the call. What was typed stays while another tab shows, and through every reload. */
export function usePaperCall(
  page: PageState,
  call: { value?: { id: string } | null },
  reload: () => unknown,
) {
  // An empty `id` creates a call, any other updates that one.
  const send = (record: ReturnType<typeof paperCallPayload>, id = '') => {
    const { activityId, at } = page
    return id
      ? updatePaperCall({ id, activityId, ...record }, at)
      : savePaperCall({ activityId, ...record }, at)
  }

  /** A conference has one call at most, and a colleague may have been faster, or the last try was heard after all. */
  async function refuseSecond() {
    // Throws instead of answering, so that the save or the setup that awaits it stops before
    // anything is sent.
    if (await readPaperCall(page)) throw new Outdated('本会议已有征文活动，已为您载入')
  }

  const form = useRecordForm({
    name: '征文配置',
    // Needs no id, as the conference alone leads to its call.
    load: () => readPaperCall(page),
    toForm: (sent?: Row) => (sent ? toPaperCallForm(sent) : createDefaultPaperCall(page.name)),
    wrong: paperCallFault,
    async save(typed, sent) {
      // Without a loaded record this save would create a call, so just then a second one has to be
      // ruled out. An update goes straight to the record's id.
      if (!sent) await refuseSecond()
      await send(paperCallPayload(typed), normalizeId(sent?.id))
      toastSuccess(sent ? '征文配置已保存' : '征文活动已创建')
    },
    find: async () => normalizeId((await readPaperCall(page))?.id),
    reload,
    stays: true,
  })

  /** Whenever its tab shows, and when a call has come into being, perhaps a colleague's. */
  function show() {
    // Without a call nothing opens. The first time the form is opened with the id; later the id is
    // set again before a quiet reload, so that the open form goes on with the call that exists
    // now.
    const id = call.value?.id
    if (!id) return
    if (!form.opened) return form.open(id)
    form.id = id
    void form.reload({ quiet: true })
  }

  const initialize = useAction(
    async () => {
      await refuseSecond()
      const usual = createDefaultPaperCall(page.name)
      // The preset topics replace those of the default call; its other fields go out as they are.
      await send(paperCallPayload({ ...usual, topics: medicalCategoryPreset.map(toTopic) }))
      toastSuccess('医学征文配置已一键初始化')
    },
    { failed: '初始化失败，请稍后重试', reload },
  )

  // ---------- Dimensions ----------

  const usePreset = useAction(
    () => {
      // Replaces the whole list instead of adding to it. That is why `ask` wants a yes as soon as
      // there is one dimension, and puts no question when the list is empty.
      form.value!.dimensions = medicalCriteriaPreset.map(toDimension)
      toastSuccess('已载入医学 5 维标准预设')
    },
    {
      ask: () =>
        form.value?.dimensions.length
          ? {
              title: '覆盖现有评审维度',
              content:
                '确定用医学学术会议 5 维标准模板（科学性25% / 创新性25% / 实用性20% / 规范性15% / 表达与展示15%）替换当前维度？',
              confirmText: '确认替换',
            }
          : undefined,
      failed: '载入失败',
    },
  )

  // ---------- Into English ----------

  const translating = ref(false)

  /** Answers whether there was anything to write down. */
  async function translate(text: Translatable): Promise<boolean> {
    const { translatedText = '' } = await translateText({ scene: text.scene, text: chineseOf(text) }, page.at)
    // The place is looked up after the reply has come, because the form may have been closed or
    // its entries changed in the meantime. With no form, no place or a blank translation nothing
    // is written, and the answer is false.
    const place = translatedText.trim() && form.value && placeOfText(form.value, text)
    // The field's name is put together: a `from` of "name" writes to `nameEn`.
    if (place) place[`${text.from}En`] = translatedText.trim()
    return !!place
  }

  /** One after the other; answers how many English texts there are now. */
  async function translateEach(texts: Translatable[]) {
    // Texts without Chinese are skipped. Of three texts, one without Chinese and one with a blank
    // reply, 1 is counted. An error ends the loop, but what was written before it stays in the
    // form.
    let written = 0
    for (const text of texts) if (chineseOf(text)) written += Number(await translate(text))
    return written
  }

  /** The first of the texts has to be there, the others may. */
  const translateSome = useAction(
    async (texts: Translatable[], missing: string, done: string) => {
      if (!chineseOf(texts[0]!)) {
        toastWarning(missing)
        return false
      }
      if (await translateEach(texts)) toastSuccess(done)
    },
    { failed: 'AI 英译失败，请稍后重试', lock: translating },
  )
  // The number picks both the text and the warning, so `textsOfCall` must give the title first and
  // the description second.
  const translateCallField = (n: 0 | 1) =>
    translateSome([textsOfCall(form.value!)[n]!], ['请先填写中文标题', '请先填写中文说明'][n]!, 'AI 英译完成')
  const translateEntry = (list: 'topics' | 'dimensions', entry: CallEntry) =>
    list === 'topics'
      ? translateSome(textsOfEntry(list, entry), '请先填写中文分类名称', '分类英译完成')
      : translateSome(textsOfEntry(list, entry), '请先填写中文维度名称', '维度英译完成')

  const batchTranslateFields = useAction(
    async (overwrite: boolean) => {
      // Without `overwrite`, texts that have English are left alone: of 10 with 7 filled, at most
      // 3 are sent.
      const open = allTexts(form.value!).filter((text) => overwrite || !englishOf(text))
      const written = await translateEach(open)
      if (written) toastSuccess(`已完成 ${written} 项 AI 英译`)
      else toastInfo(overwrite ? '请先填写中文内容再翻译' : '所有英文字段均已填写，无需补全')
    },
    { failed: 'AI 英译失败，请稍后重试', lock: translating },
  )
  async function chooseBatchTranslateMode() {
    if (translating.value || !form.value) return
    // No English means nothing to lose, so there is no question. Passing true also picks the
    // fitting message if nothing gets written: that the Chinese is missing, not that all is filled
    // in.
    if (!allTexts(form.value).some(englishOf)) return void batchTranslateFields(true)
    const labels = ['仅补全空白英文字段（保留已填英文）', '覆盖重写全部英文字段']
    const chosen = await chooseAction({ actions: labels.map((label) => ({ label })) })
    // The answer is the index in `labels`, so their order matters: 0 fills the gaps, 1 overwrites.
    // It is compared with null because 0 is a real choice.
    if (chosen !== null) await batchTranslateFields(chosen === 1)
  }

  return reactive({
    form,
    show,
    initialize,
    usePreset,
    translateCallField,
    translateEntry,
    chooseBatchTranslateMode,
  })
}
