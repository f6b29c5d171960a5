/*
 * Runs the sheets for halls: one form creates, another edits, and an action deletes the hall that
 * the second has open. They share the desk's write lock and reload, and keep the page's hall
 * filter in step with what was made or removed. `managing` says whether the sheet for existing
 * halls shows, while `edit` holds the hall loaded in it. A pasted invitation only fills that form;
 * saving it is a step of its own.
 */
import { reactive, ref } from 'vue'
import { useAction } from '@/components/useAction.ts'
import { useRecordForm } from '@/components/useRecordForm.ts'
import {
  deletePlaceActivities,
  findPlacesByActivity,
  placeSave,
  updatePlaceActivity,
} from '@/services/api/places.ts'
import { showHostToast, toastSuccess } from '@/services/feedback.ts'
import { normalizeId } from '@/services/format/id.ts'
import { isOne, textOf, type Row } from '@/services/format/record.ts'
import { placeWith, readPlace } from '@/services/places.ts'
import { parseMeetingInvitation } from './meetingInvitation.ts'
import { placeChange, toPlaceForm, type PlaceForm } from './placeForm.ts'
import type { AgendaDesk } from './useSchedule.ts'

/** The halls of the conference: made, changed and deleted. `made` hears of a new one. */
export function usePlaceForms(
  { page, lookups, lists, write }: AgendaDesk,
  { made }: { made: (id: string) => unknown },
) {
  // ---------- A new one ----------

  /** The halls before it */
  let known: string[] = []

  const create = useRecordForm({
    name: '会场',
    toForm: () => ({ name: '', nameEn: '' }),
    wrong: ({ name }) => (name.trim() ? '' : '请输入会场名称'),
    async save(form) {
      // A blank English name becomes undefined rather than an empty text.
      const [name, nameEn] = [form.name.trim(), form.nameEn.trim() || undefined]
      const reply = await placeSave({ activityId: page.activityId, name, nameEn }, page.at)
      toastSuccess(`会场「${name}」已创建`)
      // The new id may stand in `placeActivity`, in `data` or in the reply itself. If it comes out
      // empty the filter keeps its hall, yet `made` is still called.
      const id = normalizeId((reply.placeActivity ?? reply.data)?.id ?? reply.id)
      lists.filter.placeId = id || lists.filter.placeId
      made(id)
    },
    // Finds the hall just made by its trimmed name, passing over the ids in `known`. If hall 3 was
    // there before and the list now has 3 and 8 under the same name, the answer is 8.
    async find({ name }) {
      const { result = [] } = await findPlacesByActivity(page.activityId, page.at)
      const found = result.find(
        (place) => place.name === name.trim() && !known.includes(normalizeId(place.id)),
      )
      return normalizeId(found?.id)
    },
    reload: write.reload,
    failed: '创建会场失败',
    lock: write.lock,
  })
  function add() {
    // Must be noted before the sheet opens: afterwards a reload may already list the new hall, and
    // `find` would pass over it.
    known = lookups.places.value?.map(({ id }) => id) ?? []
    create.open()
  }

  // ---------- Those that are there ----------

  const managing = ref(false)
  /** An invitation as it was pasted */
  const pasted = ref('')

  const edit = useRecordForm({
    name: '会场',
    load: (id) => readPlace(id, page.at),
    toForm: toPlaceForm,
    wrong: ({ name }) => (name.trim() ? '' : '会场名称不能为空'),
    async save(form, sent: Row = {}, touched) {
      // Only the touched fields of the form go into the change; for the others `placeWith` gets
      // the record as it was loaded.
      const change = Object.entries(placeChange(form)).filter(([name]) =>
        touched.has(name as keyof PlaceForm),
      )
      const record = { ...sent, activityId: normalizeId(sent.activityId) || page.activityId }
      await updatePlaceActivity(placeWith(record, Object.fromEntries(change)), page.at)
      toastSuccess('会场修改已保存')
      managing.value = false
    },
    reload: write.reload,
    failed: '保存会场失败',
    lock: write.lock,
  })

  function open(id: string) {
    // Text pasted for the last hall must not be recognised into the form of this one.
    pasted.value = ''
    edit.open(id)
  }
  /** Opens the hall that the page shows, or the only one there is. */
  function manage() {
    const places = lookups.places.value ?? []
    // The filter comes first, then a single hall. With two halls and no filter the id stays empty,
    // and the sheet opens with no hall loaded.
    const id = lists.filter.placeId || (places.length === 1 ? places[0]!.id : '')
    managing.value = true
    if (id) open(id)
  }
  async function leave() {
    // With no hall open the sheet closes at once. Otherwise `edit.leave()` is asked, and a false
    // answer keeps it open.
    if (!edit.opened || (await edit.leave())) managing.value = false
  }

  const remove = useAction(
    async () => {
      await deletePlaceActivities([edit.id], page.at)
      toastSuccess('分会场已删除')
      // Left as it is, the filter would go on naming a hall that is gone. It is compared before
      // `edit.close()`, while the form still has the deleted hall's id.
      if (lists.filter.placeId === edit.id) lists.filter.placeId = ''
      edit.close()
      managing.value = false
    },
    {
      ...write,
      ask() {
        // An emptied name field falls back to the loaded name, so that the question still says
        // which hall goes.
        const name = edit.value?.name.trim() || textOf(edit.sent?.name) || '该分会场'
        const live = isOne(edit.sent?.isLive) ? '该会场已开启直播功能，' : ''
        return {
          title: '永久删除分会场（高危确认）',
          content: `${live}确定永久删除分会场「${name}」吗？删除后该会场将从会议日程与微官网移除，且不可恢复！`,
          confirmText: '确认删除',
          tone: 'danger',
        }
      },
      failed: '删除分会场失败',
    },
  )

  // ---------- Online meetings ----------

  /** Fills in what the pasted invitation tells. */
  function recognise() {
    const found = parseMeetingInvitation(pasted.value)
    if (!found) return void showHostToast('未识别到会议号、密码或链接')
    // Empty parts are dropped before the form is filled: an invitation with a number but no
    // password leaves the password that is already there.
    const told = Object.entries(found).filter(([, text]) => text)
    Object.assign(edit.value!, Object.fromEntries(told))
    const { meetingNo, meetingPassword, meetingUrl } = found
    const parts = [
      meetingNo && `会议号 ${meetingNo}`,
      meetingPassword && `密码 ${meetingPassword}`,
      meetingUrl && '入会链接',
    ]
    toastSuccess(`已识别：${parts.filter(Boolean).join('、')}`, 2400)
  }
  function forgetMeeting() {
    pasted.value = ''
    Object.assign(edit.value!, { meetingPlatform: '', meetingNo: '', meetingPassword: '', meetingUrl: '' })
    showHostToast('已清空线上会议信息，保存后生效')
  }

  return reactive({
    create,
    add,
    managing,
    manage,
    edit,
    open,
    leave,
    remove,
    pasted,
    recognise,
    forgetMeeting,
  })
}
