import { reactive, toRef } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import { updateActivityUser, updateApplyOrderRemarks, updateApplyOrderSignNo } from '@/services/api/apply.ts'
import { cancelActivityUserSign, signActivityUser } from '@/services/api/checkin.ts'
import { quietly } from '@/services/api/options.ts'
import { toastSuccess, toastWarning, type HostModalOptions } from '@/services/feedback.ts'
import { isUnconfirmed } from '@/services/request.ts'
import { whom } from '../apply-orders/decisionWords.ts'
import { profileFault, toProfileForm, type Dossier } from './dossier.ts'
import { toExtraVos } from './formAnswers.ts'
import type { DossierState } from './useDossier.ts'

/** Who comes, with what number, and whether they are in. */
export function useAttendee(dossier: DossierState) {
  const { page, fresh: load, changed: reload } = dossier
  const lock = toRef(dossier, 'busy')
  const shared = { load, lock, reload }
  const write = (id: string, fields: object) =>
    updateActivityUser({ id, activityId: page.activityId, ...fields }, page.at)

  const checkIn = useAction(
    async (isIn: boolean) => {
      const { attendeeId: activityUserId } = dossier.record.value!
      const { activityId, at } = page
      if (isIn) await cancelActivityUserSign({ activityUserId, activityId }, at)
      else await signActivityUser({ activityUserId, type: 1, activityId }, at)
      toastSuccess(isIn ? '已撤销签到' : '签到成功')
    },
    {
      ask(isIn): HostModalOptions {
        const name = whom(dossier.record.value!.order)
        return isIn
          ? { title: '确认撤销签到', content: `确定撤销${name}的现场签到记录？`, confirmColor: '#d97706' }
          : { title: '确认快捷签到', content: `确认为${name}执行现场签到？`, confirmColor: '#059669' }
      },
      failed: '操作失败',
      ...{ lock, reload },
    },
  )

  // ---------- Profile ----------

  const profile = useRecordForm({
    name: '参会人档案',
    toForm: (sent?: Dossier) => toProfileForm(sent!),
    wrong: profileFault,
    async save({ answers, ...fields }, sent, touched) {
      const { attendeeId, order, remarksOf, answers: given } = sent!
      const changed: ReadonlySet<string> = touched
      const changes = Object.entries(fields).filter(([name]) => changed.has(name))
      await write(attendeeId, {
        ...Object.fromEntries(changes.map(([name, value]) => [name, value.trim()])),
        ...(touched.has('answers') && { applyExtraVos: toExtraVos(given, answers) }),
      })
      const remarks = fields.remarks.trim()
      try {
        if (touched.has('remarks') && order.id && remarks !== remarksOf.order)
          await updateApplyOrderRemarks({ id: order.id, remarks }, quietly(page.at))
      } catch (error) {
        const outcome = isUnconfirmed(error) ? '结果未确认' : '未更新'
        return toastWarning(`档案已保存，管理员备注${outcome}`, 2600)
      }
      toastSuccess('参会人档案已保存')
    },
    ...shared,
  })

  // ---------- Sign number and remark ----------

  const signNo = useRecordForm({
    name: '签到序号',
    toForm: (sent?: Dossier) => ({ signNo: sent!.signNo }),
    async save(form, sent) {
      await updateApplyOrderSignNo({ id: sent!.order.id, signNo: form.signNo.trim() }, page.at)
      toastSuccess('签到序号已更新')
    },
    ...shared,
  })

  const remarks = useRecordForm({
    name: '管理员备注',
    toForm: (sent?: Dossier) => ({ remarks: sent!.remarks }),
    async save(form, sent, touched) {
      const { order, attendeeId, remarksOf } = sent!
      const text = form.remarks.trim()
      if (touched.size && text !== remarksOf.order)
        await updateApplyOrderRemarks({ id: order.id, remarks: text }, page.at)
      // Its copy would show in place of the order's empty one
      if (!text && remarksOf.person) await write(attendeeId, { remarks: '' })
      toastSuccess('管理员备注已更新')
    },
    ...shared,
  })

  return reactive({ checkIn, profile, signNo, remarks })
}
