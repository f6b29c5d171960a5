/*
 * Sends a conference form to the backend as a creation, a copy or a change, then leads to the hub
 * or back to the list. Creating and copying first look for an earlier attempt whose reply was lost
 * and go on with what it made, so that trying again doesn't make a second conference. Contacts are
 * written in a request of their own after the main data, and their failure is reported as a note
 * or a warning, not as an error. New conferences end in `success`, which the two ways onward empty
 * again.
 */
import { reactive, ref } from 'vue'
import { touchedIn } from '@/components/formMerge.ts'
import { redirect, relaunch, switchTab } from '@/platform/pages.ts'
import { addressOf } from '@/platform/routes.ts'
import { changeActivityConfig } from '@/services/activityConfig.ts'
import { markActivityListDirty } from '@/services/activityList.ts'
import {
  checkActivityCodeUnique,
  copyActivity,
  getActivity,
  quickSaveActivity,
  saveActivity,
  updateActivity,
} from '@/services/api/activities.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess, toastWarning } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { textsOf, type Row } from '@/services/format/record.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { useAuthStore } from '@/stores/auth.ts'
import {
  activityToForm,
  buildActivityCreatePayload,
  buildActivityUpdatePayload,
  buildQuickCreatePayload,
  contactFields,
  type ActivityForm,
} from './activityForm.ts'
import { buildCopyRequest, needsNewDates, type ActivityCopyForm } from './copyForm.ts'
import { makesActivities } from './newActivity.ts'

interface SetupSuccessInfo {
  title: string
  /** Empty: nobody knows it, so the hub can't be entered */
  activityId: string
  activityName: string
  activityCode: string
  appid: string
  /** What wasn't saved with it */
  note: string
}

