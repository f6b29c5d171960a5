/*
 * Offers the writes about an attendee: signing in or undoing it, editing the profile, and editing
 * the sign number or remark alone. All of them share the dossier's lock and its reload. The forms
 * also load through `fresh`, and compare what was typed with what was seen and what is there now.
 * Saves send only what was touched, and some values live on both the order and the attendee, so
 * one save may take two requests.
 */
import { reactive, toRef } from 'vue'
import { clashOf } from '@/components/formMerge.ts'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { updateActivityUser, updateApplyOrderRemarks, updateApplyOrderSignNo } from '@/services/api/apply.ts'
import { cancelActivityUserSign, signActivityUser } from '@/services/api/checkin.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { CHECK_IN } from '@/services/tables/signs.ts'
import { whom } from '../apply-orders/decisionWords.ts'
import { profileFault, toProfileForm, type Dossier } from './dossier.ts'
import { toExtraVos } from './formAnswers.ts'
import type { DossierState } from './useDossier.ts'

/** Who comes, with what number, and whether they are in. */
export function useAttendee(dossier: DossierState) {
  const { page, fresh: load, changed: reload } = dossier
  const lock = toRef(dossier, 'busy')
  const shared = { load, lock, reload }
  // Adds the ids that an update of the attendee needs; `fields` should hold nothing but what is to
  // change, as all of it is sent.
  const write = (id: string, fields: object) =>
    updateActivityUser({ id, activityId: page.activityId, ...fields }, page.at)

  const checkIn = useAction(
    async (isIn: boolean) => {
      // The ids are read when the action runs, not at setup, when there may be no record yet.
      const { attendeeId: activityUserId } = dossier.record.value!
      const { activityId, at } = page
      if (isIn) await cancelActivityUserSign({ activityUserId, activityId }, at)
      else await signActivityUser({ activityUserId, type: CHECK_IN, activityId }, at)
      toastSuccess(isIn ? '已撤销签到' : '签到成功')
      await reload() // until then the key still offers what was just done
    },
    {
      ask(isIn): HostModalOptions {
        const name = whom(dossier.record.value!.order)
        return isIn
          ? { title: '确认撤销签到', content: `确定撤销${name}的现场签到记录？`, tone: 'danger' }
          : { title: '确认快捷签到', content: `确认为${name}执行现场签到？` }
      },
      failed: '操作失败',
      lock,
      recheck: reload,
      refused: reload,
    },
  )

  // ---------- Profile ----------

  const profile = useRecordForm({
    name: '参会人档案',
    toForm: (sent?: Dossier) => toProfileForm(sent!),
    wrong: profileFault,
    // Only the remark is checked for a clash. Other fields are guarded by being sent only if
    // touched.
    clash: (typed, seen, now) => clashOf('管理员备注', typed.remarks, seen.remarks, now.remarks),
    // `answers` is split off because it isn't a text: the rest can be trimmed alike, while the
    // answers go through `toExtraVos` together with those given before.
    async save({ answers, ...fields }, sent, touched) {
      const { attendeeId, orderId, stored, answers: given } = sent!
      const changed: ReadonlySet<string> = touched
      // Untouched fields stay out of the request. If only the phone was edited, a name that
      // somebody else changed meanwhile isn't overwritten with the old one.
      const changes = Object.entries(fields).filter(([name]) => changed.has(name))
      await write(attendeeId, {
        ...Object.fromEntries(changes.map(([name, value]) => [name, value.trim()])),
        ...(touched.has('answers') && { applyExtraVos: toExtraVos(given, answers) }),
      })
      const remarks = fields.remarks.trim()
      // The profile is stored by now, so a failure here mustn't look like a failed save. It is
      // caught and ends in a warning about the remark alone.
      try {
        if (touched.has('remarks') && orderId && remarks !== stored.order?.remarks)
          await updateApplyOrderRemarks({ id: orderId, remarks }, quietly(page.at))
      } catch (error) {
        // An unconfirmed request may have reached the server, so the message doesn't claim that
        // the remark is unchanged.
        const outcome = isUnconfirmed(error) ? '结果未确认' : '未更新'
        return toastWarning(`档案已保存，管理员备注${outcome}`, 2600)
      }
      toastSuccess('参会人档案已保存')
    },
    ...shared,
  })

  // ---------- Sign number and remark ----------

  /** They are kept on the order. Once emptied there, the attendee's copy would show in their place. */
  const deskForm = (field: 'signNo' | 'remarks', name: string, update: typeof updateApplyOrderSignNo) =>
    useRecordForm({
      name,
      toForm: (sent?: Dossier) => ({ text: sent![field] }),
      clash: (typed, seen, now) => clashOf(name, typed.text, seen[field], now[field]),
      async save(form, sent, touched) {
        const { orderId, attendeeId, stored } = sent!
        const text = form.text.trim()
        // False when nothing was touched or the copy already holds the trimmed text. With "A12" on
        // the order, typing "A12 " sends nothing.
        const differs = (copy?: Record<typeof field, string>) => touched.size > 0 && copy?.[field] !== text
        if (differs(stored.order)) await update({ id: orderId, [field]: text }, page.at)
        // Needed only for an emptied text. If order and attendee both hold "A12", emptying it
        // clears the order first and then the attendee; a new text such as "B7" leaves the
        // attendee's copy alone.
        if (!text && attendeeId && differs(stored.person)) await write(attendeeId, { [field]: '' })
        toastSuccess(`${name}已更新`)
      },
      ...shared,
    })
  const signNo = deskForm('signNo', '签到序号', updateApplyOrderSignNo)
  const remarks = deskForm('remarks', '管理员备注', updateApplyOrderRemarks)

  return reactive({ checkIn, profile, signNo, remarks })
}
