import { computed, reactive, shallowRef, type Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { saveMeetingScoreConfig } from '@/services/api/scoring.ts'
import { hostDialog, toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import type { Row } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import {
  buildScoreConfigPayload,
  editableScoreConfig,
  generateVerifyCode,
  newScoreForm,
  newScoreItem,
  validateScoreConfig,
  type ScoreForm,
} from './scoreConfig.ts'

interface Options {
  page: PageState
  readConfig: () => Promise<Row | undefined>
  reload: (how: { quiet: true }) => unknown
  lock: Ref<boolean>
}

/** The sheet in which the rules and the forms of a conference are written. */
export function useScoreConfig({ page, readConfig, reload, lock }: Options) {
  /** The record below what was sent without a reply */
  const lostOver = shallowRef<Row>()
  const form = useRecordForm({
    name: '评分配置',
    load: async () => (await readConfig()) ?? {},
    toForm: (sent: Row = {}) => editableScoreConfig(sent),
    wrong: validateScoreConfig,
    async save(config, sent) {
      try {
        await saveMeetingScoreConfig(buildScoreConfigPayload(config, page.activityId), page.at)
      } catch (error) {
        if (isUnconfirmed(error)) lostOver.value = sent
        throw error
      }
      toastSuccess('评分配置已保存')
    },
    reload,
    lock,
  })

  /** Until it is read again, a new form may be there or not: one that was changed now would come twice. */
  const unsure = computed(() => !!lostOver.value && lostOver.value === form.sent)

  function submit() {
    const config = form.value
    // As the backend will have them: a new form whose reply is lost is known again by what it says
    if (config && !validateScoreConfig(config))
      config.forms = editableScoreConfig(buildScoreConfigPayload(config, page.activityId)).forms
    return form.submit()
  }

  /** A passcode that is on is never empty. */
  const passcodeOn = computed({
    get: () => form.value?.needVerifyCode ?? 0,
    set(on) {
      form.value!.needVerifyCode = on
      if (on && !form.value!.verifyCode.trim()) form.value!.verifyCode = generateVerifyCode()
    },
  })

  // ---------- Forms and their items ----------

  const addForm = () => {
    const { forms } = form.value!
    forms.push(newScoreForm(`评分表 ${forms.length + 1}`))
  }
  const addItem = ({ items }: ScoreForm) => void items.push(newScoreItem())

  function move<Entry>(list: Entry[], from: number, by: 1 | -1) {
    const [moved] = list.splice(from, 1)
    list.splice(from + by, 0, moved!)
  }

  /** What judges have used is archived rather than deleted, and only after a question. */
  async function remove<Entry extends { id: string }>(
    list: Entry[],
    entry: Entry,
    { least, what, name }: { least: string; what: string; name: string },
  ) {
    if (list.length === 1) return toastWarning(least)
    const question: HostModalOptions = {
      title: `移除已保存${what}`,
      content: `移除后将转为停用归档，保留历史评分数据，下次打开配置将以「已停用」展示。确定移除「${name.trim() || `该${what}`}」吗？`,
      tone: 'danger',
    }
    if (!entry.id || (await hostDialog.confirm(question))) list.splice(list.indexOf(entry), 1)
  }
  const removeForm = (one: ScoreForm) =>
    remove(form.value!.forms, one, {
      least: '至少需要保留 1 张评分表',
      what: '评分表',
      name: one.formName,
    })
  const removeItem = ({ items }: ScoreForm, item: ScoreForm['items'][number]) =>
    remove(items, item, { least: '每张评分表至少保留 1 个评分项', what: '评分项', name: item.itemName })

  return reactive({
    form,
    unsure,
    submit,
    passcodeOn,
    addForm,
    addItem,
    move,
    removeForm,
    removeItem,
    open: () => form.open(page.activityId),
  })
}