/** Creates, changes and copies conferences, and leads on to a new one. */
export function useActivitySave() {
  const auth = useAuthStore()
  const success = ref<SetupSuccessInfo>()
  const creating = makesActivities<ActivityForm>()
  const copying = makesActivities<ActivityCopyForm>()

  // Outlives `success`, which is emptied on leaving: the question about a second conference of the
  // same name still needs the account and name.
  let last: SetupSuccessInfo | undefined
  function succeed(info: SetupSuccessInfo) {
    markActivityListDirty()
    success.value = last = info
  }

  /** The form stays filled, and nothing here can delete a conference: a second one of the same name is asked about. */
  const askAgain = (appid: string, typed: string) =>
    appid === last?.appid && typed.trim() === last.activityName
      ? {
          title: '再建一场同名会议',
          content: `「${last.activityName}」刚刚已创建成功，确定再建一场同名会议吗？`,
          confirmText: '再建一场',
        }
      : undefined

  // The record may come in either field of the reply. One without an id is refused, since the
  // update payload is built on top of this record.
  async function read(id: string, at: string): Promise<Row> {
    const { activity, data } = await getActivity(id, at)
    const record = activity ?? data
    if (!normalizeId(record?.id)) throw new Error('会议详情为空，已阻断编辑保存')
    return record!
  }

  /** Answers whether they are saved. Not everybody who may change a conference may change its settings. */
  async function saveContacts(id: string, form: ActivityForm, touched: ReadonlySet<string>, at: string) {
    // Only contacts that were touched are sent. With none touched there is no request, and that
    // counts as saved.
    const names = contactFields.filter((name) => touched.has(name))
    if (!names.length) return true
    const save = () => changeActivityConfig(id, textsOf(form, ...names), quietly(at))
    // Again after a lost reply: it writes the same
    const saved = save().catch((error: unknown) => (isUnconfirmed(error) ? save() : Promise.reject(error)))
    // A failure becomes false instead of an error, because the conference itself is already stored
    // when this runs and the caller must still finish.
    return saved.then(
      () => true,
      () => false,
    )
  }

  /** `record`: the conference as it is now, beneath the form */
  async function update(record: Row, form: ActivityForm, touched: ReadonlySet<string>, at: string) {
    // Comes before the write, so a rejected code leaves the conference unchanged. An untouched
    // code isn't checked.
    if (touched.has('code')) await checkActivityCodeUnique(form.code.trim(), normalizeId(record.id), at)
    await updateActivity(buildActivityUpdatePayload(record, form, touched), at)
  }

  // ---------- New ones ----------

  async function create(form: ActivityForm, quick: boolean) {
    const { appid } = form
    const { name, code } = textsOf(form, 'name', 'code')
    // With a lost one found, nothing is made again. Fields that differ from the form of that
    // attempt are written to it as an update, and the steps below treat it like one just made.
    const lost = await creating.findLost(appid)
    const touched = lost && touchedIn(lost.form, form)
    if (touched?.size) await update(await read(lost!.id, appid), form, touched, appid)
    const made =
      lost ??
      (await creating.make({ appid, name, code: quick ? '' : code }, form, async () => {
        if (quick) return quickSaveActivity(buildQuickCreatePayload(form), appid)
        await checkActivityCodeUnique(code, undefined, appid)
        return saveActivity(buildActivityCreatePayload(form), appid)
      }))
    // Reached only when nothing above threw, so a failed attempt isn't forgotten here and the next
    // try can still look for it.
    creating.forget()
    const filled = new Set(contactFields.filter((field) => form[field].trim()))
    // Without an id the contacts have nowhere to go. That is a loss only if some were filled in:
    // no id and one contact gives the note, no id and no contacts gives none.
    const isWhole = made.id ? await saveContacts(made.id, form, filled, appid) : !filled.size
    succeed({
      title: quick ? '快速建站成功' : '会议创建成功',
      activityId: made.id,
      activityName: name,
      appid,
      activityCode: touched?.has('code') ? code : made.code,
      note: isWhole ? '' : '会议已创建成功；主办方/联系人配置需具备会议扩展配置权限后补充。',
    })
  }

  /** The copy has its source's dates until it gets its own. Answers what is left to do. */
  async function finishCopy(id: string, form: ActivityCopyForm, appid: string, touched: Set<string>) {
    // Nothing to change means no request. With changes but no id the copy can't be reached, so the
    // user is told to check it by hand.
    if (!touched.size) return ''
    const check = '会议已克隆成功；新起止时间请进入编辑页核对保存。'
    if (!id) return check
    try {
      const record = await read(id, appid)
      const { name, startTime, endTime } = form
      // Starts from the copy's own values and lays the three typed fields over them; `touched`
      // tells the update which of these count.
      await update(record, { ...activityToForm(record), name, startTime, endTime }, touched, appid)
      return ''
    } catch (error) {
      // After a lost reply the dates may have been stored, so the text asks to check them. Any
      // other error means that they didn't take effect.
      return isUnconfirmed(error) ? check : '会议已克隆成功；新起止时间同步未生效，请进入编辑页调整。'
    }
  }

  async function copy(form: ActivityCopyForm, appid: string) {
    const { name } = textsOf(form, 'name')
    const lost = await copying.findLost(appid)
    const made =
      lost ?? (await copying.make({ appid, name }, form, () => copyActivity(buildCopyRequest(form), appid)))
    copying.forget()
    const touched = new Set(needsNewDates(form) ? ['startTime', 'endTime'] : [])
    // The copy may have been made under the name of the earlier attempt: found as "A" with "B"
    // typed now, it has to be renamed too.
    if (lost && lost.name !== name) touched.add('name')
    const note = await finishCopy(made.id, form, appid, touched)
    succeed({
      title: '会议复制成功',
      activityId: made.id,
      activityCode: made.code,
      appid,
      note,
      activityName: lost ? name : made.name,
    })
  }

  // ---------- Changes ----------

  /** Answers whether the contacts are saved too. */
  async function change(record: Row, form: ActivityForm, touched: ReadonlySet<string>, at: string) {
    const id = normalizeId(record.id)
    await update(record, form, touched, at)
    // The main data is stored by now, so the list is out of date whatever becomes of the contacts.
    markActivityListDirty()
    // The store keeps the current conference's name along with its id, so a rename has to reach
    // it. With no current conference, this one becomes it.
    if ([id, ''].includes(auth.currentActivityId)) auth.setCurrentActivity(id, form.name.trim(), at)
    const isWhole = await saveContacts(id, form, touched, at)
    if (isWhole) toastSuccess('会议资料已保存', 2200)
    else toastWarning('主资料已保存（联系信息受限未同步）')
    return isWhole
  }

  // ---------- On to the new conference ----------

  /** Hub and hall ask under the selected account. Answers whether it was another. */
  function selectAccount(appid: string) {
    // 'ALL' is left as it is: neither it nor the account itself needs a switch, so both answer
    // false.
    if (!appid || [appid, 'ALL'].includes(auth.activeAppid)) return false
    auth.switchAppid(appid)
    // Not waited for, and a failure is dropped, so that a slow or failed refresh doesn't hold up
    // the way to the next page.
    auth.refreshContext().catch(() => {})
    return true
  }

  function enterHub({ activityId, activityName, appid }: SetupSuccessInfo) {
    success.value = undefined
    // The account is switched before the current conference is set and the page opened, as the hub
    // asks under the selected account.
    const open = selectAccount(appid) ? relaunch : redirect
    auth.setCurrentActivity(activityId, activityName, appid)
    open(addressOf('pages/hub/index', { activityId }))
  }

  function backToList({ appid }: SetupSuccessInfo) {
    success.value = undefined
    selectAccount(appid)
    markActivityListDirty()
    switchTab('/pages/home/index')
  }

  return reactive({
    success,
    askAgain,
    read,
    create,
    copy,
    change,
    enterHub,
    backToList,
    forgetNew: creating.forget,
    forgetCopy: copying.forget,
  })
}

export type ActivitySave = ReturnType<typeof useActivitySave>
